/*
 * Checks how TableManager hands out, loads, saves and turns the block templates of a dungeon. A
 * test registers a bundle with the template table, lets LoadBlockTemplateXml read it and then
 * looks at the result through GetBlockTemplate, whose blocks are the store's own and can be edited
 * in place. Saving goes the other way, from the blocks in memory to an XML document. The tables of
 * blocks and props have to be loaded before templates are turned, because the turned places depend
 * on their sizes.
 */
#include <gmock/gmock.h>

#include "core/ResourceManager.h"
#include "data/battle/ActorDescriptor.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/files/Bundle.h"
#include "engine/files/Resources.h"
#include "support/Files.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace block_template_store_test {

using engine::log::Level;
using testing::AllOf;
using testing::ElementsAre;
using testing::Field;

class BlockTemplateStore : public FreshWorld {
protected:
    // The dungeon 1 has these templates.
    static void Store(const std::string& text) {
        // Packs the table under the path at which the store looks for the templates of dungeon 1.
        // It has to run before the load that should find them.
        const std::string path = "assets/assetbundle/root/table/export/blocktemplate_1.bytes";
        ResourceManager::Instance().RegisterAssetBundle(
            engine::Bundle::Open("tables", Tar({{path, TableAsset(text).bytes}})));
    }
    TableManager& tables = TableManager::Instance();
    engine::log::Capture log;
};

TEST_F(BlockTemplateStore, KnowsTheFreeIdsOfABlock) {
    // Block 0 is no block, so nothing is created for it and its free id is 0. Any other id that is
    // asked for, like 5 below, gets an empty block with that id on the spot.
    EXPECT_EQ(tables.GetBlockTemplate(1, 0), nullptr);
    EXPECT_EQ(tables.FindUsablePropTemplateId(1, 0), 0);
    BlockTemplateDescriptor& block = *tables.GetBlockTemplate(1, 5);
    EXPECT_EQ(block._id, 5);
    for (const int id : {1, 2, 4}) block._props[id];
    // The usable id is the lowest free one from 1 to 999. With 1, 2 and 4 taken it is 3, in an
    // empty group it is 1, and with all 999 taken it is 0, which means that none is left.
    for (int id = 1; id <= 999; ++id) block._gimmicks[id];
    EXPECT_EQ(tables.FindUsablePropTemplateId(1, 5), 3);
    EXPECT_EQ(tables.FindUsableUnitTemplateId(1, 5), 1);
    EXPECT_EQ(tables.FindUsableTreasureTemplateId(1, 5), 1);
    EXPECT_EQ(tables.FindUsableGimmickTemplateId(1, 5), 0);
}

TEST_F(BlockTemplateStore, LoadsADungeonOnce) {
    // A load that finds no table fails with a warning, but it isn't remembered: once the table is
    // registered, the same call succeeds.
    EXPECT_FALSE(tables.LoadBlockTemplateXml(1, false));
    EXPECT_TRUE(log.Has(Level::Warning, "Table/Export/blockTemplate_1 is NOT EXIST !!"));
    Store(
        R"(<root><template block_id="5"><prop_template><props id="1"/></prop_template><unit_template/></template></root>)");
    ASSERT_TRUE(tables.LoadBlockTemplateXml(1, false));
    EXPECT_TRUE(tables.GetBlockTemplate(1, 5)->_props.Has(1));
    // Clearing the props stands for an edit. The next load returns true without reading the table
    // again, which would bring prop group 1 back.
    tables.GetBlockTemplate(1, 5)->_props.clear();
    EXPECT_TRUE(tables.LoadBlockTemplateXml(1, false));
    EXPECT_FALSE(tables.GetBlockTemplate(1, 5)->_props.Has(1)) << "what the editor did stays";
}

TEST_F(BlockTemplateStore, SavesWhatTheEditorMade) {
    const Folder folder;
    const std::string path = folder.path / "Export" / "blockTemplate_1.xml";
    // Without any template for the dungeon there is nothing to save, and no empty file may be left
    // behind.
    EXPECT_FALSE(tables.SaveBlockTemplateXml(1, path));
    EXPECT_FALSE(std::filesystem::exists(path));
    tables.GetBlockTemplate(1, 5)->_units[2].Id = 2;
    ASSERT_TRUE(tables.SaveBlockTemplateXml(1, path));
    EXPECT_TRUE(BlockTemplateDescriptor::Parse(engine::ReadFile(path)).Find(5)->_units.Has(2));
    // The file written above is used as if it were a folder, so the path can't be created and
    // saving has to report it.
    EXPECT_FALSE(tables.SaveBlockTemplateXml(1, path + "/below a file"));
}

