#pragma once

#include <memory>
#include <vector>

#include "data/battle/Influence.h"

// A number of an actor, like its defense: what it is by itself, and what equipment, passives and abnormalities make of
// it. Who adds a modifier takes the same object away again; two of equal numbers are still two.
class FloatingValue {
public:
    using Bender = std::shared_ptr<const FloatingValueBender>;

    // The bounds hold from the first change on.
    FloatingValue(float baseValue, float minValue, float maxValue)
        : _base(baseValue), _value(baseValue), _min(minValue), _max(maxValue) {}

    float Value() const { return _value; }
    float BaseValue() const { return _base; }
    float Delta() const { return _value - _base; }

    void AddBender(Bender bender);
    void RemoveBender(const Bender& bender);
    void ResetBaseValue(float baseValue);

private:
    void Update();

    float _base, _value, _min, _max;
    std::vector<Bender> _benderList;
};
