/*
 * Takes the hero off the floor. A wish to go is stored by Leave as a function in _way, and
 * CheckExit runs it at the end of a frame, once the outcome is settled. The way then typically
 * sets the next scene's JSON and sends the user log, and the server's confirmation releases the
 * message that changes scenes. Boss runs and survival first pass through a score popup and a
 * ranking popup, linked by callbacks. _isLeaving spans all this and falls back when no request or
 * popup is left.
 */
#include "stage/play/StageExits.h"

#include <algorithm>

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "account/log/UserlogManager.h"
#include "core/JsonHelper.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Runtime.h"
#include "engine/files/Localization.h"
#include "screens/dungeon/run/DungeonResultPopup.h"
#include "screens/dungeon/run/EnterLevelPopup.h"
#include "screens/dungeon/social/RankingPopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "stage/StageInstance.h"
#include "stage/StageSetup.h"
#include "stage/map/Map.h"
#include "stage/play/PubSession.h"
#include "stage/play/StageOutcome.h"
#include "units/Unit.h"

using engine::Localized;

namespace {

using DungeonType = DungeonDescriptor::DungeonType;
using Ranking = EgoPlayer::RankingType;

constexpr int TOWN = 1001, PUB = 8001, PUB_LEVEL = 10;
constexpr int FLOOR_SCORE = 30;  // of a boss run

// Indexed by _passageLevel minus 1, so the order must follow the levels: 1 reads the first pair, 2
// the second.
constexpr struct {
    const char *title, *message;
} PASSAGES[] = {{"HARDMODE_TITLE", "HARDMODE_MESSAGE"}, {"NIGHTMAREMODE_TITLE", "NIGHTMAREMODE_MESSAGE"}};

// Archers have boards of their own.
Ranking Board(Ranking fighters, Ranking archers) {
    return EgoPlayer::Instance().CurrentClass() == ActorClass::ARCHER ? archers : fighters;
}

// Where the way out leads, as a question.
std::string_view QuestionAtExit(const StageInstance& floor) {
    const DungeonType type = floor.Desc()->_type;
    // Must agree with GoOut: a survival run, too, ends in town once its score and ranking are
    // closed.
    if (type == DungeonType::PVE || type == DungeonType::PUB || type == DungeonType::SURVIVAL) return "RETURN_TO_TOWN";
    return floor.Exits().LeadsToPub() ? "RETURN_TO_PUB" : "EXIT_STAGE";
}

// False when there is no such screen: then the game goes on as if it had been closed.
template <class Popup, class Content>
bool Open(const char* path, void (Popup::*setup)(Content), Content content, PopupOptions options) {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    engine::Object* popup = ResourceManager::Create(path, manager->UIRoot());
    if (!popup) return false;
    (popup->Get<Popup>()->*setup)(std::move(content));
    return manager->PushModal(popup, options);
}

// Hands the score in, and shows what has come of it. Without an answer the exit goes on.
void SubmitScore(StageExits& exits, Ranking board, void (DungeonResultPopup::*setup)(DungeonResultPopup::Result),
                 DungeonResultPopup::Result result) {
    result.score = BossRun::Instance().CurrentScore();
    // finishCallback must be reached on every route, or the exit would stall: here when the
    // request fails, in ranked when the popup can't open, and otherwise from the popup, which gets
    // it with the result.
    const auto failed = [finish = result.finishCallback] { finish(); };
    const auto ranked = [setup, result](const Json& reply) {
        DungeonResultPopup::Result full = result;
        JsonHelper::GetIntField(reply, "score", full.bestScore);
        JsonHelper::GetIntField(reply, "ranking", full.bestRanking);
        JsonHelper::GetIntField(reply, "weekly_ranking", full.weeklyRanking, 0);
        if (!Open("Prefab/UI/Popup/DungeonResultPopup", setup, full, {})) result.finishCallback();
    };
    EgoPlayer::Instance().SendToSubmitRanking(board, result.score, engine::Bind(&exits, ranked),
                                              engine::Bind(&exits, failed), false);
}

void ShowRanking(StageExits& exits, Ranking board, RankingPopup::CloseCallback goOn) {
    // Three routes lead to goOn: the popup holds it for its closing, a popup that can't open gives
    // way to it at once, and so does a failed request.
    const auto shown = [board, goOn](const Json& reply) {
        if (!Open("Prefab/UI/Popup/RankingPopup", &RankingPopup::Setup, {board, reply, goOn}, {.fade = true})) goOn();
    };
    const auto failed = [goOn] { goOn(); };
    EgoPlayer::Instance().SendToGetRanking(board, engine::Bind(&exits, shown), engine::Bind(&exits, failed));
}

void StopMusic() {
    if (SoundManager::HasInstance()) SoundManager::Instance()->StopBGM();
}

}  // namespace

