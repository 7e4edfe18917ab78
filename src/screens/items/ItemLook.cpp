/*
 * Writes an item's look into the named parts of a cell. A sprite, mark or label that the cell does
 * not have is passed over, so cells of different make can share this.
 */
#include "screens/items/ItemLook.h"

#include "data/economy/EquippableItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"

void ShowItem(engine::Object& cell, const ItemDescriptor& item, int count, std::string_view nameLabel) {
    const auto picture = [&](std::string_view path, const std::string& name) {
        // An empty path means the sprite on the cell itself.
        auto* sprite = path.empty() ? cell.Get<ui::Sprite>() : cell.Find<ui::Sprite>(path);
        if (sprite) sprite->SetName(name);
    };
    picture("", item.GetRaritySpriteName());
    picture("Icon", item._iconName);
    picture("Cover", item.GetRarityCoverName());
    if (engine::Object* mark = cell.Find("IconType")) {
        // Null for what is not equipment, which switches the mark off.
        const auto* equipment = dynamic_cast<const EquippableItemDescriptor*>(&item);
        mark->SetActive(equipment && equipment->_iconType != EquippableItemDescriptor::ItemIconType::NORMAL);
    }
    if (auto* label = cell.Find<ui::Label>("Icon/CountLabel")) {
        // A count of 1 hides the number, 2 shows it.
        label->Host().SetActive(count > 1);
        label->SetText(std::to_string(count));
    }
    if (auto* label = cell.Find<ui::Label>(nameLabel)) {
        label->SetText(engine::Localized(item.GetLocalNameKey()));
        label->SetColor(ItemDescriptor::GetRarityColor(item._rarity));
    }
}
