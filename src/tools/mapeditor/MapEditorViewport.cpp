/*
 * Drives the map editor's view once a frame: camera and lights are set around a target position,
 * the tile under the pointer is found, the mouse buttons edit or pan, and the tile outlines are
 * coloured. Hover() keeps the last tile that was hit, and clicks act on that tile, so it runs
 * before the buttons are read. Edits change the lists behind LayerOf(), which the colouring reads
 * afterwards in the same frame. Panning and the rotation button change only numbers, which the
 * next PlaceCamera() turns into a position.
 */
#include "actors/Actor.h"
#include "core/EngineHelper.h"
#include "engine/Input.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Lines.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Label.h"
#include "stage/map/Block.h"
#include "stage/map/BlockTile.h"
#include "tools/mapeditor/MapEditor.h"

namespace {

constexpr int LEFT_BUTTON = 0, RIGHT_BUTTON = 1, MIDDLE_BUTTON = 2;
constexpr float PAN_SPEED = 0.03f;  // for each pixel that the mouse moves
constexpr Color GREY{0.5f, 0.5f, 0.5f, 1}, WHITE{1, 1, 1, 1}, RED{1, 0, 0, 1};

bool StandsOn(const ActorLocation& entry, GridCell cell) { return entry.x == cell.x && entry.y == cell.y; }

}  // namespace

void MapEditor::OnFrame() {
    ActorManager::OnFrame();
    FitPanels();
    PlaceCamera();

    const engine::Input& input = engine::Input::Current();
    const BlockTile* hovered = nullptr;
    // Over the UI, or with two fingers down, hovered stays null, so no tile turns white and no
    // button acts.
    if (!EngineHelper::IsOverUI() && input.TouchCount() < 2) {
        hovered = Hover();
        if (input.ButtonDown(LEFT_BUTTON)) {
            // The tile that was hit last counts, even when this frame's ray meets none.
            if (_lastBlockTile) PlaceOrTurn(_lastBlockTile->Cell());
        } else if (!input.ButtonHeld(LEFT_BUTTON) && !input.ButtonUp(LEFT_BUTTON)) {
            if (input.ButtonDown(RIGHT_BUTTON) && _lastBlockTile)
                RemoveAt(_lastBlockTile->Cell());
            else if (input.ButtonHeld(MIDDLE_BUTTON))
                Pan();
        }
    }
    ColorTiles(hovered);
}

void MapEditor::PlaceCamera() {
    for (engine::Object* light : {_pointLightObj.Get(), _dirLightObj.Get()})
        light->SetLocalPosition(_targetPosition + vec3(0, 2, -0.5f));
    // As far back as up, so the camera looks down at 45 degrees. The four rotations give turns of
    // 45, 135, 225 and 315 degrees, each over a corner of the grid.
    const vec3 behind = _targetPosition + vec3(0, CAMERA_ZOOM_DEFAULT, -CAMERA_ZOOM_DEFAULT);
    const quat turn = engine::FromAngles({0, static_cast<float>(_mainCameraRotation * 90 + 45), 0});
    _mainCamera->SetPosition(EngineHelper::RotateAroundPoint(behind, _targetPosition, turn));
    _mainCamera->LookAt(_targetPosition);
}

BlockTile* MapEditor::Hover() {
    const engine::Ray ray = _mainCamera->Get<engine::Camera>()->ScreenRay(engine::Input::Current().PointerPosition());
    const engine::Object* hit = engine::CastRay(ray, 1000, BlockTile::TILE_LAYER_MASK).object;
    BlockTile* tile = hit ? hit->Get<BlockTile>() : nullptr;
    auto& label = _mapEditorUI->Part<ui::Label>("TileCoordLabel");
    label.Host().SetActive(tile);
    if (!tile) return nullptr;
    label.SetText("[x,y] = [" + std::to_string(tile->GlobalX()) + "," + std::to_string(tile->GlobalY()) + "]");
    // Set on a hit only; a miss returns earlier and keeps the former tile.
    _lastBlockTile = tile;
    return tile;
}

