/*
 * Checks BlockTemplateDescriptor without a store: Write turns a map of blocks into XML and Parse
 * turns it back. Parse throws a DataError when a section, an attribute or a number is missing or
 * wrong, but only warns about a repeated group. GetProps and GetUnits then pick the groups of a
 * block by category.
 */
#include <gmock/gmock.h>

#include "data/store/TableManager.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/base/Log.h"

namespace block_template_test {

using testing::ElementsAre;
using Templates = OrderedMap<int, BlockTemplateDescriptor>;

TEST(BlockTemplates, ComeBackAsTheyWereWritten) {
    Templates templates;
    // In these initializers the first braces hold the id and the categories of a group, the second
    // ones its actors.
    templates[7]._units[2] = {{2, {}}, {{.Id = 30, .Team = ActorTeam::ENEMY}, {.Id = 31, .Team = ActorTeam::NEUTRAL}}};
    BlockTemplateDescriptor& block = templates[3];
    block._props[9] = {{9, {}}, {}};
    block._props[1] = {{1, {10, 11}}, {{.Id = 20, .x = 1, .y = 2, .z = -3, .Dir = Direction::TOP_LEFT}}};
    block._treasures[1] = {{1, {12}}, {{.Id = 21, .x = 4}}};
    block._gimmicks[1] = {{1, {13}}, {{.Id = 22, .y = 5}}};

    const std::string text = BlockTemplateDescriptor::Write(templates);
    const Templates again = BlockTemplateDescriptor::Parse(text);
    // Comparing the second text with the first covers the fields that aren't looked at one by one
    // below.
    EXPECT_EQ(BlockTemplateDescriptor::Write(again), text);
    EXPECT_EQ(again.begin()->first, 3) << "in the order of the ids";
    // Block 7 was added before 3 and group 9 before 1, so the order found here comes from writing
    // and reading, not from the order of insertion.
    EXPECT_EQ(again.begin()->second._props.begin()->first, 1);

    const BlockTemplateDescriptor& read = *again.Find(3);
    EXPECT_EQ(read._id, 3);
    EXPECT_THAT(read._props.Find(1)->Category, ElementsAre(10, 11));
    const ActorLocation& prop = read._props.Find(1)->Props.at(0);
    EXPECT_THAT((std::vector{prop.Id, prop.x, prop.y, prop.z}), ElementsAre(20, 1, 2, -3));
    EXPECT_EQ(prop.Dir, Direction::TOP_LEFT);
    EXPECT_EQ(read._treasures.Find(1)->Treasures.at(0).x, 4);
    EXPECT_EQ(read._gimmicks.Find(1)->Gimmicks.at(0).y, 5);
    const auto& units = again.Find(7)->_units.Find(2)->Units;
    // The team ENEMY doesn't survive the round trip and is read as NONE, while NEUTRAL does
    // survive. Code that reads templates must treat NONE like ENEMY.
    EXPECT_EQ(units.at(0).Team, ActorTeam::NONE) << "as good as an enemy";
    EXPECT_EQ(units.at(1).Team, ActorTeam::NEUTRAL);
}

// A repeated group costs a warning and the later one is dropped, so category 5 of the first
// remains. A repeated block, in contrast, is a DataError, as the next test shows.
TEST(BlockTemplates, TheFirstOfTwoGroupsWithOneIdStays) {
    engine::log::Capture log;
    const Templates templates = BlockTemplateDescriptor::Parse(R"(<root><template block_id="3"><prop_template/>
        <unit_template><units id="1" category="5"/><units id="1"/></unit_template></template></root>)");
    EXPECT_THAT(templates.Find(3)->_units.Find(1)->Category, ElementsAre(5));
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "unit_template id is duplicated. id=1"));
}

TEST(BlockTemplates, WithoutWhatTheyNeedAreDataErrors) {
    const std::string props = "<prop_template/>", units = "<unit_template/>";
    const auto block = [](const std::string& sections) {
        return R"(<template block_id="1">)" + sections + "</template>";
    };
    // The smallest valid block, with two empty sections. It shows that the documents below fail
    // because of their one defect and not because of the frame around them.
    EXPECT_EQ(BlockTemplateDescriptor::Parse("<root>" + block(props + units) + "</root>").size(), 1u);
    // In order: no block_id, no prop_template, no unit_template, a prop without attributes, a word
    // instead of a number, and the same block twice.
    for (const std::string& document : std::vector{
             "<template>" + props + units + "</template>",
             block(units),
             block(props),
             block(R"(<prop_template><props id="1"><prop/></props></prop_template>)" + units),
             block(props +
                   R"(<unit_template><units id="1"><unit id="2" x="three" y="4" dir="TOP"/></units></unit_template>)"),
             block(props + units) + block(props + units),
         })
        EXPECT_THROW(BlockTemplateDescriptor::Parse("<root>" + document + "</root>"), DataError) << document;
}

TEST(BlockTemplates, GiveTheGroupsOfACategory) {
    BlockTemplateDescriptor block;
    block._props[2] = {{2, {5}}, {}};
    block._props[1] = {{1, {4, 5}}, {}};
    block._units[1] = {{1, {5}}, {}};
    // The results are pointers to the block's own groups, in the order in which these were added:
    // 2 before 1.
    EXPECT_THAT(block.GetProps(5), ElementsAre(block._props.Find(2), block._props.Find(1)));
    EXPECT_THAT(block.GetProps(4), ElementsAre(block._props.Find(1)));
    // For props, category -1 stands for every group. For units it doesn't: the last line gets
    // nothing, although unit group 1 exists.
    EXPECT_EQ(block.GetProps(-1).size(), 2u);
    EXPECT_THAT(block.GetUnits(5), ElementsAre(block._units.Find(1)));
    EXPECT_TRUE(block.GetUnits(-1).empty());
}

}  // namespace block_template_test
