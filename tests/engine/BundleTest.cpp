/*
 * Packs files with the system's tar and checks that Bundle reads them back, then alters the
 * archive byte by byte and expects it to be refused. Packed makes the archive, TextOf opens it and
 * reads one asset. The positions used for the damage are those of a tar header: the name at 0, the
 * size at 124 and the checksum at 148, in a block of 512 bytes.
 */
#include "engine/files/Bundle.h"

#include <cstdlib>
#include <fstream>

#include "engine/files/Resources.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"

namespace bundle_test {

using engine::Bundle;
using engine::TextAsset;

class Bundles : public FreshWorld {
protected:
    // What the system's own tool makes of one text file of that name.
    std::string Packed(const std::string& name, const std::string& options = "") {
        const auto file = folder.path / "files" / name, archive = folder.path / "a.tar";
        std::filesystem::create_directories(file.parent_path());
        // The stream is a temporary that closes at the end of this statement, so the text is on
        // disk before tar runs. Earlier files stay in the folder, so a second name in the same
        // test would be packed along with the first.
        std::ofstream(file) << "hello";
        const std::string command =
            "tar " + options + " -cf '" + archive.string() + "' -C '" + (folder.path / "files").string() + "' .";
        EXPECT_EQ(std::system(command.c_str()), 0);
        return engine::ReadFile(archive);
    }
    std::string TextOf(const std::string& bytes, const std::string& path) {
        // Opening a damaged archive throws, whereas a path that isn't in a good one gives "none".
        const auto text = std::dynamic_pointer_cast<TextAsset>(Bundle::Open("test", bytes)->Load(path));
        return text ? text->bytes : "none";
    }
    Folder folder;
};

TEST_F(Bundles, HoldWhatWasPacked) {
    // The path has 167 characters, more than the 100 that the name field of a header holds. Each
    // of the three formats has its own way of storing the rest.
    const std::string name = "Assets/" + std::string(90, 'n') + "/" + std::string(60, 'm') + "/Note.txt";
    std::string lower = name;
    lower[0] = 'a';
    // Eight from the end is the N of "Note.txt". Together with the first letter this gives the
    // lower-case path under which the bundle lists the file.
    lower[lower.size() - 8] = 'n';
    for (const char* format : {"--format=gnu", "--format=ustar", "--format=posix"}) {
        const std::string bytes = Packed(name, format);
        EXPECT_EQ(Bundle::Open("test", bytes)->AssetPaths(), std::vector{lower}) << format;
        EXPECT_EQ(TextOf(bytes, lower), "hello") << format;
    }
    EXPECT_EQ(TextOf(Packed(name), "assets/other.txt"), "none");
}

TEST_F(Bundles, DamagedOnesAreRefused) {
    const std::string good = Packed("note.txt");
    const auto changed = [&](std::size_t at, const std::string& text) {  // in the file's header, with the sum put right
        // Tar was told to pack ".", so names begin with "./", and the name is the very first
        // field: where it is found, the header starts.
        const std::size_t header = good.find("./note.txt");
        std::string bytes = good;
        bytes.replace(header + at, text.size(), text);
        // The checksum counts its own eight bytes, 148 to 155, as spaces. They are added up front,
        // and the loop adds 0 for them.
        unsigned sum = 8 * ' ';
        for (int i = 0; i < 512; ++i) sum += i < 148 || i >= 156 ? static_cast<unsigned char>(bytes[header + i]) : 0;
        char digits[8];
        std::snprintf(digits, sizeof digits, "%06o", sum);
        // Seven characters take the six octal digits and the zero that snprintf puts behind them;
        // with the space the field's eight bytes are full.
        return bytes.replace(header + 148, 8, std::string(digits, 7) + " ");
    };
    // Shows that the mended checksum is accepted. Without this, the refusals below might come from
    // a bad sum and not from the field that was changed.
    EXPECT_EQ(TextOf(changed(2, "Gone"), "gone.txt"), "hello");
    std::string flipped = good;
    // Flips one bit of the name and leaves the sum as it was, so the checksum alone can give it
    // away.
    flipped[good.find("./note.txt") + 3] ^= 1;
    const struct {
        const char* what;
        std::string bytes;
    } cases[] = {{"nothing", ""},
                 {"no such file", std::string(2000, 'x')},
                 {"cut in the middle", good.substr(0, 1100)},
                 {"cut between two files", good.substr(0, 1024)},
                 {"a wrong sum", flipped},
                 {"a size beyond the end", changed(124, "77777777777")},
                 {"a size in another form", changed(124, "\xff\xff\xff\xff\xff\xff\xff\xff\xff\xff\xff\xff")},
                 {"a name that leads outside", changed(0, "../../a.txt")},
                 {"an absolute name", changed(0, "/bin/sh")}};
    // Open itself has to throw, before any asset is asked for.
    for (const auto& test : cases) EXPECT_THROW(Bundle::Open("test", test.bytes), std::runtime_error) << test.what;
}

}  // namespace bundle_test
