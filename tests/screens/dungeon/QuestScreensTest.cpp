/*
 * Drives the quest board and the quest sheet by taps in a signed-in game and checks labels,
 * buttons, gold and the quest manager afterwards. Most tests go through Open, which asks the
 * server for the board and then shows the popup; they read and press its parts by cell through the
 * fixture's helpers. A test may first use Cause to alter the server's reply to a named message.
 * Time matters: a second tap right after a quest was taken does not count, so half a second passes
 * between taps that are both meant. The last two tests put up the sheet directly, without the
 * board.
 */
#include "account/quests/QuestManager.h"
#include "core/ResourceManager.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/quest/QuestBoardPopup.h"
#include "screens/dungeon/quest/QuestInfoPopup.h"
#include "shell/OpenPopup.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/Sight.h"
#include "support/SignedIn.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace quest_screens_test {

using engine::Localized;

const std::string BOARD = "QuestBoardPopup(Clone)/Background/";
constexpr int JELLIES = 3001, JELLY = 2101, DELIVERY = 3003, SPIT = 44002;

class QuestScreens : public SignedIn {
protected:
    // The tutorial flag is set first so that nothing but the board opens. The request and its
    // callback share one vector, so it lives until the popup has been opened, after Open's own
    // argument is gone.
    void Open(std::vector<int> ids) {
        engine::Preferences::Current().SetBool("QUEST_BOARD_TUTORIAL", true);
        const auto offers = std::make_shared<std::vector<int>>(std::move(ids));
        quests.SendToQuestboardOpen(offers, [offers] { OpenPopup<QuestBoardPopup>("QuestBoardPopup", offers); });
        Settle();
    }
    engine::Object& Part(const std::string& path) { return manager->UIRoot()->Part(BOARD + path); }
    std::string Text(const std::string& path) { return ReadLabel(Part(path)); }
    // The cell counts within the page being shown, not within the whole list. A page has two
    // cells: the third of three offers is cell 0 of page 2.
    engine::Object& Offer(int cell) { return *Part("Slots").Child(cell); }
    std::string Button(int cell) { return Offer(cell).Part<ui::Label>("SelectButton/Label").Text(); }
    void Press(engine::Object& button) {
        Tap(button);
        Settle();
    }
    void Select(int cell) { Press(Offer(cell).Part("SelectButton")); }
    void CloseTop() {
        Pass(2);
        manager->PopModal();
    }

    // Bound when the fixture is built. The base class is constructed before it, so the player
    // exists by then.
    QuestManager& quests = player.Quest();
};

// Does without Open on purpose, since Open sets the tutorial flag and the explanation would not
// appear.
TEST_F(QuestScreens, TheBoardInThePubExplainsItselfOnce) {
    manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 8001, .levelId = 10}));
    manager->State().SendEvent("ENTER_STAGE");
    Pass(3);
    Settle();
    StageInstance& pub = *dynamic_cast<Stage&>(*manager->CurrentScene()).CurrentStageInstance();
    auto& board = dynamic_cast<Prop&>(*pub.GetActorOnGrid(24, 11));
    // The first visit shows the explanation over the board, hence two popups; the second shows the
    // board alone. Both are closed in between, so the second count starts from zero.
    for (const int popups : {2, 1}) {
        board.Interact(pub.Player());
        Settle();
        Look("pub-" + std::to_string(popups));
        EXPECT_EQ(manager->PopupCount(), popups);
        EXPECT_EQ(Button(0), Localized("ACCEPT"));
        while (manager->PopupCount()) CloseTop();
    }
}

TEST_F(QuestScreens, AQuestIsTakenDoneAndPaid) {
    Open({3005, 3008, JELLIES});
    Look("board");
    // Three offers at two to a page make two pages. The last offer stands alone on the second, so
    // its neighbouring cell must be hidden.
    Press(Part("Page/ForwardButton"));
    EXPECT_EQ(Text("Page/PageLabel"), "2/2");
    EXPECT_FALSE(Offer(1).Active());
    EXPECT_EQ(Offer(0).Part("Slots").Children().size(), 2u);  // gold, and an item
    Select(0);
    EXPECT_EQ(Button(0), Localized("CANCEL"));
    Look("taken");
    // Without this wait the next tap would count as the second of a quick pair and the quest would
    // stay. As no kill has been counted yet, it is dropped without a question.
    Pass(0.5f);
    Select(0);
    EXPECT_FALSE(quests.IsCurrentQuest(JELLIES));
    Pass(0.5f);
    Select(0);

    // The kills are reported to the manager while the board is open, so the popup is told to Sync
    // before its button is read.
    for (int i = 0; i < 12; ++i) quests.UpdateKillMonster(JELLY, 1101, 20, 1);
    Settle();
    manager->UIRoot()->Part<QuestBoardPopup>("QuestBoardPopup(Clone)").Sync();
    EXPECT_EQ(Button(0), Localized("COMPLETE"));
    Pass(0.5f);
    // Read after the kills and before the pay is collected, so the difference of 200 comes from
    // completing the quest on the board.
    const int gold = player.Gold();
    Select(0);
    Look("paid");
    EXPECT_EQ(player.Gold(), gold + 200);
    EXPECT_FALSE(quests.IsCurrentQuest(JELLIES));
    // The prize has its own popup, which is confirmed before the board is read again. Two of the
    // three offers are left, which fit on one page.
    Tap("CrystalBoxPopup(Clone)/Background/ConfirmButton");
    EXPECT_EQ(Text("Page/PageLabel"), "1/1");
    EXPECT_EQ(Text("CountLabel/Label"), "4/5");
    ExpectServerAgrees();
}

