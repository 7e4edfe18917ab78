/*
 * Runs the shell around the scenes: stored settings, screen layout, keys, and the questions asked
 * when the network fails. OnCreate applies the settings and sizes the UI, OnStart finds the
 * standing popups and starts the state machine after a short wait, and from then on OnFrame
 * follows the device and the keys. Changes of orientation meet in LayOutFor, which resizes the UI
 * and then tells the listeners. Network trouble arrives as events and ends in a choice between
 * retrying and quitting.
 */
#include "shell/SceneManagerBase.h"

#include <cmath>

#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/Languages.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/draw/Display.h"
#include "engine/draw/Environment.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Pointer.h"
#include "shell/MessagePopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/WaitPopup.h"
#include "shell/net/GameServer.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "tools/console/ConsolePopup.h"

using engine::Localized;
using engine::Object;
using engine::Orientation;

namespace {

// Rounds to the nearest whole number; under the default rounding mode a half goes to the even
// neighbour: 2.5 gives 2, 3.5 gives 4.
int RoundToEven(float value) { return static_cast<int>(std::nearbyint(value)); }

// Whatever isn't one of the two landscape values is treated as portrait.
bool IsLandscapeCode(Orientation orientation) {
    return orientation == Orientation::LandscapeLeft || orientation == Orientation::LandscapeRight;
}

std::string_view LanguageOf(engine::SystemLanguage system) {
    // The system may name Chinese without saying which script; the lookup needs one of the two,
    // and the traditional one is taken.
    if (system == engine::SystemLanguage::Chinese) system = engine::SystemLanguage::ChineseTraditional;
    return FindLanguage(EnumName(system)).name;
}

}  // namespace

// Start-up

void SceneManagerBase::OnCreate() {
    ApplyStoredSettings();
    MeasureScreen();
    const engine::Scene& scene = engine::Scene::Current();
    _gameRoot = scene.FindAnywhere("Game Root");
    _uiRoot = scene.FindAnywhere("UI Root");
    _ui3DRoot = scene.FindAnywhere("UI Root (3D)");

    // Needs the aspect from MeasureScreen and the UI root found above. Landscape is only a first
    // assumption: the next line has the layout redone a frame later for the way the device is
    // really held.
    SizeUI(true);
    UpdateRotationSettings(engine::Preferences::Current().GetInt("RotationType", 2), true);
    engine::Environment::Current().values["_DEVICE_ROTATION_MULTIPLIER"] = vec4(0.5f);
}

void SceneManagerBase::ApplyStoredSettings() {
    engine::Preferences& stored = engine::Preferences::Current();
    engine::Screen::Current().SetFrameRate(stored.GetInt("FrameRate", 60));
    engine::Screen::Current().SetQuality(stored.GetInt("QualityLevel", 1));
    ui::Pointer::Current().soundVolume = stored.GetFloat("SoundVolume", 1);
    _timeOffset = engine::Clock::Current().UtcOffsetTicks();

    // A player who has never chosen a region keeps the one that the configuration starts with.
    if (stored.Has("location")) {
        GlobalConfiguration::SetServerLocation(
            static_cast<GlobalConfiguration::ServerLocation>(stored.GetInt("location")));
    }
    const std::string language = stored.GetString("localization");
    // The device's language counts only until one has been stored.
    GlobalConfiguration::SetLocalization(language.empty() ? LanguageOf(engine::platform::Language())
                                                          : std::string_view(language));

    constexpr std::pair<const char*, int> defaults[] = {
        {"ShowBlockGrid", 1}, {"QualityLevel", 1}, {"ControlType", 0}, {"FrameRate", 60}, {"RotationType", 2}};
    // Fills gaps only and never overwrites a choice. The values agree with the fallbacks used
    // where these settings are read at the start.
    for (const auto& [key, value] : defaults)
        if (!stored.Has(key)) stored.SetInt(key, value);
}

