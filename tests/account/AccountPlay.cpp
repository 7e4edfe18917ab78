/*
 * Plays a player's account at random against a test server. Each Step draws one doing by weight;
 * it looks whether its conditions hold and quietly returns if not, or else changes the account at
 * once or sends a request. Answers come through Then, which counts the doing, and Settle runs
 * frames until no request is left. Before a wait Disturb may spoil a message, so that repeats are
 * tried too. The constructor seeds the draws and logs in, LeaveGame sends what is still unsent,
 * and story and done tell what happened.
 */
#include "account/AccountPlay.h"

#include "account/CrystalManager.h"
#include "account/SmithCharges.h"
#include "account/heroes/SkillManager.h"
#include "account/items/EquippableItem.h"
#include "account/items/ItemInstanceInfo.h"
#include "account/items/SpinelItem.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/Mailbox.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/Well512.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/Decomposition.h"
#include "data/economy/EquipEnhanceDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/QuestDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "support/Tables.h"

namespace {

using Type = ItemDescriptor::ItemType;

// A thing that may turn up, with the largest count of it at a time. PickUp draws up to that count;
// OpenTreasure asks for all of it.
struct Find {
    Type type;
    int id, most;
};
constexpr int DUST = 50001, KEY_RING = 22001;
constexpr auto finds = std::to_array<Find>({
    {Type::MATERIAL, 41001, 60}, {Type::MATERIAL, 42001, 60}, {Type::MATERIAL, 44004, 9},  {Type::MATERIAL, 44002, 9},
    {Type::MATERIAL, DUST, 3},   {Type::EQUIPPABLE, 1112, 1}, {Type::EQUIPPABLE, 1113, 1}, {Type::EQUIPPABLE, 1111, 2},
    {Type::EQUIPPABLE, 1812, 1}, {Type::EQUIPPABLE, 1912, 1}, {Type::EQUIPPABLE, 2012, 1}, {Type::SPINEL, 1000001, 1},
    {Type::SPINEL, 2000001, 1},  {Type::SPINEL, 2000002, 1},  {Type::USE, 20001, 30},      {Type::KEY, KEY_RING, 3},
    {Type::KEY, KEY_RING, 3},    {Type::KEY, KEY_RING, 3},    {Type::SKILL, 21003, 1},     {Type::SKILL, 21005, 1},
    {Type::RECIPE, 231113, 1},   {Type::QUEST, 24001, 1},     {Type::AVATAR, 50101, 1},    {Type::AVATAR, 50102, 1},
    {Type::EQUIPPABLE, 1511, 1}, {Type::EQUIPPABLE, 1353, 1}, {Type::EQUIPPABLE, 2611, 2},
});

// Each call uses up a draw, so one more or less anywhere changes the whole rest of a seed's run.
bool OneIn(int n) { return Well512::Next(n) == 0; }

std::shared_ptr<EquippableItem> Gear(const ItemSlot& slot) {
    return std::dynamic_pointer_cast<EquippableItem>(slot.Item());
}
bool HasGems(const ItemSlot& slot) {
    const auto equipment = Gear(slot);
    return equipment && !equipment->SpinelItemIds().empty();
}

int FreeSlots(const ItemBag& bag) { return bag.MaxSlotNumber() - bag.GetUsedSlotCount(); }

}  // namespace

