#include "server/Server.h"

#include "core/ResourceManager.h"

namespace server {

namespace {

// Those that tell what things are and cost.
constexpr const char* tableNames[] = {
    "initData",         "pcExpSetData",     "pcAdvExpSetData",    "consumableItem", "avatarItem",
    "usableItem",       "spinelItem",       "craftData",          "equippableItem", "decomposeData",
    "equipEnhanceData", "pcSkillLvSetData", "questData",          "shopLevelData",  "blackMarketData",
    "cashShopData",     "rankingReward",    "arenaRankingReward", "World",
};

void Load(TableManager& tables) {
    for (const std::string name : tableNames) {
        const auto asset = ResourceManager::Load<engine::TextAsset>(std::string(TableManager::TABLE_PATH) + name);
        if (!asset || !tables.LoadTable(name, *asset)) throw std::runtime_error("the table " + name + " can't be read");
    }
}

}  // namespace

Server::Server(Options options)
    : _options(std::move(options)),
      _accounts(_options.data, _tables),
      _messages(_options, _tables, _accounts),
      _pub(_options, _accounts, _mishaps),
      _web(_options, _messages, _mishaps) {
    Load(_tables);
    _options.port = _web.Port();
    _options.pubPort = _pub.Port();
    _pub.Start();
    _web.Start();
}

Server::~Server() { _mishaps.End(); }

}  // namespace server
