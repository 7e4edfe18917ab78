#pragma once

#include <memory>
#include <vector>

#include "shell/SpinePopupBase.h"

// The daily quests that hang on the board today.
class QuestBoardPopup final : public SpinePopupBase {
public:
    using QuestIds = std::shared_ptr<std::vector<int>>;  // the list of which the server knows
    void Setup(QuestIds questIds) { _questIds = std::move(questIds); }

private:
    QuestIds _questIds;
};
