/*
 * Holds what both ways to steer share: steps, the action button, the lit tiles and the controls on
 * the screen. A wish becomes an action or a cast and goes to the stage through PlayerInput, which
 * may turn it down. Move first looks for somebody to hit or something to use in the way and takes
 * a step if there is neither; Action strikes a target in reach or else waits a turn. _actionMode
 * keeps them apart from aiming, as both refuse while it is SKILL. Tiles are lit through
 * HighlightTile, which notes them for DisableActionTiles.
 */
#include "actors/control/PlayerInputStrategy.h"

#include "actors/ActorController.h"
#include "actors/actions/ActorActionInteract.h"
#include "actors/actions/ActorActionMove.h"
#include "actors/actions/ActorActionWait.h"
#include "core/EngineHelper.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "engine/Input.h"
#include "engine/draw/Camera.h"
#include "engine/files/Localization.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Scene.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

// All cells that a step in that direction would touch first: a whole side of somebody large, or the one at the corner.
std::vector<GridCell> CellsInTheWay(const Actor& actor, Direction dir) {
    // The first cell is one end of the side, and the rest follow with rising x or y. For an actor
    // 2 wide that goes TOP from a first cell (5, 8), these are (5, 8) and (6, 8).
    std::vector<GridCell> cells{actor.GetTargetDirectionGrid(dir, 1)};
    const bool alongX = dir == Direction::TOP || dir == Direction::BOTTOM;
    const bool alongY = dir == Direction::LEFT || dir == Direction::RIGHT;
    const int length = alongX ? actor.Width() : alongY ? actor.Height() : 1;
    for (int i = 1; i < length; ++i) cells.push_back({cells[0].x + (alongX ? i : 0), cells[0].y + (alongY ? i : 0)});
    return cells;
}

bool IsIdle(const Actor& actor) { return actor.Controller()->CanAddActionQueue(); }

}  // namespace

void PlayerInputStrategy::Setup(ActorBase* actor) {
    ActorInputController::Setup(actor);
    engine::Scene& scene = engine::Scene::Current();
    _uiCamera = scene.Find("Camera");
    // Without the stage UI both stay empty, and CatchDrags finds no panel to work on.
    if (const engine::Object* stageUI = scene.Find("StageUI(Clone)")) {
        _controlPanel = stageUI->Find("ControlPanel");
        _characterHpUI = stageUI->Find("UIPanel-Common/ExpBackground/CharacterHp");
    }
    EventManager::Instance().AddEventListener(SkillSlotUI::SKILL_CANCEL_BUTTON_CLICKED,
                                              engine::Bind(this, &PlayerInputStrategy::OnClickSkillCancelButton));
}

void PlayerInputStrategy::Cleanup() {
    EventManager::Instance().RemoveEventListener(SkillSlotUI::SKILL_CANCEL_BUTTON_CLICKED,
                                                 engine::Bind(this, &PlayerInputStrategy::OnClickSkillCancelButton));
    ActorInputController::Cleanup();
}

// Null once the actor is gone, or if it isn't a Unit. Callers rely on CurrentStage, which is null
// in the same case, before they use the result.
Unit* PlayerInputStrategy::ThisActor() const { return dynamic_cast<Unit*>(_thisActor.Get()); }

StageInstance* PlayerInputStrategy::CurrentStage() const {
    const Unit* hero = ThisActor();
    return hero ? hero->CurrentStage() : nullptr;
}

// ProcessInput of both ways asks this first; what runs after it may count on a hero and a stage.
bool PlayerInputStrategy::IsSteerable() const {
    const StageInstance* stage = CurrentStage();
    return stage && !stage->IsEventMode() && stage->IsCalm() && ThisActor()->CanAct();
}

void PlayerInputStrategy::Say(std::string_view key) {
    if (SceneManagerGame* manager = SceneManagerGame::Instance()) manager->ShowMessage(engine::Localized(key));
}

// Steps

bool PlayerInputStrategy::Move(Direction dir) {
    StageInstance* stage = CurrentStage();
    if (!stage || _actionMode == ActionMode::SKILL) return false;
    Unit& hero = *ThisActor();
    const std::vector<GridCell> cells = CellsInTheWay(hero, dir);
    // Everyone along the side is looked at before a step is tried, so somebody large also hits an
    // enemy who stands before his far end.
    for (const GridCell cell : cells)
        if (SelectMoveAction(cell, dir)) return true;
    if (!stage->CanAcquireGrid(hero, cells.front())) return false;
    auto step = std::make_shared<ActorActionMove>(&hero);
    step->Setup(dir);
    return stage->PlayerInput(std::move(step));
}

// Enemies are hit, and so is what is good for nothing else but breaks. Everything else is used, or in the way.
bool PlayerInputStrategy::IsToBeHit(const Actor& neighbour) const {
    const Unit& hero = *ThisActor();
    return hero.IsEnemy(&neighbour) ||
           (!neighbour.CanInteract(&hero) && !StageGrid::IsScenery(neighbour) && !hero.IsSameTeam(&neighbour));
}