// A row of the weighted draw in Step. The name is also the key in done, and often counts only in
// proportion to the other rows.
struct AccountPlay::Doing {
    const char* name;
    void (AccountPlay::*play)();
    int often = 1;
};
const AccountPlay::Doing AccountPlay::doings[] = {
    {"pick up", &AccountPlay::PickUp, 18},
    {"find gold", &AccountPlay::FindGold, 4},
    {"gain exp", &AccountPlay::GainExp, 2},
    {"throw away", &AccountPlay::ThrowAway, 3},
    {"open a door", &AccountPlay::OpenDoor, 12},
    {"wear", &AccountPlay::Wear, 4},
    {"take off", &AccountPlay::TakeOff, 2},
    {"change the hero", &AccountPlay::ChangeHero},
    {"close a screen", &AccountPlay::CloseScreen, 14},
    {"sell", &AccountPlay::Sell, 3},
    {"buy", &AccountPlay::Buy, 2},
    {"enhance", &AccountPlay::Enhance, 2},
    {"decompose", &AccountPlay::Decompose, 3},
    {"craft", &AccountPlay::Craft, 2},
    {"set a gem", &AccountPlay::SetGem, 6},
    {"free a gem", &AccountPlay::FreeGem, 1},
    {"sort", &AccountPlay::Sort},
    {"store", &AccountPlay::Store, 2},
    {"fetch", &AccountPlay::Fetch, 2},
    {"sort the storage", &AccountPlay::SortStorage},
    {"expand", &AccountPlay::Expand},
    {"learn", &AccountPlay::Learn, 2},
    {"open a treasure", &AccountPlay::OpenTreasure},
    {"read mail", &AccountPlay::ReadMail},
    {"hand in a quest", &AccountPlay::HandInQuest},
    {"rest", &AccountPlay::Rest},
};

std::vector<std::string> AccountPlay::Doings() {
    std::vector<std::string> names;
    for (const Doing& doing : doings) names.push_back(doing.name);
    return names;
}

// The run

AccountPlay::AccountPlay(GameServerFixture& server, int seed) : _server(server) {
    SampleGame();
    Well512::Seed(seed);
    // Whoever is asked tries again.
    for (const char* type : {NetworkManager::HTTP_SEND_ERROR, NetworkManager::HTTP_SEND_TIME_OUT})
        EventManager::Instance().AddEventListener(type, [this](CustomEvent& event) { _network.Resend(event); });
    _network.SetApiServerUrl(server.Url());
    LogIn();
}

// Settle has to come before the return, as the callback writes into the local reply. A refusal is
// noted as a failure, but the reply is still handed back.
Json AccountPlay::Ask(Json request) {
    Json reply;
    _network.SendApi(std::move(request), [&](const Json& answer) { reply = answer; });
    Settle();
    EXPECT_EQ(reply["is_success"], true) << reply;
    return reply;
}

// Two steps, since data_all_get is asked for with the ids that login returns. The last Settle is
// there so that no request is open when the first Step comes.
void AccountPlay::LogIn() {
    const Json login = Ask({{"name", "login"}, {"id", "the player"}, {"version", "1.6.13"}});
    _player.SetPlayerId(login["player_id"]);
    _player.SetPlayerLongId(login["player_long_id"]);
    _player.SetPlayerInstanceId(login["player_instance_id"]);
    const Json all = Ask({{"name", "data_all_get"},
                          {"player_id", _player.PlayerLongId()},
                          {"player_instance_id", _player.PlayerInstanceId()}});
    ASSERT_TRUE(_player.SetupAll(all));
    Settle();
}

// Runs until all requests are answered, also those that an answer sends in turn. After 20 seconds
// of real time the assertion fails, which leaves only this method; the caller goes on.
void AccountPlay::Settle() {
    using namespace std::chrono;
    for (const auto end = steady_clock::now() + seconds(20); _network.HasRequests();) {
        ASSERT_LT(steady_clock::now(), end) << "the server doesn't answer";
        // A round counts as 0.02 for the runtime but sleeps for just 50 microseconds, so what
        // waits by frame time is soon over.
        runtime.Frame(0.02f);
        std::this_thread::sleep_for(microseconds(50));
    }
}

void AccountPlay::Step() {
    int dice = 0;
    for (const Doing& doing : doings) dice += doing.often;
    // The weights add up to 92. A draw of 20 less 18 for the first row leaves 2, less 4 for the
    // second falls below 0, so the second is played. As the draw is smaller than the sum, the loop
    // stops within the table.
    dice = Well512::Next(dice);
    _doing = doings;
    while ((dice -= _doing->often) >= 0) ++_doing;

    story.push_back(_doing->name);
    (this->*_doing->play)();
    // Mostly nothing is waited for here, so a log still under way can overlap the next doing.
    if (OneIn(10)) Await();
}

void AccountPlay::LeaveGame() {
    Settle();
    _log.SendToSyncUserlog(false);
    _player.Quest().SendToSyncQuest();
    for (int i = 0; i < std::ssize(_player.Heroes()); ++i) {
        _player.ChangeCharacter(true);
        _player.Skill().SendToSyncSkillEquipment();
    }
    Settle();
}

