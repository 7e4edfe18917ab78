/*
 * Drives the hero through a dungeon by playing frames and pressing what a person could press. Play
 * is the loop: after each frame it notes how the hero fares, then answers a popup or, once the
 * floor is ready, makes one move. Act makes the move: Look measures the steps to every cell in
 * reach, Choose weighs the aims by them, and Recover, Fight and GoTo are tried in that order. Look
 * must run first, since the others read the grids it fills. Game time without progress adds up in
 * _waited and ends the run as STUCK.
 */
#include "support/ScriptedPlayer.h"

#include <set>
#include <thread>

#include "account/EgoPlayer.h"
#include "actors/ActorController.h"
#include "core/EngineHelper.h"
#include "core/EventManager.h"
#include "core/PlayerSettings.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/draw/Camera.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Pointer.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "screens/dungeon/run/ResurrectionPopup.h"
#include "shell/OptionType.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/hud/SkillBar.h"
#include "stage/map/BlockTile.h"
#include "stage/map/Map.h"
#include "stage/play/BlockClearState.h"
#include "support/Outfitter.h"
#include "support/Touch.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using PropType = ActorDescriptor::ActorType;
using GimmickType = GimmickDescriptor::GimmickTypeEnum;

constexpr float FRAME = 0.04f;
constexpr float PATIENCE = 30;  // game seconds in which something must happen
constexpr int MOST_TRIES = 12;  // with one thing
// Both count in a row: _waits starts again when the hero finds something to do or reaches a floor,
// _answers when Act gets a move.
constexpr int MOST_WAITS = 40, MOST_ANSWERS = 40;
// Shares of the hero's life: below the one it looks for no fight, and below the other it opens no door.
constexpr float TIRED = 0.7f, RESTED = 0.95f;
constexpr int URGENT = -30;  // so many steps farther it goes for a foe who is after it
constexpr int HOME = 100200011;

// The buttons of the pad, by direction.
constexpr const char* PAD[] = {"MoveTop",    "MoveTopRight",   "MoveRight", "MoveBottomRight",
                               "MoveBottom", "MoveBottomLeft", "MoveLeft",  "MoveTopLeft"};

bool IsBreakable(const Actor& actor) {
    const ActorDescriptor& desc = *actor.Desc();
    return dynamic_cast<const Prop*>(&actor) && desc._destroyable && desc._type == PropType::PROP;
}

bool IsDoor(const Actor* actor) {
    const auto* gimmick = dynamic_cast<const Gimmick*>(actor);
    return gimmick && gimmick->IsA(GimmickType::DOOR);
}

// Spikes strike where they lie, gargoyles some cells away.
bool IsTrapped(const StageInstance& floor, GridCell cell) {
    constexpr int FLAME = 3;
    return std::ranges::any_of(floor.Gimmicks(), [&](const auto& trap) {
        return trap && trap->IsA(GimmickType::TRAP) &&
               GridCell::GetDistance(trap->Cell(), cell, true) <= (trap->Desc()->_blockable ? FLAME : 0);
    });
}

float LifeOf(const Actor& actor) { return static_cast<float>(actor.Hp()) / static_cast<float>(actor.MaxHp()); }

}  // namespace

// Prefers the pad, as one can in the options.
ScriptedPlayer::ScriptedPlayer() : _manager(*SceneManagerGame::Instance()) {
    constexpr int CLASSIC = 1;
    engine::Preferences::Current().SetInt("ControlType", CLASSIC);
    PlayerSettings::Instance().UpdatePrefs();
    EventManager::Instance().DispatchEvent({OPTION_CHANGED, {{"type", OptionType::CONTROL}, {"value", CLASSIC}}});
}

// A win outweighs a fall: a hero who died, got up again and then cleared the dungeon counts as
// CLEARED.
ScriptedPlayer::End ScriptedPlayer::HasLeft() {
    Say("out");
    return _won ? End::CLEARED : _fell ? End::FAILED : End::LEFT;
}

StageInstance* ScriptedPlayer::Floor() const {
    const auto* stage = dynamic_cast<Stage*>(_manager.CurrentScene());
    return stage ? stage->CurrentStageInstance() : nullptr;
}

