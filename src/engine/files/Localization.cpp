#include "engine/files/Localization.h"

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Resources.h"

namespace engine {

namespace {

// Reads a CSV text field by field.
class CsvReader {
public:
    explicit CsvReader(std::string_view text) : _rest(text) {
        if (_rest.starts_with("\xEF\xBB\xBF")) _rest.remove_prefix(3);
    }

    // The fields of the next line that has any. False at the end.
    bool Next(std::vector<std::string>& fields) {
        fields.clear();
        while (!_rest.empty() && fields.empty()) {
            do fields.push_back(Field());
            while (Take(","));
            Take("\r");
            Take("\n");
            if (fields.size() == 1 && fields[0].empty()) fields.clear();
        }
        return !fields.empty();
    }

private:
    std::string Field() {
        std::string field;
        const auto end = ClosingQuote();
        if (end == _rest.npos) {
            const bool quote = _rest.starts_with('"');
            // The first comparison is enough for nearly all characters.
            const auto ends = [](unsigned char c) { return c <= ',' && (c == ',' || c == '\r' || c == '\n'); };
            field = Cut(std::find_if(_rest.begin(), _rest.end(), ends) - _rest.begin());
            // It counts as a part of this one text, lest it swallow the rest of the file.
            if (quote) log::Warning("localization: a quote is not closed: " + field);
        } else {
            field = Cut(end + 1).substr(1, end - 1);
            for (auto at = field.find("\"\""); at != field.npos; at = field.find("\"\"", at + 1)) field.erase(at, 1);
        }
        for (auto at = field.find("\\n"); at != field.npos; at = field.find("\\n", at)) field.replace(at, 2, "\n");
        return field;
    }
    // The quote at the end of a quoted field; none for any other field.
    std::size_t ClosingQuote() const {
        if (!_rest.starts_with('"')) return _rest.npos;
        auto at = _rest.find('"', 1);
        while (at != _rest.npos && _rest.substr(at + 1).starts_with('"')) at = _rest.find('"', at + 2);
        const bool closes = at != _rest.npos && (at + 1 == _rest.size() || _rest.find_first_of(",\r\n", at) == at + 1);
        return closes ? at : _rest.npos;
    }
    std::string Cut(std::size_t count) {
        std::string cut(_rest.substr(0, count));
        _rest.remove_prefix(count);
        return cut;
    }
    bool Take(std::string_view expected) {
        const bool there = _rest.starts_with(expected);
        if (there) _rest.remove_prefix(expected.size());
        return there;
    }

    std::string_view _rest;
};

}  // namespace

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
    if (known == _texts.end()) {
        // Several may be in use at once, as the arguments of one call.
        std::string& text = _missing[++_lastMissing % _missing.size()];
        return text = key;
    }
    const std::vector<std::string>& texts = known->second;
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
