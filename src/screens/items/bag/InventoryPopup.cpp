/*
 * Runs the inventory screen: four bags on tabs, a side panel that depends on the mode, and the
 * choosing of many items to sell or drop. The mode, the open tab with its bag, and the choice are
 * the shared state; nearly every action changes one of these and ends in Sync, which first cleans
 * the choice and then redraws the whole screen. SetupMode has to come before Setup, which reads
 * the mode to pick a tab. Sorting and selling go to the server and finish in callbacks.
 */
#include "screens/items/bag/InventoryPopup.h"

#include <algorithm>

#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "account/log/UserlogManager.h"
#include "core/EventManager.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "screens/items/bag/BagActions.h"
#include "screens/items/bag/EquipmentPopup.h"
#include "screens/items/bag/ShopInventoryPopup.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/dialogs/ItemMultiSellPopup.h"
#include "screens/items/dialogs/ItemRaritySellPopup.h"
#include "shell/OpenPopup.h"

using engine::Bind;
using engine::Localized;
using OpenMode = SlotManagerPopup::OpenMode;

namespace {

REGISTER_COMPONENT(InventoryPopup);

constexpr const char* EQUIPMENT_PANEL = "Background/EquipmentPanel";
constexpr const char* AVATAR_PANEL = "Background/AvatarPanel";
constexpr const char* SHOP_PANEL = "Background/ShopInventoryPanel";
// The panels that share one place: ShowPanels leaves just one of them on.
constexpr const char* PANELS[] = {EQUIPMENT_PANEL, AVATAR_PANEL, SHOP_PANEL};

// The account has its bags in the order of the tabs.
ItemBag& Bag(int tab) { return *EgoPlayer::Instance().ItemBags()[tab]; }

const char* TitleKey(OpenMode mode) {
    switch (mode) {
        case OpenMode::TRADE_SELL:
        case OpenMode::TRADE_BUY:
            return "BAG_TITLE_TRADE";
        case OpenMode::ITEM_ENHANCE:
            return "BAG_TITLE_ENHANCE";
        case OpenMode::SPINEL_ENCHANT:
            return "BAG_TITLE_GEMS";
        default:
            return "HUD_BAG";
    }
}

// Read from the tables at each call, so the question and the purchase both work with the price of
// their moment.
int ExpansionPrice() { return economy::BagsPrice(TableManager::Instance()); }

template <class Test>
void LeaveOut(ItemBag::SlotCounts& chosen, Test unfit) {
    // Walks a copy, because Remove changes the choice itself and would upset a loop over it.
    for (const auto& [slot, count] : ItemBag::SlotCounts(chosen))
        if (unfit(*slot, count)) chosen.Remove(slot);
}

}  // namespace

void InventoryPopup::DispatchRefresh() {
    EventManager::Instance().DispatchEvent({REFRESH_ITEM_SLOT, {{"InventorySlot", 1}}});
}

void InventoryPopup::Describe(engine::ClassInfo& as) {
    SlotManagerPopup::Describe(as);
    as.Method("OnClickInventoryTabButton", &InventoryPopup::OnClickInventoryTabButton);
    as.Method("SortItemSlots", &InventoryPopup::SortItemSlots);
    as.Method("OnClickSellButton", &InventoryPopup::OnClickSellButton);
    as.Method("OnClickTotalSellButton", &InventoryPopup::OnClickTotalSellButton);
    as.Method("OnClickDropButton", &InventoryPopup::OnClickDropButton);
    as.Method("OnClickExpandInventoryButton", &InventoryPopup::OnClickExpandInventoryButton);
}

// Opening and closing

InventoryPopup* InventoryPopup::Shared() {
    const engine::Object* screen = SceneManagerGame::Instance()->InventoryPopup();
    return screen ? screen->Get<InventoryPopup>() : nullptr;
}

InventoryPopup* InventoryPopup::Open(OpenMode mode, bool stageMode, bool skipTweening) {
    InventoryPopup* screen = Shared();
    if (!screen) return nullptr;
    // The mode comes first: Setup picks the tab by it, and OnEnable the title.
    screen->SetupMode(mode);
    screen->Setup(EgoPlayer::Instance().Current(), stageMode);
    SceneManagerGame::Instance()->PushModal(&screen->Host(), {.fade = true, .skipTweening = skipTweening});
    return screen;
}

