/*
 * Lays out a cell for each part of the body and moves items between a bag and these cells. Setup
 * takes the worn bag and makes the cells the first time; later calls only change the bag and show
 * it. Equip and Unequip find the cell, let it do the change, and then finish with a sound and the
 * log. The costume panel differs only in which cells it shows.
 */
#include "screens/items/bag/EquipmentPopup.h"

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "account/log/UserlogManager.h"
#include "core/SoundManager.h"
#include "engine/ui/Sprite.h"
#include "shell/SceneManagerGame.h"

using enum AvatarItemDescriptor::EquipPart;

namespace {

REGISTER_COMPONENT(EquipmentPopup);
REGISTER_COMPONENT(AvatarPopup);

// In the order of the slots of a hero's bag: there the left finger comes first.
constexpr struct {
    // A row's position matters: CellOf uses the index of a worn slot to pick the row.
    EquipmentPopup::EquipPart part;
    vec2 place;
    const char* deco;
} CELLS[] = {
    {HEAD, {-280, 230}, "icon_emptyslot_head"},      {CHEST, {-180, 130}, "icon_emptyslot_body"},
    {THIGH, {180, 130}, "icon_emptyslot_pants"},     {CUFF, {-280, 130}, "icon_emptyslot_bracelet"},
    {R_HAND, {-180, 30}, "icon_emptyslot_hand"},     {FOOT, {-280, 30}, "icon_emptyslot_foot"},
    {NECK, {280, 230}, "icon_emptyslot_neck"},       {L_FINGER, {280, 130}, "icon_emptyslot_ear"},
    {R_FINGER, {280, 30}, "icon_emptyslot_ear"},     {L_HAND, {180, 30}, "icon_emptyslot_hand"},
    {B_HAND, {0, 0}, "icon_emptyslot_hand"},         {CAPE, {-180, 230}, "icon_emptyslot_cape"},
    {UTILITY, {180, 230}, "icon_emptyslot_utility"},
};

EquipmentPopup::EquipPart PartOf(const ItemBase& wearable) {
    // The cast is not checked: callers must pass something that can be worn.
    return static_cast<const AvatarItem&>(wearable).AvatarDesc()->_part;
}

void FinishChange(const char* sound) {
    SoundManager::Instance()->PlaySound(sound);
    UserlogManager::Instance().SendIfEnough();
}

}  // namespace

void EquipmentPopup::Describe(engine::ClassInfo& as) {
    SlotManagerPopup::Describe(as);
    as.Method("ChangeCharacter", &EquipmentPopup::ChangeCharacter);
}

void EquipmentPopup::Setup(ItemBag* itemBag, std::string_view slotRes) {
    _itemBag = itemBag;
    // The cells outlive a change of hero, so they are made only once.
    if (_slots.empty()) AddEquipSlots(slotRes);
    const bool onStage = SceneManagerGame::Instance()->IsIn(SceneManagerGame::States::Stage);
    Part("ChangeButton").SetActive(!onStage && EgoPlayer::Instance().CanSelectArcher());
    Sync();
}

void EquipmentPopup::AddEquipSlots(std::string_view slotRes) {
    for (const auto& [part, place, deco] : CELLS) {
        auto* cell = dynamic_cast<EquipSlotUI*>(ItemSlotUI::Create(Part("Slots"), slotRes));
        if (!cell) return;
        cell->Part = part;
        cell->SetManager(this);
        engine::Object& object = cell->Host();
        object.SetName(EnumName(part));
        object.SetLocalPosition({place, 0});
        // A part without a cell of its own still gets an object, switched off, so the rows are all
        // gone through alike.
        object.SetActive(HasCellFor(part));
        auto& silhouette = object.Part<ui::Sprite>("Deco");
        silhouette.SetName(deco);
        // Both hands share one picture; the left one is mirrored.
        silhouette.flipX = part == L_HAND;
        _slots.emplace_back(cell);
    }
}

EquipSlotUI* EquipmentPopup::CellOf(const ItemSlot& worn) const {
    // The index leads to the part, and the part's name to the cell: the worn slot 4 is R_HAND.
    return Find<EquipSlotUI>("Slots/" + EnumName(CELLS[worn.Index()].part));
}

EquipSlotUI* EquipmentPopup::GetEquipPartSlot(EquipPart part) const {
    // Without a bag there is no worn slot to look up, so the answer is null until Setup has given
    // one.
    return _itemBag ? CellOf(Worn().SlotFor(part)) : nullptr;
}

void EquipmentPopup::Equip(ItemSlot& bagSlot) {
    // Read before the cell takes the item, as it is needed again below for the other hand.
    const EquipPart part = PartOf(*bagSlot.Item());
    EquipSlotUI* cell = GetEquipPartSlot(part);
    // Leaves before anything has changed, and without a sound.
    if (!cell || !cell->CanEquip(bagSlot.Item().get())) return;
    cell->Equip(bagSlot);
    // Null when the part leaves the other hand alone.
    if (const ItemSlot* hand = Worn().OtherHand(part)) CellOf(*hand)->Unequip();
    FinishChange("Sound/UI/wear_nonsteel");
}

bool EquipmentPopup::Unequip(EquipSlotUI& cell) {
    if (!cell.Unequip()) return false;
    FinishChange("Sound/UI/wearoff_nonsteel");
    return true;
}

void EquipmentPopup::ChangeCharacter() { EgoPlayer::Instance().ChangeCharacter(true); }

bool AvatarPopup::HasCellFor(EquipPart part) const {
    // The base has its say first, so B_HAND stays out too: of the 13 rows 9 are shown.
    return EquipmentPopup::HasCellFor(part) && part != NECK && part != L_FINGER && part != R_FINGER;
}
