
/*
 * Drives the skill screen by touch and compares it with the skill set the hero carries. A tap on a
 * row chooses a skill and a tap on a slot puts it there; without a choice, the tap takes out what
 * the slot holds. Read learns a skill from its book, Open pushes the screen, and Set reads back
 * which bag index lies in each slot. Rows and slots are counted from 1, bag indices and the
 * entries of Set from 0. Some tests do this inside a dungeon, where the battle buttons have to
 * follow.
 */
#include "account/heroes/SkillItem.h"
#include "account/heroes/SkillManager.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/character/skills/SKillInfoPopup.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "stage/StageInstance.h"
#include "support/Sight.h"
#include "support/SignedIn.h"
#include "support/Tables.h"
#include "units/Unit.h"

namespace skill_screen_test {

// A new fighter knows two skills, which lie in the two slots that are open.
class SkillScreen : public SignedIn {
protected:
    static std::string At(const std::string& path) { return "SkillPopup/Background/" + path; }
    // Counts places on the page that is shown, four to a page. Row(4) is bag index 3, but Row(1)
    // on the second page is index 4.
    static std::string Row(int number) { return At("Grid/Row" + std::to_string(number)); }
    static std::string Slot(int number) { return At("SkillEquip/EquipSlots/Slot" + std::to_string(number)); }
    static std::string Chain(int number) { return At("SkillEquip/ChainSlots/Slot" + std::to_string(number)); }
    bool Shows(const std::string& path) const { return manager->UIRoot()->Part(path).ActiveInScene(); }
    std::string TextOf(const std::string& path) const { return ReadLabel(manager->UIRoot()->Part(path)); }

    void Open() {
        manager->PushModal(manager->SkillPopup(), {.fade = true});
        Settle();
    }
    // Learning opens the skill's info popup by itself, so a caller closes that before opening the
    // skill screen.
    void Read(int book, int skill) {
        player.Skill().AddSkill(*Give(Type::SKILL, book).Item(), skill);
        Settle();
    }
    // The two skills known from the start have the bag indices 0 and 1, and these get 2, 3 and 4
    // in the order of the list. Tests choose rows by these numbers.
    void LearnThreeMore() {
        for (const auto& [book, skill] : {std::pair{21003, 12301011}, {21005, 12201011}, {21006, 12401011}}) {
            Read(book, skill);
            manager->CloseAllPopup();
        }
    }
    void Reach(int level) {
        while (player.Level() < level) Earn({.exp = 100 * player.Level() * player.Level()});
    }
    // The skill buttons there.
    const engine::Object& EnterDungeon() {
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 1101, .levelId = 10}));
        manager->State().SendEvent("ENTER_STAGE");
        // Four seconds in steps of a tenth, enough for the stage to stand. What has popped up
        // meanwhile is closed, so that the buttons can be reached.
        for (int frames = 0; frames < 40; ++frames) runtime.Frame(0.1f);
        manager->CloseAllPopup();
        return *manager->UIRoot()->FindBelow(manager->IsLandscape() ? "UIPanel-Landscape" : "UIPanel-Portrait");
    }
    // Gives -1 for an empty slot. It reads the set in use, so the result changes with the tab that
    // is chosen.
    std::vector<int> Set() const {
        std::vector<int> set;
        for (int slot = 0; slot < Character::SKILL_SLOT_SIZE; ++slot)
            set.push_back(player.Current()->GetSkillBagIndexBySlotIndex(slot));
        return set;
    }
};

TEST_F(SkillScreen, AChosenSkillGoesIntoAnOpenSlot) {
    LearnThreeMore();
    Open();
    Tap(Row(1));
    EXPECT_FALSE(Shows(Row(1) + "/HighLight")) << "it is taken along already";
    Tap(Row(4));
    EXPECT_TRUE(Shows(Slot(2) + "/HighLight"));
    EXPECT_FALSE(Shows(Slot(3) + "/HighLight"));
    EXPECT_EQ(TextOf(Slot(3) + "/LimitLv/LimitLabel"), "LEVEL 3");
    Look("skills");
    // A slot that waits for a level asks nothing and leaves the choice alone: the tap on Slot(2)
    // after it still places Row(4), bag index 3.
    Tap(Slot(3));
    EXPECT_EQ(manager->PopupCount(), 1) << "it isn't for sale";
    Tap(Slot(2));
    EXPECT_EQ(Set(), (std::vector{0, 3, -1, -1, -1, -1, -1, -1}));

    Tap(At("ForwardButton"));
    EXPECT_EQ(TextOf(At("PageLabel")), "2/2");
    EXPECT_FALSE(Shows(Row(2)));
    // The only row of the second page, since five skills fill one page of four and leave one.
    Tap(Row(1));
    Tap(Slot(1));
    EXPECT_EQ(Set()[0], 4);
    Tap(At("CloseButton"));
    Settle();
    ExpectServerAgrees();
}

