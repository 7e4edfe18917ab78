/*
 * Makes items of the class that their type asks for, gives them ids and decides what may share a
 * stack. CreateItem checks the tables before it picks a class, and the constructor looks the
 * record up again for itself. An id of this device marks the item as needing an update until
 * UpdateUniqueId puts the server's in its place.
 */
#include "account/items/ItemBase.h"

#include "account/items/EquippableItem.h"
#include "account/items/SpinelItem.h"
#include "data/economy/AvatarItemDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"

std::shared_ptr<ItemBase> ItemBase::CreateItem(std::int64_t uid, ItemType type, int id) {
    if (!TableManager::Instance().FindItem(type, id)) {
        engine::log::Warning("Warning : Creating item is FAILED. (UNKNOWN ITEM) type=" + EnumName(type) +
                             " id=" + std::to_string(id));
        return nullptr;
    }
    switch (type) {
        case ItemType::EQUIPPABLE:
            return std::make_shared<EquippableItem>(uid, id);
        case ItemType::USE:
        case ItemType::SKILL:
        case ItemType::KEY:
        case ItemType::RECIPE:
        case ItemType::QUEST:
            return std::make_shared<UsableItem>(uid, type, id);
        case ItemType::SPINEL:
            return std::make_shared<SpinelItem>(uid, id);
        case ItemType::AVATAR:
            return std::make_shared<AvatarItem>(uid, type, id);
        default:
            return std::make_shared<ConsumableItem>(uid, type, id);
    }
}

std::int64_t ItemBase::GenerateUniqueId() {
    struct Counter {
        std::int64_t last = 0;
    };
    // Counts up before it returns, so the first id is 1: 0 stays free to mean that an item has no
    // id yet.
    return ++engine::Runtime::Current().Single<Counter>().last;
}

ItemBase::ItemBase(std::int64_t uid, ItemType type, int id)
    : _desc(TableManager::Instance().FindItem(type, id)), _id(uid ? uid : GenerateUniqueId()), _needUpdate(!uid) {}

void ItemBase::UpdateUniqueId(std::int64_t uid) {
    _id = uid;
    _needUpdate = false;
}

int ItemBase::StackCount() const {
    // A table value of 0 still gives 1, so that a slot can hold at least one.
    return dynamic_cast<const IPassiveItem*>(this) ? 1 : std::max(_desc->_stackCount, 1);
}

bool ItemBase::StacksWith(const ItemBase& other) const {
    // Even an item that stacks with no other matches itself: that is how AddItem finds its slot
    // when a negative count takes it out.
    if (this == &other) return true;
    return _desc && other.IsA(_desc->_type, _desc->_id) && !dynamic_cast<const IPassiveItem*>(this);
}

const AvatarItemDescriptor* AvatarItem::AvatarDesc() const { return dynamic_cast<const AvatarItemDescriptor*>(_desc); }

const ConsumableItemDescriptor* ConsumableItem::ConsumableDesc() const {
    return dynamic_cast<const ConsumableItemDescriptor*>(_desc);
}
