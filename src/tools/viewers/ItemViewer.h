#pragma once

#include <string>
#include <vector>

#include "account/items/ItemSlot.h"
#include "shell/SceneBase.h"

class CustomEvent;
class ItemSlotUI;

// Lets a designer page through all equipment: its models, which a drag turns, and the sheet of a freshly rolled copy.
class ItemViewer : public SceneBase {
public:
    void Setup(SceneManagerBase& manager, std::string setupJson) override;

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    explicit ItemViewer(std::string name) : _name(std::move(name)) {}

private:
    void Step(int items);
    void InvalidateItemInfo();
    bool EquipModel(const std::string& model, const std::vector<std::string>& decoList);
    void OnRequestFindItem(CustomEvent& event);

    std::string _name;  // of the scene
    ItemSlot _itemSlot{0};
    engine::Ref<ItemSlotUI> _itemSlotUI;  // for the sheet; never seen
    engine::Ref<engine::Object> _viewerUI, _model;
    float _mx = 0;  // where the pointer was
    std::vector<int> _equipItemKeys;
    int _current = 0;
};

// The two programs that have it.
class ModelViewer final : public ItemViewer {
public:
    ModelViewer() : ItemViewer("ModelViewer") {}
};
class Viewer final : public ItemViewer {
public:
    Viewer() : ItemViewer("Viewer") {}
};
