#include "engine/files/Csv.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

CsvReader::CsvReader(std::string_view text) : _rest(text) {
    if (_rest.starts_with("\xEF\xBB\xBF")) _rest.remove_prefix(3);
}

bool CsvReader::Next(std::vector<std::string>& fields) {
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

std::string CsvReader::Field() {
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
std::size_t CsvReader::ClosingQuote() const {
    if (!_rest.starts_with('"')) return _rest.npos;
    auto at = _rest.find('"', 1);
    while (at != _rest.npos && _rest.substr(at + 1).starts_with('"')) at = _rest.find('"', at + 2);
    const bool closes = at != _rest.npos && (at + 1 == _rest.size() || _rest.find_first_of(",\r\n", at) == at + 1);
    return closes ? at : _rest.npos;
}

std::string CsvReader::Cut(std::size_t count) {
    std::string cut(_rest.substr(0, count));
    _rest.remove_prefix(count);
    return cut;
}

bool CsvReader::Take(std::string_view expected) {
    const bool there = _rest.starts_with(expected);
    if (there) _rest.remove_prefix(expected.size());
    return there;
}

}  // namespace engine
