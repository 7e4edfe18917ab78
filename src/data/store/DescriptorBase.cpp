#include "data/store/DescriptorBase.h"

#include <cxxabi.h>

#include <typeinfo>

void DescriptorBase::Save(BinaryWriter& writer) { Run(BinaryHelper(writer)); }
void DescriptorBase::Load(BinaryReader& reader) { Run(BinaryHelper(reader)); }

void DescriptorBase::Run(BinaryHelper packed) {
    try {
        Fields(packed);
    } catch (const DataError& error) {
        const std::unique_ptr<char, decltype(&std::free)> name(
            abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, nullptr), &std::free);
        throw DataError(std::string(name ? name.get() : "record") + ", field " + std::to_string(packed.FieldNumber()) +
                        ": " + error.what());
    }
}
