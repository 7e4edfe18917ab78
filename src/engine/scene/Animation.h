#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/ClipSet.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

ENUM(Culling, int, Always = 0, ByRenderers = 1)

// Plays the clips of a set on the nodes below its object. Clips are part of the game, not of the picture: they run, and
// call their events on the components of this object, headless too; never inside a fixed step.
class Animation final : public Enlisted<Animation> {
public:
    static void Describe(ClassInfo& as);

    // One clip on this object: its own speed and place in time.
    struct State {
        const Clip* clip;
        float speed = 1;  // below 0 it runs backwards
        float time = 0;
        bool loop = false;
        bool playing = false;
        float weight = 0, weightSpeed = 0;
        const std::string& Name() const { return clip->name; }
        float Length() const { return clip->seconds; }
        float NormalizedTime() const { return time / clip->seconds; }
    };

    void SetClips(std::shared_ptr<ClipSet> clips);
    const std::vector<std::unique_ptr<State>>& States() const { return _states; }  // in the order of the file
    State* Find(std::string_view name) const;
    State* FindContaining(std::string_view part) const;  // the first whose name contains it; the very first for ""

    // Each starts the clip at its beginning, which is its end at a speed below 0; false when there is no such clip.
    bool Play(std::string_view name) { return CrossFade(name, 0); }
    bool CrossFade(std::string_view name, float seconds);  // the others fade out meanwhile
    void Stop();

    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;

    Culling culling = Culling::Always;

    static void AdvanceAll(float seconds);  // by the runtime, once a frame

    void OnCreate() override;

private:
    void LoadClips(std::string path);
    void Advance(float seconds);
    void Pose();

    std::shared_ptr<ClipSet> _clips;
    std::vector<std::unique_ptr<State>> _states;
    std::string _playOnStart;
};

}  // namespace engine
