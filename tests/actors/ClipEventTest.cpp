/*
 * Checks how a call from an animation clip travels: the handler on a model joins the call and its
 * argument into one text, a receiver on the object above gets it, and an actor passes some texts
 * on to its queued action. The receivers append what they hear to a string, which the tests
 * compare whole. The last test follows the shared clock's time scale through a hit.
 */
#include "actors/Actor.h"
#include "actors/ActorAnimationEventHandler.h"
#include "actors/ActorControllerBase.h"
#include "core/GlobalConfiguration.h"
#include "support/FreshWorld.h"

namespace clip_event_test {

class Listener final : public AnimationEventReceiver {
public:
    void AnimationEventHandler(std::string_view text) override { heard += std::string(text) + "\n"; }
    std::string heard;
};

class Dummy final : public Actor {};

class Controller final : public ActorControllerBase {
    std::unique_ptr<ActorInputController> Factory() override { return nullptr; }
};

class Ear final : public ActorActionBase {
public:
    explicit Ear(ActorBase& owner) : ActorActionBase(&owner, ActionKind::MOVE) {}
    void AnimationEventHandler(std::string_view text) override { heard += std::string(text) + "\n"; }
    std::string heard;
};

TEST_F(FreshWorld, ClipsTellTheActorAboveThem) {
    Listener& actor = Make("Hero").Add<Listener>();
    engine::Object& model = Make("Model", &actor.Host());
    model.Add<ActorAnimationEventHandler>();
    Pass(0.02f);
    // Fields are joined with semicolons, and a missing last one is filled in: "spark" becomes
    // PlayEffect;spark;0 and "swing" becomes PlaySound;swing;1.
    const struct {
        const char* call;
        engine::Value argument;
        const char* text;
    } cases[] = {
        {"Attack", {}, "Attack\n"},
        {"StopFrame", 0.05f, "StopFrame;0.05\n"},
        {"PlayEffect", std::string("spark"), "PlayEffect;spark;0\n"},
        {"PlayEffect", std::string("spark;1.5"), "PlayEffect;spark;1.5\n"},
        {"PlayEffect", std::string(), ""},
        {"PlaySound", std::string("swing"), "PlaySound;swing;1\n"},
        {"PlaySound", std::string("swing;0.5"), "PlaySound;swing;0.5;0.5\n"},
        {"PlaySkillEffect", std::string("a"), "PlaySkillEffect;a\n"},
        {"CameraShake", std::string("3"), "CameraShake;3\n"},
    };
    const engine::log::Capture log;
    for (const auto& [call, argument, text] : cases) {
        actor.heard.clear();
        // Send is true even for PlayEffect with an empty string, although the actor then hears
        // nothing; that failure is read from the log below.
        EXPECT_TRUE(model.Send(call, argument));
        EXPECT_EQ(actor.heard, text) << call;
    }
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "Hero PlayEffect FAILED."));
}

TEST_F(FreshWorld, WhatClipsTellReachesTheActions) {
    Dummy& actor = Make("Actor").Add<Dummy>();
    actor.SetController(std::make_unique<Controller>());
    const auto action = std::make_shared<Ear>(actor);
    static_cast<ActorBase&>(actor).Controller()->AddActionQueue(action);
    // Attack arrives without its 7, PlayEffect arrives unchanged, and the action does not hear the
    // other three.
    for (const char* text : {"Attack;7", "PlayEffect;spark;1", "CameraShake;3", "StopFrame;1", "PlaySound;none;1"})
        actor.AnimationEventHandler(text);
    EXPECT_EQ(action->heard, "Attack\nPlayEffect;spark;1\n");
    EXPECT_TRUE(actor.Host().Children().empty()) << "the effect is the action's affair";
}

TEST_F(FreshWorld, AHitStopsTheTimeForAMoment) {
    engine::Clock& clock = engine::Clock::Current();
    GlobalConfiguration::Current().BaseTimeScale = 2;
    engine::Object& actor = Make("Actor");
    // The checks fit a wait of 0.1 followed by a hold of 0.2: slow at 0.12, still slow at 0.22,
    // and at the base scale of 2 by 0.36.
    actor.Add<Dummy>().RestoreTimeScale(0.2f, 0.1f);
    EXPECT_EQ(clock.TimeScale(), 1);
    Pass(0.12f);
    EXPECT_EQ(clock.TimeScale(), 0.05f);
    actor.Destroy();
    Pass(0.1f);
    EXPECT_EQ(clock.TimeScale(), 0.05f);
    Pass(0.14f);
    EXPECT_EQ(clock.TimeScale(), 2) << "whatever has become of the actor";
}

}  // namespace clip_event_test
