/*
 * Creates the account's bags and sorts the items of the login reply into them. SetupInventory
 * empties the bags of the account and of its heroes, then PlaceItem builds each item, applies its
 * marks and spinels and puts it into a slot. Items that fail on the way are skipped, and the rest
 * still get their places.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/Player.h"
#include "account/items/EquippableItem.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/ItemMarks.h"
#include "core/JsonHelper.h"
#include "engine/base/Log.h"

namespace {

using ItemType = ItemDescriptor::ItemType;
using Bag = ItemDescriptor::Bag;

constexpr int BAGS = 5;

}  // namespace

// Makes new bag objects, so references to the earlier ones are no longer valid.
void Player::SetupBags(int slotCount) {
    _itemBags.clear();
    for (int i = 0; i < BAGS; ++i) _itemBags.push_back(std::make_unique<ItemBag>(slotCount));
}

// The enum's value is the index, so its order must match that of _itemBags.
ItemBag& Player::GetItemBag(ItemType type) const { return *_itemBags[static_cast<int>(ItemDescriptor::BagOf(type))]; }

ItemBag* Player::GetItemBag(std::string_view location, int characterId) const {
    Bag place;
    if (!EnumFromName(location, place)) return nullptr;
    // Places before ES belong to the account, so characterId doesn't matter for them.
    if (place < Bag::ES) return _itemBags[static_cast<int>(place)].get();
    Character* hero = FindCharacter(characterId);
    if (!hero) return nullptr;
    return place == Bag::ES ? &hero->EquipBag() : &hero->AvatarEquipBag();
}

void Player::SetupInventory(const Json& itemObjList) {
    // Without this, items from an earlier setup would stay in their slots.
    for (const auto& bag : _itemBags) bag->ClearAllItem();
    for (const auto& hero : _heroes) {
        hero->EquipBag().ClearAllItem();
        hero->AvatarEquipBag().ClearAllItem();
    }
    const ItemMarks marks;
    for (const Json& itemObj : itemObjList) PlaceItem(itemObj, marks);
}

void Player::PlaceItem(const Json& itemObj, const ItemMarks& marks) {
    ItemInstanceInfo info;
    const auto item = info.Setup(itemObj);
    if (!item) {
        engine::log::Error("Item does NOT FOUND!! type=" + EnumName(info._type) +
                           ", id=" + std::to_string(info._descId) + ", uid=" + std::to_string(info._instanceId));
        return;
    }
    marks.Apply(*item);
    const Json* spinels;
    if (auto* equipment = dynamic_cast<EquippableItem*>(item.get());
        equipment && JsonHelper::GetArrayField(itemObj, "sp", spinels))
        equipment->SetupSpinels(*spinels);

    // Only what is worn can lie in several places.
    Bag place = Bag::EB;
    EnumFromName(info._location, place);
    const bool isWorn = info._type == ItemType::EQUIPPABLE || info._type == ItemType::AVATAR;
    // Equipment and avatar items go where the record says, so "ES" leads to the named hero's
    // EquipBag. For others the type alone decides.
    ItemBag* bag = isWorn ? GetItemBag(EnumName(place), info._charaterId) : &GetItemBag(info._type);
    // A worn item whose hero isn't found, or an item without a slot, is dropped without a log
    // entry.
    if (!bag || !itemObj.contains("si")) return;
    // A record without "c" stands for a single item.
    const int count = itemObj.contains("c") ? info._count : 1;
    if (bag->SetItem(info._slotIndex, item, count))
        engine::log::Error("Item slot is DUPLICATED!! bag=" + EnumName(ItemBag::Type(place)) +
                           ", slot=" + std::to_string(info._slotIndex));
}
