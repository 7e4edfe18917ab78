/*
 * Looks after the hero through the screens alone: the free functions read the account and the
 * tables to decide what is worth doing, and the methods then tap their way to it. Touch lets the
 * game settle after a tap, so the next decision sees the changed bags and gold. The loops lean on
 * this, because they judge the account afresh on each round and end when nothing is left to gain.
 * Sheets and popups open on top of one another, and Press goes to the topmost.
 */
#include "support/Outfitter.h"

#include <gtest/gtest.h>

#include <set>

#include "account/heroes/SkillItem.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "engine/ui/Pointer.h"
#include "screens/character/shop/ShopLevel.h"
#include "screens/character/skills/SkillRowUI.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/bag/ShopInventoryPopup.h"
#include "screens/items/cells/EquipSlotUI.h"
#include "screens/items/workshop/Recipes.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "support/Touch.h"

namespace {

using Gear = EquippableItemDescriptor;
using BodyPart = Gear::EquipPart;

constexpr float ARMOUR_PER_ATTACK = 5;  // what a point of attack is worth
constexpr float LEAST_GAIN = 1;         // for which it opens its purse

Character& PlayedHero() { return *EgoPlayer::Instance().Current(); }

bool MayUse(const ItemDescriptor& item) {
    const EgoPlayer& account = EgoPlayer::Instance();
    return (item._limitClass == ActorClass::ALL || item._limitClass == account.CurrentClass()) &&
           item._limitLevel <= account.Level();
}

// Gear

const Gear* GearIn(const ItemSlot& slot) {
    // Null stands for an empty slot as well as for an item that isn't gear; WorthOf and GainOf
    // take it and answer 0.
    return slot.IsEmpty() ? nullptr : dynamic_cast<const Gear*>(slot.Item()->Desc());
}

float WorthOf(const Gear* gear) {
    if (!gear) return 0;
    // The mean of the four attack bounds, weighted, plus the mean armour and half a point for each
    // option. Attack 4, 6, 8 and 10 gives 5 * 28 / 4 = 35; armour 10 to 20 adds 15 and two options
    // add 1, which makes 51.
    const auto attack = static_cast<float>(gear->_atkMinMin + gear->_atkMinMax + gear->_atkMaxMin + gear->_atkMaxMax);
    return ARMOUR_PER_ATTACK * attack / 4 + static_cast<float>(gear->_defMin + gear->_defMax) / 2 +
           static_cast<float>(gear->_optionPassiveIds.size()) / 2;
}

// How much better it is than all that it would take the place of.
float GainOf(const Gear* gear) {
    if (!gear || !MayUse(*gear)) return 0;
    const auto worn = [](BodyPart part) { return GearIn(*PlayedHero().EquipBag().GetSlot(static_cast<int>(part))); };
    const Gear* weapon = worn(BodyPart::R_HAND);
    const float worth = WorthOf(gear);
    // A weapon for both hands drives out whatever either hand holds: worth 60 against a sword of
    // 40 and a shield of 15, it gains 5. An empty hand counts 0.
    if (gear->_part == BodyPart::B_HAND) return worth - WorthOf(weapon) - WorthOf(worn(BodyPart::L_HAND));
    // The other way round, a piece for the left hand costs the hero the two-handed weapon, which
    // sits in the slot of the right hand.
    if (gear->_part == BodyPart::L_HAND && weapon && weapon->_part == BodyPart::B_HAND) return worth - WorthOf(weapon);
    // A ring is entered for the left finger, but loses nothing while the right one is free.
    if (gear->_part == BodyPart::L_FINGER && !worn(BodyPart::R_FINGER)) return worth;
    return worth - WorthOf(worn(gear->_part));
}

const ItemSlot* BestInBag() {
    // Stays null unless something gains more than 0. Of equal gains the first slot wins, as only a
    // greater one replaces it.
    const ItemSlot* best = nullptr;
    for (const auto& slot : EgoPlayer::Instance().DefaultBag().Slots())
        if (GainOf(GearIn(*slot)) > (best ? GainOf(GearIn(*best)) : 0)) best = slot.get();
    return best;
}

// Skills

int SkillButtonCount() {
    return TableManager::Instance()
        .FindLevel(PlayedHero().Desc()->_levelSetId, EgoPlayer::Instance().Level())
        ->_skillSlot;
}

bool TeachesSomething(const ItemDescriptor& item) {
    const auto* book = dynamic_cast<const UsableItemDescriptor*>(&item);
    if (!book || book->_type != ItemDescriptor::ItemType::SKILL || !MayUse(*book)) return false;
    // A skill that the hero has already makes its book useless. The cast relies on the skill bag
    // holding nothing but SkillItems.
    return std::ranges::none_of(PlayedHero().SkillBag().Slots(), [&](const auto& slot) {
        return !slot->IsEmpty() && static_cast<const SkillItem&>(*slot->Item()).BaseSkillId() == book->_skillSetId;
    });
}

std::vector<const ItemSlot*> UnreadBooks() {
    std::vector<const ItemSlot*> books;
    for (const auto& slot : EgoPlayer::Instance().UseBag().Slots())
        if (!slot->IsEmpty() && TeachesSomething(*slot->Item()->Desc())) books.push_back(slot.get());
    return books;
}

// Shops

std::vector<const ItemDescriptor*> AffordableGoods(int shopId) {
    // Each good is affordable by itself, not all together: with 100 gold, two goods at 60 are both
    // listed. Buyers therefore look at the gold again before each purchase. What costs crystal is
    // left out.
    std::vector<const ItemDescriptor*> goods;
    for (const ShopGoodsData& good : ShopLevel::Of(shopId).row->_itemList)
        if (const ItemDescriptor* item = TableManager::Instance().FindItem(good.Type, good.Id);
            item->_crystal == 0 && item->_value <= EgoPlayer::Instance().Gold())
            goods.push_back(item);
    return goods;
}

// The row that names the price of a shop's next level, if the player has the level and the gold for it.
const ShopLevelDescriptor* NextStepOf(int shopId) {
    const ShopLevel shop = ShopLevel::Of(shopId);
    const EgoPlayer& account = EgoPlayer::Instance();
    // The current row holds the price of the step up, so the last level has none to offer.
    // Materials aren't looked at here; Upgrade does that.
    const bool isInReach = shop.level < shop.levelCount && shop.row->_limitLevel <= account.Level() &&
                           shop.row->_levelUpGold <= account.Gold();
    return isInReach ? shop.row : nullptr;
}

}  // namespace

