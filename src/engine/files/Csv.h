#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Reads a CSV text field by field. A field with a comma or a quote in it stands in quotes ("so, or ""so"""), and \n in
// a field is a new line.
class CsvReader {
public:
    explicit CsvReader(std::string_view text);

    // The fields of the next line that has any. False at the end. A quote that isn't closed is logged.
    bool Next(std::vector<std::string>& fields);

private:
    std::string Field();
    std::size_t ClosingQuote() const;
    std::string Cut(std::size_t count);
    bool Take(std::string_view expected);

    std::string_view _rest;
};

}  // namespace engine
