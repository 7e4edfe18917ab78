/*
 * Makes ScriptedPlayer play with a thumb that stays down and with knowledge of only what the
 * screen has shown. Look marks seen tiles in _seen; EverythingOn drops aims in unseen cells, sets
 * new costs and adds cells that border on the unknown; Choose keeps the chosen key in _goal. Push
 * steers with the thumb and Fight lifts it to tap a skill. _turnOfThumb holds the turn of the last
 * push, so a walking hero is steered anew only after that turn has passed.
 */
#include "support/HastyPlayer.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "stage/StageInstance.h"
#include "stage/hud/SkillBar.h"
#include "stage/map/BlockTile.h"
#include "stage/map/Map.h"
#include "support/Touch.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

// So many steps farther it goes for the stairs.
constexpr int INTO_A_FIGHT = 200, INTO_A_ROOM = 10, TO_LOOK = 5;

// Exactly half isn't hurt: 2 of 5 is, 50 of 100 is not.
bool IsHurt(const Unit& hero) { return hero.Hp() * 2 < hero.MaxHp(); }

}  // namespace

void HastyPlayer::Arrive(StageInstance& floor) {
    ScriptedPlayer::Arrive(floor);
    _turnOfThumb = floor.TurnCount();
    // Empty again, so that the next Look makes a grid in the size of the new map.
    _seen = {};
}

bool HastyPlayer::IsReady(const StageInstance& floor) const {
    // With the thumb down the hero may be steered while he still walks, when the base class would
    // wait.
    const bool walks = engine::Input::Current().PointerHeld() && floor.Player() && floor.Player()->IsAlive();
    return ScriptedPlayer::IsReady(floor) || (walks && floor.IsCalm() && floor.TurnCount() > _turnOfThumb);
}

// Tells whether there was a thumb to lift, so that Fight can end its step there.
bool HastyPlayer::LetGo() {
    const bool isDown = engine::Input::Current().PointerHeld();
    if (isDown) Finger::Up();
    return isDown;
}

void HastyPlayer::Look(const StageInstance& floor) {
    const auto* camera = engine::Camera::Drawing(engine::layers::Tile);
    const engine::Screen& screen = engine::Screen::Current();
    const Rect picture{0, 0, static_cast<float>(screen.Width()), static_cast<float>(screen.Height())};
    if (_seen.Empty()) _seen = Grid<char>(floor.CurrentMap()->Width(), floor.CurrentMap()->Height());
    // Only unknown tiles are tested, so a tile once seen stays seen when the camera moves on.
    for (int y = 0; y < _seen.Height(); ++y)
        for (int x = 0; x < _seen.Width(); ++x)
            if (IsUnknown(floor, {x, y}))
                _seen(x, y) = picture.Contains(
                    vec2(camera->WorldToScreen(floor.CurrentMap()->GetBlockTile(x, y)->Host().Position())));
    ScriptedPlayer::Look(floor);
}

// Walls have no tile, and nothing to tell.
bool HastyPlayer::IsUnknown(const StageInstance& floor, GridCell cell) const {
    // The bounds come first, since AddUnknown also asks about cells beyond the edge.
    return _seen.Contains(cell.x, cell.y) && !_seen(cell.x, cell.y) && floor.CurrentMap()->GetBlockTile(cell.x, cell.y);
}

void HastyPlayer::AddUnknown(const StageInstance& floor, std::vector<Aim>& aims) const {
    for (int y = 0; y < _steps.Height(); ++y)
        for (int x = 0; x < _steps.Width(); ++x) {
            bool leadsOn = false;
            for (int dir = 0; dir < 8 && _steps(x, y) > 0 && !leadsOn; ++dir) {
                GridCell beside{x, y};
                beside.Move(static_cast<Direction>(dir), 1);
                leadsOn = IsUnknown(floor, beside);
            }
            // Gives each cell a key of its own below STAIRS: on a map 20 wide, cell (3, 2) gets
            // STAIRS - 44. The cell it went for last costs nothing extra, so it doesn't waver
            // between equals.
            const int key = STAIRS - 1 - y * _steps.Width() - x;
            if (leadsOn) aims.push_back({key == _goal ? 0 : TO_LOOK, {x, y}, nullptr, "the unknown", key});
        }
}