void StageExits::SendDataToServer(bool background, std::string eventMessage) {
    UserlogManager& log = UserlogManager::Instance();
    // Without a callback: an exit that waits for the server already keeps its own.
    if (eventMessage.empty()) return log.SendToSyncUserlog(background);
    // The message waits for the server's yes. No handler for a failure is passed: the hero then
    // stays, and CheckExit later clears _isLeaving.
    const auto confirmed = [this, eventMessage = std::move(eventMessage)] {
        Manager()->State().SendEvent(eventMessage);
    };
    log.SendToSyncUserlog(background, engine::Bind(this, confirmed));
}

// Nothing is run yet. A second call before CheckExit gets to the first replaces it, so the latest
// wish wins.
void StageExits::Leave(std::function<void()> way) {
    _isLeaving = true;
    _way = std::move(way);
}

// Whoever leaves takes along what the last blow has won. Then an exit waits for the server, shows a score, or fades.
// When none of that goes on any more, it has failed.
void StageExits::CheckExit() {
    const StageOutcome& outcome = Floor().Outcome();
    // With the game closed, nobody answers what comes after.
    if (engine::Runtime::Current().Quitting() ? outcome.IsCounting() : outcome.IsOpen()) return;
    // Emptied before the call, so a way is taken once and IsAwaited is already false while it
    // runs. The return leaves the test for failure to a later frame, when the requests or popups
    // of the way can be seen.
    if (const auto way = std::exchange(_way, nullptr)) return way();
    _isLeaving = _isLeaving && (NetworkManager::Instance()->HasRequests() || Manager()->PopupCount() > 0);
}

void StageExits::LeaveWithTheGame() {
    // The earlier way is taken out while the new function is built, before Leave overwrites _way,
    // and it runs first. So a pending exit still happens, and the score is reported after it.
    Leave([this, way = std::exchange(_way, nullptr)] {
        if (way) way();
        ReportScore(true);
    });
}

// Out

void StageExits::ExitStage() {
    Leave([this] { GoOut(); });
}

void StageExits::GoOut() {
    switch (Floor().Desc()->_type) {
        case DungeonType::PVE:
            return GoToTown();
        case DungeonType::PUB:
            Manager()->SetSetupJson("");  // an exit that failed may have left one: the answer would lead there
            if (!Floor().Pub()->RequestExitPub()) GoToTown();
            return;
        default:
            return GoBack();
    }
}

void StageExits::GoToTown() { GoTo(StageSetup::MakeSetupJson({.spotId = TOWN}), "TOWN_PORTAL"); }

void StageExits::GoTo(std::string setupJson, std::string eventMessage) {
    // The JSON has to be in place first, because the message that starts the next scene may come
    // as soon as the log is confirmed.
    Manager()->SetSetupJson(std::move(setupJson));
    SendDataToServer(false, std::move(eventMessage));
}

bool StageExits::LeadsToPub() const {
    return Floor().Mode() != StagePlayMode::BOSSRUN && Floor().EnteredWith().Target().returnPub;
}