void ScriptedPlayer::Say(std::string what) {
    const StageInstance* floor = Floor();
    const std::string turn = floor ? std::to_string(floor->TurnCount()) : "-";
    const std::string where = floor && floor->Player() ? " at " + floor->Player()->Cell().ToString() : "";
    _story.push_back(turn + where + ": " + std::move(what));
    if (_story.size() > 25) _story.pop_front();
}

std::string ScriptedPlayer::Story() const {
    std::string all = std::to_string(_floors) + " floors, " + std::to_string(_turns) + " turns\n";
    for (const std::string& line : _story) all += line + "\n";
    return all;
}

// The server answers in its own time.
void ScriptedPlayer::Frame() {
    // Time spent on an open request isn't added to _waited, so a slow server can't use up the
    // patience. At 0.04 seconds a frame, the 30 seconds are about 750 frames without a request.
    if (frame) {
        const float seconds = frame();
        if (!NetworkManager::Instance()->HasRequests()) _waited += seconds;
        return;
    }
    engine::Runtime::Current().Frame(FRAME);
    if (NetworkManager::Instance() && NetworkManager::Instance()->HasRequests())
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    else
        _waited += FRAME;
}

// In a pub the phase isn't asked for; elsewhere the hero may move only in the Control phase. The
// const_cast is there because Phase() can't be called on a const floor.
bool ScriptedPlayer::IsReady(const StageInstance& floor) const {
    const Unit* hero = floor.Player();
    return hero && hero->IsAlive() && floor.IsCalm() && hero->Controller()->CanAddActionQueue() &&
           (floor.IsPub() || const_cast<StageInstance&>(floor).Phase().IsCurrentState(StageInstance::States::Control));
}

ScriptedPlayer::End ScriptedPlayer::Play() {
    // Only the patience starts afresh: _turns goes on from an earlier call, so mostTurns limits
    // all calls of one player together.
    _waited = 0;
    while (_turns < mostTurns && _waited < PATIENCE) {
        Frame();
        if (_manager.State().ActiveStateName() != "Stage") return HasLeft();
        StageInstance* floor = Floor();
        if (!floor) continue;
        if (_floor != floor) Arrive(*floor);
        Watch(*floor);
        if (floor->TurnCount() > _lastTurn) {
            // Adds what has passed since the last look and moves the mark along: with _lastTurn at
            // 10 and the floor at 12, two turns are added and the mark becomes 12. Arrive sets the
            // mark on a new floor, so turns from before the arrival don't count.
            _turns += floor->TurnCount() - std::exchange(_lastTurn, floor->TurnCount());
            _waited = 0;
        }
        // The time still counts here, since Frame has already added it: a wait that never ends
        // leads to STUCK.
        if (_manager.IsWaiting()) continue;
        if (_manager.PopupCount() > 0) {
            if (leavesPopups || (until && until())) return End::STOPPED;
            AnswerPopup();
            // Guards against popups that keep coming back. Answering one doesn't reset the count,
            // only Act does, so the 41st in a row without a move of the hero's own ends the run.
            if (_answers > MOST_ANSWERS) break;
        } else if (IsReady(*floor)) {
            if (onMoment && _turns % 20 == 0) onMoment("turn-" + std::to_string(_turns));
            if (onTurn) onTurn(*floor);
            if (until && until()) return End::STOPPED;
            // Advice goes straight to Push and passes over Act, so neither life, bag nor foes are
            // looked at in that move.
            const Direction advised = advice ? advice() : Direction::NONE;
            if (advised != Direction::NONE)
                Push(*floor, advised);
            else
                Act(*floor);
        }
    }
    // Reached when the turns, the patience or the answers are used up. The story then gets the
    // state of the floor and the units that can't take an action, as these are what keeps IsReady
    // from holding.
    const StageInstance* floor = Floor();
    Say(std::string("stuck, phase ") + (floor ? const_cast<StageInstance*>(floor)->Phase().ActiveStateName() : "none") +
        ", state " + (floor ? std::to_string(static_cast<int>(floor->ClearState())) : "none") + ", popups " +
        std::to_string(_manager.PopupCount()));
    if (floor)
        for (const auto& unit : floor->Units())
            if (unit && unit->IsAlive() && !unit->Controller()->CanAddActionQueue())
                Say("busy: " + unit->Desc()->_name + " " + unit->State().ActiveStateName() + unit->Cell().ToString());
    return End::STUCK;
}

