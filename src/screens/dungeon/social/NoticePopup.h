#pragma once

#include "shell/PopupBase.h"

// The server's notices, a page for each.
class NoticePopup final : public PopupBase {
public:
    static constexpr const char* CLOSED = "NOTICE_POPUP_CLOSED";  // on the bus

    static void Open();  // with all that the player has; without any, only a word tells so
};