// Where the hero came from: the map, or the pub. A run for points ends with its score.
void StageExits::GoBack() {
    // The scores come before the question of the pub. Neither kind of run sends its exit message
    // here; OnCloseRankingPopup does that once the popups are through.
    if (Floor().Desc()->_type == DungeonType::SURVIVAL) return ShowSurvivalScore();
    if (Floor().Mode() == StagePlayMode::BOSSRUN) return ShowBossRunScore();
    if (!LeadsToPub()) return SendDataToServer(false, "EXIT_STAGE");
    GoTo(StageSetup::MakeSetupJson({.spotId = PUB, .levelId = PUB_LEVEL}), "ENTER_STAGE");
}

void StageExits::OnPressBackButton() { AskToExit(); }

// _isLeaving stays untouched while the question is open: ExitStage calls Leave on a yes, and a no
// has no callback.
void StageExits::AskToExit() {
    Manager()->ShowAlertPopup({.title = Localized("EXIT"),
                               .message = Localized(QuestionAtExit(Floor())),
                               .confirmStr = Localized("YES"),
                               .cancelStr = Localized("NO"),
                               .confirmCallback = engine::Bind(this, &StageExits::ExitStage),
                               .categoryId = SceneManagerGame::STAGE_EXIT_CATEGORY});
}

void StageExits::TownPortal() {
    // Goes by GoBack, not GoToTown: a hero from the pub returns there, and a boss run shows its
    // score. The music isn't stopped until the way is taken.
    Leave([this] {
        StopMusic();
        GoBack();
    });
}

bool StageExits::OnEnterTownPortal(AlertPopup&) {
    TownPortal();
    return true;
}

// To another floor

void StageExits::UseStairs() {
    if (_isLeaving || !Hero() || !Hero()->IsAlive()) return;
    switch (FloorMap()->GetCollision(Hero()->x(), Hero()->y())) {
        case GridCell::PASSAGE:
            return ExitPassage();
        case GridCell::END: {
            const DungeonLevelDescriptor* last = Floor().LevelDesc()->_prevLevel;
            const bool isOpen = last && EgoPlayer::Instance().Record().IsLevelCleared(Floor().Desc()->_id, last->_id);
            // On a floor that isn't the last of its level the stairs are open, won or not. The
            // last one needs the floor to be no longer NOT_CLEAR, or the level before this one to
            // be on record as cleared.
            if (isOpen || Floor().ClearState() != StageClearState::NOT_CLEAR ||
                !Floor().LevelDesc()->IsLastFloor(Floor().FloorDesc()))
                return ExitDown();
            return Refuse("CANNOT_MOVE_DOWNSTAIRS_");
        }
        case GridCell::START:
            if (Floor().IsDungeon()) Refuse("CANNOT_MOVE_UPSTAIRS_");
            return;
        default:
            return;
    }
}

void StageExits::Refuse(const std::string& words) {
    if (const Character* hero = EgoPlayer::Instance().Current())
        Floor().AddHUDChat(Hero(), Localized(words + hero->Keyword()), 3);
}

void StageExits::GoToFloor(const DungeonFloorDescriptor& floor, const Unit* hero) {
    // The way may run frames later. The hero is therefore held by a Ref, while the floor is caught
    // by reference and must outlast the wait; the callers pass descriptors found through
    // LevelDesc().
    Leave([this, &floor, hero = engine::Ref<const Unit>(hero)] {
        GoTo(StageSetup::MakeSetupJson(
                 {.spotId = Floor().Desc()->_id, .levelId = Floor().LevelDesc()->_id, .floorId = floor._id}, hero),
             "CLEAR_STAGE");
    });
}

void StageExits::EnterLevel(std::string setupJson) {
    Leave([this, setupJson = std::move(setupJson)] { GoTo(setupJson, "ENTER_STAGE"); });
}

