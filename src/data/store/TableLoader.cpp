/*
 * Spreads loading over many calls of Work, with _step counting through the names twice. With 3
 * names, steps 0 to 2 read assets and steps 3 to 5 load tables from them. All assets are released
 * once the loop ends, by success or failure.
 */
#include "data/store/TableLoader.h"

#include <chrono>

#include "core/ResourceManager.h"

bool TableLoader::Work() {
    using namespace std::chrono;
    const auto begin = steady_clock::now();
    while (!Finished() && !_failed) {
        const bool worked = _step < _names.size() ? Read(_names[_step]) : Load(_step - _names.size());
        // _step stays at the damaged table, so Finished() remains false and tells failure from
        // success.
        if (_failed) break;
        ++_step;
        if (worked && duration<float>(steady_clock::now() - begin).count() > _slice) return true;
    }
    _assets.clear();
    ResourceManager::Instance().UnloadUnusedAssets();
    return false;
}

// A table that isn't there stays as it is in a new store.
bool TableLoader::Read(std::string_view name) {
    const auto asset = ResourceManager::Load(std::string(TableManager::TABLE_PATH) + std::string(name));
    _assets.push_back(std::dynamic_pointer_cast<engine::TextAsset>(asset));
    _done += asset != nullptr;
    return _assets.back() != nullptr;
}

bool TableLoader::Load(std::size_t table) {
    // Taking the asset out of the list lets go of it as soon as its table is loaded.
    const auto asset = std::exchange(_assets[table], nullptr);
    if (!asset) return false;
    _failed = !TableManager::Instance().LoadTable(_names[table], *asset);
    _done += !_failed;
    return true;
}
