#pragma once

#include <memory>
#include <string_view>

#include "engine/base/Handler.h"
#include "engine/ui/Pointer.h"
#include "screens/items/cells/SlotManagerPopup.h"

// The square cell that shows an item, or an amount of money, in every grid and list. A tap opens the item sheet or
// chooses the cell, as its grid wants it; a long press always tells about the item.
//
//     ItemSlotUI::Create(Part("Background/Rewards"))->Setup(record, 3);
//
// Every Setup draws at once, also on a screen that hasn't opened yet. A template may lack any of the layers of
// Prefab/UI/Inventory/ItemSlot; one that wants them all includes it, and names its own class of cell.
class ItemSlotUI : public engine::Component, public ui::Touchable {
public:
    MEMBER_ENUM(Type, int, ITEM = 0, GOLD, CRYSTAL)
    MEMBER_ENUM(MultiSelectType, int, NONE = 0, SELL, DROP, BUY, ENHANCE)
    using OpenMode = SlotManagerPopup::OpenMode;

    // A new, empty cell below the parent; in its place, if that is a grid. None without such a template.
    static ItemSlotUI* Create(engine::Object& parent, std::string_view slotRes = SlotManagerPopup::ITEM_SLOT);

    // Each replaces what was shown, and takes the look of a choice away. With `useCustomOverlay` the cell leaves the
    // mark of what can't be used to its grid. The slot stays the caller's; none gives an empty cell.
    virtual void Setup(ItemSlot* target, bool useCustomOverlay = false);
    virtual void Setup(const ItemDescriptor& desc, int stackCount, bool useCustomOverlay = false);
    virtual void Setup(Type type, int stackCount);
    virtual void Clear() {}  // its grid is about to destroy it

    virtual bool IsAssigned() const { return _desc; }
    ItemSlot* Slot() const { return _slot; }
    std::shared_ptr<ItemBase> Item() const { return _slot ? _slot->Item() : nullptr; }  // what lies in the slot now
    const ItemDescriptor* Desc() const { return _desc; }
    SlotManagerPopup* Manager() const { return _manager; }
    void SetManager(SlotManagerPopup* manager) { _manager = manager; }

    // Choosing.
    void SetMultiSelectMode(bool enable, MultiSelectType selectType = MultiSelectType::NONE);  // and it isn't chosen
    bool IsSelected() const { return _isSelected; }
    virtual void Select(bool isSelected, int count);  // the mark alone
    void SelectSlot(int count);                       // the mark, and the grid hears of it; 0 takes the choice back
    void CheckAndSelectSlot(int count);               // the same, if the grid allows it

    // Single layers.
    void Lock(bool isLocked);  // the item as well
    void SetItemCount(int count);
    void SetNewIcon(bool isNew);
    engine::Object* IconOverlayObject() const { return Find("Icon/Overlay"); }
    virtual void AdjustDepth(int depth);  // only for a cell that must lie above what follows it in the tree

    // With a callback, a tap opens the sheet in this mode, and the sheet calls it when its action is done.
    OpenMode ForcedOpenMode = OpenMode::NONE;
    engine::Handler<void()> ForcedCallback;

    void OnClick() override;
    bool OnLongPress() override;

protected:
    virtual void Setup_Common();  // draws what the fields hold

    engine::Ref<SlotManagerPopup> _manager;
    Type _type = Type::ITEM;
    engine::Ref<ItemSlot> _slot;  // none for a mere record, and for money
    const ItemDescriptor* _desc = nullptr;
    int _stackCount = 0;
    bool _isSelected = false, _multiSelectMode = false, _useCustomOverlay = false;
    MultiSelectType _multiSelectType = MultiSelectType::NONE;

private:
    void Show(Type type, ItemSlot* slot, const ItemDescriptor* desc, int stackCount, bool useCustomOverlay);
    void ShowLock();
    std::string_view Restriction() const;  // the sprite that tells why it can't be used; empty when it can
    bool LacksSockets() const;             // where its grid asks for something to set gems in
    void ToggleSelection();
    void ShowForcedSheet();
};

// A cell of a shop's goods, with the price of one on its "PriceLabel".
class ShopItemSlotUI final : public ItemSlotUI {
private:
    void Setup_Common() override;
};
