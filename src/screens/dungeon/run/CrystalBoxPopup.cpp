/*
 * Shows a reward as a grid of cells, two to a row, and hides the money overlay meanwhile. Show
 * creates the cells, first gold and crystal, then the items, and AddSlot places each by the
 * running _slotCount. A tap or long press on an item cell opens that item's sheet.
 */
#include "screens/dungeon/run/CrystalBoxPopup.h"

#include "account/items/ItemBase.h"
#include "core/EngineHelper.h"
#include "core/ResourceManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/sheet/ItemPopup.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(CrystalBoxPopup);
REGISTER_COMPONENT(CrystalBoxGoldSlot);
REGISTER_COMPONENT(CrystalBoxItemSlot);

constexpr float COLUMN = 364, ROW = -108;
constexpr int ABOVE = 10;  // the depth of the rows, over the ground of the popup

void ShowMoney(bool show) {
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    // Without a scene manager or an overlay there is nothing to switch, and the call does nothing.
    if (ResourceUI* money = manager ? manager->ResourceOverlay() : nullptr) money->Host().SetActive(show);
}

}  // namespace

// CrystalBoxPopup

void CrystalBoxPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &CrystalBoxPopup::Close);
}

void CrystalBoxPopup::OnStart() { ShowMoney(false); }

// On a stage it stays away.
void CrystalBoxPopup::OnDisable() {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (manager && !manager->IsIn(SceneManagerGame::States::Stage)) ShowMoney(true);
}

void CrystalBoxPopup::Show() {
    std::string title = engine::Localized(_reward->type == Type::QUEST ? "QUEST_REWARD" : "CRYSTAL_TREASURE_BOX");
    if (_reward->type == Type::CRYSTAL_BOX && _reward->isFree) title += " (" + engine::Localized("FREE") + ")";
    Text("Background/TitleLabel", title);

    using Money = CrystalBoxGoldSlot::Money;
    // An amount of zero gets no cell and leaves no gap, so a reward of crystal alone starts in the
    // first place.
    for (const auto& [money, amount] : {std::pair(Money::GOLD, _reward->gold), {Money::CRYSTAL, _reward->crystal}}) {
        engine::Object* slot =
            amount > 0 ? ResourceManager::Create("Prefab/UI/Popup/CrystalBoxGoldSlot", &Host()) : nullptr;
        if (!slot) continue;
        slot->Get<CrystalBoxGoldSlot>()->Setup(money, amount);
        AddSlot(*slot);
    }
    for (const auto& [item, count] : _reward->items) {
        engine::Object* slot = item ? ResourceManager::Create("Prefab/UI/Popup/CrystalBoxItemSlot", &Host()) : nullptr;
        // A missing item or a cell that could not be created is skipped before AddSlot. Only
        // AddSlot advances the count, so the grid has no hole.
        if (!slot) continue;
        slot->Get<CrystalBoxItemSlot>()->Setup(item, count);
        AddSlot(*slot);
    }

    const SceneManagerGame* manager = SceneManagerGame::Instance();
    engine::Camera* camera = manager ? manager->UX3DCamera() : nullptr;
    // Only the effect needs the camera, so this check has to stay after the cells.
    if (!camera) return;
    // The effect takes over the camera's rotation, so that it is turned the same way as the view.
    if (engine::Object* effect = ResourceManager::Create("Prefab/Effect/Fx_Ui/ui_crystalbox_open", manager->UI3DRoot()))
        effect->SetRotation(camera->Host().Rotation());
}

void CrystalBoxPopup::AddSlot(engine::Object& slot) {
    // The parent comes first, since scale and position are relative to it.
    slot.SetParent(&Part("Background/Slots"));
    slot.SetLocalScale(1);
    // Fills from left to right, then down. For the fourth cell the count is 3: 3 % 2 puts it in
    // the right column at 364, and 3 / 2 in the second row at -108.
    slot.SetLocalPosition({_slotCount % 2 * COLUMN, _slotCount / 2 * ROW, 0});
    EngineHelper::AdjustDepth(slot, ABOVE);
    ++_slotCount;
}

// CrystalBoxGoldSlot

void CrystalBoxGoldSlot::Setup(Money money, int amount) {
    const bool isGold = money == Money::GOLD;
    Part<ui::Sprite>("Icon").SetName(isGold ? "icon_money_gold_64" : "icon_money_crystal_64");
    Part<ui::Label>("Label").SetText(std::to_string(amount) + (isGold ? " G" : ""));
}

// CrystalBoxItemSlot

void CrystalBoxItemSlot::Setup(std::shared_ptr<ItemBase> item, int count) {
    // Kept so that a later tap can open the sheet of this very item. It must not be null, as the
    // next line reads its descriptor; Show skips empty entries.
    _item = std::move(item);
    ShowItem(Host(), *_item->Desc(), count, "Label");
}

void CrystalBoxItemSlot::OnClick() {
    if (ItemPopup* sheet = _item ? ItemPopup::Open() : nullptr) sheet->Setup(_item, ItemPopup::OpenMode::INFORMATION);
}

// Does the same as a tap and reports the press as handled, even if no sheet could be opened.
bool CrystalBoxItemSlot::OnLongPress() {
    OnClick();
    return true;
}
