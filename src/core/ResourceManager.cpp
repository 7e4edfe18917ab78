/*
 * Looks for an asset among the built-in ones first, then in a table of what the bundles hold.
 * RegisterAssetBundle fills that table with keys and places but loads nothing; the first request
 * for a key loads its asset, which the table then holds until UnloadUnusedAssets.
 */
#include "core/ResourceManager.h"

#include "core/DataError.h"
#include "engine/base/Parse.h"
#include "engine/files/Bundle.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace {

constexpr std::string_view ROOT_FOLDER = "assets/assetbundle/root/";
constexpr std::string_view EXTENSIONS[] = {".prefab", ".mat", ".mp3", ".wav", ".png", ".bytes"};

// Empty for a kind of file that the game doesn't load by path.
std::string KeyOf(std::string_view path) {
    // For example, "assets/assetbundle/root/sound/ui/sell.mp3" becomes "sound/ui/sell". Letters
    // keep their case here, while Load asks in lower case: a key with a capital wouldn't be found
    // by it.
    const auto dot = path.rfind('.');
    const std::string_view extension = dot == path.npos ? "" : path.substr(dot);
    if (std::find(std::begin(EXTENSIONS), std::end(EXTENSIONS), extension) == std::end(EXTENSIONS)) return "";
    path = path.substr(0, dot);
    if (path.starts_with(ROOT_FOLDER)) path.remove_prefix(ROOT_FOLDER.size());
    return std::string(path);
}

}  // namespace

std::shared_ptr<engine::Asset> ResourceManager::Load(std::string_view path) {
    if (path.empty()) return nullptr;
    if (auto builtIn = engine::Resources::Current().Load(path)) return builtIn;
    return Instance().LoadFromAssetBundle(engine::Lowered(path));
}

engine::Object* ResourceManager::Create(std::string_view path, engine::Object* parent) {
    return engine::Scene::Current().Instantiate(Load<engine::Template>(path).get(), parent);
}

void ResourceManager::RegisterAssetBundle(std::shared_ptr<engine::Bundle> bundle) {
    for (const std::string& path : bundle->AssetPaths()) {
        const std::string key = KeyOf(path);
        if (key.empty()) continue;
        // The extension isn't part of the key, so "ui/icon.png" and "ui/icon.mat" clash, even
        // within one bundle.
        const auto [known, added] = _bundleAssets.try_emplace(key, Place{bundle, path, nullptr});
        if (!added)
            throw DataError(key + " is in the bundles " + known->second.bundle->Name() + " and " + bundle->Name());
    }
}

std::shared_ptr<engine::Asset> ResourceManager::LoadFromAssetBundle(const std::string& key) {
    const auto found = _bundleAssets.find(key);
    if (found == _bundleAssets.end()) return nullptr;
    Place& place = found->second;
    // When the bundle gives nothing, this stays empty and the next request tries again.
    if (!place.loaded) place.loaded = place.bundle->Load(place.path);
    return place.loaded;
}

void ResourceManager::UnloadUnusedAssets() {
    // Bundle and path stay in the table, so a later request can load the asset anew.
    for (auto& [key, place] : _bundleAssets) place.loaded = nullptr;  // the bundle still knows what others hold
    engine::Resources::Current().ReleaseUnused();
}
