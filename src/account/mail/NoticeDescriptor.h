#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Json.h"

// A note on the server's board. Times are in milliseconds since 1970.
class NoticeDescriptor {
public:
    MEMBER_ENUM(EContentType, int, Unknown = 0, TextOnly, TextAndBanner, BigImageOnly)

    // The preference with the notices that the player has seen: {"ids": [5, 9, …]}
    static constexpr const char* ShownNoticesKey = "ShownNotices";
    // With the id behind it: when an important notice last opened by itself, in ticks of the device's clock.
    static constexpr const char* ImportantNoticePrefix = "ImportantNotice";

    explicit NoticeDescriptor(const Json& jsonObj);

    int _id = 0;
    bool _kill = false;  // nobody plays while it hangs there
    bool _important = false;
    int _interval = 0;  // minutes until an important one opens again
    std::int64_t _startTime = 0, _endTime = 0;
    EContentType _contentType = EContentType::Unknown;
    std::string _title, _message, _imageUrl;
};
