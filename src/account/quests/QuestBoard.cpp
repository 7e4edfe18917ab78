// The quest board: the part of the QuestManager that deals with daily quests.

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/quests/QuestManager.h"
#include "core/JsonHelper.h"
#include "data/economy/Prices.h"
#include "data/economy/QuestBoardDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "shell/Tell.h"

// The server's number counts up to 5: with 8 allowed, the limit is 5; with 3 allowed and 3 taken,
// there is no room. Finished quests that wait to be handed in still take up a place. After
// SendToQuestboardOpen the number is 0, so this refuses every quest until the answer is there.
bool QuestManager::CanAddDailyQuest(int questId) const {
    constexpr int most = 5;
    const int ongoing = static_cast<int>(DailyQuests().size());
    return !_progressDict.Has(questId) && ongoing < std::min(most, _dailyQuestCount);
}

std::vector<int> QuestManager::DailyQuests() const {
    std::vector<int> ids;
    for (const auto& [id, progress] : _progressDict)
        if (progress->Desc()->_type == QuestType::DAILY) ids.push_back(id);
    return ids;
}

std::vector<int> QuestManager::PickupQuests(int boardId, int level) const {
    constexpr int draws = 100;
    const TableManager& tables = TableManager::Instance();
    const QuestBoardInfoDescriptor* board = tables.FindQuestBoardInfo(boardId, level);
    if (!board) return {};

    // Those that wait to be handed in, those that are under way, and then new ones, each of a category of its own.
    std::vector<int> questIds = DailyQuests(), categories;
    // Stable, so that within each of the two groups the quests keep the order of the progress
    // list.
    std::ranges::stable_partition(questIds, [this](int id) { return _progressDict.Get(id)->IsComplete(); });
    for (const int id : questIds) categories.push_back(_progressDict.Get(id)->Desc()->_category);
    for (const QuestBoardSlotDescriptor& slot : board->_slotList) {
        int left = slot._count;
        // A draw may give an unknown quest, one that isn't daily, or a category that is already on
        // the board, and each of these uses up a try. The limit ends the search when too few
        // categories are left: a slot for 2 quests with just one free category gets one quest
        // after 100 draws.
        for (int i = 0; i < draws && left > 0; ++i) {
            const QuestDescriptor* desc = tables.FindQuest(slot.PickQuestId());
            if (!desc || desc->_type != QuestType::DAILY) continue;
            if (std::ranges::count(categories, desc->_category)) continue;
            questIds.push_back(desc->_id);
            categories.push_back(desc->_category);
            --left;
        }
    }
    return questIds;
}

void QuestManager::SendToQuestboardOpen(QuestIds questIds, ResultDelegate successFunc) {
    _dailyQuestCount = 0;  // nothing can be taken before the server has told how many
    SendBoard("questboard_open", std::move(questIds), std::move(successFunc));
}

void QuestManager::SendToQuestboardRefresh(QuestIds questIds, ResultDelegate successFunc) {
    const auto refreshed = [this, successFunc](const Json& reply) {
        // SendBoard has already taken over the new number of refreshes, which includes this one.
        // The price goes by those before it: if the server answers 3, the price for 2 is paid.
        const int before = _dailyQuestRefresh - 1;
        EgoPlayer::Instance().Pay({.crystal = economy::QuestBoardPrice(TableManager::Instance(), before)});
        successFunc(reply);
    };
    SendBoard("questboard_refresh", std::move(questIds), engine::Bind(this, refreshed));
}

// The list is both question and answer. Its ids go out with the request, and the reply's ids
// replace them in the same list, so whoever holds it sees what the server has settled on. Without
// ids in the reply it ends up empty.
void QuestManager::SendBoard(const char* name, QuestIds questIds, ResultDelegate successFunc) {
    const auto answered = [this, questIds, successFunc](const Json& reply) {
        questIds->clear();
        const Json* ids;
        if (JsonHelper::GetArrayField(reply, "daily_quest_ids", ids))
            for (const Json& id : *ids)
                if (id.is_number_integer()) questIds->push_back(id.get<int>());
        JsonHelper::GetIntField(reply, "daily_quest_count", _dailyQuestCount);
        JsonHelper::GetIntField(reply, "daily_quest_refresh", _dailyQuestRefresh);
        // Called after the counts are stored, because SendToQuestboardRefresh works out its price
        // from them.
        successFunc(reply);
    };
    SendRequest(name, {{"daily_quest_ids", *questIds}}, OnResult(answered));
}

// False means that nothing was sent: the quest or a reward isn't known. True says only that the
// request is on its way; whether it succeeds shows in the answer. The condition and the reward may
// be null, for a quest that takes or pays nothing.
bool QuestManager::SendToQuestboardComplete(int questId, const QuestConditionDescriptor* conditionDesc,
                                            const QuestRewardDescriptor* rewardDesc, RewardItems rewardItemDict,
                                            ResultDelegate successFunc) {
    if (!TableManager::Instance().FindQuest(questId)) return false;
    // A null key stands for an item that couldn't be made. It has to be caught here, since the
    // loop below dereferences each item.
    if (rewardItemDict.Has(nullptr)) {
        engine::log::Error("A reward is UNKNOWN. questId=" + std::to_string(questId));
        return false;
    }
    const bool delivers = conditionDesc && conditionDesc->_type == QuestConditionType::DELIVER_ITEM;
    const int gold = rewardDesc ? rewardDesc->_gold : 0, crystal = rewardDesc ? rewardDesc->_crystal : 0;
    Json fields = {{"quest_id", questId}, {"gold", gold}, {"crystal", crystal}};
    // "material_items" is there only for a delivery, whereas "reward_items" is always sent, if
    // need be as an empty list.
    if (delivers)
        fields["material_items"].push_back(
            InventoryManager::MakeNeedJson(conditionDesc->_itemType, conditionDesc->_itemId, conditionDesc->_count));
    Json& rewards = fields["reward_items"] = Json::array();
    InventoryManager::ItemList items;
    for (const auto& [item, count] : rewardItemDict) {
        rewards.push_back(InventoryManager::MakeRewardJson(*item, count));
        items.push_back(item);
    }

    // The condition is captured as a pointer, so it must stay valid until the answer comes. The
    // items are the same objects that the request described, and go to the inventory together with
    // the reply.
    const auto answered = [=, this](bool succeeded, const Json& reply) {
        // Nothing has been changed on the device by then: the quest stays in the progress list and
        // can be handed in again.
        if (!succeeded) {
            Tell(engine::Localized("QUEST_COMPLETE_FAILED"));
            return;
        }
        EgoPlayer& player = EgoPlayer::Instance();
        _progressDict.Remove(questId);  // what is given may have the quests sent: the server mustn't get this one back
        if (delivers && conditionDesc->_itemId && conditionDesc->_count > 0)
            player.UseItemLikeServer(conditionDesc->_itemId, conditionDesc->_itemType, conditionDesc->_count);
        if (!items.empty()) player.Inven().OnHandleResultItems(reply, items);
        player.Receive({.gold = std::max(gold, 0), .crystal = std::max(crystal, 0)});
        // A finished quest uses up one of those the server allows. With 5 allowed and 5 taken, 4
        // and 4 are left, so no new one fits; with 7 allowed, 6 are left, the limit stays 5, and
        // there is room for another.
        --_dailyQuestCount;
        successFunc(reply);
    };
    SendRequest("questboard_complete", fields, answered);
    return true;
}
