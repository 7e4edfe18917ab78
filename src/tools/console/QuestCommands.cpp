/*
 * Opens and refreshes the quest board, edits quest progress and resets records, triggers and
 * stored marks. Most edits change the QuestManager first and then call SendToSyncQuest, so a new
 * command that alters quests needs that second step too. The board and the records work through
 * their own requests and go on in the callbacks.
 */
#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/NoticeDescriptor.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "data/store/TableManager.h"
#include "engine/files/Preferences.h"
#include "screens/dungeon/quest/QuestBoardPopup.h"
#include "shell/OpenPopup.h"
#include "tools/console/Command.h"

namespace console {

namespace {

constexpr int BOARD_ID = 1001;

QuestManager& Quests() { return EgoPlayer::Instance().Quest(); }

// Draws anew on each call, by the player's level. The list is shared, so that a request and its
// callback can hold the same one.
QuestManager::QuestIds DrawBoard() {
    return std::make_shared<std::vector<int>>(Quests().PickupQuests(BOARD_ID, EgoPlayer::Instance().Level()));
}

void OpenBoard() {
    const QuestManager::QuestIds board = DrawBoard();
    // The popup gets the very list that was sent; a second draw could differ from it. It opens
    // only from the callback.
    Quests().SendToQuestboardOpen(board, [board] { OpenPopup<QuestBoardPopup>("QuestBoardPopup", board); });
}

void RefreshBoard() {
    Quests().SendToQuestboardRefresh(DrawBoard(), [] { Say("Refreshing daily quest is completed."); });
}

void Add(const Call&, int id) {
    Quests().AddQuest(id);
    Quests().SendToSyncQuest();
}

void Delete(const Call& call) {
    const int id = call.NumberOr(1, 0);
    // A quest that isn't there ends with a message and no sync. A word that is no number is taken
    // as id 0.
    if (!Quests().DeleteQuest(id)) return Say(std::to_string(id) + " Quest not contain.");
    Quests().SendToSyncQuest([id] { Say(std::to_string(id) + " Quest Info Delete."); });
}

void Clear(const Call& call) {
    // "/clearquest 12" passes objective 0, and "/clearquest 12 3" passes objective 3. The sync
    // follows even when the tables lack the quest.
    ClearQuest(call.NumberOr(1, 0), call.NumberOr(2, 0));
    Quests().SendToSyncQuest();
}

void Unclear(const Call& call) {
    Quests().UnclearQuest(call.NumberOr(1, 0));
    Quests().SendToSyncQuest();
}

void ResetQuests() {
    Quests().Reset();
    Quests().SendToSyncQuest();
    Say("Reset All QuestProgress");
}

void ResetTriggers() {
    // No sync is asked for here, unlike in ResetQuests.
    EgoPlayer::Instance().Trigger().Reset();
    Say("Reset All TriggerProgress");
}

// Removes a stored preference under the player's own key; nothing is sent to the server.
void Forget(const char* memory) { engine::Preferences::Current().Delete(EgoPlayer::Instance().OwnKey(memory)); }

// DebugPopup sends "/resetquest", "/resetrecord" and "/playevent" as text, so renaming one here
// silently cuts off its button.
constexpr Command QUEST_TABLE[] = {
    {"/q /quest", Any, Needs::Account, OpenBoard},
    {"/rq /refreshquest", Any, Needs::Account, RefreshBoard},
    {"/addsubquest", Exactly(2), Needs::Account, Add},
    {"/deletequest", AtLeast(2), Needs::Account, Delete},
    {"/clearquest", AtLeast(2), Needs::Account, Clear},
    {"/unclearquest", AtLeast(2), Needs::Account, Unclear},
    {"/resetquest", Any, Needs::Account, ResetQuests},
    {"/syncquest", Any, Needs::Account, [] { Quests().SendToSyncQuest(); }},
    {"/resettrigger", Any, Needs::Account, ResetTriggers},
    {"/playevent", Exactly(2), Needs::Account, [](const Call&, int id) { EventQuestTrigger::ExecuteEventScene(id); }},
    {"/clearallstage", Any, Needs::Account,
     [] { EgoPlayer::Instance().Record().SendToClearAllDungeons([] { Say("CLEAR_ALL_STAGE"); }); }},
    {"/resetallstage /resetrecord", Any, Needs::Account,
     [] { EgoPlayer::Instance().Record().SendToResetRecord([] { Say("RESET_ALL_STAGE"); }); }},
    {"/resetmails", Any, Needs::Account, [] { Forget(MailDescriptor::LocalKey); }},
    {"/resetnotices", Any, Needs::Account, [] { Forget(NoticeDescriptor::ShownNoticesKey); }},
};

}  // namespace

const std::span<const Command> questCommands = QUEST_TABLE;

// Checks the id against the quest tables before touching progress, so callers may pass one that
// doesn't exist. It doesn't sync: Clear and ApplyTestSet do that themselves, the latter after
// further changes.
void ClearQuest(int questId, int objectiveId) {
    if (TableManager::Instance().FindQuest(questId)) Quests().ClearQuest(questId, objectiveId);
}

}  // namespace console
