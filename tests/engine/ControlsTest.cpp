/*
 * Drives buttons, toggles, sliders, text fields and popup lists the way a player does, with a
 * simulated finger and keyboard. A panel is built from markup, its widgets find their handlers by
 * name on the desk component or get lambdas added in code, and the handlers append what they hear
 * to one shared string. Reading that string through Told() also empties it, so an expectation
 * covers just what happened since the last read. Input takes effect as frames run, which is why
 * the helpers let a little time pass after it.
 */
#include "engine/ui/Controls.h"

#include "engine/Input.h"
#include "engine/base/Utf.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "support/UiWorld.h"

namespace controls_test {

using engine::Input;
using engine::Key;
using engine::Object;
using ui::Button;
using ui::ButtonState;

// Shared by the handlers of Desk and by lambdas in the tests. It outlives a test, so the fixture's
// constructor clears it.
std::string told;

// A screen as the game has them: its methods are named by the widgets of its template.
class Desk : public engine::Component {
public:
    // The strings are what click, hold, change and submit refer to in the markup. Renaming one
    // here without the markup leaves a widget that finds no method and just logs a warning.
    static void Describe(engine::ClassInfo& as) {
        as.Method("OnTab", &Desk::OnTab).Method("OnHold", &Desk::OnHold).Method("OnMusic", &Desk::OnMusic);
        as.Method("OnVolume", &Desk::OnVolume).Method("OnName", &Desk::OnName).Method("Fail", &Desk::Fail);
        as.Inline("desk");
    }
    void OnTab(Object& tab) { told += tab.Name() + " "; }
    void OnHold() { told += "hold "; }
    void OnMusic(bool on) { told += on ? "on " : "off "; }
    void OnVolume(float value) { told += engine::NumberText(value) + " "; }
    void OnName(const std::string& name) { told += "\"" + name + "\" "; }
    void Fail() { throw std::runtime_error("broken"); }
};
// Built along with the program's globals, so the type is known before a test parses its first
// <desk/>.
const engine::Registered<Desk> desk{"TestDesk"};

class Controls : public UiWorld {
protected:
    Controls() { told.clear(); }
    // Reads and empties in one step: a second call right after gives "".
    std::string Told() { return std::exchange(told, ""); }
    // Press and release both go in before a frame runs, so these tests also ask that a key which
    // goes down and up between two frames is still noticed.
    void Strike(Key key) {
        Input::Current().Press(key, true);
        Input::Current().Press(key, false);
        Pass(0.04f);
    }
    void Type(std::string_view text) {
        Input::Current().Type(text);
        Pass(0.02f);
    }
};

TEST_F(Controls, ButtonsCallTheScreenAroundThem) {
    engine::log::Capture log;
    const Object& shown = Show(R"(
        <panel><desk/><button name="Tab" click="OnTab" hold="OnHold"/>
          <button name="Bad" at="200 0" click="Fail"/><button name="Lost" at="-200 0" click="Nowhere"/></panel>)");
    Tap("Tab");
    EXPECT_EQ(Told(), "Tab ");
    Hold("Tab");
    EXPECT_EQ(Told(), "hold ") << "a long press is no tap";

    // Three handlers hang on this button: Fail from the markup, a lambda that throws, and one that
    // writes. The first two throw and the third must still be reached, so each failure has to be
    // caught on its own.
    Button& bad = *shown.Find("Bad")->Get<Button>();
    bad.clicked.Add([] { throw std::runtime_error("broken too"); });
    bad.clicked.Add([] { told += "next "; });
    Tap("Bad");
    EXPECT_EQ(Told(), "next ") << "a failure is no matter of the others";
    EXPECT_TRUE(log.Has(engine::log::Level::Error, shown.Path() + "/Bad: Fail: broken"));
    Tap("Lost");
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, shown.Path() + "/Lost: nobody above has the method Nowhere"));
}

struct Shop : engine::Component {
    // CurrentButton() is set just while the handlers run, so it has to be noted in here. After the
    // tap the test finds it null again.
    void Buy(Button& button) {
        ++bought;
        inner = ui::Pointer::Current().CurrentButton() == &button;
    }
    int bought = 0;
    bool inner = false;
};