bool PlayerInputStrategy::SelectMoveAction(GridCell cell, Direction dir) {
    Unit& hero = *ThisActor();
    StageInstance& stage = *CurrentStage();
    Actor* occupant = stage.GetActorOnGrid(cell);
    // While the hero is busy nobody is hit or used; Move then goes on to ask for the cell, and the
    // stage decides.
    if (!occupant || occupant == &hero || !IsIdle(hero)) return false;

    if (IsToBeHit(*occupant)) {
        const auto skill = SkillFactory::GetDefaultSkill(hero);
        if (!skill || !skill->CheckCanCast()) return false;
        // The blow counts as dealt with even if the stage refuses it, so that Move doesn't try a
        // step into the enemy.
        stage.PlayerInput(skill->Cast(skill->GetDefaultTargetCell(dir)));
        return true;
    }
    // A held finger comes here in each frame. The first time the cell is stored and the thing is
    // used; from then on the same cell is refused until a new touch or press clears it, so a door
    // isn't used, a box not asked about and a reason not told over and over.
    if (std::exchange(_usedCell, cell) == cell) return false;
    if (!occupant->CanInteract(&hero)) {
        if (const auto* gimmick = dynamic_cast<Gimmick*>(occupant)) gimmick->SayWhyShut();
        return false;
    }
    if (auto* box = dynamic_cast<Prop*>(occupant);
        box && box->Desc()->_type == ActorDescriptor::ActorType::CRYSTAL_BOX) {
        // The question takes the place of the action, so nothing goes to the stage here.
        AskForTreasureBox(*box);
        return false;
    }
    auto use = std::make_shared<ActorActionInteract>(&hero);
    use->Setup(dir, cell.x, cell.y, occupant);
    // Forgetting the cell lets the next frame try again.
    if (!stage.PlayerInput(std::move(use))) _usedCell.reset();  // not yet
    return true;
}

// The action button

std::optional<GridCell> PlayerInputStrategy::FindTarget(int range) const {
    // The nearest one by default; a way to steer that knows a chosen target puts it first.
    return CurrentStage()->FindNearestTargetCell(*ThisActor(), range);
}

bool PlayerInputStrategy::Action() {
    StageInstance* stage = CurrentStage();
    if (!stage || _actionMode == ActionMode::SKILL) return false;
    Unit& hero = *ThisActor();
    const auto skill = SkillFactory::GetDefaultSkill(hero);
    if (!skill) return false;
    // With a target in reach this is the end: a blow that can't be cast doesn't turn into a wait.
    if (const auto cell = FindTarget(skill->Desc().GetTargetAreaDistance()))
        return skill->CheckCanCast() && stage->PlayerInput(skill->Cast(cell));

    // Outside a fight the button does nothing without a target, unless the hero is rooted.
    const bool isFighting = stage->IsPlayerEngaged() || (hero.InCurrentRoomBlock(false) && hero.IsPlayingRoomBlock());
    const bool mayWait = isFighting || !hero.Condition().Movable();  // roots wear off by turns only
    if (!mayWait || !hero.Controller()->CanAddActionQueue(ActionKind::WAIT)) return false;
    auto wait = std::make_shared<ActorActionWait>(&hero);
    wait->Setup(ActorActionWait::WaitType::PROVOKE);
    return stage->PlayerInput(std::move(wait));
}

// Tiles

BlockTile* PlayerInputStrategy::GetTouchedTile() const {
    const engine::Camera* camera = engine::Camera::Drawing(engine::layers::Tile);
    if (!camera) return nullptr;
    const engine::Ray ray = camera->ScreenRay(engine::Input::Current().PointerPosition());
    // The mask lets the ray hit tiles alone, so actors standing before them don't catch it.
    const engine::Object* hit = engine::CastRay(ray, 1000, BlockTile::TILE_LAYER_MASK).object;
    return hit ? hit->Get<BlockTile>() : nullptr;
}

void PlayerInputStrategy::HighlightTile(GridCell cell, BlockTile::HighlightMode mode) {
    BlockTile* tile = CurrentStage()->CurrentMap()->GetBlockTile(cell.x, cell.y);
    // Areas can reach past the edge of the map, where there is no tile.
    if (!tile) return;
    tile->TurnOnHighlight(mode);
    _highlightTiles.emplace_back(tile);
}

// Also clears the flag, so that EnableActionTiles can light its cells again. The list is emptied
// before the tiles go dark, and tiles that have gone since are skipped.
void PlayerInputStrategy::DisableActionTiles() {
    _enableActionTiles = false;
    for (const auto& tile : std::exchange(_highlightTiles, {}))
        if (tile) tile->TurnOffHighlight(true);
}

void PlayerInputStrategy::AddTileSelectEffect(const BlockTile& tile) const {
    engine::Object* shown = ResourceManager::Create("Prefab/Effect/Fx_Ui/touch_marker", CurrentStage()->ActorsObj());
    // The marker's own offset is kept and the place of the tile added to it.
    if (shown) shown->SetPosition(shown->LocalPosition() + tile.Host().Position());
}

