#pragma once

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Handler.h"

namespace engine {

// The texts of the game, by key and language. They start with content/Localization.csv; more may be merged in later.
// The first line of a CSV (Csv.h) names the languages: KEY,English,Korean,…
class Localization {
public:
    static Localization& Current();
    Localization();

    // The text in the chosen language, else in English; the key itself when it is unknown.
    const std::string& Get(std::string_view key) const;
    bool Has(std::string_view key) const;
    int Count() const { return static_cast<int>(_texts.size()); }

    const std::string& Language() const { return _language; }
    void SetLanguage(std::string_view name);  // holds for the very next look-up
    const std::vector<std::string>& Languages() const { return _languages; }
    void Merge(std::string_view csv);  // a text that is there already is replaced, but not by an empty one

    Handlers<> languageChanged;  // for labels that show a key; also when texts were merged in

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
    };
    std::size_t ColumnOf(std::string_view language);  // made when it is new

    std::vector<std::string> _languages{"English"};
    std::string _language = "English";
    std::size_t _column = 0;  // of the chosen language; English, the first one, for a language without texts
    std::unordered_map<std::string, std::vector<std::string>, Hash, std::equal_to<>> _texts;
    mutable std::array<std::string, 16> _missing;  // keys that were given back as they are
    mutable std::size_t _lastMissing = 0;
};

// The text of a key in the chosen language.
inline const std::string& Localized(std::string_view key) { return Localization::Current().Get(key); }

}  // namespace engine
