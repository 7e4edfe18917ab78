/*
 * Fills one row of a workshop's list around an inner "ItemSlot" cell that draws the product. The
 * row itself adds name, level limit and class, while the state is set separately through SetState.
 * Taps go to the manager, long presses to the inner cell.
 */
#include "screens/items/cells/CraftItemSlotUI.h"

#include "account/EgoPlayer.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"
#include "screens/items/workshop/Recipes.h"

namespace {

REGISTER_COMPONENT(CraftItemSlotUI);

constexpr Color32 WHITE{0xFF, 0xFF, 0xFF, 0xFF}, PALE{0xDE, 0xDE, 0xDE, 0xFF};

}  // namespace

void CraftItemSlotUI::Setup_Common() {
    if (!_desc) return;
    // Equipment is shown by its record: its numbers are rolled when it is made.
    auto& product = Part<ItemSlotUI>("ItemSlot");
    if (_desc->_type == ItemDescriptor::ItemType::EQUIPPABLE)
        product.Setup(*_desc, _stackCount);
    else
        product.Setup(_slot);
    Part<ui::Label>("NameLabel").SetText(engine::Localized(_desc->GetLocalNameKey()));

    const bool tooLow = EgoPlayer::Instance().Level() < _desc->_limitLevel;
    Part<ui::Label>("LimitLevelLabel")
        .SetText(Colored(tooLow ? ItemDescriptor::NEGATIVE_COLOR : PALE,
                         engine::Localized("CAPTION_LEVEL") + " " + std::to_string(_desc->_limitLevel)));
    Part("LimitLevelLabel").SetActive(_desc->_limitLevel > 0);

    const ItemDescriptor* taught = TaughtProduct(*_desc);
    // Where the item teaches a product, the class that matters is the product's; otherwise it is
    // the item's own.
    const ActorClass limit = (taught ? taught : _desc)->_limitClass;
    Part("ClassType").SetActive(limit == ActorClass::FIGHTER || limit == ActorClass::ARCHER);
    Part<ui::Sprite>("ClassType").SetName(limit == ActorClass::ARCHER ? "icon_class_archer" : "icon_class_fighter");
}

void CraftItemSlotUI::SetState(CraftItemState state) {
    const Color32 color = state == CraftItemState::READY ? WHITE : ItemDescriptor::NEGATIVE_COLOR;
    // The enumerator's name is the key of the text, so renaming one needs a matching entry in the
    // localization.
    Part<ui::Label>("StateLabel").SetText(Colored(color, engine::Localized(EnumName(state))));
}

void CraftItemSlotUI::OnClick() {
    // Replaces the tap of the base class, which would open a sheet or toggle a selection; here the
    // row is reported with a count of 1.
    if (_manager) _manager->SelectSlot(*this, 1);
}

bool CraftItemSlotUI::OnLongPress() { return Part<ItemSlotUI>("ItemSlot").OnLongPress(); }