void InventoryPopup::Setup(Character* hero, bool stageMode) {
    // Without a hero there are no worn bags to show, and the screen stays as it was.
    if (!hero) return;
    _stageMode = stageMode;
    AddPageCells();
    Part<EquipmentPopup>(EQUIPMENT_PANEL).Setup(&hero->EquipBag());
    Part<EquipmentPopup>(AVATAR_PANEL).Setup(&hero->AvatarEquipBag());
    // Enhancing and setting gems start from a piece of equipment, so they open on that tab; the
    // other modes return to the last one.
    const bool picksEquipment = _mode == OpenMode::ITEM_ENHANCE || _mode == OpenMode::SPINEL_ENCHANT;
    TurnToTab(picksEquipment ? static_cast<int>(TabType::EQUIP) : _curTab);
}

void InventoryPopup::SetupMode(OpenMode mode) {
    _mode = mode;
    // The costume panel needs no mode from here, as it is shown in INVENTORY only.
    Part<EquipmentPopup>(EQUIPMENT_PANEL).SetupMode(mode);
}

ShopInventoryPopup& InventoryPopup::ShopPanel() const { return Part<ShopInventoryPopup>(SHOP_PANEL); }

void InventoryPopup::OnEnable() {
    EgoPlayer::Instance().Inven().SetHasNews(false);
    UserlogManager::Instance().SendToSyncUserlog(true);
    PopupBase::OnEnable();
    // The panels are popups of their own inside this one, and need the same manager.
    for (const char* panel : PANELS) Part<PopupBase>(panel).SetManager(Manager());
    Text("Background/TitleLabel", Localized(TitleKey(_mode)));
    EventManager& bus = EventManager::Instance();
    bus.AddEventListener(REFRESH_ITEM_SLOT, Bind(this, &InventoryPopup::RefreshItemSlot));
    bus.AddEventListener(Player::EGO_CHARACTER_CHANGED, Bind(this, &InventoryPopup::OnEgoCharacterChanged));
    Sync();
    // When the opening tween is skipped the model is shown here; otherwise OnStartTweenFinished
    // does it.
    if (_skipTweening) ShowModel();
}

void InventoryPopup::OnStartTweenFinished() {
    PopupBase::OnStartTweenFinished();
    ShowModel();
}

void InventoryPopup::Close() {
    // Only the bag that is open on closing loses its marks for new things; the other tabs keep
    // theirs for the next visit.
    if (_itemBag)
        for (const auto& slot : _itemBag->Slots()) slot->SetIsNew(false);
    UserlogManager::Instance().SendToSyncUserlog(true);
    PopupBase::Close();
}

void InventoryPopup::OnDisable() {
    // The screen is used again, so a choice must not live on into the next opening.
    _multiSelectMode = false;
    _multiSelectDict.clear();
    _modelController.Close();
    EventManager& bus = EventManager::Instance();
    // These must mirror the listeners added in OnEnable, with the same object and method.
    bus.RemoveEventListener(REFRESH_ITEM_SLOT, Bind(this, &InventoryPopup::RefreshItemSlot));
    bus.RemoveEventListener(Player::EGO_CHARACTER_CHANGED, Bind(this, &InventoryPopup::OnEgoCharacterChanged));
}

// What it shows

void InventoryPopup::Sync() {
    // There is no bag until a Setup with a hero has turned to a tab.
    if (!_itemBag) return;
    // What was chosen may have been locked, or used up, since.
    LeaveOut(_multiSelectDict, [](const ItemSlot& slot, int count) {
        // Emptiness is tested first, as the lock is asked of the item. A slot with too few left
        // goes out whole: if 5 were chosen and 3 remain, the choice is not cut to 3.
        return slot.IsEmpty() || slot.Count() < count || slot.Item()->IsLocked();
    });
    ShowPanels();
    ShowTabs();
    ShowSelection();
    RefreshInventory();
}

