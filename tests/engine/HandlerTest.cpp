/*
 * Checks how handlers compare, when they fall silent and what they survive being done to them
 * during a call. Listeners append what they hear to a list owned by the fixture, and the tests
 * read from it who was called. Targets end in several ways, by deletion, by an explicit destructor
 * call and by Vanish, while handlers or references to them still exist.
 */
#include "engine/base/Handler.h"

#include <gtest/gtest.h>

#include <new>

namespace handler_test {

using engine::Bind;
using Handler = engine::Handler<void(int, const std::string&)>;

class Listener : public engine::Target {
public:
    explicit Listener(std::vector<std::string>& lines) : _lines(lines) {}
    void Both(int number, const std::string& text) { _lines.push_back(text + std::to_string(number)); }
    void One(int number) { _lines.push_back(std::to_string(number)); }
    void None() { _lines.push_back("none"); }

private:
    // A reference to the fixture's list, so the lines outlive the listener that wrote them.
    std::vector<std::string>& _lines;
};
class Screen : public Listener {
public:
    using Listener::Listener;
    Handler Mine() { return Bind(this, &Screen::None); }
};

void Free(int) {}
void Other(int) {}

class HandlerTest : public testing::Test {
protected:
    std::vector<std::string> told;
    using Lines = std::vector<std::string>;
};

TEST_F(HandlerTest, TwoAreOneWhenTheyCallTheSameMethodOfTheSameTarget) {
    Screen a(told), b(told);
    const Handler free = &Free, method = Bind(&a, &Screen::One);
    const auto lambda = [](int) {};
    // Each conversion of the lambda makes a separate handler; only copying a handler gives an
    // equal one.
    const Handler lambdaOnce = lambda, lambdaAgain = lambda, lambdaCopy = lambdaOnce;
    struct {
        const char* what;
        Handler left, right;
        bool same;
    } cases[] = {
        {"method and target", method, Bind(&a, &Screen::One), true},
        {"bound as the base class", a.Mine(), Bind(static_cast<Listener*>(&a), &Listener::None), true},
        {"another target", method, Bind(&b, &Screen::One), false},
        {"another method", method, Bind(&a, &Screen::Both), false},
        {"another method of the same type", Bind(&a, &Screen::None), method, false},
        {"function", free, &Free, true},
        {"another function", free, &Other, false},
        {"a copy of a lambda's handler", lambdaOnce, lambdaCopy, true},
        {"the same lambda twice", lambdaOnce, lambdaAgain, false},
        {"nothing", Handler(), nullptr, true},
        {"something and nothing", method, nullptr, false},
    };
    for (const auto& c : cases) EXPECT_EQ(c.left == c.right, c.same) << c.what;
}

TEST_F(HandlerTest, IsSilentOnceItsTargetHasGone) {
    auto listener = std::make_unique<Listener>(told);
    int questions = 0;
    const Handler both = Bind(listener.get(), &Listener::Both);
    // The lambda would answer false for its first hundred calls, so the true expected after the
    // reset has to come from the handler itself. The counter staying at 1 shows that the lambda
    // did not run again.
    const engine::Handler<bool()> question = Bind(listener.get(), [&] { return ++questions > 100; });
    both(1, "a");
    EXPECT_FALSE(question());
    listener.reset();
    both(2, "b");
    EXPECT_TRUE(question()) << "no answer is a yes";
    EXPECT_EQ(told, Lines{"a1"});
    EXPECT_EQ(questions, 1);
}

TEST_F(HandlerTest, ANewListenerInTheMemoryOfADeadOneIsHeard) {
    // Placement new puts both listeners at the same address, so a comparison of pointers alone
    // would take the second for the first.
    alignas(Listener) std::byte memory[sizeof(Listener)];
    engine::Handlers<int> happening;
    auto* first = new (memory) Listener(told);
    happening.Add(Bind(first, &Listener::One));
    first->~Listener();
    auto* second = new (memory) Listener(told);
    // True means that the dead listener's entry, with the same address and method, does not count
    // as a duplicate.
    EXPECT_TRUE(happening.Add(Bind(second, &Listener::One)));
    happening(7);
    EXPECT_EQ(told, Lines{"7"});
    second->~Listener();
}

TEST_F(HandlerTest, ThoseWhoJoinOrLeaveWhileItIsToldCountFromTheNextTimeOn) {
    engine::Handlers<int> happening;
    Listener early(told), late(told);
    const engine::Handler<void(int)> lateOne = Bind(&late, &Listener::One);
    // In the first round this removes itself and the listener still to come, and adds another.
    // That round still tells "none"; the second tells only the late listener, which writes "2".
    engine::Handler<void(int)> change = [&](int) {
        EXPECT_TRUE(happening.Remove(change));
        EXPECT_TRUE(happening.Remove(Bind(&early, &Listener::None)));
        EXPECT_TRUE(happening.Add(lateOne));
    };
    happening.Add(change);
    EXPECT_TRUE(happening.Add(Bind(&early, &Listener::None)));
    EXPECT_FALSE(happening.Add(Bind(&early, &Listener::None))) << "each once";
    happening(1);
    EXPECT_EQ(std::exchange(told, {}), Lines{"none"});
    happening(2);
    EXPECT_EQ(told, Lines{"2"});
    EXPECT_FALSE(happening.Remove(change));
}

TEST_F(HandlerTest, MayBeReplacedByTheVeryCallThatItMakes) {
    // The text is captured by value and lives in the lambda. Clearing the handler must not destroy
    // the lambda while it runs, because the line after it still reads the text.
    Handler handler = [&, text = std::string(100, 'x')](int) {
        handler = nullptr;
        told.push_back(text.substr(0, 2));
    };
    handler(1, "");
    EXPECT_EQ(told, Lines{"xx"});
    EXPECT_FALSE(handler);
}

TEST_F(HandlerTest, ATargetThatHasVanishedCannotBeTakenHoldOfAgain) {
    struct Dying : engine::Target {
        using Target::Vanish;
    } target;
    // One reference is taken before Vanish and one after it. The object stays in scope throughout,
    // so both must turn out null although its address is still valid.
    const engine::Ref<Dying> before = &target;
    target.Vanish();
    const engine::Ref<Dying> after = &target;
    EXPECT_EQ(before, nullptr);
    EXPECT_EQ(after, nullptr) << "its memory may live on until the end of the frame";
}

}  // namespace handler_test
