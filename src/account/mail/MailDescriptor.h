#pragma once

#include <cstdint>
#include <string>
#include <tuple>

#include "data/economy/ItemDescriptor.h"
#include "engine/base/Json.h"

// A letter in the player's mailbox, with a reward. Times are in milliseconds since 1970.
class MailDescriptor {
public:
    MEMBER_ENUM(EMailType, int, Unknown = 0, Event, User)
    MEMBER_ENUM(ERewardType, int, Unknown = 0, Gold, Crystal, Item)

    // The preference with the letters that the mail screen has shown: {"mails": [{"id", "mail_type", "day_id"}, …]}
    static constexpr const char* LocalKey = "ShownMails";

    explicit MailDescriptor(const Json& jsonObj);
    Json MakeJson() const;
    auto Key() const { return std::tuple(_mailType, _id, _dayId); }  // the same in each reading of the mailbox

    bool Expires() const { return _mailType == EMailType::Event; }
    std::int64_t MillisecondsLeft() const;
    bool HasExpired() const { return Expires() && MillisecondsLeft() <= 0; }

    int _id = 0;
    EMailType _mailType = EMailType::Unknown;
    bool _limited = false;
    bool _daily = false;  // comes again every day, from its start to its end
    int _dayId = 0;       // which of these days it is
    std::int64_t _startTime = 0, _endTime = 0;
    std::string _title, _message;
    ERewardType _rewardType = ERewardType::Unknown;
    int _gold = 0, _crystal = 0;
    ItemDescriptor::ItemType _itemType = ItemDescriptor::ItemType::UNKNOWN;
    int _itemId = 0, _itemCount = 0;
};
