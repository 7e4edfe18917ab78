/*
 * Keeps the player's quests in two places, a list of finished ids and a map of running ones, and
 * moves them from the second to the first. An event in the game goes through Happen: every running
 * quest hears of it, the complete ones are put away, quests whose predecessors are all finished
 * begin, and the whole state is sent to the server if a quest took the event. A plain recount of
 * items goes through UpdateEach alone and neither puts away nor starts a quest. Updating one quest
 * can pay rewards and dispatch events, so these loops walk a copy of the ids and not the map.
 */
#include "account/quests/QuestManager.h"

#include <algorithm>
#include <array>
#include <functional>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/JsonHelper.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"

using engine::log::Error;
using engine::log::Info;
using engine::log::Warning;

namespace {

// Reset starts this quest alone. If the quest table doesn't know the id, the player is left
// without a quest until the next UpdateCompleteQuest.
constexpr int FIRST_QUEST = 1001;

// For callers to whom an unknown id is an error worth logging. CanEnterSpot and ClearQuest ask the
// table directly and pass over such an id in silence.
const QuestDescriptor* FindQuest(int questId) {
    const QuestDescriptor* desc = TableManager::Instance().FindQuest(questId);
    if (!desc) Error("desc is null - questId: " + std::to_string(questId));
    return desc;
}

bool Has(const std::vector<int>& ids, int id) { return std::ranges::count(ids, id) > 0; }

// The mark of the hero who alone can do it, or else the other one.
const char* IconOf(const QuestObjectiveDescriptor* objective, const char* otherwise) {
    // A null objective fails both tests and gets the other mark, so a search that found nothing
    // can be passed on as it is.
    if (objective && objective->_pcClass == ActorClass::FIGHTER) return "icon_main_knight";
    return objective && objective->_pcClass == ActorClass::ARCHER ? "icon_main_archer" : otherwise;
}

void TellOfQuests() { EventManager::Instance().DispatchEvent({QuestManager::QUEST_OBJECTIVE_UPDATED}); }

}  // namespace

// Nothing is started or announced here. Quests that are open but not in the reply begin with the
// first UpdateCompleteQuest.
void QuestManager::Setup(const Json& rootQuestObj) {
    JsonHelper::GetIntArrayField(rootQuestObj, "complete_quest_ids", _completedQuests);
    const Json* ongoing;
    if (!JsonHelper::GetArrayField(rootQuestObj, "ongoing_quests", ongoing)) return;
    for (const Json& questObj : *ongoing) {
        const auto progress = std::make_shared<QuestProgress>();
        // An entry that the quest table doesn't know is dropped, and as each sync sends the whole
        // state, it is missing from the next one too.
        if (progress->Setup(questObj)) _progressDict[progress->Desc()->_id] = progress;
    }
}

// Writes the same keys that Setup reads, so the two must change together.
Json QuestManager::GetJsonObject() const {
    Json ongoing = Json::array();
    for (const auto& [id, progress] : _progressDict) ongoing.push_back(progress->GetJsonObject());
    return {{"complete_quest_ids", _completedQuests}, {"ongoing_quests", std::move(ongoing)}};
}

// Starting, finishing

QuestManager::Progress QuestManager::Start(const QuestDescriptor& desc) {
    const auto progress = std::make_shared<QuestProgress>();
    progress->Setup(desc);
    // Replaces a progress that is already there, with all its counts. Who wants to keep a running
    // quest has to look first, as UpdateAvailableQuest does.
    _progressDict[desc._id] = progress;
    return progress;
}

// Works for a quest that never ran as well, which ClearQuest needs. The check keeps an id from
// standing in the list twice.
void QuestManager::Finish(int questId) {
    _progressDict.Remove(questId);
    if (!Has(_completedQuests, questId)) _completedQuests.push_back(questId);
}

bool QuestManager::AddQuest(int questId) {
    const QuestDescriptor* desc = FindQuest(questId);
    if (!desc) return false;
    // Held by a pointer of its own: counting the items may pay and dispatch events, and the entry
    // in the map may be gone before it returns.
    const Progress progress = Start(*desc);
    progress->UpdateCurrentItemProgress();  // what it wants may lie in the bags already
    TellOfQuests();
    return true;
}

