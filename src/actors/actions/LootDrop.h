#pragma once

#include <optional>

#include "actors/Actor.h"

// What comes out of a chest or of somebody who dies: piece by piece, onto the cells around.
class LootDrop {
public:
    using Items = std::optional<std::vector<Actor::Loot>>;

    // Chests throw at random, the dying fill one cell after another. What finds no cell falls where the owner is.
    void Setup(Items items, std::vector<GridCell> cells, bool atRandom);
    bool Step(Actor& owner);  // once per fixed step; false when nothing is left
    void DropRest(Actor& owner);

private:
    void Drop(Actor& owner);
    GridCell NextCell(const Actor& owner) const;

    std::vector<Actor::Loot> _dropItems;
    std::vector<GridCell> _dropCells;
    bool _atRandom = false;
    std::size_t _dropIndex = 0;
    float _itemDropTime = 0;
};