TEST_F(Controls, AHandlerThatIsAddedOnEveryPageCountsOnce) {
    Button& button = *Show(R"(<panel><button name="Buy"/></panel>)").Find("Buy")->Get<Button>();
    auto& shop = Make("Shop").Add<Shop>();
    // The same object with the same method is one handler, however often it is added: after three
    // rounds one tap gives 1, not 3.
    for (int page = 0; page < 3; ++page) button.clicked.Add(Bind(&shop, &Shop::Buy));
    Tap("Buy");
    EXPECT_EQ(shop.bought, 1);
    EXPECT_TRUE(shop.inner);
    EXPECT_EQ(ui::Pointer::Current().CurrentButton(), nullptr);
}

TEST_F(Controls, AButtonMayEndInItsOwnHandler) {
    Object& shown = Show(R"(<panel><button name="Close" click="OnTab"/><desk/></panel>)");
    // The Ref becomes null when the object ends, whereas the plain reference may not be used after
    // the tap.
    const engine::Ref<Object> popup = &shown;
    // This destroys the panel, and with it the button whose list of handlers is being worked
    // through at that moment.
    shown.Find("Close")->Get<Button>()->clicked.Add([&] { shown.Destroy(); });
    Tap("Close");
    EXPECT_EQ(popup, nullptr);
}

TEST_F(Controls, AButtonThatIsOffShowsItAndGivesNoClick) {
    Object& shown = Show(R"(
        <panel><desk/><button name="Craft" click="OnTab" enabled="false" sprite="plain" disabledSprite="grey">
          <label name="Label"/></button></panel>)");
    Object& craft = *shown.Find("Craft");
    Button& button = *craft.Get<Button>();
    // Both lambdas look the component up again at each call, so they give the present look and not
    // the one at the start.
    const auto sprite = [&] { return craft.Get<ui::Sprite>()->Name(); };
    const auto shade = [&] { return craft.Find("Label")->Get<ui::Label>()->tint.r; };
    EXPECT_EQ(button.State(), ButtonState::Disabled);
    EXPECT_EQ(sprite(), "grey");
    EXPECT_LT(shade(), 0.6f);
    Tap("Craft");
    EXPECT_EQ(Told(), "");

    // Screens are set up while they are hidden.
    shown.SetActive(false);
    button.SetEnabled(true);
    shown.SetActive(true);
    EXPECT_EQ(sprite(), "plain");
    EXPECT_EQ(shade(), 1);
    Tap("Craft");
    EXPECT_EQ(Told(), "Craft ");

    shown.SetActive(false);
    button.SetEnabled(false);
    shown.SetActive(true);
    EXPECT_EQ(sprite(), "grey");
    // The press begins while the button is off and the release comes when it is on. That counts as
    // a click: the earlier "Craft " was already taken out by Told(), so the one expected here is
    // new.
    Finger::Down(Finger::MiddleOf(craft));
    button.SetEnabled(true);
    Finger::Up();
    EXPECT_EQ(Told(), "Craft ") << "it came on while the finger was down";
}

TEST_F(Controls, AButtonKeepsThePictureThatItWasGiven) {
    Object& tab = *Show(R"(<panel><button name="Tab" sprite="off" pressedSprite="down"/></panel>)").Find("Tab");
    auto& sprite = *tab.Get<ui::Sprite>();
    sprite.SetName("on");
    Finger::Down(Finger::MiddleOf(tab));
    EXPECT_EQ(sprite.Name(), "down");
    // The normal picture changes while the pressed one is showing. The release must lead to "new",
    // neither to the "off" of the markup nor to the "on" set directly on the sprite.
    tab.Get<Button>()->SetNormalSprite("new");
    Finger::Up();
    EXPECT_EQ(sprite.Name(), "new");
    Tap("Tab");
    EXPECT_EQ(sprite.Name(), "new");
}

TEST_F(Controls, OneToggleOfAGroupIsOn) {
    // Low and High exclude each other through their common group. Chat has no group and can be
    // switched off by a tap. A child called Checked is active while its toggle is on.
    const Object& shown = Show(R"(
        <panel><desk/>
          <toggle name="Low"  at="-200 0" group="1" value="true" change="OnMusic"><object name="Checked"/></toggle>
          <toggle name="High" group="1" change="OnMusic"><object name="Checked"/></toggle>
          <toggle name="Chat" at="200 0" change="OnMusic"/></panel>)");
    const auto on = [&](const char* name) { return shown.Find(name)->Get<ui::Toggle>()->Value(); };
    EXPECT_FALSE(shown.Find("High/Checked")->Active());
    Tap("High");
    EXPECT_EQ(Told(), "on ") << "the one that goes off is silent";
    EXPECT_TRUE(on("High") && !on("Low"));
    EXPECT_TRUE(shown.Find("High/Checked")->Active() && !shown.Find("Low/Checked")->Active());
    Tap("High");
    EXPECT_TRUE(on("High")) << "one stays on";
    EXPECT_EQ(Told(), "");

    Tap("Chat");
    Tap("Chat");
    EXPECT_EQ(Told(), "on off ");
    // Set without a second argument changes the value silently, so a settings screen can fill in
    // its toggles without setting off their handlers.
    shown.Find("Chat")->Get<ui::Toggle>()->Set(true);
    EXPECT_EQ(Told(), "") << "code that shows a setting doesn't change it";
}

