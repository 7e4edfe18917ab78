#pragma once

namespace NativeGroup {

// The achievements that the game services of a device keep: one for each of certain dungeon levels.
class AchievementManager {
public:
    // A level was cleared; the difficulty is the passage level of its floor. Unlocks what belongs to it, for players
    // who have signed in with such services. The ids that these know are the settings "achievement_1" and so on;
    // one that isn't set is left out.
    static void CheckAchievement(int dungeonId, int levelId, int difficulty);
};

}  // namespace NativeGroup
