#pragma once

#include <memory>
#include <vector>

#include "screens/Pages.h"
#include "shell/SpinePopupBase.h"

class MailDescriptor;

// The player's mails, to be received one by one or all at once. The device remembers which were in sight when it
// opened: all others count as new.
class MailPopup final : public SpinePopupBase {
public:
    static constexpr const char* CLOSED = "MAIL_POPUP_CLOSED";  // on the bus

    static void Describe(engine::ClassInfo& as);
    static void Open();

    void Setup();
    void Sync() override;
    void Close() override;

    void OnFrame() override;

private:
    using MailList = std::vector<std::shared_ptr<MailDescriptor>>;
    static constexpr int MAIL_SIZE_PER_PAGE = 6;

    void RememberShownMails() const;
    void ReceiveMails(const MailList& mails);
    void OnClickReceiveButton(engine::Object& button);
    void OnClickReceiveAllButton() { ReceiveMails(_mails); }
    void OnClickForward();
    void OnClickBackward();

    MailList _mails;  // without those that have expired
    MailList _newMails;
    Pages _pages{MAIL_SIZE_PER_PAGE};
};
