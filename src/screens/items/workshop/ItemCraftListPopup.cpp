/*
 * Sorts the recipes of a workshop by product into ten bags, one for each category, and shows one
 * of them at a time as a list. Show goes by the type of the NPC, and AddCraftData files a recipe
 * in the bag whose predicate accepts its product, with _craftDict leading from the slot back to
 * the recipe. The index of a bag is the same as that of its category in the catalogue, which
 * UpdateTabButtons relies on when a tab is tapped. After crafting, CraftingEffect plays the work
 * and opens the popup of the result.
 */
#include "screens/items/workshop/ItemCraftListPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "data/economy/CraftDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/ShopDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "screens/ActionEffect.h"
#include "screens/items/cells/CraftItemSlotUI.h"
#include "screens/items/sheet/ItemInfoBar.h"
#include "screens/items/sheet/ItemPopup.h"
#include "screens/items/sheet/ItemSheetCells.h"
#include "screens/items/workshop/ItemCraftPopup.h"
#include "screens/items/workshop/Recipes.h"
#include "shell/OpenPopup.h"

namespace {

REGISTER_COMPONENT(ItemCraftListPopup);
REGISTER_COMPONENT(ItemCraftResultPopup);

using NpcType = NpcDescriptor::NpcType;
using Type = ItemDescriptor::ItemType;
using Kind = ItemDescriptor::ItemKind;

constexpr int CATEGORY_SIZE = 240;

// Any one of the listed kinds is enough, but the type must match as well. Each instance is a plain
// function, so the catalogues can hold its address at compile time.
template <Kind... kinds>
bool IsEquipment(const ItemDescriptor& item) {
    return item._type == Type::EQUIPPABLE && ((item._kind == kinds) || ...);
}
template <Kind... kinds>
bool IsSupply(const ItemDescriptor& item) {
    return (item._type == Type::MATERIAL || item._type == Type::KEY) && ((item._kind == kinds) || ...);
}
// The millions of its id tell what a gem is for.
template <int millions>
bool IsGem(const ItemDescriptor& item) {
    // An id of 2'345'678 gives 2 and lands under icon_tab_spinelarmor.
    return item._type == Type::SPINEL && item._id / 1'000'000 == millions;
}

// How a workshop sorts its products.
struct Catalogue {
    struct Category {
        const char* icon;
        bool (*holds)(const ItemDescriptor&);
    };
    const char* tabs[ItemCraftListPopup::TAB_NUMBER];
    // Flat, with the five categories of the first tab before those of the second; their order must
    // suit the names in tabs.
    Category categories[ItemCraftListPopup::TAB_NUMBER * ItemCraftListPopup::CATEGORY_NUMBER];
};
constexpr Catalogue ARMOURY{{"WEAPON", "ARMOR"},
                            {{"icon_tab_sword", IsEquipment<Kind::SWORD, Kind::B_SWORD>},
                             {"icon_tab_axe", IsEquipment<Kind::AXE, Kind::B_AXE>},
                             {"icon_tab_bow", IsEquipment<Kind::BOW, Kind::LONGBOW>},
                             {"icon_tab_dagger", IsEquipment<Kind::DAGGER>},
                             {"icon_tab_shield", IsEquipment<Kind::SHIELD>},
                             {"icon_tab_helmet", IsEquipment<Kind::HELMET>},
                             {"icon_tab_armor", IsEquipment<Kind::ARMOR>},
                             {"icon_tab_legs", IsEquipment<Kind::LEGS>},
                             {"icon_tab_gloves", IsEquipment<Kind::GLOVE>},
                             {"icon_tab_shoes", IsEquipment<Kind::SHOES>}}};
constexpr Catalogue MINE{{"MATERIAL", "ACCESSORY_MG"},
                         {{"icon_tab_ingot", IsSupply<Kind::METAL, Kind::MATERIAL>},
                          {"icon_tab_leather", IsSupply<Kind::LEATHER>},
                          {"icon_tab_resource", IsSupply<Kind::JEWEL>},
                          {"icon_tab_brick", IsSupply<Kind::BRICK>},
                          {"icon_tab_etc", IsSupply<Kind::KEY>},
                          {"icon_tab_ring", IsEquipment<Kind::RING>},
                          {"icon_tab_necklace", IsEquipment<Kind::NECKLACE>},
                          {"icon_tab_spinelweapon", IsGem<1>},
                          {"icon_tab_spinelarmor", IsGem<2>},
                          {"icon_tab_spinelaccessory", IsGem<3>}}};

// Every NPC but the miner gets ARMOURY, the enchanter too, since FiledAs hands over the product
// that a recipe teaches to make.
const Catalogue& CatalogueOf(NpcType npc) { return npc == NpcType::MINER ? MINE : ARMOURY; }

// What decides where a product stands in the list. None for what this workshop doesn't offer.
const ItemDescriptor* FiledAs(const ItemDescriptor& product, NpcType npc) {
    if (npc == NpcType::BLACKSMITH || npc == NpcType::GUILD_MANAGER || npc == NpcType::MINER) return &product;
    // The enchanter writes the recipes that the player has yet to learn.
    const CraftDescriptor* taught = npc == NpcType::ENCHANTER ? TaughtRecipe(product) : nullptr;
    // A recipe the player already has drops out; one still to be learned is filed under what it
    // makes, so a recipe for a helmet stands among the helmets.
    return taught && !std::ranges::count(EgoPlayer::Instance().Recipes(), taught->_id) ? ProductOf(*taught) : nullptr;
}

CraftItemState GetStateInfo(const CraftDescriptor& recipe) {
    const auto owned = [](const CraftMaterialDescriptor& need) { return OwnedCount(need) >= need._itemCount; };
    return std::ranges::all_of(recipe._needItems, owned) ? CraftItemState::READY : CraftItemState::NOT_ENOUGH_MATERIALS;
}

// The names of the tabs end in their number, from 1.
int IndexOf(const engine::Object& tab) { return tab.Name().back() - '1'; }

}  // namespace

