#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/files/Asset.h"

namespace engine {

// The assets built into the game: the files of the content folder, by path without extension ("Prefab/UI/AlertPopup").
// A path may name a file and a folder at once. Nothing outside the content folder is ever reached.
class Resources {
public:
    static Resources& Current();
    Resources();

    // None when there is no such asset. One that is there but broken is logged, and a stand-in takes its place.
    std::shared_ptr<Asset> Load(std::string_view path);
    template <class T>
    std::shared_ptr<T> Load(std::string_view path) {
        return std::dynamic_pointer_cast<T>(Load(path));
    }
    // Forgets what nothing else holds any more.
    void ReleaseUnused();

    // The file behind a path with its extension, for what is no asset of its own ("Styles.xml"); empty when there is
    // none.
    std::filesystem::path FileOf(std::string_view path) const;
    // The assets of a folder, without their extensions, in no order.
    std::vector<std::string> NamesIn(std::string_view folder) const;

    // Makes an asset of a file's bytes, by the file's extension; what is wrong with them is logged, and a stand-in
    // made. None for a broken sound or text, and for an extension that says nothing. Bundles use it too.
    static std::shared_ptr<Asset> Read(std::string_view extension, std::string_view bytes, const std::string& path);
    // Whether a path leads only downwards. Paths come from tables, clips, downloads and typed commands.
    static bool StaysInside(std::string_view path);

private:
    std::filesystem::path _root;
    std::unordered_map<std::string, std::shared_ptr<Asset>> _loaded;
};

// The whole file; raises std::runtime_error when it can't be read.
std::string ReadFile(const std::filesystem::path& file);
// Writes beside the file and then takes its place, so that a failure leaves the old one whole. False when it failed.
enum class FileAccess { Everyone, OwnerOnly };
bool WriteFile(const std::filesystem::path& file, std::string_view bytes, FileAccess access = FileAccess::Everyone);

}  // namespace engine
