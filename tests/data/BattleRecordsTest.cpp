/*
 * Checks the battle tables, from skills and passives to actors, levels, gimmicks and constants.
 * ExpectRoundTrip hands back the record it made from a piece of XML, and the tests then look at
 * fields whose value is converted, defaulted or easily confused. Other tests call the Parse
 * functions to check sets, order and refusals. Where a result is drawn at random, Well512 is
 * seeded just before, so every run sees the same numbers.
 */
#include <gmock/gmock.h>

#include "core/Well512.h"
#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/ConstValueDescriptor.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/GimmickPatternDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/ParameterDescriptor.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/battle/SkillInfoDescriptor.h"
#include "engine/base/Log.h"
#include "support/Records.h"

namespace battle_records_test {

using testing::ElementsAre;

TEST(Skills, ArePackedWhole) {
    const auto skill = ExpectRoundTrip<SkillDescriptor>(R"(
        <skill id="11" setId="1" desNo="5" name="cleave" skillType="MOVE" basicSkill="true" exclusiveSkill="true"
            rarity="RARE" targetingType="MANUAL" dirChange="true" category="3;4" coolTurn="6" nextSkill="12" icon="axe"
            iconType="UTILITY" effect="hit:32;none;trail:33" targetEffect="34" sound="swing:7" skillAni="attack"
            skillAniSpeed="1.5" loopAni="spin" loopEffect="35" finishEffect="36" finishAni="breathe">
          <skillAreas>
            <targetArea setId="2" areaCondition="2" targetCondition="1"/>
            <hitArea setId="3" effect="37" hitCondition="1" multiHit="true"/>
          </skillAreas>
          <targeting>
            <entry id="1" type="ENEMY" typeMethod="2" typeValue="8" condition="1.5" conditionValue="2.5"
                perfectHit="true" atk="1.2" efAbnormalProb="0.3" efAbnormalId="21" efHpDiffMethod="3"
                efHpDiffValue="0.9" efMinAdjAtk="0.8" efMaxAdjAtk="1.3" efDir="1" efPos="2" efMoveBalanceLv="3"
                efDirBalanceLv="4" efKnockBack="true" efKnockBackValue="2" efMonSpawnType="1" efMonSpawnValue="2101"
                efMonSpawnCount="5" efMonSpawnArea="TARGET" efPropSpawnType="2" efPropSpawnValue="9"
                efPropSpawnCount="6" efChangePos="true" efMoveBackPos="true" efPullCount="7" efPullType="1"
                efPullRange="8" hitEffect="38"/>
            <entry type="PLAYER"/>
          </targeting>
          <projectile prefab="arrow" effect="39" finishEffect="40" interval="0.5" speed="12" moveType="3" nextSkill="13"/>
          <move setId="4" moveType="3" selectMoveTarget="true" speed="9"/>
        </skill>)");
    // The entry "none" has no colon and no number, so it is left out of the dictionary instead of
    // being refused.
    EXPECT_EQ(skill._effectDict, (OrderedMap<std::string, int>{{"hit", 32}, {"trail", 33}}));
    // Both elements carry moveType="3", but each has its own enum: 3 means SKY for a projectile
    // and FLASH for a move.
    EXPECT_EQ(skill._projectile->_moveType, ProjectileData::MoveType::SKY);
    EXPECT_EQ(skill._move->_type, MoveData::MoveType::FLASH);
    // The second entry gives no efMinAdjAtk. The default is 1, not 0.
    EXPECT_EQ(skill._targeting[1]._efMinAdjAtk, 1);

    // Projectile and move are optional and stay unset, whereas skillAreas and targeting must be
    // present even when they are empty.
    const auto plain = ExpectRoundTrip<SkillDescriptor>(R"(
        <skill id="12" rarity="POOR"><skillAreas/><targeting/></skill>)");
    EXPECT_FALSE(plain._projectile || plain._move);
}

TEST(Skills, AreRefusedWithoutTheirParts) {
    // In order: no rarity, no skillAreas, no targeting, an effect whose value is a word, and a
    // sound with nothing after its colon. Once an entry has a colon, a number must follow.
    for (const char* skill : {
             R"(<skill id="1"><skillAreas/><targeting/></skill>)",
             R"(<skill id="1" rarity="POOR"><targeting/></skill>)",
             R"(<skill id="1" rarity="POOR"><skillAreas/></skill>)",
             R"(<skill id="1" rarity="POOR" effect="hit:hard"><skillAreas/><targeting/></skill>)",
             R"(<skill id="1" rarity="POOR" sound="hit:"><skillAreas/><targeting/></skill>)",
         }) {
        EXPECT_THROW(SkillDescriptor::Parse("<skillData>" + std::string(skill) + "</skillData>"), DataError) << skill;
    }
}

TEST(Skills, StandInSetsForMonsters) {
    engine::log::Capture log;
    const auto sets = SkillDescriptor::ParseSet(R"(<skillSetData>
        <set setId="4">
          <skill id="42" rarity="POOR"><skillAreas/><targeting/></skill>
          <skill id="41" rarity="POOR"><skillAreas/><targeting/></skill>
        </set>
        <set><skill id="1"/></set>
      </skillSetData>)");
    // The set without a setId is logged and skipped whole. Its skill lacks the required parts and
    // would throw if it were read.
    ASSERT_EQ(sets.size(), 1u);
    ASSERT_EQ(sets.Find(4)->size(), 2u);
    // Skills keep the order of the file, so 42 stays in front of 41.
    EXPECT_EQ(sets.Find(4)->front()._id, 42);
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "skills/setId=null !!"));
}

