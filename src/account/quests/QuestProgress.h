#pragma once

#include <string>
#include <vector>

#include "core/OrderedMap.h"
#include "data/economy/QuestDescriptor.h"
#include "engine/base/Json.h"

// How far one quest of the player is. Its QuestManager tells it what happens in the game; it counts, completes
// objectives step by step, pays for them and starts their event scenes.
class QuestProgress final {
public:
    using Objective = QuestObjectiveDescriptor;

    void Setup(const QuestDescriptor& questDesc);  // starts now
    bool Setup(const Json& questObj);              // goes on where GetJsonObject was; false when there is no such quest
    Json GetJsonObject() const;

    const QuestDescriptor* Desc() const { return _desc; }
    int CurrentStep() const { return _currentStep; }
    bool HasBegun() const;  // something has been done for it
    bool IsComplete() const;
    bool IsCompleteObjective(int objId) const;
    bool IsCurrentObjective(int objId) const;
    int Count(int objId) const { return _progress.Get(objId); }

    // Each answers whether the server should hear of it. The first three: whether the quest took the event for its own.
    bool UpdateEnterWorld();
    bool UpdateEnterTown(int townId, int shopId);
    bool UpdateEnterDungeon(int dungeonId, int levelId, int floorId, int roomId);
    bool UpdateKillMonster(int monsterId);
    bool UpdateActiveGimmick(int gimmickCatId, int dungeonId, int levelId, int floorId);
    bool UpdateClearRoom(int dungeonId, int levelId, int floorId, int roomId);
    bool UpdateGetItem(ItemDescriptor::ItemType itemType, int itemId);
    bool UpdateGetSkill(int skillSetId);
    bool UpdateCurrentItemProgress();   // counts what the bags hold for the first open objective that wants items
    bool LookIntoBags(bool forScene);   // for all open finds, or the first that starts a scene: whether one is done
    void CompleteObjective(int objId);  // for developers: without a reward or a scene

    std::string GetQuestText() const;  // its lines of the quest text, with colour marks

    // The open objectives at a place. A shop or level of 0 stands for any.
    bool HasQuestOnTown(int townId, int shopId) const;
    const Objective* GetQuestOnTown(int townId, int shopId) const;
    bool HasQuestOnDungeon(int dungeonId, int levelId) const;
    const Objective* GetQuestOnDungeon(int dungeonId, int levelId) const;  // a dungeon of 0: in any dungeon

private:
    using Condition = QuestConditionDescriptor;

    template <class Test>
    const Objective* FindCurrent(Test test) const;  // the first open objective whose condition passes
    template <class Test>
    bool AdvanceFirst(QuestConditionType type, Test test);
    template <class Test>
    bool AdvanceEvery(QuestConditionType type, Test test);

    bool UpdateProgress(const Objective& objDesc, bool executeEventScene);
    bool UpdateGetItemProgress(const Objective& objDesc);
    bool IsDone(const Objective& objDesc) const;
    void UpdateCurrentStep();
    int LastStep() const;

    const QuestDescriptor* _desc = nullptr;
    std::vector<int> _complete;      // ids of objectives, as they were completed
    OrderedMap<int, int> _progress;  // objective → count
    int _currentStep = 1;
};
