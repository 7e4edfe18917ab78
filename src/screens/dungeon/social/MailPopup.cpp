/*
 * Lists the player's mails page by page and has them received singly or all together. Setup asks
 * the Mailbox which mails are new, lets Sync draw the page, then records on the device which mails
 * are in sight. Sync copies the Mailbox's list afresh, so it also serves when mails have been
 * received, when one expires and when a page is turned. The mails, the pages counted over them and
 * the slots that show them must agree, so Sync renews them together.
 */
#include "screens/dungeon/social/MailPopup.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/mail/MailDescriptor.h"
#include "account/mail/Mailbox.h"
#include "core/EventManager.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "screens/dungeon/social/MailSlot.h"
#include "shell/OpenPopup.h"

namespace {

REGISTER_COMPONENT(MailPopup);

bool HasExpired(const std::shared_ptr<MailDescriptor>& mail) { return mail->HasExpired(); }

// Each item needs a slot of its own, however many there are of it.
bool HasRoomFor(const Mailbox::MailList& mails) {
    std::map<const ItemBag*, int> coming;
    for (const auto& mail : mails) {
        if (mail->_rewardType != MailDescriptor::ERewardType::Item) continue;
        const ItemBag& bag = EgoPlayer::Instance().GetItemBag(mail->_itemType);
        // The count goes up before it is compared, so a mail reckons with those before it that
        // fill the same bag. With 28 of 30 slots used, two items make 29 and 30 and pass; a third
        // makes 31, and the whole list is refused.
        if (bag.GetUsedSlotCount() + ++coming[&bag] > bag.MaxSlotNumber()) return false;
    }
    return true;
}

}  // namespace

void MailPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickReceiveButton", &MailPopup::OnClickReceiveButton)
        .Method("OnClickReceiveAllButton", &MailPopup::OnClickReceiveAllButton)
        .Method("OnClickForward", &MailPopup::OnClickForward)
        .Method("OnClickBackward", &MailPopup::OnClickBackward);
}

void MailPopup::Open() { OpenPopup<MailPopup>("MailPopup"); }

void MailPopup::Setup() {
    // Taken once and before the record is overwritten; later calls of Sync go on marking the same
    // mails as new.
    _newMails = Mailbox::Instance().GetNewMails();
    Sync();
    RememberShownMails();
}

void MailPopup::Sync() {
    _mails = Mailbox::Instance().Mails();
    std::erase_if(_mails, HasExpired);
    _pages.SetEntries(_mails.size());
    for (int cell = 0; cell < MAIL_SIZE_PER_PAGE; ++cell) {
        engine::Object& line = *Part("Background/Slots").Child(cell);
        const auto entry = _pages.Entry(cell);
        line.SetActive(entry.has_value());
        if (entry) line.Get<MailSlot>()->Setup(_mails[*entry], std::ranges::count(_newMails, _mails[*entry]) > 0);
    }
    Text("Background/Pager/PageLabel", _pages.Label());
    Part("Background/Pager").SetActive(_pages.Count() > 1);
    Part("Background/Empty").SetActive(_mails.empty());
    Part("Background/ReceiveAllButton").SetActive(!_mails.empty());
}

void MailPopup::RememberShownMails() const {
    Json shown = Json::array();
    // A cell past the last mail has no entry, so a page that is not full ends the loop early.
    for (int cell = 0; cell < MAIL_SIZE_PER_PAGE && _pages.Entry(cell); ++cell) {
        const MailDescriptor& mail = *_mails[*_pages.Entry(cell)];
        shown.push_back({{"id", mail._id}, {"mail_type", static_cast<int>(mail._mailType)}, {"day_id", mail._dayId}});
    }
    engine::Preferences::Current().SetString(EgoPlayer::Instance().OwnKey(MailDescriptor::LocalKey),
                                             Json{{"mails", std::move(shown)}}.dump());
}

void MailPopup::OnFrame() {
    // Sync drops what has expired from _mails, so the next redraw from here waits until another
    // mail runs out.
    if (std::ranges::any_of(_mails, HasExpired)) Sync();
}

void MailPopup::Close() {
    PopupBase::Close();
    EventManager::Instance().DispatchEvent({CLOSED});
}

void MailPopup::OnClickReceiveButton(engine::Object& button) {
    ReceiveMails({button.GetInParents<MailSlot>()->Desc()});
}

void MailPopup::ReceiveMails(const MailList& mails) {
    // All or nothing: if one item finds no slot, no mail of the list is sent for, not even one
    // that brings gold.
    if (!HasRoomFor(mails)) return Manager()->ShowMessage(engine::Localized("INVENTORY_IS_FULL"));
    Mailbox::Instance().SendToReceiveMails(mails, engine::Bind(this, &MailPopup::Sync));
}

void MailPopup::OnClickForward() {
    if (_pages.Forward()) Sync();
}

void MailPopup::OnClickBackward() {
    if (_pages.Backward()) Sync();
}
