#include <cstdio>
#include <exception>
#include <string_view>

#include "packer/References.h"

namespace {

constexpr const char* help = R"(packer [--check] [FOLDER]
  FOLDER     what the authors wrote (content/tables)
  --check    only tell what is wrong with it
)";

}  // namespace

int main(int count, char** arguments) {
    std::string folder = "content/tables";
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--help") {
            std::fputs(help, stdout);
            return 0;
        }
        if (argument != "--check") folder = argument;
    }
    try {
        packer::Mistakes mistakes;
        const packer::Sources sources(folder, mistakes);
        packer::CheckReferences(sources, mistakes);
        std::fputs(mistakes.Text().c_str(), stderr);
        return mistakes.None() ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
