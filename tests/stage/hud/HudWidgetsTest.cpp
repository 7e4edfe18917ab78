/*
 * Hangs widgets of the head-up display over a small floor and checks their size, place and
 * lifetime. HudWidgets builds two cameras, an orthographic one for the UI layer and one that looks
 * down on the floor, where the things stand that the widgets follow. A test puts a widget under
 * the panel, gives it a unit, a target or a text, and runs frames before it measures, since the
 * widgets adjust themselves while time passes.
 */
#include "engine/draw/Camera.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "screens/character/hud/UnitHpBar.h"
#include "stage/hud/ActorHUDChat.h"
#include "stage/hud/ActorHpBar.h"
#include "stage/hud/UIFollowTarget.h"
#include "support/SmallFloor.h"
#include "support/Touch.h"

namespace hud_widgets_test {

// A screen over a small floor, which a camera sees from above.
class HudWidgets : public SmallFloor {
protected:
    HudWidgets() {
        engine::Object& flat = root.AddChild("Camera");
        flat.SetLayer(engine::layers::UI);
        auto& eye = flat.Add<engine::Camera>();
        eye.orthographic = eye.panels = true;
        eye.size = 1;
        // The masks keep the two apart: this camera sees the UI layer alone, the one in the world
        // the default layer.
        eye.mask = 1 << engine::layers::UI;
        flat.SetLocalPosition({0, 0, -10});
        root.SetLayer(engine::layers::UI);
        root.Add<ui::Root>();
        panel.SetLayer(engine::layers::UI);
        panel.Add<ui::Panel>();
        world.SetPosition({5, 20, -12});
        world.LookAt({5, 0, 3});
        world.Add<engine::Camera>().mask = 1 << engine::layers::Default;
        Draw({"......", "......", "......"});
    }
    engine::Object& Open(const char* path) {
        const auto source = engine::Resources::Current().Load<engine::Template>(path);
        return *engine::Scene::Current().Instantiate(source.get(), &panel);
    }

    // Members are made in this order before the constructor body runs, so root exists when panel
    // becomes its child.
    engine::Object &root = Make("UI Root"), &panel = root.AddChild("Panel"), &world = Make("Main Camera");
};

TEST_F(HudWidgets, ABarFollowsTheHitPointsOfItsUnit) {
    Unit& slime = AddUnit(2101, 2, 1);
    engine::Object& bar = Open("Prefab/UI/ActorHpBar");
    bar.Get<ActorHpBar>()->Setup(&stage, slime.Id());
    runtime.Frame(0.02f);
    auto* gauge = bar.Find<ui::Sprite>("HpBar");
    EXPECT_EQ(gauge->Width(), 66);
    EXPECT_FALSE(bar.Part("HpBar/Edge").Active());

    slime.SetHp(slime.MaxHp() / 2);
    runtime.Frame(0.02f);
    // Calculated from the actual hit points, because halving an odd maximum rounds down: 7 of 15
    // give 30.8 and a gauge of 30.
    EXPECT_EQ(gauge->Width(), std::floor(66.f * slime.Hp() / slime.MaxHp()));
    EXPECT_TRUE(bar.Part("HpBar/Edge").Active());

    const vec3 before = bar.Position();
    slime.SetPosition(4, 1, 0);
    runtime.Frame(0.02f);
    EXPECT_GT(bar.Position().x, before.x);
    // Moves the object itself, not the unit's cell, far enough to leave the camera's view.
    slime.Host().SetPosition({500, 0, 0});
    runtime.Frame(0.02f);
    EXPECT_FALSE(bar.Part("HpBar").Active()) << "out of the picture";
}

TEST_F(HudWidgets, TheLargeBarIsNeverMoreThanFull) {
    Unit& boss = AddUnit(2101, 2, 1);
    engine::Object& bar = *engine::Scene::Current().Instantiate(
        engine::Template::Parse(
            R"(<object> <component type="UnitHpBar"/> <label name="Label"/> <grid name="AbnormalIcons"/>
                                   <sprite name="HpBar"> <object name="Edge"/> </sprite> </object>)",
            "Bar")
            .get(),
        &panel);
    bar.Get<UnitHpBar>()->Setup(&boss, "");
    const int most = boss.MaxHp();
    // Twice the maximum must look like the maximum. The edge marks a bar with something missing,
    // so it shows at 0 and not when full.
    for (const auto& [hp, width, edge] : {std::tuple(most * 2, 240.f, false), {most, 240.f, false}, {0, 0.f, true}}) {
        boss.SetHp(hp);
        runtime.Frame(0.02f);
        EXPECT_EQ(bar.Find<ui::Sprite>("HpBar")->Width(), width) << hp;
        EXPECT_EQ(bar.Part("HpBar/Edge").Active(), edge) << hp;
    }
    EXPECT_EQ(bar.Find<ui::Label>("Label")->Text(), "Lv.1 " + boss.Desc()->LocalizedName());
}

