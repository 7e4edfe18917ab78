/*
 * Writes an item's passives as an object of ids and values, and reads them back. Reading replaces
 * the present list and skips an entry that it cannot use, so one bad entry does not cost the item
 * the others.
 */
#include "account/items/IPassiveItem.h"

#include <limits>
#include <nlohmann/json.hpp>

#include "data/battle/PassiveSkill.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

Json IPassiveItem::MakePassiveJson() const {
    Json passives;
    for (const auto& passive : _passives) passives[std::to_string(passive->Desc()._id)] = passive->Value();
    return passives;
}

void IPassiveItem::SetupPassives(const Json& passives) {
    _passives.clear();
    for (const auto& [key, value] : passives.items()) {
        int id = 0;
        if (!engine::ReadNumber(key, id)) {
            engine::log::Warning("fail to parse string to int. id=" + key);
            continue;
        }
        // Checked as a double before it is narrowed: 1e39 is a valid JSON number but beyond the
        // range of a float.
        if (!value.is_number() || std::abs(value.get<double>()) > std::numeric_limits<float>::max()) {
            engine::log::Error("wrong passive value format");
            continue;
        }
        // An id that the tables do not have is passed over without a log entry.
        if (const PassiveDescriptor* desc = TableManager::Instance().FindPassiveData(id))
            _passives.push_back(std::make_shared<PassiveSkill>(*desc, value.get<float>()));
    }
}
