#include "engine/files/Resources.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/draw/Material.h"
#include "engine/draw/Texture.h"
#include "engine/scene/ClipSet.h"
#include "engine/scene/Template.h"
#include "engine/sound/AudioClip.h"

namespace engine {

namespace {

struct FileKind {
    std::string_view extension;
    std::shared_ptr<Asset> (*read)(std::string_view bytes, const std::string& path);
    std::shared_ptr<Asset> (*standIn)(const std::string& path);  // shown or heard in place of a broken one; may be none
};

std::shared_ptr<Asset> ReadText(std::string_view bytes, const std::string&) {
    auto text = std::make_shared<TextAsset>();
    text->bytes = bytes;
    return text;
}

// Gives each T::Parse the one signature that the function pointers of the table need.
template <class T>
std::shared_ptr<Asset> Parsed(std::string_view bytes, const std::string& path) {
    return T::Parse(bytes, path);
}
template <class T>
std::shared_ptr<Asset> StandIn(const std::string& path) {
    return T::StandIn(path);
}

std::shared_ptr<Asset> ReadTune(std::string_view bytes, const std::string&) {
    const std::filesystem::path instruments = Resources::Current().FileOf("Instruments.tune");
    return AudioClip::ParseTune(bytes, instruments.empty() ? "" : ReadFile(instruments));
}

// The order decides when a path has several files.
constexpr FileKind kinds[] = {
    {".xml", Parsed<Template>, StandIn<Template>},
    {".prefab", Parsed<Template>, StandIn<Template>},  // what downloaded bundles call a template
    {".clips", Parsed<ClipSet>, nullptr},
    {".mat", Parsed<Material>, StandIn<Material>},
    {".svg", Parsed<Texture>, StandIn<Texture>},
    {".png", Parsed<Texture>, StandIn<Texture>},
    {".tune", ReadTune, nullptr},
    {".wav", Parsed<AudioClip>, nullptr},
    {".ogg", Parsed<AudioClip>, nullptr},
    {".mp3", Parsed<AudioClip>, nullptr},
    {".bytes", ReadText, nullptr},
    {".csv", ReadText, nullptr},
    {".txt", ReadText, nullptr},
};

}  // namespace

Resources& Resources::Current() { return Runtime::Current().Single<Resources>(); }

Resources::Resources() : _root(Runtime::Current().Settings().content) {}

std::shared_ptr<Asset> Resources::Load(std::string_view path) {
    if (!StaysInside(path)) return nullptr;
    const std::string key(path);
    if (const auto known = _loaded.find(key); known != _loaded.end()) return known->second;
    _loaded[key] = nullptr;  // a template that includes itself finds nothing; what is missing is not sought again
    for (const FileKind& kind : kinds) {
        const std::filesystem::path file = FileOf(key + std::string(kind.extension));
        if (file.empty()) continue;
        std::string bytes;
        // A file that is there but can't be read ends the search: no later extension is tried, and
        // the null set above stays.
        if (!log::Guarded(key, [&] { bytes = ReadFile(file); })) break;
        const auto asset = Read(kind.extension, bytes, key);
        // Reading may have loaded others into the same map, so the entry is looked up afresh.
        return _loaded[key] = asset;
    }
    return nullptr;
}

// A count of 1 is the map's own pointer; 0 is a path that gave nothing, which is sought again from
// now on. If A alone holds B, the count of B falls to 1 as A goes, and the next pass at the latest
// takes it. Assets that hold each other stay.
void Resources::ReleaseUnused() {
    // What goes may have held others: go on until nothing changes.
    while (std::erase_if(_loaded, [](const auto& entry) { return entry.second.use_count() <= 1; }) > 0) {
    }
}

std::filesystem::path Resources::FileOf(std::string_view path) const {
    if (!StaysInside(path)) return {};
    const std::filesystem::path file = _root / path;
    std::error_code impossible;  // a typed name may be too long for a file
    return std::filesystem::is_regular_file(file, impossible) ? file : std::filesystem::path();
}

std::vector<std::string> Resources::NamesIn(std::string_view folder) const {
    std::vector<std::string> names;
    std::error_code missing;
    if (!StaysInside(folder)) return names;
    for (const auto& file : std::filesystem::directory_iterator(_root / folder, missing))
        names.push_back(file.path().stem());
    return names;
}

// A leading slash would make the path replace _root when the two are joined, and a zero byte would
// cut it short for the system.
bool Resources::StaysInside(std::string_view path) {
    if (path.empty() || path.starts_with('/') || path.find('\\') != path.npos || path.find('\0') != path.npos)
        return false;
    // Looks at one part at a time: of a/../b it sees a, then .. and refuses, while a..b is one
    // part and passes. No slash follows the last part, hence the min.
    for (std::string_view rest = path; !rest.empty();) {
        const std::string_view part = rest.substr(0, rest.find('/'));
        if (part == "..") return false;
        rest.remove_prefix(std::min(rest.size(), part.size() + 1));
    }
    return true;
}

std::shared_ptr<Asset> Resources::Read(std::string_view extension, std::string_view bytes, const std::string& path) {
    for (const FileKind& kind : kinds) {
        if (kind.extension != extension) continue;
        std::shared_ptr<Asset> asset;
        const bool whole = log::Guarded(path + std::string(extension), [&] { asset = kind.read(bytes, path); });
        if (!whole && kind.standIn) asset = kind.standIn(path);
        if (asset) asset->path = path;
        return asset;
    }
    return nullptr;
}

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    // For a missing file file_size raises, and its error is a std::runtime_error too. An empty
    // file gives an empty string.
    std::string bytes(std::filesystem::file_size(file), '\0');
    if (!in.read(bytes.data(), static_cast<std::streamsize>(bytes.size()))) {
        throw std::runtime_error("can't read " + file.string());
    }
    return bytes;
}

bool WriteFile(const std::filesystem::path& file, std::string_view bytes, FileAccess access) {
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    std::filesystem::path beside = file;
    beside += ".new";
    std::ofstream out(beside, std::ios::binary | std::ios::trunc);
    // Comes before the first byte is written, so that the contents never stand there with wider
    // rights.
    if (access == FileAccess::OwnerOnly) {
        using enum std::filesystem::perms;
        std::filesystem::permissions(beside, owner_read | owner_write, error);
    }
    out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    // Closing writes out what is still buffered and may fail, so out is asked only afterwards. The
    // new file lies in the same folder as the old one, which lets a rename put it in place.
    out.close();
    if (out && !error) std::filesystem::rename(beside, file, error);
    if (!out || error) {
        std::error_code ignored;
        std::filesystem::remove(beside, ignored);
        return false;
    }
    return true;
}

}  // namespace engine