TEST_F(Controls, ASliderFollowsTheFinger) {
    Object& shown = Show(R"(
        <panel><desk/><slider name="Volume" size="300 50" change="OnVolume" value="0.5">
          <sprite name="Fill" size="200 20"/><sprite name="Thumb" size="40 40"/></slider></panel>)");
    auto& slider = *shown.Find("Volume")->Get<ui::Slider>();
    const Object& fill = *shown.Find("Volume/Fill");
    // The track is as long as Fill is in the markup, 200, not the 300 of the slider. At 0.5 the
    // bar is 100 wide and reaches from -100 to 0, which puts its middle at -50.
    EXPECT_EQ(fill.Get<ui::Widget>()->Width(), 100);
    EXPECT_EQ(fill.LocalPosition().x, -50) << "it grows from its left end";
    EXPECT_EQ(Told(), "");

    // 50 of 200 is a quarter, so 0.5 becomes 0.75, and the thumb stands at 0.75 * 200 - 100 = 50.
    Drag("Volume", {50, 0}, 0.02f);
    EXPECT_EQ(Told(), "0.75 ");
    EXPECT_EQ(shown.Find("Volume/Thumb")->LocalPosition().x, 50);
    // Far beyond the left end the value stops at 0. What the handler heard on the way is thrown
    // away below.
    Drag("Volume", {-400, 0});
    EXPECT_EQ(slider.Value(), 0);
    Told();

    // The finger comes down on a slider whose screen has opened in the frame before, and has not started.
    shown.SetActive(false);
    // It lies in the middle of the screen like the first slider, which is hidden so that the
    // finger meets this one. The touch itself tells nothing yet; moving to x = 640, the slider's
    // middle, gives 0.5.
    Object& second = *engine::Scene::Current().Instantiate(
        engine::Template::Parse(R"(<panel><desk/><slider name="New" size="300 50" change="OnVolume"/></panel>)", "Test")
            .get(),
        &root);
    Finger::Down({640 + 75, 360});
    EXPECT_EQ(Told(), "");
    Finger::MoveTo({640, 360});
    EXPECT_EQ(Told(), "0.5 ");
    Finger::Up();
    second.Destroy();

    // NaN compares false with everything, so a plain clamp would let it through. The value was 0
    // and has to be 0 afterwards.
    slider.Set(std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(slider.Value(), 0);
    // 7 is brought down to 1, and Tell::Handlers makes this Set speak to the handler, unlike the
    // one above.
    slider.Set(7, ui::Tell::Handlers);
    EXPECT_EQ(Told(), "1 ");
}

TEST_F(Controls, ATextIsTypedAndSubmitted) {
    Object& shown = Show(R"(
        <panel><desk/><input name="Name" size="200 40" length="8" submit="OnName"><label name="Label" size="180 30"/></input></panel>)");
    auto& field = *shown.Find("Name")->Get<ui::InputField>();
    // What the game sees of the keys: the same Return would open the chat, and the same Escape leave the town.
    struct Game : engine::Component {
        void OnFrame() override {
            returns += Input::Current().KeyDown(Key::Return);
            escapes += Input::Current().KeyDown(Key::Escape);
        }
        int returns = 0, escapes = 0;
    };
    const Game& game = Make("Game").Add<Game>();

    Type("ignored");
    EXPECT_EQ(field.Text(), "") << "without the focus it hears nothing";
    Tap("Name");
    EXPECT_TRUE(field.HasFocus());
    // Exactly eight UTF-16 units: one for the syllable, one for the space, three for "fen" and
    // three for "[a]". The field is full now, so "bcd" is refused.
    Type("늪 fen[a]");
    EXPECT_EQ(field.Text(), "늪 fen[a]");
    EXPECT_EQ(shown.Find("Name/Label")->Get<ui::Label>()->Text(), "늪 fen[a]");
    Type("bcd");
    EXPECT_EQ(field.Text(), "늪 fen[a]") << "eight units at most";
    Strike(Key::Backspace);
    Strike(Key::Backspace);
    // Two backspaces leave six units, and the emoji, a surrogate pair, fills the last two.
    Type("😀");
    EXPECT_EQ(field.Text(), "늪 fen[😀") << "this one counts as two";
    // Home and Delete take away the syllable, which leaves seven units. Right steps over the
    // space, the line break is dropped, and x goes in as the eighth unit.
    Strike(Key::Home);
    Strike(Key::Delete);
    Strike(Key::Right);
    Type("\nx");
    EXPECT_EQ(field.Text(), " xfen[😀");

    // A touch elsewhere takes the focus but submits nothing: Told() further down holds one
    // submission, the one by Return.
    Finger::Down({5, 5});
    Finger::Up();
    EXPECT_FALSE(field.HasFocus());
    Tap("Name");
    Strike(Key::Return);
    EXPECT_EQ(Told(), "\" xfen[😀\" ");
    EXPECT_EQ(game.returns, 0);
    EXPECT_FALSE(field.HasFocus());
    // Without the focus the same key reaches the game and no longer submits.
    Strike(Key::Return);
    EXPECT_EQ(game.returns, 1);
    EXPECT_EQ(Told(), "");

    Tap("Name");
    Strike(Key::Escape);
    EXPECT_EQ(game.escapes, 0);
    EXPECT_FALSE(field.HasFocus());
    EXPECT_EQ(field.Text(), " xfen[😀");
    Strike(Key::Escape);
    EXPECT_EQ(game.escapes, 1);
    EXPECT_EQ(Told(), "");
}

TEST_F(Controls, AFieldHasWhatIsBeingComposed) {
    Object& shown = Show(R"(
        <panel><desk/><input name="Name" size="200 40" submit="OnName"><label name="Label"/></input>
          <input name="Other" at="0 100"/><button name="Confirm" at="0 -100"/></panel>)");
    auto& field = *shown.Find("Name")->Get<ui::InputField>();
    shown.Find("Confirm")->Get<Button>()->clicked.Add([&] { told += field.Text(); });
    Input& input = Input::Current();
    const auto compose = [&](std::string_view text) {
        input.Compose(text);
        Pass(0.02f);
    };
    // The line isn't in the markup. It is seen under the label while a syllable is being composed
    // and hidden once the syllable is typed.
    const auto line = [&] { return shown.Find("Name/Label/Line")->Get<ui::Widget>(); };

    Tap("Name");
    // Each composition replaces the one before, so three steps leave one syllable and not three.
    for (const char* syllable : {"ㄱ", "기", "길"}) compose(syllable);
    EXPECT_EQ(shown.Find("Name/Label")->Get<ui::Label>()->Text(), "길");
    EXPECT_TRUE(line()->IsVisible());
    Strike(Key::Left);
    compose("");
    Type("길");
    EXPECT_FALSE(line()->IsVisible());
    Strike(Key::Home);
    compose("ㅎ");
    // The end of one syllable, its text and the start of the next arrive with no frame between
    // them. They must be taken in this order, or the new one would not stand behind 홍 and before
    // 길.
    input.Compose("");
    input.Type("홍");
    compose("ㄷ");
    EXPECT_EQ(field.Text(), "홍ㄷ길") << "at the caret";

    // Ways to leave the field with a syllable unfinished. With each of them the syllable must
    // become ordinary text.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"a button", [] { Tap("Confirm"); }},
        {"Return", [&] { Strike(Key::Return); }},
        {"another field", [] { Tap("Other"); }},
        {"the field itself", [] { Tap("Name"); }},
        {"the screen", [&] { shown.SetActive(false), shown.SetActive(true); }},
    };
    for (const auto& [what, end] : ends) {
        field.SetText("");
        field.SetFocus(true);
        compose("동");
        end();
        EXPECT_EQ(field.Text(), "동") << what;
        Tap("Name");
        Type("a");
        // The syllable plus "a" makes two units. A syllable that was lost or entered twice would
        // give another length, wherever the tap has put the caret.
        EXPECT_EQ(engine::Length16(field.Text()), 2) << what << ": " << field.Text();
    }
    // The button's handler already finds the finished text, and Return submits it in quotes. The
    // other three ways tell nothing.
    EXPECT_EQ(Told(), "동\"동\" ");
}

