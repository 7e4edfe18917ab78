/*
 * Walks one hero through the town by taps alone, from the world map through eight houses and the
 * crystal shop and back to the map. Small helpers tap, wait and take pictures; the keepers'
 * helpers (buy, craft, decompose, upgrade) are built on them, and each house strings these
 * together. Purse, bag and shop levels are shared by the whole day, so an item got in one house
 * can be needed in a later one. After each house the hero must be back in the streets with no
 * popup open, and at the end the server must agree with the client.
 */
#include <gmock/gmock.h>

#include "account/SmithCharges.h"
#include "account/items/EquippableItem.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Controls.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/net/GameServer.h"
#include "support/OnEveryDevice.h"

namespace town_test {

// The ids run on from 1001011 without a gap, so the last digit numbers the houses from 1 (FORGE)
// to 8 (RING). Enter names its pictures by that digit, which makes the order of the names matter.
enum ShopId { FORGE = 1001011, STUDY, MINE, INN, MARKET, GUILD, PUB, RING };
constexpr int TOWN = 1001, ARENA_FLOOR = 3001, PUB_ROOM = 8001;
constexpr int KNIFE = 1111, GOOD_KNIFE = 1112, SOCKETED_KNIFE = 1113, HAT = 1911, GUILD_SWORD = 1122, SCROLL = 231113;
constexpr int NAILS = 41001, IRON = 41002, EELSKIN = 42001, DUST = 50001, BOOK = 21003, GARNET = 1000001;

const std::string HUD = "TownUI(Clone)/ControlPanel/", SHOP = "ShopPopup(Clone)/";

// A seasoned hero with a full purse spends a day in the town, with nothing but a finger.
class ADayInTown : public OnEveryDevice {
protected:
    // The screen on top

    void Touch(engine::Object& object) {
        Tap(object);
        Settle();
    }
    // The path is looked up on whatever screen is on top at the moment, so the same call reaches a
    // different popup once another one has opened or closed.
    void Press(const std::string& path) { Touch(Screen().Part("Background/" + path)); }
    void Confirm() { Press("ConfirmButton"); }
    void Close() { Press("CloseButton"); }
    // Takes the first visible cell with this item. Cells that are inactive or empty are passed
    // over, and an item that isn't there throws with the name of the screen, so the test stops at
    // the cause and not at some later tap.
    void Choose(int itemId, const std::string& among = "Slots") {
        for (ItemSlotUI* cell : Screen().Part("Background/" + among).GetAllInChildren<ItemSlotUI>())
            if (cell->Host().ActiveInScene() && cell->Desc() && cell->Desc()->_id == itemId) return Touch(cell->Host());
        throw std::runtime_error(Screen().Name() + " doesn't show item " + std::to_string(itemId));
    }
    // The picture is taken 0.6 seconds into the show, while it still runs. Only after that does it
    // wait for WaitPopup to go, so that the next tap doesn't land on it.
    void Watch(const std::string& show) {
        Pass(0.6f);
        Picture(show);
        EXPECT_TRUE(Until([this] { return !Shows("WaitPopup"); })) << show << " never ends";
        Settle();
    }

    int Owned(Type type, int id) const {
        int count = 0;
        // The number comes back through count; the answer of the call itself isn't used.
        player.HasItemLikeServer(id, type, 0, count, false);
        return count;
    }

    // The streets