// Helpers

void AccountPlay::AfterLog(std::function<void()> request) {
    // The log goes first, so the server has heard of finds and losses before it is asked to work
    // with them; the request is sent from the answer. Both messages can be disturbed, the log only
    // if there is one to send.
    if (_log.HasAnyUserlogs()) Disturb();
    _log.SendToSyncUserlog(false, [=, this](const Json&) {
        Disturb();
        request();
    });
    Settle();
}

void AccountPlay::Await() {
    // Without a request a mishap would lie in wait for some later message, so none is drawn then.
    if (_network.HasRequests()) Disturb();
    Settle();
}

// Something may happen to the next message.
void AccountPlay::Disturb() {
    // Those with three times go on until the client gives up by itself, and only the listeners of
    // the constructor send the message again.
    static const std::vector<std::pair<const char*, server::Mishap>> mishaps = {
        {"refused", {.refused = true}},
        {"the server fails", {.status = 500}},  // it isn't done, and asked for again
        {"answer lost", {.cut = true}},         // it is done, and asked for again
        {"answer unreadable", {.garbled = true}},
        {"the server fails until the player is asked", {.times = 3, .status = 500}},
        {"answer lost until the player is asked", {.times = 3, .cut = true}},
        {"answer unreadable until the player is asked", {.times = 3, .garbled = true}},
        {"late", {.late = std::chrono::milliseconds(3)}},
    };
    if (!OneIn(8)) return;
    const auto& [name, mishap] = Well512::Pick(mishaps);
    story.push_back(name);
    _server.Cause(mishap);
}

// Makes the callback for a successful answer. The change comes first, since UpdateItemProgress has
// to see the bags as it leaves them. The reply itself isn't read, so callers without one may pass
// an empty one.
MessageAgentBase::ResultDelegate AccountPlay::Then(std::function<void()> change) {
    return [=, this](const Json&) {
        change();
        _player.Quest().UpdateItemProgress();
        Done();
    };
}

// Counts under the doing that Step chose last. An answer must therefore arrive before the next
// Step, which the senders see to by Await or AfterLog.
void AccountPlay::Done() {
    ++done[_doing->name];
    story.push_back("  done");
}

// Draws among the filled slots that fit, or gives null. Empty slots drop out before fits is asked,
// so it may use the item without a check. The pointer is to the bag's own slot, not a copy.
template <class Fits>
ItemSlot* AccountPlay::AnySlot(const ItemBag& bag, Fits fits) {
    std::vector<ItemSlot*> slots;
    for (const auto& slot : bag.Slots())
        if (!slot->IsEmpty() && fits(*slot)) slots.push_back(slot.get());
    return slots.empty() ? nullptr : Well512::Pick(slots);
}
ItemSlot* AccountPlay::AnySlot(const ItemBag& bag) {
    return AnySlot(bag, [](const ItemSlot&) { return true; });
}
// The first three bags only; ThrowAway draws from four.
ItemBag& AccountPlay::AnyBag() { return *_player.ItemBags()[Well512::Next(3)]; }

// Something worn in about half of the draws, if anything is worn, otherwise something from the
// bag. Null is possible even with worn equipment, when the bag is empty.
ItemSlot* AccountPlay::AnyEquipment() {
    ItemSlot* worn = AnySlot(_player.Current()->EquipBag());
    return worn && OneIn(2) ? worn : AnySlot(_player.DefaultBag());
}

// What happens at once

void AccountPlay::PickUp() {
    const Find& find = Well512::Pick(finds);
    const auto item = InventoryManager::MakeNewItem(find.type, find.id);
    // The upper end of Next is left out, hence the + 1. A large count may be spread over several
    // slots, and each gets its own entry in the log.
    for (const auto& [slot, count] : _player.AddItemLikeServer(item, Well512::Next(1, find.most + 1)))
        _log.AddUserlog(Userlog::ItemAdd(*slot->Item(), count), true);
    // Counted by name and not through Done, so this works without a doing chosen by Step.
    ++done["pick up"];
}

