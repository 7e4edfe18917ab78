#pragma once

#include "shell/PopupBase.h"

// The player's mails, and what they bring.
class MailPopup final : public PopupBase {
public:
    static constexpr const char* CLOSED = "MAIL_POPUP_CLOSED";  // on the bus

    static void Open();
};
