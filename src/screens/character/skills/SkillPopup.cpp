/*
 * Draws the hero's skill sets and a paged list of learned skills, and changes the sets by taps.
 * SyncCharacter rebuilds the list for the current hero and ends in ChooseSet, which ends in Sync;
 * Sync only redraws tabs, columns and rows from the hero's state and the chosen skill. Slots are
 * numbered through both rows: indices below COLUMNS are first skills, and adding COLUMNS gives the
 * chain slot beneath. A tap on a row stores the chosen skill, and the next tap on a slot equips
 * it, sends the equipment and clears the choice.
 */
#include "screens/character/skills/SkillPopup.h"

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/heroes/SkillManager.h"
#include "core/EventManager.h"
#include "core/SoundManager.h"
#include "core/StringHelper.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "screens/character/hud/CharacterPopup.h"
#include "screens/character/skills/SkillEnhancePopup.h"
#include "screens/character/skills/SkillEquipSlotUI.h"
#include "screens/character/skills/SkillRowUI.h"
#include "screens/items/bag/InventoryPopup.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(SkillPopup);

// A set has a column for each skill button: the skill, and below it the chain skill that follows it.
constexpr int COLUMNS = Character::SKILL_EQUIP_SIZE;
constexpr Color CHOSEN_TAB{1, 1, 1, 1}, OTHER_TAB{0.4627451f, 0.4627451f, 0.4627451f, 1};

Character& Hero() { return *EgoPlayer::Instance().Current(); }
// The key is built from the hero's name, so the last set is remembered for each hero separately.
std::string StoredSet() { return EgoPlayer::Instance().OwnKey(Hero().Name()); }
bool InStage() { return SceneManagerGame::Instance()->State().IsCurrentState(SceneManagerGame::States::Stage); }

// The player's level at which a slot of the sets opens; 0 when it never does.
int OpeningLevel(int index) {
    const auto* levels = TableManager::Instance().LevelSetDict().Find(Hero().Desc()->_levelSetId);
    if (!levels) return 0;
    // The first row that fits wins, so this relies on the levels coming in ascending order. With
    // four columns, index 5 is column 1 of the chain row, and it opens at the first level whose
    // _secondSkillSlot is at least 2.
    for (const auto& [level, row] : *levels)
        if (index % COLUMNS < (index < COLUMNS ? row._skillSlot : row._secondSkillSlot)) return level;
    return 0;
}

// None where a set names a skill that the hero doesn't have.
ItemSlot* SkillAt(int index) {
    ItemSlot* slot = Hero().GetSkillSlotBySlotIndex(index);
    return slot && !slot->IsEmpty() ? slot : nullptr;
}

// Empties the slot, and answers what lay there.
std::string TakeOut(int index) {
    // The name must be read before the skill is unequipped. The slot must not be empty: callers
    // test SkillAt first.
    const std::string name = engine::Localized(SkillAt(index)->Item()->Desc()->GetLocalNameKey());
    Hero().UnequipSkill(index);
    return name;
}

bool IsReached(int index) {
    const int level = OpeningLevel(index);
    // Without the test for 0, a slot that never opens would count as reached at every level.
    return level > 0 && level <= EgoPlayer::Instance().Level();
}

}  // namespace

void SkillPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickTab", &SkillPopup::OnClickTab)
        .Method("OnClickForwardButton", &SkillPopup::OnClickForwardButton)
        .Method("OnClickBackwardButton", &SkillPopup::OnClickBackwardButton)
        .Method("OnClickCharacterSwapButton", &SkillPopup::OnClickCharacterSwapButton)
        .Method("OnClickCharacterButton", &SkillPopup::OnClickCharacterButton)
        .Method("OnClickInventoryButton", &SkillPopup::OnClickInventoryButton);
}

void SkillPopup::OnEnable() {
    PopupBase::OnEnable();
    // OnDisable takes this listener off again with the same binding, so the popup, which is
    // reused, doesn't redraw while hidden or listen twice after it is shown again.
    EventManager::Instance().AddEventListener(SkillEnhancePopup::SKILL_LEVEL_ENHANCED,
                                              engine::Bind(this, &SkillPopup::Sync));
    Part("Background/ChangeButton").SetActive(!InStage() && EgoPlayer::Instance().CanSelectArcher());
    SyncCharacter();
}

