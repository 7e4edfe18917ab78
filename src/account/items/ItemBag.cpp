/*
 * Finds which slots a change of worn gear touches: the one for the piece itself and the one for
 * the other hand.
 */
#include "account/items/ItemBag.h"

#include "account/items/ItemBase.h"

ItemSlot& Equipment::SlotFor(EquipPart part) const {
    const bool wearsARing = !GetSlot(AvatarItemDescriptor::WornSlot(EquipPart::L_FINGER))->IsEmpty();
    return *GetSlot(AvatarItemDescriptor::WornSlot(part, wearsARing));
}

ItemSlot* Equipment::OtherHand(EquipPart part) const {
    using enum EquipPart;
    ItemSlot &left = SlotFor(L_HAND), &right = SlotFor(R_HAND);
    if (part == B_HAND && !left.IsEmpty()) return &left;
    // An empty right hand gives a null pointer here, and so no slot.
    const auto weapon = std::dynamic_pointer_cast<AvatarItem>(right.Item());
    return part == L_HAND && weapon && weapon->AvatarDesc()->_part == B_HAND ? &right : nullptr;
}
