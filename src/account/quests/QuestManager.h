#pragma once

#include <memory>
#include <string>
#include <vector>

#include "account/MessageAgentBase.h"
#include "account/quests/QuestProgress.h"

class ItemBase;

// The player's quests: those that are done, and how far the others are. What happens in the game comes here through
// the account's EventQuestTrigger. Quests are decided on this device; the server only keeps them.
class QuestManager final : public MessageAgentBase {
public:
    // "objectiveDesc" (a const QuestObjectiveDescriptor*), "complete" and "progress" when one objective has moved;
    // nothing when quests came or went. Whoever shows quests reads them anew.
    static constexpr const char* QUEST_OBJECTIVE_UPDATED = "QUEST_OBJECTIVE_UPDATED";
    // An objective is done and paid, and no scene follows it: "objDesc", and whether it "paysExp".
    static constexpr const char* QUEST_OBJECTIVE_DONE = "QUEST_OBJECTIVE_DONE";
    // A quest starts an event scene. One with a stage of its own: "spotId", "levelId", "floorId", "eventId", and as
    // "objDesc" the objective that was done for it.
    static constexpr const char* EXECUTE_EVENT_SCENE = "EXECUTE_EVENT_SCENE";

    void Setup(const Json& rootQuestObj);  // "quest_info" of the login reply
    const OrderedMap<int, std::shared_ptr<QuestProgress>>& ProgressDict() const { return _progressDict; }

    // Starting and dropping a quest. The server hears of it with the next SendToSyncQuest.
    bool AddQuest(int questId);
    bool RemoveQuest(int questId);
    void SendToSyncQuest(ResultDelegate successFunc = {});

    // What happens in the game. The first three answer whether a quest took it for its own.
    bool UpdateEnterWorld();
    bool UpdateEnterTown(int townId, int shopId);
    bool UpdateEnterDungeon(int dungeonId, int levelId, int floorId, int roomId);
    bool PlayFoundScene();  // the first that follows a find which lies in the bags already: whether one has begun
    void UpdateKillMonster(int monsterId, int dungeonId, int levelId, int floorId);
    void UpdateActiveGimmick(int gimmickCatId, int dungeonId, int levelId, int floorId);
    void UpdateClearRoom(int dungeonId, int levelId, int floorId, int roomId);
    void UpdateGetItem(ItemDescriptor::ItemType itemType, int itemId);
    void UpdateGetSkill(int skillSetId);
    void UpdateItemProgress();   // after items left the bags, or many came: counts them anew
    void UpdateCompleteQuest();  // puts away what is done, and starts what that opens

    // Without an objective: the whole quest.
    bool IsCompleteQuest(int questId, int objId = 0) const;
    bool IsCurrentQuest(int questId, int objId = 0) const;

    // What the maps show. NONE stands for every type of quest, a shop or level of 0 for any.
    bool CanEnterSpot(int spotId) const;
    bool HasQuestOnTown(QuestType type, int townId, int shopId = 0) const;
    const QuestObjectiveDescriptor* GetQuestOnTown(QuestType type, int townId, int shopId = 0) const;
    bool HasQuestOnDungeon(QuestType type, int dungeonId, int levelId = 0) const;
    const QuestObjectiveDescriptor* GetQuestOnDungeon(QuestType type, int dungeonId, int levelId = 0) const;
    std::string GetQuestIcon(int dungeonId, int levelId) const;  // the sprite for a dungeon that has a quest
    std::string GetTownQuestIcon(int townId, int shopId) const;  // for a shop that has one
    std::string GetQuestText() const;                            // of all quests

    // The quest board. A screen keeps the list; the server's answer replaces what is in it, and then the callback runs.
    using QuestIds = std::shared_ptr<std::vector<int>>;
    using RewardItems = OrderedMap<std::shared_ptr<ItemBase>, int>;  // how many of each
    int DailyQuestCount() const { return _dailyQuestCount; }         // how many the player may still hand in today
    int DailyQuestRefresh() const { return _dailyQuestRefresh; }     // how often the board was changed today
    bool CanAddDailyQuest(int questId) const;
    std::vector<int> PickupQuests(int boardId, int level) const;  // a board to propose to the server
    void SendToQuestboardOpen(QuestIds questIds, ResultDelegate successFunc);
    void SendToQuestboardRefresh(QuestIds questIds, ResultDelegate successFunc);
    // Hands a quest in. What it takes and gives is booked before the callback. False when there is no such quest:
    // nothing is sent. The condition and the reward may be none.
    bool SendToQuestboardComplete(int questId, const QuestConditionDescriptor* conditionDesc,
                                  const QuestRewardDescriptor* rewardDesc, RewardItems rewardItemDict,
                                  ResultDelegate successFunc);

    // For developers. Nothing is sent, but for DeleteQuest.
    void Reset();                                 // back to the first quest
    void ClearQuest(int questId, int objId = 0);  // a whole quest goes with all that come before it
    void UnclearQuest(int questId);
    void ClearCurrentMainQuest();
    bool DeleteQuest(int questId);

private:
    using Progress = std::shared_ptr<QuestProgress>;

    Json GetJsonObject() const;
    std::vector<int> OngoingQuests() const;
    std::vector<int> DailyQuests() const;  // of those
    Progress Start(const QuestDescriptor& desc);
    void Finish(int questId);
    bool UpdateAvailableQuest();

    template <class Update>
    bool UpdateEach(Update update);
    template <class Update>
    bool Happen(Update update);
    template <class Look>
    auto Ask(QuestType type, Look look) const -> std::invoke_result_t<Look, const QuestProgress&>;

    // Every request keeps its own callback. Quests may send one at any time; it must not replace what a screen waits
    // for.
    void SendBoard(const char* name, QuestIds questIds, ResultDelegate successFunc);

    std::vector<int> _completedQuests;
    OrderedMap<int, Progress> _progressDict;
    int _dailyQuestCount = 0, _dailyQuestRefresh = 0;
};
