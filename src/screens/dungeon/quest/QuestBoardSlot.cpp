/*
 * Fills one cell of the board from a quest descriptor and turns taps on its button into changes of
 * the player's quests. Setup stores the descriptor and the popup, derives the state from the
 * player's progress, and redraws rarity, reward and button from these. The select handler then
 * accepts, cancels or hands in according to that stored state. Accepting and dropping change
 * QuestManager first and then request a sync with the popup's Sync as callback; handing in changes
 * it only in the callback of the completion request. The tap handlers read the descriptor
 * unchecked, so they need a slot that holds a quest.
 */
#include "screens/dungeon/quest/QuestBoardSlot.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "account/quests/QuestManager.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/dungeon/quest/QuestBoardPopup.h"
#include "screens/dungeon/run/CrystalBoxPopup.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/OpenPopup.h"
#include "shell/Tell.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(QuestBoardSlot);

using Rarity = ItemDescriptor::ItemRarity;

struct Seal {
    Rarity rarity;
    const char* sprite;
};
// COMMON must stay the first row: ShowRarity falls back on the start of the array, not on a search
// for COMMON.
constexpr Seal SEALS[] = {{Rarity::COMMON, "icon_quest_common"},  // also for rarities that have none
                          {Rarity::UNCOMMON, "icon_quest_uncommon"},  {Rarity::RARE, "icon_quest_rare"},
                          {Rarity::UNIQUE, "icon_quest_unique"},      {Rarity::EPIC, "icon_quest_hero"},
                          {Rarity::LEGENDARY, "icon_quest_legendary"}};

// The row is picked by the numeric value of State, so both must keep the same order: PLAYING is 1
// and gets btn_sub_04 with CANCEL.
constexpr struct {
    const char *sprite, *key;
} BUTTONS[] = {{"btn_sub_03", "ACCEPT"}, {"btn_sub_04", "CANCEL"}, {"btn_sub_05", "COMPLETE"}};  // by state

// A daily quest is its first objective. What it lacks asks for nothing, and pays nothing.
const QuestObjectiveDescriptor* TaskOf(const QuestDescriptor& quest) {
    // The pointer leads into the quest's own list, so it holds only as long as the descriptor does
    // and its objectives stay put.
    return quest._objectives.empty() ? nullptr : &quest._objectives.front();
}
const QuestRewardDescriptor& RewardOf(const QuestDescriptor& quest) {
    // Static, because callers get a reference that has to outlive this call.
    static const QuestRewardDescriptor nothing;
    const QuestObjectiveDescriptor* task = TaskOf(quest);
    return task && task->_reward ? *task->_reward : nothing;
}

QuestManager::RewardItems MakeItems(const QuestRewardDescriptor& reward) {
    QuestManager::RewardItems items;
    for (const ItemSlotDescriptor& entry : reward._items) {
        const auto item = InventoryManager::MakeNewItem(entry._type, entry._id);
        // An entry that cannot be made is logged and left out, so one bad row in the tables does
        // not cost the player the rest of the reward.
        if (!item) {
            engine::log::Warning("A reward is UNKNOWN. id=" + std::to_string(entry._id));
            continue;
        }
        items.Add(item, entry._count);
    }
    return items;
}

// The reward is shown even if the board has gone meanwhile.
void HandIn(const QuestDescriptor& quest, engine::Ref<QuestBoardPopup> board) {
    const QuestRewardDescriptor& reward = RewardOf(quest);
    const QuestManager::RewardItems items = MakeItems(reward);
    // The callback may outlive this call. Items and board are therefore copied into it, while
    // quest and reward stay references into the descriptor, which must still exist when it runs.
    const auto paid = [&quest, &reward, items, board] {
        EgoPlayer& player = EgoPlayer::Instance();
        OpenPopup<CrystalBoxPopup>("CrystalBoxPopup", CrystalBoxPopup::Reward{CrystalBoxPopup::Type::QUEST,
                                                                              reward._gold, reward._crystal, items});
        player.Quest().RemoveQuest(quest._id);
        player.Quest().UpdateItemProgress();
        if (board) board->RemoveQuest(quest._id);
    };
    const QuestObjectiveDescriptor* task = TaskOf(quest);
    // The items are made once and go both into the request and into the callback, so the popup
    // shows the same ones that were sent. A quest without objectives sends a null condition.
    EgoPlayer::Instance().Quest().SendToQuestboardComplete(quest._id, task ? task->_condition.get() : nullptr, &reward,
                                                           items, paid);
}

}  // namespace

void QuestBoardSlot::Describe(engine::ClassInfo& as) {
    as.Method("OnClickSelectButton", &QuestBoardSlot::OnClickSelectButton);
    as.Method("OnClickCancelButton", &QuestBoardSlot::OnClickCancelButton);
}

void QuestBoardSlot::Setup(const QuestDescriptor* desc, QuestBoardPopup& slotManager) {
    // The exchange yields the former descriptor, so this is true only if the slot already showed
    // this very quest. It has to come before CurrentState, which reads the new _desc.
    const bool isSameOffer = std::exchange(_desc, desc) == desc;
    _slotManager = &slotManager;
    const State before = std::exchange(_state, CurrentState());
    // Only a change of state on the same quest starts the double tap guard. When another quest
    // moves into the slot, the old time stays, and setting it up does not block the button.
    if (isSameOffer && _state != before) _stateSince = engine::Clock::Current().Now();
    const QuestObjectiveDescriptor* task = desc ? TaskOf(*desc) : nullptr;
    Part<ui::Label>("TitleLabel").SetText(desc ? desc->LocalizedName() : "");
    Part<ui::Label>("DescLabel").SetText(task ? task->LocalizedName() : "");
    ShowRarity();
    ShowReward();
    UpdateSelectButton();
}

