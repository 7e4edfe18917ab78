/*
 * Binds a passive record to one concrete value and writes its description. The constructor settles
 * the value once and derives the influences from it; GetLocalizedStr later fills the same value
 * into the localized text, so what is shown and what takes effect agree.
 */
#include "data/battle/PassiveSkill.h"

#include <cmath>

#include "core/StringHelper.h"
#include "data/battle/AbnormalityDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"

namespace {

std::string RoundedText(float value) { return std::to_string(std::lrint(value)); }

// How much it changes; the text around it tells whether that is more or less.
std::string Amount(MethodType method, float value) {
    // FORCE and ADJUST show the plain size, so -5 gives "5". A ratio shows its distance from 1:
    // both 0.8 and 1.2 give "20%".
    switch (method) {
        case MethodType::FORCE:
        case MethodType::ADJUST:
            return RoundedText(std::abs(value));
        case MethodType::RATIO:
            return RoundedText(std::abs(value - 1) * 100) + "%";
    }
    return "";
}

}  // namespace

// Only a reference to the record is kept, so the record must outlive the passive. _value has to
// stay declared before _influences, which is computed from it.
PassiveSkill::PassiveSkill(const PassiveDescriptor& desc, float value)
    : _desc(desc),
      _value(value == RANDOM_VALUE ? desc.RandomValue() : value),
      _influences(Influence::Of(static_cast<AbnormalityEffectType>(desc._type), desc._method, _value)) {}

std::string PassiveSkill::GetLocalizedStr() const {
    std::vector<std::pair<std::string, std::string>> numbers = {{"@value", Amount(_desc._method, _value)},
                                                                {"@lv", RoundedText(_value)},
                                                                {"@prob", RoundedText(_desc._prob * 100) + "%"}};
    // Without a known abnormality its placeholders get no entry and stay in the text as they are.
    if (const AbnormalityDescriptor* abnormality = TableManager::Instance().FindAbnormality(_desc._abnormality)) {
        numbers.emplace_back("@abnormalTurn", std::to_string(abnormality->_turn));
        numbers.emplace_back("@abnormalLv", std::to_string(abnormality->_level));
        int number = 0;
        for (const AbnormalEffectDescriptor& effect : abnormality->_effectDescList)
            numbers.emplace_back("@abnormalValue_" + std::to_string(++number), Amount(effect._method, effect._value));
    }
    std::string text = engine::Localized("passive_dec_" + std::to_string(_desc._desNo));
    // The search resumes behind the inserted number, so inserted text is not searched again for
    // the same name.
    for (const auto& [name, number] : numbers)
        for (auto at = text.find(name); at != text.npos; at = text.find(name, at + number.size()))
            text.replace(at, name.size(), number);
    return text;
}
