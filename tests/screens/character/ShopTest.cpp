/*
 * Plays through the town's shop screens as a player would, pressing buttons by their path in the
 * UI tree and then reading labels, purse and levels. TownShop builds a shop's popup from its id in
 * Visit, which has to run before a path below that popup is used; UpgradeIsOffered goes one step
 * further and leaves the upgrade sheet open for the test to go on with. AdventureLevel does the
 * like for the sheet on which research points are turned into experience. Some tests edit the
 * shared tables first, because the screens take their contents from there.
 */
#include "account/BossRun.h"
#include "account/SmithCharges.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "data/economy/InitDescriptor.h"
#include "data/economy/MonsterPageDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "data/world/NpcDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "screens/character/Shopping.h"
#include "screens/character/shop/AdvLevelPopup.h"
#include "screens/character/shop/InAppPopup.h"
#include "screens/character/shop/ShopPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/bag/ShopInventoryPopup.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/OpenPopup.h"

using engine::Localized;

namespace screens_shop_test {

// The ids run on from FORGE, so STUDY is 1001012 and RING 1001018. The order is therefore data: an
// entry put in between would move those after it to other shops.
enum ShopId { FORGE = 1001011, STUDY, MINE, INN, MARKET, GUILD, PUB, RING };

const std::string CONTROLS = "ShopPopup(Clone)/Controls/", CHAT = "ShopPopup(Clone)/ChatWindow/";
const std::string UPGRADE = "ShopLevelUpPopup(Clone)/Background/";

class TownShop : public Shopping {
protected:
    void Visit(int shopId) {
        // Clearing the screen first allows a test to visit again and again. There is then one
        // ShopPopup(Clone) for the paths to find, and the popup counts start from it.
        manager->CloseAllPopup();
        engine::Object* screen = ResourceManager::Create("Prefab/UI/Popup/ShopPopup", manager->UIRoot());
        // A shop is stored with its town, so the towns are searched in turn. An id that none of
        // them has would leave the popup without a Setup.
        for (const auto& [id, town] : tables.World()._towns)
            if (const ShopDescriptor* shop = town._shops.Find(shopId)) screen->Get<ShopPopup>()->Setup(*shop);
        manager->PushModal(screen, {.fade = true, .smartClose = false});
        Settle();
    }

    // From the bottom upwards.
    std::string Services() {
        // The map sorts by height with the smallest y first, which gives the order of the text.
        // Buttons at the same height would share a key, and one name would be lost.
        std::map<float, std::string> column;
        for (const auto& button : At("ShopPopup(Clone)/Controls").Children())
            if (button->Active()) column[button->LocalPosition().y] = button->Name();
        std::string names;
        // Cuts six letters, so ExitButton becomes Exit. It takes for granted that a button's name
        // ends in Button.
        for (const auto& [y, name] : column) names += name.substr(0, name.size() - std::strlen("Button")) + " ";
        return names;
    }

