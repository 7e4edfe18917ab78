/*
 * Sets the wall clock to a fixed noon and checks which notices and mails apply at that time, in
 * what order, and which of them count as new. The mailbox takes its lists from JSON, filters them
 * by time and type, and compares them with what the preferences say was already shown. Receiving
 * mails first brings the server up to date with the log, then claims the rewards, and changes the
 * account only when the reply agrees. Mailbox is a singleton, so each test loads the lists it
 * needs.
 */
#include "account/AccountWorld.h"
#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/Mailbox.h"
#include "account/mail/NoticeDescriptor.h"
#include "engine/Clock.h"
#include "engine/files/Preferences.h"

namespace mail_test {

using engine::Clock;
using engine::Preferences;

constexpr std::int64_t DAY = 86'400'000, NOW = 100 * DAY + DAY / 2;  // noon, in milliseconds since 1970

class Letters : public AccountWorld {
protected:
    Letters() { SetTime(0); }
    static void SetTime(std::int64_t minutesLater) {
        // The clock counts in ticks of 100 nanoseconds, so milliseconds are multiplied by 10,000.
        // The offset is in minutes and may be negative.
        Clock::Current().SetWallClock(Clock::UnixEpochTicks + NOW * 10'000 + minutesLater * 60 * Clock::TicksPerSecond,
                                      0);
    }
    // By default a notice is valid from a day ago until a day ahead; the changes overwrite single
    // fields, so each test names only what matters to it.
    static Json Notice(int id, const Json& changes = Json::object()) {
        Json notice = {{"id", id}, {"start_time", NOW - DAY}, {"end_time", NOW + DAY}};
        notice.update(changes);
        return notice;
    }
    static Json Mail(int id, const Json& changes = Json::object()) {
        // An end_time of 0 means that the mail doesn't expire.
        Json mail = {{"id", id}, {"mail_type", 2}, {"start_time", 0}, {"end_time", 0}};
        mail.update(changes);
        return mail;
    }
    std::string Notices(const Json& notices) {
        mailbox.SetupNoticeboard({{"notices", notices}});
        std::string ids;
        for (const auto& notice : mailbox.Notices()) ids += std::to_string(notice->_id) + " ";
        return ids;
    }
    static std::string Ids(const Mailbox::MailList& mails) {
        std::string ids;
        // The day number is part of the result because a daily mail keeps its id and differs from
        // yesterday's only in that number.
        for (const auto& mail : mails) ids += std::to_string(mail->_id) + "/" + std::to_string(mail->_dayId) + " ";
        return ids;
    }
    Mailbox& mailbox = Mailbox::Instance();
};

TEST_F(Letters, TheBoardShowsWhatAppliesNowTheMostImportantFirst) {
    Preferences::Current().SetString("ShownNotices", R"({"ids": [9, 4]})");
    // 5 leads because it is important, then come the unseen ones with the higher id first, 8 and
    // 7, and last 9, which was shown before. 3 starts a millisecond too late and 2 ended a
    // millisecond ago.
    EXPECT_EQ(Notices({Notice(9), Notice(7), Notice(8), Notice(5, {{"important", true}}),
                       Notice(3, {{"start_time", NOW + 1}}), Notice(2, {{"end_time", NOW - 1}})}),
              "5 8 7 9 ");
    // A notice with "kill" pushes all others off the board, and its end_time of 0 doesn't hide it.
    EXPECT_EQ(Notices({Notice(1), Notice(2, {{"kill", true}, {"end_time", 0}}), Notice(3)}), "2 ");
    mailbox.SetupNoticeboard(Json::object());
    EXPECT_EQ(mailbox.Notices().size(), 1) << "nothing new";

    // In the raw string the backslashes are real characters. Both the doubly and the singly
    // escaped form have to become a line break.
    Notices(Json::array({Notice(1, {{"message", R"(a\\nb\nc)"}})}));
    EXPECT_EQ(mailbox.Notices()[0]->_message, "a\nb\nc");
}

TEST_F(Letters, TheBoardOpensForWhatIsNewAndForWhatIsImportantAgainAndAgain) {
    // Unreadable preferences count as "nothing shown yet", so the notice opens the board instead
    // of causing an error.
    Preferences::Current().SetString("ShownNotices", "{damaged");
    Notices(Json::array({Notice(4)}));
    EXPECT_TRUE(mailbox.CheckNewNotices());
    EXPECT_TRUE(mailbox.CheckPopupNotices());
    Preferences::Current().SetString("ShownNotices", R"({"ids": [4, 5, 6]})");
    EXPECT_FALSE(mailbox.CheckNewNotices());
    EXPECT_FALSE(mailbox.CheckPopupNotices());

    Notices({Notice(4), Notice(5, {{"important", true}, {"interval", 60}}),
             Notice(6, {{"important", true}, {"interval", 90}})});
    // The checks build on each other, as each opening is remembered. At 0 both notices are due, at
    // 60 the one with interval 60, at 90 the one with interval 90; 59, 89 and 119 are each a
    // minute early. At -5 the clock has been set back, which must not keep the board closed.
    const std::pair<int, bool> checks[] = {{0, true},  {59, false},  {60, true}, {89, false},
                                           {90, true}, {119, false}, {-5, true}};
    for (const auto& [minutes, opens] : checks) {
        SetTime(minutes);
        EXPECT_EQ(mailbox.CheckPopupNotices(), opens) << minutes;
    }
}

TEST_F(Letters, ADailyMailIsAnotherOneEveryDay) {
    // Two and a half days have passed since the start, so this is day 2. Its mail runs from start
    // + 2 days to start + 3 days, unless the whole series ends sooner, as for mail 5 at NOW + 1.
    // Mail 2 is over and mail 3 has a type that is not accepted.
    const std::int64_t start = NOW - 5 * DAY / 2;
    mailbox.SetupMailbox(
        {{"mails",
          {Mail(1), Mail(2, {{"mail_type", 1}, {"end_time", NOW - 1}}), Mail(3, {{"mail_type", 7}}),
           Mail(4, {{"mail_type", 1}, {"daily", true}, {"start_time", start}, {"end_time", NOW + 9 * DAY}}),
           Mail(5, {{"mail_type", 1}, {"daily", true}, {"start_time", start}, {"end_time", NOW + 1}})}}});
    EXPECT_EQ(Ids(mailbox.Mails()), "1/0 4/2 5/2 ");
    EXPECT_EQ(mailbox.Mails()[1]->_startTime, start + 2 * DAY);
    EXPECT_EQ(mailbox.Mails()[1]->_endTime, start + 3 * DAY);
    EXPECT_EQ(mailbox.Mails()[2]->_endTime, NOW + 1);

    // Damaged text makes every mail new, but a readable object without "mails" makes none new. In
    // the last case mail 4 was seen on day 1 only, so day 2 is new; the entry for mail 1 lacks its
    // type and therefore doesn't count.
    const std::pair<const char*, const char*> shown[] = {
        {"", "1/0 4/2 5/2 "},
        {"{damaged", "1/0 4/2 5/2 "},
        {R"({"old": 1})", ""},
        {R"({"mails": [{"id": 4, "mail_type": 1, "day_id": 1}, {"id": 5, "mail_type": 1, "day_id": 2}, {"id": 1}]})",
         "1/0 4/2 "}};
    for (const auto& [stored, fresh] : shown) {
        Preferences::Current().SetString("ShownMails", stored);
        EXPECT_EQ(Ids(mailbox.GetNewMails()), fresh) << stored;
    }
}

TEST_F(Letters, TheServerIsAskedForBoth) {
    reply.update({{"noticeboard", {{"notices", Json::array({Notice(4)})}}},
                  {"mailbox", {{"mails", Json::array({Mail(1)})}}},
                  {"chatban_end_time", NOW}});
    int heardOf = 0;
    mailbox.SendToCheckNewMails([&] { ++heardOf; });
    Settle();
    EXPECT_EQ(mailbox.Notices().size(), 1);
    EXPECT_EQ(mailbox.Mails().size(), 1);
    EXPECT_EQ(player.ChatbanEndTime(), NOW);

    // The empty list in a refused reply must not clear the mailbox. The callback runs all the
    // same, unlike the one for receiving mails.
    reply = {{"is_success", false}, {"mailbox", {{"mails", Json::array()}}}};
    mailbox.SendToCheckNewMails([&] { ++heardOf; });
    Settle();
    EXPECT_EQ(mailbox.Mails().size(), 1);
    EXPECT_EQ(heardOf, 2);
}

TEST_F(Letters, RewardsAreTakenOnceTheServerAgrees) {
    mailbox.SetupMailbox({{"mails",
                           {Mail(1, {{"reward_type", 1}, {"gold", 50}}), Mail(2, {{"reward_type", 2}, {"crystal", 3}}),
                            Mail(3, {{"reward_type", 3}, {"item_type", 10}, {"item_id", SWORD}, {"item_count", 1}}),
                            Mail(4, {{"reward_type", 3}, {"item_type", 10}, {"item_id", 99}, {"item_count", 1}})}}});
    // A copy is needed because received mails disappear from the mailbox's own list.
    const Mailbox::MailList all = mailbox.Mails();
    int heardOf = 0;
    reply = {{"is_success", false}};
    mailbox.SendToReceiveMails({all[0]}, [&] { ++heardOf; });
    Settle();
    EXPECT_EQ(player.Gold(), 1000);

    reply = {{"is_success", true},
             {"new_items", {{{"ud", 900}, {"t", "EQ"}, {"id", SWORD}, {"c", 1}, {"lo", "EB"}, {"si", 0}}}}};
    // Mail 4 asks for item 99, which the tables don't have. It is left out of the request and
    // stays in the mailbox, while the other three are paid out and removed.
    mailbox.SendToReceiveMails(all, [&] { ++heardOf; });
    const Json sent = Settle();
    ASSERT_EQ(sent["mails"].size(), 3) << "nobody can give what the tables lack: " << sent;
    EXPECT_EQ(sent["mails"][2]["reward_item"]["id"], SWORD);
    EXPECT_TRUE(sent["mails"][2]["reward_item"].contains("at")) << sent;
    EXPECT_EQ(player.Gold(), 1050);
    EXPECT_EQ(player.Crystal(), 103);
    EXPECT_NE(player.FindItem(900), nullptr);
    EXPECT_EQ(Ids(mailbox.Mails()), "4/0 ");
    // Only the accepted request called back; the refused one stayed silent.
    EXPECT_EQ(heardOf, 1);
}

// Else the server would put the item where something lies by now.
TEST_F(Letters, TheServerKnowsTheBagsBeforeItPutsAnItemThere) {
    const auto sword = Item(Type::EQUIPPABLE, SWORD);
    Put(sword);
    // This line has not been sent yet. Without it the queue would be empty and no userlog_sync
    // would have to precede mails_receive.
    UserlogManager::Instance().AddUserlog(Userlog::ItemAdd(*sword, 1), false);
    mailbox.SetupMailbox(
        {{"mails",
          Json::array({Mail(3, {{"reward_type", 3}, {"item_type", 41}, {"item_id", NAILS}, {"item_count", 1}})})}});
    mailbox.SendToReceiveMails(mailbox.Mails(), {});
    ASSERT_EQ(Settle()["name"], "mails_receive");
    EXPECT_EQ(Sent()[0]["name"], "userlog_sync");
}

}  // namespace mail_test