TEST_F(HudWidgets, ABubbleIsAsLargeAsItsWords) {
    const auto say = [&](const char* text, float duration) -> engine::Object& {
        engine::Object& bubble = Open("Prefab/UI/ActorHUDChat");
        bubble.Get<UIFollowTarget>()->target = &world;
        bubble.Get<ActorHUDChat>()->Setup(text, duration);
        Pass(0.3f);
        return bubble;
    };
    engine::Object& brief = say("Hm.", 1);
    // A duration of 0 means that time alone doesn't close the bubble.
    engine::Object& tale = say("It was a dark and stormy night, and the frogs had been drinking since noon.", 0);
    EXPECT_LT(brief.Get<ui::Sprite>()->Width(), 150);
    EXPECT_LE(tale.Get<ui::Sprite>()->Width(), 300);
    EXPECT_GT(tale.Get<ui::Sprite>()->Height(), tale.Part<ui::Label>("Label").TextSize().y);
    // 200 letters without a space, so breaking the line between words can't help.
    std::string longest;
    for (int letters = 0; letters < 200; ++letters) longest += "늪";
    EXPECT_LT(say(longest.c_str(), 1).Get<ui::Sprite>()->Height(), 300) << "has room above a hero";
    // say has already let 0.3 seconds pass for each bubble, so brief is well past its one second
    // after this.
    Pass(1.5f);
    EXPECT_FALSE(brief.Active());
    ASSERT_TRUE(tale.Active()) << "stays until it is tapped";
    tale.Get<ActorHUDChat>()->OnClick();
    Pass(0.5f);
    EXPECT_FALSE(tale.Active());
}

TEST_F(HudWidgets, WhatFollowedStaysForAWhile) {
    // A Ref turns false once its object is destroyed, where a plain pointer would dangle, so the
    // test can ask which widgets are left.
    const engine::Ref<engine::Object> text = &Open("Prefab/UI/ActorHUDText"), label = &Open("Prefab/UI/ActorHUDName"),
                                      bubble = &Open("Prefab/UI/ActorHUDChat");
    engine::Object& gone = Make("Gone");
    for (engine::Object* widget : {text.Get(), label.Get(), bubble.Get()})
        widget->Get<UIFollowTarget>()->target = &gone;
    bubble->Get<ActorHUDChat>()->Setup("Ouch.", 2);
    Pass(0.1f);
    for (engine::Object* widget : {text.Get(), label.Get(), bubble.Get()}) widget->Get<UIFollowTarget>()->Destroy();
    EXPECT_FALSE(label) << "the name of what isn't there";
    Pass(1);
    EXPECT_TRUE(text) << "the last number can still be read";
    EXPECT_TRUE(bubble && bubble->Active()) << "and the last words";
    Pass(2);
    EXPECT_FALSE(text);
    EXPECT_FALSE(bubble);
}

// The number above a crate that breaks at the first blow.
TEST_F(HudWidgets, WhatFollowedSomethingBriefShowsWhereThatWas) {
    engine::Object& crate = Make("Crate");
    crate.SetPosition({7, 0, 4});
    const auto follow = [&]() -> UIFollowTarget& {
        auto& widget = *Open("Prefab/UI/ActorHUDText").Get<UIFollowTarget>();
        widget.target = &crate;
        widget.gameCamera = world.Get<engine::Camera>();
        return widget;
    };
    UIFollowTarget &gone = follow(), &there = follow();
    // gone stops following before a frame has placed it, and must still end up where there does.
    // The check against zero rules out that both simply stayed at their origin.
    gone.Destroy();
    Pass(0.1f);
    EXPECT_NE(there.Host().LocalPosition(), vec3(0));
    EXPECT_EQ(gone.Host().LocalPosition(), there.Host().LocalPosition());
}

}  // namespace hud_widgets_test
