/*
 * Follows one running quest: a count for each objective, the ids of the completed ones, and the
 * current step, which is worked out from those ids. An event picks objectives that are current and
 * match its condition, and hands them to UpdateProgress, which counts, records completion, pays,
 * starts a scene, moves the step on and then tells the screens. Items are counted afresh from the
 * bags, while other events add one each. One of the two Setup methods has to run first, since the
 * rest reads the descriptor without a check.
 */
#include "account/quests/QuestProgress.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"
#include "account/quests/EventSceneStart.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/JsonHelper.h"
#include "data/store/TableManager.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/base/Log.h"
#include "shell/SceneManagerGame.h"

using engine::log::Error;
using engine::log::Info;
using engine::log::Warning;
using enum QuestConditionType;

namespace {

using Condition = QuestConditionDescriptor;

// Both kinds take their count from the bags. They differ at the end: GET_ITEM is completed for
// good, DELIVER_ITEM only as long as the count suffices.
bool WantsItems(const Condition& condition) { return condition._type == GET_ITEM || condition._type == DELIVER_ITEM; }

// Whether a condition lies there. A shop or level of 0 stands for any.
bool IsInTown(const Condition* condition, int townId, int shopId) {
    // A null condition lies nowhere, so an optional one can be passed in unchecked.
    return condition && condition->_townId == townId && (shopId == 0 || condition->_shopId == shopId);
}
bool IsInLevel(const Condition& condition, int levelId) { return levelId == 0 || condition._levelId == levelId; }

// All four must match exactly. Unlike in the two tests above, 0 doesn't stand for any.
bool IsInRoom(const Condition& condition, int dungeonId, int levelId, int floorId, int roomId) {
    return condition._dungeonId == dungeonId && condition._levelId == levelId && condition._floorId == floorId &&
           condition._roomId == roomId;
}

// If the player can't gain experience, that part is dropped, but gold and crystals are still paid.
void Pay(const QuestRewardDescriptor& reward) {
    EgoPlayer& player = EgoPlayer::Instance();
    if (reward._exp > 0 && player.CanGetExp()) player.GainExp(reward._exp);
    if (reward._gold > 0) player.GainGold(reward._gold);
    if (reward._crystal > 0) player.GainCrystal(reward._crystal);
}

// A stage that is being played goes there by itself when it hears of the scene; from anywhere else we do.
void StartStageScene(const EventSceneDescriptor& scene, const QuestObjectiveDescriptor* announced) {
    CustomEvent event(
        QuestManager::EXECUTE_EVENT_SCENE,
        {{"spotId", scene._dungeonId}, {"levelId", scene._levelId}, {"floorId", 0}, {"eventId", scene._id}});
    // Set only when an objective was completed for the scene; a scene on the way to one is
    // announced without it.
    if (announced) event.Set("objDesc", announced);
    EventManager::Instance().DispatchEvent(event);
    if (!SceneManagerGame::Instance()->IsIn(SceneManagerGame::States::Stage)) EnterEventStage(scene);
}

// With an objective: pays for it, and its banner tells of it, after the scene if there is one.
void ExecuteEventScene(int sceneId, const QuestObjectiveDescriptor* done) {
    const bool paysExp = EgoPlayer::Instance().CanGetExp();  // before the reward itself leads to the last level
    // Booked before the scene is looked up, so the reward doesn't depend on whether the scene can
    // be played.
    if (done && done->_reward) Pay(*done->_reward);
    UserlogManager::Instance().SendToSyncUserlog(true);
    if (sceneId == 0) {
        if (done)
            EventManager::Instance().DispatchEvent(
                {QuestManager::QUEST_OBJECTIVE_DONE, {{"objDesc", done}, {"paysExp", paysExp}}});
        return;
    }
    const EventSceneDescriptor* scene = ReadyEventScene(sceneId);
    if (!scene) return;
    // Only a scene with both a dungeon and a level has a stage to go to. If either is 0, it is
    // played from here.
    if (scene->_dungeonId && scene->_levelId) {
        StartStageScene(*scene, done);
        return;
    }
    // Sent without fields and before the scene begins, so listeners hear of it first.
    EventManager::Instance().DispatchEvent({QuestManager::EXECUTE_EVENT_SCENE});
    PlayEventScene(*scene, true, done, paysExp);
}

}  // namespace

