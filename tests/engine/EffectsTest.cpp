/*
 * Checks effects over time without looking at pictures: particles, camera shake, weapon trails,
 * screen fades and models built from pieces. Effects come mostly from a line of markup, frames of
 * known length move them on, and the tests read their counts, positions and cover. The expected
 * numbers follow from rate, life and duration in the markup, with some tolerance where frames cut
 * the time into steps.
 */
#include "engine/draw/Effects.h"

#include "engine/draw/Lines.h"
#include "engine/draw/Model.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Template.h"
#include "support/FreshWorld.h"

namespace effects_test {

using namespace engine;

class PictureEffects : public FreshWorld {
protected:
    Object* Instance(std::string_view xml) {
        return Scene::Current().Instantiate(Template::Parse(xml, "Effect").get());
    }
};

TEST_F(PictureEffects, EndTheirObjectWhenTheLastParticleHasGone) {
    Ref<Object> effect = Instance(R"(
        <particles rate="0" burst="5" duration="0.1" life="0.2" endsObject="true">
            <particles name="Smoke" rate="50" duration="0.3" life="0.3"/>
        </particles>)");
    // The burst has died out by 0.52 seconds, but smoke is born until 0.3 and lives 0.3 more, up
    // to about 0.6. The object must wait for its children's particles too, and is gone at 0.72.
    Pass(0.02f);
    EXPECT_EQ(effect->Get<Particles>()->Count(), 5);
    Pass(0.5f);
    ASSERT_TRUE(effect) << "the smoke still hangs in the air";
    EXPECT_EQ(effect->Get<Particles>()->Count(), 0);
    Pass(0.2f);
    EXPECT_FALSE(effect);
}

TEST_F(PictureEffects, BurstWhereTheirMakerPutsThem) {
    Object& spark = *Instance(R"(<particles burst="20" rate="0" speed="0" life="1" lifeSpread="1"/>)");
    spark.SetPosition({5, 6, 7});  // as every maker does once it has the instance
    const auto& particles = *spark.Get<Particles>();
    // True before the first particle is born; otherwise an effect could be taken for finished
    // before it began. The burst must come with the first frame, or it would be left at the
    // origin.
    EXPECT_TRUE(particles.Alive());
    runtime.Frame(0.001f);
    ASSERT_GT(particles.Count(), 10);
    for (int i = 0; i < particles.Count(); ++i) EXPECT_EQ(particles.At(i).position, vec3(5, 6, 7));
}

TEST_F(PictureEffects, GoTheSameWayInAnyFrameRate) {
    Object& rain =
        *Instance(R"(<particles burst="1" rate="0" speed="0" force="0 -10 0" life="9" startSize="1" endSize="0"/>)");
    Particles& particles = *rain.Get<Particles>();
    runtime.Frame(1.0f / 1024);
    // One step of a whole second against a hundred small ones below. Falling at 10 for a second
    // makes 10 / 2 = 5 downwards either way.
    particles.Advance(1);
    const float far = particles.At(0).position.y;
    EXPECT_NEAR(far, -5, 0.3f);
    // Switching it off and on starts the effect anew, so a fresh particle is measured.
    rain.SetActive(false);
    rain.SetActive(true);
    for (int i = 0; i < 100; ++i) runtime.Frame(0.01f);
    EXPECT_NEAR(particles.At(0).position.y, far, 0.3f);
    // It shrinks from 1 to 0 over 9 seconds, so after one second 8 / 9 is left.
    EXPECT_NEAR(particles.At(0).size, 8.f / 9, 0.01f);
}

TEST_F(PictureEffects, StopBeingBornWhenSwitchedOff) {
    Particles* rain = Instance(R"(<particles rate="50" loop="true" life="0.2"/>)")->Get<Particles>();
    rain->Advance(10);
    // 50 a second, each living 0.2 seconds, makes 10 at a time.
    EXPECT_NEAR(rain->Count(), 10, 2) << "as many as are born within a life";
    rain->emit = false;
    Pass(0.25f);
    EXPECT_EQ(rain->Count(), 0);
    EXPECT_FALSE(rain->Alive());
}

TEST_F(PictureEffects, ShakeTheCameraAndLeaveItWhereItWas) {
    CameraShake& camera = Make("camera").Add<CameraShake>();
    int finished = 0;
    camera.Play({.count = 2, .rotation = {0.5f, 0.1f, 0}, .speed = 50, .finished = [&] { ++finished; }});
    float largest = 0;
    for (int i = 0; i < 7; ++i) {
        runtime.Frame(0.02f);
        // The turn swings, and a single frame might catch it near zero, so the largest of seven is
        // taken.
        largest = std::max(largest, std::abs(camera.Turn().x));
    }
    EXPECT_GT(largest, 0.2f);
    EXPECT_LE(largest, 0.5f);
    Pass(0.1f);
    EXPECT_EQ(camera.Turn(), vec3(0));
    EXPECT_EQ(finished, 1);
}

TEST_F(PictureEffects, TraceAWeaponForItsTime) {
    TrailRenderer* trail = Instance(R"(<trail time="0.1" width="2"/>)")->Get<TrailRenderer>();
    Pass(0.2f);
    EXPECT_EQ(trail->Points().size(), 1u) << "a weapon at rest leaves no trace";
    for (int i = 1; i <= 10; ++i) {
        trail->Host().SetLocalPosition({static_cast<float>(i), 0, 0});
        runtime.Frame(0.02f);
    }
    // Points last 0.1 seconds and a frame takes 0.02, so about five remain.
    EXPECT_NEAR(static_cast<double>(trail->Points().size()), 5, 1);
    // The upper edge lies half the width of 2 above the weapon.
    EXPECT_EQ(trail->Points().back().upper, vec3(10, 1, 0));
    trail->emit = false;
    Pass(0.2f);
    EXPECT_TRUE(trail->Points().empty());
}

TEST_F(PictureEffects, LeaveASeparateTraceForEachSwing) {
    TrailRenderer* trail = Instance(R"(<trail time="0.1"/>)")->Get<TrailRenderer>();
    const auto swing = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            trail->Host().SetPosition(trail->Host().Position() + vec3(1, 0, 0));
            runtime.Frame(0.02f);
        }
    };
    swing(4);
    trail->emit = false;
    swing(2);
    trail->emit = true;
    // The last points of the first swing are only about 0.06 seconds old here and would still be
    // alive. Switching emit on again has to drop them.
    swing(1);
    EXPECT_EQ(trail->Points().size(), 1u) << "no band leads from the last one to this one";
}