TEST(Skills, OfHeroesGrowByLevels) {
    const auto infos = SkillInfoDescriptor::Parse(R"(<pcSkillInfoData>
        <set setId="3" name="Cleave"><line level="2" desc="CLEAVE_2"/><line level="5" desc="CLEAVE_5"/></set>
      </pcSkillInfoData>)");
    // Entries are found by position, not by level: index 1 is the second line, which is for level
    // 5.
    EXPECT_EQ(infos.Find(3)->_infos.at(1).desc, "CLEAVE_5");

    const auto sets = PcSkillLevelInfo::Parse(R"(<pcSkillLvSetData>
        <set id="3" useClass="2" kind="1">
          <level level="1" skillId="31"/>
          <level level="2" skillId="32" rp="5" gold="600" playerLv="7" playerAdvLv="1">
            <items><item type="MATERIAL" id="60041" count="3"/></items>
          </level>
        </set></pcSkillLvSetData>)");
    EXPECT_EQ(sets.Find(3)->_useClass, ActorClass::ARCHER);
    // Index 1 is level 2. The first level has no items element, which is allowed.
    const PcSkillLevelDescriptor& second = sets.Find(3)->_levels.at(1);
    EXPECT_EQ(second._skillId, 32);
    EXPECT_EQ(second._items.at(0)._count, 3);
}

TEST(Passives, ArePackedWhole) {
    const auto thorns = ExpectRoundTrip<PassiveDescriptor>(R"(
        <passive id="5" name="thorns" desNo="6" type="369" kind="7" method="3" minValue="0.1" maxValue="0.3"
            targetCategory="8" prob="0.5" skillCategory="9" abormality="21" abnormalityKind="4"/>)");
    // The table stores these enums as numbers: 369 is the reflecting type and method 3 is RATIO.
    EXPECT_EQ(thorns._type, PassiveType::HITME_DAMAGE_REFLECT);
    EXPECT_EQ(thorns._method, MethodType::RATIO);
}

