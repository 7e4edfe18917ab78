#include "server/Server.h"

#include "engine/files/Asset.h"
#include "engine/files/Resources.h"

namespace server {

namespace {

// Those that tell what things are and cost.
constexpr const char* tableNames[] = {
    "initData",         "pcExpSetData",     "pcAdvExpSetData",    "consumableItem", "avatarItem",
    "usableItem",       "spinelItem",       "craftData",          "equippableItem", "decomposeData",
    "equipEnhanceData", "pcSkillLvSetData", "questData",          "shopLevelData",  "blackMarketData",
    "cashShopData",     "rankingReward",    "arenaRankingReward", "World",
};

void Load(TableManager& tables, const std::filesystem::path& content) {
    for (const std::string name : tableNames) {
        engine::TextAsset asset;
        asset.bytes = engine::ReadFile(content / TableManager::TABLE_PATH / (name + ".bytes"));
        if (!tables.LoadTable(name, asset)) throw std::runtime_error("the table " + name + " is damaged");
    }
}

}  // namespace

Server::Server(Options options)
    : _options(std::move(options)),
      _accounts(_options.data, _tables),
      _messages(_options, _tables, _accounts),
      _pub(_options, _accounts, _mishaps),
      _web(_options, _messages, _mishaps) {
    Load(_tables, _options.content);
    _options.port = _web.Port();
    _options.pubPort = _pub.Port();
    _pub.Start();
    _web.Start();
}

Server::~Server() { _mishaps.End(); }

}  // namespace server
