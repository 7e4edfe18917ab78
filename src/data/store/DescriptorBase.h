#pragma once

#include "core/BinaryHelper.h"

// A table that needs more room than there is. Its text is for the player.
class TableTooLarge : public DataError {
    using DataError::DataError;
};

// A record of a table. Its class names its packed fields once, in their order; the packer saves them, the game loads
// them.
class DescriptorBase {
public:
    virtual ~DescriptorBase() = default;

    // What can't be written or read raises a DataError that names the class and the number of the field.
    virtual void Save(BinaryWriter& writer);
    virtual void Load(BinaryReader& reader);

    // The bytes of a table that is enciphered and compressed. They stand in one buffer that serves all tables: read
    // them before anything else is decoded. What can't be decoded raises a DataError.
    static std::string_view Decode(std::string_view name, std::string_view bytes);
    // A copy of the bytes of a table that is only compressed.
    static std::string Uncompress(std::string_view name, std::string_view bytes);

protected:
    virtual void Fields(BinaryHelper&) {}

private:
    void Run(BinaryHelper packed);
};
