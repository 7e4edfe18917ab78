#pragma once

#include "data/store/DescriptorBase.h"

// One of several things to draw from, by its weight.
class IdProbInfo final : public DescriptorBase {
public:
    IdProbInfo() = default;
    IdProbInfo(int id, float prob) : _id(id), _prob(prob) {}

    int _id = 0;
    float _prob = 0;

protected:
    void Fields(BinaryHelper& packed) override { packed.Serialize(_id, _prob); }
};
