/*
 * Runs effect components against simulated time. Each test builds an object in a fresh world, lets
 * some seconds pass, and then looks at whether the object is gone, whether its model shows, or how
 * many particles it has. Objects that may end are held by engine::Ref, which tests false once its
 * target is destroyed, so it can still be asked after the end.
 */
#include "core/AnimationAutoDestructor.h"
#include "core/GameObjectLifeController.h"
#include "core/ParticleForceAnimator.h"
#include "core/ResourceManager.h"
#include "engine/draw/Model.h"
#include "support/FreshWorld.h"

namespace effect_life_test {

using engine::Object;

class EffectLife : public FreshWorld {};

TEST_F(EffectLife, AnAnimatedOneEndsWithItsClip) {
    engine::Ref<Object> object = &Make("flash");
    auto& animation = object->Add<engine::Animation>();
    const auto clips =
        engine::ClipSet::Parse(R"(<clips><clip name="a"/><clip name="b" seconds="1.5"/></clips>)", "Test");
    animation.SetClips(clips);
    animation.Play("b");
    // Double speed turns the 1.5 seconds of clip b into 0.75, so the object is there at 0.7 and
    // gone at 0.8.
    object->Add<AnimationAutoDestructor>().Speed = 2;
    Pass(0.7f);
    EXPECT_TRUE(object);
    Pass(0.1f);
    EXPECT_FALSE(object);

    object = &Make("still");
    object->Add<engine::Animation>().SetClips(clips);
    object->Add<AnimationAutoDestructor>();
    Pass(2);
    EXPECT_TRUE(object) << "nothing plays that could end";
}

TEST_F(EffectLife, AnObjectShowsLateAndEndsAfterItsLife) {
    engine::Ref<Object> object = &Make("ghost");
    auto& model = object->Add<engine::Model>();
    auto& life = object->Add<GameObjectLifeController>();
    life.WakeTime = 1;
    life.FadeInTime = life.FadeOutTime = 0.5f;
    life.WaitTime = 2;
    Pass(0.9f);
    EXPECT_FALSE(model.Enabled());
    Pass(0.2f);
    EXPECT_TRUE(model.Enabled());
    // The whole life is 1 + 0.5 + 2 + 0.5 = 4 seconds. This step reaches 3.9 and the next one 4.1.
    Pass(2.8f);
    EXPECT_TRUE(object);
    Pass(0.2f);
    EXPECT_FALSE(object);
}

TEST_F(EffectLife, ForcedParticlesKeepTheirSpeedWhateverTheGames) {
    for (const float scale : {1.f, 0.5f, 0.f}) {
        Object& object = Make("sparks");
        auto& particles = object.Add<engine::Particles>();
        particles.rate = 100;
        particles.life = 10;
        object.Add<ParticleForceAnimator>();
        engine::Clock::Current().SetTimeScale(scale);
        Pass(0.5f);
        // A rate of 100 over half a second gives 50, and with a life of 10 none has died yet.
        // Particles that followed the game's clock would reach 25 at half speed and 0 at a
        // standstill.
        EXPECT_NEAR(particles.Count(), 50, 2) << scale;
    }
}

TEST_F(EffectLife, ANewLevelIsNotHeldUpByTheSlowMotionOfALastBlow) {
    engine::Clock::Current().SetTimeScale(0.05f);
    const engine::Ref<Object> shine = ResourceManager::Create("Prefab/Effect/Fx_Character/level_up", nullptr);
    Pass(0.5f);
    EXPECT_TRUE(shine);
    // Two seconds have passed by now, but only 0.1 at the slowed scale, so the effect has to end
    // by unscaled time.
    Pass(1.5f);
    EXPECT_FALSE(shine);
}

}  // namespace effect_life_test
