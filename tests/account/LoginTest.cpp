/*
 * Checks what an account holds after login data has been read into the one EgoPlayer: its own
 * fields, the items in their bags, and the marks and skill sets kept in the device's preferences.
 * The fixture loads the sample tables and adds a fighter; the tests then pass JSON to Setup,
 * SetupInventory or SetupAll. Setup has to come before SetupInventory, since the bags get their
 * number of slots from the player's record. Locks and hidden items come back with a newly read
 * inventory once the Update calls have stored them.
 */
#include <nlohmann/json.hpp>

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "account/items/StorageManager.h"
#include "engine/files/Preferences.h"
#include "support/FreshWorld.h"
#include "support/PlayerInfo.h"
#include "support/Tables.h"

namespace login_test {

using engine::Preferences;

constexpr int SMITH = 1001011;

class Logins : public FreshWorld {
protected:
    Logins() {
        SampleGame();
        // The hero must be there before an inventory is read: worn items name their hero by "cd",
        // here 71.
        player.AddCharacter({{"character_id", 71}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
    }
    // The defaults make a complete record, and a test names just what differs. The update replaces
    // whole values at the top level, so a test's own "shop_levels" takes the place of the default
    // object and isn't merged into it.
    static Json PlayerInfo(const Json& changes = Json::object()) {
        Json info = ::PlayerInfo({{"crystal", 5},
                                  {"rp", 6},
                                  {"last_decompose_tick", 17'000'000'000'000'000},
                                  {"chain_slot", 2},
                                  {"gold", 900},
                                  {"inven_slot_count", 30},
                                  {"recipe_ids", {1113, 1133}},
                                  {"shop_levels", {{"1001011", 2}}}});
        info.update(changes);
        return info;
    }
    // Writes each filled slot as index and item id, so that one comparison covers place and
    // identity: item 1 in slot 3 gives "3:1 ".
    static std::string Ids(const ItemBag& bag) {
        std::string ids;
        for (const auto& slot : bag.Slots())
            if (!slot->IsEmpty()) ids += std::to_string(slot->Index()) + ":" + std::to_string(slot->Item()->Id()) + " ";
        return ids;
    }
    EgoPlayer& player = EgoPlayer::Instance();
};

TEST_F(Logins, TheAccountIsWhatTheServerSays) {
    const int exp = TableManager::Instance().ExpSets().Get(4);
    // Stray entries in these lists are dropped one by one and don't spoil the login. The portal
    // "x" goes and 1 and 2 stay; of the shop levels, the key "smith" and the value "x" aren't
    // numbers, which leaves 1001011 alone.
    ASSERT_TRUE(player.Setup(PlayerInfo({{"exp", exp},
                                         {"lb_gold", 40},
                                         {"bossrun_saved_buff_ids", {8, 9}},
                                         {"portal_ids", {1, "x", 2}},
                                         {"shop_levels", {{"smith", 3}, {"1001011", 2}, {"1001012", "x"}}}})));
    EXPECT_EQ(player.Name(), "Al");
    EXPECT_EQ(player.Level(), 4);  // that of the experience
    EXPECT_EQ(player.AdvLevel(), 0);
    EXPECT_EQ(player.Gold(), 900);
    EXPECT_EQ(player.LbGold(), 40);
    EXPECT_EQ(BossRun::Instance().SavedRun().buffIds, (std::vector{8, 9}));
    EXPECT_EQ(player.Recipes(), (std::vector{1113, 1133}));
    EXPECT_EQ(player.Portals(), (std::vector{1, 2}));
    EXPECT_EQ(player.ShopLevelDict().size(), 1);
    EXPECT_EQ(player.ShopLevelDict().Get(SMITH), 2);
    // The single slot count of the record holds for each of the bags.
    for (const auto& bag : player.ItemBags()) EXPECT_EQ(bag->MaxSlotNumber(), 30);
}

TEST_F(Logins, ABrokenAccountHasNoBags) {
    const Json wrong[] = {{{"player_id", nullptr}},   {{"name", 7}},
                          {{"gold", "much"}},         {{"last_decompose_tick", 0.5}},
                          {{"inven_slot_count", -1}}, {{"inven_slot_count", 2'000'000'000}}};
    // Every record here breaks one field: a null, a wrong type, a fraction where whole ticks
    // belong, or a slot count that is negative or far too large. The printed change tells which
    // one got through.
    for (const Json& change : wrong) EXPECT_FALSE(player.Setup(PlayerInfo(change))) << change;
    EXPECT_FALSE(player.Setup(Json::object()));

    // After a refused login these calls must still end quietly: nothing is found, nothing fits and
    // nothing is owned.
    player.SetupInventory({{{"ud", 1}, {"t", "EQ"}, {"id", 1112}, {"lo", "EB"}, {"si", 0}}});
    EXPECT_EQ(player.FindItem(1), nullptr);
    EXPECT_FALSE(player.CanAddItem(ItemDescriptor::ItemType::EQUIPPABLE, 1112, 1));
    EXPECT_FALSE(player.HasEquipItem(1112));

    // Recipes are stricter than portals: one string among the numbers refuses the whole record.
    // The good shop level sent along with it must not be taken over.
    EXPECT_FALSE(player.Setup(PlayerInfo({{"recipe_ids", {1113, "1133"}}, {"shop_levels", {{"1001011", 2}}}})));
    EXPECT_TRUE(player.ShopLevelDict().empty());
}

TEST_F(Logins, EveryItemComesToItsPlace) {
    player.Setup(PlayerInfo());
    const Json records = Json::parse(R"([
        {"ud": 1, "t": "EQ", "id": 1112, "lo": "EB", "si": 3},
        {"ud": 2, "t": "EQ", "id": 1112, "lo": "NB", "si": 4},
        {"ud": 3, "t": "EQ", "id": 1112, "lo": "??", "si": 5},
        {"ud": 4, "t": "EQ", "id": 1112, "lo": "ES", "si": 4, "cd": 71, "sp": [90, "x", 91]},
        {"ud": 5, "t": "EQ", "id": 1112, "lo": "ES", "si": 4, "cd": 99},
        {"ud": 6, "t": "AV", "id": 50101, "lo": "AS", "si": 1, "cd": 71},
        {"ud": 7, "t": "AV", "id": 50101, "lo": "AB", "si": 0},
        {"ud": 8, "t": "US", "id": 20001, "lo": "EB", "si": 0, "c": 6},
        {"ud": 9, "t": "MA", "id": 41001, "lo": "ES", "si": 1, "cd": 71},
        {"ud": 10, "t": "MA", "id": 41001, "lo": "NB", "si": 30},
        {"ud": 11, "t": "MA", "id": 5, "lo": "NB", "si": 2},
        {"ud": 12, "t": "US", "id": 20001, "lo": "UB", "c": 6}])");
    const engine::log::Capture log;
    player.SetupInventory(records);
    Character& hero = *player.FindCharacter(71);
    EXPECT_EQ(Ids(player.DefaultBag()), "3:1 5:3 ");
    // A material can't be worn, so item 9 lands in the normal bag although it says "ES". Item 10
    // is left out: with 30 slots the last index is 29.
    EXPECT_EQ(Ids(player.NormalBag()), "1:9 4:2 ");
    // The type outweighs the place for item 8, which says "EB". Item 12 names no slot and is left
    // out.
    EXPECT_EQ(Ids(player.UseBag()), "0:8 ");
    EXPECT_EQ(Ids(player.AvatarBag()), "0:7 ");
    // Item 5 wants the same slot but belongs to hero 99, who doesn't exist, so it can't push item
    // 4 out.
    EXPECT_EQ(Ids(hero.EquipBag()), "4:4 ");
    EXPECT_EQ(Ids(hero.AvatarEquipBag()), "1:6 ");
    EXPECT_EQ(player.FindSlot(8)->Count(), 6);
    // A record without "c" counts as one piece.
    EXPECT_EQ(player.FindSlot(9)->Count(), 1);
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "Item does NOT FOUND!! type=MATERIAL, id=5, uid=11"));

    // Reading an inventory again replaces the former one, so the default bag ends up empty. Both
    // records claim slot 1; the later one, item 2, keeps it and the clash is logged.
    player.SetupInventory({{{"ud", 1}, {"t", "AV"}, {"id", 50101}, {"lo", "AS"}, {"si", 1}, {"cd", 71}},
                           {{"ud", 2}, {"t", "AV"}, {"id", 50101}, {"lo", "AS"}, {"si", 1}, {"cd", 71}}});
    EXPECT_EQ(Ids(player.DefaultBag()) + Ids(hero.AvatarEquipBag()), "1:2 ");
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "Item slot is DUPLICATED!! bag=AVATAR_EQUIPMENT, slot=1"));
}

TEST_F(Logins, ThePlayersMarksAreStillThere) {
    player.Setup(PlayerInfo());
    const Json records = Json::parse(R"([{"ud": 5000000001, "t": "EQ", "id": 1112, "lo": "EB", "si": 0},
                                         {"ud": 5000000002, "t": "EQ", "id": 1112, "lo": "ES", "si": 4, "cd": 71}])");
    // Reads the inventory anew each time, so the text shows what was stored and not what the old
    // item objects remember. Each item gives two signs, L for locked and H for hidden.
    const auto marks = [&] {
        player.SetupInventory(records);
        std::string text;
        for (const std::int64_t id : {5000000001, 5000000002})
            text += std::string(player.FindItem(id)->IsLocked() ? "L" : "-") +
                    (player.FindItem(id)->IsVisible() ? "- " : "H ");
        return text;
    };
    EXPECT_EQ(marks(), "-- -- ");
    player.FindItem(5000000001)->Lock(true);
    player.FindItem(5000000002)->SetVisible(false);
    // Without these two calls the next marks() would build the items afresh from records that know
    // nothing of the changes.
    player.UpdateLockState();
    player.UpdateVisibleState();
    EXPECT_EQ(marks(), "L- -H ");