void ScriptedPlayer::Arrive(StageInstance& floor) {
    _floor = &floor;
    _lastTurn = floor.TurnCount();
    _waits = 0;
    // The keys are ids of actors on the floor and the one shared key of the stairs, so counts from
    // the last floor would spoil the choice on this one. The empty _steps keep Picture from
    // drawing old distances on the new map.
    _tries.clear();
    _steps = {};
    ++_floors;
    _waited = 0;
    Say("on floor " + std::to_string(floor.FloorDesc() ? floor.FloorDesc()->_id : 0));
}

void ScriptedPlayer::Watch(const StageInstance& floor) {
    // _won and _fell stay set once they are true, because HasLeft runs when the stage has gone and
    // there is no floor left to ask.
    _won |= floor.ClearState() == StageClearState::POST_CLEAR;
    const Unit* hero = floor.Player();
    if (!hero) return;
    _fell |= !hero->IsAlive();
    const auto isFightingBoss = [](const auto& unit) {
        return unit && unit->IsBoss() && unit->IsAlive() && unit->Controller()->IsEngaged();
    };
    if (LifeOf(*hero) < _lowestLife && std::ranges::any_of(floor.Units(), isFightingBoss)) _lowestLife = LifeOf(*hero);
}

// Popups

void ScriptedPlayer::AnswerPopup() {
    const engine::Ref<engine::Object> top = TopScreen();
    ++_answers;
    LetGo();
    // The frames can close this popup or put another on top. Then nothing is pressed, and the next
    // round of Play looks again.
    for (int i = 0; i < 10; ++i) Frame();  // it opens
    if (!_manager.IsTopModal(top, false)) return;
    if (onMoment) onMoment(top->Name());
    // Gives false for a button that is missing, hidden or disabled, so that the calls below can be
    // chained until one of them works.
    const auto press = [&](const char* name) {
        engine::Object* object = top->FindBelow(name);
        auto* button = object && object->ActiveInScene() ? object->Get<ui::Button>() : nullptr;
        if (!button || !button->Enabled()) return false;
        Say("presses " + object->Path());
        button->OnClick();
        return true;
    };
    const bool isLost = top->Get<ResurrectionPopup>();  // perhaps not by the hero's death
    _fell |= isLost;
    // The same popup can be answered more than once, so a death counts only when the popup differs
    // from the last one of its kind.
    _deaths += isLost && std::exchange(_lastLoss, top) != top;  // the offer stays when there is no money for it
    if (isLost) Say("has fallen");
    // Counts answers, not deaths. With resurrections at 1 the first offer is taken and leaves 0,
    // and the next is declined. An offer that stays open after it was taken is therefore declined
    // the second time round.
    const bool givesUp = isLost && resurrections-- <= 0;
    if (!(givesUp ? press("CancelButton") : press("ConfirmButton") || press("CancelButton") || press("SkipButton")))
        PressBack();
}

void ScriptedPlayer::PressBack() {
    Say("goes back");
    // Press and release get a frame each, so that the game sees the key go down and come up again.
    for (const bool down : {true, false}) {
        engine::Input::Current().Press(engine::Key::Escape, down);
        Frame();
    }
}

// What to do next

void ScriptedPlayer::Act(StageInstance& floor) {
    // A move of its own shows that the game isn't stuck, so both limits of Play start again.
    _answers = 0;
    _waited = 0;
    const Unit& hero = *floor.Player();
    // Quiet means that no enemy is after the hero and that it isn't inside a room whose task is
    // still running. Only then does it look into the bag or rest.
    const bool isQuiet = !floor.IsPlayerEngaged() && !(hero.InCurrentRoomBlock(false) && hero.IsPlayingRoomBlock());
    if (isQuiet && wearsFinds && Outfitter::HasBetterGear()) {
        // If the floor had to be let go of first, that was this move, and the bag waits for the
        // next one.
        if (LetGo()) return;
        Say("opens the bag");
        return Outfitter().WearTheBest(*floor.StageUI()->FindBelow("inv_bg")->Find("InventoryButton"));
    }
    Look(floor);
    const auto aim = Choose(floor);
    if (!aim) return Wait(floor);
    const bool isFoe = dynamic_cast<Unit*>(aim->actor.Get());
    // The first of the three that acts ends the move. Fight gives false when no skill or shot is
    // of use, and GoTo then walks up to the foe or strikes it by stepping into it.
    if ((isQuiet && Recover(floor, *aim)) || (isFoe && Fight(floor, *aim)) || GoTo(floor, *aim)) {
        _waits = 0;
        return;
    }
    // Counts the failure, so that Choose drops this aim after enough of them instead of picking it
    // forever. Without an action a frame is played, to let time go on.
    ++_tries[aim->key];
    Say("can't do anything about " + aim->name + aim->cell.ToString());
    if (!floor.Action()) Frame();
}