    void Enter(ShopId shop) {
        Touch(Spot(shop));
        Arrive();
        while (manager->IsPlayingEventScene()) SkipScene();
        // News may lie over the shop, one banner on another. Five rounds at most keep a banner
        // that won't close from holding the test forever; the check of the screen's name then
        // fails instead.
        for (int banners = 0; banners < 5 && Shows("QuestPopup"); ++banners) {
            See("quest");
            // A bare touch near the edge of the screen sends the banner away, without any button.
            Finger::Down({20, 400});
            Finger::Up();
            Arrive();
        }
        ASSERT_EQ(Screen().Name(), "ShopPopup(Clone)");
        See("shop" + std::to_string(shop % 10));
    }
    void AskFor(const std::string& service) {
        Touch(Ui(SHOP + "Controls/" + service + "Button"));
        See(service);
    }
    void Leave() {
        Touch(Ui(SHOP + "Controls/ExitButton"));
        ExpectStreets();
    }
    void ExpectStreets() {
        EXPECT_EQ(Place(), "Town");
        EXPECT_EQ(manager->PopupCount(), 0);
        EXPECT_TRUE(Shows(HUD + "MainHud") && Shows("ResourceOverlay"));
    }
    void AwaitChat() {
        EXPECT_TRUE(Until([this] { return manager->GameServerObj()->Get<GameServer>()->IsConnected(); }));
    }
    void ArriveOnFloor(int dungeon) {
        // The player's dungeon id tells that the floor has been entered; the waits for the scene
        // come after it.
        ASSERT_TRUE(Until([&] { return player.DungeonId() == dungeon; }));
        Arrive();
        Arrive();
        Picture("floor");
    }
    void LeaveFloor() {
        engine::Object& hud = Ui("StageUI(Clone)");
        engine::Object& menu = *hud.FindBelow("MenuButton");
        Touch(menu);
        // The exit button lies beside the menu button, under the same parent, and is looked up
        // after the menu has been touched.
        Touch(menu.Parent()->Part("Buttons/ExitButton"));
        See("way_out");
        Confirm();
    }
    void ReturnToTown() {
        ASSERT_TRUE(Until([this] { return Place() == "Town"; }));
        Arrive();
        See("back");
        ExpectStreets();
    }

    // What several keepers do

    void Buy(Type type, int id) {
        // Gold and crystals are added up, so one check serves goods of either currency: whichever
        // is spent, the sum must fall.
        const int had = Owned(type, id), money = player.Gold() + player.Crystal();
        AskFor("Trade");
        EXPECT_EQ(Shows("fighter_pc(Clone)"), manager->IsLandscape()) << "the hero stands beside the bag";
        Choose(id, "ShopInventoryPanel");
        See("buy");
        Press("UseButton");
        // The count popup comes up for some goods only. Its number is left as it opens, and the
        // check below expects that to be exactly one.
        if (Shows("ItemCountPopup")) {
            See("buy_count");
            Confirm();
        }
        if (Shows("AlertPopup(Clone)")) Confirm();  // for crystals
        EXPECT_EQ(Owned(type, id), had + 1) << id;
        EXPECT_LT(player.Gold() + player.Crystal(), money);
        Close();
    }
    void Craft(Type type, int id) {
        // The ingredients are handed out straight from the recipe, so a changed recipe needs no
        // change here.
        for (const auto& need : TableManager::Instance().FindCraftData(id)->_needItems)
            Give(need._itemType, need._itemId, need._itemCount);
        // Counted after the ingredients are in the bag, so that a gift can't be taken for the
        // crafted piece.
        const int had = Owned(type, id);
        AskFor("Craft");
        Choose(id, "ScrollView/Grid");
        See("recipe");
        Press("CraftButton");
        Watch("crafting");
        See("crafted");
        Confirm();
        EXPECT_EQ(Owned(type, id), had + 1) << id;
        Close();
    }
    // The hero must own the item already, so the houses buy it first. When a count is asked for,
    // the offered number is taken as it is, which is why the check only wants fewer than before
    // and no exact remainder.
    void Decompose(Type type, int id) {
        const int had = Owned(type, id);
        AskFor("Decompose");
        Choose(id);
        if (Shows("ItemCountPopup")) Confirm();
        See("decompose_chosen");
        Press("DecomposeButton");
        if (Shows("AlertPopup(Clone)")) Confirm();
        Watch("decomposing");
        EXPECT_LT(Owned(type, id), had) << id;
        Close();
    }
    void Upgrade(ShopId shop) {
        // The row for level 1 lists what the step to level 2 costs. The shop must therefore still
        // be at level 1, and each shop can be upgraded by this helper only once.
        for (const auto& need : TableManager::Instance().ShopLevelData().Find(shop)->Find(1)->_needItems)
            Give(need._itemType, need._itemId, need._itemCount);
        Touch(Ui(SHOP + "ChatWindow/UpgradeButton"));
        See("upgrade");
        EXPECT_NE(ReadLabel(Screen().Part("Background/Material/Slots").Child(0)->Part("NameLabel")), "");
        Pass(0.4f);  // reads what it costs
        Press("UpgradeButton");
        Watch("building");
        See("built");
        EXPECT_THAT(TextOf(SHOP + "ChatWindow/ShopLevelLabel"), testing::EndsWith("Lv.2"));
    }

