/*
 * Checks how item records are read, packed, named, coloured and rolled. Whole records go through
 * ExpectRoundTrip and come back for a look at single fields. The rolling tests share the one
 * Well512 generator and seed it just before they draw, so the same numbers come in the same order.
 * The option test also fills the TableManager, since an item holds the numbers of its option
 * groups and these hold the numbers of passives.
 */
#include <gmock/gmock.h>

#include <set>

#include "core/Well512.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/EquipOptionDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/SpinelItemDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Records.h"
#include "support/Tables.h"

namespace data_item_test {

using testing::ElementsAre;
using ItemType = ItemDescriptor::ItemType;
using ItemKind = ItemDescriptor::ItemKind;
using ItemRarity = ItemDescriptor::ItemRarity;

TEST(Items, TypesHaveTheServersCodes) {
    // Each member must have a code of its own: two types sharing one would not both come back from
    // the round trip.
    for (const auto& [type, name] : EnumMembers<ItemType>())
        EXPECT_EQ(ItemDescriptor::ServerToClientType(ItemDescriptor::ClientToServerType(type)), type) << name;
    EXPECT_EQ(ItemDescriptor::ClientToServerType(ItemType::EQRATIO), "ER");
    EXPECT_EQ(ItemDescriptor::ClientToServerType(ItemType::UNKNOWN), "UN");
    EXPECT_EQ(ItemDescriptor::ClientToServerType(ItemType{25}), "UN");
    // Codes are matched by case, so this is not the "ER" above.
    EXPECT_EQ(ItemDescriptor::ServerToClientType("er"), ItemType::UNKNOWN);
}

TEST(Items, LookAsRareAsTheyAre) {
    // Colour and border follow the rarity in these rows, while the cover also looks at the type:
    // the AVATAR row has an artifact border but an avatar cover. Rarity 9 falls back to the look
    // of rarity 0.
    const struct {
        ItemType type;
        int rarity;
        const char *hex, *border, *cover;
    } cases[] = {
        {ItemType::ETC, 0, "FFFFFF", "borderempty_01", "coverempty_01"},
        {ItemType::ETC, 1, "9D9D9D", "borderpoor_01", "coverpoor_01"},
        {ItemType::KEY, 4, "0070DD", "borderrare_01", "coverrare_01"},
        {ItemType::AVATAR, 8, "E6CC80", "borderartifact_01", "coveravatar_01"},
        {ItemType::ETC, 9, "FFFFFF", "borderempty_01", "coverempty_01"},
    };
    for (const auto& [type, rarity, hex, border, cover] : cases) {
        ConsumableItemDescriptor item;
        item._type = type;
        item._rarity = ItemRarity{rarity};
        EXPECT_EQ(ItemDescriptor::GetRarityColorHex(item._rarity), hex);
        EXPECT_EQ(item.GetRaritySpriteName(), border);
        EXPECT_EQ(item.GetRarityCoverName(), cover);
    }
}

TEST(Items, FindTheirTextsByNumber) {
    // The type picks the prefix of both keys and the number ends them, so QUEST with 7 gives
    // usable_name_7. With number 0 the name comes from _name and the description is a plain "0".
    // UNKNOWN has no prefix, which leaves the bare number.
    const struct {
        ItemType type;
        int number;
        const char *name, *description;
    } cases[] = {
        {ItemType::MATERIAL, 0, "Ore", "0"},
        {ItemType::MATERIAL, 7, "consumable_name_7", "consumable_dec_7"},
        {ItemType::QUEST, 7, "usable_name_7", "usable_dec_7"},
        {ItemType::EQUIPPABLE, 12, "equip_name_12", "equip_dec_12"},
        {ItemType::UNKNOWN, 7, "7", "7"},
    };
    for (const auto& [type, number, name, description] : cases) {
        ConsumableItemDescriptor item;
        item._type = type;
        item._name = "Ore";
        item._descriptionNo = number;
        EXPECT_EQ(item.GetLocalNameKey(), name);
        EXPECT_EQ(item.GetLocalDescriptionKey(), description);
    }
}

TEST(Items, ArePackedWhole) {
    const auto key = ExpectRoundTrip<UsableItemDescriptor>(R"(<item id="70001" type="KEY" kind="KEY" name="Rusty key"
        IconName="key_rusty" desNo="3" rarity="RARE" limitClass="2" limitLevel="5" crystal="6" buyPrice="700"
        sellPrice="80" throwable="true" stackCount="999" propId="100200101" decomposeId="11" isViewInfo="true"
        skillId="12" skillSetId="13" craftingId="14" craftSpot="MINER" keyCategory="15" prefab="Key" questId="16"/>)");
    EXPECT_EQ(key._type, ItemType::KEY);
    EXPECT_EQ(key._limitClass, ActorClass::ARCHER);
    EXPECT_EQ(key._stackCount, 999);
    EXPECT_EQ(key._craftSpot, CraftSpotType::MINER);

    // Attributes that are left out take defaults; here the missing type becomes ETC.
    const auto ore = ExpectRoundTrip<ConsumableItemDescriptor>(R"(<item id="5" enhanceUpProb="0.25" prefab="Ore"/>)");
    EXPECT_EQ(ore._type, ItemType::ETC);
    EXPECT_EQ(ore._enhanceUpProb, 0.25f);

    const auto gem = ExpectRoundTrip<SpinelItemDescriptor>(R"(<gem id="1000001" type="SPINEL" minOptionCost="2"
        maxOptionCost="400" mountPrice="5" removePrice="6" category="7" passiveId="8;9" mountKind="RING;NECKLACE"
        slotIconName="gem_red"/>)");
    EXPECT_EQ(gem._maxOptionCost, 400);
    EXPECT_THAT(gem._passiveIds, ElementsAre(8, 9));
    EXPECT_TRUE(gem.HasMountKind(ItemKind::NECKLACE));
    EXPECT_FALSE(gem.HasMountKind(ItemKind::SWORD));

    // The passives of an option group are split at commas, those of the gem above at semicolons.
    const auto option = ExpectRoundTrip<EquipOptionDescriptor>(R"(<option id="1" prob="0.5" passiveId="20,30"/>)");
    EXPECT_THAT(option._passiveIds, ElementsAre(20, 30));
}

TEST(Items, EquipmentIsPackedWhole) {
    const auto sword = ExpectRoundTrip<EquippableItemDescriptor>(R"(<item id="101" name="Reed blade" iconType="REGION"
        iconName="sword_reed" desNo="4" crystal="5" buyPrice="600" sellPrice="70" throwable="true" propId="8"
        rarity="EPIC" kind="SWORD" part="R_HAND" prefab="Sword" deco="Sheath;Belt" limitLevel="9" limitClass="1"
        decomposeId="10" atkMin_min="11" atkMin_max="12" atkMax_min="13" atkMax_max="1400" defMin="15" defMax="16"
        optionCost="17" slotCount="3" optionPassiveId="18,19" enhanceIncreaseId="20" isViewInfo="true" effect="21"
        effectNode="Tip"/>)");
    // Neither the type nor the stack count is in the text; equipment gets both by itself.
    EXPECT_EQ(sword._type, ItemType::EQUIPPABLE);
    EXPECT_EQ(sword._stackCount, 1);
    EXPECT_EQ(sword._part, AvatarItemDescriptor::EquipPart::R_HAND);
    EXPECT_EQ(sword._atkMaxMax, 1400);
    EXPECT_THAT(sword._deco, ElementsAre("Sheath", "Belt"));
    EXPECT_THAT(sword._optionPassiveIds, ElementsAre(18, 19));
    EXPECT_TRUE(sword.CanPreview());
}

TEST(Items, CostumesAreReadWhenTheyAreLookedUp) {
    auto costumes = AvatarItemDescriptor::Parse(
        R"(<items><item id="1" name="Fen coat" iconName="coat" part="CHEST" requiredItemId="101"/><item id="2"/></items>)");
    AvatarItemDescriptor& coat = *costumes.Find(1);
    EXPECT_EQ(coat._name, "");
    // Parse leaves the name empty until LazyParse is called. The second round shows that calling
    // it again changes none of these fields.
    for (int i = 0; i < 2; ++i) {
        coat.LazyParse();
        EXPECT_EQ(coat._name, "Fen coat");
        EXPECT_EQ(coat._part, AvatarItemDescriptor::EquipPart::CHEST);
        EXPECT_EQ(coat._requiredItemId, 101);
        EXPECT_EQ(coat._stackCount, 1);
    }
    EXPECT_EQ(coat._type, ItemType::AVATAR);
    EXPECT_FALSE(coat.CanPreview());
}

// The numbers of a new item. Whatever its kind, it takes three draws.
TEST(Items, EquipmentRollsItsNumbers) {
    // Equal limits take the chance out of each draw. Numbers below 0 become 0, and an attack
    // maximum equal to the minimum goes up by one: BOW draws -2 and -3, both become 0, and the
    // maximum ends at 1. A maximum already below the minimum stays, as with DAGGER's 8 and 3.
    const struct {
        ItemKind kind;
        int atkMin, atkMax, defense;
        const char* influence;
    } fixed[] = {
        {ItemKind::SWORD, 5, 5, 9, "AttackMin+5;AttackMax+6;"},
        {ItemKind::DAGGER, 8, 3, 9, "AttackMin+8;AttackMax+3;"},
        {ItemKind::BOW, -2, -3, 9, "AttackMin+0;AttackMax+1;"},
        {ItemKind::SHIELD, 5, 5, -1, "Defense+0;"},
        {ItemKind::RING, 5, 5, 4, "Defense+4;"},
        {ItemKind::CAPE, 5, 5, 4, ""},
    };
    for (const auto& [kind, atkMin, atkMax, defense, influence] : fixed) {
        EquippableItemDescriptor item;
        item._kind = kind;
        item._atkMinMin = item._atkMinMax = atkMin;
        item._atkMaxMin = item._atkMaxMax = atkMax;
        item._defMin = item._defMax = defense;
        EXPECT_EQ(item.GetRandomInfluenceStr(), influence);
    }

    EquippableItemDescriptor item;
    // The three ranges do not touch, so neither the floor at 0 nor the step above a tie can change
    // these numbers.
    item._atkMinMin = 10, item._atkMinMax = 20;
    item._atkMaxMin = 100, item._atkMaxMax = 900;
    item._defMin = 1000, item._defMax = 9000;
    Well512::Seed(7);
    // Initialisers in one declaration run from left to right, so these draws are the attack
    // minimum, the attack maximum and the defense, the order that GetRandomInfluenceStr must keep.
    const std::string atkMin = std::to_string(Well512::Next(10, 20)), atkMax = std::to_string(Well512::Next(100, 900)),
                      defense = std::to_string(Well512::Next(1000, 9000));
    // The fourth number after the seed. Getting it again below proves that three were used, even
    // for CAPE, which writes nothing.
    const auto next = Well512::Next();
    for (const auto& [kind, influence] :
         {std::pair{ItemKind::AXE, "AttackMin+" + atkMin + ";AttackMax+" + atkMax + ";"},
          {ItemKind::HELMET, "Defense+" + defense + ";"},
          {ItemKind::CAPE, ""}}) {
        item._kind = kind;
        Well512::Seed(7);
        EXPECT_EQ(item.GetRandomInfluenceStr(), influence);
        EXPECT_EQ(Well512::Next(), next);
    }
}

class EquipmentOptions : public FreshWorld {};

TEST_F(EquipmentOptions, AreRolledFromTheGroupsInTheirOrder) {
    TableManager& store = TableManager::Instance();
    store.LoadTable("passiveData",
                    PackedAsset<PassiveDescriptor>(
                        R"(<passives><a id="10" kind="1"/><b id="20" kind="1"/><c id="30" kind="2"/></passives>)"));
    store.LoadTable("equipOptionData",
                    PackedAsset<EquipOptionDescriptor>(R"(<options><always id="1" prob="1" passiveId="10"/>
                        <never id="2" prob="-1" passiveId="30"/><also id="3" prob="1.5" passiveId="20,30"/></options>)"));
    const engine::log::Capture log;  // group 77 is missing
    EquippableItemDescriptor item;
    item._optionPassiveIds = {3, 77, 2, 1};
    // Both start at 9 to show that they are overwritten. Groups 3 and 1 have a chance of 1 or more
    // and are certain, which makes 2. Group 2 still counts towards the maximum, but the missing 77
    // does not, which makes 3.
    int min = 9, max = 9;
    item.GetPassiveOptionInfo(min, max);
    EXPECT_EQ(min, 2);
    EXPECT_EQ(max, 3);

    Well512::Seed(1);
    std::set<std::vector<int>> rolls;
    for (int i = 0; i < 20; ++i) {
        std::vector<int> ids;
        for (const PassiveDescriptor* passive : item.GetRandomPassives()) ids.push_back(passive->_id);
        rolls.insert(ids);
    }
    // Group 3 comes first and gives 20 or 30. After 20, group 1 adds nothing because its passive
    // 10 is of the same kind; after 30 it adds 10. Group 2 gives nothing.
    EXPECT_THAT(rolls, ElementsAre(std::vector{20}, std::vector{30, 10}));
}

}  // namespace data_item_test
