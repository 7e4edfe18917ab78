/*
 * Shows notices one to a page, with a row of dots for the pages and pictures fetched over HTTP.
 * Setup takes the list and makes the dots; Sync then draws the open page, records it as seen and
 * sets dots and arrows. A picture that is not there yet is replaced by a loading banner, and its
 * arrival calls Sync again if its page is still open. The image cache ties these together: it
 * holds finished pictures and also marks those being fetched.
 */
#include "screens/dungeon/social/NoticePopup.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/mail/Mailbox.h"
#include "account/mail/NoticeDescriptor.h"
#include "core/EventManager.h"
#include "core/JsonHelper.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/net/Http.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(NoticePopup);

constexpr float LIGHT = 208 / 255.f, DARK = 88 / 255.f;  // the dots
// 8 << 20 is 8,388,608 bytes; it is passed along with the request as the limit for the reply.
constexpr std::size_t LARGEST_IMAGE = 8 << 20;

// A damaged record begins anew.
void ShowedNotice(int id) {
    engine::Preferences& stored = engine::Preferences::Current();
    std::vector<int> ids;
    const std::string key = EgoPlayer::Instance().OwnKey(NoticeDescriptor::ShownNoticesKey);
    // With these arguments parse does not throw on broken text but returns a discarded value.
    JsonHelper::GetIntArrayField(Json::parse(stored.GetString(key), nullptr, false), "ids", ids);
    // Sync runs more than once for the same page, so an id that is already there must not be added
    // again.
    if (std::ranges::count(ids, id) == 0) ids.push_back(id);
    stored.SetString(key, Json{{"ids", ids}}.dump());
}

}  // namespace

void NoticePopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickForward", &NoticePopup::OnClickForward)
        .Method("OnClickBackward", &NoticePopup::OnClickBackward)
        .Method("OnClickConfirmButton", &NoticePopup::OnClickConfirmButton);
}

void NoticePopup::Open() {
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    const NoticeList& notices = Mailbox::Instance().Notices();
    // A popup opened from here therefore has at least one page.
    if (notices.empty()) return manager.ShowMessage(engine::Localized("NO_NOTICES"));
    OpenPopupWith<NoticePopup>({.smartClose = false}, "NoticePopup", notices);
}

void NoticePopup::Setup(NoticeList notices) {
    _notices = std::move(notices);
    _pages.SetEntries(_notices.size());
    auto& dots = Part<ui::Grid>("Background/Slots");
    // The dots must exist before Sync, which finds them by their place among the children. With
    // one notice to a page there are as many dots as notices.
    for (int page = 0; page < _pages.Count(); ++page) ResourceManager::Create("Prefab/UI/WhiteDot", &dots.Host());
    dots.Reposition();
    Sync();
}

void NoticePopup::Sync() {
    if (_notices.empty()) return;
    // One entry per page makes the page's index the notice's index as well.
    const int open = _pages.Index();
    ShowPage(*_notices[open]);
    ShowedNotice(_notices[open]->_id);
    for (int page = 0; page < _pages.Count(); ++page) {
        const float grey = page == open ? LIGHT : DARK;
        Part("Background/Slots").Child(page)->Get<ui::Sprite>()->SetColor({grey, grey, grey, 1});
    }
    Part("Background/BackwardButton").SetActive(open > 0);
    Part("Background/ForwardButton").SetActive(open + 1 < _pages.Count());
}

void NoticePopup::ShowPage(const NoticeDescriptor& notice) {
    using enum NoticeDescriptor::EContentType;
    const auto picture = [&](const char* path, bool shown) {
        Part(path).SetActive(shown);
        // Only a picture that is shown is loaded, so a page of mere text causes no download.
        if (shown) Part<ui::Picture>(path).SetTexture(LoadImage(notice));
    };
    const auto words = [&](const char* path, bool shown) {
        Part(path).SetActive(shown);
        Text(path, StringHelper::SmartLocalization(notice._message));
    };
    Text("Background/TitleLabel", StringHelper::SmartLocalization(notice._title));
    const auto layout = notice._contentType;
    picture("Background/DescBigImage", layout == BigImageOnly);
    picture("Background/DescBanner", layout == TextAndBanner);
    words("Background/BannerLabel", layout == TextAndBanner);
    // Any content type other than the two with pictures falls back to plain text.
    words("Background/DescLabel", layout != BigImageOnly && layout != TextAndBanner);
}

std::shared_ptr<engine::Texture> NoticePopup::LoadImage(const NoticeDescriptor& notice) {
    // The cache knows three states: no entry, an empty entry while the request is under way, and a
    // finished picture. Only the call that makes the entry sends a request, so leafing away and
    // back during the download does not start a second.
    const auto [cached, isNew] = _imageCache.try_emplace(notice._id);
    if (cached->second) return cached->second;
    // By then another page may be open: each page fetches its own from the cache.
    const auto arrived = [this, id = notice._id](engine::HttpReply& reply) {
        const auto image = std::make_shared<engine::Texture>();
        // The body is decoded only after a finished reply with status 200; one that is no readable
        // image counts as a failure too.
        if (reply.outcome != engine::HttpOutcome::Finished || reply.status != 200 || !image->LoadImage(reply.body)) {
            _imageCache.erase(id);  // the next look tries again
            return engine::log::Error("no image for notice " + std::to_string(id) + ": " + reply.error);
        }
        // Stored before Sync, which comes back to LoadImage and would otherwise find the empty
        // entry and show the loading banner again.
        _imageCache[id] = image;
        if (_notices[_pages.Index()]->_id == id) Sync();
    };
    if (isNew)
        engine::Http::Current().Send({.url = notice._imageUrl, .mostBytes = LARGEST_IMAGE},
                                     engine::Bind(this, arrived));
    return ResourceManager::Load<engine::Texture>("UI/banner_loading");
}

void NoticePopup::OnSwipeDetected(SwipeDirection direction) {
    if (direction == SwipeDirection::LEFT) OnClickForward();
    if (direction == SwipeDirection::RIGHT) OnClickBackward();
}

void NoticePopup::OnClickForward() {
    if (_pages.Forward()) Sync();
}

void NoticePopup::OnClickBackward() {
    if (_pages.Backward()) Sync();
}

bool NoticePopup::EndsTheGame() const {
    // One such notice anywhere in the list is enough, even if its page is not open. The back
    // button is barred by the same test.
    return std::ranges::any_of(_notices, [](const auto& notice) { return notice->_kill; });
}

void NoticePopup::OnClickConfirmButton() {
    if (EndsTheGame()) Manager()->ExitGame();
    Close();
}

void NoticePopup::Close() {
    PopupBase::Close();
    EventManager::Instance().DispatchEvent({CLOSED});
}
