// Ways in which the device and the real server once came apart, and which dice seldom find.
#include "account/CrystalManager.h"
#include "account/items/InventoryManager.h"
#include "account/items/StorageManager.h"
#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "support/SignedIn.h"

namespace agreement_test {

class Agreement : public SignedIn {
protected:
    static constexpr int NAILS = 41001, SPIT = 44002;  // 99 nails in a slot

    // Moves the whole stack and comes back only when the server has answered, so that the caller
    // sees the finished move. `slot` is the place that the items leave, not the one that they
    // reach.
    void Move(ItemSlot& slot, bool toStorage) {
        StorageManager::SelectedItemMaps selected;
        selected[1].Add(&slot, slot.Count());
        toStorage ? player.Storage().SendToInput(selected, {}) : player.Storage().SendToOutput(selected, {});
        Settle();
    }
    UserlogManager& log = UserlogManager::Instance();
};

TEST_F(Agreement, AGiftAddsToWhatHappenedWhileItWasOnItsWay) {
    const auto nails = InventoryManager::MakeNewItem(Type::MATERIAL, NAILS);
    // Does on the device what play would do, and logs it: a positive count is added, with an entry
    // for each slot that took some, a negative one is used up, and 0 does nothing.
    const auto change = [&](int count) {
        if (count > 0) {
            for (const auto& [slot, added] : player.AddItemLikeServer(nails, count))
                log.AddUserlog(Userlog::ItemAdd(*slot->Item(), added), false);
        } else if (count < 0) {
            // The entry must be made first: it needs the item, and using up the last nail would
            // leave FindItem() nothing to find.
            log.AddUserlog(Userlog::ItemDrop(*player.NormalBag().FindItem(Type::MATERIAL, NAILS), -count), false);
            player.UseItemLikeServer(NAILS, Type::MATERIAL, -count);
        }
    };
    Earn({.crystal = 500});
    // While the gift is under way, the stack grows, shrinks, vanishes, nearly fills or first comes
    // to be. In the fourth case 95 and 3 make 98, and the gift of 3 makes 101, which is more than
    // the 99 of one slot.
    const struct { int before, meanwhile; } cases[] = {{5, 2}, {5, -2}, {5, -5}, {95, 3}, {0, 2}};
    for (const bool sent : {false, true}) {
        for (const auto& [before, meanwhile] : cases) {
            SCOPED_TRACE(testing::Message() << before << " and " << meanwhile << ", log sent: " << sent);
            if (before) Give(Type::MATERIAL, NAILS, before);
            CrystalManager::RewardItems gift;
            gift.Add(InventoryManager::MakeNewItem(Type::MATERIAL, NAILS), 3);
            player.CrystalMgr().SendTreasureBoxOpen(10, 0, 0, gift, {});
            change(meanwhile);
            // The change is reported right behind the request for the gift, or is still in the log
            // when the settling begins.
            if (sent) log.SendToSyncUserlog(true);
            Settle();
            int count;
            player.HasItemLikeServer(NAILS, Type::MATERIAL, 0, count, false);
            // The gift must add to what is there when the answer comes: 5 nails less 2 and then 3
            // more are 6, where a sum made at the sending would give 8.
            EXPECT_EQ(count, before + meanwhile + 3);
            ExpectServerAgrees();

            // Uses up the nails and logs it, so that the next case starts from its own `before`.
            for (const auto& slot : player.NormalBag().Slots())
                if (!slot->IsEmpty()) change(-slot->Count());
            log.SendToSyncUserlog(true);
        }
    }
}

TEST_F(Agreement, AFindMayBeThrownAwayBeforeTheServerHasNamedIt) {
    for (const bool sent : {false, true}) {
        SCOPED_TRACE(testing::Message() << "log sent: " << sent);
        const engine::log::Capture lines;
        const auto found = player.AddItemLikeServer(InventoryManager::MakeNewItem(Type::MATERIAL, NAILS), 5);
        log.AddUserlog(Userlog::ItemAdd(*found.begin()->first->Item(), 5), false);
        // The find is reported but not yet answered, so the drop that follows concerns an item
        // that still has no id from the server.
        log.SendToSyncUserlog(true);
        player.Inven().DropItems(found);
        if (sent) log.SendToSyncUserlog(true);
        Settle();
        EXPECT_EQ(lines.Count(engine::log::Level::Error), 0);
        ExpectServerAgrees();
    }
}

TEST_F(Agreement, RichesHaveAnEnd) {
    // Each gain fits into an int, but both together make 4,000,000,000. The log is sent after
    // each, so that the server adds in the same two steps and must stop at the same end.
    for (int gain = 0; gain < 2; ++gain) {
        player.GainGold(2'000'000'000);
        log.SendToSyncUserlog(true);
        Settle();
    }
    EXPECT_EQ(player.Gold(), 2'147'483'647);
    ExpectServerAgrees();
}

TEST_F(Agreement, OnlyWhatIsCarriedCountsForADelivery) {
    constexpr int DELIVERY = 3003;
    const auto canDeliver = [&] { return player.Quest().ProgressDict().Get(DELIVERY)->IsComplete(); };
    ItemSlot& spit = Give(Type::MATERIAL, SPIT, 5);
    // The spits are in the bag before the quest is taken, so the quest must count what is already
    // carried and not only what is picked up later.
    player.Quest().AddQuest(DELIVERY);
    ASSERT_TRUE(canDeliver());
    Move(spit, true);
    EXPECT_FALSE(canDeliver());
    // Fetching them back must complete the delivery again, so the progress has to follow the bag
    // in both directions.
    Move(*player.Storage().Normal().GetSlot(0), false);
    EXPECT_TRUE(canDeliver());
}

TEST_F(Agreement, BeginningAnewTakesTheSameFromBothSides) {
    // Experience, crystal, carried and stored items and a larger storage all come before the
    // reset, so that either side has something to forget in each of them.
    Earn({.crystal = 100, .exp = 2000});
    Move(Give(Type::MATERIAL, SPIT, 5), true);
    Give(Type::MATERIAL, NAILS, 5);
    player.Storage().SendToExpand(20, {});
    Settle();
    player.Reset();
    Settle();
    EXPECT_EQ(player.NormalBag().GetUsedSlotCount(), 0);
    ExpectServerAgrees();
}

}  // namespace agreement_test
