/*
 * Changes what the test server knows and reads its rankings. AddPlayer goes through the accounts
 * of the running server, BestScore opens the database file itself, and ChangeTables starts the
 * server again on a content folder of its own.
 */
#include "support/GameServerFixture.h"

#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Database.h"

void GameServerFixture::AddPlayer(int id, const std::string& name) {
    server::Accounts& accounts = _server->Players();
    server::Database::Work work(accounts.All());
    accounts.All().Run("INSERT INTO accounts(id, name) VALUES(?, ?)", id, name);
    // Find comes after the insert, for its result is used without a test.
    server::Account account = *accounts.Find(id);
    accounts.Load(account);
    account.address = "127.0.0.1";
    accounts.Save(account);
    work.Keep();
}

int GameServerFixture::BestScore() const {
    server::Database accounts(Data() / "accounts.db");
    const auto best = accounts.Run("SELECT MAX(score) FROM scores");
    return best ? static_cast<int>(best.Number(0)) : 0;
}

void GameServerFixture::ChangeTables(const std::map<std::string, engine::TextAsset>& others) {
    const std::filesystem::path content = _folder.path / "content", tables = content / TableManager::TABLE_PATH;
    std::filesystem::create_directories(tables);
    std::filesystem::copy(std::filesystem::path(PROJECT_ROOT "/content") / TableManager::TABLE_PATH, tables);
    // Written after the copy, so these replace tables of the same name and the others stay.
    for (const auto& [name, asset] : others) std::ofstream(tables / (name + ".bytes")) << asset.bytes;
    Restart([&](server::Options& options) { options.content = content; });
}
