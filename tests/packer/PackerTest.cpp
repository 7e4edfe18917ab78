/*
 * Runs the packer on small folders that the tests write, and compares what it tells with the exact
 * wording expected. In the fixture, Author puts a file into the folder, and Mistakes reads the
 * folder into Sources, makes a Packer over it and returns what was noted. That run also brings the
 * tables and texts to the game, which the loading test relies on. Two tests go further: one
 * follows monsters to their clips, the other packs the sample game's tables a second time.
 */
#include "packer/Packer.h"

#include <gmock/gmock.h>

#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/files/Resources.h"
#include "packer/Clips.h"
#include "packer/PackedTables.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"
#include "support/Texts.h"

namespace packer_test {

// Without the folder's name.
std::string Told(const packer::Mistakes& mistakes, const Folder& folder) {
    // Mistakes carry the full path of their file. Here /tmp/x/a.xml:2 becomes a.xml:2, so the
    // expected texts hold wherever the folder is.
    return StringHelper::Replace(mistakes.Text(), folder.path.string() + "/", "");
}

class PackerTest : public FreshWorld {
protected:
    void Author(const std::string& name, const std::string& text) {
        // ASSERT_TRUE needs a function that returns nothing. On failure it leaves Author but not
        // the test that called it, which goes on and counts as failed.
        ASSERT_TRUE(engine::WriteFile(folder.path / name, text));
    }
    // What the packer says about the folder, without its name.
    std::string Mistakes() {
        packer::Mistakes mistakes;
        const packer::Sources sources(folder.path, mistakes);
        // The sources must be read first, as the packer works on what they hold; both add to the
        // same mistakes. The constructor does the whole check, so the Packer can go at once.
        packer::Packer(sources, mistakes);
        return Told(mistakes, folder);
    }

