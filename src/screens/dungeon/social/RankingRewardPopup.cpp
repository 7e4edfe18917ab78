/*
 * Builds the list of rewards row by row and lays it out. Show walks the rows and the holders'
 * names by one index and hands each pair to a RankingRewardSlot, which writes the rank and the
 * name and adds a cell for each thing that is given.
 */
#include "screens/dungeon/social/RankingRewardPopup.h"

#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "screens/items/cells/ItemSlotUI.h"

namespace {

REGISTER_COMPONENT(RankingRewardPopup);
REGISTER_COMPONENT(RankingRewardSlot);

using ItemType = ItemDescriptor::ItemType;

// The member pointers let one loop read four different counts. The order here is the order of the
// cells.
constexpr struct {
    ItemType type;
    int id;
    int RankingRewardDescriptor::*count;
} GOODS[] = {{ItemType::MATERIAL, 60041, &RankingRewardDescriptor::_redSpinel},
             {ItemType::ETC, 60051, &RankingRewardDescriptor::_blueSpinel},
             {ItemType::ETC, 60061, &RankingRewardDescriptor::_greenSpinel},
             {ItemType::ETC, 50001, &RankingRewardDescriptor::_elvenPowder}};

}  // namespace

void RankingRewardPopup::Show() {
    auto& grid = Part<ui::Grid>("Background/ScrollView/Grid");
    const auto& [rows, holders] = *_rewards;
    // There may be fewer names than rows: with 5 rows and 3 names, the last two rows get null.
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (engine::Object* row = ResourceManager::Create("Prefab/UI/Popup/RankingRewardSlot", &grid.Host()))
            row->Get<RankingRewardSlot>()->Setup(rows[i], i < holders.size() ? &holders[i] : nullptr);
    grid.Reposition();
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
}

void RankingRewardSlot::Setup(const RankingRewardDescriptor& desc, const std::string* holder) {
    const std::string first = std::to_string(desc._min);
    // One rank reads "1", a range from 4 to 10 reads "4~10".
    Part<ui::Label>("RankingLabel").SetText(desc._min == desc._max ? first : first + "~" + std::to_string(desc._max));
    Part("UserName").SetActive(holder && !holder->empty());
    if (holder) Part<ui::Label>("UserName/Label").SetText(*holder);

    engine::Object& cells = Part("Slots");
    for (const auto& [type, id, count] : GOODS) {
        if (desc.*count <= 0) continue;
        ItemSlotUI* cell = ItemSlotUI::Create(cells);
        if (const ItemDescriptor* item = TableManager::Instance().FindItem(type, id)) cell->Setup(*item, desc.*count);
    }
    // Crystals are not in GOODS: their cell is set up by a type and not by a descriptor, and comes
    // last.
    if (desc._crystal > 0) ItemSlotUI::Create(cells)->Setup(ItemSlotUI::Type::CRYSTAL, desc._crystal);
    Part("SpriteGold").SetActive(desc._gold > 0);
    Part<ui::Label>("SpriteGold/Label").SetText(std::to_string(desc._gold));
}
