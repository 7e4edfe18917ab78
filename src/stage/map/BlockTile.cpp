/*
 * A tile turns its cell within the block into a cell of the floor and enters itself there in the
 * Map, which also keeps the list of lit tiles. IsHighlighting goes by that list and not by the
 * overlays, so whoever changes one has to think of the other. Both OnStart and the block's place
 * are needed before the cell on the floor is right.
 */
#include "stage/map/BlockTile.h"

#include <algorithm>

#include "engine/draw/Model.h"
#include "stage/map/Block.h"
#include "stage/map/Map.h"

namespace {

REGISTER_COMPONENT(BlockTile);

constexpr const char* OVERLAYS[] = {"Blue", "Red", "Red2"};  // by HighlightMode

}  // namespace

void BlockTile::OnStart() {
    _owner = Host().GetInParents<Block>();
    Host().SetLayer(engine::layers::Tile);
}

void BlockTile::Show() {
    Map* map = _owner ? _owner->Owner() : nullptr;
    if (!map) return;
    map->AddBlockTile(GlobalX(), GlobalY(), this);
    if (!map->IsOccluded(GlobalX(), GlobalY())) return;
    for (const char* overlay : OVERLAYS)  // seen through the scenery in front
        if (auto* model = Find<engine::Model>(overlay))
            model->OwnMaterial().shader = "Harrowfen/Unlit/TransparentDisableZAdd";
}

int BlockTile::GlobalX() const { return (_owner ? _owner->x() : 0) + LocalX(); }
int BlockTile::GlobalY() const { return (_owner ? _owner->y() : 0) + LocalY(); }

void BlockTile::TurnOnHighlight(HighlightMode mode) {
    // HIT_AREA is 1: "Red" goes on, "Blue" and "Red2" go off. A mode beyond the table leaves the
    // overlays as they are.
    const auto shown = static_cast<std::size_t>(mode);
    if (shown < std::size(OVERLAYS))
        for (std::size_t i = 0; i < std::size(OVERLAYS); ++i) Part(OVERLAYS[i]).SetActive(i == shown);
    // A lit tile may change its mode; the test keeps it from being listed twice.
    if (Map* map = _owner->Owner(); map && !IsHighlighting()) map->HighlightTiles().emplace_back(this);
}

// With updateList false the tile stays listed. That suits a caller who is going through the list,
// as erasing would upset the loop.
void BlockTile::TurnOffHighlight(bool updateList) {
    for (const char* overlay : OVERLAYS) Part(overlay).SetActive(false);
    if (Map* map = _owner->Owner(); map && updateList)
        std::erase_if(map->HighlightTiles(), [this](const auto& tile) { return tile == this; });
}

bool BlockTile::IsHighlighting() const {
    Map* map = _owner ? _owner->Owner() : nullptr;
    if (!map) return false;
    const auto& lit = map->HighlightTiles();
    return std::any_of(lit.begin(), lit.end(), [this](const auto& tile) { return tile == this; });
}