TEST_F(SkillScreen, AChainSkillNeedsOneToFollow) {
    LearnThreeMore();
    Reach(8);
    Open();
    Tap(Row(3));
    Tap(Chain(1));
    EXPECT_TRUE(Shows(Chain(1) + "/ChainSprite"));
    // Nothing is chosen any more after the skill was placed, so this second tap takes it out
    // again.
    Tap(Chain(1));
    EXPECT_EQ(Set(), (std::vector{0, 1, -1, -1, -1, -1, -1, -1}));

    Tap(Row(3));
    Tap(Chain(1));
    // Taking out the skill in front takes the chained one along, and the note names both. With
    // Slot(1) empty the chain slot then accepts nothing, so the set stays as it is.
    Tap(Slot(1));
    EXPECT_EQ(TextOf("MessagePopup/Label"), "Taken out: Wide Welcome, Bargepole Rush");
    Tap(Row(3));
    Tap(Chain(1));
    EXPECT_EQ(Set(), (std::vector{-1, 1, -1, -1, -1, -1, -1, -1}));
}

TEST_F(SkillScreen, ASetMayNameWhatTheHeroDoesntHave) {
    // Bag index 50 is far beyond the two skills of a new fighter. The screen must neither clear it
    // on a tap nor stumble over it, but a skill that is free to be placed replaces it.
    player.Current()->EquipSkill(0, 50);
    Open();
    Tap(Slot(1));
    EXPECT_EQ(Set()[0], 50) << "there is nothing to take out";
    // Row(2) lies in Slot(2), so it can't be chosen, and the tap on Slot(1) has nothing to put
    // there.
    Tap(Row(2));
    Tap(Slot(1));
    EXPECT_EQ(Set()[0], 50) << "it is taken along already";
    Read(21003, 12301011);
    manager->CloseAllPopup();
    Open();
    Tap(Row(3));
    Tap(Slot(1));
    EXPECT_EQ(Set()[0], 2);
}

TEST_F(SkillScreen, ChainSlotsAreBoughtFromTheLeft) {
    Reach(16);
    Open();
    const auto buy = [&] {
        Tap(Chain(3));
        Settle();
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
        Settle();
    };
    // Without this the first purchase could succeed, and the test would no longer show a refusal
    // for want of gold.
    ASSERT_LT(player.Gold(), 3000);
    buy();
    EXPECT_EQ(player.ChainSlot(), 1);

    Earn({.gold = 3000 - player.Gold()});
    // The tap is on the third chain slot, but the second is the one bought, for 3000 gold.
    buy();
    EXPECT_EQ(player.Gold(), 0);
    EXPECT_FALSE(Shows(Chain(2) + "/PurchaseButton"));
    EXPECT_TRUE(Shows(Chain(3) + "/PurchaseButton"));
    // Row(2) can be chosen only once it is out of its slot. It then follows the skill that is
    // still in Slot(1).
    Tap(Slot(2));
    Tap(Row(2));
    Tap(Chain(1));
    Pass(3);
    Look("skills-chain");
    Tap(At("CloseButton"));
    Settle();
    ExpectServerAgrees();
}

TEST_F(SkillScreen, ASetIsRememberedAndHoldsNoSkillTwice) {
    Open();
    Tap(At("Tabs/Tab3"));
    Tap(Row(1));
    Tap(Slot(2));
    // The first set has index 1 in this slot, so the 0 also shows that the tab has changed the set
    // in use.
    EXPECT_EQ(Set()[1], 0);
    // A choice doesn't outlast a change of set: the highlight must be gone after the next tap.
    Tap(Row(2));
    Tap(At("Tabs/Tab1"));
    EXPECT_FALSE(Shows(Row(2) + "/HighLight"));

    Tap(At("Tabs/Tab3"));
    Tap(At("CloseButton"));
    // Puts the hero back to the first set behind the screen's back. That the third is shown again
    // means it was remembered apart from the hero.
    player.Current()->SetSkillSetIndex(0);
    Open();
    EXPECT_EQ(TextOf(At("SkillSet/Label")), "Skill Set 3");
}

