/*
 * Shows one recipe with its product, its materials and a count, and requests the crafting. Setup
 * only stores the recipe and the list it came from; Sync rebuilds the sheet, works out the highest
 * count and starts again at 1. Cost multiplies by the current count, and both RefreshCountUI and
 * OnClickCraftButton go by it. When the answer comes, the page closes and the list behind it takes
 * over with the crafting effect.
 */
#include "screens/items/workshop/ItemCraftPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "core/ResourceManager.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "screens/items/bag/PreviewPopup.h"
#include "screens/items/cells/MaterialItemSlotUI.h"
#include "screens/items/sheet/ItemInfoBar.h"
#include "screens/items/sheet/ItemSheetCells.h"
#include "screens/items/workshop/ItemCraftListPopup.h"
#include "screens/items/workshop/Recipes.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(ItemCraftPopup);

// As often as the materials allow, and no more than make one stack. Nothing comes of nothing.
int MaxCraftCount(const CraftDescriptor& recipe, const ItemDescriptor& product) {
    // A stack of 10 and 3 pieces a crafting allow 3 times; max keeps an item count of 0 from
    // dividing by zero.
    int most = recipe._needItems.empty() ? 0 : product._stackCount / std::max(recipe._itemCount, 1);
    // The scarcest material decides: owning 9 where 4 are needed gives 2. A need of 0 brings the
    // result down to 0.
    for (const CraftMaterialDescriptor& need : recipe._needItems)
        most = std::min(most, need._itemCount > 0 ? OwnedCount(need) / need._itemCount : 0);
    return most;
}

// What is rolled stays below the upper end of its range.
std::string RangesText(const EquippableItemDescriptor& desc) {
    // 5 and 9 give 5~8, while 5 and 6 give just 5.
    const auto range = [](int min, int max) {
        return std::to_string(min) + (max - 1 > min ? "~" + std::to_string(max - 1) : "");
    };
    if (desc._atkMaxMax < 1) return Localized("Defense") + " " + range(desc._defMin, desc._defMax);
    return Localized("AttackMin") + " [" + range(desc._atkMinMin, desc._atkMinMax) + "] ~ " + Localized("AttackMax") +
           " [" + range(desc._atkMaxMin, desc._atkMaxMax) + "]";
}

// Cards are higher than the cells of the sheet: empty ones follow, for the room that so many rows of them take.
ui::Grid& AddItemListCell(ItemSheetCells& cells, int cards) {
    auto& list = cells.AddCell("ItemListCell")->Part<ui::Grid>("MaterialGrid");
    // Rounded up: 7 cards at 5 a line take 2 rows.
    const int rows = (cards + list.perLine - 1) / list.perLine;
    // The list's own cell already gives 32: for 2 rows of 100 each, six empty cells follow, which
    // makes 7 times 32 = 224 in all.
    for (float height = ItemSheetCells::HEIGHT; height < rows * list.cell.y; height += ItemSheetCells::HEIGHT)
        cells.AddLabelCell("");
    return list;
}

MaterialItemSlotUI& AddCard(ui::Grid& list, const std::string& name) {
    engine::Object& card = *ResourceManager::Create("Prefab/UI/Inventory/" + name, &list.Host());
    list.Reposition();
    return *card.Get<MaterialItemSlotUI>();
}

}  // namespace

void ItemCraftPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickCountForwardButton", &ItemCraftPopup::OnClickCountForwardButton);
    as.Method("OnClickCountBackwardButton", &ItemCraftPopup::OnClickCountBackwardButton);
    as.Method("OnClickPreviewButton", &ItemCraftPopup::OnClickPreviewButton);
    as.Method("OnChangedScrollBar", &ItemCraftPopup::OnChangedScrollBar);
    as.Method("OnClickCraftButton", &ItemCraftPopup::OnClickCraftButton);
}

void ItemCraftPopup::Setup(ItemCraftListPopup* itemCraftListPopup, const CraftDescriptor& craftDesc) {
    _itemCraftListPopup = itemCraftListPopup;
    _craftDesc = &craftDesc;
}

// What it shows

void ItemCraftPopup::Sync() {
    const ItemDescriptor* product = _craftDesc ? ProductOf(Recipe()) : nullptr;
    if (!product) return;
    Part<ItemInfoBar>("Background/ItemInfoBar").Setup(*product, Recipe()._itemCount);
    Part("Background/PreviewButton").SetActive(product->CanPreview());

    ItemSheetCells cells(Part<ui::Grid>("Background/ScrollView/Grid"));
    cells.Clear();
    AddProductCells(cells, *product);
    AddMaterialCells(cells);
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
    OnChangedScrollBar();

    _maxCraftCount = MaxCraftCount(Recipe(), *product);
    // Each Sync starts the count over at 1, even when the limit is 0; RefreshCountUI then keeps
    // the craft button off.
    _craftCount = 1;
}

