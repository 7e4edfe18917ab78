/*
 * Keeps a table of texts, one row for each key and one column for each language, and looks up in
 * the chosen column. The constructor merges the first CSV; Merge finds or makes columns through
 * ColumnOf and ends in SetLanguage, so that _column is worked out again and languageChanged is
 * raised. A column number indexes both _languages and the rows of _texts, so languages are only
 * added at the end.
 */
#include "engine/files/Localization.h"

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Csv.h"
#include "engine/files/Resources.h"

namespace engine {

Localization& Localization::Current() { return Runtime::Current().Single<Localization>(); }

Localization::Localization() {
    constexpr std::string_view name = "Localization.csv";
    const std::filesystem::path file = Resources::Current().FileOf(name);
    if (file.empty()) {
        log::Warning("no " + std::string(name) + ": keys are shown in place of texts");
    } else {
        log::Guarded(name, [&] { Merge(ReadFile(file)); });
    }
}

const std::string& Localization::Get(std::string_view key) const {
    const auto known = _texts.find(key);
    // The 16 slots are used in turn: a reference to an unknown key holds until the 16th miss after
    // it.
    if (known == _texts.end()) {
        // Several may be in use at once, as the arguments of one call.
        std::string& text = _missing[++_lastMissing % _missing.size()];
        return text = key;
    }
    const std::vector<std::string>& texts = known->second;
    // A row from before a language was added may be shorter than _languages, hence the check.
    // Column 0 is always there, as Merge makes rows at least one long.
    return _column < texts.size() && !texts[_column].empty() ? texts[_column] : texts[0];
}

bool Localization::Has(std::string_view key) const { return _texts.find(key) != _texts.end(); }

void Localization::SetLanguage(std::string_view name) {
    _language = name;
    const auto known = std::find(_languages.begin(), _languages.end(), name);
    _column = known == _languages.end() ? 0 : known - _languages.begin();
    languageChanged();
}

std::size_t Localization::ColumnOf(std::string_view language) {
    const auto known = std::find(_languages.begin(), _languages.end(), language);
    if (known != _languages.end()) return known - _languages.begin();
    _languages.emplace_back(language);
    return _languages.size() - 1;
}

void Localization::Merge(std::string_view csv) {
    CsvReader reader(csv);
    std::vector<std::string> fields;
    // A header KEY,Korean,English gives {1, 0} at the first merge, as English has column 0 from
    // the start.
    std::vector<std::size_t> columns;  // where the fields after the key go
    if (reader.Next(fields)) {
        for (std::size_t i = 1; i < fields.size(); ++i) columns.push_back(ColumnOf(Trimmed(fields[i])));
    }
    while (reader.Next(fields)) {
        std::vector<std::string>& texts = _texts[std::move(fields[0])];
        texts.resize(std::max(texts.size(), _languages.size()));
        for (std::size_t i = 0; i < columns.size() && i + 1 < fields.size(); ++i) {
            if (!fields[i + 1].empty()) texts[columns[i]] = std::move(fields[i + 1]);
        }
    }
    SetLanguage(std::string(_language));
}

}  // namespace engine