void AccountPlay::FindGold() {
    const int gold = Well512::Next(1, 4000), crystal = OneIn(4) ? 5 : 0;
    _player.GainGold(gold);
    if (crystal) _player.GainCrystal(crystal);
    _log.SendIfEnough();
    Done();
}

void AccountPlay::GainExp() {
    _player.GainExp(Well512::Next(1, 300));
    _log.SendIfEnough();
    Done();
}

void AccountPlay::ThrowAway() {
    ItemSlot* slot =
        AnySlot(*_player.ItemBags()[Well512::Next(4)], [](const ItemSlot& slot) { return !HasGems(slot); });
    if (!slot) return;
    _player.Inven().DropItems({{slot, slot->Count()}});
    Done();
}

void AccountPlay::OpenDoor() {
    const ItemSlot* slot =
        AnySlot(_player.UseBag(), [](const ItemSlot& slot) { return slot.Item()->IsA(Type::KEY, KEY_RING); });
    if (slot && _player.Inven().SpendKey(_player.UseBag().FindItem(Type::KEY, KEY_RING))) Done();
}

void AccountPlay::Wear() {
    const bool isCostume = OneIn(4);
    Character& hero = *_player.Current();
    ItemSlot* slot = AnySlot(isCostume ? _player.AvatarBag() : _player.DefaultBag());
    if (!slot) return;
    const auto item = std::dynamic_pointer_cast<AvatarItem>(slot->Item());
    const Equipment& worn = isCostume ? hero.AvatarEquipBag() : hero.EquipBag();
    const auto part = item->AvatarDesc()->_part;
    // A piece in the other hand has to come off afterwards, so a place for it is made sure of
    // before anything changes.
    if (worn.OtherHand(part) && !FreeSlots(_player.GetItemBag(item->Desc()->_type))) return;
    _player.Inven().Wear(*slot, worn.SlotFor(part));
    // Asked again because worn is the live bag, which Wear has just changed.
    if (ItemSlot* hand = worn.OtherHand(part)) _player.Inven().TakeOff(*hand);
    _log.SendIfEnough();
    Done();
}

void AccountPlay::TakeOff() {
    const bool isCostume = OneIn(4);
    Character& hero = *_player.Current();
    ItemSlot* slot = AnySlot(isCostume ? hero.AvatarEquipBag() : hero.EquipBag());
    if (!slot || !FreeSlots(isCostume ? _player.AvatarBag() : _player.DefaultBag())) return;
    _player.Inven().TakeOff(*slot);
    _log.SendIfEnough();
    Done();
}

void AccountPlay::ChangeHero() {
    _player.ChangeCharacter(true);
    Done();
}

// Many screens send the log when they go.
void AccountPlay::CloseScreen() {
    _log.SendToSyncUserlog(true);
    Done();
}

// What the server must do

void AccountPlay::Sell() {
    ItemSlot* slot = AnySlot(AnyBag(), [](const ItemSlot& slot) { return !HasGems(slot); });
    if (!slot) return;
    const int count = Well512::Next(1, slot->Count() + 1), gold = slot->Item()->Desc()->_sellValue * count;
    _player.Inven().SendToSellItems({{slot->Item(), count, count == slot->Count()}}, gold, Then());
    Await();
}

void AccountPlay::Buy() {
    std::vector<ItemData> shelf;
    for (const auto& [shop, levels] : TableManager::Instance().ShopLevelData())
        if (const auto* level = levels.Find(_player.ShopLevelDict().Get(shop)))
            for (const auto& good : level->_itemList) shelf.push_back(good);
    if (shelf.empty()) return;
    const ItemData& good = Well512::Pick(shelf);
    const auto item = InventoryManager::MakeNewItem(good.Type, good.Id);
    const ItemDescriptor& desc = *item->Desc();
    // At most 5 and no more than one stack: 1 to 5 for a stack of 99, just 1 for things that don't
    // stack.
    const int count = Well512::Next(1, std::min(item->StackCount(), 5) + 1);
    // A price in crystals displaces the one in gold: 3 pieces at 2 crystals and 100 gold cost 6
    // crystals and no gold.
    const int crystal = desc._crystal * count, gold = crystal > 0 ? 0 : desc._value * count;
    if (gold > _player.Gold() || crystal > _player.Crystal() || !_player.CanAddItem(desc._type, desc._id, count))
        return;
    _player.Inven().SendToBuyItem(*item, count, gold, crystal, Then());
    Await();
}

