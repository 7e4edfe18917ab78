/*
 * Runs a small scene in which a hero walks to tapped tiles and plays clips, beside controls for
 * tabs, music and language. OnStart keeps the camera's wide place, then each OnFrame fits the
 * screen, takes a tap and moves the hero on. _walking and _fallen decide what the hero does: walk,
 * lie still, or go back to idling when a clip has ended. The controls reach their methods through
 * the names in Describe.
 */
#include "tools/Showroom.h"

#include "core/EngineHelper.h"
#include "core/GlobalConfiguration.h"
#include "core/SoundManager.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/files/Localization.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Label.h"

namespace {

constexpr float WALK_SPEED = 2.6f;  // units a second
constexpr float TURN_SPEED = 12;    // the part of the turn that is made in a second, at first
constexpr const char* MUSIC = "BGM/Showroom";

REGISTER_COMPONENT(Showroom);

}  // namespace

// Only what comes from outside is listed. The animation and the wide place are missing, because
// OnStart fills them itself.
void Showroom::Describe(engine::ClassInfo& as) {
    as.Field("hero", &Showroom::_hero).Field("camera", &Showroom::_camera).Field("tallView", &Showroom::_tallView);
    as.Field("screen", &Showroom::_screen).Field("dialog", &Showroom::_dialog).Field("tabs", &Showroom::_tabs);
    as.Field("languages", &Showroom::_languages);
    as.Method("OnClickAttack", &Showroom::OnClickAttack).Method("OnClickCheer", &Showroom::OnClickCheer);
    as.Method("OnClickFall", &Showroom::OnClickFall).Method("OnClickDialog", &Showroom::OnClickDialog);
    as.Method("OnClickTab", &Showroom::OnClickTab).Method("OnChangeMusic", &Showroom::OnChangeMusic);
    as.Method("OnChangeVolume", &Showroom::OnChangeVolume).Method("OnChangeLanguage", &Showroom::OnChangeLanguage);
}

void Showroom::OnStart() {
    _animation = _hero->GetInChildren<engine::Animation>();
    // Has to be read before the first FitScreen, which on a tall screen moves the camera away from
    // here.
    _widePlace = _camera->LocalPosition();
    _wideTurn = _camera->LocalRotation();
    for (const std::string& language : engine::Localization::Current().Languages()) _languages->AddItem(language);
    SoundManager::Instance()->PlayBGM(MUSIC);
}

void Showroom::OnFrame() {
    // Comes before the tap, since it may move the camera from which the ray is cast.
    FitScreen();
    const engine::Input& input = engine::Input::Current();
    if (input.PointerDown() && !EngineHelper::IsOverUI()) {
        const engine::Camera* eye = _camera->Get<engine::Camera>();
        // The mask lets the ray hit the tile layer only, so other things in front of a tile don't
        // stop it.
        const auto hit = engine::CastRay(eye->ScreenRay(input.PointerPosition()), 1000, 1 << engine::layers::Tile);
        if (hit.object) WalkTo(hit.object->Position());
    }
    if (_walking) {
        Walk();
    } else if (!_fallen && !_animation->IsPlaying()) {
        // A strike or a cheer is played to its end first. After a fall the hero stays down until
        // the next walk or clip.
        _animation->CrossFade("hero_idle_01", 0.2f);
    }
}

void Showroom::FitScreen() {
    const engine::Screen& screen = engine::Screen::Current();
    // The stored size begins as 0 by 0, so the first frame gets past this and sets everything up.
    if (screen.Width() == _width && screen.Height() == _height) return;
    _width = screen.Width();
    _height = screen.Height();
    // The short side always has 720 units.
    const bool tall = _height > _width;
    // 1080 by 1920 pixels become 720 by 1280 units. Multiplying first matters with whole numbers:
    // 1920 / 1080 alone would be 1. A square screen counts as wide.
    if (tall)
        _screen->SetSize(720, 720 * _height / _width);
    else
        _screen->SetSize(720 * _width / _height, 720);
    _camera->SetLocalPosition(tall ? _tallView->LocalPosition() : _widePlace);
    _camera->SetLocalRotation(tall ? _tallView->LocalRotation() : _wideTurn);
}

void Showroom::WalkTo(vec3 place) {
    // Keeps the hero's own height, so that the way is level and the hero doesn't tilt while
    // turning.
    _goal = {place.x, _hero->Position().y, place.z};
    // A tap during a walk changes only the goal, and the clip runs on without a new start.
    if (!_walking) _animation->CrossFade("hero_walk_01", 0.1f);
    _walking = true;
    _fallen = false;
}

void Showroom::Walk() {
    const float seconds = engine::Clock::Current().Delta();
    const vec3 way = _goal - _hero->Position();
    const float left = glm::length(way);
    // At 0.05 seconds a step is 0.13 units. Whoever is nearer is put on the goal, which prevents
    // overshooting and also catches a way of length 0, by which the code below would divide.
    if (left <= WALK_SPEED * seconds) {
        _hero->SetPosition(_goal);
        _walking = false;
        _animation->CrossFade("hero_idle_01", 0.2f);
        return;
    }
    _hero->SetPosition(_hero->Position() + way * (WALK_SPEED * seconds / left));
    // Each frame makes a part of the turn that is left, so it slows down towards the end. At 0.05
    // seconds that is 0.6; from a twelfth of a second on it would exceed 1 without the limit.
    const float turn = glm::min(1.f, TURN_SPEED * seconds);
    _hero->SetRotation(glm::slerp(_hero->Rotation(), engine::LookRotation(way), turn));
}

void Showroom::Act(const char* clip) {
    _walking = false;
    // Compares the text, since comparing the pointers wouldn't tell whether the names are equal.
    _fallen = std::string_view(clip) == "hero_die_01";
    _animation->CrossFade(clip, 0.1f);
}

void Showroom::OnClickDialog() { _dialog->SetActive(!_dialog->Active()); }

void Showroom::OnClickTab(engine::Object& tapped) {
    for (const auto& tab : _tabs->Children()) {
        // Every tab is set anew, so exactly the tapped one is on, whichever was on before.
        const bool on = tab.get() == &tapped;
        tab->Get<ui::Button>()->SetNormalSprite(on ? "tab_on" : "tab_off");
        tab->Part<ui::Label>("Label").SetColor(engine::ParseValue<Color>(on ? "parchment" : "muted"));
    }
}

void Showroom::OnChangeMusic(bool on) {
    if (on)
        SoundManager::Instance()->PlayBGM(MUSIC);
    else
        SoundManager::Instance()->StopBGM();
}

void Showroom::OnChangeVolume(float volume) { SoundManager::Instance()->SetBGMVolume(volume); }

void Showroom::OnChangeLanguage() { GlobalConfiguration::SetLocalization(_languages->Value()); }
