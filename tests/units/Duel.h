/*
 * A fixture that gives tests a small battle to calculate with. The constructor fills the constant,
 * level and monster tables, from which AddUnit then sets up its units. Skills start as fragments
 * of XML, which SkillXml completes and MakeSkill parses and keeps. Give puts abnormalities on a
 * unit, and Ids reads them back as text to compare.
 */
#pragma once

#include <deque>

#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/SkillDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"
#include "units/ActiveSkill.h"
#include "units/Unit.h"

// Units on an open field, without a stage. Their numbers are round: 1000 hit points, an attack of 100, a defense that
// halves what comes from an equal, and nothing critical.
class Duel : public FreshWorld {
protected:
    Duel() {
        tables.LoadTable("constValue", TableAsset(R"(<t>
            <c name="AccuracyConst" value="0.01"/> <c name="DodgeConst" value="0.01"/>
            <c name="CriticalRateConst" value="0.01"/> <c name="CriticalDamageRatio" value="0.01"/>
            <c name="DefenseConst" value="10"/> <c name="DefenseAdjust" value="1"/>
            <c name="SideDamageRatio" value="0.2"/> <c name="BackDamageRatio" value="0.5"/></t>)"));
        // Monsters 1 to 3 below use the set with their own number. Set 2 states hit points alone,
        // and set 3 restores health. The single row in each is for level 10, the level AddUnit
        // asks for.
        auto levels = LevelDescriptor::Parse(R"(<t>
            <set id="1"> <row level="10" hp="1000" pAtk="100" pDef="100" accuracy="100" criDamageRate="50"/> </set>
            <set id="2"> <row level="10" hp="1000"/> </set>
            <set id="3"> <row level="10" hp="1000" pAtk="100" pDef="100" accuracy="100" regenHP="7"/> </set></t>)");
        tables.LoadTable("levelSets", TableAsset(LevelDescriptor::Save(levels)));
        tables.LoadTable("monsterData", PackedAsset<MonsterDescriptor>(R"(<t>
            <m id="1" name="" prefab="slime" width="1" height="1" scale="1" monsterType="0" levelSetId="1" category="5"/>
            <m id="2" name="" prefab="slime" width="1" height="1" scale="1" monsterType="0" levelSetId="2"/>
            <m id="3" name="" prefab="slime" width="1" height="1" scale="1" monsterType="0" levelSetId="3"/></t>)"));
    }

    Unit& AddUnit(int x, int y, ActorTeam team, Direction dir = Direction::TOP, int id = 1) {
        Unit& unit = Make("Unit").Add<Unit>();
        EXPECT_TRUE(unit.Setup({.id = id, .dir = dir, .team = team, .level = 10}));
        unit.SetPosition(x, y, 0);
        return unit;
    }
    const SkillDescriptor& MakeSkill(const std::string& attributes, const std::string& content) {
        return skills.emplace_back(engine::ParseXml(SkillXml(attributes, content))->document_element());
    }
    // A plain search for the word decides what is missing: content with a targeting element gets
    // an empty skillAreas and no second targeting. The rarity is set here, and XML allows an
    // attribute once per element, so attributes must not bring another.
    static std::string SkillXml(const std::string& attributes, std::string content) {
        for (const std::string part : {"skillAreas", "targeting"})
            if (content.find(part) == content.npos) content += "<" + part + "/>";
        return "<skill rarity=\"COMMON\" " + attributes + ">" + content + "</skill>";
    }
    static void Give(Unit& unit, const std::vector<int>& abnormalities) {
        for (const int id : abnormalities) EXPECT_TRUE(unit.AddAbnormality(std::make_shared<Abnormality>(id)));
    }
    // Ids in the order of the unit's list with single spaces between, such as "21 5", and empty
    // without abnormalities.
    static std::string Ids(const Unit& unit) {
        std::string ids;
        for (const auto& abnormality : unit.Condition().AbnormalityList())
            ids += (ids.empty() ? "" : " ") + std::to_string(abnormality->Desc()->_id);
        return ids;
    }

    TableManager& tables = TableManager::Instance();
    // A deque, because MakeSkill hands out references and growth at the end leaves references to
    // earlier elements valid.
    std::deque<SkillDescriptor> skills;
};
