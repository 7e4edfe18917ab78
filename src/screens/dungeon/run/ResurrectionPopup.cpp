/*
 * Asks a fallen hero whether to get up or go home. Setting _offer leads to Show, which presents
 * the price, a tip and the question, or just the retreat if getting up is not enabled. Confirming
 * checks the purse, asks again before crystals are spent, and sends the payment; Resurrect then
 * runs the offer's confirm callback. Retreat goes through its own question to the cancel callback.
 * The guide button looks up a video for the place of the fall.
 */
#include "screens/dungeon/run/ResurrectionPopup.h"

#include <algorithm>

#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "data/economy/GuideDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "shell/GlobalPopups.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(ResurrectionPopup);

}  // namespace

void ResurrectionPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirm", &ResurrectionPopup::OnClickConfirm)
        .Method("OnClickCancel", &ResurrectionPopup::OnClickCancel)
        .Method("OnClickCrystalButton", &ResurrectionPopup::OnClickCrystalButton)
        .Method("OnClickYouTubeButton", &ResurrectionPopup::OnClickYouTubeButton);
}

// The back button is off, so that the player leaves by a choice that runs one of the offer's
// callbacks.
void ResurrectionPopup::OnCreate() { _useBackButton = false; }

// The price depends on the hero's level and on how often he has got up; both parts are cut to
// whole numbers.
ResurrectionPopup::Cost ResurrectionPopup::GetResurrectionCost(int count) {
    const auto [gold, crystal] =
        economy::ResurrectionPrice(TableManager::Instance(), EgoPlayer::Instance().Level(), count);
    return {static_cast<int>(gold), static_cast<int>(crystal)};
}

void ResurrectionPopup::Show() {
    ShowPrice();
    engine::Object& tip = Part("Tip");
    // A tipDesc of 0 or less means no tip. A value of 4 shows the text "tip_dec_4".
    tip.SetActive(_offer->tipDesc > 0);
    if (_offer->tipDesc > 0) Text("Tip/DescLabel", Localized("tip_dec_" + std::to_string(_offer->tipDesc)));
    if (Guide()) tip.Part("YouButton").SetActive(true);
    Text("Background/QuestionLabel", _offer->enable ? Question() : "");
    if (_offer->enable) return;
    // With getting up ruled out, the retreat is the one choice left: it moves to the middle and
    // keeps its height, and the confirm button goes.
    engine::Object& retreat = Part("Background/CancelButton");
    retreat.SetLocalPosition({0, retreat.LocalPosition().y, 0});
    Part("Background/ConfirmButton").SetActive(false);
}

void ResurrectionPopup::ShowPrice() {
    engine::Object& price = Part("Background/ConfirmButton/Crystal");
    // The first time is free, so at a count of 0 the price is hidden; OnClickConfirm skips the
    // payment by the same count.
    price.SetActive(_offer->resurrectionCount > 0);
    const Cost cost = GetResurrectionCost(_offer->resurrectionCount);
    // One currency is shown, and crystals come first: 3 crystals give "3" with the crystal sprite,
    // while 0 crystals and 500 gold give "500" with the gold one.
    price.Part<ui::Label>("Label").SetText(std::to_string(cost.crystal > 0 ? cost.crystal : cost.gold));
    price.Part<ui::Sprite>("Sprite").SetName(cost.crystal > 0 ? "money_crystal" : "money_gold");
}

std::string ResurrectionPopup::Question() const {
    return Localized(_offer->anew ? "RESURRECT_ANEW_DESC" : "RESURRECT_CONFIRM_DESC");
}

const GuideDescriptor* ResurrectionPopup::Guide() const {
    const StageInstance* stage = _offer->currentStage;
    // The guide is chosen by where the hero fell and by his class; without a stage there is no
    // place to look up.
    if (!stage) return nullptr;
    return TableManager::Instance().FindGuide(stage->Desc()->_id, stage->LevelDesc()->_id, stage->FloorDesc()->_id,
                                              stage->BossRoomId(),
                                              static_cast<int>(EgoPlayer::Instance().CurrentClass()));
}

// Getting up

void ResurrectionPopup::OnClickConfirm() {
    if (!_offer->enable) return;
    // The first time goes straight to Resurrect, with no payment and no second question.
    if (_offer->resurrectionCount == 0) return Resurrect();
    const EgoPlayer& account = EgoPlayer::Instance();
    const Cost cost = GetResurrectionCost(_offer->resurrectionCount);
    // Having exactly the price is enough: 500 gold pays for 500, while 499 brings the message and
    // leaves the sheet open.
    if (cost.gold > account.Gold()) return Manager()->ShowMessage(Localized("NOT_ENOUGH_GOLD"));
    // A price in gold alone is paid without a second question; only crystals need one.
    if (cost.crystal == 0) return OnClickConfirmResurrect();
    // Too few crystals lead to the shop. The sheet stays open, so the player can confirm again
    // afterwards.
    if (cost.crystal > account.Crystal()) return OnClickCrystalButton();
    Manager()->ShowAlertPopup({.title = Localized("RESURRECT_CONFIRM"),
                               .message = Question(),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, &ResurrectionPopup::OnClickConfirmResurrect),
                               .needCrystal = cost.crystal});
}

void ResurrectionPopup::OnClickConfirmResurrect() {
    // Worked out again, because this may run later, from the alert. Both parts of the price are
    // sent, and the hero gets up through the callback, not here.
    const Cost cost = GetResurrectionCost(_offer->resurrectionCount);
    EgoPlayer::Instance().CrystalMgr().SendToResurrect(cost.crystal, cost.gold,
                                                       engine::Bind(this, &ResurrectionPopup::Resurrect));
}

void ResurrectionPopup::Resurrect() {
    EgoPlayer::Instance().AddLeaderboardRevival();
    // The offer is used before Close, while the popup still holds it. The same order is kept for
    // the retreat.
    _offer->confirm();
    Close();
}

void ResurrectionPopup::OnClickCrystalButton() { Manager()->ShowInAppPopup(); }

// Going home

void ResurrectionPopup::OnClickCancel() {
    Manager()->ShowAlertPopup({.title = Localized("RETREAT_CONFIRM"),
                               .message = Localized("RETREAT_CONFIRM_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, &ResurrectionPopup::OnClickConfirmRetreat)});
}

void ResurrectionPopup::OnClickConfirmRetreat() {
    _offer->cancel();
    Close();
}

// The guide

void ResurrectionPopup::OnClickYouTubeButton() {
    Manager()->ShowAlertPopup({.title = Localized("WATCH_YOUTUBE"),
                               .message = Localized("WATCH_YOUTUBE_DESC"),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, &ResurrectionPopup::OnClickYouTubeConfirmButton)});
}

void ResurrectionPopup::OnClickYouTubeConfirmButton() {
    // Looked up afresh after the player has agreed. Without a guide, or with one that has no
    // address, nothing is opened.
    const GuideDescriptor* guide = Guide();
    if (guide && !guide->_url.empty()) GlobalPopups::OpenAddress(guide->_url);
}
