#pragma once

#include "data/GridCell.h"
#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class Block;

// A cell of the floor that can be tapped, and lights up to show where a skill goes.
class BlockTile final : public engine::Component {
public:
    MEMBER_ENUM(HighlightMode, int, TARGET_AREA = 0, HIT_AREA, DAMAGE_AREA)
    static constexpr int TILE_LAYER_MASK = 1 << engine::layers::Tile;

    void Setup(int x, int y) { _cell = GridCell{x, y}; }  // within its block
    void TurnOnHighlight(HighlightMode mode);
    void TurnOffHighlight(bool updateList);
    bool IsHighlighting() const;

    int LocalX() const { return _cell->x; }
    int LocalY() const { return _cell->y; }
    int GlobalX() const;
    int GlobalY() const;
    GridCell Cell() const { return {GlobalX(), GlobalY()}; }

    void OnStart() override;

private:
    void Show();

    engine::Deferred<GridCell> _cell{this, &BlockTile::Show};
    engine::Ref<Block> _owner;
};
