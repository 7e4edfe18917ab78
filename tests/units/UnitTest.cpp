/*
 * Checks how units recover, suffer from conditions, rest from skills and change with what they
 * wear, then how their models, turning and animations follow. The first fixture uses small
 * hand-written tables, so the expected numbers can be worked out from them. SampleUnits loads the
 * sample game and instantiates units with real models, and Wardrobe adds a character whose bags
 * and costumes dress the hero. The last tests put units on a drawn floor to check levelling and
 * removal after death. Units made lazily have no model until LazyInit is called, and several tests
 * depend on what was put on before that.
 */
#include <nlohmann/json.hpp>

#include "account/heroes/Character.h"
#include "account/items/EquippableItem.h"
#include "core/Well512.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "engine/draw/Lines.h"
#include "engine/draw/Model.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "support/SmallFloor.h"
#include "units/Duel.h"

namespace unit_test {

class Units : public Duel {
protected:
    Units() {
        // Method 2 adds its value and method 3 multiplies by it: in the first test a factor of 0
        // stops recovery, and 0.9 costs a tenth of the hit points. The tick interval is counted in
        // turns.
        tables.LoadTable("abnormalityData", PackedAsset<AbnormalityDescriptor>(R"(<t>
            <a id="1" kind="4" turn="2"> <effect type="151" method="3" value="0.9" tickInterVal="1"/> </a>
            <a id="2" kind="4"> <effect type="151" method="2" value="-3" tickInterVal="2"/>
                                <effect type="369" method="2" value="5" abnormalityKind="4"/> </a>
            <a id="3" kind="5"> <effect type="370" method="3" value="0"/> </a>
            <a id="4" kind="6"> <effect type="302" method="3" value="0.5" skillCategory="1"/>
                                <effect type="302" method="3" value="0.5" skillCategory="1"/> </a>
            <a id="5" kind="7" cancelCondition="3" cancelConditionValue="2"> <effect type="301"/> </a>
            <a id="121" kind="12"> <effect type="301"/> </a></t>)"));
        tables.LoadTable("passiveData", PackedAsset<PassiveDescriptor>(R"(<t>
            <p id="1" type="151" method="2" minValue="20" maxValue="20"/>
            <p id="2" type="372" kind="4" method="2" minValue="-5" maxValue="-5"/>
            <p id="3" type="302" method="2" minValue="-1" maxValue="-1" prob="1" skillCategory="1"/></t>)"));
    }
    const SkillDescriptor& Resting(int coolTurn) {
        // The caller gets a reference to the descriptor. Cooldowns are looked up by its address,
        // so the tests keep that reference instead of building an equal skill again.
        return MakeSkill("category=\"1\" coolTurn=\"" + std::to_string(coolTurn) + "\"", "");
    }
};

TEST_F(Units, RecoverAndSufferAtTheEndOfATurn) {
    const struct {
        const char* what;
        std::vector<int> abnormalities, passives;
        // A unit recovers 7 a turn here. The first poison takes 100 of 1000, so 500 becomes 407
        // and then 314, the same loss both times because it goes by the maximum. In the second, 5
        // is added to -3, which would heal; one point is still lost, giving 506, then 513 without
        // a tick, then 519. Passive 2 takes 5 more from the poisoned unit: 402.
        std::vector<int> hp;  // from 500, after each turn
    } cases[] = {
        {"recovery", {}, {}, {507, 514}},
        {"poison of a tenth for two turns, the one in which it came apart", {1}, {}, {407, 314, 321}},
        {"adjusted poison hurts a little, every other turn", {2}, {}, {506, 513, 519}},
        {"no recovery", {3}, {}, {500}},
        {"a passive", {}, {1}, {527}},
        {"which is of no use when nothing can heal", {121}, {1}, {507}},
        {"one that makes poison worse", {1}, {2}, {402}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // A new unit for each case, so no condition or passive carries over from the one before.
        Unit& unit = AddUnit(5, 5, ActorTeam::ENEMY, Direction::TOP, 3);
        unit.SetHp(500);
        Give(unit, c.abnormalities);
        for (const int id : c.passives)
            unit.AddPassiveSkill(std::make_shared<PassiveSkill>(*tables.FindPassiveData(id)));
        // The number of expected values is also the number of turns played.
        for (const int hp : c.hp) {
            unit.EndTurn();
            EXPECT_EQ(unit.Hp(), hp);
        }
    }
}

TEST_F(Units, LoseConditionsThatTheirOwnSkillsEnd) {
    Unit& unit = AddUnit(5, 5, ActorTeam::ENEMY);
    Give(unit, {5});
    const auto abnormality = unit.Condition().AbnormalityList().front();
    // Condition 5 ends after two skills. The first is not enough, and the count has to survive the
    // end of the turn for the second to complete it. The condition is dropped when the turn ends.
    abnormality->CountSkill();
    unit.EndTurn();
    EXPECT_EQ(Ids(unit), "5");
    abnormality->CountSkill();
    unit.EndTurn();
    EXPECT_EQ(Ids(unit), "");
}

TEST_F(Units, RestFromTheirSkills) {
    Unit& unit = AddUnit(5, 5, ActorTeam::ENEMY);
    const SkillDescriptor &three = Resting(3), &none = Resting(0);
    const auto turns = [&](const SkillDescriptor& skill) { return unit.SkillCoolDict().Get(&skill); };
    unit.AddSkillCool(three);
    unit.AddSkillCool(none);
    // One more than coolTurn: the countdown at the end of the current turn takes the extra one
    // away and leaves the full three.
    EXPECT_EQ(turns(three), 4);
    unit.SkillCoolTimeDown();
    EXPECT_EQ(turns(three), 3);
    EXPECT_FALSE(unit.SkillCoolDict().Has(&none));
    // A skill that is still resting keeps its remaining turns; starting over would give 4.
    unit.AddSkillCool(three);  // not again
    EXPECT_EQ(turns(three), 3);

    // Twice half of 10 turns, each rounded; then one less.
    Give(unit, {4});
    unit.AddPassiveSkill(std::make_shared<PassiveSkill>(*tables.FindPassiveData(3)));
    const SkillDescriptor& nine = Resting(9);
    unit.AddSkillCool(nine);
    // 9 and the extra turn make 10, halved to 5 and again to 2, since 2.5 is rounded down; the
    // passive takes one more. Both effects and the passive name category 1, which Resting gives
    // its skills.
    EXPECT_EQ(turns(nine), 1);
}

TEST_F(Units, WearWhatChangesTheirNumbers) {
    tables.LoadTable("equippableItem", PackedAsset<EquippableItemDescriptor>(
                                           R"(<t> <i id="1" kind="SWORD" part="R_HAND" prefab="sword_1"/> </t>)"));
    const auto sword = std::make_shared<EquippableItem>(1, 1);
    sword->SetupInfluences("Attack+25;MaxHp+100;");
    Unit& unit = AddUnit(5, 5, ActorTeam::PLAYER);
    EXPECT_TRUE(unit.Equip(sword));
    EXPECT_EQ(unit.GetValue(ActorParameterType::Attack), 125);
    EXPECT_EQ(unit.GetEquipmentInfluence(ActorParameterType::Attack), 25);
    // More than the 1000 the unit has without the sword, so taking it off must cut the hit points
    // back.
    unit.SetHp(1100);
    EXPECT_TRUE(unit.Unequip(sword, false));
    EXPECT_EQ(unit.GetValue(ActorParameterType::Attack), 100);
    EXPECT_EQ(unit.GetEquipmentInfluence(ActorParameterType::Attack), 0);
    EXPECT_EQ(unit.Hp(), 1000);  // no more than it can have now
    EXPECT_FALSE(unit.Equip(nullptr));
}

TEST_F(Units, KeepThePassivesOfWhatTheyStillWear) {
    tables.LoadTable("equippableItem", PackedAsset<EquippableItemDescriptor>(R"(<t>
        <i id="1" kind="SWORD" part="R_HAND" prefab="sword_1"/> <i id="2" kind="SWORD" part="L_HAND" prefab="sword_1"/></t>)"));
    const auto first = std::make_shared<EquippableItem>(1, 1), second = std::make_shared<EquippableItem>(2, 2);
    // Both swords carry passive 1 with different values, which replace the 20 of the table.
    // Removing the second must therefore go by the item and not just by the passive's id.
    first->SetupPassives({{"1", 10}});  // so many hit points in each turn
    second->SetupPassives({{"1", 30}});
    Unit& unit = AddUnit(5, 5, ActorTeam::PLAYER);
    unit.Equip(first);
    unit.Equip(second);
    unit.Unequip(second, false);
    unit.SetHp(500);
    unit.EndTurn();
    // 540 would mean that both still count, 530 that the wrong one went, and 500 that both did.
    EXPECT_EQ(unit.Hp(), 510);
}

// Those of the sample game, with their models.
class SampleUnits : public FreshWorld {
protected:
    SampleUnits() { SampleGame(); }
    // The unit belongs to the current scene, so callers hold a plain reference. With lazy set,
    // Setup leaves out the model until LazyInit.
    Unit& Add(int id, ActorTeam team, bool lazy = false) {
        const auto source = engine::Resources::Current().Load<engine::Template>("Prefab/Unit");
        Unit& unit = *engine::Scene::Current().Instantiate(source.get())->Get<Unit>();
        EXPECT_TRUE(unit.Setup({.id = id, .team = team, .level = 3, .lazyInit = lazy}));
        return unit;
    }
    // Counts the node itself and everything below it, so duplicates left anywhere in the tree are
    // found.
    static int Count(const engine::Object& node, std::string_view name) {
        int count = node.Name() == name;
        for (const auto& child : node.Children()) count += Count(*child, name);
        return count;
    }
    // Names just the prefab and the part. The other fields keep their defaults, so such a look
    // brings no trimmings or effect.
    static UnitModelController::Look Look(const char* prefab, Unit::EquipPart part) { return {prefab, part}; }
};

TEST_F(SampleUnits, PutOnOneThingOfAKind) {
    using Part = Unit::EquipPart;
    Unit& hero = Add(10010, ActorTeam::PLAYER);
    UnitModelController& model = hero.ModelController();
    // The second armor has to replace the first; two chest pieces would show through each other.
    for (const char* armor : {"armor_1", "armor_2"}) EXPECT_TRUE(model.EquipModel(Look(armor, Part::CHEST)));
    EXPECT_EQ(Count(*hero.ModelObj(), "chest_main"), 1);
    EXPECT_TRUE(hero.ModelObj()->Find("chest_main"));

    EXPECT_TRUE(model.EquipModel(Look("sword_1", Part::R_HAND)));
    // The greatsword is worn on another part but uses the same weapon point, so the sword must go.
    // The trail moves over to the new weapon.
    EXPECT_TRUE(model.EquipModel(Look("greatsword_1", Part::B_HAND)));
    EXPECT_EQ(model.WeaponObj()->Name(), "greatsword_1(Clone)");
    EXPECT_EQ(hero.ModelObj()->FindBelow("weaponpoint_01")->ChildCount(), 1);
    EXPECT_EQ(hero.WeaponTrail()->Parent(), model.WeaponObj());

    // An empty name, a part that shows no model and an unknown prefab are refused. A refusal must
    // not strip what is already worn, hence the count at the end.
    EXPECT_FALSE(model.EquipModel(Look("", Part::CHEST)));
    EXPECT_FALSE(model.EquipModel(Look("sword_1", Part::NECK)));
    EXPECT_FALSE(model.EquipModel(Look("no_such_thing", Part::CHEST)));
    EXPECT_EQ(Count(*hero.ModelObj(), "chest_main"), 1);
}

TEST_F(SampleUnits, WaitForTheirModelToPutThingsOn) {
    Unit& guard = Add(2105, ActorTeam::ENEMY, true);
    EXPECT_FALSE(guard.ModelObj());
    EXPECT_FALSE(guard.Find("Shadow")->Active());
    // True although there is no model yet: the look is remembered, and LazyInit puts it on.
    EXPECT_TRUE(guard.ModelController().EquipModel(Look("sword_1", Unit::EquipPart::R_HAND)));
    guard.LazyInit();
    ASSERT_TRUE(guard.ModelController().WeaponObj());
    EXPECT_EQ(guard.WeaponTrail()->Get<engine::TrailRenderer>()->ColorAt(0), (Color{1, 0, 0, 1}));
}

class Wardrobe : public SampleUnits {
protected:
    // The link goes both ways: the unit knows its character, and the character knows which unit to
    // dress. The base class has loaded the sample game by the time hero is added below.
    Wardrobe() {
        hero.SetHero(&character);
        character.AddInstance(&hero);
    }
    // Equipment and costumes both pass as AvatarItem. A failed cast is reported with the id and
    // returns null.
    static std::shared_ptr<AvatarItem> Item(ItemDescriptor::ItemType type, int id) {
        auto made = std::dynamic_pointer_cast<AvatarItem>(ItemBase::CreateItem(0, type, id));
        EXPECT_TRUE(made) << id;
        return made;
    }
    // The bags are indexed by part, so this number is also the slot.
    static int PartOf(const AvatarItem& worn) { return static_cast<int>(worn.AvatarDesc()->_part); }

    Character character;
    Unit& hero = Add(10010, ActorTeam::PLAYER);
};

TEST_F(Wardrobe, ShowsTheCostumeOverTheEquipment) {
    // Compares which pieces the chest shows, not their names. It looks the model up anew on each
    // call, since dressing may replace it.
    const auto worn = [&] { return hero.ModelObj()->Find<engine::Model>("chest_main")->SharedPieces(); };
    const auto armor = Item(ItemDescriptor::ItemType::EQUIPPABLE, 2011);
    const auto coat = Item(ItemDescriptor::ItemType::AVATAR, 50101);
    const auto bare = worn();
    // The item goes into its slot before it is put on, because the equipment below a costume has
    // to be found again when the costume comes off.
    character.EquipBag().SetItem(PartOf(*armor), armor, 1);
    character.Equip(armor);
    const auto armored = worn();
    EXPECT_NE(armored, bare);
    character.AvatarEquipBag().SetItem(PartOf(*coat), coat, 1);
    character.Equip(coat);
    const auto dressed = worn();
    EXPECT_NE(dressed, armored);
    // Changing the armor below the coat must not show.
    character.Unequip(armor, true);
    character.Equip(armor);
    EXPECT_EQ(worn(), dressed);
    // With false the model stays as it is; with true the coat comes off and the armor from the bag
    // appears.
    character.Unequip(coat, false);
    EXPECT_EQ(worn(), dressed);
    character.Unequip(coat, true);
    EXPECT_EQ(worn(), armored);
    character.AvatarEquipBag().ClearItem(PartOf(*coat));
    character.Unequip(armor, true);
    EXPECT_EQ(worn(), bare);

    // A ladle does for a sword, not for what needs two hands.
    const auto ladle = Item(ItemDescriptor::ItemType::AVATAR, 50103);
    constexpr int hand = static_cast<int>(Unit::EquipPart::R_HAND);
    character.AvatarEquipBag().SetItem(hand, ladle, 1);
    // The order matters: the ladle is first refused over the greatsword, then the knife takes the
    // same slot and the ladle must replace it. Its slot keeps the ladle throughout.
    for (const auto& [id, seen] : {std::pair{1511, "greatsword_1(Clone)"}, std::pair{1111, "ladle(Clone)"}}) {
        const auto weapon = Item(ItemDescriptor::ItemType::EQUIPPABLE, id);
        character.EquipBag().SetItem(hand, weapon, 1);
        character.Equip(weapon);
        character.Equip(ladle);
        EXPECT_EQ(hero.ModelController().WeaponObj()->Name(), seen);
    }
}

TEST_F(Wardrobe, ShowsBelowACostumeWhatThePlayerWantsToSee) {
    TableManager::Instance().LoadTable("equippableItem", PackedAsset<EquippableItemDescriptor>(R"(<t>
        <i id="1" kind="CAPE" part="CAPE" prefab="cape_1"/> <i id="2" kind="UTILITY" part="UTILITY" prefab="1002"/></t>)"));
    // Three digits, for the cape and the two effects. It counts from the host, so effects outside
    // the model are included.
    const auto seen = [&] {
        std::string things;
        for (const char* name : {"cape_main", "0;1002;0", "0;1017;0"})  // the last two are effects
            things += std::to_string(Count(hero.Host(), name));
        return things;
    };
    const auto cape = Item(ItemDescriptor::ItemType::EQUIPPABLE, 1),
               lamp = Item(ItemDescriptor::ItemType::EQUIPPABLE, 2);
    const auto sheet = Item(ItemDescriptor::ItemType::AVATAR, 50105),
               fireflies = Item(ItemDescriptor::ItemType::AVATAR, 50106);
    // The player hides the cape but not the lamp, which gives 010. The sheet shows a cape all the
    // same, and the fireflies take the place of the lamp's effect: 101. Without the costumes the
    // player's choice must hold again.
    cape->SetVisible(false);
    for (const auto& worn : {cape, lamp}) {
        character.EquipBag().SetItem(PartOf(*worn), worn, 1);
        character.Equip(worn);
    }
    EXPECT_EQ(seen(), "010");
    for (const auto& costume : {sheet, fireflies}) character.Equip(costume);
    EXPECT_EQ(seen(), "101");
    for (const auto& costume : {sheet, fireflies}) character.Unequip(costume, true);
    EXPECT_EQ(seen(), "010");
}

TEST_F(SampleUnits, WearTrimmingsAndEffectsAsLongAsTheirPiece) {
    const auto crown =
        std::dynamic_pointer_cast<AvatarItem>(ItemBase::CreateItem(0, ItemDescriptor::ItemType::EQUIPPABLE, 1934));
    const UnitModelController::Look crowned = UnitModelController::LookOf(*crown->AvatarDesc());
    Unit& hero = Add(10010, ActorTeam::PLAYER, true);
    UnitModelController& model = hero.ModelController();
    // To be called after LazyInit, as there is no model to search before that.
    const auto extras = [&] {
        return std::pair(Count(*hero.ModelObj(), "head_deco"),
                         Count(*hero.ModelObj(), std::to_string(crowned.effectId)));
    };
    model.EquipModel(crowned);
    hero.LazyInit();
    EXPECT_EQ(extras(), std::pair(1, 1)) << "put on out of sight";
    // Putting the same piece on again must not add a second trimming or effect.
    model.EquipModel(crowned);
    EXPECT_EQ(extras(), std::pair(1, 1));
    // The hat takes the crown's place on the head, so the crown's extras have to go along with it.
    model.EquipModel(Look("frog_hat", Unit::EquipPart::HEAD));
    EXPECT_EQ(extras(), std::pair(0, 0)) << "under a costume";
    model.EquipModel(crowned);
    model.UnequipModel(*crown, true);
    EXPECT_EQ(extras(), std::pair(0, 0));
}

TEST_F(SampleUnits, CanBeDressedByWhateverOthersSend) {
    Unit& hero = Add(10010, ActorTeam::PLAYER);
    // Ids such as -1 or 0 must not stop the weapon with id 1112 from being shown.
    hero.EquipModel({1112, 777, -1}, {123456789, 0});
    ASSERT_TRUE(hero.ModelController().WeaponObj());
}

TEST_F(SampleUnits, AreSeenByOthersAsByTheirOwner) {
    constexpr int KNIFE = 1111, GREATSWORD = 1511, LADLE = 50103, SHEET = 50105;
    // The same hero wears these in turn, so a row also checks that the one before is cleared: the
    // cape of the first must be gone in the second. A ladle without a weapon below it is not
    // shown.
    const struct {
        std::vector<int> equipments, avatars;
        const char* inHand;
        int capes;
    } outfits[] = {
        {{KNIFE}, {LADLE, SHEET}, "ladle(Clone)", 1},
        {{GREATSWORD}, {LADLE}, "greatsword_1(Clone)", 0},
        {{}, {LADLE, SHEET}, "", 1},
        {{KNIFE}, {}, "sword_1(Clone)", 0},
        {{}, {}, "", 0},
    };
    Unit& hero = Add(10010, ActorTeam::PLAYER);
    for (const auto& [equipments, avatars, inHand, capes] : outfits) {
        hero.EquipModel(equipments, avatars);
        const engine::Object* weapon = hero.ModelController().WeaponObj();
        EXPECT_EQ(weapon ? weapon->Name() : "", inHand);
        EXPECT_EQ(Count(*hero.ModelObj(), "cape_main"), capes) << inHand;
    }
}

TEST_F(SampleUnits, TurnTheShortWay) {
    Unit& hero = Add(10010, ActorTeam::PLAYER);
    hero.SetDir(Direction::TOP_LEFT);
    // 0.4 seconds, enough for the first turn to end. CustomUpdate is called by hand after each
    // frame, so that it sees the new time.
    for (int i = 0; i < 20; ++i) {
        runtime.Frame(0.02f);
        hero.CustomUpdate();
    }
    EXPECT_NEAR(hero.Host().LocalAngles().y, 315, 0.01f);
    hero.SetRotationTime(0.16f);
    hero.SetDir(Direction::TOP);  // an eighth: half of that
    // The turn takes 0.08 seconds, so this is halfway from 315 to 360. The long way round would
    // pass through smaller angles.
    runtime.Frame(0.04f);
    hero.CustomUpdate();
    EXPECT_NEAR(hero.Host().LocalAngles().y, 337.5f, 0.1f);
    runtime.Frame(0.04f);
    hero.CustomUpdate();
    // Compared exactly: at its end the turn takes on the cached rotation itself, with no rounding
    // left over.
    EXPECT_EQ(hero.Host().LocalRotation(), Actor::GetRotationCached(Direction::TOP));
}

TEST_F(SampleUnits, IdleAsTheyFeel) {
    Unit& fighter = Add(10010, ActorTeam::PLAYER);
    Unit& slime = Add(2101, ActorTeam::ENEMY);
    EXPECT_EQ(fighter.GetIdleAnimation(), "hero_idle_onehand_01");
    EXPECT_EQ(fighter.GetWalkAnimation(), "hero_walk_onehand_01");
    EXPECT_EQ(slime.GetIdleAnimation(), "slime_idle_01");
    slime.AddAbnormality(std::make_shared<Abnormality>(101));
    EXPECT_EQ(slime.GetIdleAnimation(), "slime_stun_01");
    EXPECT_EQ(slime.LastAnimName(), "slime_stun_01");
    // A requested animation goes before the stun, which is still in effect.
    slime.SetRequestIdleAnimation("slime_run_walk_01");
    EXPECT_EQ(slime.GetIdleAnimation(), "slime_run_walk_01");
}

using UnitsOnAFloor = SmallFloor;

TEST_F(UnitsOnAFloor, AreHealedByANewLevelIfTheyStand) {
    Draw({"#####", "#...#", "#####"});
    Unit& hero = AddHero(1, 1);
    hero.SetHp(1);
    hero.SetLevel(2);
    EXPECT_EQ(hero.Hp(), hero.MaxHp());
    // At zero the unit counts as fallen, and a new level must not bring it back.
    hero.SetHp(0);
    hero.SetLevel(3);
    EXPECT_EQ(hero.Hp(), 0);
}

TEST_F(UnitsOnAFloor, LeaveItWhenTheirDeathIsOver) {
    Draw({"#####", "#...#", "#####"});
    Unit& slime = AddUnit(2101, 3, 1);
    slime.SetHp(0);
    // No hit points are not enough to remove it: it stays on the stage while the death is still
    // being played.
    runtime.Frame(0.02f);
    EXPECT_EQ(stage.Units().size(), 1);
    slime.SetAlive(false);  // as the action of dying does at its end
    runtime.Frame(0.02f);
    EXPECT_TRUE(stage.Units().empty());
    // The unit has left the stage's list and its host is switched off, but the object still exists
    // and can be asked.
    EXPECT_FALSE(slime.Host().Active());
}

}  // namespace unit_test
