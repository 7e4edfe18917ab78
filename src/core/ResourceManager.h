#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/Singleton.h"
#include "engine/files/Asset.h"

namespace engine {
class Bundle;
class Object;
}  // namespace engine

// Finds every template, sound, picture and table by its path ("Sound/UI/Sell"), whether it is built into the game or
// came in a bundle that was downloaded.
class ResourceManager final : public Singleton<ResourceManager> {
public:
    // None when there is no such asset, or, with a kind, when it is of another kind.
    static std::shared_ptr<engine::Asset> Load(std::string_view path);
    template <class T>
    static std::shared_ptr<T> Load(std::string_view path) {
        return std::dynamic_pointer_cast<T>(Load(path));
    }
    // A new object from the template of that path, below the parent. None when there is no such template.
    static engine::Object* Create(std::string_view path, engine::Object* parent = nullptr);

    // Raises a DataError when an asset has the same key as one that is registered already.
    void RegisterAssetBundle(std::shared_ptr<engine::Bundle> bundle);
    // By the key: the lower-case path below the bundle's root folder, without extension.
    std::shared_ptr<engine::Asset> LoadFromAssetBundle(const std::string& key);
    // Assets stay loaded until this is called at a change of scene; those that somebody holds stay longer.
    void UnloadUnusedAssets();

private:
    struct Place {
        std::shared_ptr<engine::Bundle> bundle;
        std::string path;
        std::shared_ptr<engine::Asset> loaded;
    };
    std::unordered_map<std::string, Place> _bundleAssets;  // by key
};
