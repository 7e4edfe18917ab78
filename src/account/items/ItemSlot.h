#pragma once

#include <memory>

#include "engine/base/Ref.h"

class ItemBase;
class ItemSlotManager;

// One place in a bag, with so many of one item or with nothing. Screens also make slots of their own, to show an item.
class ItemSlot : public engine::Target {
public:
    explicit ItemSlot(int index, ItemSlotManager* manager = nullptr);

    ItemSlotManager* Manager() const { return _manager; }  // the bag
    int Index() const { return _index; }
    void SetIndex(int index) { _index = index; }

    bool IsEmpty() const { return !_item; }
    std::shared_ptr<ItemBase> Item() const { return _item; }
    int Count() const { return _count; }
    void SetCount(int count) { _count = count; }
    void Take(int count);  // with the last one it is empty

    // Both give back the item that was there before: it is the caller's now.
    std::shared_ptr<ItemBase> SetItem(std::shared_ptr<ItemBase> item, int count);
    std::shared_ptr<ItemBase> Clear() { return SetItem(nullptr, 0); }
    void CopyFrom(const ItemSlot& slot);  // the same item; without the ForcedCrystal

    bool IsNew() const { return _isNew; }  // the player hasn't looked at it yet
    void SetIsNew(bool isNew) { _isNew = isNew; }
    void Lock(bool isLocked);
    void SetVisible(bool isVisible);

    // What all of it costs in a shop, and what a shop gives for it.
    int CrystalValue() const;
    int GoldValue() const;
    int SellGoldValue() const;
    int ForcedCrystal = 0;  // above 0: the price that a sale sets, whatever the count

private:
    engine::Ref<ItemSlotManager> _manager;
    std::shared_ptr<ItemBase> _item;
    int _count = 0, _index;
    bool _isNew = false;
};
