/*
 * Fills the page of one monster with portrait and texts from its descriptor. The slot in the book
 * shows the icon and, when ShowInfoPopup is called, opens that page with the descriptor it has
 * kept.
 */
#include "screens/dungeon/run/MonsterPagePopup.h"

#include "data/economy/MonsterPageDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Sprite.h"
#include "shell/OpenPopup.h"

using engine::Localized;

REGISTER_COMPONENT(MonsterPagePopup);
REGISTER_COMPONENT(MonsterPageSlot);

void MonsterPagePopup::Setup(const MonsterPageDescriptor& desc) {
    Part<ui::Sprite>("Background/bossportraitbg/bossportrait").SetName(desc._portrait);
    Text("Background/bossportraitbg/Label", Localized(desc._name));
    Text("Background/DescLabel", Localized(desc._desc));
    Text("Background/Characteristic/CharLabel", Localized(desc._charDesc));
}

// MonsterPageSlot

void MonsterPageSlot::Describe(engine::ClassInfo& as) { as.Method("ShowInfoPopup", &MonsterPageSlot::ShowInfoPopup); }

void MonsterPageSlot::Setup(const MonsterPageDescriptor& desc) {
    // Kept as a pointer for ShowInfoPopup, so Setup must come first and the descriptor must
    // outlive the slot. Another Setup, as when the book turns a page, simply replaces it.
    _desc = &desc;
    Part<ui::Sprite>("icon").SetName(desc._icon);
}

void MonsterPageSlot::ShowInfoPopup() { OpenPopup<MonsterPagePopup>("MonsterPagePopup", *_desc); }
