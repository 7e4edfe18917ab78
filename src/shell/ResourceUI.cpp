/*
 * Shows the three amounts of the player by asking for them every frame and rewriting a label only
 * when its number has changed. Nobody has to tell the bar of a change. Its two buttons open the
 * shop at crystals or at gold.
 */
#include "shell/ResourceUI.h"

#include "account/EgoPlayer.h"
#include "engine/ui/Tween.h"
#include "screens/character/shop/InAppPopup.h"
#include "shell/SceneManagerGame.h"

REGISTER_COMPONENT(ResourceUI);

void ResourceUI::Describe(engine::ClassInfo& as) {
    as.Method("OnClickGetButton", &ResourceUI::OnClickGetButton);
    as.Method("OnClickGetGoldButton", &ResourceUI::OnClickGetGoldButton);
}

void ResourceUI::OnCreate() {
    _background = Find("Background");
    // The template must contain all three labels, since the results are used unchecked.
    _gold.label = Find("Background/Gold/Label")->Get<ui::Label>();
    _crystal.label = Find("Background/Crystal/Label")->Get<ui::Label>();
    _rp.label = Find("Background/RP/Label")->Get<ui::Label>();
}

void ResourceUI::OnEnable() {
    auto* tween = Host().Get<ui::Tween>();
    if (!tween) return;
    // The tween runs from its start each time the bar is switched on; a bar without one just
    // appears.
    tween->ResetToBeginning();
    tween->PlayForward();
}

void ResourceUI::OnFrame() {
    const EgoPlayer& player = EgoPlayer::Instance();
    _gold.Follow(player.Gold());
    _crystal.Follow(player.Crystal());
    _rp.Follow(player.Rp());
}

void ResourceUI::Amount::Follow(int amount) {
    // Shown is empty at first and so equals no number: even an amount of 0 is written the first
    // time.
    if (shown == amount) return;
    shown = amount;
    label->SetText(std::to_string(amount));
}

void ResourceUI::MoveTo(float x) {
    const vec3 place = _background->LocalPosition();
    _background->SetLocalPosition({x, place.y, place.z});
}

void ResourceUI::OnClickGetButton() { SceneManagerGame::Instance()->ShowInAppPopup(InAppPopup::CRYSTAL); }
void ResourceUI::OnClickGetGoldButton() { SceneManagerGame::Instance()->ShowInAppPopup(InAppPopup::GOLD); }