void QuestProgress::Setup(const QuestDescriptor& questDesc) {
    // The address is kept, not a copy, so the descriptor has to outlive this object.
    _desc = &questDesc;
    for (const Objective& objective : questDesc._objectives) {
        if (_progress.Has(objective._id))
            Warning("Has Same QuestObjectiveDescriptor ID " + std::to_string(objective._id));
        else
            _progress.Add(objective._id, 0);
    }
    UpdateCurrentStep();
}

bool QuestProgress::Setup(const Json& questObj) {
    int id;
    JsonHelper::GetIntField(questObj, "id", id);
    _desc = TableManager::Instance().FindQuest(id);
    // The manager then throws this object away, so it may stay half set up.
    if (!_desc) return false;
    for (const Objective& objective : _desc->_objectives) {
        const std::string which = " questId=" + std::to_string(id) + " id=" + std::to_string(objective._id);
        if (_progress.Has(objective._id)) {
            Error("QuestObjectiveDescriptor DUPLICATED." + which);
            continue;
        }
        // Every objective gets a zero first. One that the saved state doesn't mention, because the
        // quest has gained it since, thus has an entry as well.
        _progress.Add(objective._id, 0);
        if (!objective._condition) Error("QuestObjectiveDescriptor Condition NOT FOUND." + which);
    }
    const Json *objectives, *counts;
    if (JsonHelper::GetObjectField(questObj, "objectives", objectives)) {
        JsonHelper::GetIntArrayField(*objectives, "complete_ids", _complete);
        if (JsonHelper::GetArrayField(*objectives, "progresses", counts)) {
            for (const Json& entry : *counts) {
                int objId, count;
                // An entry lacking its id or its count is passed over. An id that the quest
                // doesn't have is stored all the same and goes out again with GetJsonObject.
                if (JsonHelper::GetIntField(entry, "id", objId) && JsonHelper::GetIntField(entry, "count", count))
                    _progress[objId] = count;
            }
        }
    }
    // An update may ask for less than has been counted. The last one is still to come then: it completes and pays.
    for (const Objective& objective : _desc->_objectives) {
        const Condition* condition = objective._condition.get();
        // With 8 counted and only 5 wanted now, min(8, 4) leaves 4, and the next event makes it 5
        // and completes. Left at 8, the objective would be turned down by UpdateProgress each time
        // and stay open. DELIVER_ITEM is exempt, as its count may reach the wanted number without
        // completing it for good.
        if (condition && condition->_type != DELIVER_ITEM && !IsCompleteObjective(objective._id))
            _progress[objective._id] = std::min(Count(objective._id), condition->_count - 1);
    }
    // The step isn't saved. It follows from the completed ids, so this has to come after they are
    // read.
    UpdateCurrentStep();
    return true;
}

Json QuestProgress::GetJsonObject() const {
    Json counts = Json::array();
    for (const auto& [objId, count] : _progress) counts.push_back({{"id", objId}, {"count", count}});
    return {{"id", _desc->_id}, {"objectives", {{"complete_ids", _complete}, {"progresses", std::move(counts)}}}};
}

// Steps

int QuestProgress::LastStep() const {
    int last = 0;
    for (const Objective& objective : _desc->_objectives) last = std::max(last, objective._step);
    return last;
}

// Climbs from step 1 to the first step with an open objective. With steps 1, 1 and 2, it goes to 2
// when both of the first are complete, and to 3 when all are. Steps must follow each other without
// a gap: with 1 and 3 it stops at 2, warns, and the last objective can't become current. A DAILY
// quest stays at 1.
void QuestProgress::UpdateCurrentStep() {
    for (_currentStep = 1;; ++_currentStep) {
        bool hasObjective = false;
        for (const Objective& objective : _desc->_objectives) {
            if (objective._step != _currentStep) continue;
            if (!IsCompleteObjective(objective._id)) return;
            hasObjective = true;
        }
        if (_desc->_type == QuestType::DAILY) return;  // all that it wants, it wants at once
        if (!hasObjective) {
            // A done quest stands behind its last step.
            if (_currentStep <= LastStep()) Warning("QuestProgress FAILED. progress=" + GetJsonObject().dump());
            return;
        }
    }
}

bool QuestProgress::IsCompleteObjective(int objId) const { return std::ranges::count(_complete, objId) > 0; }