void ItemCraftListPopup::Describe(engine::ClassInfo& as) {
    SlotManagerPopup::Describe(as);
    as.Method("OnClickMainTab", &ItemCraftListPopup::OnClickMainTab);
    as.Method("OnClickSubTab", &ItemCraftListPopup::OnClickSubTab);
}

void ItemCraftListPopup::Setup(std::vector<const CraftDescriptor*> craftList, const ShopDescriptor& shopDesc) {
    _workshop = {std::move(craftList), &shopDesc};
}

void ItemCraftListPopup::Show() {
    const TableManager& tables = TableManager::Instance();
    const NpcDescriptor* npc = tables.NpcData().Find(_workshop->shopDesc->_npc);
    // An unknown NPC counts as NORMAL, for which FiledAs gives nothing, so all the categories stay
    // empty.
    _npcType = npc ? npc->_type : NpcType::NORMAL;
    _mode = OpenMode::INFORMATION;
    _selectedTab = 0;
    _selectedSubTab = {};

    // The keys point at slots inside the bags, so they must go together with the bags.
    _craftDict.clear();
    _categoryList.clear();
    while (std::ssize(_categoryList) < TAB_NUMBER * CATEGORY_NUMBER)
        _categoryList.push_back(std::make_unique<ItemBag>(CATEGORY_SIZE));
    // For these two, the recipes the player has learned join those of the shop; an id without data
    // is skipped.
    if (_npcType == NpcType::MINER || _npcType == NpcType::BLACKSMITH)
        for (const int id : EgoPlayer::Instance().Recipes())
            if (const CraftDescriptor* learned = tables.FindCraftData(id)) AddCraftData(*learned);
    for (const CraftDescriptor* recipe : _workshop->craftList) AddCraftData(*recipe);
    for (const auto& category : _categoryList) {
        // The bags start with CATEGORY_SIZE slots and are fitted to their content only once all
        // recipes are in; UpdateTabButtons takes a size of 0 as empty.
        category->SortItems(true);
        category->AdjustMaxSlotNumber();
    }

    Text("Background/ShopLabel", engine::Localized(_workshop->shopDesc->_name));
    UpdateTabButtons();
}

// Every recipe has an entry of its own, even where their products would lie on one stack.
void ItemCraftListPopup::AddCraftData(const CraftDescriptor& recipe) {
    const auto item = InventoryManager::MakeNewItem(recipe._craftItemType, recipe._craftItemId);
    if (!item)
        return engine::log::Error("CraftItem NOT FOUND !! itemType=" + EnumName(recipe._craftItemType) +
                                  ", itemId=" + std::to_string(recipe._craftItemId));
    item->SetTemporary(true);
    const ItemDescriptor* filed = FiledAs(*item->Desc(), _npcType);
    // When filed is null the loop doesn't run, and the recipe is left out without a message.
    for (std::size_t i = 0; filed && i < _categoryList.size(); ++i) {
        if (!CatalogueOf(_npcType).categories[i].holds(*filed)) continue;
        // A miner's entry shows how many pieces one crafting yields, say 10; elsewhere it stands
        // for 1.
        const int count = _npcType == NpcType::MINER ? recipe._itemCount : 1;
        // The slot that took the item is the key by which Sync and SelectSlot find the recipe;
        // without a slot there is no entry.
        if (const ItemSlot* entry = _categoryList[i]->PutItemInto(item, count)) _craftDict.Add(entry, &recipe);
    }
}

