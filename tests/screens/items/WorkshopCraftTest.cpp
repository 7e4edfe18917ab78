/*
 * Tests the crafting screens of the workshops: the list of recipes, the page of one recipe, the
 * making itself and its result. Visit() opens the list for a named shopkeeper, whose name decides
 * which recipes appear and under which tabs. Touching a card opens the recipe's page, and
 * CraftButton there sends the request. What the player then owns and has paid is checked against
 * expected amounts and, in several tests, against the server.
 */
#include <set>

#include "data/economy/CashShopTabDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/ShopDescriptor.h"
#include "engine/ui/Button.h"
#include "screens/items/Workshop.h"
#include "screens/items/workshop/ItemCraftListPopup.h"

namespace workshop_craft_test {

using engine::Localized;

class Crafting : public Workshop {
protected:
    static constexpr int NAILS = 41001, IRON = 41002, PEAT = 43001;
    static constexpr const char* PAGE = "ItemCraftPopup(Clone)";

    // Closes whatever is open first, so that a test can go from one workshop to the next.
    void Visit(const char* npc, const std::vector<const CraftDescriptor*>& recipes) {
        manager->CloseAllPopup();
        shop._npc = npc;
        shop._name = "shop_name_1001011";
        Open<ItemCraftListPopup>("ItemCraftListPopup", recipes, shop);
    }
    // Gives pointers into the tables, not copies, so a test that wants to alter a recipe has to
    // copy it first.
    static std::vector<const CraftDescriptor*> Recipes(std::vector<int> ids) {
        std::vector<const CraftDescriptor*> recipes;
        for (const int id : ids) recipes.push_back(TableManager::Instance().FindCraftData(id));
        return recipes;
    }
    std::vector<engine::Object*> Cards() { return At("ScrollView/Grid").Get<ui::Grid>()->GetChildList(); }
    // Taps the main tab before the sub tab and collects the ids of the products shown. A multiset
    // keeps duplicates, so a recipe listed twice would be noticed.
    std::multiset<int> Listed(int tab, int subTab) {
        Tap(At("MainTab" + std::to_string(tab)));
        Tap(At("SubTab" + std::to_string(subTab)));
        std::multiset<int> ids;
        for (engine::Object* card : Cards()) ids.insert(card->Get<ItemSlotUI>()->Desc()->_id);
        return ids;
    }
    bool IsReady(int card) {
        return Cards()[card]->Part<ui::Label>("StateLabel").Text().find(Localized("READY")) != std::string::npos;
    }
    // The inner brackets make a std::string first; without them two plain character pointers would
    // be added, which does not compile.
    engine::Object& OnPage(const std::string& path) { return manager->UIRoot()->Part(PAGE + ("/Background/" + path)); }
    std::string Count() { return OnPage("CountLabel").Get<ui::Label>()->Text(); }

