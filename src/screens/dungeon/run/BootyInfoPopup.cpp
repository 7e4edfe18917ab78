/*
 * Lists the items that the chests of a dungeon level can hold, in three tabs and for one
 * difficulty at a time. Collect follows each chest through the level, reward and pocket tables
 * down to its items and sorts them by tab into _booty. Sync redraws the whole popup from _booty,
 * _currTab and _currPage, so these must be up to date before it runs. A change of tab only
 * redraws, while a change of difficulty collects first.
 */
#include "screens/dungeon/run/BootyInfoPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "data/battle/ActorDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/economy/RewardDescriptor.h"
#include "data/economy/RewardPocketDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "screens/items/sheet/ItemPopup.h"

using engine::Object;
using ItemType = ItemDescriptor::ItemType;

namespace {

REGISTER_COMPONENT(BootyInfoPopup);
REGISTER_COMPONENT(BootySlot);

// In the order of the lists in Booty: OnClickTab turns a name's position here into the index of
// its list.
constexpr const char* TABS[] = {"Tab1", "Tab2", "Tab3"};
constexpr const char* DIFFICULTIES[] = {"DifficultyNormal", "DifficultyTorture", "DifficultyNightmare"};
constexpr Color CHOSEN_BOOTY_TAB{222 / 255.f, 222 / 255.f, 222 / 255.f},
    OTHER_BOOTY_TAB{115 / 255.f, 115 / 255.f, 115 / 255.f};

int TabOf(ItemType type) {
    using enum ItemDescriptor::Bag;
    const auto bag = ItemDescriptor::BagOf(type);
    // EB goes to the first tab and UB to the third; every other bag shares the middle one.
    return bag == EB ? 0 : bag == UB ? 2 : 1;
}

// Those of a chest that the player finds on the present level.
std::vector<const RewardPocketDescriptor*> PocketsOf(int propId) {
    const TableManager& tables = TableManager::Instance();
    const ActorDescriptor* prop = tables.FindProp(propId);
    // The row depends on the player's level at this moment, so the same chest can give other
    // pockets after a level up. An unknown chest or a missing row gives an empty list.
    const LevelDescriptor* level = prop ? tables.FindLevel(prop->_levelSetId, EgoPlayer::Instance().Level()) : nullptr;
    if (!level) return {};
    std::vector<const RewardPocketDescriptor*> pockets;
    for (const int rewardId : level->_rewardId) {
        const RewardDescriptor* reward = tables.FindRewardData(rewardId);
        if (!reward) continue;
        for (const IdProbInfo& entry : reward->_rewardPocket)
            if (const auto* pocket = tables.RewardPocketData().Find(entry._id)) pockets.push_back(pocket);
    }
    return pockets;
}

}  // namespace

// BootySlot

void BootySlot::ShowSample(const ItemDescriptor& item) {
    // The sample is a member because Setup is given its address. It must be filled before that
    // call.
    _sample.SetItem(InventoryManager::MakeNewItem(item._type, item._id), 1);
    Setup(&_sample);
    // An item's own level is enough: at level 15 a limit of 15 shows in the plain colour, a limit
    // of 16 in red.
    const std::string color = EgoPlayer::Instance().Level() < item._limitLevel ? "[A02E2E]" : "[DEDEDE]";
    Part<ui::Label>("LimitLevelLabel")
        .SetText(color + engine::Localized("CAPTION_LEVEL") + " " + std::to_string(item._limitLevel) + "[-]");
    Part("LimitLevelLabel").SetActive(item._limitLevel > 0);  // stones and gems are for everybody
    const bool archer = item._limitClass == ActorClass::ARCHER;
    // For an item bound to neither class the icon is hidden, so the fighter sprite set below is
    // not seen.
    Part("ClassType").SetActive(archer || item._limitClass == ActorClass::FIGHTER);
    Part<ui::Sprite>("ClassType").SetName(archer ? "icon_class_archer" : "icon_class_fighter");
}

// What is rolled when it is found is told of by its record, not by this one sample.
bool BootySlot::OnLongPress() {
    if (_desc->_type != ItemType::EQUIPPABLE && _desc->_type != ItemType::SPINEL) return ItemSlotUI::OnLongPress();
    if (ItemPopup* sheet = ItemPopup::Open()) sheet->Setup(*_desc, 1, OpenMode::NONE);
    return true;
}

