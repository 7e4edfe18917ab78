/*
 * Takes a request of the game to the code that answers it. The public Answer checks the name,
 * serves the three requests that need no session, and looks for others in the tables of the
 * topics. For those, the private Answer checks the session, loads the account, runs the message's
 * function and saves account and reply in one piece of database work. A Refused thrown on the way
 * ends as a plain is_success false, and what was begun isn't kept.
 */
#include "server/Messages.h"

#include <algorithm>
#include <cctype>
#include <nlohmann/json.hpp>

#include "core/DataError.h"
#include "engine/base/Log.h"
#include "server/Account.h"
#include "server/Accounts.h"
#include "server/Time.h"

namespace server {

namespace {

constexpr const char* newestGame = "1.6.13";
constexpr std::size_t longestMessageName = 40;

}  // namespace

std::string Messages::NameOf(const Json& request) {
    const auto field = request.find("name");
    // A name that isn't a string counts as empty and is thrown out below.
    std::string name = field != request.end() && field->is_string() ? *field : "";
    const auto plain = [](char c) { return (c >= 'a' && c <= 'z') || c == '_'; };  // so that it may be logged
    // Answer calls this before its try begins, so the error goes on to its caller instead of
    // becoming a reply.
    if (name.empty() || name.size() > longestMessageName || !std::all_of(name.begin(), name.end(), plain))
        throw DataError("the request has no name");
    return name;
}

Json Messages::Answer(const Json& request, const std::string& address, const std::string& host) {
    const std::string name = NameOf(request);
    const Fields asked(request);
    try {
        if (name == "version") return Version(host);
        if (name == "login") return LogIn(asked, address);
        if (name == "show_player") return ShowPlayer(asked);
        if (const AccountMessage* message = Find(name)) return Answer(*message, asked, address);
        throw Refused("unknown");
    } catch (const Refused& refusal) {
        engine::log::Warning(name + " refused: " + refusal.what());
        return {{"is_success", false}};
    }
}

// Where the game finds everything else: at the host that it has reached. The server can't know what it is called
// outside, beyond a router for instance.
Json Messages::Version(const std::string& host) const {
    const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '_' || c == '.'; };
    // A colon fails here, so the host must come without a port; the ports are added from the
    // options.
    if (host.empty() || !std::ranges::all_of(host, plain)) throw DataError("the request names no host");
    const auto address = [&host](int port) { return Json{{"ip", host}, {"port", port}}; };
    const std::string bundles = "http://" + host + ":" + std::to_string(_options.port) + "/bundles/";
    return {{"is_success", true},
            {"version", newestGame},
            {"state", {{"code", 1}}},
            {"assetbundle_version", {{"1.0.0", "1"}}},
            {"assetbundle_url_list", Json::array({bundles})},
            {"rest_url", address(_options.port)},
            {"game_url", address(_options.pubPort)}};
}

Json Messages::LogIn(const Fields& asked, const std::string& address) {
    Database::Work work(_accounts.All());
    bool created = false;
    const Account account = _accounts.LogIn(asked.Text("id", 1, longestLogin), address, created);
    const std::int64_t longId = _accounts.LongId(account.id);
    work.Keep();
    return {{"is_success", true},       {"player_id", account.id},
            {"player_long_id", longId}, {"player_instance_id", account.session},
            {"created", created},       {"now", Ticks()}};
}

// What everybody sees in the pub as well: it is asked without a session.
Json Messages::ShowPlayer(const Fields& asked) {
    const Database::Work work(_accounts.All());
    return {{"is_success", true}, {"show_player", _accounts.Outfits(asked.Int("show_player_id"))}};
}

const AccountMessage* Messages::Find(std::string_view name) const {
    for (const auto& topic :
         {playerMessages, journalMessages, itemMessages, storageMessages, gemMessages, heroMessages, shopMessages,
          marketMessages, dungeonMessages, questMessages, rankingMessages, mailMessages, developerMessages})
        for (const AccountMessage& message : topic)
            if (message.name == name && (_options.test || !message.testOnly)) return &message;
    return nullptr;
}

Json Messages::Answer(const AccountMessage& message, const Fields& asked, const std::string& address) {
    Database::Work work(_accounts.All());
    auto account = _accounts.FindLong(asked.Long("player_id"));
    const std::int64_t session = asked.Long("player_instance_id");
    if (!account || session != account->session) {
        Json ended = {{"is_success", false}, {"multi_device", true}};
        // The accounts are others than at that login: new ones, or an older copy.
        if (!_accounts.HasEnded(session)) ended["forgotten"] = true;
        return ended;
    }

    _accounts.TakeTurn(*account);
    const int number = asked.Int("pindex");
    const std::string known = _accounts.Reply(*account, number);
    // If number 7 was answered but the reply got lost, 7 comes again and ends here with the stored
    // text, before the message's function could run a second time. An empty text means that no
    // reply is known.
    if (!known.empty()) return Json::parse(known);

    _accounts.Load(*account);
    Json reply = {{"is_success", true}};
    std::vector<std::string> leftOut;
    // When this throws, the lines below are skipped: no reply is stored, so the same number would
    // be worked out afresh if it came again.
    message.answer({asked, *account, _accounts, _tables, _options.test, reply, leftOut});
    account->address = address;
    _accounts.Save(*account);
    // Kept by the same Keep as the account: if the account could be kept without its reply, a
    // repeated request might be done twice.
    _accounts.KeepReply(*account, number, reply.dump());
    work.Keep();
    if (!leftOut.empty())
        engine::log::Warning(std::string(message.name) + ": " + std::to_string(leftOut.size()) +
                             " left out, the first for " + leftOut.front());
    return reply;
}

}  // namespace server
