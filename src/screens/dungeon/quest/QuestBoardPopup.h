#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Deferred.h"
#include "screens/Pages.h"
#include "shell/SpinePopupBase.h"

class QuestBoardSlot;

// The daily quests that hang on the board today, two on a page. Whoever opens it has asked the server for them.
class QuestBoardPopup final : public SpinePopupBase {
public:
    static constexpr int SLOT_PER_PAGE = 2;
    static constexpr int FREE_REFRESH_COUNT = 2;  // a day; there are no others

    static void Describe(engine::ClassInfo& as);

    using QuestIds = std::shared_ptr<std::vector<int>>;  // the list of which the server knows
    void Setup(QuestIds questIds) { _questIds = std::move(questIds); }
    void Sync() override;
    void RemoveQuest(int questId);  // it has been handed in

private:
    void Show();
    void OnClickBackward();
    void OnClickForward();
    void OnClickTutorialButton();
    void OnClickRefreshButton();
    void RefreshQuestSlots();

    engine::Deferred<QuestIds> _questIds{this, &QuestBoardPopup::Show};
    std::vector<engine::Ref<QuestBoardSlot>> _slots;
    Pages _pages{SLOT_PER_PAGE};
};
