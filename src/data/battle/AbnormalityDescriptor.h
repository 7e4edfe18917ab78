#pragma once

#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/battle/EffectTypes.h"
#include "data/store/DescriptorBase.h"
#include "data/store/RecordXml.h"

// One thing that an abnormality does to its owner.
struct AbnormalEffectDescriptor {
    AbnormalEffectDescriptor() = default;
    explicit AbnormalEffectDescriptor(const XmlElement& element);
    void Fields(BinaryHelper& packed);

    float CalMethodValue(float input) const { return ::CalMethodValue(_method, _value, input); }

    AbnormalityEffectType _effectType{};
    MethodType _method{};
    float _value = 0;
    int _tickInterVal = 0;  // a condition acts every so many turns, by its first effect above 0; without one, in each
    int _skillCategory = 0, _abnormalityKind = 0, _abnormalityId = 0;  // what it concerns, by its type
};

// A condition that skills and passives put on an actor for some turns: poison, a stun, a shield, more strength.
class AbnormalityDescriptor final : public DescriptorBase {
public:
    // What ends one early. Tables give the number.
    enum CancelCondition {
        NEVER,
        HIT,         // its owner is hit by a skill of a category: that is the condition's value
        USE,         // its owner uses one of that category
        OWN_SKILLS,  // its owner has used so many skills, the basic one aside
        MOVE         // its owner moves
    };

    AbnormalityDescriptor() = default;
    explicit AbnormalityDescriptor(const XmlElement& element);
    static OrderedMap<int, AbnormalityDescriptor> Parse(std::string_view text);
    using DescriptorBase::Load;
    static OrderedMap<int, AbnormalityDescriptor> Load(std::string_view bytes);

    int _id = 0;
    std::string _name;
    int _kind = 0;  // stacking, resistances and skill targets compare kinds
    bool _noMessage = false, _isPositive = false;
    int _level = 0;           // a weaker one of the same kind doesn't replace a stronger one
    int _turn = 0;            // 0: until removed
    bool _noRefresh = false;  // while it lasts, a second one is refused instead of starting it anew
    int _cancelCondition = NEVER, _cancelConditionValue = 0;
    std::string _icon, _ani;
    int _appearEffect = 0, _loopEffect = 0, _disappearEffect = 0;
    std::vector<AbnormalEffectDescriptor> _effectDescList;

protected:
    void Fields(BinaryHelper& packed) override;
};
