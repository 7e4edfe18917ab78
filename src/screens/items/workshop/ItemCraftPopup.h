#pragma once

#include "engine/scene/Deferred.h"
#include "screens/items/cells/ItemLook.h"
#include "shell/PopupBase.h"

class CraftDescriptor;
class ItemCraftListPopup;
class ItemSheetCells;

// The page of a recipe: what it makes, what that takes, and how many of it the player wants. Once they are made it
// closes, and leaves the show to the list that opened it.
class ItemCraftPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(ItemCraftListPopup* itemCraftListPopup, const CraftDescriptor& craftDesc);
    void Sync() override;
    void OnFrame() override { RefreshCountUI(); }  // gold can be bought while the page is open

private:
    const CraftDescriptor& Recipe() const { return **_craftDesc; }
    void AddProductCells(ItemSheetCells& cells, const ItemDescriptor& product);
    void AddMaterialCells(ItemSheetCells& cells);
    void RefreshCountUI();
    Price Cost() const;

    void OnClickCountForwardButton();
    void OnClickCountBackwardButton();
    void OnClickPreviewButton();
    void OnChangedScrollBar();
    void OnClickCraftButton();

    engine::Ref<ItemCraftListPopup> _itemCraftListPopup;
    engine::Deferred<const CraftDescriptor*> _craftDesc{this, &ItemCraftPopup::Sync};
    int _craftCount = 1, _maxCraftCount = 0;
};
