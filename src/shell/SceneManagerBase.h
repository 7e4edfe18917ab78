#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/FiniteStateMachine.h"
#include "core/Singleton.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Effects.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"
#include "shell/AlertPopup.h"
#include "shell/PopupBase.h"

class CustomEvent;
class MessagePopup;
class SceneBase;
class WaitPopup;
struct ItemCountOptions;
struct ItemMultiSellOptions;

// Frames the whole run: the scenes and their changes, the stack of popups, the shared dialogs, the layout of the
// screen. Everybody reaches it as SceneManagerGame::Instance().
class SceneManagerBase : public engine::Component {
public:
    static constexpr float NormalAspect = 1.7777f;  // the long side by the short one, as screens are laid out
    // Events on the bus.
    static constexpr const char* DEVICE_ORIENTATION_CHANGED = "DEVICE_ORIENTATION_CHANGED";  // "orientation"
    static constexpr const char* PRESS_BACK_BUTTON = "PRESS_BACK_BUTTON";
    static constexpr const char* SCENE_FADE_FINISHED = "SCENE_FADE_FINISHED";
    static constexpr const char* PUSH_MODAL = "PUSH_MODAL";  // "PushObject"
    static constexpr const char* POP_MODAL = "POP_MODAL";    // "PopObject"

    // The screen. Screens relate their places to the logical size, and ask for an orientation event when they open.
    float ScreenAspect() const { return _screenAspect; }  // long side by short side
    int AdjustHeight() const { return _adjustHeight; }
    int AdjustWidth() const { return _adjustWidth; }
    engine::Orientation CurrentDeviceOrientation() const { return _currentOrientation; }
    bool IsLandscape() const;
    bool IsRoundedEdge() const { return _screenAspect >= ROUND_EDGE_SCREEN_ASPECT; }
    void DispatchCurrentOrientation();
    void UpdateRotationSettings(int rotationType, bool invalidateUI);  // 0 as held, 1 upright, 2 sideways
    void SetUseUniversalUI(bool use) { _useUniversalUI = use; }        // off: the layout no longer follows the device
    vec3 TransformUIToUI3D(vec3 place) const;
    engine::Camera* UXCamera() const;
    engine::Camera* UX3DCamera() const;
    std::int64_t TimeOffset() const { return _timeOffset; }  // local time minus UTC, in ticks
    engine::Object* GameRoot() const { return _gameRoot; }
    engine::Object* UIRoot() const { return _uiRoot; }
    engine::Object* UI3DRoot() const { return _ui3DRoot; }

    // The scenes. A screen that asks for a stage sets the setup JSON, then sends the event.
    FiniteStateMachine& State() { return _state; }
    const std::string& SetupJson() const { return _setupJson; }
    void SetSetupJson(std::string json) { _setupJson = std::move(json); }
    SceneBase* CurrentScene() const;
    struct SceneTarget {
        engine::Ref<engine::Object> scene;
        engine::Ref<engine::Object> sceneUI;           // a screen that is there already, or
        std::string sceneUIPrefab;                     // the template to make it from
        std::shared_ptr<engine::Texture> fadeTexture;  // none: changes at once
        float fadeTime = 1;
    };
    void ChangeScene(SceneTarget target);

    // The popups: the last of the list is on top. An alert that refuses the back key is urgent: it stays above all that
    // opens later, and only its answer closes it.
    bool PushModal(engine::Object* popup, PopupOptions options = {});
    bool PopModal(engine::Object* popup);
    bool PopModal();  // the one on top
    bool IsTopModal(const engine::Object* popup, bool excludeWaitPopup = true) const;
    bool CanAddPopup(int categoryId) const;
    void CloseAllPopup();
    void CloseQuestions();             // that have become pointless: of the alerts, all but the urgent ones
    int PopupCount() const;            // the wait popup counts as one
    int OrdinaryPopupCount() const;    // they lie below the urgent ones
    bool IsPlayingEventScene() const;  // its player is one of the popups

    // The player waits while a request in the foreground is open, while the scene changes, and from each ShowWait until
    // the same waiter's HideWait, or its end. Meanwhile only an urgent alert can be touched.
    bool IsWaiting() const;  // not while there is such an alert
    void ShowWait(const engine::Component& waiter, bool showIndicator = true);
    void HideWait(const engine::Component& waiter);

    // The shared dialogs. Texts are localized by the caller.
    AlertPopup* ShowAlertPopup(AlertPopup::Options options);  // none while one of its category is open
    void ShowMessage(std::string_view message, float delay = 2.5f);
    void ShowItemCountPopup(ItemCountOptions options);           // screens/items/dialogs/ItemCountPopup.h
    void ShowItemMultiSellPopup(ItemMultiSellOptions options);   // screens/items/dialogs/ItemMultiSellPopup.h
    void ShowInAppPopup(int type = 1, bool overlapped = false);  // the currency shop: 1 for crystals, 2 for gold