TEST(Passives, DrawWholeNumbersOrHundredths) {
    PassiveDescriptor passive;
    // Seeds right before drawing, as the function below does, so both sides start from the same
    // raw number and differ only if the bounds or the scaling do.
    const auto draw = [&](MethodType method, float min, float max) {
        passive._method = method;
        passive._minValue = min;
        passive._maxValue = max;
        Well512::Seed(5);
        return passive.RandomValue();
    };
    const auto expected = [](int min, int max) {
        Well512::Seed(5);
        return static_cast<float>(Well512::Next(min, max));
    };
    // A ratio is drawn in whole hundredths and divided by 100 again. Halves round to the even
    // neighbour: 0.125 gives 12.5 and then 12, 0.375 gives 37.5 and then 38.
    EXPECT_EQ(draw(MethodType::RATIO, 0.125f, 0.375f), expected(12, 38) / 100);
    // A forced value is drawn as a whole number without scaling, with the same rounding: 2.5
    // becomes 2 and 1000.5 becomes 1000.
    EXPECT_EQ(draw(MethodType::FORCE, 2.5f, 1000.5f), expected(2, 1000));
}

TEST(Abnormalities, ArePackedWhole) {
    const auto poison = ExpectRoundTrip<AbnormalityDescriptor>(R"(
        <abnormality id="21" name="poison" kind="4" noMessage="true" isPositive="true" level="200" turn="255"
            noRefresh="true" cancelCondition="3" cancelConditionValue="2" icon="skull" ani="sway" appearEffect="51"
            loopEffect="52" disAppearEffect="53">
          <effect type="151" method="2" value="-30" tickInterVal="1" skillCategory="6" abnormalityKind="7"
              abnormalityId="8"/>
        </abnormality>)");
    EXPECT_EQ(poison._level, 200);
    EXPECT_EQ(poison._turn, 255);
    ASSERT_EQ(poison._effectDescList.size(), 1u);
    EXPECT_EQ(poison._effectDescList[0]._effectType, AbnormalityEffectType::DOT_HP);
    // Method 2 adds its value to the number, so -30 turns 200 into 170.
    EXPECT_EQ(poison._effectDescList[0].CalMethodValue(200), 170);

    AbnormalityDescriptor endless;
    // A turn count of 255 above is the largest that can be packed. One more has to throw, since
    // cutting it to a byte would give 0.
    endless._turn = 256;
    EXPECT_THROW(Packed(endless), DataError);
}

TEST(Abnormalities, ChangeNumbersByTheirMethod) {
    // FORCE replaces the number, RATIO multiplies it, and a method of zero leaves it as it was.
    // The ratio is compared loosely because 0.8 has no exact float.
    EXPECT_EQ(CalMethodValue(MethodType::FORCE, 5, 200), 5);
    EXPECT_FLOAT_EQ(CalMethodValue(MethodType::RATIO, 0.8f, 200), 160);
    EXPECT_EQ(CalMethodValue(MethodType{}, 5, 200), 200);
}

TEST(Actors, ArePackedWhole) {
    const auto chest = ExpectRoundTrip<ActorDescriptor>(R"(
        <prop ID="7" Name="chest" Type="TREASURE_BOX" MoveSpeed="2.5" SkillList="1;2" Prefab="Prop/Chest" Scale="1.5"
            Width="2" Height="3" Blockable="false" Destroyable="false" stationary="true" HudPositionY="4.5"
            CenterPositionY="0.5" AwarenessRange="6" DestroyPrefab="Prop/Splinters" BaseModel="a;b" WeaponModel="c"
            ShieldModel="d" HelmetModel="e" CreateSound="f" DestroySound="g" InteractSound="h" levelSetId="8"
            score="9"/>)");
    EXPECT_EQ(chest._type, ActorDescriptor::ActorType::TREASURE_BOX);
    EXPECT_THAT(chest._baseModels, ElementsAre("a", "b"));
    EXPECT_EQ(chest._height, 3);
    const auto plain = ExpectRoundTrip<ActorDescriptor>(R"(<prop Name="x" Type="PROP" Prefab="y"/>)", {"Type"});
    // A prop that names no size gets 1 for scale, width and height, and it blocks the way.
    // Monsters and gimmicks have other defaults, so these can't be moved to a common place without
    // changing them.
    EXPECT_TRUE(plain._scale == 1 && plain._width == 1 && plain._height == 1 && plain._blockable);
}