// The cells that a tap is good for: the neighbours to step to or to bump into, and farther out whom the hero reaches.
// The one that the action button would hit is red.
void PlayerInputStrategy::EnableActionTiles() {
    // Lights the cells once and then leaves them until DisableActionTiles runs; called in each
    // frame, it would otherwise pile up entries in _highlightTiles.
    if (std::exchange(_enableActionTiles, true)) return;
    const Unit& hero = *ThisActor();
    const StageInstance& stage = *CurrentStage();
    const SkillDescriptor* skill = SkillFactory::GetDefaultSkillDesc(hero);
    if (!skill) return;
    const int range = skill->GetTargetAreaDistance();
    const auto nearest = stage.FindNearestTargetCell(hero, range);
    // A range of 2 means a square of 5 by 5, so 24 cells without the hero's own.
    for (int dx = -range; dx <= range; ++dx)
        for (int dy = -range; dy <= range; ++dy) {
            const GridCell cell{hero.x() + dx, hero.y() + dy};
            if (cell == hero.Cell()) continue;
            const Actor* occupant = stage.GetActorOnGrid(cell);
            const bool isNeighbour = GridCell::GetDistance(hero.Cell(), cell, true) == 1;
            // An empty cell is good as a neighbour, scenery as a neighbour that can be used, and
            // anybody else at any place in the square unless he is of the hero's team.
            const bool isGood = !occupant                         ? isNeighbour
                                : StageGrid::IsScenery(*occupant) ? isNeighbour && occupant->CanInteract(&hero)
                                                                  : !hero.IsSameTeam(occupant);
            if (isGood)
                HighlightTile(
                    cell, cell == nearest ? BlockTile::HighlightMode::HIT_AREA : BlockTile::HighlightMode::TARGET_AREA);
        }
}

void PlayerInputStrategy::ProcessTouchEightWayControl() {
    Unit& hero = *ThisActor();
    StageInstance& stage = *CurrentStage();
    if (!stage.IsNeedEightWayControl()) {
        // Tiles and controls are left as they are until the hero has finished.
        if (!IsIdle(hero)) return;
        DisableActionTiles();
        ShowController();
        return;
    }
    // A walking drag or an aimed skill needs the finger for itself.
    if (_actionMode != ActionMode::NONE || !stage.MayPlayerAct()) return DisableActionTiles();

    EnableActionTiles();
    const engine::Input& input = engine::Input::Current();
    if (!input.PointerUp() || input.PointerIsIdle() || EngineHelper::IsOverUI()) return;
    const BlockTile* tile = GetTouchedTile();
    if (!tile) return;
    int distance = 0;
    const GridCell cell = tile->Cell();
    const Direction dir = Actor::CalcDirection(hero.x(), hero.y(), cell.x, cell.y, distance);
    const Actor* occupant = stage.GetActorOnGrid(cell);
    // Who can't take a step can still strike his neighbours.
    const bool isRooted = !hero.Condition().Movable() && occupant && IsToBeHit(*occupant);
    // Move covers step, blow and use alike. It is virtual, so a rooted hero who taps an empty
    // neighbour gets the answer of the way to steer.
    if (distance == 1 && !isRooted) {
        if (Move(dir)) AddTileSelectEffect(*tile);
    } else if (tile->IsHighlighting() && occupant) {
        // Here are targets farther out, and neighbours of a rooted hero, whom Move might refuse to
        // strike. The cell has to be lit, which keeps out those beyond reach.
        const auto skill = SkillFactory::GetDefaultSkill(hero);
        if (!skill) return;
        AddTileSelectEffect(*tile);
        stage.PlayerInput(skill->Cast(cell));
    }
}

// The screen

void PlayerInputStrategy::HideController() {
    engine::Show(_characterHpUI, false);
    // A skill that reaches so far needs the cells below the other buttons, too.
    constexpr int far = 4;
    if (_skill->Desc().GetTargetAreaDistance() < far) return;
    // The button that was pressed stays, since a second tap on it casts. At a distance of 3 the
    // others stay too; from 4 on they go.
    for (const auto& button : _skillButtons)
        if (button && &button->Host() != _skillButtonObj) button->Host().Parent()->SetActive(false);
}

// Brings back whatever HideController may have hidden, without asking whether it did, so it can be
// called in any frame.
void PlayerInputStrategy::ShowController() {
    engine::Show(_characterHpUI, true);
    for (const auto& button : _skillButtons)
        if (button) button->Host().Parent()->SetActive(true);
}

// Switched on while a drag walks and off again when it ends; without a panel or collider nothing
// happens.
void PlayerInputStrategy::CatchDrags(bool on) {
    if (auto* collider = _controlPanel ? _controlPanel->Get<engine::BoxCollider>() : nullptr) collider->SetEnabled(on);
}