Outfitter::Outfitter() : _manager(*SceneManagerGame::Instance()) {}

// Screens

void Outfitter::Settle() const {
    constexpr int QUIET_FRAMES = 5;  // in which a screen opens or closes
    for (int quiet = 0, frames = 0; quiet < QUIET_FRAMES; ++frames) {
        // At 0.08 s a frame this is about 80 s of game time.
        if (frames > 1000) throw std::runtime_error("the wait never ends");
        engine::Runtime::Current().Frame(0.08f);
        const bool waits = NetworkManager::Instance()->HasRequests() || _manager.IsWaiting();
        // One waiting frame starts the count anew, since an answer may open a screen or send the
        // next request.
        quiet = waits ? 0 : quiet + 1;
    }
}

// A tap that misses ends the test: it would miss for ever.
void Outfitter::Touch(engine::Object& object) const {
    Finger::Down(Finger::MiddleOf(object));
    // Asked while the finger is still down, so that a covered button is reported before the tap is
    // completed on something else.
    if (ui::Pointer::Current().HitObject() != &object) throw std::runtime_error("no way to " + object.Path());
    Finger::Up();
    Settle();
}

engine::Object& Outfitter::Screen() const {
    engine::Object* top = TopScreen();
    if (!top) throw std::runtime_error("no screen is open");
    return *top;
}

void Outfitter::Press(const std::string& button) const { Touch(Screen().Part("Background/" + button)); }

// Goes back to the first page before it searches, as the grid may stand on a later one. The sheet
// opens by a tap on the first cell that passes the test.
void Outfitter::OpenSheet(SlotManagerPopup& grid, engine::Object& pageButtons, const Test& isIt) const {
    while (grid.PageIndex() > 0) Touch(pageButtons.Part("BackwardButton"));
    for (int page = 0; page < grid.PageCount(); ++page) {
        // Cells below the host may belong to another grid or be switched off, hence the checks;
        // the test is only run on a cell with an item.
        for (ItemSlotUI* cell : grid.Host().GetAllInChildren<ItemSlotUI>())
            if (cell->Manager() == &grid && cell->Host().ActiveInScene() && cell->Item() && isIt(*cell->Slot()))
                return Touch(cell->Host());
        Touch(pageButtons.Part("ForwardButton"));
    }
    throw std::runtime_error(grid.Host().Name() + " doesn't show the item");
}

