#include "data/battle/PassiveDescriptor.h"
#include "data/economy/DecomposeDescriptor.h"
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

}  // namespace sample_tables_test
