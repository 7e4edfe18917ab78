/*
 * Answers where an actor stands, which way and how far others are from it, whose side they are on
 * and how it looks, and passes on the events of its animation clips. Most answers are worked out
 * from its own cell, its record's size and the stage that manages it; without a stage or a record
 * they fall back to plain defaults. A change of cell through SetCell also brings the current block
 * up to date, on which the questions about rooms and roads rest, while SetPosition moves the model
 * and leaves the block alone.
 */
#include "actors/Actor.h"

#include <array>
#include <cmath>
#include <limits>

#include "actors/ActorController.h"
#include "core/StringHelper.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/scene/Object.h"
#include "stage/StageInstance.h"
#include "stage/hud/UIFollowTarget.h"
#include "stage/map/Map.h"
#include "stage/play/BlockClearState.h"
#include "units/Unit.h"

namespace {

constexpr int WITHOUT_BLOCKS = 3;  // the preset of dungeons in which nobody leaves the block where it was put

bool IsRoom(int blockId) { return blockId >= 1 && blockId <= 99; }

// The end of a road that has a challenge, or none.
GridRoad* FindEndRoad(const StageInstance* stage, int blockId) {
    if (!stage || !stage->CurrentMap()) return nullptr;
    for (GridRoad& road : stage->CurrentMap()->EndRoads())
        if (road.BlockInstanceId == blockId && road.Platforming()) return &road;
    return nullptr;
}

// Eight equal sectors around the way to the top.
Direction DirectionOf(vec3 way) {
    const vec3 v = engine::Normalized(way);
    // Rounding can leave z a little beyond 1, for which acos has no answer, hence the clamp.
    const float angle = std::acos(glm::clamp(v.z, -1.f, 1.f));
    // The bounds are 22.5, 67.5, 112.5 and 157.5 degrees in radians. The angle has no side, so the
    // sign of x gives it: x 1 and z 1 make 0.785, one eighth clockwise, TOP_RIGHT; x -1 and z 1
    // make one eighth the other way, TOP_LEFT.
    const int eighths = angle < 0.3926991f   ? 0
                        : angle < 1.1780972f ? 1
                        : angle < 1.9634955f ? 2
                        : angle < 2.7488937f ? 3
                                             : 4;
    return RotateDirectionCW(Direction::TOP, v.x < 0 ? -eighths : eighths);
}

}  // namespace

Actor::Actor() = default;

StageInstance* Actor::CurrentStage() const { return _manager ? _manager->AsStage() : nullptr; }

// Also null when the controller is of another kind, so a caller has to check even if the actor has
// one.
ActorController* Actor::Controller() const { return dynamic_cast<ActorController*>(ActorBase::Controller()); }

float Actor::GetValue(ActorParameterType type) const { return _parameter ? _parameter->GetValue(type) : 0; }

// Not the same as Alive(): that flag stays on until the death is over, while this turns false as
// soon as the hit points are gone or the dying state begins.
bool Actor::IsAlive() const { return _hp > 0 && !IsFallen(); }

bool Actor::CanAct() const { return IsAlive() && _condition.Controllable(); }

bool Actor::IsFallen() const {
    return _state.IsCurrentState(Unit::States::DIE) || _state.IsCurrentState(Unit::States::DEAD);
}

bool Actor::IsBoss() const {
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(_desc);
    return monster && MonsterTypeMethods::IsBoss(monster->_monsterType);
}

void Actor::Cleanup() {
    ActorBase::Cleanup();
    _desc = nullptr;
    // Drops the conditions without going through RemoveAbnormality, and sets both flags back to
    // free.
    _condition = {};
}

void Actor::CustomUpdate() {
    ActorBase::CustomUpdate();
    FollowWithEffects();
}

void Actor::CustomFixedUpdate() {
    ActorBase::CustomFixedUpdate();
    // Runs its course once: with the name object forgotten below, later updates leave here.
    if (_alive || !_nameObj) return;
    _nameObj->SetActive(false);
    _nameObj = nullptr;
}

// Place

void Actor::SetCell(int x, int y) {
    _x = x;
    _y = y;
    // Looks the block up by the cell, so x and y must be set before.
    UpdateCurrentBlockId();
}

void Actor::SetPosition(int x, int y, int z) {
    _x = x;
    _y = y;
    _z = z;
    // The position is worked out from the actor itself, so its cell and height must be new by now.
    Host().SetPosition(GetCenterPosition());
}