void InventoryPopup::ShowModel() {
    const Character* hero = EgoPlayer::Instance().Current();
    // While trading, the shop's panel takes the side where the hero would stand.
    if (!hero || IsTrading()) return;
    _modelController.Setup(&Host(), hero->BaseInstance(), Find("Background/ModelPoint"));
    _modelController.UpdateModelPosition();
}

void InventoryPopup::ShowPanels() {
    // Outside the mode INVENTORY the costume tab still has the equipment beside it.
    const bool costumes = _mode == OpenMode::INVENTORY && _curTab == static_cast<int>(TabType::AVATAR);
    const char* shown = IsTrading() ? SHOP_PANEL : costumes ? AVATAR_PANEL : EQUIPMENT_PANEL;
    // With a string_view on one side this compares the text of the paths, not the pointers.
    for (const std::string_view panel : PANELS) Part(panel).SetActive(panel == shown);
    // Hidden panels are not brought up to date; each is synced when its turn comes.
    Part<PopupBase>(shown).Sync();
}

void InventoryPopup::ShowTabs() {
    for (int i = 0; i < TAB_COUNT; ++i) {
        const auto isNew = [](const auto& slot) { return !slot->IsEmpty() && slot->IsNew(); };
        // Gems go into equipment only, so that mode leaves a single tab.
        Tab(i).SetActive(_mode != OpenMode::SPINEL_ENCHANT || i == static_cast<int>(TabType::EQUIP));
        Tab(i).Part("NewIcon").SetActive(std::ranges::any_of(Bag(i).Slots(), isNew));
        ShowTabLook(Tab(i), i == _curTab);
    }
}

// In a shop things are chosen to be sold, elsewhere to be thrown away.
void InventoryPopup::ShowSelection() {
    // Sorting would replace the slots that a choice points to, so the button goes while choosing.
    Part("Background/InventoryBackground/SortButton").SetActive(_mode == OpenMode::INVENTORY && !_multiSelectMode);
    Part("Background/DropButton").SetActive(!IsTrading());
    Part("Background/DropButton/Overlay").SetActive(_multiSelectMode);
    ShopInventoryPopup& shop = ShopPanel();
    shop.Part("SellButton/Overlay").SetActive(_multiSelectMode);
    shop.Part("TotalValue").SetActive(_multiSelectMode);
    // Selling all up to a rarity is offered for equipment alone.
    shop.Part("TotalValue/AllSell").SetActive(_curTab == static_cast<int>(TabType::EQUIP));
    // Cleaned by Sync beforehand, the choice holds only filled slots here, and an empty one gives
    // 0.
    shop.SetTotalSellValue(SellValue(_multiSelectDict));
}

void InventoryPopup::RefreshInventory() {
    // Rounds up, so a page that is partly used counts in full: if a page had 20 cells, 50 slots
    // would give (50 + 19) / 20 = 3. Below MAX_PAGE one page is added, at the limit none.
    const int pages = (_itemBag->MaxSlotNumber() + MAX_ITEM_SLOT - 1) / MAX_ITEM_SLOT;
    _pages.SetEntries((pages < MAX_PAGE ? pages + 1 : pages) * MAX_ITEM_SLOT);  // the one more offers more room
    const bool lacksSlots = ShowPage(_multiSelectDict);
    Part("Background/Expand").SetActive(lacksSlots && _itemBag->MaxSlotNumber() < economy::LARGEST_BAG);
    // A cell may have no slot behind it, as on the page beyond the bag's room; it then shows no
    // mark.
    for (const auto& cell : _slots) cell->SetNewIcon(cell->Slot() && cell->Slot()->IsNew());
    Text("Background/PageLabel", _pages.Label());
}

void InventoryPopup::RefreshItemSlot(CustomEvent& event) {
    // The same event without this argument is meant for others and is passed over.
    if (event.Has("InventorySlot")) Sync();
}

void InventoryPopup::OnEgoCharacterChanged(CustomEvent& event) {
    // The new hero has other worn bags, so the panels are set up anew; the stage mode stays as it
    // was. The model follows at once, since no tween will finish to call for it.
    Setup(event.Get<Character*>("character"), _stageMode);
    ShowModel();
}

// Tabs

