#pragma once

#include <compare>
#include <map>
#include <string>
#include <utility>

namespace packer {

// Where something stands in the author's files; nowhere, for what is missing in all of them.
struct Place {
    std::string file;
    int line = 0;
    auto operator<=>(const Place&) const = default;
};

// Everything that is wrong with a set of sources, by file and line. What one line does to many records is told once, of
// the first.
class Mistakes {
public:
    void Add(const Place& place, const std::string& what, const std::string& record = "") {
        _all.try_emplace({place, what}, record);
    }
    bool None() const { return _all.empty(); }
    std::string Text() const {
        std::string text;
        for (const auto& [mistake, record] : _all) {
            const auto& [place, what] = mistake;
            if (place.line > 0) text += place.file + ":" + std::to_string(place.line) + ": ";
            text += record + (record.empty() ? "" : ": ") + what + "\n";
        }
        return text;
    }

private:
    std::map<std::pair<Place, std::string>, std::string> _all;  // the record
};

}  // namespace packer
