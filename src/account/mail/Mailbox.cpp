/*
 * Keeps the letters and notices from the server, sorts out which of them apply now, and claims the
 * rewards of letters. SendToCheckNewMails asks for both and hands them to SetupNoticeboard and
 * SetupMailbox, which replace the former lists. What counts as new is judged by preferences that
 * are only read here, except for the opening times of important notices, which CheckPopupNotices
 * also writes. SendToReceiveMails hands out rewards and removes the letters only when the request
 * has succeeded.
 */
#include "account/mail/Mailbox.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>
#include <tuple>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/NoticeDescriptor.h"
#include "core/JsonHelper.h"
#include "core/TimeHelper.h"
#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/files/Preferences.h"

using engine::Preferences;

namespace {

constexpr std::int64_t MS_PER_DAY = 86'400'000;
constexpr std::int64_t TICKS_PER_MINUTE = 60 * engine::Clock::TicksPerSecond;

// What a screen has stored of what the player has seen; none when it is missing or unreadable.
Json Stored(const char* key) {
    // The last argument keeps the parser from throwing: unreadable text gives a discarded value,
    // which isn't an object. Callers therefore get either an object or null.
    const Json stored =
        Json::parse(Preferences::Current().GetString(EgoPlayer::Instance().OwnKey(key)), nullptr, false);
    return stored.is_object() ? stored : Json();
}

std::set<int> ShownNotices() {
    std::vector<int> ids;
    JsonHelper::GetIntArrayField(Stored(NoticeDescriptor::ShownNoticesKey), "ids", ids);
    return {ids.begin(), ids.end()};
}

// Both ends belong to the time. Letters and notices share no base class, only the names of these
// two fields.
template <class Letter>
bool AppliesAt(std::int64_t now, const Letter& letter) {
    return letter._startTime <= now && now <= letter._endTime;
}

// A daily mail counts for the day that it is now in, and is another one tomorrow.
void MoveToToday(MailDescriptor& mail, std::int64_t now) {
    // For a mail that started at S, with now at S plus 2.5 days, the day is 2, the start moves to
    // S plus 2 days, and the end to S plus 3 days, or stays if it is earlier. The caller has
    // checked that the mail has started, so the day is never negative.
    mail._dayId = static_cast<int>((now - mail._startTime) / MS_PER_DAY);
    mail._startTime += mail._dayId * MS_PER_DAY;
    mail._endTime = std::min(mail._endTime, mail._startTime + MS_PER_DAY);
}

// Whether an important notice is due once more; then its time counts from now.
bool OpensAgain(const NoticeDescriptor& notice) {
    // Without an interval the notice opens at each check, and no time is stored for it.
    if (notice._interval <= 0) return true;
    Preferences& stored = Preferences::Current();
    const std::string key = NoticeDescriptor::ImportantNoticePrefix + std::to_string(notice._id);
    const std::int64_t now = engine::Clock::Current().LocalTicks();
    const std::int64_t last = stored.GetLong(key);  // yet to come: a clock was ahead
    // Whole minutes are compared. With an interval of 30, a notice that opened 29 minutes and 59
    // seconds ago gives 29 and stays closed; a second later it opens.
    if (stored.Has(key) && last <= now && (now - last) / TICKS_PER_MINUTE < notice._interval) return false;
    stored.SetLong(key, now);
    return true;
}

bool BringsAnItem(const MailDescriptor& mail) { return mail._rewardType == MailDescriptor::ERewardType::Item; }

// What the server shall put into the bags. Null when the tables lack it.
Json MakeRewardItem(const MailDescriptor& mail) {
    const auto item = InventoryManager::MakeNewItem(mail._itemType, mail._itemId);
    if (!item) return {};
    Json reward = {{"ud", 0}, {"si", 0}};
    reward.update(InventoryManager::MakeRewardJson(*item, mail._itemCount));
    return reward;
}

}  // namespace

Mailbox& Mailbox::Instance() { return engine::Runtime::Current().Single<Mailbox>(); }

void Mailbox::SendToCheckNewMails(Callback callback) {
    SendRequest("new_mails_check", Json::object(), [this, callback](bool succeeded, const Json& reply) {
        // This points into the reply, so it is used only while the reply is being handled. Each
        // part is taken by itself: if one is missing, its list stays as it was.
        const Json* part;
        if (succeeded && JsonHelper::GetObjectField(reply, "noticeboard", part)) SetupNoticeboard(*part);
        if (succeeded && JsonHelper::GetObjectField(reply, "mailbox", part)) SetupMailbox(*part);
        std::int64_t chatbanEndTime;
        if (succeeded && JsonHelper::GetLongField(reply, "chatban_end_time", chatbanEndTime))
            EgoPlayer::Instance().SetChatbanEndTime(chatbanEndTime);
        // Comes last, so that whoever waits finds the new lists already in place.
        callback();
    });
}

// Notices