QuestBoardSlot::State QuestBoardSlot::CurrentState() const {
    const auto progress = _desc ? EgoPlayer::Instance().Quest().ProgressDict().Get(_desc->_id) : nullptr;
    // A blank slot has no progress either and so counts as IDLE, which keeps CloseButton hidden in
    // UpdateSelectButton.
    return !progress ? State::IDLE : progress->IsComplete() ? State::COMPLETE : State::PLAYING;
}

void QuestBoardSlot::ShowRarity() {
    Part("QuestRarity").SetActive(_desc);
    if (!_desc) return;
    const Seal* seal = std::ranges::find(SEALS, _desc->_rarity, &Seal::rarity);
    if (seal == std::end(SEALS)) seal = SEALS;
    Part<ui::Sprite>("QuestRarity").SetName(seal->sprite);
    // The label takes the rarity of the seal, not of the quest, so that icon and text still agree
    // after the fallback to COMMON.
    Part<ui::Label>("QuestRarity/QuestLabel").SetText(KindOfRarity("QUEST", seal->rarity));
}

void QuestBoardSlot::ShowReward() {
    engine::Object& cells = Part("Slots");
    // Setup runs again on the same slot, so the old cells must go first. This also comes before
    // the check for a quest, or a blank slot would keep the former reward.
    cells.DestroyChildren();
    if (!_desc) return;
    const QuestRewardDescriptor& reward = RewardOf(*_desc);
    if (reward._gold > 0) ItemSlotUI::Create(cells)->Setup(ItemSlotUI::Type::GOLD, reward._gold);
    if (reward._crystal > 0) ItemSlotUI::Create(cells)->Setup(ItemSlotUI::Type::CRYSTAL, reward._crystal);
    // An item that the tables do not know gets no cell; the others are still shown.
    for (const ItemSlotDescriptor& entry : reward._items)
        if (const ItemDescriptor* item = TableManager::Instance().FindItem(entry._type, entry._id))
            ItemSlotUI::Create(cells)->Setup(*item, entry._count);
}

void QuestBoardSlot::UpdateSelectButton() {
    Part("SelectButton").SetActive(_desc);
    Part("CloseButton").SetActive(_state != State::IDLE);
    const auto [sprite, key] = BUTTONS[static_cast<int>(_state)];
    auto& button = Part<ui::Button>("SelectButton");
    button.SetNormalSprite(std::string(sprite) + "_normal");
    button.SetPressedSprite(std::string(sprite) + "_pressed");
    Part<ui::Label>("SelectButton/Label").SetText(Localized(key));
}

// One button has several answers. The second tap of a double tap was meant for the one that it had at the first.
bool QuestBoardSlot::IsSecondTap() const {
    constexpr double DOUBLE_TAP = 0.5;  // seconds
    // If Setup turns the button from ACCEPT to CANCEL at 10.2, a tap at 10.4 is 0.2 seconds old
    // and ignored, while one at 10.7 counts.
    return engine::Clock::Current().Now() - _stateSince < DOUBLE_TAP;
}

void QuestBoardSlot::OnClickSelectButton() {
    if (IsSecondTap()) return;
    // This goes by the state that the button shows, not by fresh progress, so the tap does what
    // the player read on it.
    switch (_state) {
        case State::IDLE:
            return Accept();
        case State::PLAYING:
            return OnClickCancelButton();
        case State::COMPLETE:
            return Complete();
    }
}

void QuestBoardSlot::Accept() {
    QuestManager& quests = EgoPlayer::Instance().Quest();
    if (!quests.CanAddDailyQuest(_desc->_id)) return Tell(Localized("CANNOT_ADD_DAILY_QUEST"));
    quests.AddQuest(_desc->_id);
    // Nothing is redrawn here: _state changes only in Setup, so the button keeps its old answer
    // until the slot is set up again.
    quests.SendToSyncQuest(engine::Bind(_slotManager.Get(), &QuestBoardPopup::Sync));
}

void QuestBoardSlot::OnClickCancelButton() {
    if (IsSecondTap()) return;
    const auto progress = EgoPlayer::Instance().Quest().ProgressDict().Get(_desc->_id);
    // Without progress there is nothing to lose, so the quest is dropped at once; one that has
    // begun is dropped only after the player confirms.
    if (!progress || !progress->HasBegun()) return Drop();
    _slotManager->Manager()->ShowAlertPopup({.title = Localized("QUEST_DROP"),
                                             .message = Localized("QUEST_DROP_DESC"),
                                             .confirmStr = Localized("YES"),
                                             .cancelStr = Localized("NO"),
                                             .confirmCallback = engine::Bind(this, &QuestBoardSlot::Drop)});
}

void QuestBoardSlot::Drop() {
    QuestManager& quests = EgoPlayer::Instance().Quest();
    quests.RemoveQuest(_desc->_id);
    quests.SendToSyncQuest(engine::Bind(_slotManager.Get(), &QuestBoardPopup::Sync));
}

void QuestBoardSlot::Complete() {
    const EgoPlayer& player = EgoPlayer::Instance();
    if (player.Quest().DailyQuestCount() <= 0) return Tell(Localized("CANNOT_COMPLETE_DAILY_QUEST"));
    const auto& items = RewardOf(*_desc)._items;
    // Room is checked before the request is sent, and only if the quest pays items, so a full
    // inventory does not block a reward of gold or crystal alone.
    if (!items.empty() && !player.CanAddItems(items)) return Tell(Localized("INVENTORY_IS_FULL"));
    // _state dates from the last Setup, so progress is read afresh. A quest that is no longer
    // complete, or no longer held, is not handed in.
    if (CurrentState() != State::COMPLETE) return;
    HandIn(*_desc, _slotManager);
}