void Outfitter::OpenSheet(const ItemSlot& bagSlot) const {
    const auto& bags = _account.ItemBags();
    // Tabs are named from 1 in the order of the account's bags, so the bag at index 0 is Tab1. The
    // slot has to belong to one of these bags.
    const auto tab = std::ranges::find(bags, bagSlot.Manager(), &std::unique_ptr<ItemBag>::get) - bags.begin();
    Press("InventoryBackground/Tab" + std::to_string(tab + 1));
    InventoryPopup& bag = *InventoryPopup::Shared();
    // Compares the slot itself and not its item, so a second piece of the same kind isn't taken
    // for it.
    OpenSheet(bag, bag.Part("Background"), [&](const ItemSlot& slot) { return &slot == &bagSlot; });
}

// The hero

bool Outfitter::HasBetterGear() {
    const ItemBag& bag = EgoPlayer::Instance().DefaultBag();
    return BestInBag() && bag.GetUsedSlotCount() < bag.MaxSlotNumber();  // a shield may have to go there
}

void Outfitter::WearTheBest(engine::Object& bagButton) {
    if (!HasBetterGear()) return;
    Touch(bagButton);
    while (HasBetterGear()) {
        // Noted before the taps, because wearing it changes the slot and with it what BestInBag
        // finds.
        const auto piece = BestInBag()->Item();
        OpenSheet(*BestInBag());
        Press("UseButton");
        // Besides reporting, this leaves the method: a piece that stayed in the bag would be the
        // best again, and the loop would go on.
        ASSERT_TRUE(PlayedHero().EquipBag().FindItem(piece->Id())) << piece->Desc()->_name << " isn't worn";
    }
    Press("CloseButton");
}

void Outfitter::TakeAllOff(engine::Object& bagButton) {
    Touch(bagButton);
    for (EquipSlotUI* cell : Screen().Part("Background/EquipmentPanel").GetAllInChildren<EquipSlotUI>()) {
        if (!cell->Item()) continue;
        Touch(cell->Host());
        Press("UseButton");
    }
    Press("CloseButton");
}

void Outfitter::Learn(engine::Object& bagButton, engine::Object& skillButton) {
    const ItemBag& skills = PlayedHero().SkillBag();
    while (skills.GetUsedSlotCount() < SkillButtonCount() && !UnreadBooks().empty()) {
        // The number of skills known is also the index of the next one: with two learned, the new
        // skill is expected in slot 2 and goes to the button named Slot3.
        const int button = skills.GetUsedSlotCount();
        Touch(bagButton);
        OpenSheet(*UnreadBooks().front());
        Press("UseButton");
        Press("CloseButton");  // of the skill's sheet,
        Press("CloseButton");  // and of the bag
        Touch(skillButton);
        for (SkillRowUI* row : Screen().GetAllInChildren<SkillRowUI>())
            if (row->Slot() == skills.GetSlot(button)) Touch(row->Host());
        Press("SkillEquip/EquipSlots/Slot" + std::to_string(button + 1));
        Press("CloseButton");
        ASSERT_TRUE(PlayedHero().GetSkillDescBySlotIndex(button)) << "the new skill has no button";
    }
}

// Shops

void Outfitter::Trade(const std::function<void()>& business) const {
    // The business has to close whatever it opens above the trade popup, since the last press
    // closes the screen on top.
    Touch(Screen().Part("Controls/TradeButton"));
    business();
    Press("CloseButton");
}

void Outfitter::Buy(const ItemDescriptor& good, int count) const {
    const int gold = _account.Gold();
    Trade([&] {
        ShopInventoryPopup& shelf = InventoryPopup::Shared()->ShopPanel();
        OpenSheet(shelf, shelf.Part("PageSets"), [&](const ItemSlot& slot) { return slot.Item()->Desc() == &good; });
        Press("UseButton");
        // What doesn't stack is sold without asking for a number, so count has to be 1 for it; the
        // gold is checked against count below.
        if (good._stackCount < 2) return;
        // The number starts at 1, so four pieces take three presses.
        for (int more = 1; more < count; ++more) Press("ForwardButton");
        Press("ConfirmButton");
    });
    EXPECT_EQ(_account.Gold(), gold - count * good._value) << good._name;
}

