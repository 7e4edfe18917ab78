#pragma once

#include <algorithm>
#include <optional>
#include <string>

// Which page of a list is open on a screen that has a fixed number of cells.
//
//     Pages _pages{20};
//     _pages.SetEntries(list.size());
//     if (const auto entry = _pages.Entry(cell)) Show(list[*entry]);
//     if (_pages.Forward()) Sync();
class Pages {
public:
    explicit Pages(int perPage) : _perPage(perPage) {}

    // The length of the list. The open page stays if it is still there, else the last one opens.
    void SetEntries(std::size_t entries) {
        _entries = static_cast<int>(entries);
        TurnTo(_index);
    }

    int PerPage() const { return _perPage; }
    int Index() const { return _index; }                                // of the open page, from 0
    int Count() const { return (_entries + _perPage - 1) / _perPage; }  // an empty list has none
    std::string Label() const { return std::to_string(_index + 1) + "/" + std::to_string(Count()); }

    // Places in the list: of the open page's first entry, and of the one in a cell. None for cells past the end.
    int First() const { return _index * _perPage; }
    std::optional<int> Entry(int cell) const {
        return First() + cell < _entries ? std::optional(First() + cell) : std::nullopt;
    }

    // They stop at both ends, and answer whether another page is open now.
    bool Forward() { return TurnTo(_index + 1); }
    bool Backward() { return TurnTo(_index - 1); }
    bool TurnTo(int index) {
        const int before = _index;
        _index = std::max(0, std::min(index, Count() - 1));
        return _index != before;
    }

private:
    int _perPage;
    int _entries = 0, _index = 0;
};
