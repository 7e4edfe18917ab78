/*
 * Plays fingers on a pad of two repeating buttons beside an ordinary one. A repeating button calls
 * a method of its target by name when pressed, again while held, and another one on release, each
 * time with a count. The pad writes those calls into one string, which the tests read and empty
 * after each move. The last test adds a second finger and checks which of the two fingers has the
 * say.
 */
#include "core/RepeatButton.h"

#include "engine/Input.h"
#include "engine/ui/Button.h"
#include "support/UiWorld.h"

namespace repeat_button_test {

std::string told;

class Pad : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as) {
        // The markup below names its methods as text, so they have to be listed here under the
        // same names.
        as.Method("Up", &Pad::Up).Method("Right", &Pad::Right).Method("Stop", &Pad::Stop);
    }
    void Up(int count) { Tell("up", count); }
    void Right(int count) { Tell("right", count); }
    void Stop(int count) { Tell("stop", count); }

private:
    void Tell(const char* what, int count) { told += what + std::to_string(count) + " "; }
};
// Registered before any test runs, because the markup creates the component by this type name.
const engine::Registered<Pad> registered{"TestPad"};

class RepeatButtons : public UiWorld {
protected:
    RepeatButtons() { told.clear(); }
    static std::string Told() { return std::exchange(told, {}); }

    // Target ".." is the panel, the parent of both sprites, which carries the TestPad. Strike has
    // no RepeatButton and serves as the other thumb's goal.
    engine::Object& pad = Show(R"(
        <panel><component type="TestPad"/>
          <sprite name="Up" size="80 80" color="808080"><collider/>
            <component type="RepeatButton" Target=".." MethodName="Up" ReleaseMethodName="Stop"/></sprite>
          <sprite name="Right" size="80 80" at="100 0"><collider/>
            <component type="RepeatButton" Target=".." MethodName="Right" ReleaseMethodName="Stop"/></sprite>
          <button name="Strike" size="80 80" at="300 0"/>
        </panel>)");
};

TEST_F(RepeatButtons, ActAgainWhileTheyAreHeldEvenInAPause) {
    // Game time stands still, so the repeats must follow real time.
    engine::Clock::Current().SetTimeScale(0);
    const auto* sprite = pad.Find("Up")->Get<ui::Sprite>();
    const Color plain = sprite->GetColor();
    Finger::Down(Finger::MiddleOf(*pad.Find("Up")));
    // The first call comes with the press itself, with a count of 1.
    EXPECT_EQ(Told(), "up1 ");
    EXPECT_EQ(sprite->GetColor(), Color());
    // Holding waits before it repeats: nothing more after 0.22 seconds, then two further calls by
    // 0.54.
    Pass(0.22f);
    EXPECT_EQ(Told(), "");
    Pass(0.32f);
    EXPECT_EQ(Told(), "up2 up3 ");
    Finger::Up();
    // The release passes on the count reached, and the next press starts again at 1.
    EXPECT_EQ(Told(), "stop3 ");
    EXPECT_EQ(sprite->GetColor(), plain);
    Tap("Up");
    EXPECT_EQ(Told(), "up1 stop1 ");
}

TEST_F(RepeatButtons, FollowAFingerThatSlides) {
    const vec2 up = Finger::MiddleOf(*pad.Find("Up")), right = Finger::MiddleOf(*pad.Find("Right"));
    Finger::Down(up);
    Finger::MoveTo(right);
    EXPECT_EQ(Told(), "up1 stop1 right1 ");
    Finger::MoveTo(up);
    EXPECT_EQ(Told(), "stop1 up1 ") << "the old direction ends before the new one begins";
    Finger::MoveTo(right);
    Told();
    // The place is 200 below the buttons and hits none of them. The button left behind stops and
    // must not go on repeating.
    Finger::MoveTo(right + vec2(0, 200));
    EXPECT_EQ(Told(), "stop1 ") << "beside them all";
    Pass(0.5f);
    EXPECT_EQ(Told(), "");
}

