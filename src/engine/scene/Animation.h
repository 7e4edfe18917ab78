#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/ClipSet.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

ENUM(Culling, int, Always = 0, ByRenderers = 1)

// Plays the clips of a set on the nodes below its object, one at a time. Clips are part of the game, not of the
// picture: they run, and call their events on the components of this object, headless too; never inside a fixed step.
//
//     <animation clips="Anim/hero" play="hero_idle"/>
//
// While the object is inactive nothing plays. Then what goes round rests, and goes on later; what doesn't is over.
class Animation final : public Enlisted<Animation> {
public:
    static void Describe(ClassInfo& as);

    // One clip on this object.
    struct State {
        const Clip* clip;
        float speed = 1;  // below 0 it runs backwards; stays as it was set
        float time = 0;
        bool loop = false;  // as the file says from each start on, until it is set
        bool playing = false;
        const std::string& Name() const { return clip->name; }
        float Length() const { return clip->seconds; }
        float NormalizedTime() const { return time / clip->seconds; }
    };

    void SetClips(std::shared_ptr<const ClipSet> clips);
    std::span<State> States() { return _states; }  // in the order of the file
    State* Find(std::string_view name);
    State* FindContaining(std::string_view part);  // the first whose name contains it; the very first for ""

    // Each starts the clip at its beginning, which is its end at a speed below 0, and ends the one before; false when
    // there is no such clip. A fade blends from the pose that stands now, be it that of another fade.
    bool Play(std::string_view name) { return CrossFade(name, 0); }
    bool CrossFade(std::string_view name, float seconds);
    void Stop();  // the pose stays

    bool IsPlaying() const { return Running() && _current && _current->playing; }
    bool IsPlaying(std::string_view name) const { return IsPlaying() && _current->Name() == name; }

    // The stage sets it by distance. All the same every clip is posed: effects and missiles start at its nodes.
    Culling culling = Culling::Always;

    static void AdvanceAll(float seconds);  // by the runtime, once a frame

    void OnEnable() override;
    void OnDisable() override;

private:
    // Something to call by name, once all clips have moved on: it may start, end and destroy anything.
    struct Call {
        Animation* by;
        Object* receiver;
        std::string method;
        Value argument;
    };
    using Calls = std::vector<Call>;
    static void Make(Calls& calls);

    void LoadClips(std::string path);
    void Advance(float seconds, Calls& calls);
    void MoveOn(float by, Calls& calls);
    void Pose(float seconds, Calls& calls);
    void PoseNow();
    void FindNodes();

    std::shared_ptr<const ClipSet> _clips;
    std::vector<State> _states;
    std::vector<Ref<Object>> _nodes;  // by the paths of the set
    unsigned _treeVersion = ~0u;      // of the scene when they were looked up
    std::string _play;                // the clip that plays from the creation on
    State* _current = nullptr;        // the last one started
    float _fade = 0;                  // seconds until its pose is all its own
    bool _rests = true;               // nothing moves
};

}  // namespace engine