TEST(Actors, HeroesAreAlikeInSpeedAndSight) {
    const auto archer = ExpectRoundTrip<PlayerDescriptor>(R"(
        <hero id="20010" name="archer" prefab="Hero/Archer" scale="1.5" width="1" height="1" centerPositionY="0.5"
            hudPosition="2.5" baseModel="a;b" createSound="c" destroySound="d" levelSetId="2" advLevelSetId="3" type="2"
            basicSkillId="201" passiveSetId="4" aiId="5" skillSlotNum="6"/>)");
    // The hero's type attribute is the class, with 2 for the archer, while the actor type is UNIT.
    EXPECT_EQ(archer._classType, ActorClass::ARCHER);
    EXPECT_EQ(archer._type, ActorDescriptor::ActorType::UNIT);
    // The XML gives neither speed nor sight, so 7 and 4 come from the descriptor itself.
    EXPECT_EQ(archer._moveSpeed, 7);
    EXPECT_EQ(archer._awarenessRange, 4);
    EXPECT_TRUE(archer._blockable);
}

TEST(Actors, MonstersArePackedWhole) {
    const auto ogre = ExpectRoundTrip<MonsterDescriptor>(R"(
        <monster id="10000" name="ogre" prefab="Monster/Ogre" scale="1.5" width="2" height="2" hudPositionY="2.5"
            centerPositionY="1.5" baseModel="a" createSound="b" destroySound="c" finishDialogue="UGH"
            DestroyPrefab="d" levelSetId="2" skillList="7;8" monsterType="3" category="4;5" passiveSetId="6"
            AwarenessRange="9" moveSpeed="5" WeaponModel="e" ShieldModel="f" HelmetModel="g" skillSetId="10"
            maxLevel="30" spawnEff="5002" score="11"/>)");
    EXPECT_EQ(ogre._type, ActorDescriptor::ActorType::UNIT);
    EXPECT_TRUE(MonsterTypeMethods::IsBoss(ogre._monsterType));
    EXPECT_TRUE(ogre.NoIdle());
    // The category list "4;5" is matched entry by entry.
    EXPECT_TRUE(ogre.IsCategory(5) && !ogre.IsCategory(6));

    const auto rat = ExpectRoundTrip<MonsterDescriptor>(R"(<monster id="2" name="rat" prefab="Monster/Rat"/>)");
    // Unlike a prop, a monster without a size has scale and width 0, so missing attributes show up
    // as zeros here.
    EXPECT_TRUE(rat._scale == 0 && rat._width == 0 && !rat.NoIdle());
    EXPECT_FALSE(MonsterTypeMethods::IsBoss(MonsterDescriptor::MonsterType::NAMED));
}

TEST(Actors, BeatOneElementAndFearTheOther) {
    using enum ElementType;
    for (const ElementType attacker : {NONE, FIRE, ICE, THUNDER}) {
        for (const ElementType target : {NONE, FIRE, ICE, THUNDER}) {
            // The three elements beat each other in a ring. Adding 3 before the remainder keeps it
            // from going negative: a difference of -2 becomes 1, an advantage, and -1 becomes 2, a
            // penalty. Equal elements give 0, and NONE is neutral on either side.
            const int difference = attacker == NONE || target == NONE
                                       ? 0
                                       : (static_cast<int>(attacker) - static_cast<int>(target) + 3) % 3;
            EXPECT_EQ(ActorDescriptor::IsAdvantage(attacker, target), difference == 1);
            EXPECT_EQ(ActorDescriptor::IsPenalty(attacker, target), difference == 2);
        }
    }
}

