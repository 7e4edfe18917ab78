#pragma once

#include <map>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "engine/scene/Deferred.h"
#include "shell/SpinePopupBase.h"

// The best players, one board at a time, and below them the player between the neighbours. Whoever opens it has asked
// the server for the first board; for the others it asks by itself.
class RankingPopup final : public SpinePopupBase {
public:
    static constexpr int NUM_RANKING_SLOT = 10, NUM_MYRANKING_SLOT = 3;

    static void Describe(engine::ClassInfo& as);

    using CloseCallback = engine::Handler<void()>;
    struct Board {
        EgoPlayer::RankingType type{};
        Json reply;              // the server's, to "get_ranking"; null while it is on its way
        CloseCallback callback;  // perhaps: goes on when the player has seen enough
    };
    void Setup(Board board) { _board = std::move(board); }

    void Sync() override;
    void Close() override;

private:
    struct RankingInfo {
        int Id = 0;
        std::string Name;
    };

    void ShowTitle();
    void ShowLine(const std::string& name, const Json* entry, int rank, Color color);
    void Turn(int step);
    void OnClickBackward() { Turn(-1); }
    void OnClickForward() { Turn(1); }
    void OnClickViewButton(engine::Object& button);
    void OnClickRankingRewardButton();

    engine::Deferred<Board> _board{this, &RankingPopup::Sync};
    std::map<std::string, RankingInfo> _rankingDict;  // by the name of the line
    bool _closed = false;
};
