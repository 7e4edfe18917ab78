/*
 * Fills one line of the mail box and keeps its countdown going. Setup takes a mail, writes its
 * texts and reward and resets the countdown; from then on each frame compares the whole seconds
 * left with those last shown and rewrites the label when they differ.
 */
#include "screens/dungeon/social/MailSlot.h"

#include <utility>

#include "account/mail/MailDescriptor.h"
#include "core/GlobalConfiguration.h"
#include "core/StringHelper.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Sprite.h"
#include "screens/items/cells/ItemLook.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(MailSlot);

}  // namespace

std::string MailSlot::LeftTimeText(std::int64_t seconds) {
    const auto part = [](std::int64_t count, const std::string& unit) {
        return count > 0 ? std::to_string(count) + unit : std::string();
    };
    // Each remainder is taken before the next division. 93,784 seconds give 1 day, 7,384 seconds
    // over: 2 hours, 184 over: 3 minutes, and 4 seconds. English reads "1d 2h 3m"; other languages
    // add the seconds. Parts that are zero are left out, except the seconds.
    const std::int64_t days = seconds / 86'400, hours = seconds % 86'400 / 3600, minutes = seconds % 3600 / 60;
    if (GlobalConfiguration::GetLocalization() == "English")
        return part(days, "d ") + part(hours, "h ") + part(minutes, "m");
    return part(days, Localized("DAY") + " ") + part(hours, Localized("HOUR") + " ") +
           part(minutes, Localized("MINUTE") + " ") + std::to_string(seconds % 60) + Localized("MAIL_LEFT_TIME");
}

void MailSlot::Setup(std::shared_ptr<MailDescriptor> mail, bool isNew) {
    // The line is reused when the list shifts, so a press begun on the old mail must not count for
    // the new one.
    if (std::exchange(_desc, mail) != mail) ui::Pointer::Current().ForgetClick(Host());  // another has moved up
    Part<ui::Label>("TitleLabel").SetText(StringHelper::SmartLocalization(_desc->_title));
    Part<ui::Label>("DescLabel").SetText(StringHelper::SmartLocalization(_desc->_message));
    Part("NewMark").SetActive(isNew);
    ShowReward();
    Part<ui::Label>("TimeLimitLabel").SetText(Localized("INFINITE"));
    // The time left is never shown below 0, so -1 differs from any real value and forces the first
    // write. A mail that does not expire keeps the text set above.
    _lastLeftSeconds = -1;
    UpdateLeftTime();
}

void MailSlot::ShowReward() {
    using enum MailDescriptor::ERewardType;
    const auto show = [this](const std::string& icon, int count) {
        Part<ui::Sprite>("ItemSlot/Icon").SetName(icon);
        ShowStackCount(Find<ui::Label>("ItemSlot/Icon/CountLabel"), count);
    };
    const auto reward = _desc->_rewardType;
    if (reward == Gold) show("icon_money_gold_64", _desc->_gold);
    if (reward == Crystal) show("icon_money_crystal_64", _desc->_crystal);
    if (reward == Item) {
        const ItemDescriptor* item = TableManager::Instance().FindItem(_desc->_itemType, _desc->_itemId);
        // An item that the tables do not know still shows its count, under a question mark.
        show(item ? item->_iconName : "icon_question", _desc->_itemCount);
    }
    const bool bringsSomething = reward == Gold || reward == Crystal || reward == Item;
    Part("ItemSlot").SetActive(bringsSomething);
    Part("SpriteLetter").SetActive(!bringsSomething);
}

void MailSlot::UpdateLeftTime() {
    // Frames may come before Setup has given the line a mail.
    if (!_desc || !_desc->Expires()) return;
    const std::int64_t seconds = std::max<std::int64_t>(_desc->MillisecondsLeft() / 1000, 0);
    if (std::exchange(_lastLeftSeconds, seconds) != seconds)
        Part<ui::Label>("TimeLimitLabel").SetText(LeftTimeText(seconds));
}
