#pragma once

#include <vector>

#include "screens/items/cells/SlotManagerPopup.h"

class CustomEvent;

// Tells what the hero has just picked up, on the edge of the screen: the last three things, the newest below. A tap on
// a picture tells more. It belongs to the stage's screen, and is never on the stack of popups.
class GetItemOverlay final : public SlotManagerPopup {
public:
    static constexpr float OVERLAY_DURATION = 3;  // seconds after the last one

    GetItemOverlay() { _mode = OpenMode::INFORMATION; }
    void Setup(ItemSlot& itemSlot);
    void Setup(const ItemDescriptor& itemDesc, int stackCount);
    void Close() override { Host().SetActive(false); }
    void Cleanup();

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    ItemSlotUI* AddRow(const ItemDescriptor& itemDesc);
    void PutAway(engine::Object& row);
    void RefreshOrientation(CustomEvent& event);
    void Place();

    float _durationTime = 0;
    std::vector<engine::Ref<engine::Object>> _spareRows;
};
