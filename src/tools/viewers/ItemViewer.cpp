/*
 * Shows one piece of equipment at a time: its model on a stand, a label with its place and id, and
 * its item sheet. OnStart() collects the ids from the table; the wheel, the keys and the console's
 * request only choose a new _current, and InvalidateItemInfo() rebuilds what is seen from it. That
 * method indexes the ids unchecked, so its callers first make sure that the list isn't empty and
 * that _current lies within it. The parts of the UI are looked up in OnCreate() and used by the
 * rebuild.
 */
#include "tools/viewers/ItemViewer.h"

#include "account/items/EquippableItem.h"
#include "core/EngineHelper.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "data/battle/EffectDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/ui/Label.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "screens/items/sheet/ItemPopup.h"
#include "shell/SceneManagerBase.h"
#include "tools/console/ConsolePopup.h"

using engine::Object;

namespace {

REGISTER_COMPONENT(ModelViewer);
REGISTER_COMPONENT(Viewer);

constexpr int PAGE = 10;

// Clothes are made around a hero's body: so high above its feet is their middle.
float HeightOf(ItemDescriptor::ItemKind kind) {
    using enum ItemDescriptor::ItemKind;
    constexpr std::pair<ItemDescriptor::ItemKind, float> heights[] = {
        {HELMET, 1.3f}, {ARMOR, 0.75f}, {CAPE, 0.6f}, {GLOVE, 0.55f}, {LEGS, 0.35f}, {SHOES, 0.1f}, {UTILITY, 1.8f}};
    for (const auto& [worn, height] : heights)
        if (worn == kind) return height;
    // Kinds that aren't listed, such as a shield, aren't lowered.
    return 0;
}

// What is seen of a piece. Company is an effect.
std::string ModelOf(const EquippableItemDescriptor& desc) {
    int id = 0;
    // A utility's prefab may be the number of an effect. If it is no number, or no effect has it,
    // it is taken as the name of an item's prefab like the others. An empty name gives an empty
    // path, which EquipModel() turns down.
    if (desc._kind == ItemDescriptor::ItemKind::UTILITY && engine::ReadNumber(desc._prefab, id))
        if (const EffectDescriptor* effect = TableManager::Instance().FindEffect(id))
            return "Prefab/Effect/" + effect->_name;
    return desc._prefab.empty() ? "" : "Prefab/Item/" + desc._prefab;
}

}  // namespace

void ItemViewer::Setup(SceneManagerBase& manager, std::string setupJson) {
    // Logged first, since the string is moved away below.
    engine::log::Info(_name + ".Setup() called. setupJson=" + setupJson);
    SceneBase::Setup(manager, std::move(setupJson));
}

void ItemViewer::OnCreate() {
    engine::log::Info("<*> " + _name + " <*>");
    _viewerUI = &_manager->UIRoot()->Part(_name + "UI(Clone)");
    _model = &_manager->UI3DRoot()->Part("Model");
    _itemSlotUI = ItemSlotUI::Create(Host());
}

void ItemViewer::OnEnable() {
    EventManager::Instance().AddEventListener(ConsolePopup::REQUEST_FIND_ITEM,
                                              engine::Bind(this, &ItemViewer::OnRequestFindItem));
}

void ItemViewer::OnStart() {
    for (const auto& [id, desc] : TableManager::Instance().EquippableItemDict()) _equipItemKeys.push_back(id);
    // A step of 0 shows the first item, or nothing when the table is empty.
    Step(0);
}

void ItemViewer::OnFrame() {
    using engine::Key;
    const engine::Input& input = engine::Input::Current();
    const float x = input.PointerPosition().x;
    // The first frame of a press only notes the pointer: a finger may come down far from the last
    // place, and the model would jump. After that, 30 pixels to the right take 30 degrees from the
    // angle.
    if (input.PointerHeld() && !input.PointerDown()) {
        const vec3 angles = _model->LocalAngles();
        _model->SetLocalAngles({angles.x, angles.y - (x - _mx), 0});
    }
    _mx = x;

    const float wheel = input.Axis("Mouse ScrollWheel");
    if (wheel < 0 || input.KeyDown(Key::Down) || input.KeyDown(Key::Right))
        Step(1);
    else if (wheel > 0 || input.KeyDown(Key::Up) || input.KeyDown(Key::Left))
        Step(-1);
    // These pages go on in each frame while the key is held, whereas the arrow keys above step
    // once for each press.
    if (input.KeyHeld(Key::PageDown))
        Step(PAGE);
    else if (input.KeyHeld(Key::PageUp))
        Step(-PAGE);
}