// The step opens its objectives together, and _prevObjectives sets an order among them. The hero
// isn't asked for, so screens can show what another hero has to do; UpdateProgress is where it is
// turned down.
bool QuestProgress::IsCurrentObjective(int objId) const {
    if (IsCompleteObjective(objId)) return false;
    return std::ranges::all_of(_desc->_objectives, [&](const Objective& objective) {
        return objective._id != objId ||
               (objective._step == _currentStep &&
                std::ranges::all_of(objective._prevObjectives, [this](int id) { return IsCompleteObjective(id); }));
    });
}

// With 5 wanted, a DELIVER_ITEM objective is done at a count of 5, and open again when one item is
// gone and a recount gives 4. It therefore doesn't enter the completed ids in UpdateProgress.
bool QuestProgress::IsDone(const Objective& objDesc) const {
    const Condition* condition = objDesc._condition.get();
    const bool delivers = condition && condition->_type == DELIVER_ITEM;  // done as long as the bag holds enough
    return IsCompleteObjective(objDesc._id) || (delivers && Count(objDesc._id) >= condition->_count);
}

bool QuestProgress::HasBegun() const {
    return !_complete.empty() || std::ranges::any_of(_progress, [](const auto& entry) { return entry.second > 0; });
}

// Asks about the objectives of all steps, not just the current one. A quest without objectives is
// complete at once.
bool QuestProgress::IsComplete() const {
    return std::ranges::all_of(_desc->_objectives, [this](const Objective& objective) { return IsDone(objective); });
}

// Progress

bool QuestProgress::UpdateProgress(const Objective& objDesc, bool executeEventScene) {
    // The objective must have a condition, and callers check beforehand whether it is current.
    // True means that the objective took the event, not that it is complete.
    const Condition& condition = *objDesc._condition;
    const bool delivers = condition._type == DELIVER_ITEM;
    if (objDesc._pcClass != ActorClass::ALL && objDesc._pcClass != EgoPlayer::Instance().CurrentClass()) return false;
    // What is full takes no more, which also ends the loop in CompleteObjective. DELIVER_ITEM goes
    // on, because its count can fall again.
    if (Count(objDesc._id) >= condition._count && !delivers) return false;

    // Items are recounted, and if the number is the same as before, it ends here: the answer is
    // true, but nothing is completed, paid or announced a second time.
    if (!WantsItems(condition))
        ++_progress[objDesc._id];
    else if (!UpdateGetItemProgress(objDesc))
        return true;

    const int count = Count(objDesc._id);
    const bool complete = count >= condition._count;
    if (complete) {
        // Recorded before the payment below. Paying can set off further events, and for those this
        // objective must no longer be current.
        if (!delivers) _complete.push_back(objDesc._id);
        Info("OBJECTIVE COMPLETED ! questId=" + std::to_string(_desc->_id) + ", objId=" + std::to_string(objDesc._id));
        if (_desc->_type != QuestType::DAILY) {  // the quest board pays for those
            if (executeEventScene) ExecuteEventScene(objDesc._sceneId, &objDesc);
            // After the reward and the start of the scene, so that what these set off can't yet
            // count for the next step.
            UpdateCurrentStep();
        }
    }
    // Sent last, so that a listener who reads the quest anew finds the completed id and the new
    // step.
    EventManager::Instance().DispatchEvent(
        {QuestManager::QUEST_OBJECTIVE_UPDATED,
         {{"objectiveDesc", &objDesc}, {"complete", complete}, {"progress", count}}});
    return true;
}

bool QuestProgress::UpdateGetItemProgress(const Objective& objDesc) {
    const Condition& wanted = *objDesc._condition;
    int count = 0;
    for (const auto& slot : EgoPlayer::Instance().GetItemBag(wanted._itemType).Slots())
        if (!slot->IsEmpty() && slot->Item()->IsA(wanted._itemType, wanted._itemId)) count += slot->Count();
    // Stores the new number and compares it with the old one in one go. Stacks of 3 and 2 give 5:
    // true if 4 was stored, false if it was 5 already.
    return std::exchange(_progress[objDesc._id], count) != count;
}

// Looks only at the first current objective that wants items. The type is tested last, so
// DELIVER_ITEM is counted too but answers false and causes no sync by itself. GET_ITEM answers
// true even if its number hasn't changed.
bool QuestProgress::UpdateCurrentItemProgress() {
    const Objective* objective = FindCurrent(WantsItems);
    return objective && UpdateProgress(*objective, true) && objective->_condition->_type == GET_ITEM;
}