TEST_F(Controls, AFieldThatIsHiddenLosesTheFocusAndASecretStaysOne) {
    Object& shown =
        Show(R"(<panel><input name="Word" secret="true"><label name="Label" size="90 30"/></input></panel>)");
    auto& field = *shown.Find("Word")->Get<ui::InputField>();
    field.SetFocus(true);
    Type("abc");
    EXPECT_EQ(field.Text(), "abc");
    EXPECT_EQ(shown.Find("Word/Label")->Get<ui::Label>()->Text(), "•••");
    shown.SetActive(false);
    shown.SetActive(true);
    EXPECT_EQ(ui::Pointer::Current().Focus(), nullptr);
}

class Lists : public Controls {
protected:
    // Hides the fixture's Make that creates objects. The data of an item is ten times its number,
    // so "Item 2" carries "20".
    ui::PopupList& Make(int count) {
        Object& shown = Show(R"(<panel><list name="List" size="240 50"><label name="Label"/></list></panel>)");
        auto& list = *shown.Find("List")->Get<ui::PopupList>();
        for (int i = 0; i < count; ++i) list.AddItem("Item " + std::to_string(i), std::to_string(i * 10));
        return list;
    }
};

TEST_F(Lists, TellTheirHandlersAtOnceAndAlways) {
    ui::PopupList& list = Make(3);
    EXPECT_EQ(list.Value(), "Item 0") << "never set, it shows its first item";
    EXPECT_EQ(list.Data(), "0");
    EXPECT_EQ(list.Host().Find("Label")->Get<ui::Label>()->Text(), "Item 0");

    ui::PopupList& other = Make(2);
    // Choosing in one list sets the other from inside the handler. Current() must name the inner
    // list meanwhile and go back to the outer one afterwards, which gives "Item 1(other)".
    list.changed.Add([&] {
        told += ui::PopupList::Current()->Value() + "(";
        if (list.Index() == 1) other.SetValue("Item 1");
        told += ui::PopupList::Current() == &list ? ")" : "?";
    });
    other.changed.Add([&] { told += ui::PopupList::Current() == &other ? "other" : "?"; });
    list.SetValue("Item 1");
    EXPECT_EQ(Told(), "Item 1(other)") << "each handler sees its own list, also after a nested one";
    list.SetValue("Item 2");
    // Setting the same value again calls the handlers again, unlike a tap on a toggle that is
    // already on.
    list.SetValue("Item 2");
    EXPECT_EQ(Told(), "Item 2()Item 2()");
    EXPECT_EQ(ui::PopupList::Current(), nullptr);

    engine::log::Capture log;
    // An unknown name leaves the choice as it was and calls nobody.
    list.SetValue("nothing of this name");
    EXPECT_EQ(Told(), "");
    EXPECT_EQ(list.Index(), 2);
    list.ClearItems();
    EXPECT_EQ(list.Index(), -1);
    EXPECT_EQ(list.Data(), "");
}