void StageExits::ExitDown() {
    Floor().SetBossHpBar(nullptr);
    if (Floor().Mode() == StagePlayMode::BOSSRUN) {
        const bool isLast = Floor().LevelDesc()->IsLastFloor(Floor().FloorDesc());
        // The order of the two tests sets the flag only on a floor that counts. Trying the stairs
        // twice adds one cleared floor, and the last floor of a level adds none.
        if (!isLast && !std::exchange(_floorCounted, true)) BossRun::Instance().AddClearFloor();
        GiveFloorBonus();
    }
    if (!Floor().LevelDesc()->IsLastFloor(Floor().FloorDesc())) {
        if (const DungeonFloorDescriptor* next = Floor().LevelDesc()->FindNextFloor(Floor().FloorDesc()))
            GoToFloor(*next, Hero());
        return;
    }
    const DungeonLevelDescriptor* next = Floor().LevelDesc()->_nextLevel;
    if (!next) return AskToExit();
    EnterLevelPopup::Open({.desc = Floor().Desc(), .levelDesc = next, .floor = &Floor()});
}

void StageExits::GiveFloorBonus() {
    // Both ExitDown and SaveBossrun come here, and either may be repeated on one floor. Without
    // the flag each try would add another 30 points. Nothing here resets it, so it holds for the
    // life of this object.
    if (std::exchange(_floorBonusGiven, true)) return;
    BossRun::Instance().AddScore(FLOOR_SCORE);
    ReportScore(true);
}

const DungeonFloorDescriptor* StageExits::FloorBehindPassage() const {
    if (!Hero()) return nullptr;
    const auto& exits = FloorMap()->Exits();
    // The exit is the road whose BlockInstanceId equals the hero's block; an ExitFloorId of 0
    // means it leads to no other floor.
    const auto exit = std::ranges::find(exits, Hero()->CurrentBlockId(), &GridRoad::BlockInstanceId);
    return exit != exits.end() && exit->ExitFloorId != 0 ? Floor().LevelDesc()->FindFloor(exit->ExitFloorId) : nullptr;
}

void StageExits::ExitPassage() {
    const DungeonFloorDescriptor* floor = FloorBehindPassage();
    // A floor with _passageLevel 0 gives -1, and level 3 would give 2, beyond the two entries;
    // both end without a question.
    const int kind = floor ? floor->_passageLevel - 1 : -1;
    if (kind < 0 || kind >= static_cast<int>(std::size(PASSAGES))) return;
    Manager()->ShowAlertPopup({.title = Localized(PASSAGES[kind].title),
                               .message = Localized(PASSAGES[kind].message),
                               .confirmStr = Localized("ENTER"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, &StageExits::OnClickEnterPassage),
                               .categoryId = SceneManagerGame::STAGE_EXIT_CATEGORY});
}

bool StageExits::OnClickEnterPassage(AlertPopup&) {
    // Looked up again, because the hero may have moved or gone since the question was asked. No
    // hero is handed to GoToFloor here, unlike on the stairs down.
    if (const DungeonFloorDescriptor* floor = FloorBehindPassage()) GoToFloor(*floor);
    return true;
}

void StageExits::GotoFloor(int floorId) {
    if (const DungeonFloorDescriptor* floor = Floor().LevelDesc()->FindFloor(floorId)) GoToFloor(*floor, Hero());
}

void StageExits::EnterPassage(int passageLevel) {
    const auto& floors = Floor().LevelDesc()->_floors;
    const auto floor = std::ranges::find(floors, passageLevel, &DungeonFloorDescriptor::_passageLevel);
    if (floor != floors.end()) GoToFloor(*floor);
}

void StageExits::EnterHardPassage() { EnterPassage(1); }
void StageExits::EnterNightmarePassage() { EnterPassage(2); }

// Runs for points

bool StageExits::SaveBossrunAndExit(AlertPopup&) {
    Leave([this] { SaveBossrun(); });
    return true;
}

