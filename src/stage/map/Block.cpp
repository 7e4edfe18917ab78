/*
 * Show builds the block from its place: the model out of its template, the dungeon's texture, an
 * effect, and then grid markers and tiles as children of that model. The joints it collects serve
 * Map for fitting neighbouring blocks together, and the markers are handed to Map, which shows and
 * hides them. Afterwards OnFrame switches the model on and off as the camera goes from cell to
 * cell, and what hangs below the model goes with it.
 */
#include "stage/map/Block.h"

#include "core/ResourceManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Screen.h"
#include "engine/base/Log.h"
#include "engine/draw/Lines.h"
#include "engine/draw/Model.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/StageInstance.h"
#include "stage/map/BlockTile.h"
#include "stage/map/Map.h"

namespace {

REGISTER_COMPONENT(Block);

constexpr float TILE = TILE_SIZE, HALF = TILE_SIZE_HALF;
constexpr int MARKER = 4;  // cells on a side of a grid marker

engine::Object* Create(const engine::Template* source, engine::Object& parent) {
    return engine::Scene::Current().Instantiate(source, &parent);
}

// Searches the whole tree, below a match as well. The name need only contain "Point", written just
// so.
void CollectPoints(engine::Object& node, std::vector<engine::Ref<engine::Object>>& points) {
    for (const auto& child : node.Children()) {
        if (child->Name().find("Point") != std::string::npos) points.emplace_back(child.get());
        CollectPoints(*child, points);
    }
}

// On all of the block that is made as its first surface is. Whoever else wears that material keeps it as it was.
void Cover(engine::Object& block, const std::shared_ptr<engine::Texture>& texture) {
    const auto models = block.GetAllInChildren<engine::Model>();
    if (models.empty() || models.front()->Materials().empty()) return;
    // This is a copy, so that the loop can still compare with the first surface's old material
    // after OwnMaterial has been called for that surface.
    const auto ground = models.front()->Materials().front();
    for (engine::Model* model : models)
        for (std::size_t i = 0; i < model->Materials().size(); ++i)
            if (model->Materials()[i] == ground) model->OwnMaterial(static_cast<int>(i)).texture = texture;
}

}  // namespace

void Block::OnStart() { _owner = Host().GetInParents<Map>(); }

void Block::Show() {
    const BlockDescriptor& desc = *_place->desc;
    // A block without a prefab gets neither model nor tiles. _modelObj stays unset, and OnFrame
    // returns at once.
    if (desc._prefab.empty()) return;
    const auto source = ResourceManager::Load<engine::Template>("Prefab/Block/" + desc._prefab);
    if (!source) {
        engine::log::Warning("Block NOT EXIST. id=" + std::to_string(desc._id) + ", prefab=" + desc._prefab);
        return;
    }
    _modelObj = Create(source.get(), Host());
    _modelObj->SetLocalRotation(quat(1, 0, 0, 0));
    if (const DungeonDescriptor* dungeon = _owner ? _owner->DungeonDesc() : nullptr;
        dungeon && !dungeon->_texture.empty())
        Cover(*_modelObj, ResourceManager::Load<engine::Texture>(dungeon->_texture));
    if (!_effect.empty())
        if (auto* effect =
                Create(ResourceManager::Load<engine::Template>("Prefab/Effect/" + _effect).get(), *_modelObj))
            effect->SetLocalPosition(vec3(0));

    // Before the tiles: the joints of the model are searched by name.
    _points.clear();
    CollectPoints(*_modelObj, _points);
    if (_points.size() != 4)
        engine::log::Warning("name=" + _modelObj->Name() + ", points=" + std::to_string(_points.size()));
    if (desc._showGrid && desc._height > 3) AddGridMarkers();
    AddTiles();
}

// The model stands turned round: what is put into it is placed from the far corner on.