// Covers two guards against losing a quest by mistake: the short time after taking it, and the
// question asked once there is progress to lose.
TEST_F(QuestScreens, NothingIsDroppedByTheSecondOfTwoQuickTapsOrUnaskedOnceItHasBegun) {
    Open({JELLIES});
    Select(0);
    EXPECT_EQ(Button(0), Localized("CANCEL"));
    Select(0);  // "Take it" was there just now
    EXPECT_TRUE(quests.IsCurrentQuest(JELLIES));

    // One kill is enough progress to bring up the question, while the quest is still far from
    // being complete.
    quests.UpdateKillMonster(JELLY, 1101, 20, 1);
    Settle();
    Pass(0.5f);
    // Both buttons lead to the same question, and its cancel button must leave the quest as it
    // was. The button's name is added to a failure to tell the two rounds apart.
    for (const char* button : {"SelectButton", "CloseButton"}) {
        Press(Offer(0).Part(button));
        Look("drop");
        Press(manager->UIRoot()->Part("AlertPopup(Clone)/Background/CancelButton"));
        EXPECT_TRUE(quests.IsCurrentQuest(JELLIES)) << button;
    }
    Press(Offer(0).Part("CloseButton"));
    Press(manager->UIRoot()->Part("AlertPopup(Clone)/Background/ConfirmButton"));
    EXPECT_FALSE(quests.IsCurrentQuest(JELLIES));
    EXPECT_EQ(Button(0), Localized("ACCEPT"));
    ExpectServerAgrees();
}

TEST_F(QuestScreens, ADeliveryThatFailsCostsNothing) {
    ItemSlot& goods = Give(Type::MATERIAL, SPIT, 7);
    Open({DELIVERY});
    Select(0);
    // The goods are already in the bag, so the delivery can be completed as soon as it is taken.
    // Were it not, unchanged gold and goods below would prove nothing.
    ASSERT_EQ(Button(0), Localized("COMPLETE"));
    Pass(0.5f);
    const int gold = player.Gold();
    // Set before the tap that sends the message. The refusal must leave gold, goods and button as
    // they were, so that the player can try again.
    server.Cause({.message = "questboard_complete", .change = {{"is_success", false}}});
    Select(0);
    EXPECT_EQ(player.Gold(), gold);
    EXPECT_EQ(goods.Count(), 7);
    EXPECT_EQ(Button(0), Localized("COMPLETE"));
}

// The board holds a single offer here. Once it is paid the board would be empty, so new offers
// must take its place, ready to be accepted.
TEST_F(QuestScreens, TheNextNoticesHangThereAfterTheLast) {
    Give(Type::MATERIAL, SPIT, 7);
    Open({DELIVERY});
    Select(0);
    Pass(0.5f);
    Select(0);
    Look("next");
    EXPECT_EQ(Text("CountLabel/Label"), "4/5");
    EXPECT_TRUE(Offer(0).Active());
    EXPECT_EQ(Button(0), Localized("ACCEPT"));
    EXPECT_FALSE(Part("EmptyLabel").Active());
    ExpectServerAgrees();
}

TEST_F(QuestScreens, NothingNewHangsThereOnceThePayIsGone) {
    Give(Type::MATERIAL, SPIT, 7);
    // Two replies are lined up for the same message, in the order the board asks: the first leaves
    // one paid quest for today, the second leaves none and offers nothing.
    server.Cause({.message = "questboard_open", .change = {{"daily_quest_count", 1}}});
    server.Cause(
        {.message = "questboard_open", .change = {{"daily_quest_count", 0}, {"daily_quest_ids", Json::array()}}});
    Open({DELIVERY, JELLIES});
    Select(0);
    Pass(0.5f);
    Select(0);
    Look("unpaid");
    // The second offer was still untaken, but it disappears as well once nothing more is paid
    // today. The empty label takes over and the offers can't be refreshed either.
    EXPECT_FALSE(Offer(0).Active());
    EXPECT_TRUE(Part("EmptyLabel").Active());
    EXPECT_FALSE(Part("RefreshButton").Active());
}

