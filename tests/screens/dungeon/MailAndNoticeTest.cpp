/*
 * Checks the mailbox and the noticeboard as a signed-in player meets them, through their popups
 * and the Mailbox behind them. Post fetches the mails before each test; a test that needs others
 * puts its own JSON into the Mailbox before it opens the popup. Requests are answered only while
 * frames pass, so a test has to settle or wait before it reads a result.
 */
#include <atomic>
#include <nlohmann/json.hpp>

#include "account/items/InventoryManager.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/Mailbox.h"
#include "core/GlobalConfiguration.h"
#include "core/TimeHelper.h"
#include "engine/Input.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/dungeon/social/MailPopup.h"
#include "screens/dungeon/social/MailSlot.h"
#include "screens/dungeon/social/NoticePopup.h"
#include "support/Server.h"
#include "support/Sight.h"
#include "support/SignedIn.h"

namespace mail_and_notice_test {

// An end time in milliseconds since the epoch, the same measure that CalcMsFromEpochToNow gives,
// and far enough ahead that nothing expires during a test.
constexpr std::int64_t never = 4'102'444'800'000;

class Post : public SignedIn {
protected:
    Post() {
        mailbox.SendToCheckNewMails({});
        Settle();
    }
    bool Shows(const std::string& path) const { return manager->UIRoot()->Part(path).ActiveInScene(); }
    std::string TextOf(const std::string& path) const { return ReadLabel(manager->UIRoot()->Part(path)); }
    Mailbox& mailbox = Mailbox::Instance();
};

class MailBox : public Post {
protected:
    static std::string At(const std::string& path) { return "MailPopup(Clone)/Background/" + path; }
    static std::string Line(int number) { return At("Slots/Line" + std::to_string(number)); }
    void Open() {
        MailPopup::Open();
        Settle();
    }
};

TEST_F(MailBox, ANewPlayerTakesTheTownsPresents) {
    const int gold = player.Gold(), crystals = player.Crystal();
    Open();
    Look("mail");
    Tap(Line(2) + "/ReceiveButton");
    Settle();
    EXPECT_EQ(player.Gold(), gold + 200);
    EXPECT_EQ(TextOf(Line(2) + "/TitleLabel"), "From the guild");
    Tap(At("ReceiveAllButton"));
    Settle();
    EXPECT_EQ(player.Crystal(), crystals + 10);
    EXPECT_TRUE(Shows(At("Empty")));
    Look("mail-empty");
    ExpectServerAgrees();
}

TEST_F(MailBox, ADoubleTapTakesOneMail) {
    Open();
    // Found once, before the first tap, so the second tap falls on the same spot even if another
    // mail's button has come up there.
    const vec2 second = Finger::MiddleOf(manager->UIRoot()->Part(Line(2) + "/ReceiveButton"));
    for (int taps = 0; taps < 2; ++taps) {
        Finger::Down(second);
        Finger::Up();
        // Steps of a millisecond end the wait as soon as no request is open, so the second tap
        // follows close on the first reply.
        ASSERT_TRUE(Until([] { return !NetworkManager::Instance()->HasRequests(); }, 0.001f));
    }
    EXPECT_EQ(TextOf(Line(2) + "/TitleLabel"), "From the guild");
}

TEST_F(MailBox, AMailIsGoneEvenIfTheBoxWasReadAnewMeanwhile) {
    const std::size_t mails = mailbox.Mails().size();
    Open();
    // The box is read anew while the popup is open, so the tapped slot may still stand for a mail
    // of the earlier reading.
    mailbox.SendToCheckNewMails({});
    Settle();
    Tap(Line(2) + "/ReceiveButton");
    Settle();
    EXPECT_EQ(mailbox.Mails().size(), mails - 1);
}

TEST_F(MailBox, NothingIsTakenWithoutRoomForAll) {
    // Fills the bag to the last place: PutItemInto gives false when nothing more fits, and that
    // ends the loop.
    ItemBag& bag = player.GetItemBag(Type::MATERIAL);
    while (bag.PutItemInto(InventoryManager::MakeNewItem(Type::MATERIAL, 50001), 1)) continue;
    Open();
    Tap(At("ReceiveAllButton"));
    Settle();
    // It is all or nothing: if there isn't room for everything, all three mails stay.
    EXPECT_EQ(mailbox.Mails().size(), 3u);
}

TEST_F(MailBox, OnlyTheFirstPageCountsAsSeenAndExpiredMailsGo) {
    Json mails = Json::array();
    // Seven are one more than the six that fit on a page. The last has 3725 seconds left, which is
    // 1 hour, 2 minutes and 5 seconds; the others don't run out.
    for (int id = 1; id <= 7; ++id)
        mails.push_back({{"id", id},
                         {"mail_type", 1},
                         {"end_time", id == 7 ? TimeHelper::CalcMsFromEpochToNow() + 3'725'000 : never},
                         {"title", "Mail " + std::to_string(id)},
                         {"reward_type", id == 1 ? 3 : 0}});  // the first brings an item that nobody knows
    mailbox.SetupMailbox({{"mails", mails}});
    Open();
    EXPECT_TRUE(Shows(Line(1) + "/NewMark"));
    Look("mail-full");
    // Opening the box has shown mails 1 to 6, so only the seventh still counts as new.
    ASSERT_EQ(mailbox.GetNewMails().size(), 1u);
    Tap(At("CloseButton"));

    Open();
    EXPECT_FALSE(Shows(Line(1) + "/NewMark"));
    Tap(At("Pager/ForwardButton"));
    EXPECT_EQ(TextOf(Line(1) + "/TitleLabel"), "Mail 7");
    EXPECT_TRUE(TextOf(Line(1) + "/TimeLimitLabel").starts_with("1h "));
    // An end time of 0 is long past. The popup must drop the mail by itself, and with the second
    // page empty it goes back to the first.
    mailbox.Mails().back()->_endTime = 0;
    Pass(0.1f);
    EXPECT_EQ(TextOf(Line(1) + "/TitleLabel"), "Mail 1");
    EXPECT_TRUE(mailbox.GetNewMails().empty()) << "what can't be read any more is no news";
}

TEST_F(MailBox, TellsTheTimeThatIsLeft) {
    // 90061 is 86400 + 3600 + 60 + 1. This text leaves out the seconds, so 59 gives nothing at
    // all, while the Korean one tells them: 3725 is 3600 + 120 + 5.
    EXPECT_EQ(MailSlot::LeftTimeText(90'061), "1d 1h 1m");
    EXPECT_EQ(MailSlot::LeftTimeText(59), "");
    GlobalConfiguration::SetLocalization("Korean");
    EXPECT_EQ(MailSlot::LeftTimeText(3725), "1시간 2분 5초 남음");
}

class NoticeBoard : public Post {
protected:
    static std::string At(const std::string& path) { return "NoticePopup(Clone)/Background/" + path; }
    void Open() {
        NoticePopup::Open();
        Settle();
    }
    // A negative way leads to the next page and a positive one back.
    void Swipe(float way) { Drag("NoticePopup(Clone)/Background", {way, 0}); }
};

TEST_F(NoticeBoard, RemembersThePagesThatWereSeen) {
    // A stored value that isn't JSON has to count as nothing seen and must not keep the popup from
    // opening.
    engine::Preferences::Current().SetString(player.OwnKey("ShownNotices"), "damaged");
    Open();
    // There is no page before the first, so the board stays where it is and the second page is
    // still news.
    Swipe(200);
    EXPECT_EQ(TextOf(At("TitleLabel")), "Advice for lamplighters");
    EXPECT_TRUE(mailbox.CheckNewNotices());
    Swipe(-200);
    Swipe(-200);
    Look("notice");
    Swipe(200);
    // Each id is kept once, although the last swipe shows the first page a second time.
    EXPECT_EQ(engine::Preferences::Current().GetString(player.OwnKey("ShownNotices")), R"({"ids":[2,1]})");
    Tap(At("ConfirmButton"));
    EXPECT_EQ(manager->PopupCount(), 0);
    EXPECT_FALSE(runtime.Quitting());
}

TEST_F(NoticeBoard, AnImageIsFetchedOnceAndStaysOnItsPage) {
    std::atomic<int> asked = 0;
    const Server images([&](Server::Peer peer) {
        const bool wide = peer.ReadUntil("\r\n\r\n").starts_with("GET /wide");
        const std::string image = std::string("<svg xmlns='http://www.w3.org/2000/svg' height='8' width='") +
                                  (wide ? "32" : "16") + "'><rect width='32' height='8' fill='teal'/></svg>";
        // Waits until the other handler has raised asked, which works only because the server
        // answers several peers at the same time. The first page's picture thus arrives while the
        // second page is shown, and must not appear there.
        if (wide)
            while (asked == 0) std::this_thread::yield();  // it is overtaken by that of the next page
        peer.Write("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(image.size()) + "\r\n\r\n" + image);
        ++asked;
    });
    const auto notice = [&](int id, const char* image) {
        return Json{{"id", id},
                    {"end_time", never},
                    {"content_type", 2},
                    {"title", "NOTICE_GATE"},
                    {"message", "NOTICE_GATE_DESC"},
                    {"image_url", "http://127.0.0.1:" + std::to_string(images.port) + image}};
    };
    mailbox.SetupNoticeboard({{"notices", {notice(2, "/wide"), notice(1, "/narrow")}}});
    const auto width = [&] { return manager->UIRoot()->Part<ui::Picture>(At("DescBanner")).GetTexture()->Width(); };
    Open();
    Look("notice-banner");
    Swipe(-200);
    EXPECT_TRUE(Until([&] { return asked == 2 && width() == 16; }));
    Swipe(200);
    EXPECT_TRUE(Until([&] { return width() == 32; }));
    Swipe(-200);
    EXPECT_EQ(width(), 16);
    // The last two swipes return to pages whose picture has already come, so no third request is
    // made.
    EXPECT_EQ(asked, 2);
}

TEST_F(NoticeBoard, OneThatForbidsPlayingEndsTheGame) {
    // Json::array keeps this a list with one notice; bare braces around a single element could be
    // read differently.
    mailbox.SetupNoticeboard({{"notices", Json::array({{{"id", 9}, {"kill", true}, {"content_type", 1}}})}});
    Open();
    // Escape must not get the player past this notice. The popup stays, and its confirm button
    // ends the game.
    engine::Input::Current().Press(engine::Key::Escape, true);
    Pass(0.1f);
    EXPECT_EQ(manager->PopupCount(), 1);
    Tap(At("ConfirmButton"));
    EXPECT_TRUE(runtime.Quitting());
}

}  // namespace mail_and_notice_test