void SceneManagerBase::OnStart() {
    SetupFSM();
    // Gives none for a missing screen or root, so a scene without some of these popups starts too.
    const auto screen = [this](const char* name) { return _uiRoot ? _uiRoot->Find(name) : nullptr; };
    if (Object* wait = screen("WaitPopup")) _waitPopup = wait->Get<WaitPopup>();
    if (Object* message = screen("MessagePopup")) _messagePopup = message->Get<MessagePopup>();
    _consolePopup = screen("ConsolePopup");
    _itemCountPopup = screen("ItemCountPopup");
    _transition = Host().GetInChildren<engine::ScreenFade>();
    // Bound to this manager, which thereby hears when a fade is over.
    if (_transition) _transition->SetFinished(engine::Bind(this, &SceneManagerBase::OnFadeFinished));
    ui::Pointer::Current().soleTaker = engine::Bind(this, &SceneManagerBase::SoleTaker);
    _initCompleted = true;
    // Comes after the popups are found and _initCompleted is set, so the network meets a manager
    // that has them.
    if (NetworkManager* network = NetworkManager::HasInstance() ? NetworkManager::Instance() : nullptr)
        network->Setup(*this);
    Run(Begin());
}

engine::Routine SceneManagerBase::Begin() {
    // The state machine is set up in OnStart but starts only after this pause. Until
    // _setupCompleted is set, one more frame later, OnFrame leaves keys, orientation and reserved
    // popups alone.
    co_await engine::Seconds(0.1f);
    StartFSM();
    co_await engine::NextFrame();
    _setupCompleted = true;
}

void SceneManagerBase::OnEnable() { ListenToNetwork(true); }
void SceneManagerBase::OnDisable() { ListenToNetwork(false); }

// Adding and removing go through the same table, so what OnEnable adds OnDisable takes away. A new
// kind of trouble needs only a line here.
void SceneManagerBase::ListenToNetwork(bool listen) {
    const std::pair<const char*, void (SceneManagerBase::*)(CustomEvent&)> troubles[] = {
        {NetworkManager::HTTP_SEND_ERROR, &SceneManagerBase::OnHTTPIOError},
        {NetworkManager::HTTP_RECV_ERROR, &SceneManagerBase::OnHTTPIOError},
        {NetworkManager::HTTP_SEND_TIME_OUT, &SceneManagerBase::OnHTTPSendTimeout},
        {NetworkManager::RESTSERVER_EXITING, &SceneManagerBase::OnRestServerExiting},
    };
    EventManager& events = EventManager::Instance();
    for (const auto& [type, handler] : troubles) {
        if (listen)
            events.AddEventListener(type, engine::Bind(this, handler));
        else
            events.RemoveEventListener(type, engine::Bind(this, handler));
    }
}

// The screen

void SceneManagerBase::MeasureScreen() {
    const engine::Screen& screen = engine::Screen::Current();
    const float aspect = static_cast<float>(screen.Width()) / static_cast<float>(screen.Height());
    // The long side over the short one, so never below 1: 1920 by 1080 and 1080 by 1920 both give
    // about 1.78. SizeUI relies on it.
    _screenAspect = aspect < 1 ? 1 / aspect : aspect;
    // FollowDevice compares the screen with these to notice a resized window.
    _measuredWidth = screen.Width();
    _measuredHeight = screen.Height();
}

bool SceneManagerBase::IsLandscape() const { return IsLandscapeCode(_currentOrientation); }

void SceneManagerBase::DispatchCurrentOrientation() {
    EventManager::Instance().DispatchEvent({DEVICE_ORIENTATION_CHANGED, {{"orientation", _currentOrientation}}});
}

void SceneManagerBase::UpdateRotationSettings(int rotationType, bool invalidateUI) {
    // 0 allows both ways, 1 upright only, 2 sideways only; any other number changes nothing.
    if (rotationType < 0 || rotationType > 2) return;
    engine::Screen& screen = engine::Screen::Current();
    const bool upright = rotationType != 2, sideways = rotationType != 1;
    screen.Allow(Orientation::Portrait, upright);
    screen.Allow(Orientation::PortraitUpsideDown, upright);
    screen.Allow(Orientation::LandscapeLeft, sideways);
    screen.Allow(Orientation::LandscapeRight, sideways);
    // Where both are allowed it starts sideways.
    screen.Show(sideways ? Orientation::LandscapeLeft : Orientation::Portrait);
    engine::Display::Current().Turn();
    if (invalidateUI) Run(LayOutSoon());
}

