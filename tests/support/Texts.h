#pragma once

#include <sstream>
#include <string>

#include "core/Languages.h"

// A file of texts with these lines. They have the game's first six languages; in any other, all is called as in
// English.
inline std::string TextsFile(const std::string& lines) {
    std::string file = "KEY";
    for (const Language& language : LANGUAGES) file.append(",").append(language.name);
    std::istringstream rest(lines);
    for (std::string line; std::getline(rest, line);) {
        const std::size_t english = line.find(',') + 1, quoted = line[english] == '"';
        const std::size_t end = quoted ? line.find('"', english + 1) + 1 : line.find(',', english);
        file += "\n" + line;
        for (std::size_t more = 6; more < std::size(LANGUAGES); ++more)
            if (end) file += "," + line.substr(english, end - english);
    }
    return file + "\n";
}
