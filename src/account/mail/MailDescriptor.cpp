/*
 * Turns a letter from the server's JSON into fields, and back into JSON under the same names, so
 * that Mailbox can send a letter along when its reward is claimed.
 */
#include "account/mail/MailDescriptor.h"

#include <nlohmann/json.hpp>

#include "core/JsonHelper.h"
#include "core/TimeHelper.h"

namespace {

// The number passes through an int because GetIntField fills one. The cast checks nothing, so a
// number without a name in the enum is kept as it is.
template <class Enum>
void ReadEnum(const Json& object, std::string_view name, Enum& out) {
    int number;
    JsonHelper::GetIntField(object, name, number);
    out = static_cast<Enum>(number);
}

}  // namespace

MailDescriptor::MailDescriptor(const Json& jsonObj) {
    JsonHelper::GetIntField(jsonObj, "id", _id);
    ReadEnum(jsonObj, "mail_type", _mailType);
    JsonHelper::GetBoolField(jsonObj, "limited", _limited);
    JsonHelper::GetBoolField(jsonObj, "daily", _daily);
    JsonHelper::GetLongField(jsonObj, "start_time", _startTime);
    JsonHelper::GetLongField(jsonObj, "end_time", _endTime);
    JsonHelper::GetStringField(jsonObj, "title", _title);
    JsonHelper::GetStringField(jsonObj, "message", _message);
    ReadEnum(jsonObj, "reward_type", _rewardType);
    JsonHelper::GetIntField(jsonObj, "gold", _gold);
    JsonHelper::GetIntField(jsonObj, "crystal", _crystal);
    ReadEnum(jsonObj, "item_type", _itemType);
    JsonHelper::GetIntField(jsonObj, "item_id", _itemId);
    JsonHelper::GetIntField(jsonObj, "item_count", _itemCount);
}

// Negative once the end has passed. HasExpired also counts exactly 0 as expired, but looks at this
// for event mail only.
std::int64_t MailDescriptor::MillisecondsLeft() const { return _endTime - TimeHelper::CalcMsFromEpochToNow(); }

// The constructor doesn't read "day_id": it is 0 until Mailbox::SetupMailbox has moved a daily
// mail to its day. The start and end written for such a mail are then those of that day too.
Json MailDescriptor::MakeJson() const {
    return {{"id", _id},
            {"mail_type", static_cast<int>(_mailType)},
            {"limited", _limited},
            {"daily", _daily},
            {"day_id", _dayId},
            {"start_time", _startTime},
            {"end_time", _endTime},
            {"title", _title},
            {"message", _message},
            {"reward_type", static_cast<int>(_rewardType)},
            {"gold", _gold},
            {"crystal", _crystal},
            {"item_type", static_cast<int>(_itemType)},
            {"item_id", _itemId},
            {"item_count", _itemCount}};
}