void ItemCraftPopup::AddProductCells(ItemSheetCells& cells, const ItemDescriptor& product) {
    if (const ItemDescriptor* taught = TaughtProduct(product)) {
        cells.AddTitleCell(Localized("RECIPE_TARGET_ITEM"));
        MaterialItemSlotUI& card = AddCard(AddItemListCell(cells, 1), "MaterialItemSlotLarge");
        card.Setup(taught->_type, taught->_id, 0, 0);
        // Setting x to 0 moves the whole grid and not the card, as the card's parent is the host
        // of the grid.
        card.Host().Parent()->SetLocalPosition(card.Host().Parent()->LocalPosition() * vec3(0, 1, 1));  // in the middle
    } else if (product._type == ItemDescriptor::ItemType::SPINEL) {
        cells.AddLabelCell(Localized(product.GetLocalDescriptionKey()));
    } else if (const auto* equipment = dynamic_cast<const EquippableItemDescriptor*>(&product)) {
        cells.AddTitleCell(ItemSheetCells::StatTitle("EQUIPPMENT_STATE", *equipment));
        cells.AddLabelCell(RangesText(*equipment));
    } else {
        // Other products add no cells, not even the separator, and the sheet begins with the
        // materials.
        return;
    }
    cells.AddSeparateCell();
}

void ItemCraftPopup::AddMaterialCells(ItemSheetCells& cells) {
    cells.AddTitleCell(Localized("MATERIAL"));
    ui::Grid& list = AddItemListCell(cells, static_cast<int>(Recipe()._needItems.size()));
    for (const CraftMaterialDescriptor& need : Recipe()._needItems)
        AddCard(list, "MaterialItemSlot").Setup(need._itemType, need._itemId, need._itemCount, OwnedCount(need));
}

Price ItemCraftPopup::Cost() const {
    // A recipe costs either RP or gold: 300 gold at a count of 3 come to 900.
    if (Recipe().IsPaidInRp()) return {Currency::RP, Recipe()._needRp * _craftCount};
    return {Currency::GOLD, Recipe()._needGold * _craftCount};
}

void ItemCraftPopup::RefreshCountUI() {
    const Price cost = Cost();
    ShowPrice(Part<ui::Label>("Background/PriceInfo/PriceLabel"), cost);
    Text("Background/PriceInfo/Label", Localized(cost.currency == Currency::RP ? "REQUIRE_RP" : "CRAFT_COST"));
    // The button needs the materials for at least one crafting and the price of the chosen count.
    Part<ui::Button>("Background/CraftButton").SetEnabled(_maxCraftCount > 0 && cost.Affordable());
    Part("Background/CountLabel").SetActive(_maxCraftCount > 1);  // with its two buttons
    Text("Background/CountLabel", std::to_string(_craftCount));
}

// Touches

void ItemCraftPopup::OnClickCountForwardButton() { _craftCount = _craftCount < _maxCraftCount ? _craftCount + 1 : 1; }

// At a limit of 3 this goes 1, 3, 2, 1; the other button wraps from 3 back to 1.
void ItemCraftPopup::OnClickCountBackwardButton() { _craftCount = _craftCount > 1 ? _craftCount - 1 : _maxCraftCount; }

void ItemCraftPopup::OnClickPreviewButton() {
    OpenPopupWith<PreviewPopup>({}, "PreviewPopup", dynamic_cast<const AvatarItemDescriptor*>(ProductOf(Recipe())));
}

// The arrow tells that there is more below.
void ItemCraftPopup::OnChangedScrollBar() {
    const auto& bar = Part<ui::ScrollBar>("Background/ScrollBar");
    // A bar of size 0.5 at 0.3 shows the arrow; near the end, from 0.95 on, or with nearly all in
    // view it is hidden.
    Part("Background/DownArrow").SetActive(bar.Size() < 0.9f && bar.Value() < 0.95f);
}

void ItemCraftPopup::OnClickCraftButton() {
    const CraftDescriptor& recipe = Recipe();
    // Room is needed for the whole yield: 3 pieces at a count of 4 ask for 12.
    if (!EgoPlayer::Instance().CanAddItem(recipe._craftItemType, recipe._craftItemId, recipe._itemCount * _craftCount))
        return Manager()->ShowMessage(Localized("INVENTORY_IS_FULL"));
    if (!Cost().Affordable()) return;
    const int count = Recipe()._itemCount * _craftCount;
    // The page may be gone when the answer comes. Page and list are tested apart, so the list
    // still updates and plays the effect; count is copied since _craftCount may have changed by
    // then.
    const auto made = [=, page = engine::Ref(this), list = _itemCraftListPopup](const Json&,
                                                                                const std::shared_ptr<ItemBase>& item) {
        if (page) page->Close();
        if (!list) return;
        list->Sync();
        list->PlayCraftingEffect(item, count);
    };
    EgoPlayer::Instance().Inven().SendToCraftItem(Recipe(), _craftCount, made);
}
