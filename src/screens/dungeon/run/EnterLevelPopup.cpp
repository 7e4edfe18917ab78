/*
 * Shows what a level holds and takes the hero into it. Setting _target leads to Show, which fills
 * the texts, buttons and boss slot. Both entry buttons end in Confirm, which first asks Refusal
 * and then branches by play mode: boss runs and the mine wait for the reply to SendToEnterLevel,
 * other modes go in directly. The ways in meet in EnterDungeonLevel, which builds the setup for
 * the stage and either gives it to the floor the hero stands on or stores it and changes the
 * scene.
 */
#include "screens/dungeon/run/EnterLevelPopup.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "account/heroes/Character.h"
#include "account/quests/QuestManager.h"
#include "core/SoundManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/dungeon/run/BootyInfoPopup.h"
#include "shell/OpenPopup.h"
#include "stage/StageInstance.h"
#include "stage/play/StageExits.h"

using engine::Bind;
using engine::Localized;
using engine::Object;

namespace {

REGISTER_COMPONENT(EnterLevelPopup);

constexpr float BUTTON_STEP = 240;

// ALL admits everybody; any other limit must equal the class of the current hero.
bool Admits(ActorClass limit) { return limit == ActorClass::ALL || limit == EgoPlayer::Instance().CurrentClass(); }

}  // namespace

void EnterLevelPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &EnterLevelPopup::OnClickConfirmButton)
        .Method("OnClickContinueButton", &EnterLevelPopup::OnClickContinueButton)
        .Method("OnClickBootyInfoButton", &EnterLevelPopup::OnClickBootyInfoButton);
}

void EnterLevelPopup::Open(Target target) {
    OpenPopupWith<EnterLevelPopup>({.fade = true, .categoryId = SceneManagerGame::STAGE_EXIT_CATEGORY},
                                   "EnterLevelPopup", target);
}

void EnterLevelPopup::Show() {
    const DungeonLevelDescriptor* level = _target->levelDesc;
    // A dungeon without levels has nothing to describe, so the sheet keeps what its prefab shows.
    if (!level) return;
    const EgoPlayer& player = EgoPlayer::Instance();
    // Going on is offered just for a boss run whose saved start floor is above 0.
    const bool canContinue = level->_mode == StagePlayMode::BOSSRUN && BossRun::Instance().SavedRun().startFloorId > 0;
    const std::string number = std::to_string(level->_descId);
    Text("Background/TitleLabel", Localized("Section_name_" + number));
    Text("Background/DescLabel",
         Localized("Section_dec_" + number) + (canContinue ? "\n\n" + Localized("CONTINUE_ADVENTURE_DESC") : ""));
    ShowClassHint();
    ShowButtons(canContinue);
    ShowBoss();
    // The loot can be looked up after the level has been cleared once, and then only if it lists
    // treasures.
    Part("Background/BootyInfoButton")
        .SetActive(player.Record().IsLevelCleared(_target->desc->_id, level->_id) && !level->_treasureInfos.empty());
}

// The hint depends on hero and level: hero X and _descId 12 look for "Section_skill_X_12". Not
// every pair needs a text, so the key is tested first; without it the label is emptied and the
// dividing line hidden.
void EnterLevelPopup::ShowClassHint() {
    const std::string key =
        "Section_skill_" + EgoPlayer::Instance().Current()->Name() + "_" + std::to_string(_target->levelDesc->_descId);
    const std::string hint = engine::Localization::Current().Has(key) ? Localized(key) : "";
    Text("Background/DescSkillLabel", hint);
    Part("Background/Line").SetActive(!hint.empty());
}

// With a saved run, going on is the gold button, and the one that drops the run says so.
void EnterLevelPopup::ShowButtons(bool canContinue) {
    Part("Background/ContinueButton").SetActive(canContinue);
    if (canContinue) {
        Part<ui::Button>("Background/ConfirmButton").SetNormalSprite("button_danger");
        auto &anew = Part<ui::Label>("Background/ConfirmButton/Label"),
             &plain = Part<ui::Label>("Background/CancelButton/Label");
        // Starting anew takes the colour of the cancel label, to go with the changed sprite.
        // Without a saved run this block is skipped and the button keeps its usual look.
        anew.SetKey("START_ANEW");
        anew.SetColor(plain.GetColor());
    }
    // The visible buttons are centred around 0. Three stand at -240, 0 and 240; two stand at -120
    // and 120, while the hidden ContinueButton is put at 360. The order of the names below is the
    // order from left to right.
    float x = canContinue ? -BUTTON_STEP : -BUTTON_STEP / 2;
    for (const char* name : {"CancelButton", "ConfirmButton", "ContinueButton"}) {
        Object& button = Part("Background").Part(name);
        button.SetLocalPosition({x, button.LocalPosition().y, 0});
        x += BUTTON_STEP;
    }
}

// The skulls tell of worse moods in which a boss of the level can be met.
void EnterLevelPopup::ShowBoss() {
    const auto& bosses = _target->levelDesc->_bossInfos;
    Object& slots = Part("Background/Slots");
    // Slots of an earlier call go first, so that showing again does not add a second portrait.
    slots.DestroyChildren();
    Part("Background/NoBoss").SetActive(bosses.empty());
    if (bosses.empty()) return;
    Object& slot = *ResourceManager::Create("Prefab/UI/BossInfoSlot", &slots);
    // One slot stands for the whole level: it takes the portrait of the first boss, or "unknown"
    // if that one has no icon.
    slot.Part<ui::Sprite>("Portrait").SetName(bosses.front()._icon.empty() ? "unknown" : bosses.front()._icon);
    using enum DungeonBossInfoDescriptor::BossType;
    // Each skull looks through all bosses, not just the one portrayed. A level with a HARD and a
    // NIGHTMARE boss shows both skulls.
    for (const auto& [skull, mood] : {std::pair("DifficultyHard", HARD), {"DifficultyNightmare", NIGHTMARE}})
        slot.Part(skull).SetActive(std::ranges::count(bosses, mood, &DungeonBossInfoDescriptor::_type) > 0);
}

