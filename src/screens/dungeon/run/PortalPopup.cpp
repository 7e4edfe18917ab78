/*
 * Lists the portals that match the requested type and kind, five to a page, and takes the player
 * to the chosen one. Show gathers the matches in _portals, Sync builds the rows of the current
 * page from them, and the button of a row leads to Move, which prepares the next stage and leaves
 * the present one.
 */
#include "screens/dungeon/run/PortalPopup.h"

#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "data/world/PortalDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "stage/play/PubSession.h"

namespace {

REGISTER_COMPONENT(PortalPopup);

constexpr Color NIGHTMARE_COLOR{203 / 255.f, 67 / 255.f, 0}, HARD_COLOR{137 / 255.f, 85 / 255.f, 196 / 255.f};

}  // namespace

void PortalPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickBackward", &PortalPopup::OnClickBackward).Method("OnClickForward", &PortalPopup::OnClickForward);
}

void PortalPopup::Show() {
    Text("Background/TitleLabel", _request->title);
    // Emptied first, so that a new request does not add to the matches of the last one. The
    // pointers lead into the table, not to copies.
    _portals.clear();
    for (const auto& [id, portal] : TableManager::Instance().PortalDataDict())
        if (portal._type == _request->type && portal._kind == _request->kind) _portals.push_back(&portal);
    // _pages has to know the new count before Sync asks it for entries, which serve as indices
    // into _portals.
    _pages.SetEntries(_portals.size());
    Sync();
}

void PortalPopup::Sync() {
    Part("Background/Slots").DestroyChildren();
    for (int row = 0; row < SLOT_PER_PAGE; ++row)
        if (const auto entry = _pages.Entry(row)) AddRow(*_portals[*entry]);
    Part<ui::Grid>("Background/Slots").Reposition();
    Text("Background/Page/PageLabel", _pages.Label());
}

void PortalPopup::AddRow(const PortalDescriptor& portal) {
    engine::Object& row = *ResourceManager::Create("Prefab/UI/Popup/PortalSlot", &Part("Background/Slots"));
    row.Part<ui::Sprite>("Boss/icon").SetName(portal._icon);
    ui::Label& name = row.Part<ui::Label>("NameLabel");
    name.SetText(engine::Localized(portal._name));
    name.SetColor(portal._type == DungeonBossInfoDescriptor::BossType::NIGHTMARE ? NIGHTMARE_COLOR : HARD_COLOR);
    // The reference is to the descriptor in the table, so it stays good after this method returns
    // and when _portals is refilled.
    row.Part<ui::Button>("MoveButton").clicked.Set(engine::Bind(this, [this, &portal] { Move(portal); }));
}

void PortalPopup::OnClickBackward() {
    if (_pages.Backward()) Sync();
}

void PortalPopup::OnClickForward() {
    if (_pages.Forward()) Sync();
}

void PortalPopup::Move(const PortalDescriptor& desc) {
    SceneManagerBase& manager = *Manager();
    // Read before Close, so that nothing is taken from the popup once it is closing.
    StageInstance* pub = _request->currentStage;
    Close();
    manager.SetSetupJson(StageInstance::MakeSetupJson(
        {.spotId = desc._spotId, .levelId = desc._levelId, .floorId = desc._floorId, .returnPub = true}));
    // If the pub accepts the request to leave, no event is sent here. Without a stage or a pub, or
    // when the request is declined, the scene changes at once. The setup is stored beforehand for
    // either way.
    if (!pub || !pub->Pub() || !pub->Pub()->RequestExitPub()) manager.State().SendEvent("ENTER_STAGE");
}
