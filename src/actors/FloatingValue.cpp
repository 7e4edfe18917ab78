/*
 * Works a number out anew from its base at each change instead of undoing single modifiers, so no
 * rounding errors pile up as they come and go.
 */
#include "actors/FloatingValue.h"

namespace {

float Bend(float value, const FloatingValueBender& bender) {
    switch (bender._bendingType) {
        case CalculateType::TOVALUE:
            return bender._bendingValue;
        case CalculateType::ADD:
            return value + bender._bendingValue;
        case CalculateType::MINUS:
            return value - bender._bendingValue;
        case CalculateType::MULTIPLY_TYPE_MUL:
            return value * bender._bendingValue;
        case CalculateType::MULTIPLY_TYPE_ADD:
            return value + value * (bender._bendingValue - 1);
    }
    return value;
}

}  // namespace

void FloatingValue::AddBender(Bender bender) {
    // Compares pointers, not numbers.
    if (std::find(_benderList.begin(), _benderList.end(), bender) != _benderList.end()) return;
    _benderList.push_back(std::move(bender));
    Update();
}

void FloatingValue::RemoveBender(const Bender& bender) {
    if (std::erase(_benderList, bender)) Update();
}

void FloatingValue::ResetBaseValue(float baseValue) {
    _base = baseValue;
    Update();
}

void FloatingValue::Update() {
    using enum CalculateType;
    // The order is by type, not by arrival: base 100 with ADD 20, MINUS 10 and a factor of 1.5
    // gives 165. TOVALUE comes first, so the others still act on what it sets; of several, the one
    // added last counts.
    _value = _base;
    for (const CalculateType type : {TOVALUE, ADD, MINUS, MULTIPLY_TYPE_MUL, MULTIPLY_TYPE_ADD})
        for (const Bender& bender : _benderList)
            if (bender->_bendingType == type) _value = Bend(_value, *bender);
    _value = std::min(_value > _min ? _value : _min, _max);  // what is no number any more becomes the least
}
