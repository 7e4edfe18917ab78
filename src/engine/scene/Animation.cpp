/*
 * Moves clips on once a frame and writes their tracks into the nodes. AdvanceAll takes the
 * animations that don't rest: MoveOn shifts the time of the current clip and collects its events,
 * Pose writes places and collects colors, and Make calls what was collected after the last
 * animation has moved. CrossFade, which Play uses too, wakes an animation, and Advance lets it
 * rest when neither clip nor fade runs. _current points into _states, whose clips _clips keeps
 * alive.
 */
#include "engine/scene/Animation.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"

namespace engine {

REGISTER_COMPONENT(Animation);

namespace {
quat Mix(const quat& a, const quat& b, float t) { return t < 1 ? glm::slerp(a, b, t) : b; }
}  // namespace

void Animation::Describe(ClassInfo& as) {
    as.Field("clips", &Animation::LoadClips).Field("play", &Animation::_play).Field("culling", &Animation::culling);
    as.Inline("animation");
}

void Animation::LoadClips(std::string path) {
    const auto clips = Resources::Current().Load<ClipSet>(path);
    if (!clips) throw std::runtime_error("no clips at \"" + path + "\"");
    SetClips(clips);
}

// Pointers to states that were handed out before end here, and _current with them. Resetting
// _treeVersion makes the next Pose look up the nodes of the new paths.
void Animation::SetClips(std::shared_ptr<const ClipSet> clips) {
    _clips = std::move(clips);
    _current = nullptr;
    _rests = true;
    _states.clear();
    for (const Clip& clip : _clips->clips) _states.push_back({&clip});
    _nodes.assign(_clips->paths.size(), nullptr);
    _treeVersion = ~0u;
}

Animation::State* Animation::Find(std::string_view name) {
    for (State& state : _states)
        if (state.Name() == name) return &state;
    return nullptr;
}

Animation::State* Animation::FindContaining(std::string_view part) {
    for (State& state : _states)
        if (state.Name().find(part) != std::string::npos) return &state;
    return nullptr;
}

bool Animation::CrossFade(std::string_view name, float seconds) {
    State* next = Find(name);
    if (!next) return false;
    if (_current) _current->playing = false;
    _current = next;
    next->time = next->speed < 0 ? next->Length() : 0;
    next->loop = next->clip->loop;
    next->playing = true;
    _fade = Running() ? seconds : 0;
    _rests = false;
    if (_fade <= 0) PoseNow();
    return true;
}

void Animation::Stop() {
    if (_current) _current->playing = false;
    _rests = true;
}

void Animation::OnEnable() {
    Enlisted::OnEnable();
    // What has played nothing but its own clip, like an effect that is shown again, begins anew.
    const bool own = !_current || (_current->Name() == _play && !_current->playing);
    // A looping clip comes back where it was and is posed there. A clip that doesn't loop was put
    // to its end by OnDisable: if it is the one in _play it starts again, while another is shown
    // in its end pose.
    if (!own)
        PoseNow();
    else if (!_play.empty() && !Play(_play))
        log::Warning(Host().Path() + ": no clip \"" + _play + "\"");
}

void Animation::OnDisable() {
    Enlisted::OnDisable();
    _fade = 0;
    if (!_current || !_current->playing || _current->loop) return;
    // The events from here to the end are not called.
    _current->time = _current->speed < 0 ? 0 : _current->Length();
    _current->playing = false;
}

// Time

void Animation::AdvanceAll(float seconds) {
    Calls& calls = Runtime::Current().Single<Calls>();
    for (Animation* animation : All())
        if (!animation->_rests && !animation->Destroyed()) animation->Advance(seconds, calls);
    Make(calls);
}

void Animation::Make(Calls& calls) {
    for (const Call& call : calls) {
        // Asked anew before each call, because an earlier one may have disabled or destroyed
        // either side.
        if (!call.by->Running() || call.by->Destroyed() || call.receiver->Destroyed()) continue;
        try {
            call.receiver->Send(call.method, call.argument);
        } catch (...) {
            log::Failure(call.receiver->Path() + ": " + call.method);
        }
    }
    calls.clear();
}

void Animation::Advance(float seconds, Calls& calls) {
    if (_current->playing) MoveOn(seconds * _current->speed, calls);
    Pose(seconds, calls);
    // Comes after Pose, which shortens the fade; a clip that has just ended is thus still posed at
    // its end before it rests.
    _rests = !_current->playing && _fade <= 0;
}

// A pass calls the events from where it begins up to where it ends: those of the last moment only at the end of the
// clip.
void Animation::MoveOn(float by, Calls& calls) {
    State& state = *_current;
    const std::vector<Clip::Event>& events = state.clip->events;
    const float way = by < 0 ? -1 : 1;
    const float beginning = by < 0 ? state.Length() : 0, end = state.Length() - beginning;
    float left = std::min(by * way, 100 * state.Length());  // a slip in a table must not hang the game
    // Times multiplied by way grow in both directions, so one comparison serves both. A looping
    // clip of 2 s that stands at 1.5 and moves by 1 has a rest of 0.5: the first pass ends at 2,
    // the second goes from 0 to 0.5.
    while (left > 0 && state.playing) {
        const float from = state.time, rest = std::max((end - from) * way, 0.f);
        const bool ends = left >= rest;
        const float to = ends ? end : from + left * way;
        for (std::size_t i = 0; i < events.size(); ++i) {
            const Clip::Event& event = events[by < 0 ? events.size() - 1 - i : i];
            const float at = event.time * way;
            // The moment at which an unfinished pass stops is left to the next one, which begins
            // with it, so its event isn't called twice.
            if (at >= from * way && (at < to * way || (ends && event.time == end)))
                calls.push_back({this, &Host(), event.method, event.argument});
        }
        state.playing = !ends || state.loop;
        state.time = ends && state.loop ? beginning : to;
        left -= rest;
    }
}

// Places

void Animation::Pose(float seconds, Calls& calls) {
    FindNodes();
    // Blends from where the node stands now: a fade of 0.3 s in frames of 0.1 takes shares of 1/3,
    // 1/2 and 1, which are even steps towards a still goal. A fade of 0 gives 1, without a
    // division.
    const float share = seconds < _fade ? seconds / _fade : 1;
    _fade -= std::min(seconds, _fade);
    for (const Clip::Node& moved : _current->clip->nodes) {
        Object* node = _nodes[moved.path];
        if (!node) continue;
        for (const Clip::Track& track : moved.tracks) {
            const vec4 value = track.At(_current->time);
            switch (track.kind) {
                case Clip::Track::Kind::Position:
                    node->SetLocalPosition(glm::mix(node->LocalPosition(), vec3(value), share));
                    break;
                case Clip::Track::Kind::Rotation:
                    node->SetLocalRotation(Mix(node->LocalRotation(), FromAngles(value), share));
                    break;
                case Clip::Track::Kind::Scale:
                    node->SetLocalScale(glm::mix(node->LocalScale(), vec3(value), share));
                    break;
                case Clip::Track::Kind::Color:
                    // A color is sent whole, whatever the share, and not before Make.
                    calls.push_back({this, node, "OnColorUpdated", Color{value.r, value.g, value.b, value.a}});
                    break;
            }
        }
    }
}

// So that what begins after the clips have moved on isn't seen for one frame as it was stored.
void Animation::PoseNow() {
    if (!Running()) return;
    // A list of its own: Make may be going through the shared one right now, and adding to that
    // would break its loop.
    Calls colors;
    Pose(0, colors);
    Make(colors);
}

void Animation::FindNodes() {
    const unsigned version = Scene::Current().TreeVersion();
    if (_treeVersion == version) return;
    _treeVersion = version;
    for (std::size_t i = 0; i < _nodes.size(); ++i) {
        // A node that wasn't found is looked up again after each change of the tree, so it may be
        // added later.
        if (_nodes[i] && _nodes[i]->IsInside(Host())) continue;  // whatever it is called by now
        const std::string& path = _clips->paths[i];
        _nodes[i] = path.empty() || path == "." ? &Host() : Host().Find(path);
    }
}

}  // namespace engine
