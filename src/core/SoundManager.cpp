/*
 * Plays sounds from a pool of sources and music from one source of its own. Four forms of
 * PlaySound end in Play, which turns down what can't be heard or is too much, and then takes an
 * idle source or adds one; the fifth uses the caller's source and passes by the pool and its
 * limits. Music is a small state machine: PlayBGM, StopBGM and SetBGMVolume set the piece and the
 * state, and OnFrame does the fading and the change of piece.
 */
#include "core/SoundManager.h"

#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

using engine::AudioSource;

namespace {

REGISTER_COMPONENT(SoundManager);

}  // namespace

void SoundManager::OnCreate() {
    MonoSingleton::OnCreate();
    _music = Host().Get<AudioSource>();
    if (!_music) _music = &Host().Add<AudioSource>();
}

void SoundManager::OnStart() {
    // Only a start: Play adds more, one at a time, when all are busy, up to MAX_SOUND_BUFFER.
    for (int i = 0; i < MIN_SOUND_BUFFER; ++i) AddSoundBuffer();
}

// Sounds

AudioSource* SoundManager::PlaySound(std::string_view path, float volume, bool loop) {
    // Play tests the volume again, since the forms that take a clip come to it directly.
    if (PlayerSettings::Instance().SoundVolume() * volume <= 0) return nullptr;  // what nobody hears isn't loaded
    return Play(ResourceManager::Load<engine::AudioClip>(path), nullptr, volume, loop);
}

AudioSource* SoundManager::PlaySound(std::string_view path, vec3 position, float volume, bool loop) {
    if (PlayerSettings::Instance().SoundVolume() * volume <= 0) return nullptr;
    return Play(ResourceManager::Load<engine::AudioClip>(path), &position, volume, loop);
}

AudioSource* SoundManager::PlaySound(const Clip& clip, float volume, bool loop) {
    return Play(clip, nullptr, volume, loop);
}

AudioSource* SoundManager::PlaySound(const Clip& clip, vec3 position, float volume, bool loop) {
    return Play(clip, &position, volume, loop);
}

void SoundManager::PlaySound(const Clip& clip, AudioSource* source, float volume) {
    volume *= PlayerSettings::Instance().SoundVolume();
    if (clip && source && volume > 0) source->PlayOnce(clip, volume);
}

AudioSource* SoundManager::Play(const Clip& clip, const vec3* position, float volume, bool loop) {
    volume *= PlayerSettings::Instance().SoundVolume();
    if (!clip || volume <= 0 || (position && !IsAudible(*position))) return nullptr;
    // A clip not yet started in this frame is added here with 0. The count rises only after a real
    // start, so a request that finds no source doesn't use up one of the two.
    int& starts = _playDict[clip.get()];
    if (starts >= PLAY_NUMBER_OVERLAPPED_SOUND) return nullptr;
    // The pool grows only when no source is idle. With 32 of them playing, both steps give none
    // and the new sound is dropped; those that play aren't cut off.
    AudioSource* source = GetUsableSoundBuffer();
    if (!source) source = AddSoundBuffer();
    if (!source) return nullptr;

    if (position) source->Host().SetPosition(*position);
    source->spatial = position ? 1 : 0;  // without a place it still stands where its last sound was
    source->SetClip(clip);
    source->SetVolume(volume);
    source->SetLoop(loop);
    source->Play();
    ++starts;
    return source;
}

bool SoundManager::IsAudible(vec3 position) const {
    if (!_listenerObj || _maxDistance <= 0) return true;
    const vec3 way = position - _listenerObj->Position();
    // Squares are compared, which saves the root. At a distance of 10, a sound that is 6 and 8
    // away along two axes gives 36 + 64 = 100 and is still heard.
    return glm::dot(way, way) <= _maxDistance * _maxDistance;
}