// The floor as it is now: # walls, . where the hero can go, letters for actors.
std::string ScriptedPlayer::Picture() const {
    const StageInstance* floor = Floor();
    std::string picture;
    if (!floor || !floor->CurrentMap() || _steps.Empty()) return picture;
    const Map& map = *floor->CurrentMap();
    for (int y = map.Height() - 1; y >= 0; --y) {
        for (int x = 0; x < map.Width(); ++x) {
            const Actor* holder = floor->GetActorOnGrid(x, y);
            const int code = map.GetCollision(x, y);
            // The first match wins: the hero, then units (capital when engaged), gimmicks and
            // other actors, and only then the ground. A collision code is the index of its letter
            // in the string, so a new code needs a letter there.
            picture += holder == floor->Player()              ? '@'
                       : dynamic_cast<const Unit*>(holder)    ? (holder->Controller()->IsEngaged() ? 'U' : 'u')
                       : dynamic_cast<const Gimmick*>(holder) ? 'g'
                       : holder                               ? 'p'
                       : code != GridCell::EMPTY              ? " #SE*P"[code]
                       : _steps(x, y) >= 0                    ? '.'
                                                              : ' ';
        }
        picture += '\n';
    }
    return picture;
}

std::vector<GridCell> ScriptedPlayer::Portals(const StageInstance& floor) {
    std::vector<GridCell> cells;
    for (const auto& prop : floor.Props())
        if (prop && prop->Desc()->_type == PropType::PORTAL) GridCell::AddRange(cells, prop->GetActorGrids(), true);
    return cells;
}

// Breadth first, through what breaks.
void ScriptedPlayer::Look(const StageInstance& floor) {
    // Each step costs the same, diagonal or not, so the first visit to a cell is by a shortest
    // way. _steps keeps its length and _from the cell before it; cells that can't be reached stay
    // at -1.
    const Map& map = *floor.CurrentMap();
    const Unit& hero = *floor.Player();
    _steps = Grid<int>(map.Width(), map.Height(), -1);
    _from = Grid<GridCell>(map.Width(), map.Height());
    std::deque<GridCell> open{hero.Cell()};
    _steps(hero.x(), hero.y()) = 0;
    const auto portals = Portals(floor);
    while (!open.empty()) {
        const GridCell cell = open.front();
        open.pop_front();
        const int code = map.GetCollision(cell.x, cell.y);
        const bool leadsAway = code == GridCell::END || code == GridCell::PASSAGE || GridCell::Contains(portals, cell);
        // Stairs, passages and portals get a distance but aren't walked through, as stepping on
        // one on the way to something else would take the hero off. The cell it already stands on
        // is exempt, or the search would end there.
        if (leadsAway && cell != hero.Cell()) continue;
        // Straight ways come before diagonal ones, and that settles ties: from (0,0) to (2,1) both
        // (1,0) and (1,1) lead there in two steps, and (1,0) is queued first, so it becomes the
        // one in _from.
        for (const int way : {0, 2, 4, 6, 1, 3, 5, 7}) {
            GridCell next = cell;
            next.Move(static_cast<Direction>(way), 1);
            if (map.IsCollision(next) || !Knows(next) || _steps(next.x, next.y) >= 0) continue;
            const Actor* holder = floor.GetActorOnGrid(next);
            // A cell held by somebody else is closed, which is why StepsTo looks at the cells
            // around an actor that blocks. What breaks counts as open, at the price of one step.
            if (holder && holder != &hero && !IsBreakable(*holder)) continue;
            _steps(next.x, next.y) = _steps(cell.x, cell.y) + 1;
            _from(next.x, next.y) = cell;
            open.push_back(next);
        }
    }
}

