/*
 * Keeps a player's quests and the daily quest board, and pays for the quests that are handed in.
 * The game reports its progress through SyncQuests, and the list of ongoing quests stored there
 * decides what stays on the board and what HandIn accepts. The board lives in the account's daily
 * data and is reached through Board, which fills it on first use. Open and Refresh choose the
 * quests and leave it to Offer to store them and to answer.
 */
#include <algorithm>

#include "data/economy/Prices.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

constexpr int questsADay = 5;

// The account is const, so the look-up can't add a missing list: quests has to hold ongoing_quests
// already.
bool IsOngoing(const Account& account, int id) {
    const Json& ongoing = account.quests["ongoing_quests"];
    return std::any_of(ongoing.begin(), ongoing.end(), [id](const Json& quest) { return quest["id"] == id; });
}

// The quests themselves are played on the device. It sends all of them whenever one has changed.
void SyncQuests(const Call& call) {
    constexpr std::size_t mostQuests = 10'000;
    const Fields quests = call.asked.Object("quest_info");
    // Built apart from the account: IsOngoing needs the old list during the loop, and a message
    // that fails halfway leaves the quests as they were.
    Json ongoing = Json::array();
    for (const Fields& quest : quests.Objects("ongoing_quests")) {
        const int id = quest.Int("id");
        // A quest that the tables don't know is kept if the player already had it; otherwise it is
        // reported in leftOut and the rest goes on.
        if (!call.tables.Quests().Has(id) && !IsOngoing(call.account, id)) {
            call.leftOut.push_back("there is no quest " + std::to_string(id));
            continue;
        }
        const Fields objectives = quest.Object("objectives");
        Json progresses = Json::array();
        for (const Fields& one : objectives.Objects("progresses"))
            progresses.push_back({{"id", one.Int("id")}, {"count", one.Int("count")}});
        ongoing.push_back(
            {{"id", id},
             {"objectives",
              {{"complete_ids", objectives.Ints("complete_ids", mostQuests)}, {"progresses", std::move(progresses)}}}});
    }
    call.account.quests = {{"complete_quest_ids", quests.Ints("complete_quest_ids", mostQuests)},
                           {"ongoing_quests", std::move(ongoing)}};
}

Json& Board(const Call& call) {
    // Refers into the account, so what the callers write to the board is kept.
    Json& board = call.account.Daily("questboard");
    if (board.empty())
        board = {{"daily_quest_ids", Json::array()}, {"daily_quest_count", questsADay}, {"daily_quest_refresh", 0}};
    return board;
}

Json Proposal(const Call& call) {
    constexpr std::size_t most = 50;
    return call.asked.Ints("daily_quest_ids", most, 1);
}

// What the player has taken on stays on the board; all else hangs there only while there is pay left.
void Offer(const Call& call, const Json& quests) {
    Json& board = Board(call);
    // Emptied before quests is gone through, so quests must not refer to this very list. With 11,
    // 12 and 13 given, a count of 0 and 12 ongoing, only 12 is offered.
    Json& offers = board["daily_quest_ids"] = Json::array();
    for (const Json& quest : quests)
        if (board["daily_quest_count"] > 0 || IsOngoing(call.account, quest)) offers.push_back(quest);
    call.reply.update(board);
}

// The game proposes its quests: a list stays until it is done or refreshed.
void Open(const Call& call) {
    // A copy, because Offer empties the board's own list first.
    Json quests = Board(call)["daily_quest_ids"];
    const Json proposal = Proposal(call);
    if (quests.empty()) quests = proposal;
    // An ongoing quest that the game proposes joins a list that is already there, but not twice.
    for (const Json& quest : proposal)
        if (IsOngoing(call.account, quest) && std::find(quests.begin(), quests.end(), quest) == quests.end())
            quests.push_back(quest);
    Offer(call, quests);
}

void Refresh(const Call& call) {
    Json& board = Board(call);
    const int refreshes = board["daily_quest_refresh"];
    // The price goes by the refreshes made before this one: 0 for the first of the board, 1 for
    // the second.
    call.account.Pay("crystal", economy::QuestBoardPrice(call.tables, refreshes));
    board["daily_quest_refresh"] = refreshes + 1;
    Offer(call, Proposal(call));
}

void HandIn(const Call& call) {
    const int id = call.asked.Int("quest_id");
    const QuestDescriptor* quest = call.tables.Quests().Find(id);
    Json& board = Board(call);
    if (!quest || quest->_type != QuestType::DAILY || quest->_objectives.empty() || !IsOngoing(call.account, id))
        throw Refused("no such quest");
    if (board["daily_quest_count"] < 1) throw Refused("no more today");

    // Just the first objective counts, for the delivery as well as for the reward.
    const QuestObjectiveDescriptor& objective = quest->_objectives.front();
    if (const auto& condition = objective._condition; condition && condition->_type == QuestConditionType::DELIVER_ITEM)
        call.account.Take(condition->_itemType, condition->_itemId, condition->_count);
    const auto& reward = objective._reward;
    // The game names the gold and crystal that it expects, and both must match exactly; without a
    // reward that is 0 of each.
    if (call.asked.Int("gold") != (reward ? reward->_gold : 0) ||
        call.asked.Int("crystal") != (reward ? reward->_crystal : 0))
        throw Refused("a wrong reward");
    // A copy to tick off: each item asked for uses up one entry of the same type, id and count. If
    // the reward lists an item once and the game asks for it twice, the second finds nothing and
    // is refused.
    std::vector<ItemSlotDescriptor> items;
    if (reward) items = reward->_items;
    for (const Fields& asked : call.asked.Objects("reward_items")) {
        const Item item = Item::Asked(asked, call.tables);
        const auto own = std::find_if(items.begin(), items.end(), [&](const ItemSlotDescriptor& one) {
            return one._type == item.type && one._id == item.kind && one._count == item.count;
        });
        if (own == items.end()) throw Refused("a wrong reward_items");
        items.erase(own);
        call.account.Give(item, call.tables, call.reply);
    }
    call.account.Earn(call.asked.Int("gold"));
    call.account.Add("crystal", call.asked.Int("crystal"));

    board["daily_quest_count"] = board["daily_quest_count"].get<int>() - 1;
    Json& ids = board["daily_quest_ids"];
    ids.erase(std::remove(ids.begin(), ids.end(), id), ids.end());
    // The game removes it as well, and may send the others much later.
    Json& ongoing = call.account.quests["ongoing_quests"];
    // IsOngoing fails from here on, so the quest can't be handed in again unless a sync brings it
    // back.
    ongoing.erase(std::remove_if(ongoing.begin(), ongoing.end(), [id](const Json& one) { return one["id"] == id; }),
                  ongoing.end());
}

constexpr AccountMessage questTable[] = {{"quest_sync", SyncQuests},
                                         {"questboard_open", Open},
                                         {"questboard_refresh", Refresh},
                                         {"questboard_complete", HandIn}};

}  // namespace

const std::span<const AccountMessage> questMessages = questTable;

}  // namespace server
