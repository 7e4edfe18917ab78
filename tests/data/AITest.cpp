/*
 * Reads boss behaviour from XML into nested descriptors: phases hold transfers and sets, and sets
 * hold transfers and actions. One large table checks that attributes reach their fields, and the
 * smaller ones check what happens to duplicates and missing parts. A wrong enum name is only
 * reported, while a missing element or a broken id throws DataError.
 */
#include <gmock/gmock.h>

#include "data/battle/AIDescriptor.h"
#include "engine/base/Log.h"

namespace ai_test {

using testing::ElementsAre;

TEST(AITable, HoldsPhasesSetsAndActions) {
    const XmlAudit audit;
    const XmlDocument document = engine::ParseXml(R"(
        <ai id="2104" aiType="1" dec="the boss">
          <battleState>
            <phase id="0">
              <transferPhase>
                <gauge conditionId="5" desc="6"/>
                <transfer id="5" type="1" value="50" targetType="0" count="1" phaseId="1;2" saveId="3" initCool="true"/>
              </transferPhase>
              <aiSets>
                <set id="101" passiveId="7;8" effect="9" dialogue="10" ani="rage" savePosition="true">
                  <transferAiSet>
                    <transfer type="15" value="3" targetType="0;1" aiSetId="101?102;;201" saveAiSetId="4"
                        nextLoadAiSet="true"/>
                  </transferAiSet>
                  <actions>
                    <action id="1" desc="charge" dialogue="11" turn="4" transferAiSet="102" saveAiSetId="5"
                        priority="true" savePosition="true">
                      <target type="ENEMY" value="1,2" condition="3" conditionValue="4"/>
                      <move type="2" value="5" condition="6" conditionValue="7" dirTarget="true"/>
                      <useSkill condition="1" skillId="-1" loadPosition="true"/>
                    </action>
                    <action><target type="NOBODY"/><move/><useSkill/></action>
                  </actions>
                </set>
              </aiSets>
            </phase>
            <phase id="1"/>
          </battleState>
        </ai>)");
    const AIDescriptor ai(document->document_element());
    // NOBODY is wrong on purpose, and any other mistake the audit reports fails the test.
    for (const auto& mistake : audit.Mistakes(document->document_element())) {
        EXPECT_EQ(mistake.what, "type can't be \"NOBODY\"");
    }

    EXPECT_EQ(ai._moveType, AIDescriptor::AIMoveType::STATIC);
    // The second phase is empty but still counts as a phase.
    ASSERT_EQ(ai._phases.size(), 2u);
    const AIPhaseDescriptor& phase = ai._phases[0];
    EXPECT_TRUE(phase._gaugeConditionId == 5 && phase._gaugeDesc == 6);
    ASSERT_EQ(phase._transfers.size(), 1u);
    // This transfer has initCool="true" and its _preserveValue is set; the transfer of the set
    // below has no initCool, and there it stays false.
    EXPECT_TRUE(phase._transfers[0]._type == AITransferType::BELOW_HP_PERCENT && phase._transfers[0]._preserveValue);

    const AISetDescriptor& set = phase._aiSets.at(0);
    // Semicolons separate groups and question marks the ids within one, so "101?102;;201" becomes
    // {101, 102} and {201}. The empty group between the two semicolons is left out.
    EXPECT_THAT(set._transferSets.at(0)._aiSetId, ElementsAre(ElementsAre(101, 102), ElementsAre(201)));
    EXPECT_FALSE(set._transferSets[0]._preserveValue);
    ASSERT_EQ(set._actions.size(), 2u);
    const AIActionDescriptor &charge = set._actions[0], &idle = set._actions[1];
    EXPECT_TRUE(charge._targetType == TargetData::TargetType::ENEMY && charge._targetValue == "1,2");
    // A skillId of -1 marks an action that doesn't attack. The 7 is the conditionValue of the move
    // element, not the 4 of the target element.
    EXPECT_TRUE(charge.IsNoAttack() && charge._loadPosition && charge._isPriority && charge._moveConditionValue == 7);
    // The unknown target type falls back to NONE, and an empty useSkill does not count as "no
    // attack".
    EXPECT_TRUE(idle._targetType == TargetData::TargetType::NONE && !idle.IsNoAttack());
}

TEST(AITable, KeepsTheFirstOfTwoWithOneId) {
    engine::log::Capture log;
    const auto ais = AIDescriptor::Parse(
        R"(<aiData><ai id="7" dec="first"><battleState/></ai><ai id="7"><battleState/></ai></aiData>)");
    EXPECT_EQ(ais.Find(7)->_desc, "first");
    // A repeated id is logged and its later entry dropped, so loading goes on.
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "AIDescriptor id DUPLICATED!! id=7"));
}

TEST(AITable, IsRefusedWhenSomethingIsMissing) {
    // Wraps the content of one phase in the elements around it, so that each case shows just the
    // part that matters.
    const auto parse = [](const std::string& phase) {
        return AIDescriptor::Parse("<aiData><ai><battleState><phase>" + phase + "</phase></battleState></ai></aiData>");
    };
    EXPECT_THROW(AIDescriptor::Parse("<aiData><ai/></aiData>"), DataError);
    // The first set has no actions, the next has an action without useSkill, and the last transfer
    // has an id list in which x is no number.
    EXPECT_THROW(parse("<aiSets><set/></aiSets>"), DataError);
    EXPECT_THROW(parse("<aiSets><set><actions><a><target/><move/></a></actions></set></aiSets>"), DataError);
    EXPECT_THROW(parse(R"(<transferPhase><t aiSetId="101?x"/></transferPhase>)"), DataError);
}

}  // namespace ai_test