// True means that the table knows the quest, not that it was running. It isn't recorded as
// finished, so a MAIN or SUB quest whose predecessors are done begins again from zero with the
// next UpdateAvailableQuest.
bool QuestManager::RemoveQuest(int questId) {
    if (!FindQuest(questId)) return false;
    _progressDict.Remove(questId);
    TellOfQuests();
    return true;
}

void QuestManager::UpdateCompleteQuest() {
    bool changed = false;
    for (const int id : OngoingQuests()) {
        const QuestProgress& progress = *_progressDict.Get(id);
        // The quest board takes the daily ones.
        if (!progress.IsComplete() || progress.Desc()->_type == QuestType::DAILY) continue;
        // Takes the entry out of the map, so "progress" must not be read after this.
        Finish(id);
        changed = true;
    }
    // Comes after the loop so that a follower begins in the same call: if quest 2 has only quest 1
    // before it, finishing 1 above starts 2 here. Written with |= because it has to run even when
    // "changed" is already true.
    changed |= UpdateAvailableQuest();
    if (changed) TellOfQuests();
}

bool QuestManager::UpdateAvailableQuest() {
    bool started = false;
    for (const auto& [id, desc] : TableManager::Instance().Quests()) {
        // Quests of other types begin only through AddQuest.
        if (desc._type != QuestType::MAIN && desc._type != QuestType::SUB) continue;
        if (_progressDict.Has(id) || Has(_completedQuests, id)) continue;
        // A quest with no predecessors passes at once. One with 7 and 9 before it waits until both
        // are in the finished list.
        if (!std::ranges::all_of(desc._prevQuests, [this](int prev) { return Has(_completedQuests, prev); })) continue;
        Info("New quest added. id=" + std::to_string(id));
        // The bags aren't looked into here, unlike in AddQuest. Happen does that once it has seen
        // a change.
        Start(desc);
        started = true;
    }
    return started;
}

// What happens in the game

std::vector<int> QuestManager::OngoingQuests() const {
    std::vector<int> ids;
    for (const auto& [id, progress] : _progressDict) ids.push_back(id);
    return ids;
}

// A quest that moves may pay, which makes more happen: others may come and go meanwhile.
template <class Update>
bool QuestManager::UpdateEach(Update update) {
    bool changed = false;
    for (const int id : OngoingQuests()) {
        // The shared pointer keeps the quest alive while it updates, even if its entry is removed
        // meanwhile. Each quest gets its turn, whatever those before it answered: one kill can
        // count for two quests.
        if (const Progress progress = _progressDict.Get(id))
            changed |= update(*progress);
        else
            Warning("Progress questId is NOT FOUND. questId=" + std::to_string(id));
    }
    return changed;
}

template <class Update>
bool QuestManager::Happen(Update update) {
    // Tells whether a quest took the event. Quests that merely begin below don't count, so they
    // alone cause no sync.
    const bool changed = UpdateEach(update);
    // What has opened may ask for something that lies in the bags already, and so may what that opens.
    do UpdateCompleteQuest();
    while (changed && UpdateEach([](QuestProgress& quest) { return quest.LookIntoBags(false); }));
    // Once for the whole chain. Say A is finished and opens B, whose items are in the bags: the
    // second round puts B away and opens C, the third finds nothing more, and only then is the
    // state sent.
    if (changed) SendToSyncQuest();
    return changed;
}

bool QuestManager::UpdateEnterWorld() { return Happen(std::mem_fn(&QuestProgress::UpdateEnterWorld)); }

bool QuestManager::UpdateEnterTown(int townId, int shopId) {
    return Happen([&](QuestProgress& quest) { return quest.UpdateEnterTown(townId, shopId); });
}

bool QuestManager::UpdateEnterDungeon(int dungeonId, int levelId, int floorId, int roomId) {
    return Happen([&](QuestProgress& quest) { return quest.UpdateEnterDungeon(dungeonId, levelId, floorId, roomId); });
}

bool QuestManager::PlayFoundScene() {
    // Shared by all quests of this pass: once one has completed a find that has a scene, the
    // others are no longer asked, so two scenes can't start together.
    bool plays = false;
    return Happen([&](QuestProgress& quest) { return plays = plays || quest.LookIntoBags(true); });
}

void QuestManager::UpdateKillMonster(int monsterId, int, int, int) {  // wherever that was
    Happen([&](QuestProgress& quest) { return quest.UpdateKillMonster(monsterId); });
}

