/*
 * Checks the item bag, first with small worked cases for stacking, merging, sorting and prices,
 * then with a long random play. In the play each step changes the bag or the worn equipment and,
 * where items come or go, a ledger kept beside them. After every step Check counts both containers
 * anew and compares them with the ledger, so an item that is lost, doubled or altered shows at the
 * step that did it.
 */
#include <array>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "account/items/IPassiveItem.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBag.h"
#include "account/items/ItemBase.h"
#include "account/items/ItemInstanceInfo.h"
#include "core/Well512.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace bag_test {

using enum ItemDescriptor::ItemType;

constexpr int PIE = 20001, KEY_RING = 22001, SWORD = 1113, GEM = 1000001;  // 20 pies and 10 keys fit in a slot

constexpr auto New = &InventoryManager::MakeNewItem;

class Bags : public FreshWorld {
protected:
    Bags() { SampleGame(); }

    // Fills the slots from the first one on; a 0 leaves its slot empty, and slots beyond the list
    // aren't touched.
    void Fill(std::initializer_list<int> pies) {
        for (int i = 0; const int count : pies) bag.SetItem(i++, count ? New(USE, PIE) : nullptr, count);
    }
    std::vector<int> Counts() const {
        std::vector<int> counts;
        for (const auto& slot : bag.Slots()) counts.push_back(slot->Count());
        return counts;
    }
    using Numbers = std::vector<int>;

    ItemBag bag{4};
};