    // The level must be one that the tables have, as both lookups are dereferenced at once.
    const ShopLevelDescriptor& ForgeLevel(int level) { return *tables.ShopLevelData().Find(FORGE)->Find(level); }
    void GatherForUpgrade() {
        ReachLevel(ForgeLevel(1)._limitLevel);
        // One more than the price, because the price alone doesn't open the offer. Own also sets
        // the crystals, to 0 when they aren't named.
        Own(ForgeLevel(1)._levelUpGold + 1);
        for (const auto& need : ForgeLevel(1)._needItems) Give(need._itemType, need._itemId, need._itemCount + 1);
    }
    // Visits anew at each call, so the sheet is built from what the player has now. A false tells
    // that something is missing, not what.
    bool UpgradeIsOffered() {
        Visit(FORGE);
        Press(CHAT + "UpgradeButton");
        Pass(0.4f);  // as long as it takes to read what it costs
        return At(UPGRADE + "UpgradeButton").Get<ui::Button>()->Enabled();
    }
};

TEST_F(TownShop, OffersWhatItsKeeperCanDo) {
    const struct {
        int shop;
        std::string services, level;
        bool help;
    } cases[] = {
        {FORGE, "Exit Trade Decompose Craft Enhance ", " Lv.1", true},
        {STUDY, "Exit Trade Decompose Craft ", "", true},
        {MINE, "Exit Trade Decompose Craft Spinel ", " Lv.1", true},
        {INN, "Exit Trade Rest Storage ", "", true},
        {MARKET, "Exit Trade ", "", false},
        {GUILD, "Exit BossList Craft ", "", true},
        {PUB, "Exit Trade EnterPub ", "", true},
        {RING, "Exit EnterArena ", "", true},
    };
    // One level short of what the pub asks for its LevelUp service; the step to 30 below adds just
    // that button.
    ReachLevel(29);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.shop);
        Visit(c.shop);
        EXPECT_EQ(Services(), c.services);
        EXPECT_EQ(TextAt(CHAT + "ShopLevelLabel"), Localized("shop_name_" + std::to_string(c.shop)) + c.level);
        // An upgrade goes with a shop that shows its level, so the level text is the expectation
        // for both.
        EXPECT_EQ(Shown(CHAT + "UpgradeButton"), !c.level.empty());
        EXPECT_EQ(Shown(CHAT + "HelpButton"), c.help);
        Look("shop_" + std::to_string(c.shop));
    }
    ReachLevel(30);
    Visit(PUB);
    EXPECT_EQ(Services(), "Exit Trade EnterPub LevelUp ");

    for (const int level : {5, 9}) {  // the last one, and one that the tables lack
        // Written straight into the player's levels, as no purchase would lead to 9. Level 5 has
        // no step after it and 9 has no record, yet the label must name the number in both cases
        // while the upgrade button goes.
        player.ShopLevelDict()[FORGE] = level;
        Visit(FORGE);
        EXPECT_TRUE(TextAt(CHAT + "ShopLevelLabel").ends_with(" Lv." + std::to_string(level)));
        EXPECT_FALSE(Shown(CHAT + "UpgradeButton"));
    }

    // The guild's keeper depends on the quests, so the quest has to be there before the screen is
    // set up.
    player.Quest().AddQuest(1060);
    Visit(GUILD);
    EXPECT_EQ(TextAt(CHAT + "NameLabel"), Localized("npc_name_deputy"));
}

TEST_F(TownShop, LeadsToTheScreenOfEachService) {
    const struct {
        int shop;
        std::string button, screen;
    } cases[] = {
        {FORGE, "Enhance", "InventoryPopup"},          {MINE, "Spinel", "InventoryPopup"},
        {FORGE, "Craft", "ItemCraftListPopup(Clone)"}, {STUDY, "Decompose", "ItemDecomposePopup(Clone)"},
        {INN, "Storage", "StoragePopup(Clone)"},       {PUB, "LevelUp", "AdvLevelPopup(Clone)"},
    };
    // Needed for the pub's LevelUp row; the other buttons are there at 29 already.
    ReachLevel(30);
    for (const auto& c : cases) {
        Visit(c.shop);
        Press(CONTROLS + c.button + "Button");
        // Forge and mine lead to the same InventoryPopup, so these two rows check which screen is
        // on top and not what it was opened for.
        EXPECT_TRUE(manager->IsTopModal(manager->UIRoot()->Find(c.screen))) << c.button;
    }
}

TEST_F(TownShop, TradesTheGoodsOfItsLevelWithoutGaps) {
    // Changed in the tables before the visit. When the first good can't be found by its id, the
    // first cell must hold goods[1] instead of staying empty.
    auto& goods = Edit(ForgeLevel(1))._itemList;
    goods.front().Id = 999'999;
    Visit(FORGE);
    Press(CONTROLS + "TradeButton");
    Look("trade");
    const auto* first = InventoryPopup::Shared()->ShopPanel().Host().GetInChildren<ItemSlotUI>(false);
    ASSERT_TRUE(first && first->Desc());
    EXPECT_EQ(first->Desc()->_id, goods[1].Id);
}