TEST(Levels, ArePackedWhole) {
    const auto row = ExpectRoundTrip<LevelDescriptor>(R"(
        <row level="1" pAtk="2" mAtk="3" pDef="4" mDef="5" hp="6" criRate="7" criDamageRate="8" accuracy="9" dodge="10"
            regenHP="11" coldRes="12" fireRes="13" thunderRes="14" move="15" turnCount="16" skillSlot="17"
            secondSkillSlot="18" aiId="19" rewardId="20;21" rewardProb="0.5;0.25" rewardGoldId="22" adjGold="1.5"
            rewardExp="23" moveBalanceLv="24" dirBalanceLv="25" passiveId="26;27" patternId="28" skill="29"/>)");
    EXPECT_EQ(row._hp, 6);
    EXPECT_THAT(row._rewardProb, ElementsAre(0.5f, 0.25f));

    // Fixes the byte layout at the start of a packed row: two bytes per number, low byte first, in
    // the order level, str, int, dex, con. Intelligence comes before dexterity, so swapping the
    // two writes would corrupt packed data unnoticed by a mere round trip.
    LevelDescriptor hero;
    hero._level = 2, hero._str = 3, hero._dex = 4, hero._int = 5, hero._con = 6;
    // The length of 10 is given because the text contains zero bytes, at which a plain literal
    // would end.
    EXPECT_EQ(Packed(hero).substr(0, 10), std::string("\2\0\3\0\5\0\4\0\6\0", 10));
}

TEST(Levels, StandInSets) {
    const auto sets = LevelDescriptor::Parse(R"(<levelSets>
        <set id="7"><row level="3" hp="30"/><row level="1" hp="10"/></set><set id="8"/></levelSets>)");
    EXPECT_EQ(sets.Find(7)->Find(3)->_hp, 30);
    // Rows keep the order of the file: level 3 is written first and comes first, although level 1
    // follows.
    EXPECT_EQ(sets.Find(7)->begin()->first, 3);
    // Two rows of one level in a set are refused, whereas a repeated AI id is only logged.
    EXPECT_THROW(LevelDescriptor::Parse(R"(<levelSets><set id="7"><row level="3"/><row level="3"/></set></levelSets>)"),
                 DataError);
}

TEST(Gimmicks, ArePackedWhole) {
    const auto lever = ExpectRoundTrip<GimmickDescriptor>(R"(
        <gimmick id="5" name="lever" type="SWITCH_LEVER" category_id="6" levelSetId="7" prefab="Gimmick/Lever" width="2"
            height="3" centerPositionY="0.5" blockable="true" destroyable="true" stationary="true" destroyPrefab="a"
            createSound="b" destroySound="c" interactSound="d" interactDirection="BOTTOM"/>)");
    EXPECT_EQ(lever._type, ActorDescriptor::ActorType::GIMMICK);
    EXPECT_EQ(lever._gimmickType, GimmickDescriptor::GimmickTypeEnum::SWITCH_LEVER);
    EXPECT_EQ(lever._interactDir, Direction::BOTTOM);

    const auto spikes = ExpectRoundTrip<GimmickDescriptor>(R"(<gimmick id="6"/>)");
    // A gimmick blocks nothing and can't be destroyed unless its XML says so, the opposite of the
    // blocking default of a prop.
    EXPECT_FALSE(spikes._blockable || spikes._destroyable);
}

TEST(Gimmicks, FollowPatterns) {
    const auto patterns = GimmickPatternDescriptor::Parse(R"(<gimmickPatternData>
        <pattern id="3" default="inActive" repeat="2">
          <active type="HITSKILL" condition="4" value="5" effect="6" visibleValue="true"/>
          <inActive type="TURN" value="7"/>
          <effect method="ALL" turn="8" skillId="9;10" prob="0.5;0.25"/>
        </pattern>
        <pattern id="4"><active/><inActive/><effect/></pattern>
      </gimmickPatternData>)");
    using ActiveType = GimmickPatternDescriptor::ActiveType;
    const GimmickPatternDescriptor &box = *patterns.Find(3), &door = *patterns.Find(4);
    EXPECT_TRUE(box._defaultState == ActiveType::inActive && box._actType == ActiveType::HITSKILL);
    // The values stay text.
    EXPECT_TRUE(box._inActType == ActiveType::TURN && box._inActValue == "7" && box._actValue == "5");
    EXPECT_TRUE(box._repeat == 2 && box._effTurn == 8);
    // Empty elements are accepted. A missing repeat or turn becomes the largest 32-bit integer,
    // which in practice means without end.
    EXPECT_TRUE(door._repeat == 2147483647 && door._effTurn == 2147483647);
    // This pattern has no inActive element. All three must be there, even if empty as for the door
    // above.
    EXPECT_THROW(GimmickPatternDescriptor::Parse("<a><pattern><active/><effect/></pattern></a>"), DataError);
}

