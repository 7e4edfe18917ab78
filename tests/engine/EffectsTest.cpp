#include "engine/draw/Effects.h"

#include "engine/draw/Lines.h"
#include "engine/draw/Model.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Template.h"
#include "support/World.h"

namespace {

using namespace engine;

class WorldEffects : public World {
protected:
    Object* Instance(std::string_view xml) {
        return Scene::Current().Instantiate(Template::Parse(xml, "Effect").get());
    }
};

TEST_F(WorldEffects, EndTheirObjectWhenTheLastParticleHasGone) {
    Ref<Object> effect = Instance(R"(
        <particles rate="0" burst="5" duration="0.1" life="0.2" endsObject="true">
            <particles name="Smoke" rate="50" duration="0.3" life="0.3"/>
        </particles>)");
    EXPECT_EQ(effect->Get<Particles>()->Count(), 5);
    Pass(0.5f);
    ASSERT_TRUE(effect) << "the smoke still hangs in the air";
    EXPECT_EQ(effect->Get<Particles>()->Count(), 0);
    Pass(0.2f);
    EXPECT_FALSE(effect);
}

TEST_F(WorldEffects, StopBeingBornWhenSwitchedOff) {
    Particles* rain = Instance(R"(<particles rate="50" loop="true" life="0.2"/>)")->Get<Particles>();
    rain->Advance(10);
    EXPECT_NEAR(rain->Count(), 10, 2) << "as many as are born within a life";
    rain->emit = false;
    Pass(0.25f);
    EXPECT_EQ(rain->Count(), 0);
    EXPECT_FALSE(rain->Alive());
}

TEST_F(WorldEffects, ShakeTheCameraAndLeaveItWhereItWas) {
    CameraShake& camera = Make("camera").Add<CameraShake>();
    int finished = 0;
    camera.Play({.count = 2, .rotation = {0.5f, 0.1f, 0}, .speed = 50, .finished = [&] { ++finished; }});
    float largest = 0;
    for (int i = 0; i < 7; ++i) {
        runtime.Frame(0.02f);
        largest = std::max(largest, std::abs(camera.Turn().x));
    }
    EXPECT_GT(largest, 0.2f);
    EXPECT_LE(largest, 0.5f);
    Pass(0.1f);
    EXPECT_EQ(camera.Turn(), vec3(0));
    EXPECT_EQ(finished, 1);
}

TEST_F(WorldEffects, TraceAWeaponForItsTime) {
    TrailRenderer* trail = Instance(R"(<trail time="0.1" width="2"/>)")->Get<TrailRenderer>();
    Pass(0.2f);
    EXPECT_EQ(trail->Points().size(), 1u) << "a weapon at rest leaves no trace";
    for (int i = 1; i <= 10; ++i) {
        trail->Host().SetLocalPosition({static_cast<float>(i), 0, 0});
        runtime.Frame(0.02f);
    }
    EXPECT_NEAR(static_cast<double>(trail->Points().size()), 5, 1);
    EXPECT_EQ(trail->Points().back().upper, vec3(10, 1, 0));
    trail->emit = false;
    Pass(0.2f);
    EXPECT_TRUE(trail->Points().empty());
}

TEST_F(WorldEffects, ModelsShareTheirMaterialUntilOneWantsItsOwn) {
    const auto source = Template::Parse(R"(<model><ball size="2" at="0 1 0" bone="Head"/><box/></model>)", "Statue");
    Model* first = Scene::Current().Instantiate(source.get())->Get<Model>();
    Model* second = Scene::Current().Instantiate(source.get())->Get<Model>();
    EXPECT_EQ(first->SharedPieces(), second->SharedPieces());
    EXPECT_EQ(first->SharedPieces()->bones, std::vector<std::string>{"Head"});
    EXPECT_EQ(first->Materials()[0], second->Materials()[0]);
    first->OwnMaterial().color = {1, 0, 0, 1};
    EXPECT_EQ(second->Materials()[0]->color, Color{});
    EXPECT_EQ(&first->OwnMaterial(), first->Materials()[0].get()) << "made once";
}

TEST_F(WorldEffects, AWrongPieceIsNamedAndTheOthersStay) {
    log::Capture log;
    Model* model = Instance(R"(<model name="Tree"><ball size="big"/><cube/><cone/></model>)")->Get<Model>();
    EXPECT_EQ(model->SharedPieces()->list.size(), 1u);
    EXPECT_TRUE(log.Has(log::Level::Warning, "a piece of the model \"Tree\", <cube>: \"cube\" is not a shape"));
    EXPECT_EQ(log.Count(log::Level::Warning), 2);
}

}  // namespace
