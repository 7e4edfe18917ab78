/*
 * Reads the authors' tables, completes them and writes the export, unless there are mistakes or
 * --check is given. It returns 0 for success, 1 for mistakes or an exception, and 2 for an unknown
 * option.
 */
#include <cstdio>
#include <exception>
#include <string_view>

#include "engine/Runtime.h"
#include "packer/Packer.h"

namespace {

constexpr const char* help = R"(packer [--check] [CONTENT]
  CONTENT    the game's folder of that name; its tables/ hold what the authors wrote
  --check    only tell what is wrong with it
)";

}  // namespace

int main(int count, char** arguments) {
    std::filesystem::path content = "content";
    bool check = false;
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--check") {
            check = true;
        } else if (argument.starts_with('-')) {
            std::fputs(help, stdout);
            return argument == "--help" ? 0 : 2;
        } else {
            // The last folder given wins.
            content = argument;
        }
    }
    try {
        // Declared first in the block, so it outlives the sources and the packer.
        const engine::Runtime runtime({.content = content});
        packer::Mistakes mistakes;
        const packer::Sources sources(content / "tables", mistakes);
        packer::Packer packer(sources, mistakes);
        packer.Complete();
        std::fputs(mistakes.Text().c_str(), stderr);
        // Comes before the test for --check, so both ways of running fail alike, and nothing is
        // written from tables with mistakes.
        if (!mistakes.None()) return 1;
        if (check) return 0;
        packer.Write(content / "Table/Export");
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
