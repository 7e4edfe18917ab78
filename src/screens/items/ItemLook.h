#pragma once

#include "engine/scene/Object.h"

class ItemDescriptor;

// Draws an item's cell: the frame and the cover of its rarity, its icon, and how many there are. The name goes on the
// label at that path.
void ShowItem(engine::Object& cell, const ItemDescriptor& item, int count, std::string_view nameLabel);
