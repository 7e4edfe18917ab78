// Filling the account at the login: every bag and the storage full, sixty quests under way. The floor is what no game
// could spare: reading the reply, and one object for each item.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "account/items/StorageManager.h"
#include "account/quests/QuestManager.h"
#include "core/AESCryptor.h"
#include "core/BlockDecoder.h"
#include "data/store/PackedTable.h"
#include "data/store/TableLoader.h"
#include "data/store/TableManager.h"
#include "data/store/XmlTable.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Asset.h"
#include "engine/files/Settings.h"

namespace login_bench {

using ItemType = ItemDescriptor::ItemType;

constexpr int SLOTS = 150, STORAGE_SLOTS = 250, QUESTS = 60, OBJECTIVES = 6;

const engine::Runtime::Options options{.content = PROJECT_ROOT "/content"};

void LoadSampleGame() {
    TableLoader loader;
    while (loader.Work()) {
    }
}

// As the server tells of a bag that is full.
void Fill(Json& items, const char* location, ItemType type, int id, int slots) {
    for (int slot = 0; slot < slots; ++slot) {
        Json item = {{"ud", (std::int64_t{1} << 31) + static_cast<int>(items.size())},
                     {"c", 1},
                     {"t", ItemDescriptor::ClientToServerType(type)},
                     {"id", id},
                     {"lo", location},
                     {"si", slot}};
        if (type == ItemType::EQUIPPABLE) item["at"] = {{"AN", 12}, {"AX", 20}, {"en", 3}};
        items.push_back(std::move(item));
    }
}

std::string FullAccount() {
    Json info = {{"name", "Wren"}, {"last_decompose_tick", 0},    {"inven_slot_count", SLOTS},
                 {"level", 30},    {"recipe_ids", Json::array()}, {"storage_slot_count", STORAGE_SLOTS}};
    for (const char* key : {"player_id", "crystal", "rp", "exp", "decompose_count", "gold", "chain_slot"})
        info[key] = 0;
    info["shop_levels"] = Json::object();

    Json bags = Json::array(), storage = Json::array(), quests = Json::array();
    Fill(bags, "EB", ItemType::EQUIPPABLE, 1113, SLOTS);
    Fill(bags, "NB", ItemType::MATERIAL, 44001, SLOTS);
    Fill(bags, "UB", ItemType::USE, 20001, SLOTS);
    Fill(storage, "EB", ItemType::EQUIPPABLE, 1113, STORAGE_SLOTS);
    Fill(storage, "NB", ItemType::MATERIAL, 44001, STORAGE_SLOTS);
    Fill(storage, "UB", ItemType::USE, 20001, STORAGE_SLOTS);
    for (int id = 1; id <= QUESTS; ++id) {
        Json counts = Json::array();
        for (int objective = 1; objective <= OBJECTIVES; ++objective)
            counts.push_back({{"id", objective}, {"count", 1}});
        quests.push_back({{"id", id}, {"objectives", {{"complete_ids", {1, 2}}, {"progresses", std::move(counts)}}}});
    }
    return Json{{"player_info", info},
                {"quest_info", {{"complete_quest_ids", Json::array()}, {"ongoing_quests", quests}}},
                {"inventory_info", bags},
                {"storage_info", storage}}
        .dump();
}

// Sixty quests that all want items.
void LoadQuests() {
    std::string xml = "<quests>";
    for (int id = 1; id <= QUESTS; ++id) {
        xml += "<quest type='MAIN' id='" + std::to_string(id) + "'><objectives>";
        for (int objective = 1; objective <= OBJECTIVES; ++objective)
            xml += "<o id='" + std::to_string(objective) + "' step='" + std::to_string(objective) +
                   "'><condition type='DELIVER_ITEM' itemType='MATERIAL' itemId='44002' count='5'/></o>";
        xml += "</objectives></quest>";
    }
    auto quests = ParseRecords<QuestDescriptor>(xml + "</quests>");
    const engine::Settings& settings = engine::Settings::Current();
    const AESCryptor cryptor(settings.Text("table_cipher_key"), settings.Text("table_cipher_iv"));
    engine::TextAsset asset;
    asset.bytes = cryptor.EncryptBuffer(BlockDecoder::Encode(SaveRecords(quests)));
    TableManager::Instance().LoadTable("questData", asset);
}

void FillAccountFloor(benchmark::State& state) {
    const engine::Runtime runtime(options);
    LoadSampleGame();
    const std::string reply = FullAccount();
    for (auto _ : state) {
        const Json account = Json::parse(reply);
        std::vector<std::shared_ptr<ItemBase>> items;
        for (const char* part : {"inventory_info", "storage_info"})
            for (const Json& item : account[part])
                items.push_back(
                    std::make_shared<ConsumableItem>(item["ud"].get<std::int64_t>(), ItemType::MATERIAL, 44001));
        benchmark::DoNotOptimize(items);
    }
}
BENCHMARK(FillAccountFloor)->Unit(benchmark::kMicrosecond);

void FillAccount(benchmark::State& state) {
    const engine::Runtime runtime(options);
    const engine::log::Capture log;
    LoadSampleGame();
    LoadQuests();
    EgoPlayer& player = EgoPlayer::Instance();
    const std::string reply = FullAccount();
    for (auto _ : state) {
        const Json account = Json::parse(reply);
        player.Setup(account["player_info"]);
        player.Quest().Setup(account["quest_info"]);
        player.SetupInventory(account["inventory_info"]);
        player.Storage().SetupItems(account["storage_info"]);
        player.Quest().UpdateItemProgress();
    }
    if (player.Quest().ProgressDict().size() != QUESTS) state.SkipWithError("the quests are missing");
    if (!player.DefaultBag().GetSlot(SLOTS - 1)->Item()) state.SkipWithError("the bags aren't full");
}
BENCHMARK(FillAccount)->Unit(benchmark::kMicrosecond);

}  // namespace login_bench
