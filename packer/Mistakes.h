#pragma once

#include <compare>
#include <set>
#include <string>

namespace packer {

// Where something stands in the author's files.
struct Place {
    std::string file;
    int line = 0;
    auto operator<=>(const Place&) const = default;
};

// Everything that is wrong with a set of sources, by file and line. What one line causes again and again is told once.
class Mistakes {
public:
    void Add(const Place& place, const std::string& what) { _all.emplace(place, what); }
    bool None() const { return _all.empty(); }
    int Count() const { return static_cast<int>(_all.size()); }
    std::string Text() const {
        std::string text;
        for (const auto& [place, what] : _all) {
            text += place.file + ":" + std::to_string(place.line) + ": " + what + "\n";
        }
        return text;
    }

private:
    std::set<std::pair<Place, std::string>> _all;
};

}  // namespace packer
