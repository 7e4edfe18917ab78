/*
 * Holds the console commands that act on the hero, the units around and the look of the stage.
 * Each row of the table joins the names of a command, the number of words it takes, what must
 * exist before it runs, and its action. The actions rely on these conditions and don't test them
 * again: call.Hero() follows a pointer that only Needs::Hero has checked. Answers go to the screen
 * through Say, to the log through Info, or to both.
 */
#include <cmath>

#include "actors/ActorController.h"
#include "actors/actions/ActorActionDie.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/draw/Environment.h"
#include "engine/files/Localization.h"
#include "engine/scene/Scene.h"
#include "stage/StageInstance.h"
#include "stage/hud/Minimap.h"
#include "stage/hud/StageHud.h"
#include "tools/console/Command.h"
#include "tools/console/ConsolePopup.h"
#include "units/Unit.h"

namespace console {

namespace {

using engine::log::Info;
using std::to_string;

void TellPosition(const Call& call) {
    const std::string text = "Position = [" + to_string(call.Hero().x()) + "," + to_string(call.Hero().y()) + "]";
    Say(text);
    Info(text);
}

void KillWhoFights(const Call& call) {
    // Held by value, not by reference, while units die in the loop.
    const auto units = call.stage->Units();
    for (const auto& unit : units)
        if (unit && call.Hero().IsEnemy(unit) && unit->Controller() && unit->Controller()->IsEngaged())
            ActorActionDie::Kill(*unit);
}

void Restore(const Call& call) {
    call.Hero().Restore(0);
    Say("player hp has been restored.");
}

void AddAbnormality(const Call& call) {
    // Word 0 is the command itself, so in "/ab 12" the number is word 1.
    const std::optional<int> id = call.Number(1);
    const auto abnormality = id ? std::make_shared<Abnormality>(*id) : nullptr;
    // A word that is no number and a number without a description get the same answer, and nothing
    // is added.
    if (!abnormality || !abnormality->Desc()) return Say("not matched abstate.");
    call.Hero().AddAbnormality(abnormality);
    Say("player abnormality " + to_string(*id) + " add.");
}

void AddEffect(const Call& call) {
    Unit& hero = call.Hero();
    // "/addeffect 12" gives the hero effect 12. With "/addeffect dust 1.5" the word is passed on
    // as a name, for the cell at y - 1, together with 1.5, or 0 if there is no third word.
    if (const std::optional<int> id = call.Number(1))
        hero.AddEffect(*id);
    else
        call.stage->AddEffect(hero.x(), hero.y() - 1, call.words[1], call.RealOr(2, 0));
}

// The text is what stands in the console's own field, blanks and all.
void AddChat(const Call& call) {
    const std::string typed = call.console.InputText();
    // Skips the command and one blank: "/addchat" has 8 characters, so the text begins at 9.
    // Further blanks belong to the text, which the split words would have lost.
    const std::size_t from = call.words.front().size() + 1;
    // substr throws if it begins behind the end, hence the test. Beginning just at the end is
    // allowed and gives an empty text.
    if (typed.size() >= from) call.stage->AddHUDChat(&call.Hero(), engine::Localized(typed.substr(from)));
}

void TellStage(const Call& call) {
    const StageInstance& stage = *call.stage;
    Info("dungeonId=" + to_string(stage.Desc()->_id) + ", levelId=" + to_string(stage.LevelDesc()->_id) +
         ", floorId=" + to_string(stage.FloorDesc()->_id) + ", boosRoomId=" + to_string(stage.BossRoomId()));
}

std::string ColorText(Color color) {
    // Parts run from 0 to 1 and are rounded: 0.5 becomes 128. Brighter light, such as 1.7, is cut
    // to 255.
    const auto byte = [](float part) { return to_string(std::lround(glm::clamp(part, 0.f, 1.f) * 255)); };
    return "RGBA(" + byte(color.r) + ", " + byte(color.g) + ", " + byte(color.b) + ", " + byte(color.a) + ")";
}

void TellLighting() {
    for (const auto& [name, label] : {std::pair("Directional light", "dir="), {"Point light", "point="}}) {
        const engine::Object* lamp = engine::Scene::Current().Find(name);
        // A lamp that the scene lacks, or that has no light, is left out without a message.
        if (const auto* light = lamp ? lamp->Get<engine::Light>() : nullptr)
            Info(label + ColorText(light->color) + ", intensity=" + engine::NumberText(light->intensity));
    }
    Info("ambient=" + ColorText(engine::Environment::Current().ambient));
    Info("fog=" + ColorText(engine::Environment::Current().fogColor));
}

void ShowMinimap(const Call& call) {
    Minimap* minimap = call.stage->Hud().CurrentMiniMap();
    // Without a minimap nothing happens, and nothing is said.
    if (!minimap) return;
    minimap->ShowAllMinimap();
    Say("Clear MiniMap");
}

// Names in one row are alternatives, parted by blanks. The word counts include the command, so
// AtLeast(2) asks for one argument. An action that takes an int is called only if word 1 can be
// read as a number: "/sethp abc" leaves the hero as he is.
constexpr Command ACTOR_TABLE[] = {
    {"/p /pos /position", Any, Needs::Hero, TellPosition},
    {"/dir", Any, Needs::Hero, [](const Call& call) { call.Hero().SetDir(RotateDirectionCW(call.Hero().Dir(), 1)); }},
    {"/die", Any, Needs::Hero, [](const Call& call) { ActorActionDie::Kill(call.Hero()); }},
    {"/pwk /powerwordkill", Any, Needs::Hero, KillWhoFights},
    {"/restore", Any, Needs::Hero, Restore},
    {"/sethp", AtLeast(2), Needs::Hero, [](const Call& call, int hp) { call.Hero().SetHp(hp); }},
    {"/ab /abn /abnormality", Exactly(2), Needs::Hero, AddAbnormality},
    {"/addeffect", AtLeast(2), Needs::Hero, AddEffect},
    {"/playeffect", AtLeast(2), Needs::Hero,
     [](const Call& call, int id) { call.stage->AddEffect(id, call.Hero(), nullptr); }},
    {"/addchat", AtLeast(2), Needs::Hero, AddChat},
    {"/checkindoor", Any, Needs::Hero,
     [](const Call& call) { Say(TrueOrFalse(call.stage->CheckIndoor(call.Hero()))); }},
    {"/stageinstance", Any, Needs::Stage, TellStage},
    {"/lighting", Any, Needs::Nothing, TellLighting},
    {"/playsound", AtLeast(2), Needs::Hero, [](const Call& call) { call.Hero().PlaySound(call.NumberOr(1, 0)); }},
    {"/testcooltimeeffect", Any, Needs::Stage,
     [](const Call& call) { call.stage->PlaySkillCoolEffect(call.stage->GetSkillButton(0), true); }},
    {"/clearminimap /minimap", Any, Needs::Stage, ShowMinimap},
};

}  // namespace

// The table itself is hidden in the unnamed namespace, and AllCommands reaches it through this
// span.
const std::span<const Command> actorCommands = ACTOR_TABLE;

}  // namespace console
