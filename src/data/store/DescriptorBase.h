#pragma once

#include "core/BinaryHelper.h"

// A record of a table. Its class names its packed fields once, in their order; the packer saves them, the game loads
// them.
class DescriptorBase {
public:
    virtual ~DescriptorBase() = default;

    // What can't be written or read raises a DataError that names the class and the number of the field.
    virtual void Save(BinaryWriter& writer);
    virtual void Load(BinaryReader& reader);

protected:
    virtual void Fields(BinaryHelper&) {}

private:
    void Run(BinaryHelper packed);
};
