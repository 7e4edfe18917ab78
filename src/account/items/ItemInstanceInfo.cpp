/*
 * Translates between the server's JSON records and items. Setup reads the common fields first,
 * because CreateItem needs the type and the ids, and then gives the item what is its own.
 * MakeRecord goes the other way and ends with AddOwnFields, which can also finish a record begun
 * elsewhere.
 */
#include "account/items/ItemInstanceInfo.h"

#include <nlohmann/json.hpp>

#include "account/items/EquippableItem.h"
#include "account/items/ItemSlot.h"
#include "account/items/SpinelItem.h"
#include "core/JsonHelper.h"

namespace {

bool IsOfHero(const std::string& location) { return location == "ES" || location == "AS"; }

}  // namespace

std::shared_ptr<ItemBase> ItemInstanceInfo::Setup(const Json& itemObj) {
    JsonHelper::GetIntField(itemObj, "c", _count, 0);
    _count = std::max(_count, 0);
    JsonHelper::GetIntField(itemObj, "id", _descId, 0);
    JsonHelper::GetIntField(itemObj, "si", _slotIndex, 0);
    JsonHelper::GetLongField(itemObj, "ud", _instanceId, 0);
    std::string type;
    if (JsonHelper::GetStringField(itemObj, "t", type)) _type = ItemDescriptor::ServerToClientType(type);
    JsonHelper::GetStringField(itemObj, "lo", _location);
    if (IsOfHero(_location)) JsonHelper::GetIntField(itemObj, "cd", _charaterId, 0);

    // Without "ud" the id read is 0, so the item gets one of this device while _instanceId stays
    // 0. When the tables lack the item this is null; the casts below then give null too, and their
    // blocks are skipped.
    auto item = ItemBase::CreateItem(_instanceId, _type, _descId);
    int optionCost = 0;
    if (auto* spinel = dynamic_cast<SpinelItem*>(item.get());
        spinel && JsonHelper::GetIntField(itemObj, "oc", optionCost))
        spinel->SetOptionCost(optionCost);
    const Json* own = nullptr;
    if (auto* equipment = dynamic_cast<EquippableItem*>(item.get())) {
        JsonHelper::GetObjectField(itemObj, "at", own);
        // Runs with an empty object when "at" is absent, whereas option cost and passives are set
        // only from a field that is there.
        equipment->SetupAttributes(own ? *own : Json::object());
    }
    if (auto* unique = dynamic_cast<IPassiveItem*>(item.get());
        unique && JsonHelper::GetObjectField(itemObj, "pa", own))
        unique->SetupPassives(*own);
    return item;
}

Json ItemInstanceInfo::MakeRecord(const ItemSlot& slot, const std::string& location, int characterId) {
    // The slot must hold an item that has a table record: neither is checked here.
    const ItemBase& item = *slot.Item();
    Json record = {{"ud", item.Id()},        {"n", item.NeedUpdate()},
                   {"c", slot.Count()},      {"t", ItemDescriptor::ClientToServerType(item.Desc()->_type)},
                   {"id", item.Desc()->_id}, {"lo", location},
                   {"si", slot.Index()}};
    if (IsOfHero(location)) record["cd"] = characterId;
    AddOwnFields(record, item);
    return record;
}

void ItemInstanceInfo::AddOwnFields(Json& record, const ItemBase& item) {
    const auto add = [&](const char* key, Json value) {
        // A null value leaves its key out of the record.
        if (!value.is_null()) record[key] = std::move(value);
    };
    if (const auto* equipment = dynamic_cast<const EquippableItem*>(&item)) {
        add("at", equipment->MakeAttributeJson());
        add("sp", equipment->MakeSpinelJson());
    }
    if (const auto* spinel = dynamic_cast<const SpinelItem*>(&item)) add("oc", spinel->OptionCost());
    if (const auto* unique = dynamic_cast<const IPassiveItem*>(&item)) add("pa", unique->MakePassiveJson());
}
