#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "data/economy/ItemDescriptor.h"
#include "engine/base/Ref.h"

class Actor;
class ItemSlot;
class StageInstance;

// What happens to the things within somebody's reach: they are stepped on, picked up or broken.
namespace reach {

using Slots = std::vector<std::pair<engine::Ref<ItemSlot>, int>>;  // and how many each has taken

// What the actor stands on; or, for a hero who picks up items, all around that cell, as far as the passives reach.
void InteractProp(StageInstance& floor, Actor& actor, int x, int y, bool pickupItems);
void PickAllNearbyItems(StageInstance& floor, Actor& target);
// Into the bags, and onto the screen. None when there is no room.
std::optional<Slots> AddItemOverlay(StageInstance& floor, ItemDescriptor::ItemType type, int id, int count);

}  // namespace reach