// To a cell beside the actor, from which the hero can reach it.
int ScriptedPlayer::StepsTo(const StageInstance& floor, const Actor& actor, GridCell& from) const {
    // Gives -1 if there is no way, and leaves `from` alone then. An actor that blocks is reached
    // from one of its eight neighbours; one that doesn't is stepped on, so its own cell is the
    // goal. Of equally near cells the first is kept.
    int best = -1;
    for (const GridCell cell : actor.GetActorGrids()) {
        if (actor.Desc()->_blockable && floor.GetActorOnGrid(cell) != &actor) continue;  // the wall beside a door
        for (int way = 0; way < 8; ++way) {
            GridCell beside = cell;
            if (actor.Desc()->_blockable) beside.Move(static_cast<Direction>(way), 1);
            if (!_steps.Contains(beside.x, beside.y)) continue;
            const int steps = _steps(beside.x, beside.y);
            if (steps < 0 || (best >= 0 && steps >= best)) continue;
            best = steps;
            from = beside;
        }
    }
    return best;
}

// The cost given here is a handicap in steps, to which Choose adds the real distance; the lowest
// sum wins. A foe who is after the hero, 12 steps away, comes to -30 + 12 = -18 and goes before
// gold one step away, which comes to 1.
std::vector<ScriptedPlayer::Aim> ScriptedPlayer::EverythingOn(const StageInstance& floor) {
    std::vector<Aim> all;
    const Unit& hero = *floor.Player();
    const bool isPlaying = hero.IsPlayingRoomBlock();
    const auto add = [&](Actor& actor, int cost) {
        all.push_back({cost, actor.Cell(), &actor, actor.Desc()->_name, actor.Id()});
    };
    for (const auto& unit : floor.Units())
        if (unit && unit->IsAlive() && hero.IsEnemy(unit))
            add(*unit, unit->Controller()->IsEngaged()                   ? URGENT
                       : unit->CurrentBlockId() == hero.CurrentBlockId() ? 0
                                                                         : 3);
    const auto portals = Portals(floor);
    const bool mayLoot = !hero.InCurrentRoomBlock(false) || !isPlaying;  // a room may be counting the turns
    for (const auto& prop : floor.Props()) {
        if (!prop || !prop->Alive()) continue;
        const PropType type = prop->Desc()->_type;
        const bool isBox = type == PropType::TREASURE_BOX || (type == PropType::CRYSTAL_BOX && spendsCrystals);
        if (isBox && prop->CanInteract(&hero)) add(*prop, 2);
        const bool isLoot = type == PropType::ITEM || type == PropType::GOLD;
        if (isLoot && mayLoot && !GridCell::Contains(portals, prop->Cell())) add(*prop, 0);
        // The way home opens only after the win. On the last floor its 500 goes before the 1000 of
        // the stairs; on the others its 2000 comes after them, so the hero normally goes down as
        // long as it can reach the stairs.
        if (type == PropType::PORTAL && prop->Desc()->_id == HOME && floor.ClearState() == StageClearState::POST_CLEAR)
            add(*prop, floor.LevelDesc()->IsLastFloor(floor.FloorDesc()) ? 500 : 2000);
    }
    for (const auto& gimmick : floor.Gimmicks()) {
        if (!gimmick || !gimmick->IsAlive()) continue;
        const GimmickType type = gimmick->GimmickDesc()->_gimmickType;
        const bool isTask = isPlaying && gimmick->BlockId() == hero.CurrentBlockId();
        if (type == GimmickType::SWITCH_LEVER && isTask && gimmick->IsIn(Gimmick::States::IDLE)) add(*gimmick, 1);
        if (isTask && gimmick->Desc()->_destroyable) add(*gimmick, 1);
        // Anything in the bag counts as a possible key. If it isn't one, the failed tries add up
        // until Choose leaves the door alone.
        const bool mayHaveKey = EgoPlayer::Instance().UseBag().GetUsedSlotCount() > 0;
        if (type == GimmickType::DOOR && !isPlaying && (!gimmick->IsLocked() || mayHaveKey) &&
            gimmick->CanInteract(&hero))
            add(*gimmick, 40);
    }
    const Map& map = *floor.CurrentMap();
    // Stairs can cover several cells. Each is an aim of its own, but they share one key, so a
    // failure on one counts for all.
    for (int y = 0; y < map.Height(); ++y)
        for (int x = 0; x < map.Width(); ++x)
            if (map.GetCollision(x, y) == GridCell::END) all.push_back({1000, {x, y}, nullptr, "stairs", STAIRS});
    return all;
}

