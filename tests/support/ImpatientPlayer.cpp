/*
 * Plays the whole game by chance, with touches, drags, the back key and a turning screen, over a
 * line that is late or fails. Step looks at what is on top, a popup, a floor or the hub, and acts
 * on it. Time passes through PlainFrame, which first runs the line and then the engine; Frame may
 * fidget before that. GoHome sets _calm, which stops new mischief, and finds the way back to the
 * World. After a test failure IsOver ends the loops, and Story tells the last things he did.
 */
#include "support/ImpatientPlayer.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <thread>

#include "account/mail/Mailbox.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/files/Localization.h"
#include "engine/net/Http.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Label.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/NetworkManager.h"
#include "shell/scenes/SpotUI.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/GameServerFixture.h"
#include "support/ScriptedPlayer.h"
#include "support/Touch.h"
#include "units/Prop.h"
#include "units/Unit.h"

using engine::Object;

namespace {

constexpr float LONGEST_WAIT = 60;  // seconds: a night at the inn, or many requests on a bad line
// Counted in rounds of GoHome, not in frames.
constexpr int LONGEST_WAY_HOME = 150;
constexpr int FIDGETS = 4;  // in a hundred frames

vec2 ScreenSize() { return {engine::Screen::Current().Width(), engine::Screen::Current().Height()}; }

// Clamping changes only a place outside, so the edges still count as on the screen.
bool IsOnScreen(vec2 place) { return place == glm::clamp(place, vec2(0), ScreenSize()); }

// All that listens to a finger there, whatever may lie over it.
std::vector<Object*> TouchablesIn(const Object& within) {
    std::vector<Object*> found;
    for (engine::BoxCollider* collider : within.GetAllInChildren<engine::BoxCollider>()) {
        Object& object = collider->Host();
        const bool listens = std::ranges::any_of(object.Components(), [](const auto& component) {
            return component->Running() && dynamic_cast<ui::Touchable*>(component.get());
        });
        // A collider alone isn't enough: a running component must take touches, and the middle,
        // where the finger goes, must be on the screen.
        if (listens && IsOnScreen(Finger::MiddleOf(object))) found.push_back(&object);
    }
    return found;
}

// The things there that open a screen.
std::vector<Prop*> StallsOn(const StageInstance& floor) {
    using enum ActorDescriptor::ActorType;
    constexpr ActorDescriptor::ActorType kinds[] = {BOARD, BLACK_MARKET, CRYSTAL_BOX, PORTAL};
    std::vector<Prop*> stalls;
    for (const auto& prop : floor.Props())
        if (prop && std::ranges::count(kinds, prop->Desc()->_type)) stalls.push_back(prop);
    return stalls;
}

// The two buttons that end the game at once, and that he meets all the time.
bool EndsTheGame(const Object* button) {
    // No button, or one outside of an alert, ends nothing. The first case goes by the button's own
    // text, the second by the question that the alert asks.
    const AlertPopup* alert = button ? button->GetInParents<AlertPopup>() : nullptr;
    const ui::Label* label = alert ? button->Find<ui::Label>("Label") : nullptr;
    if (!label) return false;
    return label->Text() == engine::Localized("QUIT") ||
           (button->Name() == "ConfirmButton" &&
            alert->Part<ui::Label>("Background/Label").Text() == engine::Localized("EXIT_LABEL"));
}

}  // namespace

ImpatientPlayer::ImpatientPlayer(GameServerFixture& server, unsigned seed)
    : _manager(*SceneManagerGame::Instance()), _server(server), _dice(seed) {
    _manager.UpdateRotationSettings(0, true);
}

// RunLine leaves the line stalled between frames, and whoever uses it next would get no answers.
ImpatientPlayer::~ImpatientPlayer() { engine::Http::Current().stalled = false; }

void ImpatientPlayer::Play(int steps) {
    for (; steps > 0 && !IsOver(); --steps) Step();
}

bool ImpatientPlayer::GoHome() {
    // From here on there are no fidgets, second touches, new delays or new failures. Failures
    // already ordered still have to be used up.
    _calm = true;
    for (int steps = 0; steps < LONGEST_WAY_HOME && !IsOver(); ++steps) {
        Pass(0.5f);
        AwaitHisTurn();
        // Popups go first, then the place, then the line. He is home only in the World, with no
        // popup, no failures left and no open request.
        if (PopupBase* popup = Top())
            LeavePopup(*popup);
        else if (Place() != "World")
            PressBack();
        else if (_losses > 0)
            Mailbox::Instance().SendToCheckNewMails({});  // the line mends only by use
        else if (!NetworkManager::Instance()->HasRequests())
            return true;
    }
    // True as well when the game has quit or the test has failed; false when the rounds ran out.
    return IsOver();
}

