// A record names its packed fields once, for both directions, so a round trip can't notice that they have moved. Tables
// that are out in the world can. These bytes stay as they are; each field has a value of its own.
#include "engine/files/Resources.h"
#include "packer/PackedTables.h"
#include "packer/Sources.h"
#include "support/FreshWorld.h"

namespace layouts_test {

std::string Hex(std::string_view bytes) {
    std::string text;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(bytes[i]));
        text += digits;
        text += i % 32 == 31 || i + 1 == bytes.size() ? '\n' : ' ';
    }
    return text;
}

TEST_F(FreshWorld, TheLargerRecordsArePackedAsTheyAlwaysWere) {
    const std::filesystem::path folder = PROJECT_ROOT "/tests/packer/layouts";
    packer::Mistakes mistakes;
    const packer::Sources sources(folder, mistakes);
    std::string packed;
    for (const auto& [name, table] : sources.Tables()) {
        if (!table.first_child()) continue;
        packer::Reading reading(sources, table, mistakes);
        reading.Run([&, name = name] {
            packed += name + "\n" + Hex(packer::FindPacked(name)->pack(reading));
            return true;
        });
    }
    EXPECT_EQ(mistakes.Text(), "");
    EXPECT_EQ(packed, engine::ReadFile(folder / "bytes.txt"))
        << "games that are out in the world read these fields: a new one has no place here (docs/architecture.md)";
}

}  // namespace layouts_test
