/*
 * Keeps the numbers of one piece of equipment and turns them into what its wearer gets and what
 * the server stores. Its own influences, its enhancement and its gems are held apart: the record
 * has the enhancement level alone, from which SetupEnhancement works out the sums again through
 * Gear. Gems are held as ids and looked up in the Tessaron whenever their passives or costs are
 * asked for, so a gem must lie there for as long as its id is attached.
 */
#include "account/items/EquippableItem.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/SpinelItem.h"
#include "account/items/Tessaron.h"
#include "core/JsonHelper.h"
#include "data/battle/PassiveSkill.h"
#include "data/economy/EnhancedGear.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"

namespace {

struct Attribute {
    const char* key;
    ActorParameterType type;
};
// Both directions of the record use this table, so they agree on the keys. An influence of a type
// that is not listed here does not get into the record.
constexpr Attribute ATTRIBUTES[] = {{"AN", ActorParameterType::AttackMin},
                                    {"AX", ActorParameterType::AttackMax},
                                    {"DE", ActorParameterType::Defense},
                                    {"HP", ActorParameterType::MaxHp},
                                    {"CR", ActorParameterType::Critical}};
constexpr const char* ENHANCE_LEVEL = "en";

std::shared_ptr<const Influence> Add(ActorParameterType type, int value) {
    return std::make_shared<Influence>(type, CalculateType::ADD, value);
}

}  // namespace

const EquippableItemDescriptor* EquippableItem::EquipDesc() const {
    // Null if the descriptor is not one of equipment. ConvertUnique and Gear dereference it and so
    // need the right kind.
    return dynamic_cast<const EquippableItemDescriptor*>(_desc);
}

void EquippableItem::ConvertUnique() {
    SetupInfluences(EquipDesc()->GetRandomInfluenceStr());
    // A new item starts without enhancement, which also clears the sums of an earlier level.
    SetupEnhancement(0);
    _passives.clear();
    for (const PassiveDescriptor* passive : EquipDesc()->GetRandomPassives())
        _passives.push_back(std::make_shared<PassiveSkill>(*passive));
}

IPassiveItem::PassiveList EquippableItem::GetPassives() const {
    // A copy: the passives of the gems must not get into the item's own list, which
    // MakePassiveJson writes to its record.
    PassiveList passives = _passives;
    for (auto& passive : GetSpinelPassives()) passives.push_back(std::move(passive));
    return passives;
}

IPassiveItem::PassiveList EquippableItem::GetSpinelPassives() const {
    PassiveList passives;
    for (const auto& spinel : Spinels())
        passives.insert(passives.end(), spinel->Passives().begin(), spinel->Passives().end());
    return passives;
}

void EquippableItem::SetupInfluences(std::string_view influenceStr) {
    _influences = Influence::CreateListFromString(influenceStr);
}

Json EquippableItem::MakeAttributeJson() const {
    Json attributes = Json::object();
    // Values are rounded to whole numbers, 11.6 to 12. If two influences share a type, the later
    // one stands in the record.
    for (const auto& influence : _influences)
        for (const auto& [key, type] : ATTRIBUTES)
            if (influence->_parameterType == type) attributes[key] = std::llrint(influence->_bendingValue);
    if (_enhanceLevel > 0) attributes[ENHANCE_LEVEL] = _enhanceLevel;
    return attributes;
}

void EquippableItem::SetupAttributes(const Json& attributes) {
    _influences.clear();
    int value = 0;
    for (const auto& [key, type] : ATTRIBUTES)
        if (JsonHelper::GetIntField(attributes, key, value)) _influences.push_back(Add(type, value));
    // MakeAttributeJson leaves level 0 out, so a missing level is read as 0.
    JsonHelper::GetIntField(attributes, ENHANCE_LEVEL, value, 0);
    SetupEnhancement(value);
}

// Made anew at each call, from the level of that moment.
EnhancedGear EquippableItem::Gear() const { return {TableManager::Instance(), *EquipDesc(), _enhanceLevel}; }

void EquippableItem::SetupEnhancement(int enhanceLevel) {
    // The level must be set before the sums below, since Gear reads it. With 10 levels in the
    // table, 12 becomes 10 and -1 becomes 0.
    _enhanceLevel = std::clamp(enhanceLevel, 0, Gear().LevelCount());
    _enhanceInfluences.clear();
    using Row = EquipEnhanceDescriptor;
    // Enhancement can raise these three; a column that adds up to 0 gives no influence.
    for (const auto& [type, column] : {std::pair(ActorParameterType::AttackMin, &Row::_atkMin),
                                       {ActorParameterType::AttackMax, &Row::_atkMax},
                                       {ActorParameterType::Defense, &Row::_defense}})
        if (const int sum = Gear().Reached(column); sum > 0) _enhanceInfluences.push_back(Add(type, sum));
}

const EquipEnhanceDescriptor* EquippableItem::GetEnhanceDescriptor(int enhanceLevel) const {
    return Gear().Row(enhanceLevel);
}

// Changes neither item. The levels to be gained go out through the reference, the chance is
// returned.
float EquippableItem::GetEnhanceProb(const EquippableItem& material, int& enhanceLevel) const {
    const EnhancedGear::Attempt attempt = Gear().With(material.Gear());
    enhanceLevel = attempt.levels;
    return attempt.chance;
}

bool EquippableItem::AttachSpinel(std::int64_t spinelItemId) {
    // Ids stay unique, so that a gem does not count twice and DetachSpinel removes at most one
    // entry.
    if (std::ranges::find(_spinelItemIds, spinelItemId) != _spinelItemIds.end()) {
        engine::log::Error("Already has this spinel.");
        return false;
    }
    _spinelItemIds.push_back(spinelItemId);
    return true;
}

bool EquippableItem::DetachSpinel(std::int64_t spinelItemId) {
    if (std::erase(_spinelItemIds, spinelItemId)) return true;
    engine::log::Error("Cannot find the spinel.");
    return false;
}

Json EquippableItem::MakeSpinelJson() const { return _spinelItemIds.empty() ? Json() : Json(_spinelItemIds); }

void EquippableItem::SetupSpinels(const Json& spinelIds) {
    // Adds to the ids already held. A null record, as MakeSpinelJson gives for an item without
    // gems, has nothing to loop over.
    for (const Json& id : spinelIds) {
        if (id.is_number_integer())
            AttachSpinel(id.get<std::int64_t>());
        else
            engine::log::Error("spinel item id is not long!");
    }
}

std::vector<std::shared_ptr<SpinelItem>> EquippableItem::Spinels() const {
    std::vector<std::shared_ptr<SpinelItem>> spinels;
    for (const std::int64_t id : _spinelItemIds) {
        // A missing gem is logged and left out, so the list can be shorter than the ids: three ids
        // with one unknown give two gems. UsedOptionCost then counts those two.
        if (auto spinel = std::dynamic_pointer_cast<SpinelItem>(EgoPlayer::Instance().Tessaron().FindSpinel(id)))
            spinels.push_back(std::move(spinel));
        else
            engine::log::Error("spinelItem == null, id=" + std::to_string(id));
    }
    return spinels;
}

int EquippableItem::SocketCount() const { return Gear().Sockets(); }
int EquippableItem::MaxOptionCost() const { return Gear().OptionCost(); }

int EquippableItem::UsedOptionCost() const {
    int cost = 0;
    for (const auto& spinel : Spinels()) cost += spinel->OptionCost();
    return cost;
}