// On purpose

void ImpatientPlayer::Step() {
    // Half of the steps start without a frame in between.
    Pass(Chance(50) ? 0.4f : 0);
    AwaitHisTurn();
    if (PopupBase* popup = Top())
        UsePopup(*popup);
    else if (StageInstance* floor = Floor())
        UseFloor(*floor);
    else
        UseHub();
}

void ImpatientPlayer::AwaitHisTurn() {
    for (float waited = 0; _manager.IsWaiting() && !IsOver(); waited += Frame())
        ASSERT_LT(waited, LONGEST_WAIT) << "the wait doesn't end";
}

void ImpatientPlayer::UsePopup(PopupBase& popup) {
    Object& screen = popup.Host();
    // The title is compared too, so another popup of this category isn't taken for the question.
    const bool asksWhetherToLeave = popup.CategoryId() == SceneManagerGame::STAGE_EXIT_CATEGORY &&
                                    screen.Part<ui::Label>("Background/TitleLabel").Text() == engine::Localized("EXIT");
    if (asksWhetherToLeave && Chance(85)) return PressBack();
    if (Chance(_manager.IsPlayingEventScene() ? 50 : 18)) return LeavePopup(popup);
    // Filled in before the buttons below are tried, with a name from Al0 to Al99.
    if (auto* field = screen.GetInChildren<ui::InputField>(); field && field->Running())
        field->SetText("Al" + std::to_string(Below(100)));
    // Each name has its own even chance: with both buttons there, the first gets 50 in a hundred,
    // the second 25, and 25 go on to the rest.
    for (const char* onwards : {"ConfirmButton", "UseButton"})
        if (Chance(50) && TouchNamed(screen, onwards)) return;
    // Buttons, and cells with something in them.
    auto useful = TouchablesIn(screen);
    // A cell is judged by its content alone. Fades, backgrounds and the close button are taken
    // out, since leaving is up to LeavePopup.
    std::erase_if(useful, [](const Object* object) {
        const auto* cell = object->Get<ItemSlotUI>();
        return cell ? !cell->Desc()
                    : object->Get<PopupFade>() || object->Get<PopupBackground>() || object->Name() == "CloseButton";
    });
    if (useful.empty()) return LeavePopup(popup);
    Touch(*useful[Below(useful.size())]);
}

// Tries the ways out in turn and touches anything when none is taken. The popup may still be open
// afterwards; GoHome then comes back to it.
void ImpatientPlayer::LeavePopup(PopupBase& popup) {
    Object& screen = popup.Host();
    if (screen.Get<AlertPopup>() && Chance(70) && TouchNamed(screen, "ConfirmButton")) return;
    if (popup.CanUseBackButton()) return PressBack();
    for (const char* out : {"SkipButton", "CancelButton"})
        if (Chance(70) && TouchNamed(screen, out)) return;
    TouchAny(screen);
}

void ImpatientPlayer::UseHub() {
    // In the place "Town" this is "TownUI(Clone)".
    const Object& hub = _manager.UIRoot()->Part(Place() + "UI(Clone)");
    EXPECT_TRUE(hub.Part("ControlPanel/MainHud").ActiveInScene()) << "the buttons are gone";
    const auto spots = hub.GetAllInChildren<SpotUI>(false);
    if (Chance(65)) return Visit(spots.at(Below(spots.size()))->Host());
    if (Place() == "Town" && Chance(40)) return PressBack();
    TouchAny(hub.Part("ControlPanel"));
}

void ImpatientPlayer::Visit(Object& spot) {
    // The drag runs frames in which the spot may vanish, so it is looked at again before the
    // touch.
    const engine::Ref<Object> goal = &spot;
    const vec2 middle = ScreenSize() / 2.f;
    // Drags by the way from the spot to the middle: with the middle at (400, 200) and the spot at
    // (1000, 200), the finger goes 600 to the left.
    if (const vec2 place = Finger::MiddleOf(spot); !IsOnScreen(place)) Touch(middle, middle - place);
    if (goal && goal->ActiveInScene()) Touch(*goal);
}