bool QuestProgress::LookIntoBags(bool forScene) {
    bool found = false;
    for (const Objective& objective : _desc->_objectives) {
        const Condition* condition = objective._condition.get();
        const bool isMeant = condition && condition->_type == GET_ITEM && (objective._sceneId != 0) == forScene;
        // Asked anew for each objective, since completing one may move the step on and open
        // another further down the list.
        if (!isMeant || !IsCurrentObjective(objective._id)) continue;
        UpdateProgress(objective, true);
        // Only completion counts as found, not a higher number. The loop in QuestManager::Happen
        // relies on this to come to an end.
        found |= IsCompleteObjective(objective._id);
        // One scene at a time; other finds with a scene wait for the next call.
        if (found && forScene) break;
    }
    return found;
}

// Passes false, so neither the reward nor the scene follows. With 2 of 5 counted, three calls
// bring it to 5 and the fourth is refused. An item objective is merely recounted, and completes
// only if the bag holds enough.
void QuestProgress::CompleteObjective(int objId) {
    for (const Objective& objective : _desc->_objectives) {
        if (objective._id != objId || !objective._condition) continue;
        // Items are counted, not added up: once is enough, and more often would never end.
        while (UpdateProgress(objective, false) && !WantsItems(*objective._condition)) {
        }
    }
}

// What happens in the game

template <class Test>
const QuestObjectiveDescriptor* QuestProgress::FindCurrent(Test test) const {
    // The test is called only with a condition that exists, so tests needn't check for null. The
    // order in the descriptor decides which of several matches is taken.
    for (const Objective& objective : _desc->_objectives)
        if (objective._condition && IsCurrentObjective(objective._id) && test(*objective._condition)) return &objective;
    return nullptr;
}

template <class Test>
bool QuestProgress::AdvanceFirst(QuestConditionType type, Test test) {
    const Objective* objective =
        FindCurrent([&](const Condition& condition) { return condition._type == type && test(condition); });
    if (objective) UpdateProgress(*objective, true);
    // True if an objective matched, even if UpdateProgress turned it down because it belongs to
    // another hero. AdvanceEvery, in contrast, answers whether one really took the event.
    return objective;
}

// Those that are open now. What one of them opens begins with the next time.
template <class Test>
bool QuestProgress::AdvanceEvery(QuestConditionType type, Test test) {
    // Collected before the first is advanced. If objective 2 waits for objective 1 and wants the
    // same monster, the kill that completes 1 leaves 2 at zero.
    std::vector<const Objective*> open;
    for (const Objective& objective : _desc->_objectives) {
        const Condition* condition = objective._condition.get();
        if (condition && condition->_type == type && test(*condition) && IsCurrentObjective(objective._id))
            open.push_back(&objective);
    }
    bool advanced = false;
    for (const Objective* objective : open) advanced |= UpdateProgress(*objective, true);
    return advanced;
}

bool QuestProgress::UpdateEnterWorld() {
    return AdvanceFirst(ENTER_WORLD, [](const Condition&) { return true; });
}

bool QuestProgress::UpdateEnterTown(int townId, int shopId) {
    for (const Objective& objective : _desc->_objectives) {
        if (!objective._condition || !IsCurrentObjective(objective._id)) continue;
        const auto isHere = [&](const Condition* condition) {
            return condition && condition->_townId == townId && condition->_shopId == shopId;
        };
        // On the way to the objective, a scene may wait that changes nothing.
        if (isHere(objective._optionalCondition.get())) {
            // Without an objective nothing is paid or recorded, so the scene comes again on each
            // visit as long as the objective stays current.
            ExecuteEventScene(objective._optionalCondition->_sceneId, nullptr);
            return true;
        }
        if (objective._condition->_type == ENTER_TOWN && isHere(objective._condition.get())) {
            UpdateProgress(objective, true);
            return true;
        }
    }
    return false;
}

bool QuestProgress::UpdateEnterDungeon(int dungeonId, int levelId, int floorId, int roomId) {
    return AdvanceFirst(ENTER_DUNGEON, [&](const Condition& condition) {
        return IsInRoom(condition, dungeonId, levelId, floorId, roomId);
    });
}

bool QuestProgress::UpdateKillMonster(int monsterId) {
    return AdvanceEvery(KILL_MONSTER, [&](const Condition& condition) { return condition._monsterId == monsterId; });
}