    ShopDescriptor shop;
};

TEST_F(Crafting, SortsRecipesAsEachWorkshopDoes) {
    using Ids = std::multiset<int>;
    const ItemSlot& scroll = Give(Type::RECIPE, 231113);
    // Using the scroll teaches recipe 1113. It is not in the list handed to the screen, but the
    // smith has to add it, and the enchanter has to drop the scroll 231113 that is no longer
    // needed.
    player.Current()->UseItem(scroll.Item(), [] {});
    Settle();
    const auto recipes = Recipes({1112, 1122, 1132, 1142, 1152, 1512, 1522, 1532, 1312, 2012, 2511, IRON, 22001,
                                  2000001, 231113, 231133, 231313});

    Visit("smith", recipes);
    Look("craft_list");
    EXPECT_EQ(Listed(1, 1), (Ids{1112, 1113, 1122, 1132, 1142, 1152, 1512, 1522, 1532})) << "with the one learned";
    EXPECT_EQ(Listed(1, 4), Ids{});
    EXPECT_EQ(Listed(2, 2), Ids{2012});
    Visit("enchanter", recipes);
    EXPECT_EQ(Listed(1, 1), Ids{231133}) << "without the one learned";
    EXPECT_EQ(Listed(1, 3), Ids{231313});
    Touch(*Cards()[0]);
    Look("craft_scroll");
    Visit("miner", recipes);
    EXPECT_EQ(Listed(1, 1), Ids{IRON});
    EXPECT_EQ(Listed(1, 5), Ids{22001});
    EXPECT_EQ(Listed(2, 4), Ids{2000001});
    Look("craft_miner");
    // Holding a card opens the item sheet with example numbers, while a touch opens the crafting
    // page.
    Hold(Cards()[0]->Path());
    Pass(0.2f);
    Look("craft_gem_example");
    EXPECT_EQ(ReadLabel(manager->ItemPopup()->Part("Background/ScrollView/Grid").Child(0)->Part("Label")),
              Localized("ITEM_EXAMPLE"));
    manager->PopModal();
    Pass(0.3f);
    Touch(*Cards()[0]);
    Look("craft_gem");
    // A shopkeeper that the screen does not know gets an empty list.
    Visit("nobody", recipes);
    EXPECT_EQ(Listed(1, 1), Ids{});
}

TEST_F(Crafting, ListsEveryRecipeThatAShopOfTheGameOffers) {
    const std::pair<int, const char*> shops[] = {
        {1001011, "smith"}, {1001012, "enchanter"}, {1001013, "miner"}, {1001016, "warden"}};
    for (const auto& [id, npc] : shops) {
        // A set, because several levels of a shop may offer the same recipe.
        std::set<const CraftDescriptor*> offered;
        for (const auto& [number, level] : *TableManager::Instance().ShopLevelData().Find(id))
            offered.insert(level._recipeList.begin(), level._recipeList.end());
        Visit(npc, {offered.begin(), offered.end()});
        std::size_t listed = 0;
        // Walks two main tabs with five sub tabs each: i = 7 gives main tab 2 and sub tab 3. The
        // sum equals the number offered only if no recipe is left out without another being listed
        // twice.
        for (int i = 0; i < 10; ++i) listed += Listed(i / 5 + 1, i % 5 + 1).size();
        EXPECT_EQ(listed, offered.size()) << npc;
    }
}

TEST_F(Crafting, PromisesWhatCanBeRolled) {
    constexpr int COAT = 2012;
    std::set<int> rolled;  // from "Defense+3;"
    for (int i = 0; i < 200; ++i) {
        const std::string roll = TableManager::Instance().FindEquippableItem(COAT)->GetRandomInfluenceStr();
        // The text from the plus sign on is "+3;", which std::stoi reads as 3 and stops at the
        // semicolon.
        rolled.insert(std::stoi(roll.substr(roll.find('+'))));
    }
    // With a single value there would be no range to compare.
    ASSERT_GT(rolled.size(), 1u);
    Visit("smith", Recipes({COAT}));
    EXPECT_EQ(Listed(2, 2).size(), 1u);
    Touch(*Cards()[0]);
    // The page must promise the smallest and the largest value seen, written as "min~max". The
    // many rolls above are there so that both ends turn up.
    EXPECT_EQ(ReadLabel(OnPage("ScrollView/Grid").Child(1)->Part("Label")),
              Localized("Defense") + " " + std::to_string(*rolled.begin()) + "~" + std::to_string(*rolled.rbegin()));
}

TEST_F(Crafting, MakesAsManyAsChosenAndShowsTheWork) {
    Give(Type::MATERIAL, NAILS, 14);
    Give(Type::MATERIAL, PEAT, 6);
    const int gold = player.Gold();
    Visit("miner", Recipes({IRON}));
    EXPECT_TRUE(IsReady(0));
    Touch(*Cards()[0]);
    // The count starts at 1 and goes round: one step back gives 3, the most these materials allow,
    // and one forward from there gives 1 again.
    Answer(PAGE, "CountLabel/BackwardButton");
    EXPECT_EQ(Count(), "3");
    Answer(PAGE, "CountLabel/ForwardButton");
    EXPECT_EQ(Count(), "1");
    Answer(PAGE, "CountLabel/BackwardButton");
    Look("craft_count");
    // A plain tap and AwaitAnswer(), so that the effect is still at its start when the times below
    // begin to count.
    Tap(OnPage("CraftButton"));
    AwaitAnswer();
    Pass(0.9f);
    Look("craft_work");
    // The waits add up to 5.1 seconds here and to 6.4 when the result is up. In between the screen
    // must not take taps, or a second order could be given during the first.
    Pass(4.2f);
    Look("craft_glitter");
    EXPECT_FALSE(manager->IsTopModal(screen, false)) << "nothing can be tapped";
    Pass(1.3f);
    Look("craft_done");
    Answer("ItemCraftResultPopup(Clone)", "ConfirmButton");
    // The recipe's page has gone along with the result, which leaves the list. Its card is no
    // longer ready, as the materials are spent.
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_FALSE(IsReady(0));
    EXPECT_EQ(Owned(Type::MATERIAL, IRON), 3);
    // Three pieces at 10 gold each.
    EXPECT_EQ(player.Gold(), gold - 30);
    ExpectServerAgrees();
}

TEST_F(Crafting, HasAUseForEveryIngredientThatCostsCrystals) {
    const TableManager& tables = TableManager::Instance();
    std::set<int> needed;
    for (const auto& [shop, levels] : tables.ShopLevelData())
        for (const auto& [number, level] : levels)
            for (const CraftDescriptor* recipe : level._recipeList)
                for (const CraftMaterialDescriptor& need : recipe->_needItems) needed.insert(need._itemId);
    for (const auto& [type, tab] : tables.CashShopTabs())
        for (const CashShopSlotDescriptor& offer : tab._slotDescriptors)
            for (const CashShopItemDescriptor& good : offer._itemDescriptors)
                EXPECT_TRUE(!tables.FindConsumableItem(good.ItemId) || needed.contains(good.ItemId)) << good.ItemId;
}

TEST_F(Crafting, TakesWhetstonesAndBadges) {
    Earn({.gold = 10000});
    for (const auto& [npc, id, mainTab, subTab] : {std::tuple{"smith", 1142, 1, 1}, {"warden", 2243, 2, 4}}) {
        const auto recipes = Recipes({id});
        // Gives exactly what one piece needs, so the counts of 0 after the crafting show that the
        // ingredients were taken.
        for (const CraftMaterialDescriptor& need : recipes[0]->_needItems)
            Give(need._itemType, need._itemId, need._itemCount);
        Visit(npc, recipes);
        ASSERT_EQ(Listed(mainTab, subTab).size(), 1u) << npc;
        Touch(*Cards()[0]);
        Look(std::string("craft_") + npc);
        Tap(OnPage("CraftButton"));
        AwaitAnswer();
        EXPECT_EQ(Owned(Type::EQUIPPABLE, id), 1);
        EXPECT_EQ(Owned(Type::EQRATIO, 45001) + Owned(Type::CLASS, 40001), 0);
        ExpectServerAgrees();
        // As long as the whole effect takes in the test of the work above, after which the result
        // is up.
        Pass(6.4f);
        Look(std::string("craft_made_") + npc);
        const engine::Object& result = manager->UIRoot()->Part("ItemCraftResultPopup(Clone)/Background");
        const std::string name = Localized(TableManager::Instance().FindItem(Type::EQUIPPABLE, id)->GetLocalNameKey());
        EXPECT_NE(ReadLabel(result.Part("ItemInfoBar/TitleLabel")).find(name), std::string::npos);
        EXPECT_GT(result.Part("ScrollView/Grid").ChildCount(), 2) << "its numbers";
    }
}

TEST_F(Crafting, IsPaidInResearchPointsEvenIfTheScreensGoBeforeTheAnswer) {
    const auto recipes = Recipes({231113});
    for (const CraftMaterialDescriptor& need : recipes[0]->_needItems)
        Give(need._itemType, need._itemId, need._itemCount);
    const int rp = player.Rp();
    Visit("enchanter", recipes);
    Touch(*Cards()[0]);
    // Sends the click straight to the page and closes everything before time passes, so the answer
    // arrives with no screen left. The payment and the product must not depend on one.
    manager->UIRoot()->Part(PAGE).Send("OnClickCraftButton");
    manager->CloseAllPopup();
    Settle();
    EXPECT_EQ(player.Rp(), rp - 30);
    EXPECT_EQ(Owned(Type::RECIPE, 231113), 1);
    ExpectServerAgrees();
}

TEST_F(Crafting, NeedsMaterialsMoneyAndRoomForAllThatComesOut) {
    const auto canCraft = [&] { return OnPage("CraftButton").Get<ui::Button>()->Enabled(); };
    Visit("smith", Recipes({1112}));
    Touch(*Cards()[0]);
    Look("craft_page");
    EXPECT_FALSE(canCraft());

    // A copy, so that the shared tables keep their own count.
    CraftDescriptor forty = *Recipes({IRON})[0];
    forty._itemCount = 40;
    Give(Type::MATERIAL, NAILS, 40);
    Give(Type::MATERIAL, PEAT, 40);
    Give(Type::MATERIAL, IRON, 90);
    // Enough for one piece at 10 gold but not for two, which is what the disabled button shows.
    player.SetGold(15);
    Visit("miner", {&forty});
    Touch(*Cards()[0]);
    Answer(PAGE, "CountLabel/BackwardButton");
    // The materials would do for more, but 2 * 40 = 80 fits into a stack of 99 and 3 * 40 = 120
    // does not.
    EXPECT_EQ(Count(), "2") << "a stack holds 99";
    EXPECT_FALSE(canCraft());
    Answer(PAGE, "CountLabel/BackwardButton");
    // The stack of 90 iron has room for 9 of the 40 that come out, so with the rest of the bag
    // filled the order has to be refused.
    FillUp(player.NormalBag());
    Answer(PAGE, "CraftButton");
    ExpectNote("INVENTORY_IS_FULL");
    // The list was given the address of `forty`, a local, so the screens have to go before it
    // does.
    manager->CloseAllPopup();
}

}  // namespace workshop_craft_test