std::optional<ScriptedPlayer::Aim> HastyPlayer::Choose(const StageInstance& floor) {
    auto aim = ScriptedPlayer::Choose(floor);
    _goal = aim ? aim->key : 0;
    return aim;
}

std::vector<ScriptedPlayer::Aim> HastyPlayer::EverythingOn(const StageInstance& floor) {
    const Unit& hero = *floor.Player();
    const bool isShutIn = hero.IsPlayingRoomBlock();
    std::vector<Aim> all;
    for (Aim& aim : ScriptedPlayer::EverythingOn(floor)) {
        const Actor* actor = aim.actor;
        if (!Knows(aim.cell)) continue;
        // Shut in a room, it keeps the costs of the base class. Otherwise the last rule that fits
        // sets the cost, and props other than portals are left out.
        if (!isShutIn) {
            const auto* prop = dynamic_cast<const Prop*>(actor);
            if (prop && prop->Desc()->_type != ActorDescriptor::ActorType::PORTAL) continue;
            if (dynamic_cast<const Unit*>(actor) && hero.GetDistanceTo(actor) > 1 && !IsHurt(hero))
                aim.cost = INTO_A_FIGHT;
            if (!actor || prop) aim.cost = 0;
            if (dynamic_cast<const Gimmick*>(actor)) aim.cost = INTO_A_ROOM;
        }
        all.push_back(std::move(aim));
    }
    AddUnknown(floor, all);
    return all;
}

// Slides the thumb there, and leaves it down.
bool HastyPlayer::Push(StageInstance& stage, Direction dir) {
    // The frames below may end the floor; the reference then turns null, which counts as begun.
    const engine::Ref<StageInstance> floor = &stage;
    // Must be read before the press. A hero already on his way just changes direction, so there is
    // no turn to wait for.
    const bool walks = !ScriptedPlayer::IsReady(stage);
    const int turn = _turnOfThumb = stage.TurnCount();
    _thumb.Press(stage, dir);
    const auto hasBegun = [&] { return walks || !floor || floor->TurnCount() != turn; };
    for (int frames = 0; frames < 10 && !hasBegun(); ++frames) Frame();
    if (hasBegun()) return true;
    LetGo();
    return false;
}

bool HastyPlayer::Recover(StageInstance& floor, const Aim& next) {
    // Rest begins below half of the life and goes on above it, until the base class returns false.
    // With 100 in all it starts at 49 and doesn't stop at 50.
    return _rests = (_rests || IsHurt(*floor.Player())) && ScriptedPlayer::Recover(floor, next);
}

// A button that is ready gets two taps: the second one strikes ahead. Else it walks into the foe.
bool HastyPlayer::Fight(StageInstance& floor, const Aim& foe) {
    Unit& hero = *floor.Player();
    if (hero.GetDistanceTo(foe.actor) > 1) return false;
    for (int button = 0; button < SkillBar::NUMBER_OF_SKILL_SLOT; ++button) {
        const SkillDescriptor* skill = EgoPlayer::Instance().Current()->GetSkillDescBySlotIndex(button);
        if (!skill || hero.CanUseSkill(*skill) != Actor::SkillUse::USABLE) continue;
        // The thumb must be up before a button can be tapped. Lifting it is the whole step; the
        // skill follows in the next.
        if (LetGo()) return true;
        const int turn = floor.TurnCount();
        // The second tap is left out when the first has already brought a new turn.
        for (int taps = 0; taps < 2 && floor.TurnCount() == turn; ++taps) Tap(floor.GetSkillButton(button)->Host());
        if (floor.TurnCount() != turn) return true;
    }
    return false;
}