AudioSource* SoundManager::AddSoundBuffer() {
    // The music's source isn't in this list and doesn't count towards the limit.
    if (_soundBuffers.size() >= MAX_SOUND_BUFFER) return nullptr;
    const auto buffer = ResourceManager::Load<engine::Template>("Prefab/SoundBuffer");
    const engine::Object* object = engine::Scene::Current().Instantiate(buffer.get(), &Host());
    AudioSource* source = object ? object->Get<AudioSource>() : nullptr;
    if (source)
        _soundBuffers.push_back(source);
    else
        engine::log::Warning("[SoundManager] Can't create sound buffer.");
    return source;
}

AudioSource* SoundManager::GetUsableSoundBuffer() const {
    const auto idle = [](const AudioSource* source) { return source && !source->IsPlaying(); };
    const auto found = std::find_if(_soundBuffers.begin(), _soundBuffers.end(), idle);
    return found == _soundBuffers.end() ? nullptr : *found;
}

void SoundManager::SetListenerObj(engine::Object* listener) {
    _listenerObj = listener;
    engine::Audio::Current().SetListener(listener);
}

// Music

void SoundManager::PlayBGM(std::string path, bool loop) {
    // Also ends a call with an empty path when no piece is remembered.
    if (path == _currentBGM) return;
    if (path.empty()) {
        path = _currentBGM;
        loop = _currentBGMLoop;
    }
    // Stored before any fade: StartBGM reads it only when the old piece has faded out, so of
    // several calls during one fade the last wins.
    _currentBGM = path;
    _currentBGMLoop = loop;
    if (PlayerSettings::Instance().BGMVolume() == 0) return;  // it starts when the player turns the music on again
    if (_bgmState == BGMStates::IDLE)
        StartBGM();
    else
        _bgmState = BGMStates::FADE_OUT_FOR_NEXT;
}

void SoundManager::StartBGM() {
    _bgmState = BGMStates::FADE_IN;  // first: without such a clip it ends in a fade-out
    const auto clip = ResourceManager::Load<engine::AudioClip>(_currentBGM);
    // StopBGM forgets the path, so asking for the same missing piece later tries to load it again
    // instead of ending at the first test of PlayBGM.
    if (!clip) return StopBGM();
    _music->SetClip(clip);
    _music->SetVolume(PlayerSettings::Instance().BGMVolume());
    _music->SetLoop(_currentBGMLoop);
    _music->Play();
}

void SoundManager::StopBGM() {
    // With the path gone, the same piece can be asked for again, even while it still fades out.
    _currentBGM.clear();
    _bgmState = BGMStates::FADE_OUT;
}

void SoundManager::SetBGMVolume(float volume) {
    _music->SetVolume(volume);
    if (volume <= 0) _bgmState = BGMStates::FADE_OUT;  // unlike StopBGM, this remembers the piece
}

void SoundManager::OnFrame() {
    // Must come before the switch, which returns early when the music is idle or playing: else the
    // counts would stay, and a clip would fall silent after two starts.
    _playDict.clear();
    const float frame = engine::Clock::Current().Delta();
    float volume = _music->Volume();
    switch (_bgmState) {
        case BGMStates::IDLE:
        case BGMStates::PLAYING:
            return;
        case BGMStates::FADE_IN:
            volume += frame * 1.4285f;
            // No gradual rise: the first frame that takes any time jumps to the player's volume.
            // Only while game time stands still does a piece that began at 0 stay silent.
            if (volume > 0) {
                volume = PlayerSettings::Instance().BGMVolume();
                _bgmState = BGMStates::PLAYING;
            }
            break;
        case BGMStates::FADE_OUT:
        case BGMStates::FADE_OUT_FOR_NEXT:
            // Falls by 1 for each second of game time, so music at 0.6 is gone after 0.6 seconds.
            volume -= frame;
            if (volume > 0) break;
            volume = 0;  // the next piece begins silent, and gets its volume in the next frame
            if (_bgmState == BGMStates::FADE_OUT_FOR_NEXT) {
                // StartBGM sets the full volume, but the line after the switch puts back the 0
                // from above.
                StartBGM();
            } else {
                _bgmState = BGMStates::IDLE;
                _music->Stop();
            }
            break;
    }
    _music->SetVolume(volume);
}
