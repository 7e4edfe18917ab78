/*
 * Turns a record of the abnormality table into a running condition with its own countdowns, and
 * keeps the set that one actor is in. The counters only count; whoever runs the turns must act on
 * them. Whether the actor may act or move is cached in two flags, which need UpdateCondition after
 * a removal.
 */
#include "actors/Abnormality.h"

#include <limits>

#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"

namespace {

struct Count {
    std::int64_t last = 0;
};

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
        // This goes by the order of the enum, so a new type must be put on the right side of this
        // one. The pointers lead into the record, which has to outlive the condition.
        if (effect._effectType >= AbnormalityEffectType::RESIST_MOVE_ABNORMALITY) _effects.push_back(&effect);
        std::ranges::copy(Influence::Of(effect._effectType, effect._method, effect._value),
                          std::back_inserter(_influences));
    }
}

bool Abnormality::Has(AbnormalityEffectType type) const {
    return std::any_of(_effects.begin(), _effects.end(),
                       [=](const auto* effect) { return effect->_effectType == type; });
}

// A record with 3 turns starts at 4 and is at 0 after the fourth call. Neither counter stops at 0.
void Abnormality::UpdateAbnormality() {
    --_turnCount;
    --_effectInterval;
}

void Abnormality::ResetEffectInterval() {
    // The first effect with an interval sets it for all: 3 and then 2 gives 3.
    for (const AbnormalEffectDescriptor* effect : _effects)
        if (effect->_tickInterVal > 0) {
            _effectInterval = effect->_tickInterVal;
            return;
        }
}

void ActorCondition::AddAbnormality(std::shared_ptr<Abnormality> abnormality) {
    const auto isSame = [&](const auto& known) { return known->Desc()->_id == abnormality->Desc()->_id; };
    // A second one of the same record is dropped, and the first keeps its remaining turns.
    if (std::none_of(_abnormalityList.begin(), _abnormalityList.end(), isSame))
        _abnormalityList.push_back(std::move(abnormality));
    UpdateCondition();
}

void ActorCondition::RemoveAbnormality(const Abnormality& abnormality) {
    std::erase_if(_abnormalityList, [&](const auto& known) { return known.get() == &abnormality; });
}

std::vector<const AbnormalEffectDescriptor*> ActorCondition::Effects(AbnormalityEffectType type) const {
    std::vector<const AbnormalEffectDescriptor*> effects;
    for (const auto& abnormality : _abnormalityList)
        std::ranges::copy_if(abnormality->Effects(), std::back_inserter(effects),
                             [=](const auto* effect) { return effect->_effectType == type; });
    return effects;
}

void ActorCondition::UpdateCondition() {
    const auto all = [this](bool (Abnormality::*allows)() const) {
        // True for an empty list, so an actor without conditions is free.
        return std::all_of(_abnormalityList.begin(), _abnormalityList.end(),
                           [=](const auto& abnormality) { return ((*abnormality).*allows)(); });
    };
    _controllable = all(&Abnormality::Controllable);
    _movable = all(&Abnormality::Movable);
}
