/*
 * Takes in the scores of finished or continued runs and shows the rankings. Each game has an
 * all-time board and a weekly one, tied together in boards; a score goes to both. The scores are
 * kept by Accounts under a board and a week, with week 0 for boards that don't begin anew, so
 * Submit and Show have to use the same pair to meet the same list.
 */
#include <algorithm>

#include "data/economy/RankingRewardDescriptor.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Accounts.h"
#include "server/Messages.h"
#include "server/Time.h"

namespace server {

namespace {

struct RankingBoard {
    int id, weekly;  // the board of the same game that begins anew each week
    bool arena;
};
constexpr RankingBoard boards[] = {{7, 5, false}, {8, 6, false}, {13, 11, true}, {14, 12, true}};

void Submit(const Call& call) {
    const int id = call.asked.Int("type"), score = call.asked.Int("score");
    const auto board =
        std::find_if(std::begin(boards), std::end(boards), [id](const RankingBoard& one) { return one.id == id; });
    if (board == std::end(boards)) throw Refused("there is no such ranking");
    // A run that has ended isn't gone on with, or it could be handed in again and again.
    const bool continuing = call.asked.Has("continuing") && call.asked.Bool("continuing");
    if (!board->arena && !continuing) call.account.ForgetBossRun();
    call.accounts.KeepScore(call.account, board->id, 0, score);
    call.accounts.KeepScore(call.account, board->weekly, ThisWeek(), score);
    // Read back after KeepScore, so that the reply tells the score and rank that are on the board,
    // not merely what was sent.
    const auto best = call.accounts.ScoreOf(call.account, board->id, 0);
    call.reply["score"] = best->score;
    call.reply["ranking"] = best->rank;
    call.reply["weekly_ranking"] = call.accounts.ScoreOf(call.account, board->weekly, ThisWeek())->rank;
}

Json List(const std::vector<Accounts::Score>& scores) {
    Json list = Json::array();
    for (const Accounts::Score& one : scores)
        list.push_back({{"id", one.player}, {"name", one.name}, {"score", one.score}});
    return list;
}

void Show(const Call& call) {
    const int id = call.asked.Int("type");
    const auto weekly =
        std::find_if(std::begin(boards), std::end(boards), [id](const RankingBoard& one) { return one.weekly == id; });
    const bool isWeekly = weekly != std::end(boards);
    const auto isAllTime = [id](const RankingBoard& one) { return one.id == id; };
    if (!isWeekly && id != adventureBoard && std::none_of(std::begin(boards), std::end(boards), isAllTime))
        throw Refused("there is no such ranking");

    const int week = isWeekly ? ThisWeek() : 0;
    const auto own = call.accounts.ScoreOf(call.account, id, week);
    // At rank 5 this is 1, and the three entries below start at offset 3: ranks 4, 5 and 6, the
    // player at index 1. At rank 1 it is 0, and the list starts with the player.
    const int before = own ? std::min(own->rank - 1, 1) : 0;  // the player stands between two others
    constexpr int firstWeek = 2923;                           // that of 5 January 2026: players count from there
    // Week 2923 is shown as 1 and week 2930 as 8; 0 means that the board has no weeks.
    call.reply["week"] = isWeekly ? week - firstWeek + 1 : 0;
    call.reply["my_rank"] = own ? own->rank : 0;
    call.reply["my_rank_index"] = before;
    call.reply["best_ranking"] = List(call.accounts.Best(id, week));
    call.reply["my_ranking"] = own ? List(call.accounts.Best(id, week, own->rank - 1 - before, 3)) : Json::array();
    // For the other boards weekly is the end of the array and must not be followed below.
    if (!isWeekly) return;

    // Who held the first rank of each reward last week.
    Json& holders = call.reply["prev_ranking"] = Json::array();
    for (const RankingRewardDescriptor& reward :
         weekly->arena ? call.tables.ArenaRankingRewards() : call.tables.RankingRewards()) {
        // Ranks count from 1 and offsets from 0, so a reward from rank 4 on looks at offset 3.
        const auto holder = call.accounts.Best(id, week - 1, std::max(reward._min - 1, 0), 1);
        // The names stand in the order of the rewards, and the list ends at the first rank that
        // nobody held.
        if (holder.empty()) break;
        holders.push_back({{"name", holder.front().name}});
    }
}

constexpr AccountMessage rankingTable[] = {{"submit_ranking", Submit}, {"get_ranking", Show}};

}  // namespace

const std::span<const AccountMessage> rankingMessages = rankingTable;

}  // namespace server
