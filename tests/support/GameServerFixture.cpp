#include "support/GameServerFixture.h"

#include "server/Account.h"

void GameServerFixture::AddPlayer(int id, const std::string& name) {
    server::Accounts& accounts = _server->Players();
    server::Database::Work work(accounts.All());
    accounts.All().Run("INSERT INTO accounts(id, name) VALUES(?, ?)", id, name);
    server::Account account = *accounts.Find(id);
    accounts.Load(account);
    account.address = "127.0.0.1";
    accounts.Save(account);
    work.Keep();
}