void Mailbox::SetupNoticeboard(const Json& noticeboardObject) {
    const Json* notices;
    if (!JsonHelper::GetArrayField(noticeboardObject, "notices", notices)) return;
    const std::int64_t now = TimeHelper::CalcMsFromEpochToNow();
    _notices.clear();
    for (const Json& record : *notices) {
        const auto notice = std::make_shared<NoticeDescriptor>(record);
        // Checked before the time, so such a notice counts whatever its start and end are. It
        // stays alone in the list.
        if (notice->_kill) {  // nothing else matters then
            _notices = {notice};
            return;
        }
        if (AppliesAt(now, *notice)) _notices.push_back(notice);
    }
    // Important notices come first, then those not seen yet, then the higher ids. Take 12 (seen),
    // 9 (not seen) and 7 (important, seen): the order becomes 7, 9, 12. The seen ids are read once
    // here and not at each comparison.
    const auto rank = [shown = ShownNotices()](const auto& notice) {
        return std::tuple(!notice->_important, shown.contains(notice->_id), -std::int64_t{notice->_id});
    };
    std::stable_sort(_notices.begin(), _notices.end(), [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
}

bool Mailbox::CheckNewNotices() const {
    const auto shown = ShownNotices();
    return std::any_of(_notices.begin(), _notices.end(),
                       [&](const auto& notice) { return !shown.contains(notice->_id); });
}

bool Mailbox::CheckPopupNotices() {
    const auto shown = ShownNotices();
    bool any = false;
    for (const auto& notice : _notices) {
        if (notice->_kill) return true;
        // No early return on the first hit: OpensAgain also restarts the time of an important
        // notice, and each one that is due needs that, since they all hang on the same board.
        any |= notice->_important ? OpensAgain(*notice) : !shown.contains(notice->_id);
    }
    return any;
}

// Mail

void Mailbox::SetupMailbox(const Json& mailboxObject) {
    using enum MailDescriptor::EMailType;
    const Json* mails;
    if (!JsonHelper::GetArrayField(mailboxObject, "mails", mails)) return;
    const std::int64_t now = TimeHelper::CalcMsFromEpochToNow();
    _mails.clear();
    for (const Json& record : *mails) {
        const auto mail = std::make_shared<MailDescriptor>(record);
        // Only event mail is bound to its time; mail of type User stays whatever its times say.
        // Other types are dropped. The time is checked before MoveToToday, which counts on a mail
        // that has begun.
        if (mail->_mailType == Event && AppliesAt(now, *mail)) {
            if (mail->_daily) MoveToToday(*mail, now);
            _mails.push_back(mail);
        } else if (mail->_mailType == User) {
            _mails.push_back(mail);
        }
    }
}

Mailbox::MailList Mailbox::GetNewMails() const {
    MailList mails = _mails;
    // The time was checked when the mailbox was set up, but an event mail may have run out since
    // then.
    std::erase_if(mails, [](const auto& mail) { return mail->HasExpired(); });
    const Json stored = Stored(MailDescriptor::LocalKey);
    // Nothing stored means that no letter has been shown yet, so all of them are new.
    if (stored.is_null()) return mails;
    const Json* shownMails;
    if (!JsonHelper::GetArrayField(stored, "mails", shownMails)) return {};

    // The order is id, type, day, unlike in MailDescriptor::Key; the lookup below has to keep to
    // it. The day makes a daily mail new again: if mail 7 was shown on day 2, it is still new on
    // day 3.
    std::set<std::tuple<int, int, int>> shown;
    for (const Json& mail : *shownMails) {
        int id, type, day;
        JsonHelper::GetIntField(mail, "id", id);
        JsonHelper::GetIntField(mail, "mail_type", type);
        JsonHelper::GetIntField(mail, "day_id", day);
        shown.emplace(id, type, day);
    }
    std::erase_if(mails, [&](const auto& mail) {
        return shown.contains({mail->_id, static_cast<int>(mail->_mailType), mail->_dayId});
    });
    return mails;
}

// Claims several letters with one request. If none is left to claim, nothing is sent and the
// callback isn't called; nor is it when the request fails.
void Mailbox::SendToReceiveMails(const MailList& recvMailDescs, Callback callback) {
    MailList received;
    Json records = Json::array();
    for (const auto& mail : recvMailDescs) {
        Json record = mail->MakeJson();
        record["type"] = static_cast<int>(mail->_mailType);
        if (BringsAnItem(*mail)) {
            record["reward_item"] = MakeRewardItem(*mail);
            if (record["reward_item"].is_null()) continue;  // it stays in the mailbox
        }
        records.push_back(std::move(record));
        received.push_back(mail);
    }
    if (received.empty()) return;

    // The handler holds its own list of the letters that were really sent. The caller may have
    // passed Mails() itself, from which letters are erased below.
    const auto answered = [this, received, callback](bool succeeded, const Json& reply) {
        if (!succeeded) return;
        EgoPlayer& player = EgoPlayer::Instance();
        for (const auto& mail : received) {
            using enum MailDescriptor::ERewardType;
            if (mail->_rewardType == Gold) player.Receive({.gold = mail->_gold});
            if (mail->_rewardType == Crystal) player.Receive({.crystal = mail->_crystal});
            // Compared by key and not by pointer: if the mailbox was read again in the meantime,
            // the same letter is now another object.
            std::erase_if(_mails, [&](const auto& other) { return other->Key() == mail->Key(); });
        }
        player.Inven().OnHandleResultItems(reply);
        callback();
    };
    SendRequest("mails_receive", {{"mails", std::move(records)}}, answered);
}