void ItemViewer::OnDisable() {
    // Bound to the same object and method as in OnEnable(), so that the listener is found again.
    EventManager::Instance().RemoveEventListener(ConsolePopup::REQUEST_FIND_ITEM,
                                                 engine::Bind(this, &ItemViewer::OnRequestFindItem));
}

void ItemViewer::Step(int items) {
    if (_equipItemKeys.empty()) return;
    // Stops at both ends and doesn't wrap: with 25 items, a page on from index 20 ends at 24.
    _current = std::clamp(_current + items, 0, static_cast<int>(_equipItemKeys.size()) - 1);
    InvalidateItemInfo();
}

void ItemViewer::InvalidateItemInfo() {
    const int id = _equipItemKeys[_current];
    _viewerUI->Part<ui::Label>("InfoLabel")
        .SetText("EquipableItem = " + std::to_string(_current + 1) + "/" + std::to_string(_equipItemKeys.size()) +
                 "\nItemId = " + std::to_string(id));

    // The cast is unchecked; it relies on EQUIPPABLE being the type that is asked for here.
    const auto item =
        std::static_pointer_cast<EquippableItem>(ItemBase::CreateItem(0, ItemDescriptor::ItemType::EQUIPPABLE, id));
    item->ConvertUnique();
    _itemSlot.SetItem(item, 1);
    _itemSlotUI->Setup(&_itemSlot);

    const EquippableItemDescriptor& desc = *item->EquipDesc();
    // The former item's pieces go first, or the models would pile up on the stand.
    _model->DestroyChildren();
    ResourceManager::Create("Prefab/Tools/Stand", _model);
    EquipModel(ModelOf(desc), desc._deco);
    if (desc._kind == ItemDescriptor::ItemKind::SHIELD)  // it is made lying down
        for (const auto& piece : _model->Children()) piece->SetLocalAngles({90, 0, 0});
    // Lowers the whole by the height of the piece, in scaled units, so that its middle comes to 0:
    // armour at a scale of 2 goes to -1.5.
    _model->SetLocalPosition({-3, -HeightOf(desc._kind) * _model->LocalScale().y, 0});

    Object& sheet = _manager->UIRoot()->Part("ItemPopup");
    // The sheet stays open from item to item. Pushed again each time, it would lie on the stack
    // more than once; only its content is set anew.
    if (!_manager->IsTopModal(&sheet)) _manager->PushModal(&sheet, {.smartClose = false});
    sheet.Get<ItemPopup>()->Setup(*_itemSlotUI, nullptr, ItemPopup::OpenMode::NONE);
}

bool ItemViewer::EquipModel(const std::string& model, const std::vector<std::string>& decoList) {
    const auto add = [this](const std::string& path) {
        Object* piece = ResourceManager::Create(path, _model);
        if (piece)
            EngineHelper::ChangeLayerRecursive(*piece, engine::layers::UI3D);
        else
            engine::log::Warning(path + " does not exist.!!");
        return piece != nullptr;
    };
    // The model comes first, then its decorations in order. The first one that can't be created
    // ends the loop and gives false, with the earlier ones left in place; empty names are passed
    // over.
    return !model.empty() && add(model) && std::ranges::all_of(decoList, [&](const std::string& name) {
        return name.empty() || add("Prefab/Item/" + name);
    });
}

// The item of that id, else the first whose id has these digits in it.
void ItemViewer::OnRequestFindItem(CustomEvent& event) {
    const int id = event.Get<int>("itemId");
    auto found = std::ranges::find(_equipItemKeys, id);
    if (found == _equipItemKeys.end()) {
        const auto hasDigits = [digits = std::to_string(id)](int key) {
            return std::to_string(key).find(digits) != std::string::npos;
        };
        // If no item has the id 12, 3120 will do; among several, the first in the order of the
        // keys is taken.
        found = std::ranges::find_if(_equipItemKeys, hasDigits);
    }
    if (found == _equipItemKeys.end()) return;
    _current = static_cast<int>(found - _equipItemKeys.begin());
    InvalidateItemInfo();
}
