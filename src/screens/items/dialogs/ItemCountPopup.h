#pragma once

#include "engine/base/Handler.h"
#include "screens/items/cells/ItemSlotUI.h"

// What SceneManagerBase::ShowItemCountPopup asks. Every opening ends in exactly one of the two callbacks.
struct ItemCountOptions {
    ItemSlot* slot = nullptr;
    int count = 1, maxCount = 1;
    engine::Handler<void(int count)> confirmCallback;
    engine::Handler<void()> cancelCallback;
    ItemSlotUI::MultiSelectType selectType = ItemSlotUI::MultiSelectType::NONE;  // what the count is for
    bool canBeZero = false;  // then the count stops at its ends; otherwise it goes round
};

// Asks how many of a stack are to be sold, bought or used up.
class ItemCountPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(ItemCountOptions options);
    bool Reusable() const override { return true; }
    void Close() override;

private:
    void ShowPurpose();
    void ShowCount(int count);
    void OnClickBackwardButton();
    void OnClickForwardButton();
    void OnClickConfirmButton();

    ItemCountOptions _options;
    int _unitPrice = 0;
    bool _selected = false;  // a callback has had its answer
};