engine::Object& InventoryPopup::Tab(int index) const {
    // Tabs count from 0 in the code and from 1 in the scene: index 0 is Tab1.
    return Part("Background/InventoryBackground/Tab" + std::to_string(index + 1));
}

// The button is known by its address, compared with each tab in turn.
void InventoryPopup::OnClickInventoryTabButton(engine::Object& selectedButton) {
    for (int i = 0; i < TAB_COUNT; ++i)
        if (&Tab(i) == &selectedButton) TurnToTab(i);
}

void InventoryPopup::TurnToTab(int index) {
    if (!_multiSelectMode) {  // a choice is of one bag
        // The page is saved before the tab changes. Going from page 2 of tab 0 to tab 1 stores 2
        // for tab 0 and takes up the page stored for tab 1; turning to the tab that is already
        // open keeps its page.
        _pageIndexSave[_curTab] = _pages.Index();
        _curTab = index;
        _pages.TurnTo(_pageIndexSave[index]);
        _itemBag = &Bag(index);
    }
    // While choosing, a click on a tab ends up here with tab and bag unchanged.
    Sync();
}

// Sorting

// It replaces every slot, so it never meets a choice: its button is away while there may be one.
void InventoryPopup::SortItemSlots() {
    if (std::ranges::any_of(EgoPlayer::Instance().ItemBags(), &ItemBag::GetUsedSlotCount)) ExecuteSort();
}

void InventoryPopup::ExecuteSort() {
    // The server must know all that is in the bags. In a dungeon more may come while it is being told.
    UserlogManager& log = UserlogManager::Instance();
    // Leaves while anything is unsent, and starts over when the log has gone out, until a pass
    // finds nothing left.
    if (log.HasAnyUserlogs()) return log.SendToSyncUserlog(false, Bind(this, &InventoryPopup::ExecuteSort));
    EgoPlayer& player = EgoPlayer::Instance();
    if (!MaySortAgain(player.LastInvenSortingTime)) return;

    // Clones are sorted and the player's bags stay as they are, so nothing has to be undone if the
    // callback never comes.
    std::array<std::shared_ptr<ItemBag>, TAB_COUNT> sorted;
    for (int i = 0; i < TAB_COUNT; ++i) sorted[i] = Bag(i).Clone();
    // The names follow the order of the tabs; swapping two would sort the wrong bag.
    const auto& [equipment, normal, use, avatar] = sorted;
    // Both merges are given this one flag, so it speaks for the two bags together.
    bool merged = false;
    equipment->SortItems(true);
    normal->MergeItems(merged);
    use->MergeItems(merged);
    avatar->SortItems(true);
    // The lambda copies the array of shared pointers, which keeps the clones alive until the
    // answer.
    player.Inven().SendToSyncInven(*equipment, *normal, *use, *avatar, merged, Bind(this, [this, sorted] {
        // Cleared before the copying, because the choice refers to slots that are about to be
        // replaced.
        _multiSelectDict.clear();
        for (int i = 0; i < TAB_COUNT; ++i) Bag(i).CopyFrom(*sorted[i]);
        Sync();
    }));
}

// Selling and throwing away many at once

void InventoryPopup::OnClickSellButton() { AskAboutSelection(Bind(this, &InventoryPopup::SellSelectedItems)); }

// Differs from selling only in the handler: the refusal and the questions are the same.
void InventoryPopup::OnClickDropButton() { AskAboutSelection(Bind(this, &InventoryPopup::DropSelectedSlots)); }

// The one button begins the choosing, and ends it.
void InventoryPopup::AskAboutSelection(engine::Handler<void()> agreed) {
    // With nothing chosen, a press switches the choosing on or off. With something chosen it goes
    // on to the question below, and the mode ends after the deed.
    if (_multiSelectDict.empty()) return SetMultiSelectMode(!_multiSelectMode);
    std::string refusal;
    // One piece with gems is enough to refuse them all. If there are several, the last one is
    // named; if there are none, the text stays empty.
    for (const auto& [slot, count] : _multiSelectDict)
        if (HasGems(*slot->Item())) refusal = GemsAreIn(*slot->Item());
    // Gold is told in a shop only. Elsewhere it is 0 and the popup speaks of dumping.
    Manager()->ShowItemMultiSellPopup({.confirmCallback = std::move(agreed),
                                       .gold = IsTrading() ? SellValue(_multiSelectDict) : 0,
                                       .dumpMode = !IsTrading(),
                                       .confirmRarity = AnyPrecious(_multiSelectDict),
                                       .refusal = std::move(refusal)});
}

