/*
 * Puts the server together and lets it run. The accounts, messages, pub and web are built around
 * tables that are still empty, Load fills these, and only then does the loop start, so the order
 * in the constructor matters. A table that won't load ends the construction with a Trouble.
 */
#include "server/Server.h"

#include "engine/files/Asset.h"
#include "engine/files/Resources.h"

namespace server {

namespace {

// Those that tell what things are and cost.
constexpr const char* tableNames[] = {
    "initData",   "pcExpSetData",  "pcAdvExpSetData", "consumableItem", "avatarItem",       "usableItem",
    "spinelItem", "craftData",     "equippableItem",  "decomposeData",  "equipEnhanceData", "pcSkillLvSetData",
    "questData",  "shopLevelData", "blackMarketData", "cashShopData",   "rankingReward",    "arenaRankingReward",
    "World",      "pcData",        "skillData",       "wordFilter",     "passiveData",
};

void Load(TableManager& tables, const std::filesystem::path& content) {
    tables.failed = [](const std::string&) {};  // it is told below, with its path
    for (const std::string name : tableNames) {
        const auto file = content / TableManager::TABLE_PATH / (name + ".bytes");
        engine::TextAsset asset;
        if (is_regular_file(file)) asset.bytes = engine::ReadFile(file);
        // An absent file leaves the bytes empty, so it ends in the same Trouble as an empty or
        // unreadable one.
        if (asset.bytes.empty() || !tables.LoadTable(name, asset))
            throw Trouble(Trouble::damagedTable, file.string() + " is missing or damaged");
    }
}

}  // namespace

Server::Server(Options options)
    : _options(std::move(options)),
      _accounts(_options, _tables),
      _messages(_options, _tables, _accounts),
      _pub(_loop, _options, _tables, _accounts, _mishaps),
      _web(_loop, _options, _accounts, _messages, _mishaps) {
    Load(_tables, _options.content);
    // Port 0 asks for a free one, so the options take over what was really bound.
    _options.port = _web.Port();
    _options.pubPort = _pub.Port();
    _loop.Start();
}

// The loop stops while the members are still whole, since its callbacks use them.
Server::~Server() { _loop.Stop(); }

}  // namespace server