TEST_F(PictureEffects, FadeTheScreenInRealTimeAndKeepItCovered) {
    ScreenFade& fade = *Instance("<fade/>")->Get<ScreenFade>();
    std::string told;
    fade.SetFinished([&] {
        told += fade.Cover() == 1 ? "covered " : "clear ";
        // Starts the next fade from inside the handler of the last one. The comparison holds just
        // the first time, so the later fade out stays covered.
        if (told == "covered ") fade.FadeIn(0.19f);  // as a change of scene does
    });
    // Game time stands still from here on, and the fades must go on regardless.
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
    // Already covered: it must not start again from clear. It is broken off after 0.04 of 0.1
    // seconds, so it adds no "covered" to the string.
    fade.FadeOut(0.1f);
    Pass(0.04f);
    EXPECT_EQ(fade.Cover(), 1) << "what is covered stays so";
    fade.FadeIn(0);
    runtime.Frame(0.02f);
    EXPECT_EQ(told, "covered covered clear ");
}

TEST_F(PictureEffects, ModelsShareTheirMaterialUntilOneWantsItsOwn) {
    const auto source = Template::Parse(R"(<model><ball size="2" at="0 1 0" bone="Head"/><box/></model>)", "Statue");
    Model* first = Scene::Current().Instantiate(source.get())->Get<Model>();
    Model* second = Scene::Current().Instantiate(source.get())->Get<Model>();
    EXPECT_EQ(first->SharedPieces(), second->SharedPieces());
    // The box names no bone and adds nothing to the list.
    EXPECT_EQ(first->SharedPieces()->bones, std::vector<std::string>{"Head"});
    EXPECT_EQ(first->Materials()[0], second->Materials()[0]);
    first->OwnMaterial().color = {1, 0, 0, 1};
    EXPECT_EQ(second->Materials()[0]->color, Color{});
    // The second call gives back the same material instead of copying once more, so earlier
    // changes to it are kept.
    EXPECT_EQ(&first->OwnMaterial(), first->Materials()[0].get()) << "made once";
}

TEST_F(PictureEffects, AGarmentHangsOnTheNodesOfItsTemplate) {
    const Object* hero = Instance(R"(<object><object name="Hips"><object name="Head"/></object>
                                     <model name="Hat"><cone bone="Head"/><ball bone="Tail"/></model></object>)");
    const auto& bones = hero->Find("Hat")->Get<Model>()->Bones();
    ASSERT_EQ(bones.size(), 2u);
    // Head is found among the nodes of the whole template, outside the hat itself. Tail exists
    // nowhere but keeps its place as an empty entry, so the numbers of the bones stay right.
    EXPECT_EQ(bones[0], hero->Find("Hips/Head"));
    EXPECT_FALSE(bones[1]);
}

TEST_F(PictureEffects, AWrongPieceIsNamedAndTheOthersStay) {
    log::Capture log;
    Model* model = Instance("<model>\n<ball size='big'/>\n<cube/><cone/></model>")->Get<Model>();
    EXPECT_EQ(model->SharedPieces()->list.size(), 1u);
    EXPECT_TRUE(log.Has(log::Level::Warning, "Effect:3: <cube>: \"cube\" is not a shape"));
    EXPECT_EQ(log.Count(log::Level::Warning), 2);
}

}  // namespace effects_test
