#include "engine/draw/Effects.h"

#include "engine/draw/Lines.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Template.h"
#include "support/World.h"

namespace {

using engine::Object;
using engine::Particles;
using engine::ScreenFade;
using engine::TrailRenderer;

class Effects : public World {
protected:
    Object& Instance(std::string_view xml) {
        kept = engine::Template::Parse(xml, "Spark");
        return *engine::Scene::Current().Instantiate(kept.get());
    }
    std::shared_ptr<engine::Template> kept;
};

TEST_F(Effects, ABurstIsWhereItsMakerPutsIt) {
    Object& spark = Instance(R"(<particles burst="20" rate="0" speed="0" life="1" lifeSpread="1"/>)");
    spark.SetPosition({5, 6, 7});  // as every maker does once it has the instance
    const auto& particles = *spark.Get<Particles>();
    EXPECT_TRUE(particles.Alive());
    runtime.Frame(0.001f);
    ASSERT_GT(particles.Count(), 10);
    for (int i = 0; i < particles.Count(); ++i) EXPECT_EQ(particles.At(i).position, vec3(5, 6, 7));
}

TEST_F(Effects, ParticlesEndTheirObjectWithTheLastOfThem) {
    Object& smoke = Instance(R"(
        <particles endsObject="true" rate="50" duration="0.2" life="0.3"><particles rate="10" duration="0.4" life="0.5"/></particles>)");
    const engine::Ref<Object> held = &smoke;
    Pass(0.8f);
    EXPECT_EQ(smoke.Get<Particles>()->Count(), 0);
    EXPECT_NE(held, nullptr) << "the slower ones below still float";
    Pass(0.2f);
    EXPECT_EQ(held, nullptr);
}

TEST_F(Effects, ParticlesGoTheSameWayInAnyFrameRate) {
    Object& rain =
        Instance(R"(<particles burst="1" rate="0" speed="0" force="0 -10 0" life="9" startSize="1" endSize="0"/>)");
    Particles& particles = *rain.Get<Particles>();
    runtime.Frame(1.0f / 1024);
    particles.Advance(1);
    const float far = particles.At(0).position.y;
    EXPECT_NEAR(far, -5, 0.3f);
    rain.SetActive(false);
    rain.SetActive(true);
    for (int i = 0; i < 100; ++i) runtime.Frame(0.01f);
    EXPECT_NEAR(particles.At(0).position.y, far, 0.3f);
    EXPECT_NEAR(particles.At(0).size, 8.f / 9, 0.01f);
}

TEST_F(Effects, ATrailFollowsTheBladeAndFades) {
    Object& blade = Instance(R"(<trail time="0.1" width="2" color="ff0000"/>)");
    TrailRenderer& trail = *blade.Get<TrailRenderer>();
    const auto swing = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            blade.SetPosition(blade.Position() + vec3(1, 0, 0));
            runtime.Frame(0.02f);
        }
    };
    swing(20);
    EXPECT_NEAR(static_cast<float>(trail.Points().size()), 5, 1);
    EXPECT_EQ(trail.Points().back().upper, vec3(20, 1, 0));
    EXPECT_EQ(trail.Points().back().lower, vec3(20, -1, 0));
    EXPECT_EQ(trail.ColorAt(0.5f), (Color{1, 0, 0, 0.5f}));

    trail.emit = false;
    swing(2);
    trail.emit = true;
    swing(1);
    EXPECT_EQ(trail.Points().size(), 1u) << "no band leads from the last swing to this one";
    trail.emit = false;
    swing(6);
    EXPECT_TRUE(trail.Points().empty());
}

TEST_F(Effects, TheScreenFadesInRealTimeAndStaysCovered) {
    ScreenFade& fade = *Instance("<fade/>").Get<ScreenFade>();
    std::string told;
    fade.SetFinished([&] {
        told += fade.Cover() == 1 ? "covered " : "clear ";
        if (told == "covered ") fade.FadeIn(0.19f);  // as a change of scene does
    });
    engine::Clock::Current().SetTimeScale(0);
    fade.FadeOut(0.19f);
    Pass(0.1f);
    EXPECT_NEAR(fade.Cover(), 0.5f, 0.05f);
    Pass(0.1f);
    EXPECT_EQ(told, "covered ");
    Pass(0.1f);
    EXPECT_NEAR(fade.Cover(), 0.5f, 0.05f);
    fade.FadeOut(0.09f);  // in the midst of it
    Pass(0.1f);
    EXPECT_EQ(told, "covered covered ");
    fade.FadeOut(0.1f);
    Pass(0.04f);
    EXPECT_EQ(fade.Cover(), 1) << "what is covered stays so";
    fade.FadeIn(0);
    runtime.Frame(0.02f);
    EXPECT_EQ(told, "covered covered clear ");
}

TEST_F(Effects, AShakeMovesThePictureAndComesToRest) {
    Object& eye = Instance("<camera><shake/></camera>");
    auto& shake = *eye.Get<engine::CameraShake>();
    int finished = 0;
    shake.Play({.count = 3, .rotation = {0.5f, 0.125f, 0}, .distance = 0, .speed = 50, .decay = 1, .finished = [&] {
                    ++finished;
                }});
    float largest = 0;
    for (int i = 0; i < 20; ++i) {
        runtime.Frame(0.01f);
        largest = std::max(largest, std::abs(shake.Turn().x));
        EXPECT_EQ(shake.Offset(), vec3(0));
    }
    EXPECT_GT(largest, 0.3f);
    EXPECT_LE(largest, 0.5f);
    Pass(0.3f);
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(shake.Shaking());
    EXPECT_EQ(shake.Turn(), vec3(0));
    EXPECT_EQ(eye.LocalAngles(), vec3(0)) << "the game's own camera stands still";
}

}  // namespace
