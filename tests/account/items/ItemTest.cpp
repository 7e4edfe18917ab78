/*
 * Loads small tables of equipment, gems, passives and enhancement levels and checks how items
 * behave against them, from reading a record to writing it again. ItemInstanceInfo::Setup turns a
 * record into an item or null, and AddOwnFields writes the item's own numbers back as JSON. The
 * tables have to be there before an item is made, because type and id are looked up in them. The
 * last test is about skills and works on the sample game instead.
 */
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/items/EquippableItem.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/SpinelItem.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/EquipEnhanceDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace item_test {

using enum ItemDescriptor::ItemType;

// A sword and a legend that five enhancements make better, and a legend that two do; two passives.
class OwnedItems : public FreshWorld {
protected:
    OwnedItems() {
        TableManager& tables = TableManager::Instance();
        OrderedMap<int, std::vector<EquipEnhanceDescriptor>> enhancements;
        // Each level adds its own bonus to those before it. The fourth has no attack and is the
        // one that gives 1 defense.
        for (const int atkMin : {2, 2, 3, 0, 1}) {
            EquipEnhanceDescriptor level;
            level._atkMin = atkMin;
            level._defense = atkMin == 0;
            level._prob = 0.5f;
            level._adjProb = 0.01f;
            enhancements[1].push_back(level);
        }
        // Two levels without any bonus; this set only limits how far its item can rise.
        enhancements[2].resize(2);
        tables.LoadTable("equipEnhanceData", TableAsset(SaveSets(enhancements)));
        tables.LoadTable("passiveData", PackedAsset<PassiveDescriptor>(R"(<t>
            <p id="10" type="51" method="3" minValue="1.1" maxValue="1.2"/> <p id="11" type="53" method="2"/></t>)"));
        tables.LoadTable("equippableItem", PackedAsset<EquippableItemDescriptor>(R"(<t>
            <i id="1" kind="SWORD" rarity="RARE" limitLevel="10" enhanceIncreaseId="1"/>
            <i id="2" kind="SWORD" rarity="LEGENDARY" limitLevel="20" enhanceIncreaseId="1"/>
            <i id="5" kind="SWORD" rarity="LEGENDARY" limitLevel="20" enhanceIncreaseId="2"/></t>)"));
        tables.LoadTable("spinelItem", PackedAsset<SpinelItemDescriptor>(R"(<t>
            <g id="3" type="SPINEL" rarity="RARE" minOptionCost="3" maxOptionCost="5" passiveId="11;10"/></t>)"));
        tables.LoadTable("consumableItem", PackedAsset<ConsumableItemDescriptor>(R"(<t>
            <i id="4" type="MATERIAL" rarity="POOR" stackCount="10"/></t>)"));
    }
    // Gives null for a record without a usable type and id, so a caller has to check before using
    // the item.
    static std::shared_ptr<ItemBase> Read(const char* record) { return ItemInstanceInfo().Setup(Json::parse(record)); }
    // The level is held between 0 and the number of levels in the item's set, so the sword may end
    // up with another level than asked for.
    static std::shared_ptr<EquippableItem> Sword(int id, int enhanceLevel) {
        auto sword = std::make_shared<EquippableItem>(0, id);
        sword->SetupEnhancement(enhanceLevel);
        return sword;
    }
    static std::string Text(const Influence::List& influences) {
        std::string text;
        for (const auto& influence : influences) text += influence->ToString() + ";";
        return text;
    }
    // What the wearer gets.
    static std::string Passives(const IPassiveItem& item) {
        std::string text;
        for (const auto& passive : item.GetPassives()) text += std::to_string(passive->Desc()._id) + " ";
        return text;
    }
};

TEST_F(OwnedItems, AreKnownToTheServerOnceItHasGivenThemAnId) {
    // With an id of 0 each item gets a different one of its own, and NeedUpdate holds until
    // UpdateUniqueId brings the server's. An item created with another id, such as 78, counts as
    // known from the start.
    const auto first = ItemBase::CreateItem(0, MATERIAL, 4), second = ItemBase::CreateItem(0, MATERIAL, 4);
    EXPECT_NE(first->Id(), second->Id());
    EXPECT_TRUE(first->NeedUpdate());
    first->UpdateUniqueId(77);
    EXPECT_EQ(first->Id(), 77);
    EXPECT_FALSE(first->NeedUpdate());
    EXPECT_FALSE(ItemBase::CreateItem(78, MATERIAL, 4)->NeedUpdate());

    const engine::log::Capture log;
    // Id 4 is a consumable. The type decides where an id is looked up, so asking for equipment
    // with it gives null and a warning.
    EXPECT_EQ(ItemBase::CreateItem(7, EQUIPPABLE, 4), nullptr);
    EXPECT_TRUE(
        log.Has(engine::log::Level::Warning, "Warning : Creating item is FAILED. (UNKNOWN ITEM) type=EQUIPPABLE id=4"));
}

TEST_F(OwnedItems, EnhancementsAddUp) {
    // Attack adds up as 2 + 2 + 3 = 7 at level 3, stays at 7 at level 4, where defense joins, and
    // reaches 8 at level 5. A level of 9 is cut to 5 and one of -2 is raised to 0.
    const struct {
        int level, reached;
        const char* bonus;
    } cases[] = {{0, 0, ""},
                 {3, 3, "AttackMin+7;"},
                 {4, 4, "AttackMin+7;Defense+1;"},
                 {9, 5, "AttackMin+8;Defense+1;"},
                 {-2, 0, ""}};
    for (const auto& [level, reached, bonus] : cases) {
        const auto sword = Sword(1, level);
        EXPECT_EQ(sword->EnhanceLevel(), reached) << level;
        EXPECT_EQ(Text(sword->EnhanceInfluences()), bonus) << level;
        EXPECT_EQ(sword->CanItemEnhance(), reached < 5) << level;
    }
}

TEST_F(OwnedItems, TheChanceOfAnEnhancementDependsOnWhatIsBurnt) {
    // The chance is 0.5, changed by 0.01 for each level between the two limits: burning a 20 for a
    // 10 gives 0.5 + 10 x 0.01 = 0.6, the other way round 0.4. Between the legends here, the lead
    // of the material in enhancements decides: a lead of 2 changes nothing, 3 makes one level
    // certain and 4 makes two certain. A lead of 5 still gives item 5 only two, as its set ends
    // there.
    const struct {
        int item, level, material, materialLevel;
        float chance;
        int levels;
    } cases[] = {
        {1, 0, 1, 0, 0.5f, 1}, {1, 0, 2, 5, 0.6f, 1}, {2, 0, 1, 5, 0.4f, 1},  // by the levels that they ask for
        {2, 2, 2, 4, 0.5f, 1}, {2, 1, 2, 5, 1, 2},    {2, 0, 2, 3, 1, 1},     // a legend lifts a legend
        {5, 0, 2, 5, 1, 2},                                                   // as far as it can rise
        {1, 5, 1, 0, -100, 1},
    };
    for (const auto& c : cases) {
        // Filled in by the call. It comes back as 1 even for the sword that is already at the top,
        // whose chance is -100.
        int levels = 0;
        EXPECT_FLOAT_EQ(Sword(c.item, c.level)->GetEnhanceProb(*Sword(c.material, c.materialLevel), levels), c.chance);
        EXPECT_EQ(levels, c.levels);
    }
}

TEST_F(OwnedItems, GemsServeWhoeverWearsTheirItem) {
    auto& tessaron = EgoPlayer::Instance().Tessaron();
    ASSERT_TRUE(tessaron.Setup(Json::parse(R"([{"ud": 90, "t": "SP", "id": 3, "oc": 4, "pa": {"11": 5}}])")));
    const auto sword =
        std::dynamic_pointer_cast<EquippableItem>(Read(R"({"ud": 80, "t": "EQ", "id": 1, "pa": {"10": 1.15}})"));
    // A gem can be attached once; the second try returns false and leaves the list with a single
    // 90.
    EXPECT_TRUE(sword->AttachSpinel(90));
    EXPECT_FALSE(sword->AttachSpinel(90));
    EXPECT_EQ(Passives(*sword), "10 11 ");
    EXPECT_EQ(sword->MakeSpinelJson(), Json({90}));

    const engine::log::Capture log;
    // The sword holds only the id and finds the gem through Tessaron when passives are asked for.
    // Taking the gem out there ends passive 11 at once, but the id stays on the sword until
    // DetachSpinel removes it.
    const auto gem = tessaron.PopSpinel(90);
    EXPECT_EQ(gem->Id(), 90);
    EXPECT_EQ(tessaron.PopSpinel(90), nullptr);
    EXPECT_EQ(Passives(*sword), "10 ");  // and the sword still knows that there was one
    EXPECT_TRUE(sword->DetachSpinel(90));
    EXPECT_FALSE(sword->DetachSpinel(90));
}

TEST_F(OwnedItems, SurviveAnyRecord) {
    const engine::log::Capture log;
    // A record, and what comes out when its item is written again.
    const struct {
        // The exact text of the fields written by AddOwnFields; "null" means that it added none
        // and left the Json untouched.
        const char *record, *own;
    } cases[] = {
        {R"({"t": "EQ", "id": 1})", R"({"at":{}})"},
        {R"({"t": "EQ", "id": 1, "at": {"AN": 3, "AX": 9, "en": -2}})", R"({"at":{"AN":3,"AX":9}})"},
        {R"({"t": "EQ", "id": 1, "at": {"AN": "3", "DE": 1e99, "HP": -4, "en": 99}})", R"({"at":{"HP":-4,"en":5}})"},
        {R"({"t": "EQ", "id": 1, "at": [7], "pa": [10]})", R"({"at":{}})"},
        {R"({"t": "EQ", "id": 1, "pa": {"10": 2, "x": 1, "11": "1", "12": 1}})", R"({"at":{},"pa":{"10":2.0}})"},
        {R"({"t": "EQ", "id": 1, "pa": {"10": 1e99}})", R"({"at":{}})"},
        {R"({"t": "SP", "id": 3, "oc": 7})", R"({"oc":7})"},
        {R"({"t": "SP", "id": 3, "oc": "7"})", R"({"oc":0})"},
        {R"({"t": "MA", "id": 4, "at": {"AN": 3}, "oc": 7})", "null"},
        {R"({"t": "XX", "id": 4})", "null"},
    };
    // Bad fields are dropped one by one and the rest still counts: text for a number, 1e99, a list
    // for an object, an unknown passive. The ranges of the tables aren't applied to what is read:
    // passive 10 keeps 2 although its maximum is 1.2, and the gem keeps a cost of 7 above its 5.
    // Even the unknown type "XX" yields an item.
    for (const auto& [record, own] : cases) {
        const auto item = Read(record);
        ASSERT_TRUE(item) << record;
        // None of the records has a "ud", so every item still waits for its id.
        EXPECT_TRUE(item->NeedUpdate()) << record;
        Json again;
        ItemInstanceInfo::AddOwnFields(again, *item);
        EXPECT_EQ(again.dump(), own) << record;
    }
    // Without a type in text and an id that fits there is no item. 4294967297 is 2^32 + 1 and
    // would become the valid id 1 if it were cut to 32 bits.
    for (const char* record :
         {"{}", "[]", "7", R"({"t": 10, "id": 1})", R"({"t": "EQ", "id": 4294967297})", R"({"t": "EQ"})"})
        EXPECT_EQ(Read(record), nullptr) << record;
}

TEST_F(OwnedItems, ARecordTellsWhereItsItemLies) {
    ItemInstanceInfo info;
    // 1LL << 40 needs more than 32 bits, so the id must stay 64 bits wide all the way from the
    // record.
    EXPECT_TRUE(info.Setup({{"ud", 1LL << 40}, {"c", 3}, {"t", "MA"}, {"id", 4}, {"lo", "ES"}, {"cd", 71}, {"si", 5}}));
    EXPECT_EQ(info._instanceId, 1LL << 40);
    EXPECT_EQ(info._count, 3);
    EXPECT_EQ(info._location, "ES");
    EXPECT_EQ(info._charaterId, 71);
    EXPECT_EQ(info._slotIndex, 5);
    // The same object is set up again: what is missing or unusable becomes 0 or empty, so the
    // earlier "ES" doesn't linger. Setup still succeeds, as type and id are good.
    EXPECT_TRUE(info.Setup({{"ud", 1.5}, {"c", -3}, {"t", "MA"}, {"id", 4}, {"si", "5"}}));
    EXPECT_EQ(info._instanceId, 0);
    EXPECT_EQ(info._count, 0);
    EXPECT_EQ(info._location, "");
    EXPECT_EQ(info._slotIndex, 0);
}

class LearnedSkills : public FreshWorld {};
TEST_F(LearnedSkills, AreKnownByAnyOfTheirLevels) {
    SampleGame();
    // Any id of the family will do. 12101013 leads back to the base 12101011, and the level then
    // picks the entry, so level 2 gives 12101012.
    SkillItem skill(12101013, 2);
    EXPECT_EQ(skill.BaseSkillId(), 12101011);
    EXPECT_EQ(skill.SkillDesc()->_id, 12101012);
    skill.SetLevel(5);
    skill.LevelUp();
    EXPECT_EQ(skill.SkillDesc()->_id, 12101015);  // the last there is
    EXPECT_EQ(SkillItem(12101013, -3).SkillDesc()->_id, 12101011);
    // An id of no known skill leaves the descriptor null, which a caller has to expect.
    EXPECT_EQ(SkillItem(5, 1).SkillDesc(), nullptr);
}

}  // namespace item_test
