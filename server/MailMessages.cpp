/*
 * Serves the game's mailbox: new_mails_check lists what the player has yet to receive, together
 * with the notices, and mails_receive pays out the mails that are named. Both work from one fixed
 * list of mails, built at its first use. What ties them together is the list of ids under
 * "received" in the account: receiving adds to it, and it decides what is listed and what may
 * still be paid.
 */
#include <algorithm>

#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

// Times are in milliseconds since 1970.
constexpr std::int64_t always = 4'102'444'800'000;
// The 0 that Mail sets by default is none of these, and Receive would pay nothing for it.
enum Reward { GOLD = 1, CRYSTAL, ITEM };

// Titles and messages are keys of the game's texts, so that everybody reads them in their own language.
Json Mail(int id, const std::string& key, const Json& reward) {
    constexpr int toThePlayer = 2;
    Json mail = {{"id", id},
                 {"mail_type", toThePlayer},
                 {"limited", false},
                 {"daily", false},
                 {"day_id", 0},
                 {"start_time", 0},
                 {"end_time", always},
                 {"title", key},
                 {"message", key + "_DESC"},
                 {"reward_type", 0},
                 {"gold", 0},
                 {"crystal", 0},
                 {"item_type", 0},
                 {"item_id", 0},
                 {"item_count", 0}};
    // The reward's fields replace the zeros above: MAIL_FARE ends with reward_type 1 and gold 200,
    // while crystal and the item fields stay 0.
    mail.update(reward);
    return mail;
}

Json Notice(int id, const std::string& key) {
    constexpr int textOnly = 1;
    return {{"id", id},
            {"kill", false},
            {"important", false},
            {"interval", 0},
            {"start_time", 0},
            {"end_time", always},
            {"content_type", textOnly},
            {"title", key},
            {"message", key + "_DESC"},
            {"image_url", ""}};
}

// What every player finds in the mailbox, once.
const Json& Mails() {
    constexpr int dust = 50001;
    // Accounts remember mails by id alone, so a new mail needs an id that was not used before:
    // under an old one, whoever received the earlier mail wouldn't see it.
    static const Json mails = Json::array({
        Mail(1, "MAIL_WELCOME",
             {{"reward_type", ITEM},
              {"item_type", static_cast<int>(Item::Type::MATERIAL)},
              {"item_id", dust},
              {"item_count", 3}}),
        Mail(2, "MAIL_FARE", {{"reward_type", GOLD}, {"gold", 200}}),
        Mail(3, "MAIL_GUILD", {{"reward_type", CRYSTAL}, {"crystal", 10}}),
    });
    return mails;
}

// The game begins with the highest id.
Json Notices() { return Json::array({Notice(2, "NOTICE_SKILLS"), Notice(1, "NOTICE_GATE")}); }

bool IsReceived(Account& account, const Json& mail) {
    // If the account has no such field yet, this makes a null one, which is searched like an empty
    // list and becomes an array at the first push_back in Receive.
    Json& received = account.own["received"];
    return std::find(received.begin(), received.end(), mail["id"]) != received.end();
}

void Check(const Call& call) {
    Json mails = Json::array();
    for (const Json& mail : Mails())
        if (!IsReceived(call.account, mail)) mails.push_back(mail);
    call.reply["noticeboard"] = {{"notices", Notices()}};
    call.reply["mailbox"] = {{"mails", std::move(mails)}};
    call.reply["chatban_end_time"] = 0;
}

// The mail tells what is in it, not the game: that only says how the item turned out that it made of it.
void Receive(const Call& call) {
    for (const Fields& asked : call.asked.Objects("mails")) {
        const int id = asked.Int("id");
        const auto mail =
            std::find_if(Mails().begin(), Mails().end(), [id](const Json& one) { return one["id"] == id; });
        // A mail named twice in one request is refused too, since its id was noted in the earlier
        // round. The refusal then undoes the whole request, the first payment included.
        if (mail == Mails().end() || IsReceived(call.account, *mail)) throw Refused("there is no such mail");
        const int reward = (*mail)["reward_type"];
        if (reward == GOLD) call.account.Earn((*mail)["gold"]);
        if (reward == CRYSTAL) call.account.Add("crystal", (*mail)["crystal"]);
        if (reward == ITEM) {
            const Item item = Item::Asked(asked.Object("reward_item"), call.tables);
            if (static_cast<int>(item.type) != (*mail)["item_type"] || item.kind != (*mail)["item_id"] ||
                item.count != (*mail)["item_count"])
                throw Refused("a wrong reward_item");
            call.account.Give(item, call.tables, call.reply);
        }
        call.account.own["received"].push_back(id);
    }
}

constexpr AccountMessage mailTable[] = {{"new_mails_check", Check}, {"mails_receive", Receive}};

}  // namespace

const std::span<const AccountMessage> mailMessages = mailTable;

}  // namespace server
