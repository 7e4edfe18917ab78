#pragma once

#include <string_view>
#include <vector>

#include "account/MessageAgentBase.h"
#include "engine/base/Enum.h"

// How well the boss of a level was beaten.
ENUM(TrophyType, int, NONE = 0, BRONZE, SILVER, GOLD)

// Which levels of which dungeons the player has cleared. The server's word decides.
class RecordManager final : public MessageAgentBase {
public:
    // From the login reply's "record_info": all that was known before is forgotten.
    void Setup(const Json& dungeonObjList);

    bool IsLevelCleared(int dungeonId, int levelId) const;
    TrophyType Rank(int dungeonId, int levelId, int bossId) const;  // NONE for a boss that wasn't beaten

    // Notes a clear. A trophy only ever gets better.
    void OnLevelCleared(int dungeonId, int levelId, int bossId, std::string_view rankStr);

    void SendToClearLevel(int dungeonId, int levelId, int bossId, TrophyType rank);

    // For the developer console.
    void SendToResetRecord(ResultDelegate successFunc = {});
    void SendToClearAllDungeons(ResultDelegate successFunc = {});

private:
    struct Trophy {
        void Setup(const Json& trophyObj);
        void OnLevelCleared(std::string_view rankStr);
        static TrophyType GetTrophyTypeFromString(std::string_view rankStr);

        int _id = 0;  // of the boss
        TrophyType _rank = TrophyType::BRONZE;
    };
    struct Level {
        void Setup(const Json& levelObj);

        int _id = 0;
        std::vector<Trophy> _trophes;
    };
    struct Dungeon {
        void Setup(const Json& dungeonObj);

        int _id = 0;
        std::vector<Level> _levels;
    };

    std::vector<Dungeon> _dungeons;
};