void Block::AddGridMarkers() {
    const BlockDescriptor& desc = *_place->desc;
    const auto source = ResourceManager::Load<engine::Template>("Prefab/grid_02");
    const auto isFree = [&](int column, int row) { return desc._collision(column, row) == GridCell::EMPTY; };
    // Markers are set only where they fit whole: a block 10 wide gets them at columns 0 and 4, and
    // columns 8 and 9 stay without.
    for (int row = 0; row + MARKER <= desc._height; row += MARKER)
        for (int column = 0; column + MARKER <= desc._width; column += MARKER) {
            const int right = column + MARKER - 1, top = row + MARKER - 1;
            // One free corner cell is enough for a marker. The cells between the corners aren't
            // looked at.
            if (!isFree(column, row) && !isFree(right, row) && !isFree(column, top) && !isFree(right, top)) continue;
            engine::Object* marker = Create(source.get(), *_modelObj);
            if (!marker) return;
            // Columns count up while x counts down. In a block 8 wide the marker at column 0 has
            // its middle at 4 - 0 - 2 = 2 tiles from the centre, the one at column 4 at 4 - 4 - 2
            // = -2. The height stays as the template has it.
            marker->SetLocalPosition({desc._width * HALF - column * TILE - MARKER * HALF, marker->LocalPosition().y,
                                      desc._height * HALF - row * TILE - MARKER * HALF});
            marker->SetLocalRotation(quat(1, 0, 0, 0));
            if (_owner) _owner->AddGridMarker(*marker);
        }
}

void Block::AddTiles() {
    const BlockDescriptor& desc = *_place->desc;
    const auto source = ResourceManager::Load<engine::Template>("Prefab/BlockTile");
    for (int row = 0; row < desc._height; ++row)
        for (int column = 0; column < desc._width; ++column) {
            if (!_place->makeTiles && desc._collision(column, row) == GridCell::BLOCK) continue;
            engine::Object* tile = Create(source.get(), *_modelObj);
            if (!tile) return;
            tile->Get<BlockTile>()->Setup(column, row);
            const float height = desc._heights.Empty() ? 0 : desc._heights(column, row);
            // With 8 columns the middle of column 0 lies at 4 - 0 - 0.5 = 3.5 tiles, that of
            // column 7 at -3.5.
            tile->SetLocalPosition(
                {desc._width * HALF - column * TILE - HALF, height, desc._height * HALF - row * TILE - HALF});
            tile->SetLocalRotation(quat(1, 0, 0, 0));
            if (auto* outline = tile->Get<engine::LineRenderer>(); outline && !_place->makeTiles)
                outline->SetEnabled(false);
        }
}

// Blocks far behind the edge of the picture needn't be drawn. The camera looks from the lower left to the upper right:
// there it sees farther.
void Block::OnFrame() {
    const StageInstance* stage = _owner ? _owner->Owner() : nullptr;
    // Worked out again only when the camera has reached another cell, so a turn of the device
    // counts from the next such step on.
    if (!_modelObj || !stage || !stage->CameraGridPos() || *stage->CameraGridPos() == _cameraPos) return;
    _cameraPos = *stage->CameraGridPos();
    const BlockDescriptor& desc = *_place->desc;
    const vec3 away(x() + desc._width / 2 - _cameraPos.x, y() + desc._height / 2 - _cameraPos.y, 0);
    const vec3 way = engine::Normalized(away);
    const auto held = engine::Screen::Current().DeviceOrientation();
    const bool isWide = held == engine::Orientation::LandscapeLeft || held == engine::Orientation::LandscapeRight;
    // Towards the upper right way.x + way.y is about 1.41, which adds 3 cells; towards the lower
    // left the same 3 are taken off. A block 10 wide, on a device not held sideways, is thus drawn
    // up to 17 + 3 = 20 cells away on the one side and 17 - 3 = 14 on the other.
    const float reach = 3 * 0.7071f * (way.x + way.y) + (isWide ? 1.4f : 1.7f) * static_cast<float>(desc._width);
    const bool isSeen = glm::length(away) < reach;
    if (_modelObj->Active() != isSeen) _modelObj->SetActive(isSeen);
}