std::optional<ScriptedPlayer::Aim> ScriptedPlayer::Choose(const StageInstance& floor) {
    // The errand passes over all costs, but only while its count is 0: one use or one failure puts
    // it back among the other aims. A unit is the exception, as GoTo sets its count back to 0.
    if (GridCell beside; errand && _tries[errand->Id()] == 0 && StepsTo(floor, *errand, beside) >= 0)
        return Aim{.cell = beside, .actor = errand, .name = errand->Desc()->_name, .key = errand->Id()};
    std::optional<Aim> best;
    for (Aim& aim : EverythingOn(floor)) {
        const auto tried = _tries.find(aim.key);
        if (tried != _tries.end() && tried->second > MOST_TRIES) continue;
        // For an actor, StepsTo replaces aim.cell with the cell to stand on. Fight and GoTo rely
        // on this: there the cell is the end of the way, not the place of the actor.
        const int steps = aim.actor ? StepsTo(floor, *aim.actor, aim.cell) : _steps(aim.cell.x, aim.cell.y);
        if (steps < 0) continue;
        aim.cost += steps;
        // At the same cost the one with less life goes first, so that a weak foe falls sooner.
        const bool isWeaker = best && aim.actor && best->actor && aim.actor->Hp() < best->actor->Hp();
        if (!best || aim.cost < best->cost || (aim.cost == best->cost && isWeaker)) best = std::move(aim);
    }
    return best;
}

bool ScriptedPlayer::GoTo(StageInstance& floor, const Aim& aim) {
    const Unit& hero = *floor.Player();
    // Follows _from back from the goal to the cell one step from the hero: a goal at 3 leads to
    // the one at 2, then to the one at 1, and the pad is pushed towards that.
    GridCell next = aim.cell;
    if (next != hero.Cell()) {
        while (_steps(next.x, next.y) > 1) next = _from(next.x, next.y);
        return Push(floor, Actor::CalcDirection(hero.x(), hero.y(), next.x, next.y));
    }
    // The hero is in place, so this counts as a try even if the push works: a thing that is used
    // without effect is given up in time. Foes go back to 0, since they take many blows.
    ++_tries[aim.key];
    if (!aim.actor) return Leave(floor);
    if (dynamic_cast<Unit*>(aim.actor.Get())) _tries[aim.key] = 0;
    // An actor can cover several cells, so the push goes to one that it really holds and that is
    // next to the hero.
    for (const GridCell cell : aim.actor->GetActorGrids())
        if (floor.GetActorOnGrid(cell) == aim.actor && GridCell::GetDistance(hero.Cell(), cell, true) == 1) {
            Say("uses " + aim.name + cell.ToString());
            return Push(floor, Actor::CalcDirection(hero.x(), hero.y(), cell.x, cell.y));
        }
    return false;
}

// The hero stands on the stairs: the next floor comes behind a fade.
bool ScriptedPlayer::Leave(const StageInstance& floor) {
    // The floor can go while frames are played, so it is held by a reference that is tested each
    // time. Act has just set _waited to 0, which gives the fade five seconds of game time.
    const engine::Ref<const StageInstance> last = &floor;
    while (last && _waited < 5 && _manager.State().ActiveStateName() == "Stage") Frame();
    return _waited < 5;
}

