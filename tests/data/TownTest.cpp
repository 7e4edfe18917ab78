/*
 * Parses towns, characters and portals from short XML texts and checks how elements and attributes
 * become records. Each test calls one Parse, finds records by id or key and compares their fields;
 * broken input has to end in a DataError.
 */
#include <gmock/gmock.h>

#include "data/world/NpcDescriptor.h"
#include "data/world/PortalDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "support/FreshWorld.h"

namespace data_town_test {

using testing::ElementsAre;

TEST(Towns, HaveAShopForEachChild) {
    const WorldDescriptor world = WorldDescriptor::Parse(
        R"(<World><Town id="1"><Smithy id="5" tutorialIds="7;8"/><Inn id="6"/></Town><Village id="2"/></World>)");
    // Village isn't a Town and is passed over. Within a town each child becomes a shop whatever
    // its element is called, entered by its id.
    ASSERT_EQ(world._towns.size(), 1u);
    const auto& shops = world._towns.Find(1)->_shops;
    EXPECT_EQ(shops.size(), 2u);
    EXPECT_THAT(shops.Find(5)->_tutorailIds, ElementsAre(7, 8));
    EXPECT_THROW(WorldDescriptor::Parse(R"(<World><Town><a id="5"/><b id="5"/></Town></World>)"), DataError);
}

TEST(Characters, HaveSeveralThingsToSay) {
    const auto npcs = NpcDescriptor::Parse(R"(<t><npc key="smith" type="BLACKSMITH" scale="0.5">
        <Greetings><a key="HELLO"/></Greetings><Gossips><a key="RAIN"/></Gossips><Greetings><a key="WELCOME"/></Greetings>
      </npc><npc key="guard" type="blacksmith"/></t>)");
    const NpcDescriptor& smith = *npcs.Find("smith");
    EXPECT_EQ(smith._type, NpcDescriptor::NpcType::BLACKSMITH);
    // Both Greetings elements feed one list, in the order of the text, although Gossips stands
    // between them.
    EXPECT_THAT(smith._greetings, ElementsAre("HELLO", "WELCOME"));
    EXPECT_THAT(smith._gossips, ElementsAre("RAIN"));
    // The case of a type matters: blacksmith isn't recognized and becomes NORMAL, while a missing
    // type is an error.
    EXPECT_EQ(npcs.Find("guard")->_type, NpcDescriptor::NpcType::NORMAL);
    EXPECT_THROW(NpcDescriptor::Parse(R"(<t><npc key="smith"/></t>)"), DataError) << "without a type";
}

TEST(Portals, LeadToAFloor) {
    const auto portals = PortalDescriptor::Parse(
        R"(<t><p id="1" type="NIGHTMARE" kind="2" spotId="1101" levelId="10" floorId="3" icon="golem" name="MINE"/></t>)");
    const PortalDescriptor& portal = *portals.Find(1);
    EXPECT_EQ(portal._type, DungeonBossInfoDescriptor::BossType::NIGHTMARE);
    // The extra parentheses keep the macro from splitting its argument at the commas within the
    // braces.
    EXPECT_THAT((std::vector{portal._kind, portal._spotId, portal._levelId, portal._floorId}),
                ElementsAre(2, 1101, 10, 3));
}

}  // namespace data_town_test