engine::Routine SceneManagerBase::LayOutSoon() {
    // The turn asked for just before gets a frame to take effect before the screen is measured.
    co_await engine::NextFrame();
    LayOutFor(Held());
}

// Whatever the setting allows: a window can't be turned, and its shape is how it is held.
Orientation SceneManagerBase::Held() const { return engine::Screen::Current().DeviceOrientation(); }

void SceneManagerBase::FollowDevice() {
    const Orientation held = Held();
    const engine::Screen& screen = engine::Screen::Current();
    const bool resized = screen.Width() != _measuredWidth || screen.Height() != _measuredHeight;  // a window may be
    // A resize counts even when the orientation is the same, since the aspect may have changed.
    if (_useUniversalUI && (held != _currentOrientation || resized)) LayOutFor(held);
}

void SceneManagerBase::SizeUI(bool landscape) {
    if (landscape) {
        _adjustHeight =
            std::max(RoundToEven(NormalAspect / _screenAspect * LOGICAL_SCREEN_HEIGHT), LOGICAL_SCREEN_HEIGHT);
        _adjustWidth = RoundToEven(_screenAspect * static_cast<float>(_adjustHeight));
    } else {
        // Upright, the long side is the height, so the logical width serves as height and the
        // width follows from the aspect.
        _adjustHeight = LOGICAL_SCREEN_WIDTH;
        _adjustWidth = RoundToEven(LOGICAL_SCREEN_WIDTH / _screenAspect);
        // On a long, narrow screen that width would fall below the logical minimum. It is then
        // held there, and the height is worked out from it instead.
        if (_adjustWidth < LOGICAL_SCREEN_HEIGHT) {
            _adjustWidth = LOGICAL_SCREEN_HEIGHT;
            _adjustHeight = RoundToEven(_screenAspect * LOGICAL_SCREEN_HEIGHT);
        }
    }
    AnchorUI();
}

void SceneManagerBase::AnchorUI() {
    // Without a UI root only the numbers are kept.
    if (auto* root = _uiRoot ? _uiRoot->Get<ui::Root>() : nullptr) root->SetSize(_adjustWidth, _adjustHeight);
}

void SceneManagerBase::LayOutFor(Orientation orientation) {
    // Measured anew first, because SizeUI works with the aspect stored here.
    MeasureScreen();
    const bool landscape = IsLandscapeCode(orientation);
    engine::Screen::Current().Show(orientation);
    SizeUI(landscape);
    if (engine::Camera* camera = UX3DCamera()) camera->size = landscape ? 3 : 5;
    engine::Environment::Current().values["_DEVICE_ROTATION_MULTIPLIER"] = vec4(landscape ? 1 : 0.5f);
    engine::log::Info(landscape ? "DEVICE ORIENTATION CHANGED -> LANDSCAPE" : "DEVICE ORIENTATION CHANGED -> PORTRAIT");
    // Set before the event goes out: the event carries this value, and a listener that asks
    // IsLandscape must get the new answer.
    _currentOrientation = orientation;
    DispatchCurrentOrientation();
}

vec3 SceneManagerBase::TransformUIToUI3D(vec3 place) const {
    // The two cameras share only the screen, so the place goes to screen coordinates through one
    // and back into the world through the other. Call it only while both exist.
    return UX3DCamera()->ScreenToWorld(UXCamera()->WorldToScreen(place));
}

engine::Camera* SceneManagerBase::UXCamera() const {
    Object* camera = _uiRoot ? _uiRoot->Find("Camera") : nullptr;
    return camera ? camera->Get<engine::Camera>() : nullptr;
}

engine::Camera* SceneManagerBase::UX3DCamera() const {
    Object* camera = _ui3DRoot ? _ui3DRoot->Find("UI Camera (UI-3D)") : nullptr;
    return camera ? camera->Get<engine::Camera>() : nullptr;
}

bool SceneManagerBase::CustomZoomEvent() {
    if (engine::Input::Current().TouchCount() <= 1) return false;
    // With a second finger down the touch is dropped, so that a pinch doesn't also act as a tap or
    // drag on the UI.
    ui::Pointer::Current().ForgetTouch();
    return true;
}

// The frame

