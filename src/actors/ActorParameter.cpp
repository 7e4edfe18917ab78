/*
 * Keeps one FloatingValue for each parameter type and feeds it from two sides. The level rows give
 * its base, which Refresh writes again whenever a row is replaced. Influences go to the value of
 * their own type and stay there through a change of level.
 */
#include "actors/ActorParameter.h"

#include "data/battle/LevelDescriptor.h"
#include "data/store/TableManager.h"

namespace {

// Where a level row has the base of each parameter. Move has none: only influences change it.
constexpr std::pair<ActorParameterType, int LevelDescriptor::*> BASES[] = {
    {ActorParameterType::Restoration, &LevelDescriptor::_regenHp},
    {ActorParameterType::Critical, &LevelDescriptor::_criRate},
    {ActorParameterType::CriDamageRate, &LevelDescriptor::_criDamageRate},
    {ActorParameterType::MaxHp, &LevelDescriptor::_hp},
    {ActorParameterType::Attack, &LevelDescriptor::_physicalAtk},
    {ActorParameterType::AttackMin, &LevelDescriptor::_physicalAtk},
    {ActorParameterType::AttackMax, &LevelDescriptor::_physicalAtk},
    {ActorParameterType::Defense, &LevelDescriptor::_physicalDef},
    {ActorParameterType::Accuracy, &LevelDescriptor::_accuracy},
    {ActorParameterType::Dodge, &LevelDescriptor::_dodge},
};

// The base starts at 0, and the bounds apply from the first change. So Move, which Refresh leaves
// out, reads 0 until an influence comes.
FloatingValue WithinBounds(ActorParameterType type) {
    const ParameterDescriptor* bounds = TableManager::Instance().FindParameter(type);
    return bounds ? FloatingValue(0, bounds->_min, bounds->_max) : FloatingValue(0, -999'999, 999'999);
}

}  // namespace

ActorParameter::ActorParameter(const LevelDescriptor* levelDesc, const LevelDescriptor* advLevelDesc)
    : _levelDesc(levelDesc), _advLevelDesc(advLevelDesc) {
    // Has to come before Refresh, which uses what it finds for each type in BASES without a check.
    for (const auto& [type, name] : EnumMembers<ActorParameterType>()) _valueDict.Add(type, WithinBounds(type));
    Refresh();
}

float ActorParameter::GetValue(ActorParameterType type) const {
    const FloatingValue* value = _valueDict.Find(type);
    return value ? value->Value() : 0;
}
float ActorParameter::GetBaseValue(ActorParameterType type) const {
    const FloatingValue* value = _valueDict.Find(type);
    return value ? value->BaseValue() : 0;
}
float ActorParameter::GetChange(ActorParameterType type) const {
    const FloatingValue* value = _valueDict.Find(type);
    return value ? value->Delta() : 0;
}

void ActorParameter::ChangeLevel(const LevelDescriptor* levelDesc) {
    if (!levelDesc) return;
    _levelDesc = levelDesc;
    Refresh();
}
void ActorParameter::ChangeAdvLevel(const LevelDescriptor* advLevelDesc) {
    if (!advLevelDesc) return;
    _advLevelDesc = advLevelDesc;
    Refresh();
}

void ActorParameter::AddInfluence(const std::shared_ptr<const Influence>& influence) {
    if (!influence) return;
    if (FloatingValue* value = _valueDict.Find(influence->_parameterType)) value->AddBender(influence);
}
void ActorParameter::RemoveInfluence(const std::shared_ptr<const Influence>& influence) {
    if (!influence) return;
    if (FloatingValue* value = _valueDict.Find(influence->_parameterType)) value->RemoveBender(influence);
}

void ActorParameter::Refresh() {
    // Without a level row the bases stay at 0, even if there is an advanced one, until ChangeLevel
    // brings a row.
    if (!_levelDesc) return;
    // A level with 500 hp and an advanced level with 120 give MaxHp a base of 620. Attack,
    // AttackMin and AttackMax start from the same number; only influences and bounds set them
    // apart.
    for (const auto& [type, base] : BASES)
        _valueDict.Find(type)->ResetBaseValue(_levelDesc->*base + (_advLevelDesc ? _advLevelDesc->*base : 0));
}