// The template lacks its prop_template section, so the load fails. Block 5 then exists in memory,
// but it is empty, and saving it would overwrite the templates that are still in the unread table.
// That is why saving is refused and the folder stays empty.
TEST_F(BlockTemplateStore, DoesNotReplaceTemplatesThatItCouldNotRead) {
    Store(R"(<root><template block_id="5"><unit_template/></template></root>)");
    EXPECT_FALSE(tables.LoadBlockTemplateXml(1, false));
    tables.GetBlockTemplate(1, 5);
    const Folder folder;
    EXPECT_FALSE(tables.SaveBlockTemplateXml(1, folder.path / "blockTemplate_1.xml"));
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST_F(BlockTemplateStore, TurnsWhatStandsInABlock) {
    // Block 7 is block 3 turned by 90 degrees. Its templates aren't in the table below; the load
    // derives them from those of block 3.
    tables.LoadTable("Block",
                     TableAsset(R"(<t><presets/><blocks><b id="3" width="4" height="4" rot90="7"/></blocks></t>)"));
    const auto prop = [](const std::string& attributes) {
        return R"(<p Name="" Type="PROP" Prefab="" )" + attributes + "/>";
    };
    tables.LoadTable("prop",
                     PackedAsset<ActorDescriptor>("<t>" + prop(R"(ID="11")") + prop(R"(ID="22" Width="2" Height="2")") +
                                                  prop(R"(ID="21" Width="2")") + "</t>"));
    Store(R"(<root><template block_id="3">
        <prop_template><props id="5" category="8">
          <prop id="11" z="4" dir="TOP"/><prop id="11" x="3" dir="LEFT"/><prop id="22" dir="TOP"/><prop id="21" dir="TOP"/>
        </props><props id="1000"/></prop_template>
        <unit_template><units id="1"><unit id="1" x="1" y="0" dir="TOP_LEFT" team="NEUTRAL"/></units></unit_template>
        <gimmick_template><gimmicks id="1"/></gimmick_template>
      </template></root>)");
    ASSERT_TRUE(tables.LoadBlockTemplateXml(1, true));

    const BlockTemplateDescriptor& turned = *tables.GetBlockTemplate(1, 7);
    // A copy gets the id of the source block times 1000 plus its own: group 5 of block 3 becomes
    // 3005. Group 1000 is not copied, since ids from there on belong to copies.
    ASSERT_TRUE(turned._props.Has(3005));
    EXPECT_EQ(turned._props.size(), 1u) << "copies aren't copied again";
    EXPECT_TRUE(turned._gimmicks.empty());
    // Turning keeps neither z nor the team: the prop with z 4 and the NEUTRAL unit both come out
    // with 0 and NONE.
    const auto at = [](int x, int y, Direction dir) {
        return AllOf(Field("x", &ActorLocation::x, x), Field("y", &ActorLocation::y, y),
                     Field("z", &ActorLocation::z, 0), Field("Dir", &ActorLocation::Dir, dir),
                     Field("Team", &ActorLocation::Team, ActorTeam::NONE));
    };
    EXPECT_THAT(turned._props.Find(3005)->Category, ElementsAre(8));
    // In a block 4 wide, a single cell moves from (x, y) to (y, 3 - x): (0, 0) goes to (0, 3) and
    // (3, 0) to (0, 0). A prop of 2 by 2 needs one cell more, so (0, 0) goes to (0, 2). The prop
    // of 2 by 1 can't be turned and stays at (0, 0) facing TOP, with a warning.
    EXPECT_THAT(turned._props.Find(3005)->Props, ElementsAre(at(0, 3, Direction::RIGHT), at(0, 0, Direction::TOP),
                                                             at(0, 2, Direction::RIGHT), at(0, 0, Direction::TOP)));
    // The unit is in no table, which gives a warning, but it is turned like a single cell: (1, 0)
    // goes to (0, 2).
    EXPECT_THAT(turned._units.Find(3001)->Units, ElementsAre(at(0, 2, Direction::TOP_RIGHT)));
    EXPECT_TRUE(log.Has(Level::Warning, "unsupported prop [width, height] = [2, 1] id=21"));
    EXPECT_TRUE(log.Has(Level::Warning, "unit does NOT EXIST id=1"));
}

}  // namespace block_template_store_test