    // The houses

    void AtTheForge() {
        Enter(FORGE);
        Buy(Type::EQUIPPABLE, HAT);
        Craft(Type::EQUIPPABLE, GOOD_KNIFE);
        Decompose(Type::EQUIPPABLE, HAT);

        // The slot is kept by reference and read again after the enhancing. KNIFE is chosen first
        // as the piece to improve, then the GOOD_KNIFE crafted above as what goes into it, so the
        // crafting has to come earlier.
        const ItemSlot& knife = Give(Type::EQUIPPABLE, KNIFE);
        AskFor("Enhance");
        Choose(KNIFE);
        See("enhance_sheet");
        Press("UseButton");
        Choose(GOOD_KNIFE);
        See("enhance_chosen");
        Press("EnhanceButton");
        Watch("enhancing");
        See("enhanced");
        Confirm();
        EXPECT_EQ(static_cast<const EquippableItem&>(*knife.Item()).EnhanceLevel(), 1);
        Close();
        See("enhanced_bag");
        Close();

        Upgrade(FORGE);
        Leave();
    }
    void AtTheStudy() {
        Enter(STUDY);
        Buy(Type::SKILL, BOOK);
        Craft(Type::RECIPE, SCROLL);
        Decompose(Type::SKILL, BOOK);
        Leave();
    }
    void AtTheMine() {
        Enter(MINE);
        Buy(Type::MATERIAL, NAILS);
        Decompose(Type::MATERIAL, NAILS);
        Craft(Type::MATERIAL, IRON);

        const ItemSlot& knife = Give(Type::EQUIPPABLE, SOCKETED_KNIFE);
        Give(Type::SPINEL, GARNET);
        AskFor("Spinel");
        Choose(SOCKETED_KNIFE);
        // The first press leads from the knife to the choice of gems, the second one sets the
        // chosen gem.
        Press("UseButton");
        Choose(GARNET);
        See("gem_sheet");
        Press("UseButton");
        See("gem_set");
        EXPECT_EQ(static_cast<const EquippableItem&>(*knife.Item()).SpinelItemIds().size(), 1u);
        Close();
        Close();

        Upgrade(MINE);
        Leave();
    }
    void AtTheInn() {
        Enter(INN);
        Buy(Type::MATERIAL, EELSKIN);

        // The knife comes from the forge, so AtTheForge must have run before. The bag may hold
        // just one of them, or the search after the commit would still find another.
        AskFor("Storage");
        Press("InputButton");
        Choose(KNIFE);
        See("store");
        Press("CommitButton");
        EXPECT_FALSE(player.DefaultBag().FindItem(Type::EQUIPPABLE, KNIFE));
        Choose(KNIFE);
        See("stored");
        Press("OutputButton");
        EXPECT_TRUE(player.DefaultBag().FindItem(Type::EQUIPPABLE, KNIFE));
        Close();

        // Read just before the rest, after the decomposing in the earlier houses, so that the
        // difference is the night's own.
        const int charges = SmithCharges::Instance().ChargedDecomposeCount;
        AskFor("Rest");
        Confirm();
        Pass(2);
        Watch("night");
        EXPECT_GT(SmithCharges::Instance().ChargedDecomposeCount, charges);
        Leave();
    }
    void AtTheMarket() {
        Enter(MARKET);
        Buy(Type::EQUIPPABLE, HAT);
        // Gold is read after the purchase, so the price paid for the hat doesn't hide what its
        // sale brings in. The forge's hat was decomposed there, which leaves this one as the only
        // hat in the bag.
        const int gold = player.Gold();
        AskFor("Trade");
        Choose(HAT);
        See("sell");
        Press("UseButton");
        See("sell_question");
        Confirm();
        EXPECT_FALSE(player.DefaultBag().FindItem(Type::EQUIPPABLE, HAT));
        EXPECT_GT(player.Gold(), gold);
        Close();
        Leave();
    }
    void AtTheGuild() {
        Enter(GUILD);
        Craft(Type::EQUIPPABLE, GUILD_SWORD);
        AskFor("BossList");
        Touch(*Screen().Part("Background/Slots").Child(0));
        See("boss");
        Close();
        Close();
        Leave();
    }
    void AtThePub() {
        Enter(PUB);
        Buy(Type::MATERIAL, DUST);

        AskFor("LevelUp");
        // The slider sets how many points go in, and they must be confirmed before the level-up
        // button is pressed. The points come from the rp earned at the start of the day.
        Touch(Screen().Part("Background/Rp/Slider"));
        Press("Rp/Button");
        See("adventure_question");
        Confirm();
        Press("LevelUpButton");
        See("adventure_level");
        EXPECT_EQ(player.AdvLevel(), 2);
        Press("RankingButton");
        EXPECT_EQ(Screen().Name(), "RankingPopup(Clone)");
        // The hero has no name until he enters the pub further down, so the ranking has to be
        // looked at before that.
        EXPECT_EQ(Screen().Part("Background/Slots").FindBelow("NameLabel")->Get<ui::Label>()->Text(),
                  engine::Localized("RANKING_NAMELESS"));
        See("ranking");
        Close();
        Close();

        Pass(3);  // until the note of the new level has gone
        AskFor("EnterPub");
        Confirm();
        Screen().Part<ui::InputField>("Background/InputField").SetText("Wren");
        See("name");
        Confirm();
        // A tap without settling, since the scene changes here and ArriveOnFloor does the waiting.
        Tap(Ui(SHOP + "Controls/EnterPubButton"));
        ArriveOnFloor(PUB_ROOM);
        LeaveFloor();
        ReturnToTown();
    }
    void AtTheRing() {
        Enter(RING);
        Tap(Ui(SHOP + "Controls/EnterArenaButton"));
        ArriveOnFloor(ARENA_FLOOR);
        LeaveFloor();
        // Unlike the pub, the ring shows a score and a ranking between the floor and the town, and
        // both must be closed before the return is awaited.
        Pass(3);
        See("score");
        Confirm();
        See("ring_ranking");
        Close();
        ReturnToTown();
    }
    void WithCrystals() {
        // Both are read before the first purchase. The bundle is paid without gold, so the later
        // sum may count on the gold pack alone.
        const int dust = Owned(Type::MATERIAL, DUST), gold = player.Gold();
        Touch(Ui(HUD + "ShopButton"));
        See("cash_shop");
        Press("Tab3");
        See("bundles");
        Touch(Screen().Part("Background/SingleItemGrid").Child(0)->Part("bg"));
        See("bundle");
        Press("UseButton");
        See("bundle_question");
        Confirm();
        EXPECT_EQ(Owned(Type::MATERIAL, DUST), dust + 50);
        Close();

        Touch(Ui("ResourceOverlay/Background/Gold"));
        See("gold");
        Press("btn_02");
        See("gold_question");
        Confirm();
        See("gold_bought");
        Confirm();
        Close();
        // The pack gives 2,000 gold and a bonus of 200, so 1,000 gold would become 3,200.
        EXPECT_EQ(player.Gold(), gold + 2200);
        ExpectStreets();
    }
};
ON_EVERY_DEVICE(ADayInTown);

TEST_P(ADayInTown, LeadsThroughEveryShopAndEveryServiceAndBack) {
    // Declared first so that it catches the lines of the whole day; the last check fails on each
    // line that isn't plain information.
    const engine::log::Capture log;
    // One purse pays for the whole day, so it must be deep enough for the later houses and the
    // crystal shop too.
    Earn({.gold = 60'000, .crystal = 300, .rp = 2000, .exp = TableManager::Instance().ExpSets().Get(30)});
    Tap(Spot(TOWN));
    Arrive();
    AwaitChat();
    See("town");

    AtTheForge();
    AtTheStudy();
    AtTheMine();
    AtTheInn();
    AtTheMarket();
    AtTheGuild();
    AtThePub();
    AtTheRing();
    WithCrystals();

    Tap(HUD + "MainHud/ExitButton");
    Arrive();
    EXPECT_EQ(Place(), "World");
    ExpectServerAgrees();
    for (const auto& line : log.Lines()) EXPECT_EQ(line.level, engine::log::Level::Info) << line.text;
}

}  // namespace town_test