void MapEditor::PlaceOrTurn(GridCell cell) {
    const Choice choice = ChosenActor();
    if (choice.id == 0 || LayerOf(choice.kind).templateId == 0) return;
    // The chosen actor, where it already stands, is turned instead of placed again. Entries with
    // another id on the cell are passed over, and the click goes on to Add().
    for (auto& [entry, actor] : LayerOf(choice.kind).placed) {
        if (entry.Id != choice.id || !StandsOn(entry, cell)) continue;
        if (actor->Desc()->_width != actor->Desc()->_height) return;  // it would cover other cells
        // The entry and the live actor are turned together, or the list would disagree with what
        // is seen.
        entry.Dir = RotateDirectionCW(entry.Dir, 1);
        actor->SetDir(entry.Dir);
        return UpdateSelectedActor(actor);
    }
    UpdateSelectedActor(Add(choice.kind, {.Id = choice.id, .x = cell.x, .y = cell.y, .Team = choice.team}));
}

void MapEditor::RemoveAt(GridCell cell) {
    // One click takes away at most one actor, in this order of kinds: with a unit and a gimmick on
    // the cell, the unit goes first. An actor is found by the cell of its entry, not by others
    // that it covers.
    for (const CategoryMode kind : {UNIT, PROP, TREASURE, GIMMICK}) {
        if (LayerOf(kind).templateId == 0) continue;
        std::vector<Placed>& placed = LayerOf(kind).placed;
        const auto first = std::ranges::find_if(placed, [&](const Placed& one) { return StandsOn(one.entry, cell); });
        if (first == placed.end()) continue;
        // Before the erase, after which the iterator no longer stands for this entry.
        Discard(*first);
        placed.erase(first);
        return;
    }
}

void MapEditor::Pan() {
    // The camera looks downwards. Without the height, and brought back to length 1, both ways stay
    // level and equally fast: 10 pixels move the target by 0.3.
    const auto level = [](vec3 way) { return engine::Normalized(vec3(way.x, 0, way.z)); };
    const engine::Input& input = engine::Input::Current();
    _targetPosition += level(_mainCamera->Forward()) * (input.Axis("Mouse Y") * PAN_SPEED);
    _targetPosition += level(_mainCamera->Right()) * (input.Axis("Mouse X") * PAN_SPEED);
}

void MapEditor::ColorTiles(const BlockTile* hovered) {
    std::vector<GridCell> covered;  // nothing else has room there
    for (const CategoryMode kind : {PROP, TREASURE}) {
        for (const auto& [entry, actor] : LayerOf(kind).placed)
            GridCell::AddRange(covered, actor ? actor->GetActorGrids() : std::vector{GridCell{entry.x, entry.y}}, true);
    }
    for (const BlockTile* tile : Part("Map").GetAllInChildren<BlockTile>(false)) {
        if (!tile->Started()) continue;
        const bool carries = GridCell::Contains(covered, tile->Cell());
        auto& outline = *tile->Host().Get<engine::LineRenderer>();
        // Red goes before white: a covered tile stays red under the pointer.
        outline.startColor = outline.endColor = carries ? RED : tile == hovered ? WHITE : GREY;
    }
}

void MapEditor::OnClickRotationButton() { _mainCameraRotation = (_mainCameraRotation + 1) % 4; }

void MapEditor::OnClickHideButton() {
    // Each model flips its own state, so a mixture of hidden and visible ones stays a mixture.
    for (const Block* block : Part("Map").GetAllInChildren<Block>())
        if (engine::Object* model = block->ModelObj()) model->SetActive(!model->Active());
}

void MapEditor::OnClickGridButton() {
    for (auto* outline : Part("Map").GetAllInChildren<engine::LineRenderer>()) outline->SetEnabled(!outline->Enabled());
}
