/*
 * Turns the bytes of a table into readable data and runs records through their field lists. Decode
 * deciphers into one shared string and expands that into one shared buffer; Uncompress skips the
 * deciphering. Save and Load then meet in Run, which calls the class's own Fields with a helper
 * that either writes or reads.
 */
#include "data/store/DescriptorBase.h"

#include <cxxabi.h>

#include <span>
#include <typeinfo>

#include "core/AESCryptor.h"
#include "core/BlockDecoder.h"
#include "engine/Runtime.h"
#include "engine/files/Settings.h"

namespace {

// What all tables of a run are decoded with and into. A game loads them in a row: the room is made once.
struct Decoder {
    static Decoder& Current() { return engine::Runtime::Current().Single<Decoder>(); }

    // Returns a view into the shared buffer, which the next call overwrites. The verb and the name
    // serve only the error text.
    std::string_view Expand(std::string_view verb, std::string_view name, std::string_view block) {
        const std::int64_t size = BlockDecoder::Decode(block, {buffer.get(), capacity});
        if (size < 0) throw DataError("its compressed block is damaged");
        // A table of exactly 6291456 bytes still fits; one byte more is refused. The cast avoids
        // comparing signed with unsigned.
        if (size > static_cast<std::int64_t>(capacity)) {
            throw TableTooLarge(std::string(verb) + " BUFFER_SIZE_OVERFLOW name=" + std::string(name) +
                                ", size=" + std::to_string(size));
        }
        return {buffer.get(), static_cast<std::size_t>(size)};
    }

    static constexpr std::size_t capacity = 6 * 1024 * 1024;
    // Plain new leaves the bytes unset, whereas make_unique would first fill all 6 MiB with zeros.
    std::unique_ptr<char[]> buffer{new char[capacity]};
    std::string block;  // deciphered, still compressed
};

}  // namespace

void DescriptorBase::Save(BinaryWriter& writer) { Run(BinaryHelper(writer)); }
void DescriptorBase::Load(BinaryReader& reader) { Run(BinaryHelper(reader)); }

std::string_view DescriptorBase::Decode(std::string_view name, std::string_view bytes) {
    const engine::Settings& settings = engine::Settings::Current();
    const AESCryptor cryptor(settings.Text("table_cipher_key"), settings.Text("table_cipher_iv"));
    Decoder& decoder = Decoder::Current();
    cryptor.DecodeBuffer(bytes, decoder.block);
    return decoder.Expand("decode", name, decoder.block);
}

// The copy outlives later decoding, but making it overwrites the buffer, so a view from an earlier
// Decode is no longer valid.
std::string DescriptorBase::Uncompress(std::string_view name, std::string_view bytes) {
    return std::string(Decoder::Current().Expand("uncompress", name, bytes));
}

void DescriptorBase::Run(BinaryHelper packed) {
    try {
        // Fields takes the helper by reference, so after a throw its field number still tells how
        // far the record got.
        Fields(packed);
    } catch (const DataError& error) {
        // The demangled name comes from malloc and has to go back through free. If demangling
        // fails the pointer is null, and the message says "record" instead.
        const std::unique_ptr<char, decltype(&std::free)> name(
            abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, nullptr), &std::free);
        throw DataError(std::string(name ? name.get() : "record") + ", field " + std::to_string(packed.FieldNumber()) +
                        ": " + error.what());
    }
}
