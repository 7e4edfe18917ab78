#pragma once

#include <map>
#include <memory>
#include <vector>

#include "screens/Pages.h"
#include "shell/PopupBase.h"

class NoticeDescriptor;
namespace engine {
class Texture;
}

// The server's notices, a page for each; a swipe turns it. The device remembers which were seen. A notice that forbids
// playing leaves no way out but to end the game.
class NoticePopup final : public PopupBase {
public:
    using NoticeList = std::vector<std::shared_ptr<NoticeDescriptor>>;
    static constexpr const char* CLOSED = "NOTICE_POPUP_CLOSED";  // on the bus

    static void Describe(engine::ClassInfo& as);
    static void Open();  // with all that the player has; without any, only a word tells so

    void Setup(NoticeList notices);
    void Sync() override;
    void Close() override;
    bool CanUseBackButton() const override { return !EndsTheGame(); }
    void OnSwipeDetected(SwipeDirection direction) override;

private:
    bool EndsTheGame() const;
    void ShowPage(const NoticeDescriptor& notice);
    std::shared_ptr<engine::Texture> LoadImage(const NoticeDescriptor& notice);  // a stand-in until it has arrived
    void OnClickForward();
    void OnClickBackward();
    void OnClickConfirmButton();

    NoticeList _notices;
    Pages _pages{1};
    std::map<int, std::shared_ptr<engine::Texture>> _imageCache;  // by notice; none while it is on its way
};