void StageExits::SaveBossrun() {
    const DungeonFloorDescriptor* next = Floor().LevelDesc()->FindNextFloor(Floor().FloorDesc());
    // A run can be resumed only on a further floor and with a living hero; otherwise it ends here
    // with its score.
    if (!next || !Hero() || !Hero()->IsAlive()) return ShowBossRunScore();
    StopMusic();
    // Before the score is read, so the floor's points go into both the request and the save.
    GiveFloorBonus();
    const EgoPlayer& account = EgoPlayer::Instance();
    const int charId = account.Current() ? account.Current()->CharId() : 0;
    const std::vector<int> lasting = StageSetup::LastingConditionsOf(*Hero());

    const auto saved = [this, floorId = next->_id, charId, lasting](const Json& reply) {
        // A refusal saves nothing and sends no message, so the hero stays on this floor.
        if (!JsonHelper::IsSuccess(reply)) return;
        BossRun& run = BossRun::Instance();
        run.Save({.startFloorId = floorId,
                  .charId = charId,
                  .score = run.CurrentScore(),
                  .hp = Hero()->Hp(),
                  .buffIds = lasting});
        SendDataToServer(false, "EXIT_STAGE");
    };
    NetworkManager::Instance()->SendApi({{"name", "bossrun_save"},
                                         {"player_id", account.PlayerLongId()},
                                         {"player_instance_id", account.PlayerInstanceId()},
                                         {"floor_id", next->_id},
                                         {"char_id", charId},
                                         {"score", BossRun::Instance().CurrentScore()},
                                         {"hp", Hero()->Hp()},
                                         {"buff_ids", lasting}},
                                        engine::Bind(this, saved));
}

void StageExits::ReportScore(bool continuing) {
    const StagePlayMode mode = Floor().Mode();
    // Lets callers ask on any floor, as LeaveWithTheGame does.
    if (mode != StagePlayMode::BOSSRUN && mode != StagePlayMode::SURVIVAL) return;
    const Ranking board = mode == StagePlayMode::BOSSRUN
                              ? Board(Ranking::BOSSRUN_RANKING_FIGHTER, Ranking::BOSSRUN_RANKING_ARCHER)
                              : Board(Ranking::ARENA_RANKING_FIGHTER, Ranking::ARENA_RANKING_ARCHER);
    EgoPlayer::Instance().SendToSubmitRanking(board, BossRun::Instance().CurrentScore(), {}, {}, true, continuing);
}

void StageExits::ShowBossRunScore() {
    const BossRun& run = BossRun::Instance();
    // The floor being played counts as reached: 4 cleared floors show as 5.
    SubmitScore(*this, Board(Ranking::BOSSRUN_RANKING_FIGHTER, Ranking::BOSSRUN_RANKING_ARCHER),
                &DungeonResultPopup::SetupBossrun,
                {.finishCallback = engine::Bind(this, &StageExits::ExitStage_BossRun),
                 .reached = run.ClearFloor() + 1,
                 .defeated = run.ClearRoom()});
}

void StageExits::ShowSurvivalScore() {
    SubmitScore(*this, Board(Ranking::ARENA_RANKING_FIGHTER, Ranking::ARENA_RANKING_ARCHER),
                &DungeonResultPopup::SetupSurvival,
                {.finishCallback = engine::Bind(this, &StageExits::ExitStage_Survival),
                 .reached = Floor().Outcome().WaveCount(),
                 .defeated = BossRun::Instance().SurvivalDefeatBoss()});
}

void StageExits::ExitStage_BossRun() {
    // The score was handed in to BOSSRUN_RANKING; what is shown now is the weekly board of the
    // same class.
    ShowRanking(*this, Board(Ranking::BOSSRUN_WEEKLY_RANKING_FIGHTER, Ranking::BOSSRUN_WEEKLY_RANKING_ARCHER),
                engine::Bind(this, &StageExits::OnCloseRankingPopup));
}

void StageExits::ExitStage_Survival() {
    ShowRanking(*this, Board(Ranking::ARENA_WEEKLY_RANKING_FIGHTER, Ranking::ARENA_WEEKLY_RANKING_ARCHER),
                engine::Bind(this, &StageExits::OnCloseRankingPopup));
}

void StageExits::OnCloseRankingPopup() {
    // Survival needs the town's JSON set for the next scene; a boss run leaves with the message
    // alone. Leave isn't called again, since this still belongs to the way that CheckExit took.
    if (Floor().Mode() == StagePlayMode::SURVIVAL) return GoToTown();
    SendDataToServer(false, "EXIT_STAGE");
}
