#pragma once

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "shell/SpinePopupBase.h"

// The best players, one board at a time.
class RankingPopup final : public SpinePopupBase {
public:
    using CloseCallback = engine::Handler<void()>;

    struct Board {
        EgoPlayer::RankingType type{};
        Json reply;              // the server's, to "get_ranking"
        CloseCallback callback;  // perhaps: goes on when the player has seen enough
    };
    void Setup(Board board) { _board = std::move(board); }

private:
    Board _board;
};