void ItemCraftListPopup::OnClickMainTab(engine::Object* tab) {
    // exchange stores the new index and gives back the old one, so a tap on the open tab redraws
    // nothing.
    if (std::exchange(_selectedTab, IndexOf(*tab)) != IndexOf(*tab)) UpdateTabButtons();
}

void ItemCraftListPopup::OnClickSubTab(engine::Object* tab) {
    // The sub tab is kept for each main tab, so coming back to a main tab shows the category last
    // open there.
    if (std::exchange(_selectedSubTab[_selectedTab], IndexOf(*tab)) != IndexOf(*tab)) UpdateTabButtons();
}

void ItemCraftListPopup::UpdateTabButtons() {
    constexpr float dim = 0.55f;
    const Catalogue& catalogue = CatalogueOf(_npcType);
    // Main tab 1 and sub tab 2 give 5 + 2 = 7, which is icon_tab_legs in ARMOURY and
    // icon_tab_spinelweapon in MINE.
    const int first = _selectedTab * CATEGORY_NUMBER, subTab = _selectedSubTab[_selectedTab];
    for (int i = 0; i < TAB_NUMBER; ++i) {
        auto& tab = Part<ui::Button>("Background/MainTab" + std::to_string(i + 1));
        tab.SetNormalSprite(i == _selectedTab ? "slice_tab_craft_lv1_enable" : "slice_tab_craft_lv1_disable");
        tab.Part<ui::Label>("Label").SetText(engine::Localized(catalogue.tabs[i]));
    }
    for (int i = 0; i < CATEGORY_NUMBER; ++i) {
        auto& tab = Part<ui::Button>("Background/SubTab" + std::to_string(i + 1));
        tab.SetNormalSprite(i == subTab ? "slice_tab_craft_lv2_enable" : "slice_tab_craft_lv2_disable");
        auto& icon = tab.Part<ui::Sprite>("icon");
        icon.SetName(catalogue.categories[first + i].icon);
        icon.SetColor(i == subTab ? Color{} : Color{dim, dim, dim, 1});
    }
    // This is the Setup of the base class, which takes the bag to show; the lines after it read
    // _itemBag and the new cells.
    Setup(_categoryList[first + subTab].get(), "Prefab/UI/Inventory/CraftItemSlot");
    Part("Background/EmptyLabel").SetActive(_itemBag->MaxSlotNumber() == 0);
    Sync();
}

void ItemCraftListPopup::Sync() {
    for (const auto& cell : _slots)
        if (const CraftDescriptor* recipe = _craftDict.Get(cell->Slot()))
            cell->Host().Get<CraftItemSlotUI>()->SetState(GetStateInfo(*recipe));
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
}

void ItemCraftListPopup::SelectSlot(ItemSlotUI& target, int) {
    if (const CraftDescriptor* recipe = _craftDict.Get(target.Slot()))
        OpenPopup<ItemCraftPopup>("ItemCraftPopup", this, *recipe);
}

// The item and the count are taken by value because the routine goes on after its caller has
// returned, over two waits of 6 seconds in all.
engine::Routine ItemCraftListPopup::CraftingEffect(std::shared_ptr<ItemBase> made, int count) {
    const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
    const engine::Ref<engine::Object> anvil = ResourceManager::Create("Prefab/Spine/blacksmith_enhance", &Host());
    if (anvil) anvil->Get<ui::Panel>()->SetSortingOrder(Depth() + 1);
    effect->Play("Craft");
    effect->Show("ui_blacksmith_enhance_process", Host());
    co_await engine::Seconds(4.3333f);
    if (anvil) anvil->Destroy();
    co_await engine::Seconds(1.6667f);
    effect->End();
    Sync();
    OpenPopupWith<ItemCraftResultPopup>({}, "ItemCraftResultPopup", made, count);
}

void ItemCraftResultPopup::Setup(std::shared_ptr<ItemBase> made, int count) {
    _made.SetItem(std::move(made), count);
    // The bar gets the address of _made, which is why the slot is a member and not a local.
    Part<ItemInfoBar>("Background/ItemInfoBar").Setup(&_made, nullptr);
    auto& grid = Part<ui::Grid>("Background/ScrollView/Grid");
    ItemSheetCells cells(grid);
    ItemPopup::AddValueCells(cells, *_made.Item());
    // The label shows only if AddValueCells has put nothing into the grid, so this must come after
    // it.
    Part("Background/Label").SetActive(grid.GetChildList().empty());
}
