/*
 * Takes the hero off a stage: to town, back to the map or pub, or on to another floor. Most ways
 * out store the destination as setup JSON in the scene manager and then call SendDataToServer,
 * whose answer sends the event that changes the scene. Boss and survival runs first pass through
 * the score popup and then the weekly ranking, each handing on to the next by a callback. The flag
 * _isLeaving marks an exit under way; CheckExit drops it once no request and no popup is left, so
 * a failed exit can be tried again.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/UserlogManager.h"
#include "core/JsonHelper.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Localization.h"
#include "screens/dungeon/run/DungeonResultPopup.h"
#include "screens/dungeon/run/EnterLevelPopup.h"
#include "screens/dungeon/social/RankingPopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "shell/net/NetworkManager.h"
#include "stage/Map.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

using engine::Localized;

namespace {

using DungeonType = DungeonDescriptor::DungeonType;
using Ranking = EgoPlayer::RankingType;

// GoBack writes these into the setup JSON as spot and level when the hero came from the pub.
constexpr int PUB = 8001, PUB_LEVEL = 10;
constexpr float PUB_EXIT_TIME = 5;  // seconds
constexpr int FLOOR_SCORE = 30;     // of a boss run

// Indexed by _passageLevel - 1: level 1 takes the first row, level 2 the second. ExitPassage
// checks against the size of this table, so a further passage level needs its own row to get a
// question.
constexpr struct {
    const char *title, *message;
} PASSAGES[] = {{"HARDMODE_TITLE", "HARDMODE_MESSAGE"}, {"NIGHTMAREMODE_TITLE", "NIGHTMAREMODE_MESSAGE"}};

// Archers have boards of their own.
Ranking Board(Ranking fighters, Ranking archers) {
    // The class is read at the moment of the call; whatever is not ARCHER lands on the first
    // board.
    return EgoPlayer::Instance().CurrentClass() == ActorClass::ARCHER ? archers : fighters;
}

// False when there is no such screen: then the game goes on as if it had been closed.
template <class Popup, class Content>
bool Open(const char* path, void (Popup::*setup)(Content), Content content, PopupOptions options) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    engine::Object* popup = ResourceManager::Create(path, manager->UIRoot());
    // Nothing has been set up or pushed at this point, so the caller can simply run its own
    // closing callback.
    if (!popup) return false;
    (popup->Get<Popup>()->*setup)(std::move(content));
    // A popup that can't be pushed counts as not opened too. The content went in by value, so the
    // caller still holds its callback.
    return manager->PushModal(popup, options);
}

// Hands the score in, and shows what has come of it. Without an answer the exit goes on.
void SubmitScore(StageInstance& stage, Ranking board, void (DungeonResultPopup::*setup)(DungeonResultPopup::Result),
                 DungeonResultPopup::Result result) {
    EgoPlayer& account = EgoPlayer::Instance();
    // Overwrites whatever score the caller put in; the value sent to the server is thus also the
    // one shown.
    result.score = account.BossrunCurrentScore;
    const auto failed = [finish = result.finishCallback] { finish(); };
    const auto ranked = [setup, result](const Json& reply) {
        // The captured result is const inside the lambda, so the fields of the reply go into a
        // copy.
        DungeonResultPopup::Result full = result;
        JsonHelper::GetIntField(reply, "score", full.bestScore);
        JsonHelper::GetIntField(reply, "ranking", full.bestRanking);
        JsonHelper::GetIntField(reply, "weekly_ranking", full.weeklyRanking, 0);
        // Without the popup nobody would press it away, so the chain is carried on here.
        if (!Open("Prefab/UI/Popup/DungeonResultPopup", setup, full, {})) result.finishCallback();
    };
    account.SendToSubmitRanking(board, result.score, engine::Bind(&stage, ranked), engine::Bind(&stage, failed), false);
}

// Asks for the board first and opens the popup with the reply. goOn goes to the popup when it
// opens and is called here when the request or the popup fails, so the exit continues in all three
// cases.
void ShowRanking(StageInstance& stage, Ranking board, RankingPopup::CloseCallback goOn) {
    const auto shown = [board, goOn](const Json& reply) {
        if (!Open("Prefab/UI/Popup/RankingPopup", &RankingPopup::Setup, {board, reply, goOn}, {.fade = true})) goOn();
    };
    const auto failed = [goOn] { goOn(); };
    EgoPlayer::Instance().SendToGetRanking(board, engine::Bind(&stage, shown), engine::Bind(&stage, failed));
}

void StopMusic() {
    if (SoundManager::HasInstance()) SoundManager::Instance()->StopBGM();
}

}  // namespace

// Syncs the user log and, given an event name, sends that event once the server has answered. The
// event starts the change of scene, so a destination must be in the setup JSON before this call.
// An empty name only syncs and leaves _isLeaving alone.
void StageInstance::SendDataToServer(bool background, std::string eventMessage) {
    UserlogManager& log = UserlogManager::Instance();
    // Without a callback: an exit that waits for the server already keeps its own.
    if (eventMessage.empty()) return log.SendToSyncUserlog(background);
    _isLeaving = true;
    // The lambda owns the name, because the parameter is gone by the time the answer comes.
    const auto confirmed = [this, eventMessage = std::move(eventMessage)] {
        _manager->State().SendEvent(eventMessage);
    };
    log.SendToSyncUserlog(background, engine::Bind(this, confirmed));
}

// An exit waits for the server, shows a score, or fades. When none of that goes on any more, it has failed.
void StageInstance::CheckExit() {
    // Can only clear the flag, not set it. While a request runs or a popup is open it stays; with
    // no request and a popup count of 0 it falls to false.
    _isLeaving = _isLeaving && (NetworkManager::Instance()->HasRequests() || _manager->PopupCount() > 0);
}

// Out

bool StageInstance::ExitStage(AlertPopup&) {
    ExitStage();
    return true;
}

void StageInstance::ExitStage() {
    _isLeaving = true;
    // The dungeon type decides first. The mode counts only for the remaining types, where a boss
    // run shows its score before it leaves.
    switch (_desc->_type) {
        case DungeonType::PVE:
            return GoToTown();
        case DungeonType::SURVIVAL:
            return ShowSurvivalScore();
        case DungeonType::PUB:
            _manager->SetSetupJson("");  // an exit that failed may have left one: the answer would lead there
            // False means that there is no connection to wait on, so the hero goes to town at
            // once.
            if (!RequestExitPub()) GoToTown();
            return;
        default:
            return _mode == StagePlayMode::BOSSRUN ? ShowBossRunScore() : GoBack();
    }
}

bool StageInstance::RequestExitPub() {
    if (!_gameServer || !_gameServer->IsConnected()) return false;
    // LeavePubUnanswered reads this after its wait to tell whether the request is still open.
    _requestExitPub = true;
    _gameServer->Send(ExitPubRequest{._playerId = EgoPlayer::Instance().PlayerId()});
    _manager->ShowWait(*this);
    Run(LeavePubUnanswered());
    return true;
}

// A server that is silent keeps nobody in.
engine::Routine StageInstance::LeavePubUnanswered() {
    co_await engine::Seconds(PUB_EXIT_TIME);
    // Silence is handled like a departure reported for the own player. If the flag has been
    // cleared meanwhile, nothing happens.
    if (_requestExitPub) OnPlayerLeft(EgoPlayer::Instance().PlayerId());
}

void StageInstance::GoToTown() {
    _manager->SetSetupJson(MakeSetupJson({.spotId = TOWN}));
    SendDataToServer(false, "TOWN_PORTAL");
}

// Where the hero came from: the map, or the pub.
void StageInstance::GoBack() {
    // Only the pub needs a destination here; EXIT_STAGE goes out with the setup JSON untouched.
    if (_returnToPub) _manager->SetSetupJson(MakeSetupJson({.spotId = PUB, .levelId = PUB_LEVEL}));
    SendDataToServer(false, _returnToPub ? "ENTER_STAGE" : "EXIT_STAGE");
}

void StageInstance::OnPressBackButton(CustomEvent&) {
    // Chooses the wording only. The list has to agree with ExitStage, where these three types end
    // in town.
    const bool toTown =
        _desc->_type == DungeonType::PVE || _desc->_type == DungeonType::PUB || _desc->_type == DungeonType::SURVIVAL;
    AskToExit(toTown ? "RETURN_TO_TOWN" : "EXIT_STAGE");
}

void StageInstance::AskToExit(std::string_view question) {
    using Exit = bool (StageInstance::*)(AlertPopup&);
    // ExitStage is overloaded, so the cast picks the version that takes the popup; Bind could not
    // choose by the name alone.
    _manager->ShowAlertPopup({.title = Localized("EXIT"),
                              .message = Localized(question),
                              .confirmStr = Localized("YES"),
                              .cancelStr = Localized("NO"),
                              .confirmCallback = engine::Bind(this, static_cast<Exit>(&StageInstance::ExitStage)),
                              .categoryId = SceneManagerGame::STAGE_EXIT_CATEGORY});
}

// Leaves without score or ranking, whatever the mode.
void StageInstance::TownPortal() {
    StopMusic();
    GoBack();
}

bool StageInstance::OnEnterTownPortal(AlertPopup&) {
    TownPortal();
    return true;
}

// To another floor

void StageInstance::GoToFloor(const DungeonFloorDescriptor& floor, const Unit* hero) {
    // Dungeon and level stay the same and only the floor changes. The hero is passed along by the
    // stairs and GotoFloor, but not by the passages.
    _manager->SetSetupJson(
        MakeSetupJson({.spotId = _desc->_id, .levelId = _levelDesc->_id, .floorId = floor._id}, hero));
    SendDataToServer(false, "CLEAR_STAGE");
}

void StageInstance::ExitDown() {
    SetBossHpBar(nullptr);
    if (_mode == StagePlayMode::BOSSRUN) {
        // exchange sets the flag and returns its old value, so a floor counts once even if the
        // hero declines the question below and takes the stairs again.
        if (!std::exchange(_floorCounted, true)) ++EgoPlayer::Instance().BossrunClearFloor;
        GiveFloorBonus();
    }
    if (!_levelDesc->IsLastFloor(_floorDesc)) {
        if (const DungeonFloorDescriptor* next = _levelDesc->FindNextFloor(_floorDesc)) GoToFloor(*next, _player);
        return;
    }
    // On the last floor the next level is offered in a popup; without one the player is asked
    // whether to leave.
    const DungeonLevelDescriptor* next = _levelDesc->_nextLevel;
    if (!next) return AskToExit("EXIT_STAGE");
    EnterLevelPopup::Open({.desc = _desc, .levelDesc = next});
}

void StageInstance::GiveFloorBonus() {
    // ExitDown and SaveBossrunAndExit both come here. The flag makes a score of 120 become 150 on
    // the first call and stay 150 on the second.
    if (!std::exchange(_floorBonusGiven, true)) EgoPlayer::Instance().BossrunCurrentScore += FLOOR_SCORE;
}

// Finds the exit whose block the hero stands on. Null means no hero, no exit on that block, an
// exit with floor id 0, or an id the level doesn't know.
const DungeonFloorDescriptor* StageInstance::FloorBehindPassage() const {
    if (!_player) return nullptr;
    const auto& exits = _map->Exits();
    const auto exit = std::ranges::find(exits, _player->CurrentBlockId(), &GridRoad::BlockInstanceId);
    return exit != exits.end() && exit->ExitFloorId != 0 ? _levelDesc->FindFloor(exit->ExitFloorId) : nullptr;
}

void StageInstance::ExitPassage() {
    const DungeonFloorDescriptor* floor = FloorBehindPassage();
    // Passage level 2 gives index 1. Level 0 or no floor gives -1, and level 3 gives 2, the size
    // of the table; all of these return without a question.
    const int kind = floor ? floor->_passageLevel - 1 : -1;
    if (kind < 0 || kind >= static_cast<int>(std::size(PASSAGES))) return;
    _manager->ShowAlertPopup({.title = Localized(PASSAGES[kind].title),
                              .message = Localized(PASSAGES[kind].message),
                              .confirmStr = Localized("ENTER"),
                              .cancelStr = Localized("CANCEL"),
                              .confirmCallback = engine::Bind(this, &StageInstance::OnClickEnterPassage)});
}

bool StageInstance::OnClickEnterPassage(AlertPopup&) {
    // Looked up again instead of kept from the question, so it holds for the block the hero stands
    // on now.
    if (const DungeonFloorDescriptor* floor = FloorBehindPassage()) GoToFloor(*floor);
    return true;
}

void StageInstance::GotoFloor(int floorId) {
    if (const DungeonFloorDescriptor* floor = _levelDesc->FindFloor(floorId)) GoToFloor(*floor, _player);
}

void StageInstance::EnterPassage(int passageLevel) {
    const auto& floors = _levelDesc->_floors;
    const auto floor = std::ranges::find(floors, passageLevel, &DungeonFloorDescriptor::_passageLevel);
    // The first floor with this passage level wins, wherever the hero stands; a level without one
    // changes nothing.
    if (floor != floors.end()) GoToFloor(*floor);
}

void StageInstance::EnterHardPassage() { EnterPassage(1); }
void StageInstance::EnterNightmarePassage() { EnterPassage(2); }

// Runs for points

bool StageInstance::SaveBossrunAndExit(AlertPopup&) {
    _isLeaving = true;
    const DungeonFloorDescriptor* next = _levelDesc->FindNextFloor(_floorDesc);
    // Without a further floor or a living hero there is nothing to resume, so the run ends with
    // its score.
    if (!next || !_player || !_player->IsAlive()) {
        ShowBossRunScore();
        return true;
    }
    StopMusic();
    // Must come before the request, which sends the current score.
    GiveFloorBonus();
    EgoPlayer& account = EgoPlayer::Instance();
    const int charId = account.Current() ? account.Current()->CharId() : 0;
    // Keeps only effects whose _turn is 0; those with a number of turns are not saved.
    std::vector<int> lasting;
    for (const auto& abnormality : _player->Condition().AbnormalityList())
        if (abnormality->Desc()->_turn == 0) lasting.push_back(abnormality->Desc()->_id);

    const auto saved = [this, &account, floorId = next->_id, charId, lasting](const Json& reply) {
        // A refused save leaves the account as it was and the hero on the stage.
        if (!JsonHelper::IsSuccess(reply)) return;
        account.BossrunStartFloorId = floorId;
        account.BossrunSavedCharId = charId;
        account.BossrunSavedScore = account.BossrunCurrentScore;
        account.BossrunSavedHp = _player->Hp();
        account.BossrunSavedBuffIds = lasting;
        SendDataToServer(false, "EXIT_STAGE");
    };
    NetworkManager::Instance()->SendApi({{"name", "bossrun_save"},
                                         {"player_id", account.PlayerLongId()},
                                         {"player_instance_id", account.PlayerInstanceId()},
                                         {"floor_id", next->_id},
                                         {"char_id", charId},
                                         {"score", account.BossrunCurrentScore},
                                         {"hp", _player->Hp()},
                                         {"buff_ids", lasting}},
                                        engine::Bind(this, saved));
    return true;
}

void StageInstance::ShowBossRunScore() {
    const EgoPlayer& account = EgoPlayer::Instance();
    // BossrunClearFloor holds the floors already cleared, so the floor reached is one more: 4
    // cleared show as 5.
    SubmitScore(*this, Board(Ranking::BOSSRUN_RANKING_FIGHTER, Ranking::BOSSRUN_RANKING_ARCHER),
                &DungeonResultPopup::SetupBossrun,
                {.finishCallback = engine::Bind(this, &StageInstance::ExitStage_BossRun),
                 .reached = account.BossrunClearFloor + 1,
                 .defeated = account.BossrunClearRoom});
}

void StageInstance::ShowSurvivalScore() {
    SubmitScore(*this, Board(Ranking::ARENA_RANKING_FIGHTER, Ranking::ARENA_RANKING_ARCHER),
                &DungeonResultPopup::SetupSurvival,
                {.finishCallback = engine::Bind(this, &StageInstance::ExitStage_Survival),
                 .reached = _waveCount,
                 .defeated = EgoPlayer::Instance().SurvivalDefeatBoss});
}

void StageInstance::ExitStage_BossRun() {
    ShowRanking(*this, Board(Ranking::BOSSRUN_WEEKLY_RANKING_FIGHTER, Ranking::BOSSRUN_WEEKLY_RANKING_ARCHER),
                engine::Bind(this, &StageInstance::OnCloseRankingPopup));
}

void StageInstance::ExitStage_Survival() {
    ShowRanking(*this, Board(Ranking::ARENA_WEEKLY_RANKING_FIGHTER, Ranking::ARENA_WEEKLY_RANKING_ARCHER),
                engine::Bind(this, &StageInstance::OnCloseRankingPopup));
}

void StageInstance::OnCloseRankingPopup() {
    // Both kinds of run end here, so the mode decides: survival goes to town, a boss run leaves by
    // EXIT_STAGE.
    if (_mode == StagePlayMode::SURVIVAL) return GoToTown();
    SendDataToServer(false, "EXIT_STAGE");
}