    bool ExitGame();                                         // fits the quit button of a dialog
    virtual void OnExceptionOccured(std::string_view text);  // shown once in a run
    bool CustomZoomEvent();                                  // two fingers zoom: no widget takes them for a press
    void SetupGameServer();                                  // once the address of the pub server is known
    engine::Object* GameServerObj() const { return _gameServerObj; }
    engine::Object* ConsolePopup() const { return _consolePopup; }

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    virtual void SetupFSM() = 0;
    virtual void StartFSM() = 0;
    engine::Object* FindScene(const char* name) const;  // a child of "Game Root"
    bool IsFadingOut() const { return _fadeState == FadeStates::FADE_OUT; }

    FiniteStateMachine _state;

private:
    MEMBER_ENUM(FadeStates, int, NONE = 0, FADE_OUT, CHANGE_SCENE, FADE_IN)
    static constexpr int LOGICAL_SCREEN_WIDTH = 1280, LOGICAL_SCREEN_HEIGHT = 720;
    static constexpr int POPUP_DEPTH_STRIDE = 100, POPUP_DEPTH_MAX = 5000;
    static constexpr int URGENT_DEPTH = 4500;  // above the resource bar and the wait popup
    static constexpr float ROUND_EDGE_SCREEN_ASPECT = 1.9f;

    struct PopupInfo {
        engine::Ref<engine::Object> popup;
        PopupOptions options;
    };
    struct Waiter {
        engine::Ref<const engine::Component> who;
        bool showIndicator;
    };

    // SceneManagerBase.cpp: start-up, settings, the frame
    void ApplyStoredSettings();
    void MeasureScreen();
    engine::Orientation Held() const;
    void FollowDevice();
    void SizeUI(bool landscape);
    void AnchorUI();  // every widget, to the screen as it is now
    void LayOutFor(engine::Orientation orientation);
    engine::Routine LayOutSoon();
    engine::Routine Begin();
    void ListenToNetwork(bool listen);
    void OnPressBack();
    bool HasRoomForReserved() const;
    void OpenReserved();
    void OnHTTPIOError(CustomEvent& event);
    void OnHTTPSendTimeout(CustomEvent& event);
    void OnRestServerExiting(CustomEvent& event);
    void OfferRetry(CustomEvent& event, const char* message);

    // SceneManagerScenes.cpp
    void OnFadeFinished();
    engine::Routine SwitchScene();
    void LeaveScene(const SceneTarget& target);
    void EnterScene(const SceneTarget& target, std::string setupJson);

    // SceneManagerPopups.cpp
    engine::Object* SoleTaker() const;  // of touches; none: whatever lies on top
    void UpdateWaitPopup();
    PopupBase* TopPopup() const;
    int NextPopupDepth(bool urgent) const;
    void PutAway(engine::Object& popup);  // hides a reusable popup, destroys any other

    FadeStates _fadeState = FadeStates::NONE;
    bool _initCompleted = false, _setupCompleted = false;
    float _screenAspect = 0;
    int _adjustHeight = LOGICAL_SCREEN_HEIGHT, _adjustWidth = LOGICAL_SCREEN_WIDTH;
    int _measuredWidth = 0, _measuredHeight = 0;  // of the screen, when the UI was laid out
    bool _useUniversalUI = true;
    engine::Orientation _currentOrientation = engine::Orientation::LandscapeLeft;
    std::int64_t _timeOffset = 0;
    std::vector<engine::Ref<engine::Object>> _popupList;
    std::vector<PopupInfo> _reservedPopup;
    double _unreadUntil = 0;  // what has opened by itself over a floor takes no touch before that
    std::vector<Waiter> _waiters;
    bool _exceptionOccured = false;

    engine::Ref<engine::Object> _currentScene, _currentSceneUI;
    std::string _currentSceneUIPrefab;
    bool _needDestroySceneUI = false;
    SceneTarget _target;
    std::string _setupJson;
    engine::Ref<engine::ScreenFade> _transition;

    engine::Ref<engine::Object> _gameRoot, _uiRoot, _ui3DRoot;
    engine::Ref<WaitPopup> _waitPopup;
    engine::Ref<MessagePopup> _messagePopup;
    engine::Ref<engine::Object> _consolePopup, _itemCountPopup, _gameServerObj;
};

// The single instance of a kind of scene manager. A second one applies the start-up settings too, but stays unknown.
template <class T>
using SceneManagerGeneric = MonoSingleton<T, SceneManagerBase>;
