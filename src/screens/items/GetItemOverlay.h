#pragma once

#include <vector>

#include "engine/scene/Object.h"

class CustomEvent;
class ItemDescriptor;
class ItemSlot;

// Tells what the hero has just picked up, on the edge of the screen: the last three things, the newest below.
class GetItemOverlay final : public engine::Component {
public:
    static constexpr float OVERLAY_DURATION = 3;  // seconds after the last one

    void Setup(const ItemSlot& itemSlot);
    void Setup(const ItemDescriptor& itemDesc, int stackCount);
    void Cleanup();

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void RefreshOrientation(CustomEvent& event);
    void Place();
    void PutAway(engine::Object& row);

    float _durationTime = 0;
    std::vector<engine::Ref<engine::Object>> _spareRows;
};
