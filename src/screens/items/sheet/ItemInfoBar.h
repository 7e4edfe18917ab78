#pragma once

#include <memory>

#include "account/items/ItemSlot.h"
#include "engine/scene/Object.h"

class ItemDescriptor;
class PopupBase;

// The head of a dialog about one item: its picture, name and kind, and who may wear it. The player's own equipment has
// a switch there for its lock, and a cape another for being seen. Dialogs include Prefab/UI/ItemInfoBar.
class ItemInfoBar final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    // Both draw at once. The owner, if there is one, is told to Sync whenever a switch has been drawn.
    void Setup(ItemSlot* slot, PopupBase* owner);
    void Setup(const ItemDescriptor& desc, int itemCount);  // something that nobody owns

    void InvalidateLock();
    void InvalidateVisible();

private:
    void Show(const ItemDescriptor& desc, int itemCount);
    void ShowLimits(const ItemDescriptor& desc);
    void ShowLine(std::string_view label, std::string_view text, Color color = {});
    void ShowSwitch(std::string_view button, bool offered, const char* sprite);
    std::shared_ptr<ItemBase> Item() const { return _slot ? _slot->Item() : nullptr; }
    bool IsOwnEquipment() const;
    void OnClickLockButton();
    void OnClickVisibleButton();

    engine::Ref<PopupBase> _owner;
    engine::Ref<ItemSlot> _slot;
};
