#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Asset.h"

namespace engine {

// Assets that came after the installation, in one tar file. Its assets are known by their full lower-case paths with
// extension: "assets/assetbundle/root/sound/ui/sell.wav".
class Bundle {
public:
    // Raises std::runtime_error for what is no such file.
    static std::shared_ptr<Bundle> Open(std::string name, std::string bytes);

    const std::string& Name() const { return _name; }
    const std::vector<std::string>& AssetPaths() const { return _paths; }
    std::shared_ptr<Asset> Load(const std::string& path);  // none when it holds no such asset

private:
    void ReadEntries();

    struct Entry {
        std::size_t offset, size;
        std::weak_ptr<Asset> loaded;
    };
    std::string _name, _bytes;
    std::vector<std::string> _paths;
    std::map<std::string, Entry> _entries;
};

}  // namespace engine
