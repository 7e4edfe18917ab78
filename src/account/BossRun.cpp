/*
 * Keeps what the server has saved of a boss run and starts a run from it. Setup has to come before
 * Begin, which takes the score from there.
 */
#include "account/BossRun.h"

#include "core/JsonHelper.h"
#include "engine/Runtime.h"

BossRun& BossRun::Instance() { return engine::Runtime::Current().Single<BossRun>(); }

void BossRun::Setup(const Json& playerObj) {
    // The pairs hold references, so the loop writes into _saved itself.
    const std::pair<const char*, int&> fields[] = {{"bossrun_start_floor_id", _saved.startFloorId},
                                                   {"bossrun_saved_char_id", _saved.charId},
                                                   {"bossrun_saved_score", _saved.score},
                                                   {"bossrun_saved_hp", _saved.hp}};
    for (const auto& [key, value] : fields)
        JsonHelper::GetIntField(playerObj, key, value, value);  // without one, it stays as it is
    JsonHelper::GetIntArrayField(playerObj, "bossrun_saved_buff_ids", _saved.buffIds);
}

void BossRun::Begin(int clearFloor) {
    _clearFloor = clearFloor;
    _clearRoom = 0;
    // The score goes on from the saved one, while the rooms count from 0 again.
    _currentScore = _saved.score;
}
