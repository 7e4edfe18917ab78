/*
 * Shows the quests on offer page by page and asks the server for new ones. Show makes the slots
 * and Sync fills them from _questIds, which has to be repeated after each change of page or list.
 * When the offers or the day's count run out, or on a refresh, a new Proposal is sent, and the
 * callback hands that same list to Setup.
 */
#include "screens/dungeon/quest/QuestBoardPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/quests/QuestManager.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"
#include "screens/dungeon/quest/QuestBoardSlot.h"
#include "shell/TutorialPopup.h"

namespace {

REGISTER_COMPONENT(QuestBoardPopup);

constexpr int BOARD_ID = 1001, TUTORIAL_ID = 3001;
constexpr int QUESTS_A_DAY = 5;
constexpr const char* TUTORIAL_SEEN = "QUEST_BOARD_TUTORIAL";
constexpr float FIRST_READING = 2;  // seconds

// The list is shared between the request and its callback, so both work on the same one, and it
// lives until the answer has come.
QuestBoardPopup::QuestIds Proposal() {
    const EgoPlayer& player = EgoPlayer::Instance();
    return std::make_shared<std::vector<int>>(player.Quest().PickupQuests(BOARD_ID, player.Level()));
}

}  // namespace

void QuestBoardPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickBackward", &QuestBoardPopup::OnClickBackward);
    as.Method("OnClickForward", &QuestBoardPopup::OnClickForward);
    as.Method("OnClickTutorialButton", &QuestBoardPopup::OnClickTutorialButton);
    as.Method("OnClickRefreshButton", &QuestBoardPopup::OnClickRefreshButton);
}

void QuestBoardPopup::Show() {
    // Slots are kept, so a later Show makes only those still missing. If one can't be made,
    // nothing is filled in.
    while (_slots.size() < SLOT_PER_PAGE) {
        engine::Object* slot = ResourceManager::Create("Prefab/UI/Popup/QuestBoardSlot", &Part("Background/Slots"));
        if (!slot) return;
        _slots.emplace_back(slot->Get<QuestBoardSlot>());
    }
    Sync();
    ui::Pointer::Current().ForgetClick(Host());  // other offers hang there now

    engine::Preferences& stored = engine::Preferences::Current();
    if (stored.GetBool(TUTORIAL_SEEN, false)) return;
    stored.SetBool(TUTORIAL_SEEN, true);
    TutorialPopup::Open(TUTORIAL_ID, FIRST_READING);
}

void QuestBoardPopup::Sync() {
    if (!_questIds) return;
    const std::vector<int>& offers = **_questIds;
    _pages.SetEntries(offers.size());
    for (int cell = 0; const auto& slot : _slots) {
        // Cells past the last offer on this page have no entry, and their slots are hidden.
        const auto entry = _pages.Entry(cell++);
        slot->Host().SetActive(entry.has_value());
        if (entry) slot->Setup(TableManager::Instance().FindQuest(offers[*entry]), *this);
    }
    Part<ui::Grid>("Background/Slots").Reposition();

    const QuestManager& quests = EgoPlayer::Instance().Quest();
    const bool isPaid = quests.DailyQuestCount() > 0;
    Part("Background/EmptyLabel").SetActive(offers.empty() && !isPaid);
    Text("Background/CountLabel/Label", std::to_string(quests.DailyQuestCount()) + "/" + std::to_string(QUESTS_A_DAY));
    Text("Background/Page/PageLabel", _pages.Label());
    Part("Background/Page").SetActive(!offers.empty());
    // A refresh is offered only while the day's count is above 0 and free refreshes are left.
    Part("Background/RefreshButton").SetActive(isPaid && quests.DailyQuestRefresh() < FREE_REFRESH_COUNT);
}

void QuestBoardPopup::RemoveQuest(int questId) {
    // A reference, so the offer leaves the board's own list. An id that isn't there changes
    // nothing.
    std::vector<int>& offers = **_questIds;
    if (const auto offer = std::ranges::find(offers, questId); offer != offers.end()) offers.erase(offer);
    Sync();

    // After the last one, or the last pay, the server says what hangs there now.
    QuestManager& quests = EgoPlayer::Instance().Quest();
    // With offers left and a count of 2 the board stays as it is; at 0 it asks anew even if offers
    // remain.
    if (!offers.empty() && quests.DailyQuestCount() > 0) return;
    const QuestIds next = Proposal();
    quests.SendToQuestboardOpen(next, engine::Bind(this, [this, next] { Setup(next); }));
}

void QuestBoardPopup::OnClickBackward() {
    if (_pages.Backward()) Sync();
}

void QuestBoardPopup::OnClickForward() {
    if (_pages.Forward()) Sync();
}

void QuestBoardPopup::OnClickTutorialButton() { TutorialPopup::Open(TUTORIAL_ID, 0); }

void QuestBoardPopup::OnClickRefreshButton() { RefreshQuestSlots(); }

void QuestBoardPopup::RefreshQuestSlots() {
    // Replaces the whole list, not just the offers already taken.
    const QuestIds next = Proposal();
    EgoPlayer::Instance().Quest().SendToQuestboardRefresh(next, engine::Bind(this, [this, next] { Setup(next); }));
}