void ImpatientPlayer::UseFloor(StageInstance& floor) {
    if (Chance(4)) return PressBack();
    if (Unit* hero = floor.Player(); hero && hero->IsAlive() && Chance(10)) hero->SetHp(1);  // he takes no care
    if (Chance(35) && floor.StageUI()) return TouchAny(*floor.StageUI());
    Say("plays some turns");
    ScriptedPlayer hero;
    int moves = 1 + Below(15);
    // The scripted player's frames come from here, so fidgets and the bad line go on while it
    // plays.
    hero.frame = [this] { return Frame(); };
    // Counts by reference, so the longer errand set below still applies. With 3 moves the fourth
    // call says stop.
    hero.until = [&] { return --moves < 0; };
    hero.leavesPopups = true;
    if (const auto stalls = StallsOn(floor); !stalls.empty() && Chance(floor.IsPub() ? 100 : 30)) {
        hero.errand = stalls[Below(stalls.size())];
        // The way to a stall takes longer: 4 to 60 moves in place of 1 to 15.
        moves *= 4;
    }
    EXPECT_NE(hero.Play(), ScriptedPlayer::End::STUCK) << hero.Story() << hero.Picture();
}

// In haste

void ImpatientPlayer::Fidget() {
    Say("fidgets:");
    // One throw for all: 55 in a hundred touch a thing, 10 any place, 10 drag, 15 press back and
    // 10 turn the device.
    const int whim = Below(100);
    if (whim < 55) return TouchAny(*_manager.UIRoot());
    if (whim < 65) return Touch(Anywhere());
    if (whim < 75) {
        const vec2 from = Anywhere();
        return Touch(from, Anywhere() - from, 0.2f);
    }
    if (whim < 90) return PressBack();
    Turn();
}

void ImpatientPlayer::Turn() {
    Say("turns the device");
    engine::Screen& screen = engine::Screen::Current();
    screen.Resize(screen.Height(), screen.Width());
}

// The finger and the key

void ImpatientPlayer::TouchAny(const Object& within) {
    const auto all = TouchablesIn(within);
    // With nothing to touch the finger still comes down somewhere.
    if (all.empty()) return Touch(Anywhere());
    Object& any = *all[Below(all.size())];
    Touch(any, Chance(5) ? 0.7f : 0);
}

bool ImpatientPlayer::TouchNamed(const Object& within, const char* name) {
    const auto all = TouchablesIn(within);
    const auto named = std::ranges::find(all, name, &Object::Name);
    if (named != all.end()) Touch(**named);
    // The list is a local copy of pointers, so this holds even if the touch has destroyed the
    // object. Callers try their next name on false.
    return named != all.end();
}

void ImpatientPlayer::Touch(Object& object, float seconds) {
    // Taken before the touch, which may destroy the object; the second touch goes to the place and
    // not to the object.
    const vec2 place = Finger::MiddleOf(object);
    Touch(place, vec2(0), seconds);
    if (!_calm && Chance(15)) Touch(place);  // twice, to be sure
}

void ImpatientPlayer::Touch(vec2 from, vec2 way, float seconds) {
    engine::Input& input = engine::Input::Current();
    ui::Pointer& pointer = ui::Pointer::Current();
    input.Touch(1, from, true);
    // Plain frames throughout, for a fidget in Frame would start another touch in the middle of
    // this one.
    PlainFrame();
    const Object* hit = pointer.HitObject();
    Say((way == vec2(0) ? "touches " : "drags ") + (hit ? hit->Path() : "what is gone"));
    if (way != vec2(0)) {
        input.Touch(1, from + way, true);
        PlainFrame();
    }
    while (seconds > 0) seconds -= PlainFrame();
    // Has to come before the finger is lifted, so that the release doesn't press a button that
    // quits.
    if (EndsTheGame(pointer.LastHitObject())) pointer.ForgetTouch();
    input.Touch(1, from + way, false);
    PlainFrame();
}

void ImpatientPlayer::PressBack() {
    Say("presses back");
    // A frame after each half, so the engine sees the key go down and come up.
    for (const bool held : {true, false}) {
        engine::Input::Current().Press(engine::Key::Escape, held);
        PlainFrame();
    }
}

