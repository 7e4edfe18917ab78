#include "actors/Abnormality.h"

#include <limits>

#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"

namespace {

struct Count {
    std::int64_t last = 0;
};

// The parameters that an effect changes; none for what acts in another way.
std::vector<ActorParameterType> ParametersOf(AbnormalityEffectType type) {
    using enum ActorParameterType;
    switch (type) {
        case AbnormalityEffectType::PHYSICAL_ATTACK:
            return {Attack, AttackMin, AttackMax};
        case AbnormalityEffectType::PHYSICAL_DEFENSE:
            return {Defense};
        case AbnormalityEffectType::MAX_HP:
            return {MaxHp};
        case AbnormalityEffectType::CRITICAL_RATE:
            return {Critical};
        case AbnormalityEffectType::CRITICAL_DAMAGE_RATIO:
            return {CriDamageRate};
        case AbnormalityEffectType::HIT_RATIO:
            return {Accuracy};
        case AbnormalityEffectType::DODGE_RATIO:
            return {Dodge};
        case AbnormalityEffectType::HP_RESTORATION:
            return {Restoration};
        default:
            return {};
    }
}

std::shared_ptr<const Influence> MakeInfluence(ActorParameterType parameter, const AbnormalEffectDescriptor& effect) {
    const float value = effect._value;
    switch (effect._method) {
        case MethodType::FORCE:
            return std::make_shared<Influence>(parameter, CalculateType::TOVALUE, value);
        case MethodType::RATIO:
            return std::make_shared<Influence>(parameter, CalculateType::MULTIPLY_TYPE_ADD, value);
        case MethodType::ADJUST:
            if (value > 0) return std::make_shared<Influence>(parameter, CalculateType::ADD, value);
            if (value < 0) return std::make_shared<Influence>(parameter, CalculateType::MINUS, -value);
    }
    return nullptr;
}

}  // namespace

Abnormality::Abnormality(int id)
    : _desc(TableManager::Instance().FindAbnormality(id)), _uid(++engine::Runtime::Current().Single<Count>().last) {
    if (!_desc) {
        engine::log::Error("Abnormality NOT FOUND!! id=" + std::to_string(id));
        return;
    }
    // The turn in which it comes counts, too.
    _turnCount = _desc->_turn == 0 ? std::numeric_limits<int>::max() : _desc->_turn + 1;
    for (const AbnormalEffectDescriptor& effect : _desc->_effectDescList) {
        if (effect._effectType >= AbnormalityEffectType::RESIST_MOVE_ABNORMALITY) _effects.push_back(&effect);
        for (const ActorParameterType parameter : ParametersOf(effect._effectType))
            if (auto influence = MakeInfluence(parameter, effect)) _influences.push_back(std::move(influence));
    }
}

bool Abnormality::Has(AbnormalityEffectType type) const {
    return std::any_of(_effects.begin(), _effects.end(),
                       [=](const auto* effect) { return effect->_effectType == type; });
}

void Abnormality::UpdateAbnormality() {
    --_turnCount;
    --_effectInterval;
}

void Abnormality::ResetEffectInterval() {
    for (const AbnormalEffectDescriptor* effect : _effects)
        if (effect->_tickInterVal > 0) {
            _effectInterval = effect->_tickInterVal;
            return;
        }
}

void ActorCondition::AddAbnormality(std::shared_ptr<Abnormality> abnormality) {
    const auto isSame = [&](const auto& known) { return known->Desc()->_id == abnormality->Desc()->_id; };
    if (std::none_of(_abnormalityList.begin(), _abnormalityList.end(), isSame))
        _abnormalityList.push_back(std::move(abnormality));
    UpdateCondition();
}

void ActorCondition::RemoveAbnormality(const Abnormality& abnormality) {
    std::erase_if(_abnormalityList, [&](const auto& known) { return known.get() == &abnormality; });
}

void ActorCondition::UpdateCondition() {
    const auto all = [this](bool (Abnormality::*allows)() const) {
        return std::all_of(_abnormalityList.begin(), _abnormalityList.end(),
                           [=](const auto& abnormality) { return ((*abnormality).*allows)(); });
    };
    _controllable = all(&Abnormality::Controllable);
    _movable = all(&Abnormality::Movable);
}
