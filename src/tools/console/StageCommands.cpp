/*
 * Console commands that place units, props and gimmicks beside the hero, move the hero about the
 * stage, or enter a spot. STAGE_TABLE ties command words to an argument count, to what has to
 * exist for the handler, and to the handler itself. The handlers lean on those conditions and use
 * the stage or hero without checking again, except where a row asks for less than its handler
 * uses.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "engine/base/Log.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "tools/console/Command.h"
#include "units/Unit.h"

namespace console {

namespace {

// What is spawned stands on the cell below the hero, faces the same way, and is a little weaker. When there is no
// such thing, or no room for it, the line ends without a word.

int SpawnLevel() { return std::max(EgoPlayer::Instance().Level() - 2, 1); }

void CreateUnit(const Call& call, int id, ActorTeam team) {
    const Unit& hero = call.Hero();
    // SpawnLevel() takes two off the account's level but stays at 1 or more: level 10 gives 8,
    // level 2 gives 1.
    const bool added = call.stage->AddUnit(
        {.id = id, .team = team, .x = hero.x(), .y = hero.y() - 1, .dir = hero.Dir(), .level = SpawnLevel()});
    if (added) Say(std::to_string(id) + (team == ActorTeam::PLAYER ? " player is added." : " unit is added."));
}

void CreateProp(const Call& call, int id) {
    const Unit& hero = call.Hero();
    if (call.stage->AddProp({.id = id, .x = hero.x(), .y = hero.y() - 1, .dir = hero.Dir(), .level = SpawnLevel()}))
        Say(std::to_string(id) + " prop is added.");
}

// Its row asks for a stage only, so the hero may be missing and is checked here.
void CreateGimmick(const Call& call) {
    // Exactly(2) counts the command word too, which makes Number(1) the sole argument.
    const std::optional<int> id = call.Number(1);
    if (!id) return Say("0is not gimmick ID.");
    const Unit* hero = call.stage->Player();
    if (!hero) return;
    if (call.stage->AddGimmick(*id, hero->x(), hero->y() - 1, hero->Dir(), 1, false, false))
        Say(std::to_string(*id) + " gimmick is added.");
}

void TeleportToPortal(const Call& call) {
    const std::optional<GridCell>& portal = call.stage->CurrentMap()->PortalPosition();
    if (portal) call.stage->TeleportHero(*portal);
}

void EnterSpot(const Call& call, int spotId) {
    // The level may be left out: "/enterspot 7" means level 1, "/enterspot 7 3" means level 3.
    const int levelId = call.NumberOr(2, 1);
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    // The setup must be in place before the event goes out, so that whatever reacts to ENTER_STAGE
    // finds it.
    manager.SetSetupJson(StageInstance::MakeSetupJson({.spotId = spotId, .levelId = levelId}));
    engine::log::Info("ENTER_STAGE : SpotId=" + std::to_string(spotId) + ", levelId=" + std::to_string(levelId));
    manager.State().SendEvent("ENTER_STAGE");
}

// Names in one string, parted by a space, are alternatives for the same command.
constexpr Command STAGE_TABLE[] = {
    {"/cu /createunit", Exactly(2), Needs::Hero,
     [](const Call& call, int id) { CreateUnit(call, id, ActorTeam::ENEMY); }},
    {"/createplayer", Exactly(2), Needs::Hero,
     [](const Call& call, int id) { CreateUnit(call, id, ActorTeam::PLAYER); }},
    {"/cp /createprop", Exactly(2), Needs::Hero, CreateProp},
    {"/cg /creategimmick", Exactly(2), Needs::Stage, CreateGimmick},
    {"/st /spawntreasure", Any, Needs::Hero, [](const Call& call) { call.stage->CheckSpawnUnitAndTreasure(true); }},

    {"/g /goto", AtLeast(2), Needs::Stage, [](const Call& call, int floorId) { call.stage->GotoFloor(floorId); }},
    {"/n /next", Any, Needs::Stage, [](const Call& call) { call.stage->ExitDown(); }},
    {"/ttb /totheboss", Any, Needs::Stage, [](const Call& call) { call.stage->ToTheBoss(); }},
    {"/ha /hard", Any, Needs::Stage, [](const Call& call) { call.stage->EnterHardPassage(); }},
    {"/ni /nightmare", Any, Needs::Stage, [](const Call& call) { call.stage->EnterNightmarePassage(); }},
    {"/t /teleport", Any, Needs::Hero, TeleportToPortal},
    {"/enterspot", AtLeast(2), Needs::Account, EnterSpot},
};

}  // namespace

const std::span<const Command> stageCommands = STAGE_TABLE;

}  // namespace console