void AccountPlay::Enhance() {
    ItemSlot* target = AnyEquipment();
    ItemSlot* material =
        AnySlot(_player.DefaultBag(), [&](const ItemSlot& slot) { return &slot != target && !HasGems(slot); });
    if (!target || !material) return;
    const auto sword = Gear(*target);
    int levels = 1, gold = 0;
    if (sword->GetEnhanceProb(*Gear(*material), levels) < 0) return;
    const int level = sword->EnhanceLevel() + levels;
    // Each level gained has its own price: from 3 by 2 levels, those of 4 and 5 are added.
    for (int i = sword->EnhanceLevel() + 1; i <= level; ++i) gold += sword->GetEnhanceDescriptor(i)->_needGold;
    if (gold > _player.Gold()) return;
    // The request gets a bare pointer to the dust, so this handle has to last until Await is over.
    const auto dust = OneIn(2) ? _player.NormalBag().FindItem(Type::MATERIAL, DUST) : nullptr;
    const float luck = OneIn(2);
    InventoryManager::SlotCounts materials;
    materials.Add(material, 1);
    _player.Inven().SendToEnhanceItem({.targetItem = sword,
                                       .enhanceLevel = levels,
                                       .needGold = gold,
                                       .mtrlItemSlotMap = materials,
                                       .cashMtrlItem = dust.get(),
                                       .selectedCashMtrlCount = dust ? 1 : 0,
                                       .additionalProb = luck},
                                      Then(), Then());
    Await();
}

void AccountPlay::Decompose() {
    const TableManager& tables = TableManager::Instance();
    ItemBag& bag = AnyBag();
    const bool isSmith = &bag == &_player.DefaultBag();
    InventoryManager::SlotCounts selected;
    Decomposition outcome;
    // total is held against the smith's charges, needed against the free slots of the normal bag.
    int total = 0, needed = 0;
    for (int i = Well512::Next(1, 4); i > 0; --i) {
        ItemSlot* slot = AnySlot(bag);
        // A slot drawn twice is skipped, or its counts together could exceed what it holds.
        if (!slot || selected.Has(slot)) continue;
        const DecomposeDescriptor* desc = Decomposition::Of(tables, *slot->Item()->Desc());
        if (!desc) continue;
        const int count = Well512::Next(1, slot->Count() + 1);
        selected.Add(slot, count);
        outcome.Add(*desc, count);
        total += count;
        if (HasGems(*slot)) needed += Gear(*slot)->SpinelItemIds().size();
    }
    // Stacks of 99, rounded up: 99 pieces need one slot, 100 need two. The gems counted above need
    // one slot each.
    for (const auto& product : outcome.products) needed += static_cast<int>((product.count + 98) / 99);
    if (selected.empty() || outcome.gold > _player.Gold() || needed > FreeSlots(_player.NormalBag())) return;
    if (isSmith && total > SmithCharges::Instance().ChargedDecomposeCount) return;

    AfterLog([=, this] { _player.Inven().SendToDecomposeItems(isSmith, selected, outcome, Then(), {}); });
}

void AccountPlay::Craft() {
    std::vector<const CraftDescriptor*> recipes;
    for (const auto& [id, recipe] : TableManager::Instance().CraftData()) {
        const auto has = [&](const CraftMaterialDescriptor& need) {
            int count;
            return _player.HasItemLikeServer(need._itemId, need._itemType, need._itemCount, count, false);
        };
        if (std::ranges::all_of(recipe._needItems, has) && recipe._needGold <= _player.Gold() &&
            recipe._needRp <= _player.Rp() &&
            _player.CanAddItem(recipe._craftItemType, recipe._craftItemId, recipe._itemCount))
            recipes.push_back(&recipe);
    }
    if (recipes.empty()) return;
    _player.Inven().SendToCraftItem(*Well512::Pick(recipes), 1, Then());
    Await();
}

