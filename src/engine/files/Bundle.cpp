/*
 * Reads a tar file held in memory and makes assets of its files on demand. Open walks through all
 * headers once and notes where each file lies, raising an error if the archive is damaged or cut
 * short. Load then decodes a file from the kept bytes and remembers the asset weakly, so it is
 * shared only as long as someone uses it.
 */
#include "engine/files/Bundle.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <stdexcept>

#include "engine/base/Parse.h"
#include "engine/files/Resources.h"

namespace engine {

namespace {

constexpr std::size_t blockSize = 512;  // headers take one block, files are filled up to whole ones

// A header of the tar format: fields at fixed places, filled up with zeros or blanks.
class Header {
public:
    explicit Header(std::string_view block) : _block(block) {}

    bool Empty() const { return _block.find_first_not_of('\0') == _block.npos; }
    // The sum of all bytes, with the sum's own field counted as blanks.
    bool Holds() const {
        unsigned sum = 8 * ' ';
        for (std::size_t i = 0; i < _block.size(); ++i)
            if (i < 148 || i >= 156) sum += static_cast<unsigned char>(_block[i]);
        // A sum that can't be read comes back as the largest size_t, which no sum of a block
        // reaches.
        return Number(148, 8) == sum;
    }
    std::string Name() const {
        // The folder field counts only behind this exact mark, whose closing zero is compared as
        // well.
        const std::string_view folder = _block.substr(257, 6) == std::string_view("ustar\0", 6) ? Text(345, 155) : "";
        return (folder.empty() ? "" : std::string(folder) + "/") + std::string(Text(0, 100));
    }
    std::size_t Size() const { return Number(124, 12); }
    char Kind() const { return _block[156]; }

private:
    std::string_view Text(std::size_t at, std::size_t length) const {
        const std::string_view field = _block.substr(at, length);
        return field.substr(0, field.find('\0'));
    }
    // Octal digits, perhaps between blanks: "00000001750" gives 1000. Anything else gives the
    // largest value, which ReadEntries then rejects as a size beyond the end.
    std::size_t Number(std::size_t at, std::size_t length) const {
        std::string_view digits = Text(at, length);
        digits.remove_prefix(std::min(digits.find_first_not_of(' '), digits.size()));
        std::size_t value = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 8);
        const bool whole = end == digits.data() + digits.size() || *end == ' ';
        return error == std::errc() && whole ? value : std::numeric_limits<std::size_t>::max();
    }
    std::string_view _block;
};

// The "path" among the records "<length> <name>=<value>\n" that go before a file.
std::string PathRecord(std::string_view records) {
    // The leading blank keeps "linkpath=" from matching. "16 path=a/b.png\n" gives "a/b.png".
    const auto at = records.find(" path=");
    if (at == records.npos) return "";
    const std::string_view value = records.substr(at + 6);
    return std::string(value.substr(0, value.find('\n')));
}

}  // namespace

std::shared_ptr<Bundle> Bundle::Open(std::string name, std::string bytes) {
    const auto bundle = std::make_shared<Bundle>();
    bundle->_name = std::move(name);
    bundle->_bytes = std::move(bytes);
    bundle->ReadEntries();
    return bundle;
}

void Bundle::ReadEntries() {
    const std::string_view all = _bytes;
    const auto fail = [&](const char* what) { throw std::runtime_error("bundle " + _name + ": " + what); };
    std::string longName;
    for (std::size_t at = 0;;) {
        // at never passes the end, so the subtraction can't wrap around. Running out of bytes
        // before an empty block is an error, even right after a complete file.
        if (all.size() - at < blockSize) fail("it is cut off");
        const Header header(all.substr(at, blockSize));
        if (header.Empty()) return;
        if (!header.Holds()) fail("it is damaged");
        const std::size_t size = header.Size();
        at += blockSize;
        if (size > all.size() - at) fail("it is cut off");

        const std::string_view content = all.substr(at, size);
        // A long name comes as the content of an entry of its own and holds for the entry after
        // it; it is cleared once that has been handled.
        if (header.Kind() == 'L') longName = content.substr(0, content.find('\0'));
        if (header.Kind() == 'x') longName = PathRecord(content);
        if (header.Kind() == '0' || header.Kind() == '\0') {
            std::string path = Lowered(longName.empty() ? header.Name() : longName);
            if (path.starts_with("./")) path.erase(0, 2);
            if (!Resources::StaysInside(path)) fail("one of its names leads outside");
            // When a path occurs twice, the later file wins, but the path is listed once.
            if (_entries.insert_or_assign(path, Entry{at, size, {}}).second) _paths.push_back(path);
        }
        if (header.Kind() != 'L' && header.Kind() != 'x') longName.clear();
        // Content is filled up to whole blocks: 700 bytes take 1024. The sum can't overflow, as
        // size was checked against what is left.
        at += std::min(all.size() - at, (size + blockSize - 1) / blockSize * blockSize);
    }
}

std::shared_ptr<Asset> Bundle::Load(const std::string& path) {
    const auto known = _entries.find(path);
    if (known == _entries.end()) return nullptr;
    Entry& entry = known->second;
    // While anyone still holds the asset they all share it; after that it is decoded anew.
    if (auto loaded = entry.loaded.lock()) return loaded;
    const auto asset = Resources::Read(std::filesystem::path(path).extension().string(),
                                       std::string_view(_bytes).substr(entry.offset, entry.size), path);
    entry.loaded = asset;
    return asset;
}

}  // namespace engine