TEST_F(RepeatButtons, LetGoWhenTheyAreHidden) {
    Finger::Down(Finger::MiddleOf(*pad.Find("Up")));
    // Hiding counts as a release, even though the finger is still down. Showing the pad again must
    // not revive the old press.
    pad.SetActive(false);
    EXPECT_EQ(Told(), "up1 stop1 ");
    Finger::Up();
    pad.SetActive(true);
    Pass(0.5f);
    EXPECT_EQ(Told(), "");
}

TEST_F(RepeatButtons, LeaveTheOtherThumbFree) {
    engine::Input& input = engine::Input::Current();
    float zoomed = 0;
    // Two fingers on the screen could also be taken for a pinch. The sum has to stay 0 until the
    // end of the test.
    input.AddPinch([&](float change) { zoomed += change; });
    pad.Part<ui::Button>("Strike").clicked.Add([](ui::Button&) { told += "strike "; });
    const vec2 up = Finger::MiddleOf(*pad.Find("Up")), strike = Finger::MiddleOf(*pad.Find("Strike"));
    // Moves the second finger and then lets 0.1 seconds go by for the input to take effect.
    const auto touch = [&](vec2 place, bool held) {
        input.Touch(2, place, held);
        Pass(0.1f);
    };
    Finger::Down(up);
    EXPECT_EQ(Told(), "up1 ");
    // The second finger stops the pad while it is down. When it lifts, Strike is clicked and the
    // pad starts anew at 1, because the first finger never left. A slip of 9 still counts as a
    // tap, and the second round shows that all this can be repeated.
    for (int blows = 0; blows < 2; ++blows) {
        touch(strike, true);
        EXPECT_EQ(Told(), "stop1 ");
        touch(strike + vec2(9, 0), true);
        touch(strike, false);
        EXPECT_EQ(Told(), "strike up1 ") << "it is still there";
    }
    // Press and release both come before time passes, and must still give the full stop, strike
    // and start.
    input.Touch(2, strike, true);  // shorter than a frame
    touch(strike, false);
    EXPECT_EQ(Told(), "stop1 strike up1 ");
    Finger::Up();
    Told();

    Finger::Down(up - vec2(0, 100));  // it comes from beside the pad
    Finger::MoveTo(up);
    EXPECT_EQ(Told(), "up1 ");
    touch(strike, true);
    touch(strike, false);
    EXPECT_EQ(Told(), "stop1 strike up1 ");
    Finger::Up();
    Told();

    // If Strike is held first, the pad waits and starts only once that finger has gone.
    touch(strike, true);  // and the other way round
    Finger::Down(up);
    EXPECT_EQ(Told(), "");
    touch(strike, false);
    EXPECT_EQ(Told(), "strike up1 ");
    Finger::Up();
    EXPECT_EQ(Told(), "stop1 ");

    // After half a second the second finger counts as resting, on Strike as well as beside it. The
    // pad then works as if it were alone, even when that finger shifts by 1, and lifting it clicks
    // nothing.
    for (const vec2 place : {strike, strike + vec2(0, 200)}) {  // it only lies there
        touch(place, true);
        Pass(0.5f);
        for (int steps = 0; steps < 2; ++steps) {
            Finger::Down(up);
            Pass(0.1f);
            EXPECT_EQ(Told(), "up1 ");
            touch(place + vec2(steps, 0), true);
            Finger::Up();
            EXPECT_EQ(Told(), "stop1 ");
        }
        touch(place, false);
        EXPECT_EQ(Told(), "");
    }
    touch(strike, true);
    touch(strike, false);
    EXPECT_EQ(Told(), "strike ");

    // Neither acts at first, since the second finger may yet turn out to be a tap. After 0.1 +
    // 0.45 seconds it counts as resting and the pad starts. Lifting it later gives no strike.
    touch(strike, true);  // both come down together, and stay
    Finger::Down(up);
    EXPECT_EQ(Told(), "");
    Pass(0.45f);
    EXPECT_EQ(Told(), "up1 ");
    Finger::Up();
    touch(strike, false);
    EXPECT_EQ(Told(), "stop1 ");
    EXPECT_EQ(zoomed, 0);
}

}  // namespace repeat_button_test
