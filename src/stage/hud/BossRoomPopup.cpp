/*
 * Tells the player either what clears a boss room or that it has been cleared. Show fills the
 * panels from _room, ShowBossRoom plays the opening tween after a delay, and Close reports to the
 * stage's outcome so that play can go on from there.
 */
#include "stage/hud/BossRoomPopup.h"

#include "data/world/DungeonLevelDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "stage/StageInstance.h"
#include "stage/play/BlockClearState.h"
#include "stage/play/StageOutcome.h"

namespace {

REGISTER_COMPONENT(BossRoomPopup);

using BossType = DungeonBossInfoDescriptor::BossType;

}  // namespace

void BossRoomPopup::Show() {
    const auto& [owner, clearState, boss] = *_room;
    // A room without a clear state counts as won. The other branch can therefore use clearState
    // without a check.
    const bool won = !clearState || clearState->CurrentBlockCondition() == BlockConditionState::CLEAR;
    Part("Background/ClearPanel").SetActive(won);
    Part("Background/TitlePanel").SetActive(!won);
    if (won) {
        // The boss is named only if clear state, descriptor and name are all there; otherwise the
        // general text appears.
        const bool named = clearState && boss && !boss->_bossName.empty();
        // In English whatever the player speaks.
        Text("Background/ClearPanel/TitleLabel",
             named ? "YOU DEFEATED THE " + engine::Localized(boss->_bossName) : "YOU DEFEATED ENEMY");
    } else {
        Text("Background/TitlePanel/TitleLabel", clearState->GetClearDescString());
        // With no boss descriptor the picture is "unknown" and both difficulty marks stay hidden.
        Part<ui::Sprite>("Background/TitlePanel/BossImg").SetName(boss ? boss->_icon : "unknown");
        Part("Background/TitlePanel/Difficulty/Hard").SetActive(boss && boss->_type == BossType::HARD);
        Part("Background/TitlePanel/Difficulty/Nightmare").SetActive(boss && boss->_type == BossType::NIGHTMARE);
    }
    Part("Background/QuestPanel").SetActive(false);
    Part<ui::Sprite>("Background/ClearPanel/BossRank").SetName("rank_70_3");
    Text("Background/ClearPanel/BossRank/Label", "");
}

void BossRoomPopup::ShowBossRoom(float delayTime) {
    auto* tween = Host().Get<ui::Tween>();
    if (!tween) return;
    // Set before the tween is played, so that it applies to this run.
    tween->delay = delayTime;
    tween->PlayForward();
    tween->ResetToBeginning();
}

void BossRoomPopup::Close() {
    // A second call while the popup is closing returns here, so the outcome isn't told again.
    if (_closing) return;
    PopupBase::Close();
    // The popup can close without a room, or after its stage has gone, and then there is nobody to
    // tell.
    if (_room && _room->owner) _room->owner->Outcome().OnBossRoomPopupClosed();
}
