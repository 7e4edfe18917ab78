/*
 * Feeds touches, mouse buttons, keys and text into the input and checks what the game sees of
 * them, frame by frame. Several events may be reported before a frame runs, and the input spreads
 * them over as many frames as are needed to show them. A component notes the state in its frame
 * hook, and Frames hands over the notes taken since its last call.
 */
#include "engine/Input.h"

#include "support/FreshWorld.h"

namespace input_test {

using engine::Input;
using engine::Key;

// Writes down what the hooks of each frame see: the pointer (d: went down, h: held, u: went up), the text, the key.
class Eye : public engine::Component {
public:
    void OnFrame() override {
        const Input& input = Input::Current();
        std::string line;
        if (input.PointerDown()) line += 'd';
        if (input.PointerHeld()) line += 'h';
        if (input.PointerUp()) line += 'u';
        line += input.Typed();
        if (input.KeyTyped(Key::Backspace)) line += '<';
        seen += line + '|';
        place = input.PointerPosition();
        touches = input.TouchCount();
    }
    // Each frame adds one part that ends in '|': "dh|u||" is a press, a release and a frame
    // without anything.
    std::string seen;
    vec2 place{0};
    int touches = 0;
};

class Inputs : public FreshWorld {
protected:
    std::string Frames(int count) {
        for (int i = 0; i < count; ++i) runtime.Frame(0.02f);
        return std::exchange(eye.seen, "");
    }
    Input& input = Input::Current();
    Eye& eye = Make("eye").Add<Eye>();
};

TEST_F(Inputs, ATapShorterThanAFrameIsSeenAsAPressAndARelease) {
    // All four events are reported before the first frame, yet each press and each release gets
    // its own: two taps take four frames, and the fifth is empty.
    for (int i = 0; i < 2; ++i) {
        input.Touch(1, {10, 20}, true);
        input.Touch(1, {10, 20}, false);
    }
    EXPECT_EQ(Frames(5), "dh|u|dh|u||");
    input.Press(0, true);
    input.Press(0, false);
    EXPECT_EQ(Frames(1), "dh|");
    EXPECT_EQ(eye.touches, 1) << "a held mouse button is a touch";
    EXPECT_EQ(Frames(2), "u||");
    input.Press(7, true);
    EXPECT_EQ(Frames(1), "|") << "a mouse may have more buttons than the game";
}

TEST_F(Inputs, APressIsSeenWhereItWasMade) {
    // The mouse tells its place and its button in two calls, a finger in one; both must give the
    // same frames.
    const std::function<void(vec2, bool)> pointers[] = {
        [&](vec2 place, bool held) { input.Point(place), input.Press(0, held); },
        [&](vec2 place, bool held) { input.Touch(1, place, held); },
    };
    for (const auto& point : pointers) {  // a flick within a frame
        point({10, 20}, true);
        point({90, 20}, true);
        point({90, 20}, false);
        EXPECT_EQ(Frames(1), "dh|");
        EXPECT_EQ(eye.place, vec2(10, 20));
        EXPECT_EQ(Frames(2), "u||") << "nobody needs a frame for the way";
        EXPECT_EQ(eye.place, vec2(90, 20));
    }
}

TEST_F(Inputs, TheFingerThatStaysAfterAPinchPressesNothing) {
    float scale = 1;
    // The fingers go from 100 to 200 units apart, so the scale is doubled, from 1 to 2.
    input.AddPinch([&](float change) { scale *= 1 + change; });
    input.Touch(1, {100, 100}, true);
    input.Touch(2, {200, 100}, true);
    EXPECT_EQ(Frames(3), "dh|h|h|");
    input.Touch(2, {300, 100}, true);
    EXPECT_EQ(Frames(1), "h|");
    EXPECT_FLOAT_EQ(scale, 2);

    // Lifting the first finger ends the press though the second still rests. Its move to 310 then
    // changes neither the place nor the scale, and only a touch made after both have been lifted
    // presses again.
    input.Touch(1, {100, 100}, false);
    input.Touch(2, {310, 100}, true);
    EXPECT_EQ(Frames(2), "u||");
    EXPECT_EQ(eye.touches, 1);
    EXPECT_EQ(eye.place, vec2(100, 100));
    input.Touch(2, {310, 100}, false);
    input.Touch(1, {50, 60}, true);
    EXPECT_EQ(Frames(1), "dh|");
    EXPECT_EQ(eye.place, vec2(50, 60));
    EXPECT_FLOAT_EQ(scale, 2);
}

TEST_F(Inputs, TextAndKeysKeepTheirOrder) {
    input.Type("ab");
    input.Press(Key::Backspace, true);
    input.Press(Key::Backspace, false);
    input.Type("c");
    // The component writes a frame's text before its key, so the "c" typed after Backspace has to
    // wait for the next frame; otherwise the order would be lost.
    EXPECT_EQ(Frames(3), "ab<|c||");
}

TEST_F(Inputs, AHeldKeyRepeatsAfterAWhile) {
    input.Press(Key::Backspace, true);
    // 18 frames of 0.02 s are 0.36 s, too short for the first repeat.
    EXPECT_EQ(Frames(18), "<||||||||||||||||||");
    const std::string later = Frames(50);
    // 50 frames are one second, so 25 repeats mean one in every second frame.
    EXPECT_NEAR(std::count(later.begin(), later.end(), '<'), 25, 2);
}

}  // namespace input_test