void AccountPlay::SetGem() {
    const ItemSlot* equipment = AnyEquipment();
    const ItemSlot* gem =
        AnySlot(_player.NormalBag(), [](const ItemSlot& slot) { return slot.Item()->Desc()->_type == Type::SPINEL; });
    if (!equipment || !gem) return;
    _player.Inven().SendToPushSpinel(equipment->Item()->Id(), gem->Item()->Id(), Then(), {});
    Await();
}

void AccountPlay::FreeGem() {
    // Equipment in the bag comes first, the worn only if none there has gems. The freed gem needs
    // a slot in the normal bag.
    const ItemSlot* slot = AnySlot(_player.DefaultBag(), HasGems);
    if (!slot) slot = AnySlot(_player.Current()->EquipBag(), HasGems);
    if (!slot || !FreeSlots(_player.NormalBag())) return;
    const auto equipment = Gear(*slot);
    _player.Inven().SendToPopSpinel(equipment->Id(), equipment->SpinelItemIds().front(), Then(), {});
    Await();
}

void AccountPlay::Sort() {
    AfterLog([this] {
        // The work is done on clones. The player's own bags take over the result only with the
        // answer, so a refused sort leaves them as they were.
        std::vector<std::shared_ptr<ItemBag>> sorted;
        bool merged = false;
        for (int i = 0; i < 4; ++i) {
            sorted.push_back(_player.ItemBags()[i]->Clone());
            // Bags 1 and 2 have their stacks merged, 0 and 3 are just sorted; merged goes along
            // with the request.
            if (i == 1 || i == 2)
                sorted[i]->MergeItems(merged);
            else
                sorted[i]->SortItems(true);
        }
        _log.SendToSyncUserlog(false, [=, this](const Json&) {
            _player.Inven().SendToSyncInven(*sorted[0], *sorted[1], *sorted[2], *sorted[3], merged, Then([=, this] {
                for (int i = 0; i < 4; ++i) _player.ItemBags()[i]->CopyFrom(*sorted[i]);
            }));
        });
    });
}

// Takes at most one whole slot for each pair of bags, and that by a one in two chance; the
// receiving bag must have a free slot. Without a selection Store and Fetch send nothing.
bool AccountPlay::MoveAny(StorageManager::SelectedItemMaps& selected, bool toStorage) {
    bool any = false;
    for (int i = 0; i < 3; ++i) {
        const ItemBag &stored = _player.Storage().Bags()[i], &carried = *_player.ItemBags()[i];
        ItemSlot* slot = AnySlot(toStorage ? carried : stored);
        if (!slot || !FreeSlots(toStorage ? stored : carried) || OneIn(2)) continue;
        selected[i].Add(slot, slot->Count());
        any = true;
    }
    return any;
}

void AccountPlay::Store() {
    StorageManager::SelectedItemMaps selected;
    if (MoveAny(selected, true)) AfterLog([=, this] { _player.Storage().SendToInput(selected, Then()); });
}

void AccountPlay::Fetch() {
    StorageManager::SelectedItemMaps selected;
    if (MoveAny(selected, false)) AfterLog([=, this] { _player.Storage().SendToOutput(selected, Then()); });
}

void AccountPlay::SortStorage() {
    AfterLog([this] {
        StorageManager& storage = _player.Storage();
        const std::shared_ptr<ItemBag> equipment = storage.Default().Clone(), normal = storage.Normal().Clone(),
                                       use = storage.Use().Clone();
        bool merged = false;
        equipment->SortItems(true);
        normal->MergeItems(merged);
        use->MergeItems(merged);
        storage.SendToSyncStorage(*equipment, *normal, *use, merged, Then([=, &storage] {
            storage.Default().CopyFrom(*equipment);
            storage.Normal().CopyFrom(*normal);
            storage.Use().CopyFrom(*use);
        }));
    });
}

void AccountPlay::Expand() {
    constexpr int bagPrice = 10, storagePrice = 20;
    // The dearer price is asked of both, so the draw below can't pick what is too dear. With 15
    // crystals neither is tried.
    if (_player.Crystal() < storagePrice) return;
    if (OneIn(2))
        _player.Storage().SendToExpand(storagePrice, Then());
    else
        _player.CrystalMgr().SendToExpandInvenSlot(bagPrice, Then());
    Await();
}

