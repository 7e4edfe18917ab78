#pragma once

#include "actors/FloatingValue.h"
#include "data/battle/Influence.h"

class LevelDescriptor;

// The numbers of an actor: by its level row, and for heroes the row of their advanced level on top of it, changed by
// the influences that are in force and kept within the bounds of the table of parameters.
class ActorParameter {
public:
    explicit ActorParameter(const LevelDescriptor* levelDesc, const LevelDescriptor* advLevelDesc = nullptr);

    float GetValue(ActorParameterType type) const;
    float GetBaseValue(ActorParameterType type) const;
    float GetChange(ActorParameterType type) const;  // what influences and bounds make of the base

    // None changes nothing.
    void ChangeLevel(const LevelDescriptor* levelDesc);
    void ChangeAdvLevel(const LevelDescriptor* advLevelDesc);

    // The same object counts once. Whoever adds it removes it.
    void AddInfluence(const std::shared_ptr<const Influence>& influence);
    void RemoveInfluence(const std::shared_ptr<const Influence>& influence);

private:
    void Refresh();

    OrderedMap<ActorParameterType, FloatingValue> _valueDict;
    const LevelDescriptor* _levelDesc;
    const LevelDescriptor* _advLevelDesc;
};