    Folder folder;
};

TEST_F(PackerTest, EachMistakeIsToldWithItsLineAndRecord) {
    const struct {
        // Some numbers to follow: ids 1..2 with nextSkill 2..1 make two skills that lead to each
        // other, which is told once, at skill 1. In the case of the doors, gimmick 3 is 4 by 1 and
        // gimmick 4 is 1 by 4, its quarter turn, so door 3 has its partner; door 4 would need a
        // gimmick 5. A limitLevel of 256 is one above what 8 bits hold. The text for objective 3
        // of quest 7 has the number 703.
        const char *written, *told;
    } cases[] = {
        {"<pcData>\n<hero id='1' levelSetId='7'/></pcData> <levelSets><set id='6'/></levelSets>",
         "a.xml:2: pcData 1: levelSetId 7 is no levelSets\n"},
        {"<sound>\n<s id='1' volume='1'/>\n<s id='1' volume='1'/></sound>",
         "a.xml:3: sound 1: id 1 is there already\n"},
        {"<sound> <s id='1' volume='1' loudness='2'/> </sound>", "a.xml:1: sound 1: <s> has no \"loudness\"\n"},
        {"<levelSets> <set id='1'>\n<row level='1'> <extra/> </row> </set> </levelSets>",
         "a.xml:2: levelSets 1/1: nobody reads <extra>\n"},
        {"<effect> <e id='1' type='BRIGHT'/> </effect>", "a.xml:1: effect 1: type can't be \"BRIGHT\"\n"},
        {"<sound> <s id='1' volume='loud'/> </sound>",
         "a.xml:1: sound 1: needs volume above 0\n"
         "a.xml:1: sound 1: volume can't be \"loud\"\n"},
        {"<prop> <p ID='1' Name='' Type='PROP'/> </prop>", "a.xml:1: prop 1: <p> needs \"Prefab\"\n"},
        {"<consumableItem> <i id='1' limitLevel='256' weight='1'/>\n<i id='2' stackCount='70000'/> "
         "</consumableItem>",
         "a.xml:1: consumableItem 1: <i> has no \"weight\"\n"
         "a.xml:1: consumableItem 1: limitLevel can't be 256: it has 8 bits\n"
         "a.xml:2: consumableItem 2: stackCount can't be 70000: it has 16 bits\n"},
        {"<skillData> <s id='1..2' nextSkill='2..1' exclusiveSkill='1' rarity='COMMON'> <skillAreas/> <targeting/> "
         "</s> </skillData>",
         "a.xml:1: skillData 1: nextSkill comes back to this one\n"},
        {"<questData>\n<q id='7' level='2'> <objectives> <o id='3' step='1'> <condition/> <reward> <item/> </reward> "
         "</o> "
         "</objectives> </q> </questData>",
         "a.xml:2: questData 7: level does nothing\n"
         "a.xml:2: questData 7/3: needs count above 0\n"
         "a.xml:2: questData 7/3: only a DAILY quest gives an item\n"
         "a.xml:2: questData 7/3: there is no text questObject_name_703\n"
         "a.xml:2: questData 7: there is no text quest_name_7\n"},
        {"<questData>\n<q id='7' prevQuest='8'/>\n<q id='8' prevQuest='7'/> </questData>",
         "a.xml:2: questData 7: is never reached by its prevQuest\n"
         "a.xml:2: questData 7: there is no text quest_name_7\n"
         "a.xml:3: questData 8: is never reached by its prevQuest\n"
         "a.xml:3: questData 8: there is no text quest_name_8\n"},
        {"<passiveData> <p id='1' type='52' method='2'/> </passiveData>",
         "a.xml:1: passiveData 1: type can't be \"52\"\n"},
        {"<monsterData> <m id='1' name='a' prefab='slime' stationary='true' width='0' height='1' scale='1'/> "
         "</monsterData>",
         "a.xml:1: monsterData 1: needs width, maxLevel, moveSpeed above 0\n"
         "a.xml:1: monsterData 1: stationary can't be \"true\"\n"
         "a.xml:1: monsterData 1: there is no text monster_name_1\n"},
        {"<cashShopData> <tab tabType='costme'/> </cashShopData>",
         "a.xml:1: cashShopData: tabType can't be \"costme\"\n"},
        {"<sounds/>", "a.xml:1: there is no table sounds\n"},
        {"<wordFilter>\n<word>drat</word> </wordFilter>", "a.xml:2: wordFilter: nobody reads <word>\n"},
        {"<gimmickData> <g id='1' width='1'/> </gimmickData>",
         "a.xml:1: gimmickData 1: needs height above 0\n"
         "a.xml:1: gimmickData 1: there is no text gimmick_name_1\n"},
        {"<levelSets> <set id='1'>\n<row level='1' rewardId='0;0' rewardProb='1'/> </set> </levelSets>",
         "a.xml:2: levelSets 1/1: rewardProb has 1 numbers for 2 in rewardId\n"},
        {"<World> <Dungeon id='7'/> </World>",
         "a.xml:1: World 7: there is no blockTemplate_7.xml, so it is empty\n"
         "a.xml:1: World 7: there is no text dungeon_dec_7\n"},
        {"<World> <Dungeon id='8'>\n<Level level_data='mine'/> </Dungeon> </World>",
         "a.xml:1: World 8: there is no text dungeon_dec_8\n"
         "a.xml:2: World 8: <Level> has no \"level_data\"\n"},
        {"<World>\n<Dungeon id='8'> <Level> <L id='1'> <Floor id='1'>\n<Room id='1' block_id='5'/> </Floor> </L> "
         "</Level> </Dungeon> </World> <Block> <presets/> <blocks> <block id='5'/> </blocks> </Block>",
         "a.xml:2: World 8: there is no text dungeon_dec_8\n"
         "a.xml:3: World 8/1/1/1: blockTemplate_8.xml has no block 5, so it is empty\n"},
        {"<questData> <q id='7'> <objectives> <o id='3' step='1'>\n<condition type='DELIVER_ITEM'/> </o> </objectives> "
         "</q> "
         "</questData>",
         "a.xml:1: questData 7/3: there is no text questObject_name_703\n"
         "a.xml:1: questData 7: there is no text quest_name_7\n"
         "a.xml:2: questData 7/3: only a DAILY quest takes a delivery\n"},
        {"<Block> <presets> <preset id='1'> <Doors>\n<door value='3'/> <door value='4'/> </Doors> </preset> </presets> "
         "<blocks/> </Block> <gimmickData> <g id='3..4' width='4..1' height='1..4'/> </gimmickData>",
         "a.xml:2: Block 1: door 4 needs the same door turned a quarter, gimmickData 5\n"
         "a.xml:2: gimmickData 3: there is no text gimmick_name_3\n"
         "a.xml:2: gimmickData 4: there is no text gimmick_name_4\n"},
        {"<rewardData> <r id='1'/> </rewardData>", "a.xml:1: rewardData 1: needs sumProb above 0\n"},
        {"<pcExpSetData>\n<expSets> <row level='1..31'/> </expSets> </pcExpSetData>",
         "a.xml:2: pcExpSetData: needs a row for each level from 1 to 30\n"},
        {"<questData> <q> <objectives>\n<o step='1'/>\n<o step='3'> <condition/> </o> </objectives> </q> </questData>",
         "a.xml:1: questData: id is missing\n"
         "a.xml:2: questData: id is missing\n"
         "a.xml:2: questData: needs a <condition>\n"
         "a.xml:3: questData: id is missing\n"
         "a.xml:3: questData: is never reached by its step and prevObjective\n"},
        {"<aiData> <ai id='1'> <battleState> <phase id='1'> <transferPhase>\n<t id='1' type='2' value='soon' "
         "phaseId='1'/>\n"
         "<t id='2' type='11' value='1;0.5'/> </transferPhase> </phase> </battleState> </ai> </aiData>",
         "a.xml:2: aiData 1/1/1: value \"soon\" should be a number\n"
         "a.xml:3: aiData 1/1/2: needs a phaseId\n"},
        {"<aiData> <ai id='1'> <battleState> <phase id='1'> <transferPhase>\n<t id='1' type='2' value='1' phaseId='1' "
         "aiSetId='two'/> </transferPhase> </phase> </battleState> </ai> </aiData> <rewardData> <r id='1'/> "
         "</rewardData>",
         "a.xml:2: aiData 1/1/1: aiData: \"two\" is not a whole number\n"
         "a.xml:2: rewardData 1: needs sumProb above 0\n"},
        // What could be read, and would do nothing.
        {"<abnormalityData> <a id='1' noMessage='1'> <with type='355'> <e/>\n<e/> </with> </a> <a id='2'/> <a id='3' "
         "kind='7'/> "
         "</abnormalityData>",
         "a.xml:1: abnormalityData 1: type DAMAGE_SHIELD does nothing\n"
         "a.xml:2: abnormalityData 2: needs a kind, by which it is called, or noMessage\n"
         "a.xml:2: abnormalityData 3: there is no text ABNORMALITY_KIND_7\n"},
        {"<skillData> <with rarity='COMMON'> <s id='1' nextSkill='2'> <skillAreas/> <targeting>\n<t efKnockBack='true' "
         "efDir='1' efDirBalanceLv='1'/> </targeting> </s> <s id='2'> <skillAreas/> <targeting/> </s> </with> "
         "</skillData>\n<usableItem> <i id='3' skillSetId='2'/> </usableItem>",
         "a.xml:1: skillData 1: nextSkill does nothing without exclusiveSkill\n"
         "a.xml:2: skillData 1: efKnockBack does nothing without efMoveBalanceLv\n"
         "a.xml:3: usableItem 3: skillSetId 2: there is no pcSkillLvSetData at all\n"},
        {"<skillData> <s id='1' rarity='COMMON' sound='shot:4;shout:4'> <skillAreas/> <targeting/> </s> </skillData> "
         "<sound> <s id='4' volume='1'/> </sound>",
         "a.xml:1: skillData 1: no clip asks for the sound \"shout\"\n"},
        {"<levelSets> <set id='1'>\n<with fireRes='5'>\n<row level='1'/>\n<row level='2'/> </with> </set> </levelSets>",
         "a.xml:2: levelSets 1/1: fireRes does nothing\n"},
        {"<World> <Dungeon id='8'> <Level> <L id='1'> <Floor id='1'>\n<Units/> </Floor> </L> </Level> </Dungeon> "
         "</World>",
         "a.xml:1: World 8: there is no text dungeon_dec_8\n"
         "a.xml:2: World 8/1/1: <Units> does nothing\n"},
        // A condition of somebody who isn't there is met at once.
        {"<gimmickData> <g id='531' category_id='3' width='1' height='1'/> </gimmickData> <platformingData> <set "
         "setId='1'> <clearConditions>\n<a type='ACTIVEALLGIMMICKS' value='3'/>\n<a type='ACTIVEALLGIMMICKS' "
         "value='531'/>\n<a type='KILLACTOR'/>\n<a type='SPAWN_AND_DESTROY'/> </clearConditions> </set> "
         "</platformingData>",
         "a.xml:1: gimmickData 531: there is no text gimmick_name_531\n"
         "a.xml:3: platformingData 1: value 531 is no category_id of gimmickData\n"
         "a.xml:4: platformingData 1: needs a value\n"},
        // What can't be read is missed everywhere else.
        {"<pcData> <hero id='1' levelSetId='7'/> </pcData> <sound> <s", "a.xml:1: Error parsing start element tag\n"},
        {"<pcData> <hero id='1' levelSetId='7'/> </pcData>\n<sound> <s id='1' name='\xF1'/> </sound>",
         "a.xml:2: this is no UTF-8: save the file as UTF-8\n"},
        // What stands around many records, or makes them, is to blame itself; and once.
        {"<sound>\n<with loud='1' volume='1'>\n<s id='1..20'/> <s id='21'/> </with> </sound>",
         "a.xml:2: sound 1: <s> has no \"loud\"\n"},
        {"<sound>\n<s id='1' volume='1' name='0..1'/> </sound>",
         "a.xml:2: name=\"0..1\" needs a range in the first attribute of its element, or of one around it\n"},
    };
    // Gives dungeon 8 a template table without blocks, so its cases can tell of other things.
    // Dungeon 7 has no such table and is told of the missing file.
    Author("blockTemplate_8.xml", "<root/>");
    for (const auto& [written, told] : cases) {
        // The wrapper adds no line break, so lines count from the start of the case. The file is
        // written anew each time, and no case sees the one before.
        Author("a.xml", std::string("<tables>") + written + "</tables>");
        // The whole text is compared: a mistake too many, one too few or another order fails the
        // case.
        EXPECT_EQ(Mistakes(), told) << written;
    }
}

TEST_F(PackerTest, AScenePromisesNothingThatItDoesNotDo) {
    Author("eventScene_7.xml",
           "<scene id='7' cameraX='3'> <sequence id='20'> <question> <a/> <a/> <a/> <a/>\n<a/> </question>\n"
           "<play condition='MOVE'/>\n<animation remain='true'/> </sequence> </scene>");
    EXPECT_EQ(Mistakes(),
              "eventScene_7.xml:1: eventScene_7: needs both cameraX and cameraY, or none\n"
              "eventScene_7.xml:1: eventScene_7: needs the sequence 10\n"
              "eventScene_7.xml:2: eventScene_7 20: is never offered: a question has four buttons\n"
              "eventScene_7.xml:3: eventScene_7 20: <play> needs a stage, and so a dungeonId of its scene\n"
              "eventScene_7.xml:4: eventScene_7 20: <animation> needs a stage, and so a dungeonId of its "
              "scene\n"
              "eventScene_7.xml:4: eventScene_7 20: remain does nothing\n");
}

// Whoever waits for the word of a clip that doesn't say it waits in vain.
TEST(PackedClips, SayWhatTheirActorsWaitFor) {
    // Declared before the runtime and so destroyed after it: the folder outlives the engine that
    // reads from it.
    const Folder content;
    const auto write = [&](const std::string& name, std::string_view text) {
        ASSERT_TRUE(engine::WriteFile(content.path / name, text));
    };
    // This file is why the clip's hop;0.5 is accepted, though its content is no tune. The part
    // before the semicolon is the name, and the ending may be left out.
    write("Sound/hop.tune", "still to be written");
    write("Anim/frog.clips", R"(<clips>
        <clip name="frog_attack_01"> <event call="Attack"/> <event call="PlaySound" text="hop;0.5"/> </clip>
        <clip name="frog_attack_02"> <event call="Atack"/> <event call="PlaySound" text="hopp"/> </clip>
        <clip name="frog_spit"> <event call="Attack"/> </clip> <clap/>
        <clip name="frog_leap"> <event call="Move"/> </clip>
        </clips>)");
    write("Anim/door.clips", "<clips> <clip name='door_open'> <event call='Close'/> </clip> </clips>");
    write("Anim/torn.clips", "<clips>");
    write("Anim/._frog.clips", "another system's");
    // The way from a monster to its clips: the prefab frog leads to Prefab/Unit/frog, which
    // includes this model, and here the Animation names Anim/frog.
    write("Prefab/Model/frog.xml", "<object> <component type='Animation' clips='Anim/frog'/> </object>");
    write("Prefab/Unit/frog.xml", "<object> <object/> <include path='Prefab/Model/frog'/> </object>");
    // A clip's name is the prefab's plus skillAni: frog and _attack_01 make frog_attack_01. The
    // shorter _attack_ stands for both numbered clips, and of these 02 lacks Attack. Skill 3
    // shoots and needs ProjectileShot; skill 4 moves and is content with Move; skill 8 names no
    // clip. Skill 7 would lack Attack just as skill 12 does, but no monster here has set 2, so it
    // isn't told.
    write("tables/a.xml", R"(<tables>
        <monsterData> <m id="1" prefab="frog" skillSetId="1" skillList="12"/> <m id="2" prefab="stone" skillSetId="1"/>
        </monsterData>
        <skillSetData> <set setId="1">
            <s id="1" skillAni="_attack_01"> <targeting> <t/> </targeting> </s>
            <s id="2" skillAni="_attack_"> <targeting> <t/> </targeting> </s>
            <s id="3" skillAni="_spit" skillType="PROJECTILE"> <targeting> <t/> </targeting> <projectile nextSkill="3"/> </s>
            <s id="4" skillAni="_leap"> <targeting> <t/> </targeting> <move moveType="1"/> </s>
            <s id="5" skillAni="_leap"> <targeting> <t efChangePos="true"/> </targeting> </s>
            <s id="6" skillAni="_leap" nextSkill="1"> <targeting/> <projectile nextSkill="8"/> </s>
            <s id="8"> <targeting> <t/> </targeting> </s>
        </set> <set setId="2"> <s id="7" skillAni="_leap"> <targeting> <t/> </targeting> </s> </set> </skillSetData>
        <skillData> <s id="12" skillAni="_leap"> <targeting> <t/> </targeting> </s> </skillData>
        </tables>)");

    const engine::Runtime runtime({.content = content.path});
    packer::Mistakes mistakes;
    packer::CheckClips(packer::Sources(content.path / "tables", mistakes), mistakes);
    EXPECT_EQ(Told(mistakes, content),
              "Anim/frog.clips:4: unknown element <clap>\n"
              "Anim/torn.clips: line 1: Start-end tags mismatch\n"
              "Anim/frog.clips:3: nobody hears \"Atack\"\n"
              "Anim/frog.clips:3: there is no Sound/hopp\n"
              "tables/a.xml:6: skillSetData 1/2: does nothing in the clip frog_attack_02, which never calls Attack\n"
              "tables/a.xml:7: skillSetData 1/3: does nothing in the clip frog_spit, which never calls ProjectileShot\n"
              "tables/a.xml:13: skillData 12: does nothing in the clip frog_leap, which never calls Attack\n");
}

TEST_F(PackerTest, AWholeGameHasAllTables) {
    // If one of these were read, its content would be told as a mistake. Files that begin with a
    // dot, and files in such a folder, are passed over.
    for (const char* hidden : {".#fen.xml", "._fen.xml", ".trash/fen.xml"}) Author(hidden, "no table");
    packer::Mistakes mistakes;
    const packer::Sources sources(folder.path, mistakes);
    packer::Packer packer(sources, mistakes);
    EXPECT_EQ(mistakes.Text(), "");
    // Making the packer doesn't ask for tables that are absent, so the other tests can do with a
    // few. Complete does ask, and one line of its list is looked for here.
    packer.Complete();
    EXPECT_THAT(mistakes.Text(),
                testing::HasSubstr("there is no table rankingReward; <rankingReward/> is an empty one\n"));
}

TEST_F(PackerTest, MistakesOfTextsAreToldAsWell) {
    // One text more than there are languages, as an unquoted comma makes two cells of one.
    const std::string oneTooMany =
        std::to_string(std::size(LANGUAGES) + 1) + " texts: one with a comma stands in quotes\n";
    const struct {
        const char* written;
        std::string told;
    } cases[] = {
        {"hat,Hat,모자,帽子,帽子,帽子,Gorro\nhat,Cap,모자,帽子,帽子,帽子,Gorra",
         "a.csv:3: hat is there already: a.csv:2\n"},
        {"coat,Coat, long,외투,上着,外套,外套,Abrigo", "a.csv:2: coat has " + oneTooMany},
        {"hat,A \"hat, no cap\",모자,帽子,帽子,帽子,Gorro", "a.csv:2: hat has " + oneTooMany},
        {"glove,\"Glove,장갑", "a.csv:2: glove has a quote that isn't closed\n"},
        {"hat,Hat,모자,帽子,帽子,帽子,Sombrero de pa\xF1o", "a.csv:2: this is no UTF-8: save the file as UTF-8\n"},
        {"hat,Hat,모자,\"\",帽子, ",
         "a.csv:2: hat lacks Japanese, ChineseTraditional, " + std::string(std::rbegin(LANGUAGES)->name) + "\n"},
        {"of,@1 of @2,@2 중 @1,@2の@1,@2之@1,@2之@1,\"@1, de @2.\"", ""},
        {"gold,@value gold,골드,@value金,@value金,@value金,@valor de oro",
         "a.csv:2: gold has \"\" in Korean for \"@value\"\n"
         "a.csv:2: gold has \"@valor\" in Spanish for \"@value\"\n"},
        {"hit,For @t;1_atk,@t;1_atk로,力の@t;1_atk,以 @t;1_atk,以 @t;1_atk,Con @t;1_atk",
         "a.csv:2: hit has \"力の@t;1_atk\" in Japanese for \"@t;1_atk\"\n"},
        {"hit,To @t;1_efMaxAdjAtk,@t;1_efMaxAdjAtk까지,@t;1_efMaxAdjAtk まで,到 @t;1_efMaxAdjAtk,到 @t;1_efMaxAdjAtk,A "
         "@t;1_efMaxAdjAtk",
         "a.csv:2: hit has \"@t;1_efMaxAdjAtk까지\" in Korean for \"@t;1_efMaxAdjAtk\"\n"},
    };
    for (const auto& [written, told] : cases) {
        Author("a.csv", TextsFile(written));
        EXPECT_EQ(Mistakes(), told) << written;
    }
}

TEST_F(PackerTest, TheTextsThatComeBeforeTheTablesHaveEveryLanguageToo) {
    // Takes the file from the engine's own resources and puts it through the same checks, so a row
    // that lacks a language would be told.
    Author("a.csv", engine::ReadFile(engine::Resources::Current().FileOf("Localization.csv")));
    EXPECT_EQ(Mistakes(), "");
}

TEST_F(PackerTest, TheGameLoadsWhatWasWritten) {
    // Values come from the nearest place: the element itself, then the with elements from the
    // inside out. So monster 2 is a jelly, monsters 1 and 2 are 1 wide, and monster 3 takes the
    // outer 2.
    Author("monsters.xml", R"(<tables>
        <monsterData>
            <with prefab="slime" width="2" height="1" scale="1" maxLevel="5" moveSpeed="7" monsterType="1">
                <with name="slime" width="1"> <m id="1" levelSetId="5"/> <m id="2" prefab="jelly" levelSetId="5"/> </with>
                <m id="3" name="toad"/>
            </with>
        </monsterData>
        <levelSets>
            <with criRate="1..5" dodge="1 @3 7">
                <set id="5"> <row level="1..5" hp="100..500" pAtk="0..100" curve="2"/> </set>
            </with>
        </levelSets>
    </tables>)");
    // A table may be spread over several files, and its records are put together: set 6 joins set
    // 5 from the file above, and the filter goes on in the next one. Each line of the filter is a
    // word; the XML comment adds none.
    Author("more.xml", R"(<tables>
        <levelSets> <set id="6"> <row level="9"/> </set> </levelSets>
        <wordFilter>
            drat
            <!-- and worse -->
            bother
        </wordFilter>
    </tables>)");
    Author("words.xml", "<tables> <wordFilter>fiddlesticks</wordFilter> </tables>");
    Author("texts.csv", TextsFile("monster_name_1..3,\"Slime, green\",슬라임,スライム,史莱姆,史萊姆,Limo"));
    // Has to come before the store is asked, for this call is what packs the folder.
    EXPECT_EQ(Mistakes(), "");

    const TableManager& store = TableManager::Instance();
    const auto monster = [&](int id) { return *store.MonsterData().Find(id); };
    EXPECT_EQ(monster(1)._prefab + monster(2)._prefab + monster(3)._prefab, "slimejellyslime");
    EXPECT_EQ(monster(2)._width * 10 + monster(3)._width, 12) << "the inner one counts";

    const auto& levels = store.LevelSetDict();
    EXPECT_EQ(levels.size(), 2);
    std::string rows;
    for (const auto& [level, row] : *levels.Find(5)) {
        for (const int number : {level, row._hp, row._physicalAtk, row._criRate, row._dodge})
            rows += std::to_string(number) + " ";
    }
    // A row here is level, hp, pAtk, criRate and dodge. curve 2 squares the way through the range:
    // at level 4 that way is 3/4, so hp is 100 + 400 * 9/16 = 325, and pAtk is 56.25, kept as 56.
    // The curve stands on the row and doesn't bend criRate, which comes from the with around it
    // and rises evenly. dodge is 1 until 7 takes over at level 3.
    EXPECT_EQ(rows, "1 100 0 1 1 2 125 6 2 1 3 200 25 3 7 4 325 56 4 7 5 500 100 5 7 ");

    // The words come from two files and are found inside a longer text as well.
    for (const char* text : {"oh drat", "bother", "fiddlesticks"}) EXPECT_FALSE(store.CheckWordFilter(text)) << text;
    EXPECT_TRUE(store.CheckWordFilter("oh dear"));
    EXPECT_EQ(engine::Localized("monster_name_2"), "Slime, green");
}

// Every row of the real game, through the class that reads it and back.
TEST_F(PackerTest, PackedTablesKeepAllThatTheyHold) {
    SampleGame();
    int tables = 0;
    for (const std::string_view name : TableManager::TableNames()) {
        const packer::PackedTable* table = packer::FindPacked(name);
        // Tables without a packed layout are left out and not counted.
        if (!table) continue;
        ++tables;
        const auto asset = engine::Resources::Current().Load<engine::TextAsset>("Table/Export/" + std::string(name));
        ASSERT_TRUE(asset) << name;
        const std::string bytes(DescriptorBase::Decode(name, asset->bytes));
        // packAgain takes the bytes as the asset holds them, and its result must equal the decoded
        // ones. They are compared inside EXPECT_TRUE, so a failure shows the name of the table and
        // not two long strings of bytes.
        EXPECT_TRUE(table->packAgain(asset->bytes) == bytes) << name;
    }
    // Keeps the test from passing because the loop skipped everything. A table that gains or loses
    // its packed form changes this number.
    EXPECT_EQ(tables, 23);
}

}  // namespace packer_test
