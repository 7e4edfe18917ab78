#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "data/store/TableManager.h"

// Brings all tables into the store, a little in each frame, so that the loading screen keeps moving:
//
//   TableLoader loader;
//   while (loader.Work()) {
//       bar.SetValue(loader.Progress());
//       co_await NextFrame();
//   }
//   if (loader.Finished()) ...
//
// It ends early at a damaged table. Whoever is set as the store's `failed` has been told then.
class TableLoader {
public:
    explicit TableLoader(float slice = 0.1f) : _slice(slice) {}

    // Works for a slice of so many real seconds, or as long as one table takes. False when there is nothing more to do.
    bool Work();
    float Progress() const { return _done / (2.f * _names.size()); }
    bool Finished() const { return _step == 2 * _names.size(); }

private:
    // First all assets are read, then all tables loaded. Both tell whether there was something to do.
    bool Read(std::string_view name);
    bool Load(std::size_t table);

    float _slice;
    const std::vector<std::string_view> _names = TableManager::TableNames();
    std::vector<std::shared_ptr<engine::TextAsset>> _assets;  // by table; none where there is no such table
    std::size_t _step = 0;
    int _done = 0;
    bool _failed = false;
};
