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

struct Kind {
    std::string_view extension;
    std::shared_ptr<Asset> (*read)(std::string_view bytes, const std::string& path);
    std::shared_ptr<Asset> (*standIn)(const std::string& path);  // shown or heard in place of a broken one; may be none
};

std::shared_ptr<Asset> ReadText(std::string_view bytes, const std::string&) {
    auto text = std::make_shared<TextAsset>();
    text->bytes = bytes;
    return text;
}

template <class T>
std::shared_ptr<Asset> Parsed(std::string_view bytes, const std::string& path) {
    return T::Parse(bytes, path);
}
template <class T>
std::shared_ptr<Asset> StandIn(const std::string& path) {
    return T::StandIn(path);
}

// The order decides when a path has several files.
constexpr Kind kinds[] = {
    {".xml", Parsed<Template>, StandIn<Template>},
    {".prefab", Parsed<Template>, StandIn<Template>},  // what downloaded bundles call a template
    {".clips", Parsed<ClipSet>, nullptr},
    {".mat", Parsed<Material>, StandIn<Material>},
    {".svg", Parsed<Texture>, StandIn<Texture>},
    {".png", Parsed<Texture>, StandIn<Texture>},
    {".tune", Parsed<AudioClip>, nullptr},
    {".wav", Parsed<AudioClip>, nullptr},
    {".ogg", Parsed<AudioClip>, nullptr},
    {".mp3", Parsed<AudioClip>, nullptr},
    {".bytes", ReadText, nullptr},
    {".csv", ReadText, nullptr},
    {".txt", ReadText, nullptr},
};

// Paths come from tables, clips and typed commands: they may only lead downwards.
bool StaysInside(std::string_view path) {
    if (path.empty() || path.starts_with('/') || path.find('\\') != path.npos || path.find('\0') != path.npos) return false;
    for (std::string_view rest = path; !rest.empty();) {
        const std::string_view part = rest.substr(0, rest.find('/'));
        if (part == "..") return false;
        rest.remove_prefix(std::min(rest.size(), part.size() + 1));
    }
    return true;
}

}  // namespace

Resources& Resources::Current() { return Runtime::Current().Single<Resources>(); }

Resources::Resources() : _root(Runtime::Current().Settings().content) {}

std::shared_ptr<Asset> Resources::Load(std::string_view path) {
    if (!StaysInside(path)) return nullptr;
    const std::string key(path);
    if (const auto known = _loaded.find(key); known != _loaded.end()) return known->second;
    for (const Kind& kind : kinds) {
        const std::filesystem::path file = _root / (key + std::string(kind.extension));
        if (!std::filesystem::is_regular_file(file)) continue;
        _loaded[key] = nullptr;  // a template that includes itself finds nothing
        std::shared_ptr<Asset> asset;
        try {
            asset = Read(kind.extension, ReadFile(file), key);
        } catch (const std::exception& e) {
            log::Error(file.string() + ": " + e.what());
            if (kind.standIn) asset = kind.standIn(key);
            if (asset) asset->path = key;
        }
        return _loaded[key] = asset;
    }
    return nullptr;
}

void Resources::ReleaseUnused() {
    // What goes may have held others: go on until nothing changes.
    while (std::erase_if(_loaded, [](const auto& entry) { return entry.second.use_count() <= 1; }) > 0) {
    }
}

std::filesystem::path Resources::FileOf(std::string_view path) const {
    const std::filesystem::path file = StaysInside(path) ? _root / path : std::filesystem::path();
    return std::filesystem::exists(file) ? file : std::filesystem::path();
}

std::shared_ptr<Asset> Resources::Read(std::string_view extension, std::string_view bytes, const std::string& path) {
    for (const Kind& kind : kinds) {
        if (kind.extension != extension) continue;
        auto asset = kind.read(bytes, path);
        if (asset) asset->path = path;
        return asset;
    }
    return nullptr;
}

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error("can't read " + file.string());
    return std::string(std::istreambuf_iterator<char>(in), {});
}

bool WriteFile(const std::filesystem::path& file, std::string_view bytes) {
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    std::filesystem::path beside = file;
    beside += ".new";
    std::ofstream out(beside, std::ios::binary | std::ios::trunc);
    out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out) {
        std::filesystem::remove(beside, error);
        return false;
    }
    std::filesystem::rename(beside, file, error);
    return !error;
}

}  // namespace engine