vec3 Actor::GetCenterPosition() const { return StageInstance::GetActorPosition(*this); }

std::vector<GridCell> Actor::GetActorGrids() const {
    std::vector<GridCell> cells;
    for (int x = _x; x < _x + Width(); ++x)
        for (int y = _y; y < _y + Height(); ++y) cells.push_back({x, y});
    return cells;
}

bool Actor::TestCollision(const Actor* target) const {
    // Two rectangles overlap when each begins before the other ends, on both axes. Edges that
    // touch don't count: a width of 2 at x 3 covers 3 and 4, so an actor at x 5 is clear of it.
    // Height levels aren't compared.
    return target && _x < target->_x + target->Width() && target->_x < _x + Width() &&
           _y < target->_y + target->Height() && target->_y < _y + Height();
}

// Blocks

void Actor::UpdateCurrentBlockId() {
    // Without a stage, a map or a dungeon record, the block stays what it was.
    const StageInstance* stage = CurrentStage();
    if (stage && stage->CurrentMap() && stage->Desc() && stage->Desc()->_preset != WITHOUT_BLOCKS)
        _currentBlockId = stage->CurrentMap()->GetBlockInstanceId(_x, _y);
}

bool Actor::InSpawnRoomBlock(bool includeEndRoad) const {
    return IsRoom(_blockId) || (includeEndRoad && FindEndRoad(CurrentStage(), _blockId));
}

bool Actor::InCurrentRoomBlock(bool includeEndRoad) const {
    return IsRoom(_currentBlockId) || (includeEndRoad && FindEndRoad(CurrentStage(), _currentBlockId));
}

bool Actor::IsPlayingRoomBlock() const {
    const StageInstance* stage = CurrentStage();
    const GridRoom* room = stage && stage->CurrentMap() ? stage->CurrentMap()->RoomOf(_currentBlockId) : nullptr;
    return room && room->IsPlayed();
}

GridRoad* Actor::GetCurrentRoad() const {
    const StageInstance* stage = CurrentStage();
    if (!stage || !stage->CurrentMap()) return nullptr;
    // A room is passed on as a GridRoad, so callers get rooms and end roads in one type. On a road
    // without a challenge the answer is null.
    if (IsRoom(_currentBlockId)) return stage->CurrentMap()->RoomOf(_currentBlockId);
    return FindEndRoad(stage, _currentBlockId);
}

// Facing

void Actor::SetDir(Direction dir) {
    _dir = dir;
    Host().SetLocalRotation(GetRotationCached(dir));
}

const quat& Actor::GetRotationCached(Direction dir) {
    // Built at the first call and indexed by the number of the direction. Nine places leave one
    // for NONE beside the eight real directions, so a new value would need a larger table.
    static const std::array<quat, 9> rotations = [] {
        std::array<quat, 9> all;
        for (std::size_t i = 0; i < all.size(); ++i)
            all[i] = engine::FromAngles({0, DirectionMethods::ToEulerAngle(static_cast<Direction>(i)), 0});
        return all;
    }();
    return rotations[static_cast<std::size_t>(dir)];
}

vec3 Actor::GetDirectionVector() const {
    GridCell step;
    // NONE counts as TOP, because a step of no length can't be normalized below. The grid's y
    // becomes the world's z.
    step.Move(Dir() == Direction::NONE ? Direction::TOP : Dir(), 1);
    return glm::normalize(vec3(step.x, 0, step.y));
}

Direction Actor::ConvertDirection(Direction from, Direction to) {
    // The second direction is taken as a number of eighths to turn from the first: what is RIGHT
    // for an actor that faces RIGHT is BOTTOM on the grid.
    return RotateDirectionCW(from, static_cast<int>(to));
}

Direction Actor::RotateDirectionCCW(Direction dir, int length) { return RotateDirectionCW(dir, -length); }

Direction Actor::CalcDirection(int sx, int sy, int dx, int dy) {
    int distance;
    return CalcDirection(sx, sy, dx, dy, distance);
}