    // Another account on this device has items of the same ids.
    const int first = player.PlayerId();
    player.SetPlayerId(first + 1);
    EXPECT_EQ(marks(), "-- -- ");
    player.FindItem(5000000002)->Lock(true);
    player.UpdateLockState();
    EXPECT_EQ(marks(), "-- L- ");
    player.SetPlayerId(first);
    EXPECT_EQ(marks(), "L- -H ");

    // One unreadable entry voids the whole list, so even the well-formed first id comes back
    // unlocked. Hidden items are stored apart from it and stay hidden.
    Preferences::Current().SetString(player.OwnKey("ItemLockInfo"), "5000000001;oops");
    EXPECT_EQ(marks(), "-- -H ");
}

// An earlier version has left marks by the account's number. Other servers have accounts of that number, too.
TEST_F(Logins, AccountsAreToldApartByTheirServers) {
    Preferences::Current().SetString("ItemLockInfo_7", "5000000001");
    Preferences::Current().SetInt("FirstPlayerId", 6);
    Preferences::Current().SetInt("fighter", 4);
    constexpr std::int64_t HOME = 5'000'000'007, AWAY = 6'000'000'007;
    const Json hero = {{"character_id", 71}, {"class_type", "FIGHTER"}, {"skills", Json::array()}},
               sword = {{"ud", 5000000001}, {"t", "EQ"}, {"id", 1112}, {"lo", "EB"}, {"si", 0}},
               account = {{"player_info", PlayerInfo()}, {"characters_info", {hero}}, {"inventory_info", {sword}}};
    // HOME has been here before and takes over the old lock and skill set 4. AWAY is newly created
    // and gets neither, nor does it at its second login, when it no longer counts as new. The last
    // row shows that HOME has kept its own.
    const struct {
        std::int64_t longId;
        bool created, locked;
        int skillSet;
    } logins[] = {{HOME, false, true, 4}, {AWAY, true, false, 0}, {AWAY, false, false, 0}, {HOME, false, true, 4}};
    for (const auto& login : logins) {
        player.SetPlayerLongId(login.longId);
        player.SetCreated(login.created);
        ASSERT_TRUE(player.SetupAll(account));
        EXPECT_EQ(player.FindItem(5000000001)->IsLocked(), login.locked) << login.longId;
        EXPECT_EQ(player.Heroes().back()->SkillSetIndex(), login.skillSet) << login.longId;
        // Stores the locks for this login's account. If the two accounts shared a key, AWAY's
        // empty list would wipe out HOME's lock before the last row.
        player.UpdateLockState();
    }
}

// Otherwise the player would never get in again.
TEST_F(Logins, DamagedEventSwitchesAreOff) {
    // Text that can't be parsed and JSON of the wrong kind, such as an array or a bare number, end
    // alike: an empty list of switches is stored in their place.
    for (const char* stored : {"", "{\"event_sw", "[]", "7"}) {
        Preferences::Current().SetString("EVENT_SWITCH", stored);
        player.SetupQuestEvent();
        EXPECT_EQ(Preferences::Current().GetString("EVENT_SWITCH"), R"({"event_switch":[]})") << stored;
    }
}

}  // namespace login_test