void SkillPopup::OnDisable() {
    EventManager::Instance().RemoveEventListener(SkillEnhancePopup::SKILL_LEVEL_ENHANCED,
                                                 engine::Bind(this, &SkillPopup::Sync));
    EventManager::Instance().DispatchEvent({SKILL_POPUP_CLOSED});
}

// What is shown

void SkillPopup::SyncCharacter() {
    // The list is built here and not in Sync, so after a change of hero Sync alone would still
    // show the former hero's skills.
    _skillInfoList.clear();
    for (const auto& slot : Hero().SkillBag().Slots()) {
        // The list ends at the first slot that is empty or has no descriptor; whatever lies behind
        // it isn't listed. A skill without an icon name is merely skipped.
        if (slot->IsEmpty() || !slot->Item()->Desc()) break;
        if (!slot->Item()->Desc()->_iconName.empty()) _skillInfoList.emplace_back(slot.get());
    }
    _pages.SetEntries(std::max<std::size_t>(_skillInfoList.size(), 1));  // an empty list is a page, too
    _pages.TurnTo(0);
    // This comes before ChooseSet, which looks at the chosen skill and redraws; a choice made for
    // another hero must not reach it.
    _selectedSkillSlot = nullptr;
    // A hero with no stored set keeps the one that is current.
    ChooseSet(engine::Preferences::Current().GetInt(StoredSet(), Hero().SkillSetIndex()));
}

void SkillPopup::Sync() {
    ShowTabs();
    for (int column = 0; column < COLUMNS; ++column) ShowColumn(column);
    ShowRows();
}

void SkillPopup::ShowTabs() {
    for (int set = 0; set < Character::SKILL_SET_SIZE; ++set) {
        engine::Object& tab = *Part("Background/Tabs").Child(set);
        const bool chosen = set == Hero().SkillSetIndex();
        tab.Get<ui::Button>()->SetNormalSprite(chosen ? "slice_tab_skill_enable" : "slice_tab_skill_disable");
        tab.Part<ui::Label>("Label").SetColor(chosen ? CHOSEN_TAB : OTHER_TAB);
    }
    Text("Background/SkillSet/Label",
         engine::Localized("SKILLS_SET") + " " + std::to_string(Hero().SkillSetIndex() + 1));
}

void SkillPopup::ShowColumn(int column) {
    const auto show = [&](const char* line, int index, bool owned) -> SkillEquipSlotUI& {
        auto& slot = *Part(line).Child(column)->Get<SkillEquipSlotUI>();
        // SkillAt answers null for an empty slot, so Setup gets a slot only when a skill lies in
        // it.
        slot.Setup(SkillAt(index), owned && IsReached(index), OpeningLevel(index));
        return slot;
    };
    auto& first = show("Background/SkillEquip/EquipSlots", column, true);
    // A chain slot needs both the purchase and the level. With two bought, columns 0 and 1 count
    // as owned.
    auto& second =
        show("Background/SkillEquip/ChainSlots", COLUMNS + column, column < EgoPlayer::Instance().ChainSlot());
    first.SetHighLight(_selectedSkillSlot != nullptr);
    // A chain slot lights up only above a filled first slot, matching EquipSkillSelectedSlot,
    // which refuses a chain skill without a first one.
    second.SetHighLight(_selectedSkillSlot && first.Slot());

    const bool chained = first.Slot() && second.Slot();
    second.Part("ChainSprite").SetActive(chained);
    if (!chained) return;
    // Setup has just switched both sprites on because both slots are filled. The chain sprite
    // replaces them, so this has to follow the two calls to show.
    first.Part("EquipSprite").SetActive(false);
    second.Part("EquipSprite").SetActive(false);
}

void SkillPopup::ShowRows() {
    Text("Background/PageLabel", _pages.Label());
    for (int cell = 0; cell < SKILL_NUMBER_PER_PAGE; ++cell) {
        auto& row = *Part("Background/Grid").Child(cell)->Get<SkillRowUI>();
        const auto entry = _pages.Entry(cell);
        // The size is tested as well because an empty list still counts one entry for the pages;
        // without the test, entry 0 would read past the end of the list.
        ItemSlot* slot = entry && *entry < std::ssize(_skillInfoList) ? _skillInfoList[*entry].Get() : nullptr;
        row.Host().SetActive(slot);
        if (!slot) continue;
        row.Setup(slot, !InStage());
        row.SetIsEquipped(IsEquippedSkill(*slot));
        row.SetEquipHighLight(slot == _selectedSkillSlot.Get());
    }
}

