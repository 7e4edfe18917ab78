#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "data/economy/ItemDescriptor.h"
#include "engine/base/Json.h"

class ItemBase;
class ItemSlot;

// The record in which the server keeps an item, and with it the place where it lies:
//
//   {"ud": 9001, "c": 1, "t": "EQ", "id": 1111, "lo": "EB", "si": 4, "at": {"AN": 4, "AX": 7, "en": 2}, "sp": [9002]}
//
// Setup reads a record and makes its item; the fields then tell where it belongs.
class ItemInstanceInfo {
public:
    // None when the tables lack the item. The gems of equipment ("sp") are left to those who keep the item.
    std::shared_ptr<ItemBase> Setup(const Json& itemObj);

    // The record of what lies in a slot. Only a hero's bags ("ES", "AS") tell whose they are.
    static Json MakeRecord(const ItemSlot& slot, const std::string& location, int characterId = 0);
    // The end of every record: what this very item has of its own.
    static void AddOwnFields(Json& record, const ItemBase& item);

    int _count = 0;
    std::int64_t _instanceId = 0;
    ItemDescriptor::ItemType _type = ItemDescriptor::ItemType::UNKNOWN;
    int _descId = 0;
    std::string _location;
    int _charaterId = 0;
    int _slotIndex = 0;
};
