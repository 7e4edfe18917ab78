/*
 * Opens popups on demand, shows and hides the wait screen, moves tables in and out and starts the
 * recording of requests. Most commands are a single call from their row. The black market waits
 * for its request before it opens, and RecordRequests keeps a strict order between preparing the
 * recorder and resetting the player.
 */
#include "account/BlackMarket.h"
#include "account/EgoPlayer.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "screens/character/shop/BlackMarketPopup.h"
#include "screens/dungeon/social/MailPopup.h"
#include "shell/GlobalPopups.h"
#include "shell/OpenPopup.h"
#include "shell/RulePopup.h"
#include "shell/TutorialPopup.h"
#include "shell/native/NativeHelper.h"
#include "tools/console/Command.h"
#include "tools/viewers/RequestRecorder.h"

namespace console {

namespace {

using engine::Localized;

constexpr int MARKET_ID = 1001;

void OpenBlackMarket() {
    // The goods are picked on the device and sent along with the request; the popup opens only
    // from the callback.
    BlackMarket::Instance().SendToBlackMarketOpen(TableManager::Instance().PickupBlackMarketItems(MARKET_ID), false,
                                                  [] { OpenPopup<BlackMarketPopup>("BlackMarketPopup", MARKET_ID); });
}

void ShowChatPolicy() {
    OpenPopupWith<RulePopup>({.smartClose = false}, "RulePopup",
                             RulePopup::Options{.title = Localized("CHATTING_POLICY_AGREEMENT"),
                                                .message = Localized("CHATTING_POLICY_DESC"),
                                                .confirmStr = Localized("AGREE"),
                                                .cancelStr = Localized("CANCEL")});
}

// In RealOr(2, 2) the first 2 is the place of the word and the second the value when it is left
// out. "/tut 5" passes 2, "/tut 5 0.5" passes 0.5, and a word that is no number passes 0.
void ShowTutorial(const Call& call, int id) { TutorialPopup::Open(id, call.RealOr(2, 2), {}); }

void ShowBlacklist(const Call&, int reason) {
    // Reason 3 looks for "BLACKLIST_REASON_3". A reason without a text still opens the popup, with
    // an empty one.
    const std::string key = "BLACKLIST_REASON_" + std::to_string(reason);
    GlobalPopups::ShowBlacklistPopup(engine::Localization::Current().Has(key) ? Localized(key) : "",
                                     EgoPlayer::Instance().PlayerId());
}

void RecordRequests(const Call& call) {
    RequestRecorder& recorder = RequestRecorder::Instance();
    // A repeated command must not set up the recorder again, or reset the player in the middle of
    // a recording.
    if (recorder.isRecording()) return;
    // "-n" counts only as the second of exactly two words. Without it a recording is continued if
    // that is possible, and otherwise a new one is started.
    const bool isNew = (call.words.size() == 2 && call.words[1] == "-n") || !recorder.CanContinue();
    // The files first: no account is given up for a recording that can't be made.
    engine::log::Guarded("recording requests", [&] { recorder.Setup(isNew); });
    // Asks the recorder itself whether the setup worked. If not, it ends before the reset below,
    // and the player is kept.
    if (!recorder.isRecording()) return;
    // Only a new recording starts from a reset player; a continued one goes on with the present
    // state.
    if (isNew) EgoPlayer::Instance().Reset();
    Say(isNew ? "Start new request recording..." : "Continue request recording...");
}

// "/wait" and "/hide" pass the same manager as their argument, so that the second refers to the
// wait the first one asked for. ShowTutorial and ShowBlacklist take a number, so they aren't
// called when the second word is none.
constexpr Command SCREEN_TABLE[] = {
    {"/bm /blackmarket", Any, Needs::Account, OpenBlackMarket},
    {"/mailbox", Any, Needs::Account, [] { MailPopup::Open(); }},
    {"/rule /chatpolicy", Any, Needs::Game, ShowChatPolicy},
    {"/tut /tutorial", AtLeast(2), Needs::Game, ShowTutorial},
    {"/wait", Any, Needs::Nothing, [] { Manager().ShowWait(Manager()); }},
    {"/hide", Any, Needs::Nothing, [] { Manager().HideWait(Manager()); }},
    {"/rateme", Any, Needs::Game, NativeGroup::NativeHelper::ShowRatingPopup},
    {"/blacklist", Exactly(2), Needs::Game, ShowBlacklist},
    {"/export", Any, Needs::Nothing, [] { TableManager::Instance().Export(); }},
    {"/import", Any, Needs::Nothing, [] { TableManager::Instance().Import(); }},
    {"/exportlocal", Any, Needs::Nothing, [] {}},
    {"/recordrequests", Any, Needs::Account, RecordRequests},
};

}  // namespace

const std::span<const Command> screenCommands = SCREEN_TABLE;

}  // namespace console
