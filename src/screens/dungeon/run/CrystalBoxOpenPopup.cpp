/*
 * Asks the player whether to open a crystal box and leaves the answer to the offer's callbacks.
 * Show fills the dialog from the offer; either button closes it only if its callback returns true,
 * so a callback can keep it open.
 */
#include "screens/dungeon/run/CrystalBoxOpenPopup.h"

#include "engine/files/Localization.h"

namespace {

REGISTER_COMPONENT(CrystalBoxOpenPopup);

// Indexed by the value of Type, so a new type needs its row at the same position. NONE shares the
// question and art of NORMAL.
constexpr struct {
    const char *question, *art;
} BOXES[] = {
    // by type
    {"CRYSTAL_10_TREASURE_BOX_DESC", "Type1"},  {"CRYSTAL_10_TREASURE_BOX_DESC", "Type1"},
    {"CRYSTAL_10S_TREASURE_BOX_DESC", "Type2"}, {"CRYSTAL_20_TREASURE_BOX_DESC", "Type3"},
    {"CRYSTAL_10M_TREASURE_BOX_DESC", "Type4"},
};

}  // namespace

void CrystalBoxOpenPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &CrystalBoxOpenPopup::OnClickConfirmButton);
    as.Method("OnClickCancelButton", &CrystalBoxOpenPopup::OnClickCancelButton);
}

void CrystalBoxOpenPopup::Show() {
    _useBackButton = true;
    const auto& box = BOXES[static_cast<int>(_offer->type)];
    Text("Background/TitleLabel", engine::Localized("CRYSTAL_TREASURE_BOX"));
    Text("Background/Label", engine::Localized(box.question));
    for (const auto& art : Part("Background/DropTable").Children()) art->SetActive(art->Name() == box.art);
    // The price decides whether the label shows at all: 10 with showFree reads FREE, but 0 hides
    // it either way.
    Part("Background/PriceLabel").SetActive(_offer->needCrystal > 0);
    Text("Background/PriceLabel", _offer->showFree ? engine::Localized("FREE") : std::to_string(_offer->needCrystal));
}

void CrystalBoxOpenPopup::OnClickConfirmButton() {
    if (_offer->confirmCallback(*this)) Close();
}

void CrystalBoxOpenPopup::OnClickCancelButton() {
    if (_offer->cancelCallback(*this)) Close();
}
