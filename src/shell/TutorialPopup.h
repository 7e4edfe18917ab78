#pragma once

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class TutorialDescriptor;

// One page of help: a title, a picture, a text and perhaps a figure. It stays for a moment before a tap closes it.
class TutorialPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    struct Page {
        const TutorialDescriptor* desc;
        engine::Handler<void()> callback;  // once, when it has closed
        float waitTime = 2;
    };
    void Setup(Page page) { _page = std::move(page); }
    void Close() override;

    void OnFrame() override;

private:
    void Show();
    void ShowPicture();
    void ShowFigures();

    engine::Deferred<Page> _page{this, &TutorialPopup::Show};
    float _updateTime = 0;
};
