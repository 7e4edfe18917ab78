/*
 * Finds the function that answers a message by the message's name; a name that isn't in the list
 * gives null. Such a function takes what was asked from the Call, and changes the account or fills
 * the reply there. A new name is checked in full before the account is touched, so a refusal
 * leaves the old one.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "server/Account.h"
#include "server/Accounts.h"
#include "server/Messages.h"

namespace server {

namespace {

constexpr int shortestName = 2, longestName = 8;

// Letters and digits of ASCII, and everything beyond it.
bool MayStandInAName(char c) {
    // Where char is signed, bytes from 0x80 on are negative, and without the cast they would fail
    // this comparison.
    return static_cast<unsigned char>(c) >= 0x80 || (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') ||
           (c >= 'a' && c <= 'z');
}

void ChangeName(Call call) {
    const std::string name = call.asked.Text("player_name", shortestName, longestName);
    if (!std::all_of(name.begin(), name.end(), MayStandInAName)) throw Refused("a wrong player_name");
    if (name != call.account.name && call.accounts.IsNameTaken(name)) throw Refused("the name is taken");
    call.account.name = name;
}

void Begin(Call call) {
    call.account.bags.BringForward();
    call.account.storage.BringForward();
    call.reply.update(call.account.Everything());
}

struct Named {
    std::string_view name;
    AccountMessage message;
};
constexpr Named messages[] = {{"data_all_get", Begin}, {"name_change", ChangeName}};

}  // namespace

AccountMessage FindAccountMessage(std::string_view name) {
    const auto found =
        std::find_if(std::begin(messages), std::end(messages), [&](const Named& one) { return one.name == name; });
    return found == std::end(messages) ? nullptr : found->message;
}

}  // namespace server