TEST(Gimmicks, DrawTheirSkills) {
    // Counts how often each skill comes up in 10,000 draws from a fixed seed. A skill that is
    // never drawn gets no entry, so at() throws for it.
    const auto shares = [](std::vector<int> skills, std::vector<float> chances) {
        GimmickPatternDescriptor pattern;
        pattern._skillIds = std::move(skills);
        pattern._prob = std::move(chances);
        std::map<int, int> drawn;
        Well512::Seed(1);
        for (int i = 0; i < 10'000; ++i) ++drawn[pattern.GetSkillId()];
        return drawn;
    };
    // What is left of the chances falls to the first skill.
    const auto two = shares({7, 8}, {0.2f, 0.3f});
    // Skill 7 has its own 0.2 plus the unclaimed 0.5, about 7000 draws, and skill 8 has 0.3, about
    // 3000. The margin of 200 is more than four standard deviations, which are about 46 draws.
    EXPECT_NEAR(two.at(7), 7000, 200);
    EXPECT_NEAR(two.at(8), 3000, 200);
    // Chances without a skill also fall to the first one, and with no chances at all it is drawn
    // each time. Without skills the result is 0.
    EXPECT_EQ(shares({7}, {0.5f, 0.5f}).at(7), 10'000);
    EXPECT_EQ(shares({7, 8}, {}).at(7), 10'000);
    EXPECT_EQ(shares({}, {}).at(0), 10'000);  // a door
}

TEST(Constants, MustAllBeThere) {
    // Supplies seven of the eight constants, so the argument decides whether the table is
    // complete.
    const auto table = [](std::string_view last) {
        return "<constValue>"
               R"(
            <const name="CriticalDamageRatio" value="1.5"/><const name="DefenseConst" value="2"/>
            <const name="DefenseAdjust" value="3"/><const name="SideDamageRatio" value="4"/>
            <const name="BackDamageRatio" value="5"/><const name="AccuracyConst" value="6"/>
            <const name="DodgeConst" value="7"/>)" +
               std::string(last) + "</constValue>";
    };
    const auto constants = ConstValueDescriptor::Parse(table(R"(<const name="CriticalRateConst" value="0.01"/>)"));
    EXPECT_EQ(constants._criticalDamageRatio, 1.5f);
    EXPECT_EQ(constants._criticalRateConst, 0.01f);
    // One constant missing, one written with a decimal comma, and one given twice: each must stop
    // the load.
    for (const char* last : {"", R"(<const name="CriticalRateConst" value="0,01"/>)",
                             R"(<const name="CriticalRateConst" value="1"/><const name="DodgeConst" value="7"/>)"}) {
        EXPECT_THROW(ConstValueDescriptor::Parse(table(last)), DataError) << last;
    }
}

TEST(Constants, BoundTheParametersOfActors) {
    const auto parameters = ParameterDescriptor::Parse(
        R"(<parameters><a name="Attack" min="1" max="9"/><a name="Dodge" max="80"/></parameters>)");
    // The bounds are looked up by the enum value that the name stands for. Dodge has no min, which
    // is allowed, but an entry without a name is refused.
    EXPECT_EQ(parameters.Find(ActorParameterType::Dodge)->_max, 80);
    EXPECT_THROW(ParameterDescriptor::Parse(R"(<parameters><a min="1"/></parameters>)"), DataError);
}

}  // namespace battle_records_test
