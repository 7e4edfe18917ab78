#pragma once

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class TutorialDescriptor;
struct EventSceneSpineDescriptor;

// One page of help: a title, a picture, a text and perhaps a figure. It stays for a moment before a tap closes it.
class TutorialPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    // False when the tables have no such page; then there is no callback either.
    static bool Open(int tutorialId, float waitTime, engine::Handler<void()> callback = {});
    // A figure as a page or a scene describes it. None without its template.
    static engine::Object* CreateFigure(const EventSceneSpineDescriptor& spine, engine::Object& parent);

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
