/*
 * Answers a player's messages about the account as a whole: the full state at the start, a new
 * name, the charges for decomposing and the login. playerTable pairs the name of each message with
 * its handler, and playerMessages hands that table out. A handler reads call.asked, works on
 * call.account and puts what the game has to learn into call.reply; a wrong or taken name raises
 * Refused before the account is changed.
 */
#include <algorithm>

#include "data/economy/AvatarItemDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Accounts.h"
#include "server/Messages.h"
#include "server/Time.h"

namespace server {

namespace {

// Earlier versions laid the archer's first bow into a slot that no screen shows.
void MendFirstBow(Account& account) {
    constexpr auto bothHands = AvatarItemDescriptor::EquipPart::B_HAND;
    Items& bags = account.bags;
    for (int hero = 1; hero <= account.LastHero(); ++hero) {
        const Place hand{Bag::ES, hero, AvatarItemDescriptor::WornSlot(bothHands)};
        const auto bow = bags.all.find({Bag::ES, hero, static_cast<int>(bothHands)});
        // A hand that already holds something keeps it, and the bow goes to a place from
        // FreeBehind instead. Without such a place it stays where it is until the next Begin.
        const auto to = bags.all.contains(hand) ? bags.FreeBehind(Bag::EB) : hand;
        if (bow == bags.all.end() || !to) continue;
        bags.all.emplace(*to, std::move(bow->second));
        bags.all.erase(bow);
    }
}

void Begin(const Call& call) {
    MendFirstBow(call.account);
    call.account.bags.BringForward();
    call.account.storage.BringForward();
    if (call.account.Amount("gold") < 0)
        call.account.info["gold"] = 0;  // the game was ended before it told its last gain
    // Comes last, so that the reply shows the account as mended above.
    call.reply.update(call.account.Everything());
}

void ChangeName(const Call& call) {
    const std::string name = call.asked.Text("player_name");
    if (!call.tables.MayBeCalled(name)) throw Refused("a wrong player_name");
    if (call.accounts.IsNameTaken(call.account, name)) throw Refused("the name is taken");
    call.account.name = name;
}

void ChargeDecompositions(const Call& call) {
    Json& info = call.account.info;
    const std::int64_t last = info["last_decompose_tick"],
                       more = std::max<std::int64_t>(Ticks() - last, 0) / economy::DECOMPOSE_CHARGE_UNIT_TIME;
    // A count above the limit isn't cut: with a limit of 5 and 7 in hand, most is 7 and nothing is
    // added.
    const int most = std::max(call.account.MostDecompositions(call.tables), call.account.Amount("decompose_count"));
    info["decompose_count"] = std::min<std::int64_t>(call.account.Amount("decompose_count") + more, most);
    // Moves on by whole units: after 2.5 of them two charges are due, and the half counts towards
    // the next. Time spent at the limit is used up as well.
    info["last_decompose_tick"] = last + more * economy::DECOMPOSE_CHARGE_UNIT_TIME;
    for (const char* field : {"decompose_count", "last_decompose_tick"}) call.reply[field] = info[field];
}

// The player signs in another way from now on.
void CheckLogin(const Call& call) {
    call.reply["exist"] = call.accounts.Knows(call.asked.Text("login_id", 1, longestLogin));
}
void ChangeLogin(const Call& call) {
    call.accounts.ChangeLogin(call.account, call.asked.Text("uuid", 1, longestLogin),
                              call.asked.Text("new_login_id", 1, longestLogin));
}

constexpr AccountMessage playerTable[] = {
    {"data_all_get", Begin},        {"name_change", ChangeName},   {"decompose_charge", ChargeDecompositions},
    {"login_id_check", CheckLogin}, {"login_change", ChangeLogin},
};

}  // namespace

const std::span<const AccountMessage> playerMessages = playerTable;

}  // namespace server