void SceneManagerBase::OnFrame() {
    CustomZoomEvent();
    // Stands before the check below, so the wait popup is kept up to date during the start as
    // well.
    UpdateWaitPopup();
    if (!_setupCompleted) return;
    FollowDevice();
    const engine::Input& input = engine::Input::Current();
    if (input.KeyDown(engine::Key::Escape)) OnPressBack();
    // The console opens in testing only, and not while a text field has the focus, where Return
    // belongs to the typing.
    if (input.KeyDown(engine::Key::Return) && GlobalConfiguration::IsTesting() && _consolePopup &&
        !_consolePopup->Active() && !ui::Pointer::Current().Focus()) {
        const bool onStage = _state.IsCurrentState(SceneManagerGame::States::Stage);
        // The cast is tried only in the stage state; elsewhere, or when the scene is no Stage, the
        // console gets none.
        const auto* stage = onStage ? dynamic_cast<Stage*>(CurrentScene()) : nullptr;
        _consolePopup->Get<::ConsolePopup>()->SetCurrentStageInstance(stage ? stage->CurrentStageInstance() : nullptr);
        // A tap beside the console doesn't close it.
        PushModal(_consolePopup, {.smartClose = false});
    }
    // Comes last, so a popup that a key has opened in this frame is already there.
    OpenReserved();
}

void SceneManagerBase::OnPressBack() {
    // The key is passed down in order: waiting swallows it, then the top popup takes it, then town
    // and stage hear of it as an event, and only elsewhere does it ask about leaving.
    if (IsWaiting()) return;
    if (PopupBase* top = TopPopup()) {
        if (top->CanUseBackButton()) top->Close();
        // A popup that refuses the back button still uses up the key, so nothing below it reacts.
        return;
    }
    if (_state.IsCurrentState(SceneManagerGame::States::Town) ||
        _state.IsCurrentState(SceneManagerGame::States::Stage)) {
        EventManager::Instance().DispatchEvent({PRESS_BACK_BUTTON});
        return;
    }
    ShowAlertPopup({.title = Localized("EXIT"),
                    .message = Localized("EXIT_LABEL"),
                    .confirmStr = Localized("YES"),
                    .cancelStr = Localized("NO"),
                    .confirmCallback = engine::Bind(this, &SceneManagerBase::ExitGame)});
}

// Leaving, and what goes wrong

bool SceneManagerBase::ExitGame() {
    engine::log::Info("GOOD BYE !");
    engine::Runtime::Current().Quit();
    return true;
}

void SceneManagerBase::OnExceptionOccured(std::string_view text) {
    // Only the first exception is shown. The flag is set in the same step, so errors that repeat
    // every frame don't pile up alerts.
    if (std::exchange(_exceptionOccured, true)) return;
    ShowAlertPopup({.title = "Exception", .message = std::string(text), .confirmStr = Localized("OK")});
}

void SceneManagerBase::OnHTTPIOError(CustomEvent& event) {
    const std::string& trouble = GlobalConfiguration::Current().SERVER_TROUBLE;
    // A message set in the configuration takes the place of the general one; it passes through
    // Localized like the others.
    OfferRetry(event, trouble.empty() ? "NETWORK_ERROR" : trouble.c_str());
}

void SceneManagerBase::OnHTTPSendTimeout(CustomEvent& event) { OfferRetry(event, "NETWORK_TIMEOUT"); }
void SceneManagerBase::OnRestServerExiting(CustomEvent& event) { OfferRetry(event, "RESTSERVER_EXITING"); }

void SceneManagerBase::OfferRetry(CustomEvent& event, const char* message) {
    ShowAlertPopup({.message = Localized(message),
                    .confirmStr = Localized("RETRY"),
                    .cancelStr = Localized("QUIT"),
                    .confirmCallback = [event] { NetworkManager::Instance()->Resend(event); },
                    .cancelCallback = engine::Bind(this, &SceneManagerBase::ExitGame),
                    .useBackButton = false});
}

void SceneManagerBase::SetupGameServer() {
    _gameServerObj = engine::Scene::Current().FindAnywhere("GameServer");
    // A scene without that object, or an object without the component, is passed over.
    if (auto* server = _gameServerObj ? _gameServerObj->Get<GameServer>() : nullptr) server->Setup();
}
