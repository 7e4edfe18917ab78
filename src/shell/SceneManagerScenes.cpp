/*
 * Swaps one scene and its screen for another, behind a fade when there is a transition and the
 * target brings a texture. ChangeScene stores the target; SwitchScene runs at once, or when
 * OnFadeFinished learns that the fade out has ended. It takes the stored target, has LeaveScene
 * let go of the old pair and EnterScene set up the new one, then starts the fade in. _fadeState
 * tells OnFadeFinished which half has just ended.
 */
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "engine/Clock.h"
#include "engine/draw/Environment.h"
#include "shell/SceneBase.h"
#include "shell/SceneManagerBase.h"

using engine::Object;

Object* SceneManagerBase::FindScene(const char* name) const { return _gameRoot ? _gameRoot->Find(name) : nullptr; }

SceneBase* SceneManagerBase::CurrentScene() const { return _currentScene ? _currentScene->Get<SceneBase>() : nullptr; }

void SceneManagerBase::ChangeScene(SceneTarget target) {
    engine::Clock::Current().SetTimeScale(GlobalConfiguration::Current().BaseTimeScale);
    _target = std::move(target);
    // Until initialization has completed the target is only stored, and no switch starts from
    // here.
    if (!_initCompleted) return;
    if (_transition && _target.fadeTexture) {
        _transition->Host().SetActive(true);
        _transition->SetMask(_target.fadeTexture);
        _transition->FadeOut(_target.fadeTime);
        _fadeState = FadeStates::FADE_OUT;
    } else {
        CloseAllPopup();
        Run(SwitchScene());
    }
}

void SceneManagerBase::OnFadeFinished() {
    if (_fadeState == FadeStates::FADE_OUT) {
        _fadeState = FadeStates::CHANGE_SCENE;
        CloseAllPopup();
        Run(SwitchScene());
    } else if (_fadeState == FadeStates::FADE_IN) {
        _fadeState = FadeStates::NONE;
        EventManager::Instance().DispatchEvent({SCENE_FADE_FINISHED});
    }
}

engine::Routine SceneManagerBase::SwitchScene() {
    // Taken first: the new scene may ask for the next change as soon as it is entered.
    const SceneTarget target = std::exchange(_target, {});
    LeaveScene(target);
    // The JSON is emptied as it is handed over, so a later scene doesn't get it again.
    EnterScene(target, std::exchange(_setupJson, {}));
    // FADE_OUT here means that the scene just entered has already asked for another change, whose
    // fade out must not be cut off by a fade in.
    if (_transition && target.fadeTexture && _fadeState != FadeStates::FADE_OUT) {
        _transition->FadeIn(target.fadeTime);
        _fadeState = FadeStates::FADE_IN;
    }
    DispatchCurrentOrientation();
    co_await engine::NextFrame();
    AnchorUI();
}

void SceneManagerBase::LeaveScene(const SceneTarget& target) {
    if (_currentScene) {
        _currentScene->Get<SceneBase>()->Cleanup();
        _currentScene->SetActive(false);
        _currentScene = nullptr;
    }
    // A screen that was there already is only hidden. One created from a prefab is destroyed,
    // unless the target names the same prefab: going from A to A keeps it, and EnterScene then
    // creates nothing.
    if (_currentSceneUI && !_needDestroySceneUI) {
        _currentSceneUI->SetActive(false);
        _currentSceneUI = nullptr;
    } else if (_currentSceneUI && _currentSceneUIPrefab != target.sceneUIPrefab) {
        _currentSceneUI->Destroy();
        _currentSceneUI = nullptr;
    }
    ResourceManager::Instance().UnloadUnusedAssets();
    engine::Environment& world = engine::Environment::Current();
    world.fog = false;
    world.ambient = {0.4f, 0.4f, 0.4f, 1};
}

void SceneManagerBase::EnterScene(const SceneTarget& target, std::string setupJson) {
    Object* screen = target.sceneUI;
    _needDestroySceneUI = !screen && !target.sceneUIPrefab.empty();
    if (_needDestroySceneUI && target.sceneUIPrefab != _currentSceneUIPrefab) {
        screen = ResourceManager::Create(target.sceneUIPrefab, _uiRoot);
        if (!screen) throw std::runtime_error("there is no screen " + target.sceneUIPrefab);
        screen->SetLocalPosition(vec3(0));
        screen->SetLocalScale(1);
    }
    _currentSceneUIPrefab = _needDestroySceneUI ? target.sceneUIPrefab : "";
    if (screen) {
        _currentSceneUI = screen;
        screen->SetActive(true);
    }
    if (Object* scene = target.scene) {
        scene->Get<SceneBase>()->Setup(*this, std::move(setupJson));
        // Set between the two calls: CurrentScene() is still null during Setup, but finds the new
        // scene while it is being activated.
        _currentScene = scene;
        scene->SetActive(true);
    }
}