void EnterLevelPopup::OnClickBootyInfoButton() { OpenPopup<BootyInfoPopup>("BootyInfoPopup", *_target->levelDesc); }

// Going in

const char* EnterLevelPopup::Refusal() const {
    const EgoPlayer& player = EgoPlayer::Instance();
    const auto& [dungeon, level, from] = *_target;
    if (!Admits(dungeon->_class)) return "CANNOT_ENTER_INVALID_CLASS";
    // The remaining checks read the level. Without one there is no objection, and Confirm stops by
    // itself before it would need it.
    if (!level) return nullptr;
    if (level->_prevLevel && !player.Record().IsLevelCleared(dungeon->_id, level->_prevLevel->_id))
        return "CANNOT_ENTER_NOT_CLEAR_PREV_LEVEL";
    if (player.Level() < level->_openLevel) return "CANNOT_ENTER_LEVEL_LIMIT";
    const QuestObjectiveDescriptor* quest = player.Quest().GetQuestOnDungeon(QuestType::NONE, dungeon->_id, level->_id);
    return quest && !Admits(quest->_pcClass) ? "CANNOT_ENTER_INVALID_CLASS" : nullptr;
}

void EnterLevelPopup::Confirm(bool continuing) {
    // A refusal here leaves the sheet open, unlike those in EnterBossRun, which also close it.
    if (const char* reason = Refusal()) return Manager()->ShowMessage(Localized(reason));
    if (!_target->levelDesc) return;
    switch (_target->levelDesc->_mode) {
        case StagePlayMode::BOSSRUN:
            return EnterBossRun(continuing);
        case StagePlayMode::RULER_OF_MINE:
            return EnterMine();
        case StagePlayMode::SURVIVAL:
            // The arena keeps its run in BossRun too, and it is begun before the stage is entered.
            BossRun::Instance().BeginArena();
            return EnterDungeonLevel();
        default:
            return EnterDungeonLevel();
    }
}

void EnterLevelPopup::EnterBossRun(bool continuing) {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto refuse = [this](const char* reason) {
        Manager()->ShowMessage(Localized(reason));
        Close();
    };
    const BossRun::Saved& saved = BossRun::Instance().SavedRun();
    // A saved run belongs to the hero who began it. Another hero is turned away before any request
    // is sent.
    if (continuing && saved.charId != player.Current()->CharId()) return refuse("CANNOT_ENTER_BOSSRUN_WRONG_CLASS");

    const int floorId = continuing ? saved.startFloorId : 0;
    // The callbacks can run after this method has returned, so they hold continuing and floorId as
    // copies.
    const auto admitted = [this, continuing, floorId] {
        BossRun& run = BossRun::Instance();
        // The old run is overwritten only once entry is granted; a refused request leaves it as it
        // was.
        if (!continuing) run.Save({});
        const DungeonLevelDescriptor& level = *_target->levelDesc;
        // Begin takes the floor number less one: number 5 is passed as 4. It comes before
        // EnterDungeonLevel, so the run is set up when the stage is.
        run.Begin(level.GetFloorNumber(level.FindFloor(floorId)) - 1);
        EnterDungeonLevel(floorId);
    };
    player.SendToEnterLevel(_target->desc->_id, _target->levelDesc->_id, floorId, StagePlayMode::BOSSRUN, continuing,
                            Bind(this, admitted), Bind(this, [refuse] { refuse("CANNOT_ENTER_BOSSRUN"); }));
}

// The stage makes its opponents of the best players.
void EnterLevelPopup::EnterMine() {
    const auto admitted = [this](const Json& reply) {
        const auto best = reply.find("best_ranking");
        // The pointer leads into reply and holds only during this callback. That is enough,
        // because EnterDungeonLevel turns it into the setup string at once. A reply without
        // "best_ranking" still lets the hero in, with null.
        EnterDungeonLevel(0, best != reply.end() ? &*best : nullptr);
    };
    EgoPlayer::Instance().SendToEnterLevel(_target->desc->_id, _target->levelDesc->_id, 0, StagePlayMode::RULER_OF_MINE,
                                           false, Bind(this, admitted), Bind(this, &EnterLevelPopup::Close));
}

// The change of scene closes the sheet. A floor may have to wait for somebody's fall before that: there it closes at
// once, since nothing can be cancelled any more.
void EnterLevelPopup::EnterDungeonLevel(int floorId, const Json* jsonObj) {
    SoundManager::Instance()->PlaySound("Sound/UI/dungeon_enter");
    std::string setupJson = StageInstance::MakeSetupJson(
        {.spotId = _target->desc->_id, .levelId = _target->levelDesc->_id, .floorId = floorId}, nullptr, jsonObj);
    // On a floor, its exits take over the setup and decide when to go; this sheet must not send
    // the scene event itself.
    if (StageInstance* floor = _target->floor) {
        floor->Exits().EnterLevel(std::move(setupJson));
        return Leave();
    }
    // The setup has to be stored before the event that starts the change of scene.
    Manager()->SetSetupJson(std::move(setupJson));
    Manager()->State().SendEvent("ENTER_STAGE");
}