TEST_F(Bags, StacksHaveAnEnd) {
    // A stack must take the whole count or none of it: 15 and 5 make a full 20, but 15 and 6 would
    // be 21, so the 6 open a new slot. Taking away works alike: of 3 and 9 the second stack gives
    // the 4, and a lone 3 gives nothing. The largest int must be refused, not wrap around when it
    // is added to 20.
    const struct {
        std::initializer_list<int> before;
        int count, slot;  // -1: it isn't added
        Numbers after;
    } cases[] = {
        {{15}, 5, 0, {20, 0, 0, 0}},
        {{15}, 6, 1, {15, 6, 0, 0}},  // never part here, part there
        {{20, 0, 7}, 3, 2, {20, 0, 10, 0}},
        {{20, 20, 20, 15}, 6, -1, {20, 20, 20, 15}},
        {{20, 20, 20, 20}, 2'147'483'647, -1, {20, 20, 20, 20}},
        {{3, 9}, -4, 1, {3, 5, 0, 0}},
        {{3}, -4, -1, {3, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        bag.ClearAllItem();
        Fill(c.before);
        const ItemSlot* slot = bag.AddItem(New(USE, PIE), c.count, true);
        EXPECT_EQ(slot ? slot->Index() : -1, c.slot) << c.count;
        EXPECT_EQ(Counts(), c.after) << c.count;
    }
    bag.ClearAllItem();
    Fill({3});
    const auto pie = bag.GetSlot(0)->Item();
    // Taking the last pies empties the slot in the bag, yet the result still names the item, so a
    // caller can tell what was used up.
    EXPECT_EQ(bag.AddItem(New(USE, PIE), -3, false)->Item(), pie);
    EXPECT_TRUE(bag.GetSlot(0)->IsEmpty());
}

TEST_F(Bags, TheServerFillsUpStacks) {
    Fill({17, 0, 19});
    // Begun stacks are filled first, with 3 in slot 0 and 1 in slot 2, then the empty slots 1 and
    // 3 get 20 each. That makes 44 of 60; the other 16 find no room and aren't in the result.
    const auto added = bag.AddItemLikeServer(*New(USE, PIE), 60);
    EXPECT_EQ(Counts(), Numbers({20, 20, 20, 20}));
    Numbers counts;
    // Packs slot and count into one number: 201 is one pie in slot 2, and 120 is twenty in slot 1.
    for (const auto& [slot, count] : added) counts.push_back(slot->Index() * 100 + count);
    EXPECT_EQ(counts, Numbers({3, 201, 120, 320}));
    EXPECT_TRUE(bag.AddItemLikeServer(*New(USE, PIE), 1).empty());
    bag.ClearAllItem();
    EXPECT_TRUE(bag.AddItemLikeServer(*New(USE, PIE), -5).empty());
    // Swords don't stack, so two of them take two slots, and each must be an item of its own.
    EXPECT_EQ(bag.AddItemLikeServer(*New(EQUIPPABLE, SWORD), 2).size(), 2u);
    EXPECT_NE(bag.GetSlot(0)->Item(), bag.GetSlot(1)->Item());
}

TEST_F(Bags, MergingJoinsWhatIsAlike) {
    // Stacks are poured together towards the front and gaps close: 6 and 17 are 23, so 20 and 3.
    // Four times 15 are 60, which fills three slots and frees the fourth.
    const struct {
        std::initializer_list<int> before;
        Numbers after;
    } cases[] = {{{6, 0, 17}, {20, 3, 0, 0}}, {{4, 3}, {7, 0, 0, 0}}, {{15, 15, 15, 15}, {20, 20, 20, 0}}};
    for (const auto& c : cases) {
        bag.ClearAllItem();
        Fill(c.before);
        bool merged = false;
        bag.MergeItems(merged);
        EXPECT_TRUE(merged);
        EXPECT_EQ(Counts(), c.after);
        // Cleared by hand, so that the second call shows by itself that there is nothing left to
        // join.
        merged = false;
        bag.MergeItems(merged);
        EXPECT_FALSE(merged);
    }
}

TEST_F(Bags, SortingShowsTheBestFirst) {
    Fill({3, 0, 8});
    bag.SetItem(1, New(EQUIPPABLE, SWORD), 1);
    const auto sorted = bag.Clone();
    sorted->SortItems(true);
    // Sorting the clone must leave the bag as it was, with the sword still in slot 1.
    EXPECT_EQ(bag.GetSlot(1)->Item()->Desc()->_id, SWORD);
    const engine::Ref<ItemSlot> shown = bag.GetSlot(1);
    bag.CopyFrom(*sorted);
    EXPECT_EQ(shown, nullptr);  // a screen that showed this slot must look anew
    EXPECT_EQ(bag.GetSlot(0)->Item()->Desc()->_id, SWORD);
    // The sword comes first, then the pies with the larger stack ahead, and the empty slot last.
    EXPECT_EQ(Counts(), Numbers({1, 8, 3, 0}));
}

TEST_F(Bags, GreatNumbersStayDear) {
    Fill({2'000'000'000});
    // The price of two billion pies doesn't fit in an int; it has to stop at the largest one and
    // not turn negative.
    EXPECT_EQ(bag.GetSlot(0)->SellGoldValue(), 2'147'483'647);
}

// A player who does everything that can be done with a bag and with what the hero wears, in any order. The ledger
// knows what there must be.
class Play : public Bags {
protected:
    static constexpr int STEPS = 20'000;

    // Picks one of thirteen entries. Find and Wear stand there twice and so come up twice as often
    // as the others.
    void Step() {
        static constexpr void (Play::*DOINGS[])() = {
            &Play::Find,  &Play::Find, &Play::FindLikeServer, &Play::Eat,  &Play::Move, &Play::Split,
            &Play::Wear,  &Play::Wear, &Play::TakeOff,        &Play::Sell, &Play::Tidy, &Play::LearnFromServer,
            &Play::Reload};
        (this->*DOINGS[Well512::Next(std::size(DOINGS))])();
    }

    void Find() {
        const auto [type, id, most] = Well512::Pick(GOODS);
        // The upper bound is excluded, so the count goes from 1 to a full stack. What CanAddItem
        // says beforehand must agree with what AddItem then does.
        const int count = Well512::Next(1, most + 1);
        const bool fits = bag.CanAddItem(type, id, count);
        const auto item = New(type, id);
        ASSERT_EQ(bag.AddItem(item, count, true) != nullptr, fits);
        if (fits) Gain(*item, count);
    }
    void FindLikeServer() {
        const auto [type, id, most] = Well512::Pick(GOODS);
        // Asks for up to two full stacks, but enters into the ledger only what the bag reports as
        // added, since the rest may not have fitted.
        for (const auto& [slot, count] : bag.AddItemLikeServer(*New(type, id), Well512::Next(1, 2 * most + 1)))
            Gain(*slot->Item(), count);
    }
    void Eat() {
        const int count = Well512::Next(1, 8);
        // If no single stack holds that many, the bag refuses and the ledger must stay as it is.
        if (bag.AddItem(New(USE, PIE), -count, false)) stacks[PIE] -= count;
    }
    void Move() {
        ItemSlot &from = Any(bag), &to = Any(bag);
        if (&from == &to) return;
        // Both counts are read first, because Clear and SetItem change the slots. An empty slot
        // takes part like any other, which makes the swap a plain move.
        const int count = from.Count(), otherCount = to.Count();
        const auto other = to.SetItem(from.Clear(), count);
        from.SetItem(other, otherCount);
    }
    void Split() {
        ItemSlot& from = Any(bag);
        if (from.Count() < 2) return;
        const int half = from.Count() / 2;
        // Of 5 pies, 2 go to another slot and 3 stay. The old stack shrinks only if the half found
        // a place, or pies would vanish. Check wants a different id in each slot, so the half has
        // to become an item of its own.
        if (bag.PutItemInto(from.Item(), half)) from.SetCount(from.Count() - half);
    }
    void Wear() {
        ItemSlot& from = Any(bag);
        if (from.IsEmpty() || from.Item()->Desc()->_type != EQUIPPABLE) return;
        const auto old = Any(worn).SetItem(from.Clear(), 1);
        // Clearing the slot has just made room, so the item worn before must always fit into the
        // bag. The ledger doesn't change, since it counts bag and worn items together.
        ASSERT_TRUE(!old || bag.AddItem(old, 1, false));
    }
    void TakeOff() {
        ItemSlot& from = Any(worn);
        if (from.IsEmpty() || !bag.CanAddItem(EQUIPPABLE, 0, 1)) return;
        ASSERT_TRUE(bag.AddItem(from.Clear(), 1, false));
    }
    void Sell() {
        ItemSlot& slot = Any(bag);
        const int count = slot.Count();
        const auto item = slot.Clear();
        if (!item) return;
        // An id found among the unique items is struck out there; any other item is a stack, whose
        // count was read before the slot was cleared.
        if (!uniques.erase(item->Id())) stacks[item->Desc()->_id] -= count;
    }
    void Tidy() {
        const auto sorted = bag.Clone();
        bool merged = false;
        sorted->MergeItems(merged);
        bag.CopyFrom(*sorted);
    }
    void LearnFromServer() {
        const auto item = Any(bag).Item();
        if (!item || !item->NeedUpdate()) return;
        // The entry is taken out under the old id before the item gets its new one, and put back
        // under the new key with its contents unchanged. Stacks have no entry by id, so there is
        // nothing to move for them.
        auto known = uniques.extract(item->Id());
        item->UpdateUniqueId(++serverId);
        if (known.empty()) return;
        known.key() = serverId;
        uniques.insert(std::move(known));
    }
    void Reload() {
        for (ItemBag* each : {&bag, static_cast<ItemBag*>(&worn)}) {
            Json records = Json::array();
            for (const auto& slot : each->Slots())
                if (!slot->IsEmpty()) records.push_back(ItemInstanceInfo::MakeRecord(*slot, "EB"));
            each->ClearAllItem();
            // The records go through text and back, so a field that doesn't survive writing and
            // reading is noticed. SetItem must return null: anything else means that two records
            // named the same slot.
            for (const Json& record : Json::parse(records.dump())) {
                ItemInstanceInfo info;
                const auto item = info.Setup(record);
                ASSERT_EQ(each->SetItem(info._slotIndex, item, info._count), nullptr);
            }
        }
    }

    void Check() {
        std::map<int, int> nowStacks;
        std::map<std::int64_t, std::string> nowUniques;
        std::set<std::int64_t> ids;
        for (ItemBag* each : {&bag, static_cast<ItemBag*>(&worn)}) {
            int index = 0;
            for (const auto& slot : each->Slots()) {
                ASSERT_EQ(slot->Index(), index++);
                ASSERT_EQ(slot->Manager(), each);
                if (slot->IsEmpty()) {
                    ASSERT_EQ(slot->Count(), 0);
                    continue;
                }
                const auto item = slot->Item();
                ASSERT_TRUE(ids.insert(item->Id()).second) << "two slots have item " << item->Id();
                ASSERT_GE(slot->Count(), 1);
                ASSERT_LE(slot->Count(), item->StackCount());
                // Passive items are compared one by one with all their own fields, the others only
                // by the total for each record id, since stacks may be split and joined freely.
                if (dynamic_cast<IPassiveItem*>(item.get()))
                    nowUniques[item->Id()] = Own(*item);
                else
                    nowStacks[item->Desc()->_id] += slot->Count();
            }
        }
        // A kind that is used up stays in the ledger with 0 but doesn't appear in the new count,
        // and the two maps would then differ.
        std::erase_if(stacks, [](const auto& entry) { return entry.second == 0; });
        ASSERT_EQ(nowStacks, stacks);
        ASSERT_EQ(nowUniques, uniques);
    }

private:
    struct Good {
        ItemDescriptor::ItemType type;
        int id, most;
    };
    static constexpr std::array GOODS = {Good{USE, PIE, 20}, Good{KEY, KEY_RING, 10}, Good{EQUIPPABLE, SWORD, 1},
                                         Good{SPINEL, GEM, 1}};

    static ItemSlot& Any(const ItemBag& from) { return *Well512::Pick(from.Slots()); }
    static std::string Own(const ItemBase& item) {
        Json own = {{"id", item.Desc()->_id}};
        ItemInstanceInfo::AddOwnFields(own, item);
        return own.dump();
    }
    void Gain(const ItemBase& item, int count) {
        if (dynamic_cast<const IPassiveItem*>(&item))
            uniques[item.Id()] = Own(item);
        else
            stacks[item.Desc()->_id] += count;
    }

    Equipment worn;
    std::map<int, int> stacks;                    // how many, by the id of their record
    std::map<std::int64_t, std::string> uniques;  // with all that is their own
    // Starts above the largest 32-bit int, so an id that is cut short anywhere would come out
    // wrong.
    std::int64_t serverId = std::int64_t{1} << 31;
};

TEST_F(Play, NothingIsLostOrDoubled) {
    // The fixed seed makes each run the same, so a failure comes back at the step that is printed.
    Well512::Seed(7);
    const engine::log::Capture log;
    bag.SetMaxSlotNumber(15);
    for (int step = 0; step < STEPS; ++step) {
        // An ASSERT in a helper leaves only that helper; this wrapper ends the test as well, at
        // the first bad step.
        ASSERT_NO_FATAL_FAILURE(Step()) << step;
        ASSERT_NO_FATAL_FAILURE(Check()) << step;
    }
}

}  // namespace bag_test