// BootyInfoPopup

void BootyInfoPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickTab", &BootyInfoPopup::OnClickTab)
        .Method("OnClickDifficultyChange", &BootyInfoPopup::OnClickDifficultyChange);
}

BootyInfoPopup::Booty BootyInfoPopup::Collect(const DungeonTreasureInfoDescriptor& treasure) {
    Booty booty;
    for (const int propId : treasure._propIds) {
        for (const RewardPocketDescriptor* pocket : PocketsOf(propId)) {
            // One tab serves the whole pocket, as all its ids are looked up under the pocket's
            // type.
            auto& list = booty[TabOf(pocket->_type)];
            for (const int itemId : pocket->_itemIds) {
                const ItemDescriptor* item = TableManager::Instance().FindItem(pocket->_type, itemId);
                // Pockets may overlap, so an item already listed is skipped and keeps its first
                // place: ids 5, 7 and then 7, 9 of one type give 5, 7, 9. Comparing pointers is
                // enough, since the descriptors come from the tables.
                if (item && item->_isViewInfo && std::ranges::count(list, item) == 0) list.push_back(item);
            }
        }
    }
    return booty;
}

void BootyInfoPopup::Show() {
    Text("Background/TitleLabel", engine::Localized("Section_name_" + std::to_string((*_level)->_descId)));
    Part("Background/RefreshButton").SetActive((*_level)->_treasureInfos.size() > 1);
    // The lists must be filled before the search for the first tab that has something. With 0, 4
    // and 2 items the popup opens on tab 1; if all are empty, on tab 0.
    SetupDataForDifficulty();
    const auto filled = std::ranges::find_if(_booty, [](const auto& list) { return !list.empty(); });
    _currTab = filled != _booty.end() ? static_cast<int>(filled - _booty.begin()) : 0;
    Sync();
}

// A difficulty without chests of its own has those of the one before.
void BootyInfoPopup::SetupDataForDifficulty() {
    const auto& treasures = (*_level)->_treasureInfos;
    // Past the end _booty is left as it is: with two entries, page 2 still shows what page 1
    // collected.
    if (_currPage < std::ssize(treasures)) _booty = Collect(treasures[_currPage]);
}

void BootyInfoPopup::Sync() {
    for (int page = 0; page < PAGE_SIZE; ++page)
        Part("Background/RefreshButton").Part(DIFFICULTIES[page]).SetActive(page == _currPage);
    for (int index = 0; index < TAB_SIZE; ++index) {
        const bool chosen = index == _currTab;
        Object& tab = Part("Background/Tabs").Part(TABS[index]);
        tab.Get<ui::Sprite>()->SetName(chosen ? "slice_tab_craft_lv2_enable" : "slice_tab_craft_lv2_disable");
        tab.Part<ui::Label>("Label").SetColor(chosen ? CHOSEN_BOOTY_TAB : OTHER_BOOTY_TAB);
    }
    Object& grid = Part("Background/ScrollView/Grid");
    grid.DestroyChildren();
    for (const ItemDescriptor* item : _booty[_currTab])
        static_cast<BootySlot*>(ItemSlotUI::Create(grid, "Prefab/UI/Popup/BootySlot"))->ShowSample(*item);
    Part("Background/EmptyLabel").SetActive(_booty[_currTab].empty());
    // The new list may be shorter than the old one, so the view goes back to its start.
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
}

void BootyInfoPopup::OnClickTab(Object* tab) {
    // The object must bear one of the names in TABS, as the result indexes _booty.
    const int index = static_cast<int>(std::ranges::find(TABS, tab->Name()) - TABS);
    // The exchange stores the new tab and yields the old one; a tap on the open tab rebuilds
    // nothing.
    if (std::exchange(_currTab, index) != index) Sync();
}

void BootyInfoPopup::OnClickDifficultyChange() {
    // Goes 0, 1, 2 and back to 0. The chosen tab is kept even if it is empty on the new page;
    // EmptyLabel then shows.
    _currPage = (_currPage + 1) % PAGE_SIZE;
    SetupDataForDifficulty();
    Sync();
}
