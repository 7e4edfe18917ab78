#pragma once

#include <cstdint>
#include <functional>

#include "data/economy/ItemDescriptor.h"

// Names one item of the account. The log of the player's doings counts items by it.
class ItemKey {
public:
    ItemKey(int descId, ItemDescriptor::ItemType type, std::int64_t instanceId)
        : _descId(descId), _type(type), _instanceId(instanceId) {}

    int DescId() const { return _descId; }
    ItemDescriptor::ItemType Type() const { return _type; }
    std::int64_t InstanceId() const { return _instanceId; }
    void SetNewInstanceId(std::int64_t id) { _instanceId = id; }  // once the server has given the item its id

    bool operator==(const ItemKey&) const = default;

private:
    int _descId;
    ItemDescriptor::ItemType _type;
    std::int64_t _instanceId;
};

// Leaves out the instance id, which changes during an item's life.
template <>
struct std::hash<ItemKey> {
    std::size_t operator()(const ItemKey& key) const {
        return (static_cast<std::uint32_t>(key.DescId()) * 397) ^ static_cast<std::uint32_t>(key.Type());
    }
};
