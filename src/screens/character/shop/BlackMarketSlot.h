#pragma once

#include "engine/base/Handler.h"
#include "engine/ui/Pointer.h"
#include "screens/items/cells/ItemLook.h"

struct BlackMarketItemDescriptor;

// One row of the black market: goods, and their price until they are bought.
class BlackMarketSlot final : public engine::Component, public ui::Touchable {
public:
    void Setup(int index, const BlackMarketItemDescriptor* desc);  // hidden without goods that the tables know
    void SetPurchased(bool purchased);

    int Index() const { return _index; }
    const BlackMarketItemDescriptor* MarketDesc() const { return _marketDesc; }
    const ItemDescriptor* ItemDesc() const { return _itemDesc; }
    Price Cost() const;

    engine::Handler<void(int index)> ClickCallback;  // not for what is bought
    void OnClick() override;

private:
    int _index = 0;
    bool _purchased = false;
    const BlackMarketItemDescriptor* _marketDesc = nullptr;
    const ItemDescriptor* _itemDesc = nullptr;
};
