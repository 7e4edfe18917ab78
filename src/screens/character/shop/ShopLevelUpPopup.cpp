/*
 * Shows what it takes to raise a shop by one level and sends the order to build. Show reads the
 * row of the present level into _step, copies its materials and counts them; OnFrame then keeps
 * the button in line with gold and player level. Upgrade sends the same gold and materials, and
 * the reply first announces SHOP_LEVEL_UP, then runs the builders' show, which closes the popup.
 */
#include "screens/character/shop/ShopLevelUpPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "data/economy/Prices.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "screens/ActionEffect.h"
#include "screens/character/shop/ShopLevel.h"
#include "screens/character/shop/ShopPopup.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/cells/MaterialItemSlotUI.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(ShopLevelUpPopup);

// At level 2 the text gets 2 for @lv and 3 for @nextLv.
std::string UpgradeDescription(int shopId, int current) {
    std::string text = Localized(std::to_string(shopId) + "_upgradeText");
    text = StringHelper::Replace(text, "@lv", std::to_string(current));
    return StringHelper::Replace(text, "@nextLv", std::to_string(current + 1));
}

std::string RedUnless(bool enough, const std::string& text) {
    return enough ? text : Colored(ItemDescriptor::NEGATIVE_COLOR, text);
}

std::string RequireLevelStr(int level) {
    return StringHelper::Replace(Localized("REQUIRE_PLAYER_LEVEL"), "@lv", std::to_string(level));
}

}  // namespace

void ShopLevelUpPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("Upgrade", &ShopLevelUpPopup::Upgrade);
}

void ShopLevelUpPopup::Show() {
    const ShopLevel reached = ShopLevel::Of(*_shopId);
    // The row of the present level carries the price of leaving it, so _step is not the row of the
    // level to come.
    _step = reached.row;
    if (!_step) return;
    // The list is cut to MAX_MATERIAL_COUNT once, here, so that the slots shown, the check for
    // enough and the request all use the same materials.
    _materialDescriptors.assign(
        _step->_needItems.begin(),
        _step->_needItems.begin() + std::min(_step->_needItems.size(), economy::MAX_MATERIAL_COUNT));
    Text("Background/LevelLabel", UpgradeDescription(*_shopId, reached.level));
    Text("Background/DescLabel", Localized(_step->_desc));
    ShowMaterials();
}

// Gold can be bought while the sheet is open.
void ShopLevelUpPopup::OnFrame() {
    auto& button = Part<ui::Button>("Background/UpgradeButton");
    // Covers both a shop without a row and the time after the order, when ShowBuilders has cleared
    // _step.
    if (!_step) return button.SetEnabled(false);
    const EgoPlayer& player = EgoPlayer::Instance();
    const bool hasGold = player.Gold() > _step->_levelUpGold, hasLevel = player.Level() >= _step->_limitLevel;
    Text("Background/LimitLabel", RedUnless(hasLevel, RequireLevelStr(_step->_limitLevel)));
    Text("Background/PriceInfo/PriceLabel", RedUnless(hasGold, std::to_string(_step->_levelUpGold)));
    button.SetEnabled(hasGold && hasLevel && _hasMaterials);
}

void ShopLevelUpPopup::ShowMaterials() {
    auto& grid = Part<ui::Grid>("Background/Material/Slots");
    grid.Host().DestroyChildren();
    // Starts true, so a step without materials passes; one shortage then turns it false for good.
    // This runs from Show, not on each frame.
    _hasMaterials = true;
    for (const CraftMaterialDescriptor& need : _materialDescriptors) {
        int have = 0;
        EgoPlayer::Instance().HasItemLikeServer(need._itemId, need._itemType, need._itemCount, have, true);
        _hasMaterials &= have >= need._itemCount;
        // A cell that can't be created costs its picture only, as the material has been counted
        // above.
        if (engine::Object* cell = ResourceManager::Create("Prefab/UI/Inventory/MaterialItemSlotSmall", &grid.Host()))
            cell->Get<MaterialItemSlotUI>()->Setup(need._itemType, need._itemId, need._itemCount, have);
    }
    grid.Reposition();
}

void ShopLevelUpPopup::Upgrade() {
    if (EgoPlayer::Instance().Gold() < _step->_levelUpGold) return;
    // The popup may be gone when the reply comes, hence the weak reference. The event goes out
    // regardless, because the shop's own title and goods depend on the new level.
    const auto built = [popup = engine::Ref<ShopLevelUpPopup>(this)] {
        EventManager::Instance().DispatchEvent({ShopPopup::SHOP_LEVEL_UP});
        if (popup) popup->Run(popup->ShowBuilders());
    };
    EgoPlayer::Instance().SendToUpgradeShop(*_shopId, _step->_levelUpGold, _materialDescriptors, built);
}

engine::Routine ShopLevelUpPopup::ShowBuilders() {
    // Clearing the step keeps OnFrame from enabling the button again while the builders are at
    // work.
    _step = nullptr;
    const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
    effect->Cover("upgrade_store");
    effect->Play("building");
    co_await engine::Seconds(4.6666f);
    effect->End();
    Manager()->ShowMessage(Localized("SHOP_UPGRADE_COMPLETE"));
    Close();
}
