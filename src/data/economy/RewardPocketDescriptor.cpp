/*
 * Loads pockets of item ids and picks one id at random, with a preference for what suits the hero
 * when the pocket holds equipment.
 */
#include "data/economy/RewardPocketDescriptor.h"

#include "core/Well512.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/PackedTable.h"
#include "data/store/TableManager.h"

OrderedMap<int, RewardPocketDescriptor> RewardPocketDescriptor::Load(std::string_view bytes) {
    return LoadRecords<RewardPocketDescriptor>("RewardPocketDescriptor", bytes);
}

RewardPocketDescriptor::RewardPocketDescriptor(const XmlElement& element) {
    RecordXml{element}("id", _id)("type", _type).List("itemId", _itemIds, ',');
}

std::optional<ItemData> RewardPocketDescriptor::GetRewardItemId(ActorClass limitClass, int limitLevel) const {
    if (_itemIds.empty()) return {};
    if (limitClass != ActorClass::ALL && _type == ItemDescriptor::ItemType::EQUIPPABLE) {
        // Draws again until an item fits, which keeps all fitting items equally likely without
        // building a filtered list. The limit ends the loop when nothing fits. If one id in ten
        // fits, all 100 tries miss about once in 38,000 times. An id missing from the equipment
        // table is a miss too.
        for (int tries = 100; tries > 0; --tries) {
            const int id = Well512::Pick(_itemIds);
            const EquippableItemDescriptor* item = TableManager::Instance().FindEquippableItem(id);
            if (item && (item->_limitClass == limitClass || item->_limitLevel > limitLevel))
                return ItemData{.Type = _type, .Id = id};
        }
    }
    // Reached for other item types, for class ALL, and after 100 misses; in that last case the
    // item may suit another class.
    return ItemData{.Type = _type, .Id = Well512::Pick(_itemIds)};
}

void RewardPocketDescriptor::Fields(BinaryHelper& packed) { packed.Serialize(_id, AsByte(_type), ByteCount(_itemIds)); }
