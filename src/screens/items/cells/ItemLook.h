#pragma once

#include <string>
#include <string_view>

#include "data/economy/ItemDescriptor.h"
#include "engine/base/Enum.h"
#include "engine/scene/Object.h"

class ItemBase;
namespace ui {
class Label;
}

// How items, prices and needs look, wherever a screen shows them. For a cell that can be tapped there is ItemSlotUI.

// The picture of an item on an object: its "Icon", the frame of its rarity ("Icon/Rarity", or else the object's own
// sprite), the "Cover" beside or below the icon, and the mark "IconType" of a set. What the object lacks is left out.
void ShowItemPicture(engine::Object& cell, const ItemDescriptor& item);
// The number on a stack. One alone has none.
void ShowStackCount(ui::Label* label, int count);
void ShowItemName(ui::Label& label, const ItemDescriptor& item);  // in the colour of its rarity
// The picture, the number on "Icon/CountLabel", and the name on the label at that path.
void ShowItem(engine::Object& cell, const ItemDescriptor& item, int count, std::string_view nameLabel);
// The tab of a bag, and its "Label".
void ShowTabLook(engine::Object& tab, bool open);

int EnhanceLevelOf(const ItemBase& item);         // 0 also for what can't be enhanced
std::string NameWithLevel(const ItemBase& item);  // "Nightjar +3"; an enhancement of 0 isn't named
// "Rare Sword", in the order of the player's language.
std::string KindOfRarity(std::string_view kindKey, ItemDescriptor::ItemRarity rarity);

// Texts with colour tags.
std::string Colored(Color32 color, std::string_view text);
std::string InRarityColor(const ItemDescriptor& item, std::string_view text);
std::string NeedText(int has, int needs);  // "2 / 3", red when short

ENUM(Currency, int, GOLD, CRYSTAL, RP)

struct Price {
    Currency currency = Currency::GOLD;
    int amount = 0;

    static Price Of(const ItemDescriptor& item);  // of one in a shop: in crystals if it has such a price
    bool Affordable() const;                      // for the player, now
    std::string Text() const;                     // "FREE" for nothing
    const char* SpriteName() const;
};
// The amount on the label, and the coin on the first sprite below it.
void ShowPrice(ui::Label& label, Price price);
