/*
 * Turns a cleared dungeon level into an achievement of the service that the player signed in with.
 * The place of the level in ACHIEVEMENTS gives the name of a setting, and that setting holds the
 * id which the service knows. Nothing is remembered here, so clearing a level again reports it
 * again.
 */
#include "shell/native/AchievementManager.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "account/EgoPlayer.h"
#include "engine/files/Settings.h"
#include "shell/native/PlatformLogin.h"

namespace NativeGroup {

namespace {

struct Achievement {
    int dungeonId, levelId, difficulty;
    bool operator==(const Achievement&) const = default;
};
// In the order of their settings.
constexpr Achievement ACHIEVEMENTS[] = {
    {1101, 1, 0},  {1101, 10, 0}, {1101, 30, 0}, {1101, 50, 0}, {1101, 50, 1}, {1101, 50, 2}, {1102, 20, 0},
    {1102, 20, 1}, {1102, 20, 2}, {1201, 1, 0},  {1201, 10, 0}, {1202, 10, 0}, {1202, 30, 0}, {1202, 30, 1},
    {1202, 30, 2}, {1201, 20, 0}, {1201, 30, 0}, {1201, 50, 0}, {1201, 50, 1}, {1201, 50, 2}, {1211, 20, 0},
    {1211, 40, 0}, {1211, 50, 0}, {1211, 50, 1}, {1211, 50, 2}, {1301, 1, 0},  {1301, 10, 0}, {1301, 30, 0},
    {1301, 40, 0}, {1301, 50, 0}, {1301, 50, 1}, {1301, 50, 2}, {1311, 1, 0},  {1311, 10, 0}, {1311, 40, 0},
    {1311, 40, 1}, {1311, 40, 2}, {1401, 1, 0},  {1401, 10, 0}, {1401, 20, 0}, {1401, 30, 0}, {1401, 30, 1},
    {1401, 30, 2},
};
// The place in the table is part of the setting's name: an entry inserted in the middle would
// shift all later ones to other ids.
static_assert(std::size(ACHIEVEMENTS) == 43);

// Null for other ways of signing in, which have no achievements here.
PlatformLogin* ServiceOf(LoginType type) {
    if (type == LoginType::GOOGLEPLAY) return &AndroidGooglePlay::Instance();
    if (type == LoginType::GAMECENTER) return &iOSGameCenter::Instance();
    return nullptr;
}

}  // namespace

void AchievementManager::CheckAchievement(int dungeonId, int levelId, int difficulty) {
    PlatformLogin* service = ServiceOf(EgoPlayer::Instance().LoginType());
    // All three numbers must match: 1101, 50, 1 is in the table, but 1101, 10, 1 isn't and unlocks
    // nothing.
    const auto found =
        std::find(std::begin(ACHIEVEMENTS), std::end(ACHIEVEMENTS), Achievement{dungeonId, levelId, difficulty});
    if (!service || !service->IsAvailable() || found == std::end(ACHIEVEMENTS)) return;
    const engine::Settings& settings = engine::Settings::Current();
    // Settings count from 1: level 10 of dungeon 1101 at difficulty 0 has index 1 and so reads
    // "achievement_2".
    const std::string name = "achievement_" + std::to_string(found - std::begin(ACHIEVEMENTS) + 1);
    if (settings.Has(name)) service->UnlockAchievement(settings.Text(name));
}

}  // namespace NativeGroup