bool SkillPopup::IsEquippedSkill(const ItemSlot& slot) const {
    // Skills are compared by their index in the bag, over both rows of the current set. One in a
    // slot that the player's level hasn't reached doesn't count as equipped.
    for (int index = 0; index < Character::SKILL_SLOT_SIZE; ++index)
        if (Hero().GetSkillBagIndexBySlotIndex(index) == slot.Index() && IsReached(index)) return true;
    return false;
}

// Taking skills along

void SkillPopup::OnClickTab(engine::Object& tab) { ChooseSet(std::stoi(tab.Tag())); }

void SkillPopup::ChooseSet(int index) {
    Hero().SetSkillSetIndex(index);
    // The index is read back from the hero, so what is stored is what the hero holds and not the
    // argument.
    engine::Preferences::Current().SetInt(StoredSet(), Hero().SkillSetIndex());
    Hero().ChangeSkillSet();
    // The chosen skill may lie in this set already, and none lies in a set twice.
    if (_selectedSkillSlot && IsEquippedSkill(*_selectedSkillSlot)) _selectedSkillSlot = nullptr;
    Sync();
}

void SkillPopup::Select(ItemSlot* slot) {
    _selectedSkillSlot = slot;
    Sync();
}

void SkillPopup::OnClickEquipButton(const SkillRowUI& row) {
    // A skill that is already in the set can't be chosen, which keeps it from being equipped
    // twice.
    if (!row.IsEquipped()) Select(row.Slot());
}

void SkillPopup::OnClickBackground() { Select(nullptr); }

// With a chosen skill the slot takes it; without one, a filled slot is emptied and an empty one
// ignores the tap. Both changes end in the same sending and redrawing, while the early returns
// send nothing.
void SkillPopup::EquipSkillSelectedSlot(int index) {
    const bool isChain = index >= COLUMNS;
    if (isChain && !SkillAt(index - COLUMNS)) return;  // it would follow nothing
    if (_selectedSkillSlot) {
        Hero().EquipSkill(index, _selectedSkillSlot->Index());
        if (SoundManager* sounds = SoundManager::Instance()) sounds->PlaySound("Sound/UI/skillequip");
    } else if (SkillAt(index)) {
        std::string names = TakeOut(index);
        // Emptying a first slot takes its chain skill out too, since that would have nothing left
        // to follow. The message then names both, as in "A, B".
        if (!isChain && SkillAt(COLUMNS + index)) names += ", " + TakeOut(COLUMNS + index);
        Manager()->ShowMessage(StringHelper::Replace(engine::Localized("SKILLS_TAKEN_OUT"), "@skills", names));
    } else {
        return;
    }
    EgoPlayer::Instance().Skill().SendToSyncSkillEquipment();
    // This drops the choice and redraws the screen, so the emptying branch needs no Sync of its
    // own.
    Select(nullptr);
}

void SkillPopup::OnClickForwardButton() {
    // The choice is dropped when the page turns, so no skill stays chosen on a page that is out of
    // sight. When the page doesn't turn, the choice stays.
    if (_pages.Forward()) Select(nullptr);
}

void SkillPopup::OnClickBackwardButton() {
    if (_pages.Backward()) Select(nullptr);
}

// Ways to other screens

void SkillPopup::OnClickEnhanceButton(const SkillRowUI& row) {
    engine::Object* popup = SceneManagerGame::Instance()->SkillEnhancePopup();
    if (!popup) return;
    // The popup is shared and reused, so it must get this row's skill before it is pushed.
    popup->Get<SkillEnhancePopup>()->Setup(row.Item());
    Manager()->PushModal(popup, {.fade = true});
}

void SkillPopup::OnClickCharacterSwapButton() {
    EgoPlayer::Instance().ChangeCharacter(true);
    // The list, the page and the stored set all belong to a hero, so Sync alone wouldn't do here.
    SyncCharacter();
}

void SkillPopup::OnClickCharacterButton() {
    Close();
    CharacterPopup::Open(InStage(), true);
}

void SkillPopup::OnClickInventoryButton() {
    Close();
    InventoryPopup::Open(InventoryPopup::OpenMode::INVENTORY, InStage(), true);
}