TEST_F(TownShop, GossipsHelpsAndSaysWhenItIsLeft) {
    Visit(FORGE);
    // A line need only differ from the one before it, so two lines that take turns would do. Tap
    // is used without Settle: the new line has to be there at once.
    for (int i = 0; i < 12; ++i) {
        const std::string before = TextAt(CHAT + "ChatLabel");
        Tap(At(CHAT + "TalkButton"));
        EXPECT_NE(TextAt(CHAT + "ChatLabel"), before);
    }

    Press(CHAT + "HelpButton");
    EXPECT_FALSE(Shown("ShopPopup(Clone)/ChatWindow") || Shown("ShopPopup(Clone)/Controls"));
    int pages = 0;
    // The bound of 9 ends the loop even if a page refuses to close; the count of 2 then fails.
    for (; pages < 9 && Shown("TutorialPopup(Clone)"); ++pages) {
        At("TutorialPopup(Clone)").Get<PopupBase>()->Close();
        Settle();
    }
    EXPECT_EQ(pages, 2);

    int exits = 0;
    // Counted rather than flagged, so that leaving which is announced twice fails too.
    EventManager::Instance().AddEventListener(ShopPopup::EXIT_SHOP, [&] { ++exits; });
    Press(CONTROLS + "ExitButton");
    EXPECT_EQ(exits, 1);
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(TownShop, SellsNoBookThatEveryReaderKnows) {
    // Looks at the tables alone. The cast gives null for goods that aren't usable items, and these
    // are passed over; for the others no hero may start with the skill set they carry.
    for (const auto& [shop, levels] : tables.ShopLevelData())
        for (const auto& [number, level] : levels)
            for (const ShopGoodsData& good : level._itemList)
                if (const auto* book = dynamic_cast<const UsableItemDescriptor*>(tables.FindItem(good.Type, good.Id)))
                    for (const auto& hero : tables.InitData()._heroes)
                        EXPECT_EQ(std::ranges::count(hero._skills, book->_skillSetId), 0) << "book " << good.Id;
}

TEST_F(TownShop, TheInnTakesItsPriceForANightThatBringsTheDecompositionsBack) {
    ReachLevel(3);
    // One gold short of the price. The refusal follows the confirmation, so the question is put
    // even to someone who can't pay.
    Own(1499);
    Visit(INN);
    Press(CONTROLS + "RestButton");
    Confirm();
    EXPECT_EQ(Note(), Localized("NOT_ENOUGH_GOLD"));

    Own(1500);
    // With none left, the night has something to bring back. It fills up to the _decompose of the
    // forge's level, which is the 10 in the question.
    SmithCharges::Instance().ChargedDecomposeCount = 0;
    Pass(3);
    Press(CONTROLS + "RestButton");
    EXPECT_NE(TextAt("AlertPopup(Clone)/Background/Label").find("10 things instead of 0"), std::string::npos);
    Look("rest_question");
    Confirm();
    // Gold and decompositions have changed while the night still goes on. The wait is there after
    // 4 seconds and gone after 8, which leaves the shop as the one popup.
    EXPECT_EQ(player.Gold(), 0);
    EXPECT_EQ(SmithCharges::Instance().ChargedDecomposeCount, ForgeLevel(1)._decompose);
    Pass(4);
    Look("rest");
    EXPECT_TRUE(Shown("WaitPopup"));
    Pass(4);
    EXPECT_EQ(manager->PopupCount(), 1);
    ExpectServerAgrees();
    // The purse is empty by now, but the answer is that there is nothing to rest for, so that is
    // found out before the gold matters.
    Press(CONTROLS + "RestButton");
    EXPECT_EQ(TextAt("AlertPopup(Clone)/Background/Label"), Localized("REST_NOTHING_DESC"));
}

TEST_F(TownShop, AnUpgradeNeedsGoldLevelAndMaterials) {
    const ShopLevelDescriptor& step = ForgeLevel(1);
    // From here on one condition at a time is left open while the others are met, so each refusal
    // has a single cause.
    Own(step._levelUpGold + 1);
    ReachLevel(step._limitLevel);
    EXPECT_FALSE(UpgradeIsOffered()) << "without materials";
    Look("upgrade_short");
    GatherForUpgrade();
    player.SetLevel(step._limitLevel - 1);
    EXPECT_FALSE(UpgradeIsOffered()) << "a level too low";
    player.SetLevel(step._limitLevel);
    // The rule is more than the price, not at least the price. Exactly _levelUpGold keeps the
    // button off, one more turns it on, and that one is the gold left after the purchase.
    Own(step._levelUpGold);
    EXPECT_FALSE(UpgradeIsOffered()) << "it asks for more gold than it takes";
    Own(step._levelUpGold + 1);
    ASSERT_TRUE(UpgradeIsOffered());
    EXPECT_EQ(TextAt(UPGRADE + "LevelLabel"), "Forge 1 becomes forge 2");
    Look("upgrade");

    Press(UPGRADE + "UpgradeButton");
    EXPECT_EQ(player.Gold(), 1);
    Pass(2.5f);
    Look("upgrade_effect");
    // By 4.5 seconds in all the sheet has closed itself, and the shop behind it shows the new
    // level without another visit.
    Pass(2);
    EXPECT_EQ(Note(), Localized("SHOP_UPGRADE_COMPLETE"));
    EXPECT_TRUE(TextAt(CHAT + "ShopLevelLabel").ends_with(" Lv.2"));
    EXPECT_EQ(manager->PopupCount(), 1);
    ExpectServerAgrees();
}

// The sheet opens with its button right below the finger.
TEST_F(TownShop, ADoubleTapBuysNoUpgradeUnseen) {
    // Everything the upgrade asks for is at hand, so a second tap that reached the button in
    // earnest would raise the level to 2.
    GatherForUpgrade();
    Visit(FORGE);
    // Worked out before the first tap, since both must land on the same point whatever has opened
    // over it by then.
    const vec2 finger = Finger::MiddleOf(At(CHAT + "UpgradeButton"));
    for (int taps = 0; taps < 2; ++taps) {
        Finger::Down(finger);
        Finger::Up();
        Pass(0.2f);
    }
    Settle();
    EXPECT_TRUE(Shown("ShopLevelUpPopup(Clone)"));
    EXPECT_EQ(player.ShopLevelDict()[FORGE], 1);
}

TEST_F(TownShop, AnUpgradeIsOfferedAsSoonAsGoldWasBoughtForIt) {
    GatherForUpgrade();
    // Takes the gold away again but leaves level and materials, and gives the crystals to buy gold
    // with.
    Own(0, 100);
    ASSERT_FALSE(UpgradeIsOffered());
    manager->ShowInAppPopup(InAppPopup::GOLD);
    Settle();
    Press("InAppPopup(Clone)/Background/btn_02");
    Confirm();
    Confirm();
    Press("InAppPopup(Clone)/Background/CloseButton");
    // The sheet has stayed open underneath and nothing here opens it anew, so its button has to
    // follow the purse by itself.
    EXPECT_TRUE(At(UPGRADE + "UpgradeButton").Get<ui::Button>()->Enabled());
}

TEST_F(TownShop, WhatIsPaidForOutlivesTheScreen) {
    GatherForUpgrade();
    ASSERT_TRUE(UpgradeIsOffered());
    // Sent straight to the popup, because Press would settle and let the answer in before the
    // popups are closed.
    At("ShopLevelUpPopup(Clone)").Send("Upgrade");
    manager->CloseAllPopup();  // before the answer
    Settle();
    EXPECT_EQ(player.ShopLevelDict()[FORGE], 2);

    Own(50'000);
    Visit(INN);
    Press(CONTROLS + "RestButton");
    Confirm();
    manager->CloseAllPopup();  // in the middle of the night
    Settle();
    EXPECT_EQ(manager->PopupCount(), 0) << "nobody waits for the morning";
    // Filled to the count of level 2, as the first half of the test has raised the forge.
    EXPECT_EQ(SmithCharges::Instance().ChargedDecomposeCount, ForgeLevel(2)._decompose);
    ExpectServerAgrees();
}

TEST_F(TownShop, TheArenaIsEnteredWhenLevelAndServerAllowIt) {
    Visit(RING);
    Press(CONTROLS + "EnterArenaButton");
    EXPECT_EQ(Note(), Localized("CANNOT_ENTER_LEVEL_LIMIT"));

    ReachLevel(4);
    BossRun::Instance().AddScore(70);
    // Turns one answer into a refusal. The score of 70 must outlast it, since no run has begun;
    // the next try is let in, and only then does the score go back to 0.
    server.Cause({.message = "enter_level", .change = {{"is_success", false}}});
    Press(CONTROLS + "EnterArenaButton");
    EXPECT_EQ(Note(), Localized("CANNOT_ENTER_BOSSRUN"));
    EXPECT_EQ(BossRun::Instance().CurrentScore(), 70);

    Tap(At(CONTROLS + "EnterArenaButton"));
    EXPECT_TRUE(Until([&] { return player.DungeonId() == 3001; }));
    EXPECT_EQ(BossRun::Instance().CurrentScore(), 0);
}

TEST_F(TownShop, ThePubAsksForTheRulesAndAName) {
    Visit(PUB);
    Press(CONTROLS + "EnterPubButton");
    // Cancelling is remembered as no consent, so the next press brings the same rules again.
    Press("RulePopup(Clone)/Background/CancelButton");
    Press(CONTROLS + "EnterPubButton");
    Press("RulePopup(Clone)/Background/ConfirmButton");
    auto& name = *At("AlertPopup(Clone)/Background/InputField").Get<ui::InputField>();
    name.SetText("x");
    Confirm();
    ASSERT_TRUE(Shown("AlertPopup(Clone)")) << "too short";
    name.SetText("Wren");
    Confirm();
    EXPECT_EQ(player.Name(), "Wren");
    // Giving a name doesn't lead in by itself. It takes another press, which then asks for neither
    // rules nor name.
    EXPECT_NE(manager->State().ActiveStateName(), "Stage");

    Tap(At(CONTROLS + "EnterPubButton"));
    EXPECT_TRUE(Until([&] { return player.DungeonId() == 8001; }));
}

TEST_F(TownShop, TheBookOfMonstersTurnsItsPages) {
    auto& pages = Edit(tables.MonsterPages());
    // Copied by value before the vector changes its size, as references into it might not outlive
    // that. The result is 44 copies of the first entry and then the old last one, 45 in all: at 20
    // to a page that makes three pages, the last with 5 icons.
    const MonsterPageDescriptor last = pages.back(), other = pages.front();
    pages.resize(44, other);
    pages.push_back(last);
    const std::string book = "MonsterBookPopup(Clone)/Background/";
    Visit(GUILD);
    Press(CONTROLS + "BossListButton");
    Look("book");
    // Neither end wraps round: backward on the first page stays there, and so does the third of
    // the forward taps, one more than needed.
    Tap(At(book + "Page/BackwardButton"));
    EXPECT_EQ(TextAt(book + "Page/PageLabel"), "1/3");
    for (int i = 0; i < 3; ++i) Tap(At(book + "Page/ForwardButton"));
    EXPECT_EQ(TextAt(book + "Page/PageLabel"), "3/3");

    const auto icons = At(book + "Slots").Get<ui::Grid>()->GetChildList();
    ASSERT_EQ(icons.size(), 5u);
    // The one entry that isn't a copy of the first, so its name proves that an icon on a later
    // page opens its own entry.
    Tap(*icons.back());
    Settle();
    EXPECT_EQ(TextAt("MonsterPagePopup(Clone)/Background/bossportraitbg/Label"), Localized(last._name));
    Look("book_page");
}

// The adventure level

const std::string SHEET = "AdvLevelPopup(Clone)/Background/";

class AdventureLevel : public Shopping {
protected:
    void Open(int rp) {
        ReachLevel(30);
        // Earned as a difference, so that rp is the sum afterwards, whatever the player had.
        Earn({.rp = rp - player.Rp()});
        OpenPopup<AdvLevelPopup>("AdvLevelPopup");
        Settle();
    }
    // The handlers are told, so labels and button follow as they would under a finger.
    void Slide(float value) { At(SHEET + "Rp/Slider").Get<ui::Slider>()->Set(value, ui::Tell::Handlers); }
};

TEST_F(AdventureLevel, RisesByResearchPoints) {
    Open(2001);
    EXPECT_FALSE(At(SHEET + "Rp/Button").Get<ui::Button>()->Enabled());
    Press(SHEET + "LevelUpButton");
    EXPECT_EQ(Note(), Localized("NOT_ENOUGH_ADVEXP"));

    // Half of 2001 is cut to 1000 points, and at 134 XP each they give 134,000. The exchange
    // leaves 1001.
    Slide(0.5f);
    EXPECT_EQ(TextAt(SHEET + "Rp/Slider/RpLabel"), "1,000");
    EXPECT_EQ(TextAt(SHEET + "Rp/Slider/ExpLabel"), "+134,000 XP");
    Pass(3);
    Look("adventure");
    Press(SHEET + "Rp/Button");
    Confirm();
    EXPECT_EQ(player.Rp(), 1001);
    EXPECT_EQ(TextAt(SHEET + "Rp/Slider/RpLabel"), "0");

    // Read before the press, as the cost is that of the level being left.
    const int needed = player.NextAdvExp();
    Press(SHEET + "LevelUpButton");
    EXPECT_EQ(TextAt(SHEET + "LevelLabel"), "2");
    EXPECT_EQ(player.AdvExp(), 134'000 - needed);
    ExpectServerAgrees();
}

TEST_F(AdventureLevel, HasItsLimits) {
    Open(0);
    // The experience may reach 2,000,000,000 but not pass it. One point is worth 134, so
    // 1,999,999,866 just has room for it and 1,999,999,867 hasn't. The third case comes to
    // 2,267,999,999 and the last product to 2,680,000,000, both above the 2,147,483,647 of a
    // signed 32-bit number.
    const struct {
        int rp, exp;
        bool allowed;
    } cases[] = {
        {1, 2'000'000'000 - 134, true},
        {1, 2'000'000'000 - 133, false},
        {2'000'000, 1'999'999'999, false},  // the sum is beyond 32 bits,
        {20'000'000, 0, false},             // and here the product
    };
    for (const auto& c : cases) {
        player.SetRp(c.rp);
        player.SetAdvExp(c.exp);
        // The slider stands at 1 after the case before. Going to 0 first makes the way to 1 a real
        // change, reckoned with the new sums.
        Slide(0);
        Slide(1);
        Press(SHEET + "Rp/Button");
        ASSERT_EQ(Shown("AlertPopup(Clone)"), c.allowed) << c.rp << " " << c.exp;
        if (c.allowed) Press("AlertPopup(Clone)/Background/CancelButton");
    }

    player.SetAdvExp(1'000'000);  // of which the server knows nothing
    Press(SHEET + "LevelUpButton");
    EXPECT_EQ(Note(), Localized("ADV_LEVELUP_FAILED"));
    manager->PopModal();
    Pass(3);
    player.SetAdvLevel(700);
    Open(5);
    // There is no next level at the top, so its label is empty and the two texts together read
    // 700.
    EXPECT_EQ(TextAt(SHEET + "LevelLabel") + TextAt(SHEET + "NextLevelLabel"), "700");
    Slide(1);
    for (const char* button : {"LevelUpButton", "Rp/Button"}) {
        Press(SHEET + button);
        EXPECT_EQ(Note(), Localized("MAX_ADVLEVEL")) << button;
        // Time for the note to go, or the second button could pass on the message of the first.
        Pass(3);
    }
    EXPECT_FALSE(Shown("AlertPopup(Clone)"));
}

}  // namespace screens_shop_test