Direction Actor::CalcDirection(int sx, int sy, int dx, int dy, int& distance) {
    using enum Direction;
    static constexpr Direction ways[3][3] = {
        {BOTTOM_LEFT, LEFT, TOP_LEFT}, {BOTTOM, NONE, TOP}, {BOTTOM_RIGHT, RIGHT, TOP_RIGHT}};
    distance = GridCell::GetDistance({sx, sy}, {dx, dy}, true);
    // Gives 0, 1 or 2 for smaller, equal or greater; x picks the row and y the column. From (2, 2)
    // to (5, 1) that is row 2, column 0: BOTTOM_RIGHT. A way is straight only when one coordinate
    // is equal, however long the other part is.
    const auto compare = [](int from, int to) { return (to > from) - (to < from) + 1; };
    return ways[compare(sx, dx)][compare(sy, dy)];
}

Direction Actor::GetDirectionTo(int x, int y) const {
    // Takes the nearest eighth from the middle of the body, unlike CalcDirection: five cells right
    // and one up is RIGHT here, for an actor of one cell, and TOP_RIGHT there.
    return DirectionOf(StageInstance::GetActorPosition(x, y) - GetCenterPosition());
}

Direction Actor::GetDirectionTo(const Actor& target) const {
    return DirectionOf(target.GetCenterPosition() - GetCenterPosition());
}

GridCell Actor::GetMoveDirectionGrid(Direction dir, int distance) const {
    GridCell cell = Cell();
    cell.Move(dir, distance);
    return cell;
}

// Skills and their areas are tuned with these very cells: to the lower right, and sideways on the left, the needed size
// doesn't count.
GridCell Actor::GetTargetDirectionGrid(Direction dir, int distance, int needWidth, int needHeight) const {
    // The result is the lowest left cell of what is to stand there, and a distance of 1 means
    // touching. For an actor of 2 by 2 at (5, 5) and a needed size of 2 by 2, TOP is (5, 7), RIGHT
    // (7, 5), BOTTOM (5, 3) and LEFT (3, 5). Below and to the left the needed size is taken off,
    // since the thing grows up and to the right from its cell.
    const int left = _x - distance, right = _x + distance + Width() - 1;
    const int top = _y + distance + Height() - 1, below = _y + 1 - distance - needHeight;
    switch (dir) {
        case Direction::TOP:
            return {_x, top};
        case Direction::TOP_RIGHT:
            return {right, top};
        case Direction::RIGHT:
            return {right, _y};
        case Direction::BOTTOM_RIGHT:
            return {right, _y - distance};
        case Direction::BOTTOM:
            return {_x, below};
        case Direction::BOTTOM_LEFT:
            return {left, below};
        case Direction::LEFT:
            return {_x + 1 - distance - needWidth, _y};
        case Direction::TOP_LEFT:
            return {left, top};
        case Direction::NONE:
            break;
    }
    return Cell();
}

// The greater of the two differences, but for steep ways, like the knight's move, the smaller one: the ranges of the AI
// are tuned with it.
int Actor::GetDistanceTo(int x, int y) const {
    int nearest = std::numeric_limits<int>::max();
    for (int i = 0; i < Width(); ++i)
        for (int j = 0; j < Height(); ++j) {
            // Measured from each covered cell, and the least counts. The smaller part is taken
            // when dy is greater than dx but less than twice as much: 2 across and 3 up is 2,
            // while 1 across and 3 up is 3, and 3 across and 1 up is 3.
            const int dx = std::abs(x - (_x + i)), dy = std::abs(y - (_y + j)), difference = std::abs(dx - dy);
            nearest = std::min(nearest, difference < dx ? dx : std::max(difference, dy));
        }
    return nearest;
}

int Actor::GetDistanceTo(const Actor* target) const {
    // Only the target's own cell is measured, so the two ways may differ: from x 6 to a target 2
    // wide at x 3 it is 3, but from that one back it is 2, on the same row.
    return target ? GetDistanceTo(target->_x, target->_y) : std::numeric_limits<int>::max();
}

// Teams

bool Actor::IsSameTeam(const Actor* other) const { return other && other->Team() == Team(); }
bool Actor::IsAlly(const Actor* other) const { return other != this && IsSameTeam(other); }
bool Actor::IsEnemy(const Actor* other) const {
    return other && other->Team() != Team() && other->Team() != ActorTeam::NEUTRAL;
}

// Looks