// A room isn't part of the match: the gimmick counts anywhere on that floor.
bool QuestProgress::UpdateActiveGimmick(int gimmickCatId, int dungeonId, int levelId, int floorId) {
    return AdvanceEvery(ACTIVE_GIMMICK, [&](const Condition& condition) {
        return condition._gimmickCategoryId == gimmickCatId && condition._dungeonId == dungeonId &&
               condition._levelId == levelId && condition._floorId == floorId;
    });
}

bool QuestProgress::UpdateClearRoom(int dungeonId, int levelId, int floorId, int roomId) {
    return AdvanceEvery(CLEAR_ROOM, [&](const Condition& condition) {
        return IsInRoom(condition, dungeonId, levelId, floorId, roomId);
    });
}

// How many items came isn't passed in, because UpdateProgress counts the bag. The items must
// therefore lie there before this is called. DELIVER_ITEM is counted as well, but answers false,
// as in UpdateCurrentItemProgress.
bool QuestProgress::UpdateGetItem(ItemDescriptor::ItemType itemType, int itemId) {
    const Objective* objective = FindCurrent([&](const Condition& condition) {
        return WantsItems(condition) && condition._itemType == itemType && condition._itemId == itemId;
    });
    if (objective) UpdateProgress(*objective, true);
    return objective && objective->_condition->_type == GET_ITEM;
}

bool QuestProgress::UpdateGetSkill(int skillSetId) {
    return AdvanceEvery(GET_SKILL, [&](const Condition& condition) { return condition._skillSetId == skillSetId; });
}

// What screens show

std::string QuestProgress::GetQuestText() const {
    const char* color = _desc->_type == QuestType::DAILY  ? "[29E8FF]"
                        : _desc->_type == QuestType::MAIN ? "[F3EEA8]"
                                                          : "[50DE90]";
    std::string text = color + _desc->LocalizedName();
    // Left out for quests with a single step. In the second of three it reads " (2/3)".
    if (const int last = LastStep(); last > 1)
        text += " (" + std::to_string(_currentStep) + "/" + std::to_string(last) + ")";
    text += "[FFFFFF]";
    for (const Objective& objective : _desc->_objectives) {
        if (objective._step != _currentStep) continue;
        // Completed objectives of this step stay listed, in a colour of their own. One that still
        // waits for a predecessor fits neither branch and isn't shown.
        if (IsDone(objective)) {
            text += "\n[1EFF00] -" + objective.LocalizedName() + "[FFFFFF]";
        } else if (IsCurrentObjective(objective._id)) {
            text += "\n -" + objective.LocalizedName();
            // Without a condition, or with only one wanted, no count is shown. With 3 of 5 it
            // reads " (3/5)".
            const int wanted = objective._condition ? objective._condition->_count : 1;
            if (wanted >= 2) text += " (" + std::to_string(Count(objective._id)) + "/" + std::to_string(wanted) + ")";
        }
    }
    return text;
}

// Wider than GetQuestOnTown, as it also takes optional conditions. It can be true where the other
// gives null, and GetTownQuestIcon builds on that.
bool QuestProgress::HasQuestOnTown(int townId, int shopId) const {
    return std::ranges::any_of(_desc->_objectives, [&](const Objective& objective) {
        return objective._condition && IsCurrentObjective(objective._id) &&
               (IsInTown(objective._condition.get(), townId, shopId) ||
                IsInTown(objective._optionalCondition.get(), townId, shopId));
    });
}

const QuestObjectiveDescriptor* QuestProgress::GetQuestOnTown(int townId, int shopId) const {
    return FindCurrent([&](const Condition& condition) { return IsInTown(&condition, townId, shopId); });
}

bool QuestProgress::HasQuestOnDungeon(int dungeonId, int levelId) const {
    return FindCurrent(
        [&](const Condition& condition) { return condition._dungeonId == dungeonId && IsInLevel(condition, levelId); });
}

const QuestObjectiveDescriptor* QuestProgress::GetQuestOnDungeon(int dungeonId, int levelId) const {
    return FindCurrent([&](const Condition& condition) {
        // A dungeon of 0 stands for any here, and conditions that name no dungeon are then left
        // out.
        return (dungeonId ? condition._dungeonId == dungeonId : condition._dungeonId != 0) &&
               IsInLevel(condition, levelId);
    });
}
