#pragma once

#include <memory>

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "screens/items/workshop/WorkbenchPopup.h"

class EquippableItem;
class SpinelItem;

// A socket of a piece of equipment: empty, or with its gem, what that does, and a button that takes it out.
class SpinelSlot final : public engine::Component {
public:
    using DetachDelegate = engine::Handler<void(std::shared_ptr<SpinelItem>)>;

    static void Describe(engine::ClassInfo& as);

    void Setup(std::shared_ptr<SpinelItem> spinelItem);
    DetachDelegate DetachCallback;

private:
    void OnClickDetachButton() { DetachCallback(_item); }

    std::shared_ptr<SpinelItem> _item;
};

// Sets the gems of the bag into the sockets of a piece of equipment, and takes them out again; both for gold.
class SpinelPopup final : public WorkbenchPopup {
public:
    using WorkbenchPopup::Setup;
    void Setup(ItemSlot& slot) { _equipItemSlot = &slot; }  // in a bag, or worn
    void Sync() override;
    bool CanSelectSlot(ItemSlotUI& target, int count) override;

    // The arrows of the item sheet stay on gems that fit.
    ItemSlotUI* GetNextSlot(ItemSlotUI* current) override;
    ItemSlotUI* GetPrevSlot(ItemSlotUI* current) override;

    void OnClickSpinelAttach(std::shared_ptr<SpinelItem> spinelItem);
    void OnClickSpinelDetach(std::shared_ptr<SpinelItem> spinelItem);

    void OnCreate() override;

private:
    void Show();
    bool IsSuitable(const ItemSlot& slot) const override;
    std::shared_ptr<EquippableItem> EquipItem() const;
    void ShowSockets(const EquippableItem& equipment);
    void ShowGems();
    bool CanAttach(const EquippableItem& equipment, const SpinelItem& gem) const;
    bool Detach(const std::shared_ptr<SpinelItem>& gem);  // whether the question may close

    engine::Deferred<engine::Ref<ItemSlot>> _equipItemSlot{this, &SpinelPopup::Show};
    std::vector<engine::Ref<SpinelSlot>> _equipedSpinelSlots;
    std::size_t _mostGems = 1;  // that the bag has had: a page never vanishes under the player's eyes
};
