/*
 * Builds a hidden tile for each block of the map that has a shape, then reveals tiles as the hero
 * comes near them. Setup starts afresh for a map, and UpdateTarget moves the marker and uncovers
 * the hero's block and the one ahead. Tiles and boss marks share one parent, centred on the middle
 * of the map, so the marker's position uses the same origin. In an event or without a map the
 * background is hidden.
 */
#include "stage/hud/Minimap.h"

#include <algorithm>

#include "core/ResourceManager.h"
#include "data/world/BlockPresetDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "engine/ui/Sprite.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(Minimap);

using Shape = BlockPresetDescriptor;

constexpr int BLOCK_SIDE = 64;    // units of the widget on each side of a block
constexpr float MAP_MARGIN = 40;  // around the whole map
constexpr int AHEAD = 4;          // cells that the hero sees in front

// Whole maps fit into the same place, whatever their size.
float ScaleFor(int blocks) {
    // Counted in blocks along the longer side: 7 or fewer give 0.8, and 10 or more give 0.5.
    if (blocks >= 10) return 0.5f;
    return blocks == 9 ? 0.6f : blocks == 8 ? 0.7f : 0.8f;
}

// A room's piece by its door, or else by where the room goes on.
constexpr struct {
    int shape;
    const char* sprite;
} ROOM_SPRITES[] = {
    {Shape::DOOR_T | Shape::BOTTOM, "minimap_roomblock_13"},
    {Shape::DOOR_B | Shape::TOP, "minimap_roomblock_17"},
    {Shape::DOOR_R | Shape::LEFT, "minimap_roomblock_15"},
    {Shape::DOOR_L | Shape::RIGHT, "minimap_roomblock_19"},
    {Shape::BOTTOM, "minimap_roomblock_14"},
    {Shape::LEFT, "minimap_roomblock_16"},
    {Shape::TOP, "minimap_roomblock_18"},
    {Shape::RIGHT, "minimap_roomblock_20"},
};

// By the sides on which a road goes on: 1 above, 2 right, 4 below, 8 left.
constexpr const char* ROAD_SPRITES[] = {
    "minimap_roadblock_03", "minimap_roadblock_12", "minimap_roadblock_13", "minimap_roadblock_10",
    "minimap_roadblock_14", "minimap_roadblock_06", "minimap_roadblock_09", "minimap_roadblock_04",
    "minimap_roadblock_15", "minimap_roadblock_11", "minimap_roadblock_07", "minimap_roadblock_05",
    "minimap_roadblock_08", "minimap_roadblock_02", "minimap_roadblock_01", "minimap_roadblock_03",
};

// A room at 3, 2 has the key 3002. Keys stay distinct as long as y is below 1000.
int OverlayKey(int x, int y) { return x * 1000 + y; }

}  // namespace

void Minimap::Describe(engine::ClassInfo& as) { as.Field("zoom", &Minimap::zoom).Field("room", &Minimap::room); }

void Minimap::Setup(Map* map, bool eventMode) {
    const bool isShown = map && !map->Attrs().Empty() && !eventMode;
    Part("Background").SetActive(isShown);
    Part("Background/Player").SetActive(isShown);
    if (!map || map->Attrs().Empty()) return;
    // The tiles of the previous map go before the new grids are made, also when an event follows
    // and nothing is built.
    Cleanup();
    // Set before the tiles are made, since GetTileSprite and the two marking steps read it.
    _map = map;
    _eventMode = eventMode;
    if (eventMode) return;

    _attrs = map->Attrs();
    const float border = map->Expand() ? 2 : 0;  // blocks that nobody enters
    // An expanded map of 10 by 8 blocks counts as 8 by 6, which gives 552 by 424 units.
    const vec2 size = (vec2(_attrs.Width(), _attrs.Height()) - border) * static_cast<float>(BLOCK_SIDE) + MAP_MARGIN;
    const float scale = zoom * ScaleFor(std::max(_attrs.Width(), _attrs.Height()) - (map->Expand() ? 1 : 0));
    // A positive room is an upper limit for the longer side: with 276 for those 552 units the
    // scale is at most 0.5.
    Part("Background").SetLocalScale(room > 0 ? std::min(scale, room / std::max(size.x, size.y)) : scale);
    if (auto* ground = Find<ui::Widget>("Background/Ground")) ground->SetSize(size);
    // Despite its name, a set cell here means that the block has already been revealed.
    _covered = Grid<char>(_attrs.Width(), _attrs.Height());
    _tileObjs = Grid<engine::Ref<engine::Object>>(_attrs.Width(), _attrs.Height());
    for (int x = 0; x < _attrs.Width(); ++x)
        for (int y = 0; y < _attrs.Height(); ++y)
            if (const int shape = _attrs(x, y)) _tileObjs(x, y) = AddTile(x + 0.5f, y + 0.5f, GetTileSprite(shape));
    MarkBossRooms();
    // After the tiles, because it changes the pictures of those that already exist.
    MarkPassages();
}