void AccountPlay::Learn() {
    const ItemSlot* slot = AnySlot(_player.UseBag(), [](const ItemSlot& slot) {
        const Type type = slot.Item()->Desc()->_type;
        return type == Type::SKILL || type == Type::RECIPE || type == Type::QUEST;
    });
    if (!slot) return;
    // UseItem calls back without a reply, so Then is handed an empty one.
    _player.Current()->UseItem(slot->Item(), [=, this] { Then()({}); });
    Await();
}

void AccountPlay::OpenTreasure() {
    constexpr int price = 10, gold = 300;
    CrystalManager::RewardItems items;
    for (int i = 0; i < 3; ++i) {
        const Find& find = Well512::Pick(finds);
        // Four slots are asked for each find, as all three may go to the same bag.
        if (FreeSlots(_player.GetItemBag(find.type)) < 4 || _player.Crystal() < price) return;
        items.Add(InventoryManager::MakeNewItem(find.type, find.id), find.most);
    }
    const auto open = [=, this] {
        _player.CrystalMgr().SendTreasureBoxOpen(price, 1, gold, items, Then());
        // The hero doesn't stand still until the answer comes.
        for (const auto& [item, count] : items) {
            // The treasure is still on its way and must find room: with three items, what is
            // picked up meanwhile needs six free slots in its bag.
            if (FreeSlots(_player.GetItemBag(item->Desc()->_type)) < 2 * std::ssize(items)) continue;
            for (const auto& [slot, more] : _player.AddItemLikeServer(item, Well512::Next(1, count + 1)))
                _log.AddUserlog(Userlog::ItemAdd(*slot->Item(), more), true);
        }
    };
    _player.CrystalMgr().SendTreasureBoxReady(open, {});
    Await();
}

void AccountPlay::ReadMail() {
    Mailbox& mailbox = Mailbox::Instance();
    mailbox.SendToCheckNewMails([this, &mailbox] {
        if (mailbox.Mails().empty() || FreeSlots(_player.NormalBag()) < 1) return;
        mailbox.SendToReceiveMails(mailbox.Mails(), [this] { Then()({}); });
    });
    Await();
}

void AccountPlay::HandInQuest() {
    constexpr int board = 1001;
    QuestManager& quests = _player.Quest();
    // Shared with SendToQuestboardOpen, so handIn sees the list as it stands when the answer comes
    // and not as it was here.
    const auto ids = std::make_shared<std::vector<int>>(quests.PickupQuests(board, _player.Level()));
    const auto handIn = [=, &quests, this] {
        if (ids->empty() || quests.DailyQuestCount() < 1) return;
        const int id = Well512::Pick(*ids);
        if (!quests.IsCurrentQuest(id) && !quests.AddQuest(id)) return;
        const QuestObjectiveDescriptor& objective = TableManager::Instance().FindQuest(id)->_objectives.front();
        const QuestConditionDescriptor* condition = objective._condition.get();
        const QuestRewardDescriptor* reward = objective._reward.get();
        int has;
        if (condition && condition->_type == QuestConditionType::DELIVER_ITEM &&
            !_player.HasItemLikeServer(condition->_itemId, condition->_itemType, condition->_count, has, false))
            return;
        QuestManager::RewardItems items;
        if (reward)
            for (const auto& item : reward->_items) {
                if (!_player.CanAddItem(item._type, item._id, item._count)) return;
                items.Add(InventoryManager::MakeNewItem(item._type, item._id), item._count);
            }
        // The sync goes first, so that the server knows of a quest just accepted before it is to
        // complete it. condition and reward point into the tables, which outlast the callbacks.
        quests.SendToSyncQuest(
            [=, &quests, this] { quests.SendToQuestboardComplete(id, condition, reward, items, Then()); });
    };
    quests.SendToQuestboardOpen(ids, handIn);
    Await();
}

void AccountPlay::Rest() {
    // 500 gold for each level: 6000 at level 12.
    const int gold = _player.Level() * 500;
    if (gold > _player.Gold()) return;
    _player.CrystalMgr().SendToRest(gold, Then());
    Await();
}
