/*
 * Checks how BlockDescriptor reads the block table: the grids of a block, its room set and
 * rotations, and the presets that all blocks share. Grids are written with the top row first but
 * stored with the bottom row first, so y grows upwards. A grid of the wrong size is logged and
 * left at zero, whereas a damaged structure of the table throws a DataError. The presets are kept
 * in a static dictionary that outlives a single call of Parse.
 */
#include <gmock/gmock.h>

#include "data/GridCell.h"
#include "data/world/BlockDescriptor.h"
#include "support/FreshWorld.h"

namespace block_test {

using engine::log::Level;
using testing::ElementsAre;
using Preset = BlockPresetDescriptor;

class Blocks : public FreshWorld {
protected:
    // The one block of a table with these attributes and children.
    static BlockDescriptor Read(const std::string& attributes, const std::string& children = "") {
        // The presets element is required even when it is empty. The name is fixed because the log
        // messages start with it.
        const auto blocks = BlockDescriptor::Parse("<t><presets/><blocks><b id=\"7\" name=\"cave\" " + attributes +
                                                   ">" + children + "</b></blocks></t>");
        return blocks.Get(7);
    }
    engine::log::Capture log;
};

// Without type="full", one number covers 4 by 4 cells, so 12 by 8 cells take 3 numbers in 2 rows.
// The first row fills y 4 to 7: its 5 covers x 8 to 11, which gives 5 at (11, 4).
TEST_F(Blocks, SimpleCollisionCoversSquaresOfCells) {
    const BlockDescriptor block = Read(R"(width="12" height="8")", "<collision>1 0 5\n 0 7 2</collision>");
    EXPECT_EQ(block._collision.Cells().size(), 96u);
    for (const auto& [x, y, code] : {std::tuple{0, 7, 1}, {3, 4, 1}, {4, 7, 0}, {11, 4, 5}, {8, 0, 2}, {4, 0, 0}})
        EXPECT_EQ(block._collision(x, y), code) << x << ", " << y;
    // The 7 is no valid code, so its square stays 0, as (4, 0) shows. The position in the message
    // counts columns and rows of the text, from the top.
    EXPECT_TRUE(log.Has(Level::Warning, "cave block parsing is FAILED. occlusion attribute is not valid. (1, 1)."));
    EXPECT_EQ(log.Count(Level::Warning), 1);
}

TEST_F(Blocks, GridsStartWithTheTopRow) {
    const BlockDescriptor block = Read(R"(width="2" height="2")", R"(<collision type="full">1 2 3 4</collision>
        <heights>0.5 1 1.5 2</heights><occlusion>10 20 30 40</occlusion>)");
    EXPECT_THAT(block._collision.Cells(), ElementsAre(3, 4, 1, 2));
    EXPECT_THAT(block._heights.Cells(), ElementsAre(1.5f, 2, 0.5f, 1));
    EXPECT_THAT(block._occlusion.Cells(), ElementsAre(30, 40, 10, 20));
    // A missing element leaves the grid empty, which differs from a grid of zeros.
    EXPECT_TRUE(Read(R"(width="2" height="2")")._heights.Empty());
}

TEST_F(Blocks, AGridOfAnotherSizeStaysZero) {
    const BlockDescriptor block =
        Read(R"(width="4" height="4")", "<collision>1 1</collision><heights>1 2 3</heights><occlusion/>");
    // A block of 4 by 4 needs 1 collision number and 16 heights. With 2 and 3 given, nothing is
    // taken over, but the grids still have their full size, so that cells can be looked up.
    EXPECT_EQ(block._collision, Grid<int>(4, 4));
    EXPECT_EQ(block._heights, Grid<float>(4, 4));
    EXPECT_TRUE(log.Has(Level::Error, "cave block parsing is FAILED. collisionArray.Length=2"));
    EXPECT_TRUE(log.Has(Level::Error, "cave block parsing is FAILED. heightsArray. Length=3"));
    EXPECT_EQ(log.Count(Level::Error), 3);
}

TEST_F(Blocks, RoomSetsNameTheirBlocks) {
    // The x in id_set is skipped, and the prefab "none" is read as no prefab. Only rot90 is given,
    // so the other two of the three rotations are 0.
    const BlockDescriptor set = Read(R"(type="ROOMSET" id_set="12,x,13" prefab="none" width="2" height="1" rot90="8")");
    EXPECT_THAT(set._idSet, ElementsAre(12, 13));
    EXPECT_EQ(set._prefab, "");
    EXPECT_TRUE(set._collision.Empty());
    EXPECT_THAT(set._rotBlockIds, ElementsAre(8, 0, 0));
}

TEST_F(Blocks, PresetsComeWithTheFirstTable) {
    const auto parse = [](const std::string& presets) {
        BlockDescriptor::Parse("<t><presets>" + presets + "</presets><blocks/></t>");
    };
    parse(R"(<p id="1"><Blocks><b key="BOTTOM, TOP" value="101" revise="201"/><b key="4104" value="102"/></Blocks>
             <Doors><d rarity="RARE" value="501"/><d value="503"/></Doors></p>)");
    // The dictionary is already filled, so preset 2 is not taken over.
    parse(R"(<p id="2"/>)");
    const auto& presets = BlockDescriptor::PresetDict();
    ASSERT_EQ(presets.size(), 1u);
    const Preset& preset = *presets.Find(1);
    // A key is a set of flags, written as names in any order or as their sum: 4104 is PASSAGE and
    // BOTTOM together.
    EXPECT_EQ(preset._blockDict.at(Preset::TOP | Preset::BOTTOM), 101);
    EXPECT_EQ(preset._blockDict.at(Preset::PASSAGE | Preset::BOTTOM), 102);
    // Revisions are found by the block's value and not by the key, so 101 leads to 201. Block 102
    // has no revise attribute and gets no entry.
    EXPECT_EQ(preset._revisedBlockDict, (OrderedMap<int, int>{{101, 201}}));
    EXPECT_EQ(preset._doorDict.Get(ItemDescriptor::ItemRarity::RARE), 501);
    // A door without a rarity counts as COMMON.
    EXPECT_EQ(preset._doorDict.Get(ItemDescriptor::ItemRarity::COMMON), 503);
}

TEST_F(Blocks, DamagedTablesAreDataErrors) {
    // The last table gives one key twice, once by name and once by number. Some tables before it
    // have empty presets, and these must not keep later presets from being read.
    for (const char* table : {
             "<t><blocks/></t>",
             "<t><presets/></t>",
             R"(<t><presets/><blocks><b id="1"/><b id="1"/></blocks></t>)",
             R"(<t><presets/><blocks><b width="1" height="1"><heights>high</heights></b></blocks></t>)",
             R"(<t><presets><p><Blocks><b key="UP"/></Blocks></p></presets><blocks/></t>)",
             R"(<t><presets><p><Blocks><b key="TOP"/><b key="2"/></Blocks></p></presets><blocks/></t>)",
         })
        EXPECT_THROW(BlockDescriptor::Parse(table), DataError) << table;
}

}  // namespace block_test