// Holds the pad until something comes of it.
bool ScriptedPlayer::Push(StageInstance& stage, Direction dir) {
    const engine::Ref<StageInstance> floor = &stage;
    const int turn = floor->TurnCount();
    const GridCell from = floor->Player()->Cell();
    const auto hasBegun = [&] {
        return floor->TurnCount() != turn || _manager.PopupCount() > 0 || floor->Player()->Cell() != from;
    };
    // PAD is indexed by the direction, so only the eight real ones may come here; Play keeps NONE
    // out.
    floor->Host().Send(PAD[static_cast<int>(dir)], 0);
    for (int frames = 0; frames < 10 && floor && !hasBegun(); ++frames) Frame();
    // The floor can vanish during the push, for instance by a step that leads off it. That counts
    // as success, and Act then returns without touching the floor again.
    if (!floor) return true;
    // Read before the pad is released, so that only what the push brought about is counted.
    const bool begun = hasBegun();
    floor->Host().Send("Stop", 0);
    return begun;
}

// Life comes back with the turns, and only steps make them pass: to and fro, away from traps.
bool ScriptedPlayer::Recover(StageInstance& floor, const Aim& next) {
    const Unit& hero = *floor.Player();
    const bool seeksTrouble = !next.actor || !dynamic_cast<Prop*>(next.actor.Get());
    // Two thresholds keep the hero from stopping and starting. On the way to a foe it begins to
    // rest below 0.7 and, once _recovers is set, goes on until 0.95. Before a door 0.95 holds from
    // the start. For a prop the threshold is 0, so it doesn't begin to rest.
    _recovers = LifeOf(hero) < (_recovers || IsDoor(next.actor) ? RESTED : seeksTrouble ? TIRED : 0);
    if (!_recovers || IsTrapped(floor, hero.Cell())) return false;
    const auto portals = Portals(floor);
    for (int turn = 0; turn < 8; ++turn) {
        // Begins with the direction behind the hero, four eighths of a turn away, and tries the
        // rest clockwise. Each step turns the hero round, so in open space it goes back and forth
        // between two cells.
        const Direction dir = RotateDirectionCW(hero.Dir(), 4 + turn);
        const GridCell cell = hero.GetTargetDirectionGrid(dir, 1);
        if (floor.CurrentMap()->GetCollision(cell.x, cell.y) == GridCell::EMPTY && !floor.GetActorOnGrid(cell) &&
            !GridCell::Contains(portals, cell) && !IsTrapped(floor, cell))
            return Push(floor, dir);
    }
    return false;
}

// Waits for a while, gives a task up that can't be done, and goes home in the end.
void ScriptedPlayer::Wait(StageInstance& floor) {
    engine::Object* giveUp = floor.StageUI() ? floor.StageUI()->FindBelow("FailButton") : nullptr;
    if (_waits == 0) {
        Say(floor.IsPlayerEngaged() ? "waits for an enemy" : "has nothing to do");
        for (const auto& unit : floor.Units())
            if (unit && unit->Controller()->IsEngaged())
                Say("engaged: " + unit->Desc()->_name + unit->Cell().ToString() + " hp " + std::to_string(unit->Hp()) +
                    " " + unit->State().ActiveStateName());
    }
    // The count goes up here whichever branch follows. Every tenth wait presses the button that
    // gives the room up, if it is showing; after 40 the back key is used. Otherwise a turn is
    // passed, so that enemies and rooms can go on.
    if (++_waits % 10 == 0 && giveUp && giveUp->ActiveInScene()) {
        Say("gives the room up");
        giveUp->Get<ui::Button>()->OnClick();
    } else if (_waits > MOST_WAITS) {
        PressBack();
    } else if (!floor.Action()) {
        floor.SkipTurn();
    }
    Frame();
}

// Fights

// The first skill that is of use; else an arrow, if the foe is in its reach. Blows are steps into somebody.
bool ScriptedPlayer::Fight(StageInstance& floor, const Aim& foe) {
    Unit& hero = *floor.Player();
    int distance = std::numeric_limits<int>::max();
    for (const GridCell cell : foe.actor->GetActorGrids())
        distance = std::min(distance, GridCell::GetDistance(hero.Cell(), cell, true));
    // foe.cell is the place beside the foe. A foe 3 cells away takes 2 steps in the open; up to 4
    // are allowed for, and 5 mean a detour. The answer is then false, and GoTo walks round.
    if (_steps(foe.cell.x, foe.cell.y) > distance + 1) return false;  // there is a wall between them
    for (int button = 0; button < SkillBar::NUMBER_OF_SKILL_SLOT; ++button) {
        const SkillDescriptor* skill = EgoPlayer::Instance().Current()->GetSkillDescBySlotIndex(button);
        if (!skill || hero.CanUseSkill(*skill) != Actor::SkillUse::USABLE) continue;
        const auto cell = BestCell(floor, *skill);
        if (cell && Cast(floor, button, *cell)) return true;
    }
    // A reach of 1 is a blow, which GoTo deals by pushing into the foe, so only longer reaches are
    // used here.
    const int reach = SkillFactory::GetDefaultSkillDesc(hero)->GetTargetAreaDistance();
    return reach > 1 && distance <= reach && floor.Action();
}