TEST_F(SkillScreen, ChangesReachTheServerHoweverItIsLeft) {
    for (const char* way : {"CharacterButton", "InventoryButton", "ChangeButton"}) {
        SCOPED_TRACE(way);
        Open();
        // Each round has to change something. With the slot full the tap below takes the skill
        // out, and with the slot empty this choice lets the same tap put one in.
        if (Set()[0] < 0) Tap(Row(1));
        Tap(Slot(1));
        manager->UIRoot()->Part(At(way)).SetActive(true);  // without the quest that brings the archer
        Tap(At(way));
        Settle();
        ExpectServerAgrees();
        manager->CloseAllPopup();
    }
    EXPECT_EQ(player.CurrentClass(), ActorClass::ARCHER);

    Open();
    Tap(Slot(1));
    ExpectServerAgrees();  // the window may be closed over it
}

TEST_F(SkillScreen, ASkillTellsOfItselfWhenLearnedOrHeld) {
    const std::string info = "SkillInfoPopup/Background/";
    Read(21005, 12201011);
    EXPECT_TRUE(manager->IsTopModal(manager->SkillInfoPopup()));
    EXPECT_EQ(TextOf(info + "SkillRow/SkillSlot/NameLabel"), "Whirlpool");
    // The list of abilities starts with level 2, so Ability0 is Lv.2 and Ability3, looked at
    // further down, is Lv.5.
    EXPECT_EQ(TextOf(info + "SkillAbility/Ability0/LvLabel"), "Lv.2");
    Look("skill-info");
    Tap(info + "CloseButton");

    Open();
    Hold(Slot(2));
    Settle();
    EXPECT_EQ(TextOf(info + "SkillRow/SkillSlot/NameLabel"), "Ring His Bell");
    // A tap would have emptied the slot, since no row is chosen.
    EXPECT_EQ(Set()[1], 1) << "holding is no tap";
    Tap(info + "CloseButton");

    SKillInfoPopup::Open(std::make_shared<SkillItem>(12201011, 5));
    EXPECT_EQ(TextOf(info + "SkillAbility/Ability3/LvLabel"), "Lv.5");
}

TEST_F(SkillScreen, OpensFromTheMenuOfADungeonWhoseButtonsFollow) {
    // Taken once and used again after the skills have changed, so the button is expected to be
    // updated in place and not replaced.
    auto& first = EnterDungeon().Part<SkillSlotUI>("Background/SkillButton1/Background");
    const auto choose = [&](const std::string& entry) {
        engine::Object& menu = *manager->UIRoot()->FindBelow("MenuButton");
        Tap(menu);
        Pass(0.4f);
        Tap(menu.Parent()->Part("Buttons/" + entry));
        Pass(0.4f);
    };

    choose("SkillButton");
    EXPECT_FALSE(Shows(Row(1) + "/EnhanceButton"));
    Look("skills-in-dungeon");
    // Both slots are emptied so that the second skill can move to the first. The button held
    // afterwards must name it.
    Tap(Slot(1));
    Tap(Slot(2));
    Tap(Row(2));
    Tap(Slot(1));
    Tap(At("CloseButton"));
    Settle();
    Hold(first.Host().Path());
    EXPECT_EQ(TextOf("SkillInfoPopup/Background/SkillRow/SkillSlot/NameLabel"), "Ring His Bell");
    manager->CloseAllPopup();

    choose("OptionButton");
    EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find("OptionPopup(Clone)")));
}

TEST_F(SkillScreen, ABetterSkillOfItsKindTakesThePlaceOfAnotherAtOnce) {
    constexpr int WELCOME = 12101011, RUSH = 12301011;
    // Puts both skills under the same kind at level 1. Server and device get the same table, or
    // they would disagree on whether the new skill takes the old one's place.
    const engine::TextAsset levels = TableAsset(R"(<t>
        <set id="12101011" useClass="1" kind="1"> <row level="1" skillId="12101011"/> </set>
        <set id="12301011" useClass="1" kind="1"> <row level="1" skillId="12301011"/> </set> </t>)");
    server.ChangeTables({{"pcSkillLvSetData", levels}});
    TableManager::Instance().LoadTable("pcSkillLvSetData", levels);
    player.Current()->SkillBag().GetSlot(0)->SetItem(std::make_shared<SkillItem>(WELCOME, 1), 1);
    const engine::Object& buttons = EnterDungeon();
    const Unit& hero = *player.Current()->Instance();
    // Makes sure that the hero entered with the old skill; otherwise the check after the book
    // would prove no change.
    ASSERT_EQ(hero.Skills()[0]->_id, WELCOME);
    Read(21003, RUSH);
    manager->CloseAllPopup();
    EXPECT_EQ(hero.Skills()[0]->_id, RUSH);
    EXPECT_EQ(buttons.Part<ui::Sprite>("Background/SkillButton1/Background/Icon").Name(), "skill_bargepole_rush");
    ExpectServerAgrees();
}

}  // namespace skill_screen_test