// x and y are those of its middle, in blocks.
engine::Object* Minimap::AddTile(float x, float y, const char* sprite) {
    engine::Object* tile = ResourceManager::Create("Prefab/UI/MinimapTile", &Part("Background/Tiles"));
    // The origin is the middle of the map. On a map 8 blocks wide the first tile, with its middle
    // at 0.5, lies at -224.
    tile->SetLocalPosition({BLOCK_SIDE * (x - _attrs.Width() / 2.f), BLOCK_SIDE * (y - _attrs.Height() / 2.f), 0});
    tile->SetLocalScale(1);
    if (auto* picture = tile->Get<ui::Sprite>()) picture->SetName(sprite);
    tile->SetActive(false);
    return tile;
}

void Minimap::MarkBossRooms() {
    for (const GridRoom& room : _map->Rooms()) {
        if (!room.Desc() || !room.Desc()->_isBoss) continue;
        engine::Object* mark = AddTile(room.x + room.Width / 2.f, room.y + room.Height / 2.f, "minimap_boss_01");
        // One step above the room's own tiles, which it would otherwise share a depth with.
        if (auto* picture = mark->Get<ui::Sprite>()) picture->SetDepth(picture->Depth() + 1);
        // Filed under the room's corner block, so the mark appears when that block is uncovered
        // and not with other parts of the room.
        _overlays[OverlayKey(room.x, room.y)] = mark;
    }
}

void Minimap::MarkPassages() {
    for (const GridRoad& exit : _map->Exits()) {
        const DungeonLevelDescriptor* level = exit.LevelDesc();
        const DungeonFloorDescriptor* floor = exit.ExitFloorId && level ? level->FindFloor(exit.ExitFloorId) : nullptr;
        // An exit outside the grid or on a block without a shape has no tile to change.
        engine::Object* tile = _tileObjs.Contains(exit.x, exit.y) ? _tileObjs(exit.x, exit.y).Get() : nullptr;
        if (!floor || !tile) continue;
        if (auto* picture = tile->Get<ui::Sprite>())
            picture->SetName(floor->_passageLevel == 1 ? "minimap_bosspassage_01" : "minimap_bosspassage_02");
    }
}

const char* Minimap::GetTileSprite(int shape) const {
    // The order decides when a block has several marks: start, end and passage win over the plain
    // room or road.
    if (shape & Shape::START)
        return _map->StartDirection() == Direction::BOTTOM ? "minimap_exitup_01" : "minimap_exitdown_01";
    if (shape & Shape::END) return "minimap_exitdown_01";
    if (shape & Shape::PASSAGE) return "minimap_bosspassage_01";
    // The first match counts, so the pieces with doors have to stand before those with a single
    // side. A room that fits none falls through to the roads.
    if (shape & Shape::ROOM)
        for (const auto& piece : ROOM_SPRITES)
            if ((shape & piece.shape) == piece.shape) return piece.sprite;
    // The division moves the four side bits down to 0 to 15. A road that goes on above and below
    // gives 1 + 4 = 5, the sixth picture.
    return ROAD_SPRITES[shape / Shape::TOP & 15];
}

void Minimap::UpdateTarget(const Unit* hero) {
    if (_eventMode || _attrs.Empty() || !hero) return;
    // Whole blocks plus the part within one, less half the map. If a block had 16 cells, cell 24
    // on a map of 4 blocks would give 64 + 32 - 128 = -32, the middle of the second tile.
    const auto place = [](int cell, int size, int blocks) {
        return static_cast<float>(BLOCK_SIDE * (cell / size) + BLOCK_SIDE * (cell % size) / size -
                                  BLOCK_SIDE / 2 * blocks);
    };
    engine::Object& marker = Part("Background/Player");
    marker.SetLocalPosition(
        {place(hero->x(), Map::BLOCK_WIDTH, _attrs.Width()), place(hero->y(), Map::BLOCK_HEIGHT, _attrs.Height()), 0});
    marker.SetLocalAngles({0, 0, -DirectionMethods::ToEulerAngle(hero->Dir())});

    GridCell ahead = hero->Cell();
    ahead.Move(hero->Dir(), AHEAD);
    // Looking ahead reveals the next block before the hero enters it. If that cell lies beyond the
    // map, UncoverGrid ignores it.
    for (const GridCell& cell : {hero->Cell(), ahead})
        UncoverGrid(cell.x / Map::BLOCK_WIDTH, cell.y / Map::BLOCK_HEIGHT);
}

void Minimap::UncoverGrid(int x, int y) {
    // Blocks already revealed end here, so repeated calls for the same place cost little.
    if (!_covered.Contains(x, y) || _covered(x, y)) return;
    _covered(x, y) = true;
    if (!_tileObjs(x, y)) return;
    _tileObjs(x, y)->SetActive(true);
    if (const auto overlay = _overlays.find(OverlayKey(x, y)); overlay != _overlays.end())
        overlay->second->SetActive(true);
}

void Minimap::ShowAllMinimap() {
    // Goes through UncoverGrid so that boss marks appear as well and the blocks are recorded as
    // revealed.
    for (int x = 0; x < _attrs.Width(); ++x)
        for (int y = 0; y < _attrs.Height(); ++y) UncoverGrid(x, y);
}

void Minimap::Cleanup() {
    Part("Background/Tiles").DestroyChildren();
    // The references go together with the destroyed tiles. Empty attributes also make UpdateTarget
    // return until a map has been built again.
    _attrs = {}, _tileObjs = {}, _covered = {};
    _overlays.clear();
}