// Where it hits the most. What is cast on oneself is for a hero who is hurt, and leaps are for those who run.
std::optional<GridCell> ScriptedPlayer::BestCell(const StageInstance& floor, const SkillDescriptor& desc) const {
    Unit& hero = *floor.Player();
    if (desc._area._targetCondition == SkillAreaData::TargetConditionType::EMPTY) return std::nullopt;
    const auto isForFoes = [](const TargetData& data) { return data._type == TargetData::TargetType::ENEMY; };
    // Own-cell skills are held back until an enemy is engaged and life is below 0.7.
    if (std::ranges::none_of(desc._targeting, isForFoes))
        return floor.IsPlayerEngaged() && LifeOf(hero) < TIRED ? std::optional(hero.Cell()) : std::nullopt;

    const auto skill = SkillFactory::GetSkill(hero, desc);
    const bool isAimed = desc._targetingType != SkillDescriptor::TargetingType::NONE;
    // Foes who haven't noticed the hero don't count, so no skill is spent on them or wakes them on
    // purpose.
    const auto foeOn = [&](GridCell cell) {
        const auto* unit = dynamic_cast<const Unit*>(floor.GetActorOnGrid(cell));
        return unit && unit->IsAlive() && hero.IsEnemy(unit) && unit->Controller()->IsEngaged() ? unit : nullptr;
    };
    std::optional<GridCell> best;
    std::pair<std::size_t, int> most{0, 0};  // foes, and of several the one with the most life to lose
    for (const GridCell cell : isAimed ? skill->GetTargetArea(Direction::NONE) : Skill::Cells{hero.Cell()}) {
        // A set, because a large foe can stand on several of the cells and must count once. Cells
        // without a foe add a nullptr, which is taken out again.
        std::set<const Unit*> hit;
        for (const GridCell reached : skill->GetAllHitArea(cell, true)) hit.insert(foeOn(reached));
        hit.erase(nullptr);
        // Pairs compare by the first number, then by the second: two foes with 10 life on the
        // aimed cell beat one with 500, and of two cells that hit two foes, the one whose own foe
        // has more life wins.
        const std::pair worth{hit.size(), foeOn(cell) ? foeOn(cell)->Hp() : 0};
        if (hit.empty() || worth <= most) continue;
        most = worth;
        best = cell;
    }
    return best;
}

// A tap on the button, and one on the cell if it asks for one.
bool ScriptedPlayer::Cast(StageInstance& floor, int button, GridCell cell) {
    SkillSlotUI* slot = floor.GetSkillButton(button);
    const BlockTile* tile = floor.CurrentMap()->GetBlockTile(cell.x, cell.y);
    if (!slot || !tile) return false;
    const int turn = floor.TurnCount();
    slot->Host().Send("OnClick");
    // The turn count tells whether the skill went off. If the button alone was enough, it has
    // changed and no cell is tapped.
    if (floor.TurnCount() == turn) {
        Finger::Down(vec2(engine::Camera::Drawing(engine::layers::Tile)->WorldToScreen(tile->Host().Position())));
        if (EngineHelper::IsOverUI()) ui::Pointer::Current().ForgetTouch();  // the cell lies below a button
        Finger::Up();
    }
    if (floor.TurnCount() == turn) {
        // Takes the aiming back, or the next tap on the floor would still belong to this skill.
        // Fight goes on to the next slot.
        slot->Host().Send("OnClickCancelButton");
        return false;
    }
    Say("casts " + std::to_string(button) + " at " + cell.ToString());
    return true;
}
