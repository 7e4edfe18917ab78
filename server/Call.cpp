/*
 * Takes a price from the account only when the game's request names the same one; a field left out
 * counts as 0, and a difference is refused first.
 */
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

void Agree(const Fields& asked, const char* field, std::int64_t price) {
    if (asked.IntOr(0, field) != price) throw Refused("a wrong " + std::string(field));
}

}  // namespace

void Call::Pay(const char* field, const char* money, std::int64_t price) const {
    Agree(asked, field, price);
    account.Pay(money, price);
}

void Call::Owe(const char* field, std::int64_t price) const {
    Agree(asked, field, price);
    account.Add("gold", -price);
}

}  // namespace server
