#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"
#include "engine/ui/Pointer.h"

class SceneManagerBase;

// Which way a finger swiped over a popup.
ENUM(SwipeDirection, int, LEFT = 0, RIGHT, TOP, BOTTOM)

// How a popup opens.
struct PopupOptions {
    bool fade = false;          // darkens what lies below
    bool skipTweening = false;  // opens without its animation
    bool noCollider = false;    // what lies below stays usable
    bool smartClose = true;     // a tap beside it closes it
    bool reserved = false;      // waits until no popup is open
    int categoryId = 0;         // at most one popup of a category is open
};

// The base of every modal screen. An opener makes one from its template, calls its Setup and hands it to
// SceneManagerBase::PushModal; it lives until it is closed. Templates are stored inactive: the manager sets a popup up
// before it is first switched on.
class PopupBase : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    // A reusable popup lives for the whole run: closing hides it.
    virtual bool Reusable() const { return false; }
    virtual bool CanUseBackButton() const { return _useBackButton; }
    virtual void Close();
    virtual void Sync() {}  // shows what has changed in the data behind it

    virtual void OnClickFade() {}        // a tap beside the popup, when that doesn't close it
    virtual void OnClickBackground() {}  // a tap on its ground
    virtual void OnSwipeDetected(SwipeDirection direction);

    SceneManagerBase* Manager() const { return _manager; }
    void SetManager(SceneManagerBase* manager);
    int CategoryId() const { return _categoryId; }
    int Depth() const;  // of its panel, and its sorting order
    // A popup that opens as soon as this one has closed.
    void SetReservePopup(engine::Object* popup) { _reservePopup = popup; }

    void OnEnable() override;

protected:
    virtual void OnStartTweenFinished();
    virtual void OnEndTweenFinished();  // takes the popup off the stack
    void Leave();                       // off the stack, and the reserved popup on it

    void Text(std::string_view path, std::string_view text);  // on the label there
    // The buttons of a question. Without words for the second one, the first stands in the middle alone.
    void ShowAnswers(std::string_view confirm, std::string_view cancel);

    bool _useBackButton = true;
    bool _closing = false;  // a closing animation runs
    bool _skipTweening = false;
    std::string _openSound, _closeSound;

private:
    friend class SceneManagerBase;
    engine::Ref<SceneManagerBase> _manager;
    bool _noCollider = false;
    int _categoryId = 0;
    engine::Ref<engine::Object> _reservePopup;
};

// The dim layer below a popup: it catches the taps that miss the popup.
class PopupFade final : public engine::Component, public ui::Touchable {
public:
    void Setup(PopupBase& owner, bool fade, bool noCollider, bool smartClose);
    void OnClick() override;

private:
    static constexpr int BELOW_POPUP = 10;  // in depth and sorting order
    engine::Ref<PopupBase> _owner;
    bool _smartClose = true;
};

// On the ground of a popup: tells the popup of taps and swipes there.
class PopupBackground final : public engine::Component, public ui::Touchable, public ui::Draggable {
public:
    void Setup(PopupBase* owner) { _owner = owner; }  // without it: the popup that it lies in

    void OnCreate() override;
    void OnClick() override;
    void OnDragStart() override;
    void OnDragEnd() override;

private:
    static constexpr float SWIPE_THRESHOLD = 72;  // screen pixels
    engine::Ref<PopupBase> _owner;
    vec2 _dragStartPos{0};
};
