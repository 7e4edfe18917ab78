/*
 * Lets tweens move, scale and fade widgets and looks at the values after a stretch of game time.
 * Make puts one tween on a sprite from its attributes as written in XML; tests that need another
 * tree call Show themselves. Time passes only through Pass and Frame, so positions can be worked
 * out beforehand.
 */
#include "engine/ui/Tween.h"

#include "engine/ui/Sprite.h"
#include "support/UiWorld.h"

namespace tween_test {

using engine::Object;
using ui::Tween;

class Tweens : public UiWorld {
protected:
    Tween& Make(std::string_view attributes) {
        Object& shown = Show("<panel><sprite name=\"A\"><tween " + std::string(attributes) + "/></sprite></panel>");
        return *shown.Find("A")->Get<Tween>();
    }
    static float X(const Tween& tween) { return tween.Host().LocalPosition().x; }
};

TEST_F(Tweens, PlayOnceAndTurnBackFromWhereTheyStand) {
    Tween& tween = Make(R"(from="0 0" to="100 0" seconds="0.2" curve="Even")");
    int ended = 0;
    tween.finished.Add([&] { ++ended; });
    Pass(0.1f);
    // Even speed is 100 units in 0.2 s, so 50 after 0.1 s. The range from 49 to 71 leaves room for
    // a frame or two more, at 10 units each.
    EXPECT_NEAR(X(tween), 60, 11);
    const float there = X(tween);
    tween.PlayBackward();
    Pass(0.02f);
    EXPECT_NEAR(X(tween), there - 10, 0.1f);
    Pass(0.3f);
    EXPECT_EQ(X(tween), 0);
    EXPECT_EQ(ended, 1);

    // Closing begins at the open end.
    tween.ResetToBeginning();
    // The last run went backward, so its beginning is the far end.
    EXPECT_EQ(X(tween), 100);
    tween.PlayBackward();
    Pass(0.3f);
    EXPECT_EQ(X(tween), 0);
    EXPECT_EQ(ended, 2);

    tween.PlayForward();
    Pass(1);
    EXPECT_EQ(X(tween), 100);
    EXPECT_EQ(ended, 3);
}

TEST_F(Tweens, StandStillWhileHidden) {
    Tween& tween = Make(R"(from="0 0" to="100 0" seconds="0.2")");
    const float there = X(tween);
    tween.Host().SetActive(false);
    Pass(1);
    EXPECT_EQ(X(tween), there);
    tween.Host().SetActive(true);
    // Longer than the whole tween, so it ends exactly at 100 wherever it stood.
    Pass(0.3f);
    EXPECT_EQ(X(tween), 100);
}

TEST_F(Tweens, ShowTheirStartBeforeTheFirstPicture) {
    Object& shown =
        Show(R"(<panel active="false" scale="1"><tween kind="Scale" from="0" to="1" delay="0.5"/></panel>)");
    shown.SetActive(true);
    // No frame has run since SetActive, so the start must be applied by the activation itself.
    EXPECT_LT(shown.LocalScale().x, 0.01f);
    EXPECT_GT(shown.LocalScale().x, 0) << "what lies in it must keep a place";
    Pass(0.4f);
    EXPECT_LT(shown.LocalScale().x, 0.01f);
    // Counted in full, these two seconds would be far beyond what is left of the delay.
    runtime.Frame(2);
    runtime.Frame(0.02f);
    EXPECT_LT(shown.LocalScale().x, 1) << "a long load doesn't swallow the opening";
    Pass(0.5f);
    EXPECT_EQ(shown.LocalScale(), vec3(1));
}

TEST_F(Tweens, MayBeChangedAndDestroyedByTheirOwnEnd) {
    Tween& first = Make(R"(kind="Alpha" from="0" to="1" seconds="0.1")");
    std::string ends;
    engine::Handler<void()> once = [&] {
        ends += "once ";
        first.finished.Remove(once);
        // Added while finished is being called. It must wait for the next end, which the restart
        // below brings; called in the same round, it would show up twice.
        first.finished.Add([&] { ends += "second "; });
        first.ResetToBeginning();
        first.PlayForward();
    };
    first.finished.Add(once);
    Pass(0.5f);
    EXPECT_EQ(ends, "once second ");

    Tween& last = Make(R"(from="0 0" to="9 9" seconds="0.1")");
    // A plain reference would dangle after Destroy; the Ref becomes null.
    const engine::Ref<Object> host = &last.Host();
    last.finished.Add([&] { last.Host().Destroy(); });
    Pass(0.5f);
    EXPECT_EQ(host, nullptr);
}

TEST_F(Tweens, AFadeTakesAlongWhatLiesOnTheWidget) {
    Object& shown = Show(R"(
        <panel name="P"><sprite name="A" alpha="0.2"><sprite name="B" alpha="0.5"/>
          <tween kind="Alpha" from="0" to="1" seconds="0.1" playing="false"/></sprite>
          <tween kind="Alpha" from="0.5" to="0.5" playing="false"/></panel>)");
    const auto* sprite = shown.Find("A")->Get<ui::Sprite>();
    EXPECT_EQ(sprite->Alpha(), 0.2f) << "nothing happens before it plays";
    // Applies the start of the fade, 0, without playing. The child's drawn tint follows to 0,
    // while its own alpha of 0.5 is left alone.
    shown.Find("A")->Get<Tween>()->Apply(0);
    const auto* child = shown.Find("A/B")->Get<ui::Sprite>();
    EXPECT_EQ(sprite->Alpha(), 0);
    EXPECT_EQ(child->tint.a, 0);
    EXPECT_EQ(child->Alpha(), 0.5f) << "its own alpha comes back with the end of the fade";
    shown.Get<Tween>()->Apply(0);
    EXPECT_EQ(shown.Get<ui::Panel>()->alpha, 0.5f);
}

}  // namespace tween_test