engine::Object* Actor::ModelInstance() const {
    // Takes what follows the last slash. Without a slash rfind gives npos, which plus 1 wraps to
    // 0, so the whole name is used.
    return _desc ? Host().Find(_desc->_prefab.substr(_desc->_prefab.rfind('/') + 1) + "(Clone)") : nullptr;
}

void Actor::SetHide(bool hide) {
    _hide = hide;
    if (!hide) return;  // UpdateVisibility shows it again
    engine::Show(_modelObj, false);
    engine::Show(_nameObj, false);
}

bool Actor::IsShow() const {
    constexpr int range = 16;
    const StageInstance* stage = CurrentStage();
    // With no camera cell to measure from, the actor counts as shown, and the hide flag isn't
    // asked.
    if (!stage || !stage->CameraGridPos()) return true;
    return !_hide && GridCell::GetDistance(Cell(), *stage->CameraGridPos(), false) <= range;
}

float Actor::GetActorHeight() const {
    if (!_desc) return 0;
    const engine::Object* model = ModelInstance();
    // The record's height is meant for a model of scale 1: 2 at a scale of 1.5 gives 3.
    return _desc->_hudPositionY * (model ? model->LocalScale().y : 1);
}

std::string Actor::GetIdleAnimation() {
    // A requested clip goes before all others, even during a stun.
    if (!_requestIdleAnimation.empty()) return _requestIdleAnimation;
    return FindAnimation(_condition.Controllable() ? "_idle_" : "_stun");
}
std::string Actor::GetWalkAnimation() { return FindAnimation("_walk_"); }
std::string Actor::GetRunAnimation() { return FindAnimation("_run_"); }

// Widgets

void Actor::FollowedBy(UIFollowTarget* widget) { _followTargetUIs.push_back(widget); }

void Actor::Unfollow(const UIFollowTarget* widget) {
    // Also sweeps out entries whose widget is already gone.
    std::erase_if(_followTargetUIs, [=](const auto& known) { return !known || known == widget; });
}

void Actor::DetachAllUI() {
    // The list is emptied before the walk, so a widget that calls Unfollow while it is destroyed
    // can't change what is being walked.
    for (const auto& widget : std::exchange(_followTargetUIs, {}))
        if (widget) widget->Destroy();
}

// Clips

void Actor::AnimationEventHandler(std::string_view arguments) {
    static constexpr std::string_view whole[] = {"CustomEvent",     "SkipEnable", "DetachEffect",
                                                 "PlaySkillEffect", "PlayEffect", "ProjectileShot"};
    static constexpr std::string_view bare[] = {"Move", "Attack", "TrailOn", "TrailOff", "HitStopFrame"};
    // Without a semicolon find gives npos, and the whole text is the name.
    const std::string_view name = arguments.substr(0, arguments.find(';'));
    const auto isIn = [=](const auto& names) {
        return std::find(std::begin(names), std::end(names), name) != std::end(names);
    };
    if (name == "CameraShake") {
        StageInstance* stage = CurrentStage();
        if (!stage) return;
        // Fields go by position, and left out ones keep their defaults: "CameraShake;4;0.2" shakes
        // with 4, 0.2 and a speed of 1.
        const auto fields = StringHelper::Split(arguments, ";");
        int count = 2;
        float amount = 0.5f, speed = 1;
        if (fields.size() > 1) engine::ReadNumber(fields[1], count);
        if (fields.size() > 2) engine::ReadNumber(fields[2], amount);
        if (fields.size() > 3) engine::ReadNumber(fields[3], speed);
        stage->ShakeCamera(count, amount, speed);
    } else if (isIn(whole) || isIn(bare)) {
        // The first group is sent with its arguments, the second by name alone. This asks the base
        // for the controller, so one of any kind gets the event; with none it is dropped.
        if (ActorBase::Controller()) ActorBase::Controller()->SendAnimationEvent(isIn(whole) ? arguments : name);
    } else {
        ActorBase::AnimationEventHandler(arguments);
    }
}

// The slow motion of a victory is left alone.
void Actor::RestoreTimeScale(float waitTime, float delay) {
    // The check goes along as a call bound to the stage instead of being answered here. With no
    // stage to ask, the base's version does the work.
    if (StageInstance* stage = CurrentStage())
        StopTime(waitTime, delay, engine::Bind(stage, &StageInstance::IsCalm));
    else
        ActorBase::RestoreTimeScale(waitTime, delay);
}