// Time and the line

void ImpatientPlayer::Pass(float seconds) {
    while (seconds > 0) seconds -= Frame();
}

float ImpatientPlayer::Frame() {
    if (!_calm && Chance(FIDGETS)) Fidget();
    return PlainFrame();
}

float ImpatientPlayer::PlainFrame() {
    // Mostly 8 to 47 ms; one time in four the range goes up to 200 ms.
    const float seconds = static_cast<float>(8 + Below(Chance(25) ? 193 : 40)) / 1000;
    RunLine(seconds);
    // Read after the line has run and before the frame, so a request answered just now no longer
    // counts.
    const bool mustWait = NetworkManager::Instance()->HasForegroundRequests();
    engine::Runtime::Current().Frame(seconds);
    if (mustWait) CheckWhoTakesTheTouch();
    return seconds;
}

// Answers come between the frames, as soon as the line allows.
void ImpatientPlayer::RunLine(float seconds) {
    engine::Http& line = engine::Http::Current();
    // The delay runs down only while something is under way. Until it is over, the line stays
    // stalled and nothing arrives.
    if (!line.IsBusy() || (_late -= seconds) > 0) return void(line.stalled = true);
    // Opens the line until at least one answer is handed over. This waits in real time, while the
    // game's clock stands still.
    line.stalled = false;
    while (line.Deliver() == 0) std::this_thread::sleep_for(std::chrono::microseconds(200));
    line.stalled = true;
    // Each opening uses up one of the ordered failures.
    _losses = std::max(0, _losses - 1);
    if (_calm) return;

    // Three times in ten the next answer is held back, for less than 3 s of game time.
    _late = Chance(30) ? static_cast<float>(Below(3000)) / 1000 : 0;
    // New failures are ordered only when nothing is under way and the earlier ones are used up, so
    // _losses stays in step with the server.
    if (line.IsBusy() || _losses > 0 || !Chance(15)) return;
    _losses = 1 + Below(4);  // from three on he is asked
    Say(fmt::format("the line will fail {} times", _losses));
    _server.Cause({.times = _losses, .status = Chance(30) ? 500 : 200, .cut = true});
}

// While a foreground request is open, a touch may meet nothing, the WaitPopup, or an alert that
// the back key can't close. All else is a failure of the test.
void ImpatientPlayer::CheckWhoTakesTheTouch() {
    const Object* hit = ui::Pointer::Current().HitObject();
    if (!hit || hit->Name() == "WaitPopup") return;
    const AlertPopup* alert = hit->GetInParents<AlertPopup>();
    EXPECT_TRUE(alert && !alert->CanUseBackButton()) << hit->Path() << " is in reach while a request is open";
}

// Where he is

PopupBase* ImpatientPlayer::Top() const {
    for (const auto& screen : _manager.UIRoot()->Children())
        if (_manager.IsTopModal(screen.get())) return screen->Get<PopupBase>();
    return nullptr;
}

StageInstance* ImpatientPlayer::Floor() const {
    // In a scene that isn't a Stage the cast gives null, and Step turns to the hub.
    const auto* stage = dynamic_cast<Stage*>(_manager.CurrentScene());
    return stage ? stage->CurrentStageInstance() : nullptr;
}

const std::string& ImpatientPlayer::Place() const { return _manager.State().ActiveStateName(); }

bool ImpatientPlayer::IsOver() const { return engine::Runtime::Current().Quitting() || testing::Test::HasFailure(); }

vec2 ImpatientPlayer::Anywhere() {
    // In thousandths of the screen: 250 and 500 on 800 by 400 give (200, 200). The braces fix the
    // order of the two throws.
    const vec2 part{Below(1000), Below(1000)};
    return ScreenSize() * part / 1000.f;
}

void ImpatientPlayer::Say(const std::string& what) {
    // Nothing is added after a failure, so the story ends with what led up to it.
    if (testing::Test::HasFailure()) return;
    _story.push_back(fmt::format("{:.2f} {}: {}", engine::Clock::Current().RealNow(), Place(), what));
    if (std::getenv("TELL")) std::puts(_story.back().c_str());
    // Keeps the last 40 entries.
    if (_story.size() > 40) _story.pop_front();
}

std::string ImpatientPlayer::Story() const {
    std::string all;
    for (const std::string& line : _story) all += line + "\n";
    return all;
}
