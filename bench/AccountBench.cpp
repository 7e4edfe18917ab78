// The player's log, on its way to the server: below a millisecond for a thousand lines, in the middle of a battle.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"
#include "data/store/TableLoader.h"
#include "engine/Runtime.h"

namespace account_bench {

// What a long fight brings: experience, gold, and things of every kind, most of them onto stacks.
std::vector<Userlog> Doings(std::size_t count) {
    EgoPlayer& player = EgoPlayer::Instance();
    std::vector<Userlog> doings;
    const auto pick = [&](ItemDescriptor::ItemType type, int id, int times) {
        const ItemSlot* slot = player.AddItem(ItemBase::CreateItem(0, type, id), 1, true);
        doings.push_back(Userlog::ItemAdd(*slot->Item(), 1));
        if (times % 5 == 0) doings.push_back(Userlog::ItemDrop(*slot->Item(), 1));
    };
    for (int i = 0; doings.size() < count; ++i) {
        doings.push_back(Userlog::ExpAdd(12));
        doings.push_back(Userlog::GoldAdd(7));
        pick(ItemDescriptor::ItemType::MATERIAL, 41001 + i % 5, i);
        if (i % 4 == 0) pick(ItemDescriptor::ItemType::EQUIPPABLE, 1112, i);
    }
    doings.erase(doings.begin() + count, doings.end());
    return doings;
}

void SendUserlog(benchmark::State& state) {
    const engine::Runtime runtime({.content = PROJECT_ROOT "/content"});
    for (TableLoader loader; loader.Work();) {
    }
    EgoPlayer::Instance().Setup({{"player_id", 7},
                                 {"name", "Al"},
                                 {"crystal", 0},
                                 {"rp", 0},
                                 {"level", 1},
                                 {"exp", 0},
                                 {"decompose_count", 0},
                                 {"last_decompose_tick", 0},
                                 {"chain_slot", 1},
                                 {"gold", 0},
                                 {"inven_slot_count", 150},
                                 {"recipe_ids", Json::array()},
                                 {"shop_levels", Json::object()}});
    const std::vector<Userlog> doings = Doings(state.range(0));
    UserlogManager& log = UserlogManager::Instance();
    for (auto _ : state) {
        for (const Userlog& line : doings) log.AddUserlog(line, false);
        benchmark::DoNotOptimize(log.MergeUserlogsAndMakeJson().dump());
    }
}
BENCHMARK(SendUserlog)->Arg(10)->Arg(1'000)->Unit(benchmark::kMicrosecond);

}  // namespace account_bench