TEST_F(Lists, OpenAndLetOneChoose) {
    ui::PopupList& list = Make(300);
    // Number 300 shares its name with number 1, whose data is "10". A choice that went by name
    // could not tell them apart.
    list.AddItem("Item 1", "another");
    Tap("List");
    runtime.Frame(0.02f);
    const Object& grid = *engine::Scene::Current().Find("Grid");
    EXPECT_EQ(grid.ChildCount(), 301);
    Tap(*grid.Child(2));
    EXPECT_EQ(list.Index(), 2);
    Pass(0.1f);
    EXPECT_EQ(engine::Scene::Current().Find("Grid"), nullptr);

    list.SetIndex(300);
    EXPECT_EQ(list.Data(), "another") << "two items may have one name";
    Tap("List");
    Pass(0.1f);
    Tap(*engine::Scene::Current().Find("Grid")->Child(300));  // it is in sight
    Pass(0.1f);
    EXPECT_EQ(list.Data(), "another");

    Tap("List");
    Pass(0.1f);
    Finger::Down({5, 5});
    Finger::Up();
    Pass(0.1f);
    EXPECT_EQ(engine::Scene::Current().Find("Grid"), nullptr) << "a tap beside it closes it";
    list.SetEnabled(false);
    Tap("List");
    EXPECT_EQ(engine::Scene::Current().Find("Grid"), nullptr);
}

}  // namespace controls_test