void QuestManager::UpdateActiveGimmick(int gimmickCatId, int dungeonId, int levelId, int floorId) {
    Happen([&](QuestProgress& quest) { return quest.UpdateActiveGimmick(gimmickCatId, dungeonId, levelId, floorId); });
}

void QuestManager::UpdateClearRoom(int dungeonId, int levelId, int floorId, int roomId) {
    Happen([&](QuestProgress& quest) { return quest.UpdateClearRoom(dungeonId, levelId, floorId, roomId); });
}

void QuestManager::UpdateGetItem(ItemDescriptor::ItemType itemType, int itemId) {
    Happen([&](QuestProgress& quest) { return quest.UpdateGetItem(itemType, itemId); });
}

void QuestManager::UpdateGetSkill(int skillSetId) {
    Happen([&](QuestProgress& quest) { return quest.UpdateGetSkill(skillSetId); });
}

void QuestManager::UpdateItemProgress() {
    // Without Happen, a quest completed by this count stays in the map until the next
    // UpdateCompleteQuest.
    if (UpdateEach(std::mem_fn(&QuestProgress::UpdateCurrentItemProgress))) SendToSyncQuest();
}

void QuestManager::SendToSyncQuest(ResultDelegate successFunc) {
    SendWithoutLog("quest_sync", {{"quest_info", GetJsonObject()}}, OnResult(std::move(successFunc)));
}

// What screens ask

bool QuestManager::IsCompleteQuest(int questId, int objId) const {
    // The counts of a finished quest are gone, so it answers true for whatever objective is asked.
    if (Has(_completedQuests, questId)) return true;
    const Progress* progress = _progressDict.Find(questId);
    // Without an objective, a running quest answers false even if all its objectives are done: it
    // has to go through Finish first.
    return objId && progress && (*progress)->IsCompleteObjective(objId);
}

bool QuestManager::IsCurrentQuest(int questId, int objId) const {
    const Progress* progress = _progressDict.Find(questId);
    return progress && (!objId || (*progress)->IsCurrentObjective(objId));
}

bool QuestManager::CanEnterSpot(int spotId) const {
    for (const auto& [id, progress] : _progressDict)
        if (progress->Desc()->_spotEnable == spotId) return true;
    // A running quest has opened the spot above, whatever the finished ones say. Among these, the
    // first in the list that names the spot decides, and later ones aren't asked.
    for (const int id : _completedQuests) {
        const QuestDescriptor* desc = TableManager::Instance().FindQuest(id);
        if (desc && desc->_spotEnable == spotId) return !desc->_clearSpotDisable;
    }
    return false;
}

// The first thing that a quest of that type finds.
template <class Look>
auto QuestManager::Ask(QuestType type, Look look) const -> std::invoke_result_t<Look, const QuestProgress&> {
    for (const auto& [id, progress] : _progressDict) {
        if (type != QuestType::NONE && progress->Desc()->_type != type) continue;
        if (const auto found = look(*progress)) return found;
    }
    // An empty result in the caller's own type: false for the Has queries, null for the Get
    // queries.
    return {};
}

bool QuestManager::HasQuestOnTown(QuestType type, int townId, int shopId) const {
    return Ask(type, [&](const QuestProgress& quest) { return quest.HasQuestOnTown(townId, shopId); });
}

const QuestObjectiveDescriptor* QuestManager::GetQuestOnTown(QuestType type, int townId, int shopId) const {
    return Ask(type, [&](const QuestProgress& quest) { return quest.GetQuestOnTown(townId, shopId); });
}

bool QuestManager::HasQuestOnDungeon(QuestType type, int dungeonId, int levelId) const {
    return Ask(type, [&](const QuestProgress& quest) { return quest.HasQuestOnDungeon(dungeonId, levelId); });
}

const QuestObjectiveDescriptor* QuestManager::GetQuestOnDungeon(QuestType type, int dungeonId, int levelId) const {
    return Ask(type, [&](const QuestProgress& quest) { return quest.GetQuestOnDungeon(dungeonId, levelId); });
}

