#pragma once

#include "data/Kinds.h"
#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

// How a run for points has ended: a boss run or one in the arena. The stage goes on when the sheet has gone.
class DungeonResultPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    struct Result {
        engine::Handler<void()> finishCallback;
        int reached = 0;   // the floor, or the wave
        int defeated = 0;  // rooms, or bosses
        int score = 0, bestScore = 0;
        int weeklyRanking = 0, bestRanking = 0;  // 0 or less: none
    };
    void SetupBossrun(Result result) { _run = {StagePlayMode::BOSSRUN, std::move(result)}; }
    void SetupSurvival(Result result) { _run = {StagePlayMode::SURVIVAL, std::move(result)}; }

    void Close() override;

private:
    struct Run {
        StagePlayMode playMode;
        Result result;
    };
    void Show();
    void OnClickConfirmButton() { Close(); }

    engine::Deferred<Run> _run{this, &DungeonResultPopup::Show};
};
