/*
 * Checks the sample game's tables against rules that tie them together. SampleGame fills the
 * store, then one test changes tables to see the validation fail, and two walk through options,
 * pieces and gems.
 */
#include <algorithm>
#include <map>

#include "data/battle/PassiveDescriptor.h"
#include "data/economy/DecomposeDescriptor.h"
#include "data/economy/EnhancedGear.h"
#include "data/economy/EquipOptionDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "engine/files/Resources.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace sample_tables_test {

using SampleTables = FreshWorld;

TEST_F(SampleTables, AreThoseThatTheGameWasMadeWith) {
    TableManager& store = SampleGame();
    std::string dataName;
    EXPECT_TRUE(store.CheckDataValidation(dataName)) << dataName;

    const auto asset = [](const std::string& name) {
        return engine::Resources::Current().Load<engine::TextAsset>("Table/Export/" + name);
    };
    auto passives = PassiveDescriptor::Load(asset("passiveData")->bytes);
    // Each call adds to what the earlier ones left, so the second load is off by 0.0104 in total.
    const auto change = [&](float value) {
        for (auto& [id, passive] : passives) passive._maxValue += value;
        EXPECT_TRUE(store.LoadTable("passiveData", TableAsset(SaveRecords(passives))));
    };
    change(0.0004f);
    EXPECT_TRUE(store.CheckDataValidation(dataName)) << "that is no more than rounding";
    change(0.01f);
    OrderedMap<int, DecomposeDescriptor> none;
    EXPECT_TRUE(store.LoadTable("decomposeData", TableAsset(SaveRecords(none))));
    EXPECT_FALSE(store.CheckDataValidation(dataName));
    EXPECT_EQ(dataName, "passiveData") << "the first of both";
}

// They are read one below the other, on one piece.
TEST_F(SampleTables, SayOfEachKindOfEquipmentOptionSomethingElse) {
    const TableManager& store = SampleGame();
    std::map<int, int> kinds;  // by the text
    // The walk ends at the first missing group number, so groups have to be numbered from 1
    // without gaps to be checked.
    for (int group = 1; const EquipOptionDescriptor* options = store.FindEquipOption(group); ++group)
        for (const int id : options->_passiveIds) {
            const PassiveDescriptor& passive = *store.FindPassiveData(id);
            // emplace leaves an entry that is already there and returns it, so each later passive
            // with the same text is compared with the kind seen first.
            EXPECT_EQ(kinds.emplace(passive._desNo, passive._kind).first->second, passive._kind) << passive._name;
        }
    // Keeps the test from passing on an empty or very short walk.
    EXPECT_GT(kinds.size(), 20u);
}

TEST_F(SampleTables, HaveAGemForEachSocket) {
    const TableManager& store = SampleGame();
    const auto gems = SpinelItemDescriptor::Load(
        engine::Resources::Current().Load<engine::TextAsset>("Table/Export/spinelItem")->bytes);
    for (const auto& [id, piece] : store.EquippableItemDict()) {
        const EnhancedGear best(store, piece, 99);
        // Counts the gems that fit this kind of piece; with fewer of them than sockets, a socket
        // would stay empty.
        const auto kinds =
            std::ranges::count_if(gems, [&](const auto& gem) { return gem.second.HasMountKind(piece._kind); });
        EXPECT_LE(best.Sockets(), kinds) << piece._name;  // each kind goes in once
    }
}

}  // namespace sample_tables_test