void Outfitter::SellSpares() {
    const auto sell = [this](const ItemSlot& slot) {
        OpenSheet(slot);
        Press("UseButton");
        Press("ConfirmButton");
    };
    Trade([&] {
        // Gear above the hero's level is kept for later. Gear of another class gains 0 and goes,
        // as does a double of what is worn.
        for (const auto& slot : _account.DefaultBag().Slots())
            if (const Gear* gear = GearIn(*slot); gear && gear->_limitLevel <= _account.Level() && GainOf(gear) <= 0)
                sell(*slot);
        // Only plain consumables go; skill books lie in the same bag and are left for Learn.
        for (const auto& slot : _account.UseBag().Slots())
            if (!slot->IsEmpty() && slot->Item()->Desc()->_type == ItemDescriptor::ItemType::USE) sell(*slot);
    });
}

// The best weapon first; then, one for each part of the body, what gives the most for its price.
void Outfitter::BuyGear(int shopId) {
    std::vector<const Gear*> wishes;
    for (const ItemDescriptor* good : AffordableGoods(shopId))
        if (const auto* gear = dynamic_cast<const Gear*>(good); GainOf(gear) >= LEAST_GAIN) wishes.push_back(gear);
    // Weapons are ranked by their bare gain, the rest by gain per gold: a sword that gains 20
    // counts 20, while a helmet that gains 10 for 200 gold counts 0.05.
    std::ranges::stable_sort(wishes, std::greater(), [](const Gear* gear) {
        return gear->IsWeapon() ? GainOf(gear) : GainOf(gear) / static_cast<float>(gear->_value);
    });
    // Gains are measured against what is worn, and nothing is put on while shopping. Without this
    // set, two pieces for one part could both be bought.
    std::set<BodyPart> bought;
    for (const Gear* gear : wishes) {
        const bool needsBothHands = gear->_part == BodyPart::B_HAND;
        const BodyPart part = needsBothHands ? BodyPart::R_HAND : gear->_part;
        // The gold is checked first, so that a piece which is too dear doesn't reserve its part
        // and shut out a cheaper one.
        if (gear->_value > _account.Gold() || !bought.insert(part).second) continue;
        if (needsBothHands) bought.insert(BodyPart::L_HAND);
        Buy(*gear);
    }
}

// The cheapest, for the buttons that are still empty.
void Outfitter::BuyBooks(int shopId) {
    // One book for each empty button: three buttons and one skill make two. The count falls only
    // for a book that passed the other checks, as it comes last in the condition.
    int wanted = SkillButtonCount() - PlayedHero().SkillBag().GetUsedSlotCount();
    auto goods = AffordableGoods(shopId);
    std::ranges::stable_sort(goods, {}, &ItemDescriptor::_value);
    for (const ItemDescriptor* good : goods)
        if (TeachesSomething(*good) && good->_value <= _account.Gold() && wanted-- > 0) Buy(*good);
}

void Outfitter::BuyMaterials(int shopId, int forShopId) {
    const ShopLevelDescriptor* step = NextStepOf(forShopId);
    if (!step) return;
    // Buys what is missing in one go or not at all: 10 needed and 4 owned makes 6, which at 30
    // gold each takes 180 gold in hand.
    for (const CraftMaterialDescriptor& need : step->_needItems)
        for (const ItemDescriptor* good : AffordableGoods(shopId))
            if (const int count = need._itemCount - OwnedCount(need); good->_type == need._itemType &&
                                                                      good->_id == need._itemId && count > 0 &&
                                                                      count * good->_value <= _account.Gold())
                Buy(*good, count);
}

void Outfitter::Upgrade(int shopId) {
    const ShopLevelDescriptor* step = NextStepOf(shopId);
    const auto isThere = [](const CraftMaterialDescriptor& need) { return OwnedCount(need) >= need._itemCount; };
    if (!step || !std::ranges::all_of(step->_needItems, isThere)) return;
    Touch(Screen().Part("ChatWindow/UpgradeButton"));
    Settle();  // reads what it costs
    Press("UpgradeButton");
    // A shop that has risen stands on another row of the table, so the same row means that nothing
    // happened.
    EXPECT_NE(ShopLevel::Of(shopId).row, step) << "the builders didn't come";
}
