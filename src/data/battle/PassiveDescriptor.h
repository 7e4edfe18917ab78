#pragma once

#include <string>

#include "core/OrderedMap.h"
#include "data/battle/EffectTypes.h"
#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

// A lasting change that an actor owes to its level, its AI set, its equipment or its skills: a better parameter, an
// answer to a hit, a chance to apply an abnormality.
class PassiveDescriptor final : public DescriptorBase {
public:
    PassiveDescriptor() = default;
    explicit PassiveDescriptor(const XmlElement& element);
    static OrderedMap<int, PassiveDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, PassiveDescriptor> Load(std::string_view bytes);

    // A whole number between the bounds; for a ratio, a whole number of hundredths.
    float RandomValue() const;

    int _id = 0;
    std::string _name;
    int _desNo = 0;  // of its description texts
    PassiveType _type{};
    int _kind = 0;
    MethodType _method{};
    float _minValue = 0, _maxValue = 0;
    int _targetCategory = 0;  // 0: whoever it meets
    float _conditionValue = 0;
    float _prob = 0;           // that it takes effect when triggered
    int _skillCategory = 0;    // the skills that trigger it
    int _abnormality = 0;      // applied when triggered
    int _abnormalityKind = 0;  // the kind that it concerns, such as the one that it resists

protected:
    void Fields(BinaryHelper& packed) override;
};
