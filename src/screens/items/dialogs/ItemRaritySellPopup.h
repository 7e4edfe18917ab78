#pragma once

#include "account/items/ItemBag.h"
#include "engine/base/Handler.h"
#include "shell/PopupBase.h"

// Asks up to which rarity everything in a bag is to be sold, and tells what that would bring. The sale is its opener's.
class ItemRaritySellPopup final : public PopupBase {
public:
    using ItemRarity = ItemDescriptor::ItemRarity;
    using ConfirmCallback = engine::Handler<void(ItemRarity highestRarity)>;

    static void Describe(engine::ClassInfo& as);

    // What such a sale takes: nothing that is locked, and nothing with gems in it.
    static ItemBag::SlotCounts SlotsUpTo(const ItemBag& itemBag, ItemRarity highestRarity);

    void Setup(ItemBag& itemBag, ConfirmCallback confirmCallback);
    void Sync() override;

private:
    void OnClickLeftArrow() { Step(+1); }
    void OnClickRightArrow() { Step(-1); }
    void Step(int by);
    void OnClickConfirmButton();

    engine::Ref<ItemBag> _itemBag;
    ConfirmCallback _confirmCallback;
    ItemRarity _highestRarity = ItemRarity::UNCOMMON;
};
