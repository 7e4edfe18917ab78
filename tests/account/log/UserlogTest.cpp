/*
 * Follows changes to gold, items and levels from the moment they are logged until the server has
 * accepted them. Lines queue up in the UserlogManager singleton, are merged into one batch of sums
 * and final places, and leave as userlog_sync. A batch under way no longer counts as waiting, and
 * later lines form the next one. The reply can replace the ids of new items, which then has to
 * reach the bags, the queued lines and the saved locks.
 */
#include "account/log/UserlogManager.h"

#include "account/AccountWorld.h"
#include "account/CrystalManager.h"
#include "core/EventManager.h"
#include "engine/files/Preferences.h"

namespace userlog_test {

class Userlogs : public AccountWorld {
protected:
    void Add(Userlog line) { log.AddUserlog(std::move(line), false); }
    // What the next request will tell.
    Json Next(const char* list) {
        // Merging takes the lines out of the queue, so each call sees just what was added since
        // the last one. A list that is absent from the batch comes back as null.
        const Json batch = log.MergeUserlogsAndMakeJson();
        return batch.value(list, Json());
    }
    UserlogManager& log = UserlogManager::Instance();
};

TEST_F(Userlogs, AreSentTogetherOnceThereAreEnough) {
    const auto nails = Item(Type::MATERIAL, NAILS);
    Put(nails);
    const Userlog item = Userlog::ItemAdd(*nails, 1), gold = Userlog::GoldAdd(1);
    // Different kinds of lines weigh differently. Four item lines are too few, yet five with one
    // gold line suffice, although that makes only six lines. Gold alone needs ten, while a single
    // crystal or level line is enough.
    const struct {
        std::vector<Userlog> lines;
        bool enough;
    } cases[] = {
        {{item, item, item, item}, false},      {{item, item, item, item, gold, item}, true},
        {std::vector<Userlog>(9, gold), false}, {std::vector<Userlog>(10, gold), true},
        {{Userlog::CrystalAdd(1)}, true},       {{Userlog::LevelAdd(1)}, true},
    };
    for (const auto& c : cases) {
        for (const Userlog& line : c.lines) Add(line);
        EXPECT_EQ(log.HasEnoughUserlogs(), c.enough) << c.lines.size();
        // This also empties the queue, so that the next case starts counting from zero.
        log.MergeUserlogsAndMakeJson();
        EXPECT_FALSE(log.HasAnyUserlogs()) << "what is under way doesn't count";
    }
}

TEST_F(Userlogs, AddUp) {
    for (const int gold : {3, 5}) Add(Userlog::GoldAdd(gold));
    Add(Userlog::ExpAdd(7));
    // log_count is the number of lines, here 3, whereas gold is summed to 3 + 5 = 8.
    const Json batch = log.MergeUserlogsAndMakeJson();
    EXPECT_EQ(batch, Json::parse(R"({"log_count": 3, "added_gold": 8, "added_exp": 7, "name": "userlog_sync",
        "player_id": 7, "player_instance_id": 77, "lb_gold": 0, "lb_revival": 0, "lb_boss": 0, "lb_puzzle": 0,
        "dungeon_id": 0, "dungeon_level_id": 0, "dungeon_floor_id": 0})"));

    const auto nails = Item(Type::MATERIAL, NAILS, 501);
    Put(nails, 50);
    // Gains and losses of one item are netted over the whole batch, whatever their order. -2, 5
    // and -4 give -1, so the batch reports one dropped and nothing added; 3 and -3 cancel out, and
    // neither list appears.
    const struct {
        std::vector<int> changes;
        Json added, dropped;
    } cases[] = {
        {{3, -3}, {}, {}}, {{3, -5}, {}, 2}, {{-2, 5}, 3, {}}, {{-2, 5, -4}, {}, 1}, {{1, 1, -1, 4}, 5, {}},
    };
    for (const auto& c : cases) {
        for (const int change : c.changes) {
            if (change > 0)
                Add(Userlog::ItemAdd(*nails, change));
            else
                Add(Userlog::ItemDrop(*nails, -change));
        }
        const Json sums = log.MergeUserlogsAndMakeJson();
        // A missing list yields null, which equals the empty Json that the cases use for "not
        // reported".
        const auto count = [&](const char* list) { return sums.contains(list) ? sums[list][0]["c"] : Json(); };
        EXPECT_EQ(count("added_items"), c.added) << sums;
        EXPECT_EQ(count("dropped_items"), c.dropped) << sums;
    }
}

TEST_F(Userlogs, TellWhereThingsLieInTheEnd) {
    const auto sword = Item(Type::EQUIPPABLE, SWORD), pies = Item(Type::USE, PIE, 501),
               gone = Item(Type::USE, PIE, 502);
    Put(pies, 4);
    Add(Userlog::ItemAdd(*pies, 4));
    Add(Userlog::ItemDrop(*gone, 2));
    Put(sword);
    Add(Userlog::ItemAdd(*sword, 1));
    // The sword leaves the bag after its gain was logged. The batch must name the place where it
    // lies at merging time, slot 1 of character 72, and not the bag slot it had when the line was
    // added.
    player.DefaultBag().ClearAllItem();
    player.FindCharacter(72)->EquipBag().SetItem(1, sword, 1);
    Add(Userlog::ItemEquip(*sword));
    const Json batch = log.MergeUserlogsAndMakeJson();
    // "n" is false here because the pies came with id 501; the sword, created without one, is
    // announced with true.
    EXPECT_EQ(batch["added_items"][0],
              Json::parse(R"({"ud": 501, "n": false, "c": 4, "t": "US", "id": 20001, "lo": "UB", "si": 0})"));
    EXPECT_EQ(batch["added_items"][1], (Json{{"ud", sword->Id()},
                                             {"n", true},
                                             {"c", 1},
                                             {"t", "EQ"},
                                             {"id", SWORD},
                                             {"lo", "ES"},
                                             {"si", 1},
                                             {"cd", 72},
                                             {"at", Json::object()}}));
    // Nothing is left of item 502 in any bag, and "p" is true; for the nails further down, of
    // which three remain, it is false.
    EXPECT_EQ(batch["dropped_items"], Json::parse(R"([{"c": 2, "ud": 502, "id": 20001, "t": "USE", "p": true}])"));
    EXPECT_EQ(batch["equip_items"], (Json{{{"ud", sword->Id()}, {"lo", "ES"}, {"cd", 72}, {"si", 1}}}));
}

// Two swords fall, the hero takes the second one first: both must reach the server.
TEST_F(Userlogs, AnnounceEachNewItemOnce) {
    // The sword created later is announced first, so whether an item is new has to be remembered
    // for each item by itself. Once a batch has named it, another gain of the same sword is no
    // longer new.
    const auto first = Item(Type::EQUIPPABLE, SWORD), second = Item(Type::EQUIPPABLE, SWORD);
    const auto isNew = [&](const auto& sword) {
        if (!player.FindItem(sword->Id())) Put(sword);
        Add(Userlog::ItemAdd(*sword, 1));
        return Next("added_items")[0]["n"] == true;
    };
    EXPECT_TRUE(isNew(second));
    EXPECT_TRUE(isNew(first));
    EXPECT_FALSE(isNew(second));
}

// A stack that the server has only just heard of: the loss must reach it as well.
TEST_F(Userlogs, TellWhatIsDroppedOfANewStack) {
    const auto nails = Item(Type::MATERIAL, NAILS);
    ItemSlot& slot = Put(nails, 5);
    Add(Userlog::ItemAdd(*nails, 5));
    // The gain is now in a batch of its own, so the loss can't be netted against it and needs its
    // own entry, still under the id the nails have on this side.
    log.MergeUserlogsAndMakeJson();
    slot.SetCount(3);
    Add(Userlog::ItemDrop(*nails, 2));
    EXPECT_EQ(Next("dropped_items"),
              (Json{{{"c", 2}, {"ud", nails->Id()}, {"id", NAILS}, {"t", "MATERIAL"}, {"p", false}}}));
}

TEST_F(Userlogs, GiveNewItemsTheIdsOfTheServer) {
    const auto nails = Item(Type::MATERIAL, NAILS), pies = Item(Type::USE, PIE);
    Put(nails, 5);
    Put(pies, 1);
    const auto sword = Item(Type::EQUIPPABLE, SWORD);
    // The lock is saved under the sword's present id. When the server assigns 9004, the saved
    // entry has to follow, or the lock would point to an id that no longer exists.
    Put(sword).Lock(true);
    player.UpdateLockState();
    Add(Userlog::ItemAdd(*nails, 5));
    Add(Userlog::ItemAdd(*pies, 1));
    // The keys are the ids on this side, the values those of the server. "x" is no number and 4711
    // belongs to no item; neither may keep the entries after them from being applied.
    reply["new_items"] = {{"x", 9000},
                          {std::to_string(nails->Id()), 9001},
                          {"4711", 9002},
                          {std::to_string(pies->Id()), 9003},
                          {std::to_string(sword->Id()), 9004}};
    log.SendToSyncUserlog(true);
    // Logged while the batch is under way, so this line is queued with the old id. After the reply
    // it must say 9001, since the server doesn't know the old one.
    Add(Userlog::ItemDrop(*nails, 1));
    const engine::log::Capture lines;
    Settle();
    EXPECT_TRUE(lines.Has(engine::log::Level::Error, "old item is null - instance id: 4711"));
    EXPECT_EQ(nails->Id(), 9001);
    EXPECT_EQ(pies->Id(), 9003);
    EXPECT_FALSE(nails->NeedUpdate());
    EXPECT_EQ(Next("dropped_items")[0]["ud"], 9001);
    EXPECT_EQ(engine::Preferences::Current().GetString("ItemLockInfo"), "9004")
        << "it must be locked after a new start";
}

TEST_F(Userlogs, GoBeforeWhateverDependsOnThem) {
    Add(Userlog::GoldAdd(5));
    // Resting does not push the log out first, so the gold line stays queued. The first recipe
    // request then sends it ahead of itself, and the second finds nothing left to send.
    player.CrystalMgr().SendToRest(500, {});  // may be owed
    Settle();
    EXPECT_EQ(Names(), "rest ");
    player.SendToAddRecipe(1113, {});
    player.SendToAddRecipe(1114, {});
    Settle();
    EXPECT_EQ(Names(), "rest userlog_sync recipe_add recipe_add ");
}

TEST_F(Userlogs, CallBackWhenTheServerKnowsAll) {
    // With nothing queued and nothing under way the callback runs within the call, before any
    // frame passes.
    log.SendToSyncUserlog(false, Note("nothing"));
    EXPECT_EQ(heard, "nothing! ");
    Add(Userlog::GoldAdd(1));
    log.SendToSyncUserlog(true, Note("sent"));
    EXPECT_FALSE(NetworkManager::Instance()->HasForegroundRequests());
    // There is nothing new to send, so no second request is made. The callback joins the batch
    // already under way, and passing false turns that batch from a background request into a
    // foreground one.
    log.SendToSyncUserlog(false, Note("on its way"));
    EXPECT_TRUE(NetworkManager::Instance()->HasForegroundRequests()) << "the player waits for it now";
    EXPECT_EQ(heard, "nothing! ");
    Settle();
    EXPECT_EQ(heard, "nothing! sent on its way ");
    EXPECT_EQ(Sent().size(), 1u);
}

TEST_F(Userlogs, CallBackForTheirOwnBatch) {
    Add(Userlog::GoldAdd(1));
    log.SendToSyncUserlog(true);
    Add(Userlog::GoldAdd(2));
    std::size_t arrived = 0;
    // The second batch can leave only after the first, and its callback has to wait for its own
    // reply. Being called at the first reply would record 1 instead of 2.
    log.SendToSyncUserlog(false, [&] { arrived = Sent().size(); });
    Settle();
    EXPECT_EQ(arrived, 2u);
}

// What the server refuses is offered again, a little later; then the player is asked. Nothing of the log is lost.
TEST_F(Userlogs, AreKeptUntilTheServerTakesThem) {
    std::vector<CustomEvent> asked;
    // The event is copied because Resend needs it later, long after the listener has returned.
    EventManager::Instance().AddEventListener(NetworkManager::HTTP_SEND_ERROR,
                                              [&](CustomEvent& event) { asked.push_back(event); });
    reply = {{"is_success", false}};
    Add(Userlog::GoldAdd(5));
    log.SendToSyncUserlog(true, Note("first"));
    EXPECT_TRUE(Until([&] { return !asked.empty(); }));
    // After three refusals the log waits for the player's answer: five more seconds bring no
    // fourth attempt.
    Pass(5);
    EXPECT_EQ(Sent().size(), 3u);

    reply = {{"is_success", true}};
    Add(Userlog::GoldAdd(6));
    log.SendToSyncUserlog(true, Note("second"));
    // The refused batch goes out again before the newer one. The fourth request carries the 5 gold
    // and the last one the 6, so the sums are neither mixed nor reordered.
    NetworkManager::Instance()->Resend(asked[0]);
    EXPECT_EQ(Settle()["added_gold"], 6);
    EXPECT_EQ(Sent()[3]["added_gold"], 5);
    EXPECT_EQ(heard, "first second ");
}

}  // namespace userlog_test