std::string QuestManager::GetQuestIcon(int dungeonId, int levelId) const {
    if (GetQuestOnDungeon(QuestType::MAIN, dungeonId, levelId)) return "icon_main";
    // Asked without a level, so a SUB quest anywhere in the dungeon counts. The fallback is
    // returned even if there is none.
    return IconOf(GetQuestOnDungeon(QuestType::SUB, dungeonId), "icon_main_subquest");
}

// A hero's own mark only where nothing waits for both.
std::string QuestManager::GetTownQuestIcon(int townId, int shopId) const {
    const auto isForBoth = [&](const QuestProgress& quest) {
        const QuestObjectiveDescriptor* objective = quest.GetQuestOnTown(townId, shopId);
        // A quest may be here only through an optional condition. Then GetQuestOnTown gives null,
        // and it counts as one for both.
        return quest.HasQuestOnTown(townId, shopId) && (!objective || objective->_pcClass == ActorClass::ALL);
    };
    const bool any = Ask(QuestType::NONE, isForBoth);
    return IconOf(any ? nullptr : GetQuestOnTown(QuestType::NONE, townId, shopId), "icon_main");
}

// Where there is too little room for all, those that only another hero can do are missed least.
std::string QuestManager::GetQuestText() const {
    static constexpr std::array order = {QuestType::MAIN, QuestType::DAILY, QuestType::SUB};
    const auto rank = [](const Progress& progress) {
        const QuestDescriptor& quest = *progress->Desc();
        const bool isOthers = quest._class != ActorClass::ALL && quest._class != EgoPlayer::Instance().CurrentClass();
        // False sorts before true, so the hero comes first and the type second: a SUB quest of
        // one's own (false, 2) stands before a MAIN quest of another hero (true, 0). A type
        // missing from "order" gets 3 and comes last in its group.
        return std::pair(isOthers, std::ranges::find(order, quest._type) - order.begin());
    };
    std::vector<Progress> listed;
    for (const auto& [id, progress] : _progressDict) listed.push_back(progress);
    std::ranges::stable_sort(listed, {}, rank);
    std::string text;
    for (const Progress& progress : listed) text += progress->GetQuestText() + "\n";
    return text;
}

// For developers

void QuestManager::Reset() {
    _completedQuests.clear();
    _progressDict.clear();
    if (const QuestDescriptor* first = FindQuest(FIRST_QUEST)) Start(*first);
    TellOfQuests();
}

void QuestManager::ClearQuest(int questId, int objId) {
    if (objId) {
        if (const Progress progress = _progressDict.Get(questId)) progress->CompleteObjective(objId);
    } else {
        std::vector<int> cleared = {questId};  // several ways may lead to one quest
        // By index, and with a copy of the id below, because push_back may move the vector's
        // contents. If 5 needs 3 and 4, and both need 1, the list grows to 5, 3, 4, 1. The test
        // for ids already listed also ends a circle of predecessors.
        for (std::size_t i = 0; i < cleared.size(); ++i) {
            const int id = cleared[i];
            if (!Has(_completedQuests, id)) Info("Quest Clear ! id=" + std::to_string(id));
            Finish(id);
            if (const QuestDescriptor* desc = TableManager::Instance().FindQuest(id))
                for (const int prev : desc->_prevQuests)
                    if (!Has(cleared, prev)) cleared.push_back(prev);
        }
    }
    UpdateCompleteQuest();
}

void QuestManager::UnclearQuest(int questId) {
    // Quests that follow this one stay as they are. It begins anew with the next
    // UpdateCompleteQuest if it is a MAIN or SUB quest and its predecessors are still finished.
    if (std::erase(_completedQuests, questId)) Info("Quest Unclear ! id=" + std::to_string(questId));
}

void QuestManager::ClearCurrentMainQuest() {
    for (const auto& [id, progress] : _progressDict) {
        if (progress->Desc()->_type != QuestType::MAIN) continue;
        Finish(int{id});
        // The loop must end here, for Finish has removed the very entry that it stands on.
        break;
    }
    UpdateCompleteQuest();
}

bool QuestManager::DeleteQuest(int questId) {
    // Both removals run, whatever the first one finds. The quest table isn't asked, so an id that
    // it doesn't know can be deleted too.
    const bool wasOngoing = _progressDict.Remove(questId), wasComplete = std::erase(_completedQuests, questId);
    if (!wasOngoing && !wasComplete) return false;
    SendToSyncQuest();
    return true;
}
