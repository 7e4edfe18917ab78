/*
 * Lists the monsters of the table page by page in a fixed set of slots. Setup creates the slots
 * and tells _pages how many entries there are; turning a page changes _pages, and Sync then
 * refills the same slots.
 */
#include "screens/dungeon/run/MonsterBookPopup.h"

#include "core/ResourceManager.h"
#include "data/economy/MonsterPageDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/ui/Layout.h"
#include "screens/dungeon/run/MonsterPagePopup.h"

REGISTER_COMPONENT(MonsterBookPopup);

void MonsterBookPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickBackwardButton", &MonsterBookPopup::OnClickBackwardButton)
        .Method("OnClickForwardButton", &MonsterBookPopup::OnClickForwardButton);
}

void MonsterBookPopup::Setup() {
    engine::Object& slots = Part("Background/Slots");
    // Only missing slots are created, so a repeated Setup with 20 in place adds none.
    for (int i = slots.ChildCount(); i < NUMBER_OF_SLOT_PER_PAGE; ++i)
        ResourceManager::Create("Prefab/UI/MonsterPageSlot", &slots);
    _pages.SetEntries(TableManager::Instance().MonsterPages().size());
    Sync();
}

void MonsterBookPopup::Sync() {
    auto& grid = Part<ui::Grid>("Background/Slots");
    for (int i = 0; i < grid.Host().ChildCount(); ++i) {
        const auto entry = _pages.Entry(i);
        // Slots beyond the last entry are hidden, not destroyed, since another page may need them:
        // with 5 monsters left, 15 of the 20 are hidden.
        grid.GetChild(i)->SetActive(entry.has_value());
        if (entry) grid.GetChild(i)->Get<MonsterPageSlot>()->Setup(TableManager::Instance().MonsterPages()[*entry]);
    }
    grid.Reposition();
    Text("Background/Page/PageLabel", _pages.Label());
}

void MonsterBookPopup::OnClickBackwardButton() {
    if (_pages.Backward()) Sync();
}

void MonsterBookPopup::OnClickForwardButton() {
    if (_pages.Forward()) Sync();
}
