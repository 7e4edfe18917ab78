#pragma once

#include <memory>
#include <vector>

#include "account/MessageAgentBase.h"

class MailDescriptor;
class NoticeDescriptor;

// Mail and notices, as the server last told them.
class Mailbox final : public MessageAgentBase {
public:
    using Callback = engine::Handler<void()>;
    using MailList = std::vector<std::shared_ptr<MailDescriptor>>;
    using NoticeList = std::vector<std::shared_ptr<NoticeDescriptor>>;

    static Mailbox& Instance();

    const MailList& Mails() const { return _mails; }
    const NoticeList& Notices() const { return _notices; }
    void SendToCheckNewMails(Callback callback);  // which comes after any reply
    void SetupNoticeboard(const Json& noticeboardObject);
    void SetupMailbox(const Json& mailboxObject);
    MailList GetNewMails() const;
    bool CheckNewNotices() const;
    bool CheckPopupNotices();  // whether the notice board must open by itself
    void SendToReceiveMails(const MailList& recvMailDescs, Callback callback);

private:
    MailList _mails;
    NoticeList _notices;
};
