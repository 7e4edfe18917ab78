#include "tools/Showroom.h"

#include "core/EngineHelper.h"
#include "core/SoundManager.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Collider.h"

namespace {

constexpr float WalkSpeed = 2.6f;    // units a second
constexpr float TurnSpeed = 12;      // the part of the turn that is made in a second, at first
constexpr const char* Music = "BGM/Showroom";

const engine::Registered<Showroom> registered{"Showroom"};

}  // namespace

void Showroom::Describe(engine::ClassInfo& as) {
    as.Field("hero", &Showroom::_hero);
    as.Method("OnClickAttack", &Showroom::OnClickAttack).Method("OnClickCheer", &Showroom::OnClickCheer);
    as.Method("OnMusicChanged", &Showroom::OnMusicChanged).Method("OnVolumeChanged", &Showroom::OnVolumeChanged);
}

void Showroom::OnStart() {
    if (_hero) _animation = _hero->GetInChildren<engine::Animation>();
    if (SoundManager* sounds = SoundManager::Instance()) sounds->PlayBGM(Music, true);
}

void Showroom::OnFrame() {
    const engine::Input& input = engine::Input::Current();
    if (input.PointerDown() && !EngineHelper::IsOverUI()) {
        if (const engine::Camera* camera = engine::Camera::Drawing(engine::layers::Tile)) {
            const auto hit = engine::CastRay(camera->ScreenRay(input.PointerPosition()), 1000, 1 << engine::layers::Tile);
            if (hit.object) WalkTo(hit.object->Position());
        }
    }
    if (_walking) Walk();
    else if (_animation && !_animation->IsPlaying()) _animation->CrossFade("hero_idle", 0.2f);
}

void Showroom::WalkTo(vec3 place) {
    if (!_hero) return;
    _goal = {place.x, _hero->Position().y, place.z};
    if (_animation && !_walking) _animation->CrossFade("hero_walk", 0.1f);
    _walking = true;
}

void Showroom::Walk() {
    const float seconds = engine::Clock::Current().Delta();
    const vec3 way = _goal - _hero->Position();
    const float left = glm::length(way);
    if (left <= WalkSpeed * seconds) {
        _hero->SetPosition(_goal);
        _walking = false;
        if (_animation) _animation->CrossFade("hero_idle", 0.2f);
        return;
    }
    _hero->SetPosition(_hero->Position() + way * (WalkSpeed * seconds / left));
    const float turn = glm::min(1.f, TurnSpeed * seconds);
    _hero->SetRotation(glm::slerp(_hero->Rotation(), engine::LookRotation(way), turn));
}

void Showroom::Act(const char* clip) {
    if (!_animation) return;
    _walking = false;
    _animation->CrossFade(std::string("hero_") + clip, 0.1f);
}

void Showroom::OnMusicChanged(bool on) {
    SoundManager* sounds = SoundManager::Instance();
    if (!sounds) return;
    if (on) sounds->PlayBGM(Music, true);
    else sounds->StopBGM();
}

void Showroom::OnVolumeChanged(float volume) {
    if (SoundManager* sounds = SoundManager::Instance()) sounds->SetBGMVolume(volume);
}