TEST_F(QuestScreens, TheOffersMayBeChangedTwiceADay) {
    Open({3008});
    const std::string first = Offer(0).Part<ui::Label>("TitleLabel").Text();
    // A double tap must use up one of the two changes, not both. Had it used both, the button
    // would already be hidden before the single press that follows.
    TapTwice(Part("RefreshButton"));
    EXPECT_NE(Offer(0).Part<ui::Label>("TitleLabel").Text(), first);
    EXPECT_TRUE(Part("RefreshButton").Active()) << "once by a double tap";
    Press(Part("RefreshButton"));
    EXPECT_FALSE(Part("RefreshButton").Active());
    ExpectServerAgrees();
}

TEST_F(QuestScreens, AnOfferWithoutARecordIsBlank) {
    // The reply replaces the one id passed to Open by three. Number 77 has no record and comes
    // third, so it is found in cell 0 of page 2.
    server.Cause({.message = "questboard_open",
                  .change = {{"daily_quest_ids", {JELLIES, DELIVERY, 77}}, {"daily_quest_count", 0}}});
    Open({JELLIES});
    Select(0);  // no pay is left today
    EXPECT_FALSE(quests.IsCurrentQuest(JELLIES));
    Press(Part("Page/ForwardButton"));
    EXPECT_EQ(Offer(0).Part<ui::Label>("TitleLabel").Text(), "");
    EXPECT_TRUE(Offer(0).Part("Slots").Children().empty());
    EXPECT_FALSE(Offer(0).Part("SelectButton").Active());
}

TEST_F(QuestScreens, TheSheetSumsAQuestUpAndStartsItOnce) {
    engine::Object& sheet = *ResourceManager::Create("Prefab/UI/QuestInfoPopup", manager->UIRoot());
    // The sheet is filled before it is pushed. Confirming hides it but does not destroy it, which
    // is why the same object can be pushed again below.
    sheet.Get<QuestInfoPopup>()->Setup(TableManager::Instance().FindQuest(2001));
    manager->PushModal(&sheet);
    Settle();
    Look("sheet");
    EXPECT_EQ(sheet.Part<ui::Label>("Background/QuestBackImg/Gold/Label").Text(), "1000");
    // Three line breaks mean a summary of four lines.
    EXPECT_EQ(std::ranges::count(sheet.Part<ui::Label>("Background/Label").Text(), '\n'), 3);
    Press(sheet.Part("Background/ConfirmButton"));
    EXPECT_TRUE(quests.IsCurrentQuest(2001));
    EXPECT_FALSE(sheet.Active());

    manager->PushModal(&sheet);
    // The quest is already running, so the sheet must not start it a second time.
    EXPECT_EQ(sheet.Part<ui::Button>("Background/ConfirmButton").State(), ui::ButtonState::Disabled);
}

// The last level has no use for it. The reward that leads there is paid whole.
TEST_F(QuestScreens, TellOfTheExperienceThatIsPaid) {
    constexpr int PINCHED = 1101, MUDNIPPER = 2108;  // 60 for the first objective, 40 for the second
    const int last = TableManager::Instance().ExpSets().Get(economy::MAX_LEVEL);
    // Traced with the limit at last: from last - 200 both rewards fit, so 60 + 40 = 100 is
    // promised. From last - 50 the first 60 passes the limit and is still paid whole, but the 40
    // after it is not. At last itself nothing is paid. The kills below finish the first objective
    // alone, so no more than 60 is paid out.
    for (const auto& [exp, promised, paid] : {std::tuple(last - 200, 100, 60), {last - 50, 60, 60}, {last, 0, 0}}) {
        player.SetExp(exp);
        player.UpdateLevel();
        engine::Object& sheet = *ResourceManager::Create("Prefab/UI/QuestInfoPopup", manager->UIRoot());
        sheet.Get<QuestInfoPopup>()->Setup(TableManager::Instance().FindQuest(PINCHED));
        manager->PushModal(&sheet);
        Settle();
        EXPECT_EQ(ReadLabel(sheet.Part("Background/QuestBackImg/Exp/Label")), std::to_string(promised)) << exp;
        CloseTop();

        // The round before has already moved this quest on, so its record is cleared and it is
        // added afresh. Otherwise the kills would not pay for the first objective again.
        quests.UnclearQuest(PINCHED);
        quests.AddQuest(PINCHED);
        for (int i = 0; i < 8; ++i) quests.UpdateKillMonster(MUDNIPPER, 1101, 10, 1);
        Settle();
        EXPECT_EQ(player.Exp(), exp + paid);
        EXPECT_EQ(ReadLabel(manager->QuestPopup()->Part("QuestReward/Exp/Label")), std::to_string(paid)) << exp;
        Look("paid-exp-" + std::to_string(paid));
        CloseTop();
    }
}

}  // namespace quest_screens_test
