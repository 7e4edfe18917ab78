/*
 * Checks that the sources below src/ include only what lies on their own floor or a lower one.
 * FloorOf ranks both ends of each quoted include; one that goes upwards must fit a row of KINDS
 * and come from a .cpp. The rows that were used are gathered, and an unused one fails the test as
 * well.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

namespace includes_test {

// From the ground up, by how the paths below src/ begin. Of two that fit, the higher one holds.
const char* const FLOORS[] = {
    "engine/",
    "core/",
    "data/",
    "shell/",
    "account/",
    "actors/|units/|stage/",
    "screens/|shell/scenes/",
    "tools/",
    "main.cpp|listen.cpp",
};

// All that may be included from above, and only by a .cpp. docs/architecture.md tells of each.
const struct {
    const char *name, *from, *to;
} KINDS[] = {
    {"the frame asks who plays", "shell/", "account/EgoPlayer.h"},
    {"the frame opens what everybody shares", "shell/(SceneManager|ResourceUI)",
     "screens/|stage/Stage|tools/console/ConsolePopup.h"},
    {"a hero dresses its units", "account/heroes/(CharacterUnits|EgoCharacter)", "units/Unit.h"},
    {"the dungeon opens screens and carries widgets", "stage/|actors/control/PlayerInput|units/Prop", "screens/"},
};

bool Begins(const std::string& path, const char* pattern) {
    static std::map<const char*, std::regex> compiled;
    // Keyed by the pointer, not the text, so a pattern must be a literal or live as long.
    // match_continuous ties each of its alternatives to the start of the path.
    const std::regex& beginning = compiled.try_emplace(pattern, pattern).first->second;
    return std::regex_search(path, beginning, std::regex_constants::match_continuous);
}

int FloorOf(const std::string& path) {
    // Searched from the top, so shell/scenes/ gets floor 6 and not the 3 of shell/.
    for (int floor = std::size(FLOORS) - 1; floor >= 0; --floor)
        if (Begins(path, FLOORS[floor])) return floor;
    // The failure is noted and the path counts as ground floor, so the walk goes on.
    ADD_FAILURE() << path << " is on no floor";
    return 0;
}

TEST(Includes, GoUpwardsOnlyInTheKnownKinds) {
    const std::filesystem::path root = PROJECT_ROOT "/src";
    std::set<std::string> needed;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
        if (!entry.is_regular_file()) continue;
        const std::string from = entry.path().lexically_relative(root).generic_string();
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            constexpr std::string_view include = "#include \"";
            // Includes in angle brackets or with spaces before them are passed over.
            if (!line.starts_with(include)) continue;
            const std::string to = line.substr(include.size(), line.find('"', include.size()) - include.size());
            if (FloorOf(to) <= FloorOf(from)) continue;
            const auto kind = std::ranges::find_if(
                KINDS, [&](const auto& each) { return Begins(from, each.from) && Begins(to, each.to); });
            if (kind != std::end(KINDS) && from.ends_with(".cpp"))
                needed.insert(kind->name);
            else
                ADD_FAILURE() << from << " includes " << to << ", which lies above it";
        }
    }
    for (const auto& kind : KINDS) EXPECT_TRUE(needed.contains(kind.name)) << "no longer needed: " << kind.name;
}

}  // namespace includes_test