void InventoryPopup::SetMultiSelectMode(bool enable) {
    _multiSelectMode = enable;
    // Cleared both ways: a new choice starts empty, and an ended one leaves nothing behind.
    _multiSelectDict.clear();
    Sync();
}

void InventoryPopup::SelectSlot(ItemSlotUI& target, int count) {
    // The base class handles the choice itself; the redraw brings the cells and the total up to
    // date.
    SlotManagerPopup::SelectSlot(target, count);
    Sync();
}

void InventoryPopup::OnClickTotalSellButton() {
    OpenPopup<ItemRaritySellPopup>("ItemRaritySellPopup", *_itemBag, Bind(this, &InventoryPopup::SellUnderRarity));
}

void InventoryPopup::SellUnderRarity(ItemDescriptor::ItemRarity highestRarity) {
    // The slots are gathered when this runs and not when the question is asked, as the bag may
    // change while the player thinks. The rarity is copied into it for that reason.
    const engine::Handler<void()> sell = Bind(this, [=, this] {
        _multiSelectDict = ItemRaritySellPopup::SlotsUpTo(*_itemBag, highestRarity);
        SellSelectedItems();
    });
    // Looks at a passing list, so the player's choice is still untouched if the answer is no.
    if (AnyPrecious(ItemRaritySellPopup::SlotsUpTo(*_itemBag, highestRarity)))
        AskAboutPrecious(*Manager(), sell);
    else
        sell();
}

void InventoryPopup::SellSelectedItems() {
    // The question may have stood open for a while; this drops what has been locked or used up
    // meanwhile.
    Sync();
    const auto sell = [this] {
        // What has no id of the server's by now is in none of its tables: with that it would refuse the others, too.
        LeaveOut(_multiSelectDict, [](const ItemSlot& slot, int) { return slot.Item()->NeedUpdate(); });
        // Nothing is left to sell, so the choosing ends without a request.
        if (_multiSelectDict.empty()) return SetMultiSelectMode(false);
        // The choosing ends only once the sale has been agreed; until then the choice stays.
        SellItems(_multiSelectDict, Bind(this, [this] { SetMultiSelectMode(false); }));
    };
    // The log goes first and the sale waits for its callback, so NeedUpdate is asked after the
    // server has been told of the items, not before.
    UserlogManager::Instance().SendToSyncUserlog(false, Bind(this, sell));
}

void InventoryPopup::DropSelectedSlots() {
    // Takes out what has changed since the question, so that only what is still there gets
    // dropped.
    Sync();
    EgoPlayer::Instance().Inven().DropItems(_multiSelectDict);
    // Sent straight after the dropping. No answer is waited for, and the choosing ends at once.
    UserlogManager::Instance().SendToSyncUserlog(true);
    SetMultiSelectMode(false);
}

// More room

void InventoryPopup::OnClickExpandInventoryButton() {
    // Only asks, and shows the price; nothing is spent before ExpandInvenSlot runs.
    Manager()->ShowAlertPopup({.title = Localized("EXPAND_INVENTORY"),
                               .message = Localized("EXPAND_INVENTORY_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = Bind(this, &InventoryPopup::ExpandInvenSlot),
                               .needCrystal = ExpansionPrice()});
}

void InventoryPopup::ExpandInvenSlot() {
    EgoPlayer& player = EgoPlayer::Instance();
    const int price = ExpansionPrice();
    // Having exactly the price is enough: with a price of 100, 100 crystals go on and 99 lead to
    // the shop for more.
    if (player.Crystal() < price) return Manager()->ShowInAppPopup();
    // Sync then counts the pages again and shows the new room.
    player.CrystalMgr().SendToExpandInvenSlot(price, Bind(this, &InventoryPopup::Sync));
}
