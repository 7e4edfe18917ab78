/*
 * Builds one small object with an arm and plays clips on it, parsed from XML text, to pin down
 * what playing does to poses, event calls and the notion of "playing". Time is moved by hand,
 * through Pass or single frames, so each expected number can be worked out from the keys. Listener
 * is the receiving end: clip events reach its methods by name, and the tests read back what it
 * wrote down. The last two tests leave the fixture behind and look at how clip files are found
 * through a template and how mistakes in them are reported.
 */
#include "engine/scene/Animation.h"

#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"

namespace animation_test {

using engine::Animation;
using engine::ClipSet;
using engine::Object;

// What clips call, written down.
class Listener : public engine::Component {
public:
    // Events name their method as text, as in call="Attack", so a method that a clip below calls
    // has to be registered here under the same name.
    static void Describe(engine::ClassInfo& as) {
        as.Method("Attack", &Listener::Attack).Method("Say", &Listener::Say).Method("Wait", &Listener::Wait);
        as.Method("Break", &Listener::Break).Method("OnColorUpdated", &Listener::OnColorUpdated);
    }
    void Attack() {
        told += "attack ";
        // The hook runs inside the event call itself, while the animation is being updated. That
        // lets a test destroy objects or change clips at the most awkward moment.
        if (onAttack) onAttack();
    }
    void Say(std::string text) { told += text + " "; }
    void Wait(float seconds) { told += engine::NumberText(seconds) + " "; }
    void Break() { throw std::runtime_error("broken"); }
    void OnColorUpdated(Color color) { shown = color; }

    // Empties the record as it hands it over, so a check sees just the calls since the one before.
    std::string Told() { return std::exchange(told, {}); }

    std::string told;
    std::function<void()> onAttack;
    Color shown;
};
REGISTER_COMPONENT(Listener);

// The idle clip lists its event at t 1 before the one at t 0, so the order of calls has to come
// from the times and not from the text. A key without a time, as in hero_slash, gives a clip that
// holds one pose.
constexpr auto clips = R"(
<clips>
  <clip name="hero_idle_0" seconds="1" loop="true">
    <node path="Arm"><key t="0" at="0 0 0"/><key t="1" at="10 0 0"/></node>
    <event t="1" call="Say" text="out"/><event t="0" call="Say" text="in"/>
  </clip>
  <clip name="hero_slash" seconds="1">
    <node path="Arm"><key at="0 10 0"/></node>
    <event t="0.5" call="Attack"/><event t="0.75" call="Wait" number="0.25"/>
  </clip>
  <clip name="hero_hit" seconds="0.2"><node path="Arm"><key at="0 0 10"/></node></clip>
</clips>)";

class Clips : public FreshWorld {
protected:
    Clips() { animation->SetClips(ClipSet::Parse(clips, "Anim/hero")); }
    // The clip made here has no "seconds", so its length follows from its contents. Playing starts
    // at once, which means nodes and listeners must be there before the call.
    void Use(std::string_view inner) {
        animation->SetClips(
            ClipSet::Parse("<clips><clip name=\"it\">" + std::string(inner) + "</clip></clips>", "Anim/it"));
        animation->Play("it");
    }

    // The order of these members matters: the other three are made from hero, so it must be
    // declared first. The constructor's body runs after them and finds the animation ready.
    Object& hero = Make("hero");
    Object& arm = hero.AddChild("Arm");
    Listener& listener = hero.Add<Listener>();
    Animation* animation = &hero.Add<Animation>();
};

TEST_F(Clips, MoveWhatTheirKeysNameAndNothingElse) {
    arm.SetLocalScale(3);
    arm.AddChild("Hand");
    // The ease of a key shapes the way from it to the next one: "in" governs 0 to 1, "step"
    // governs 1 to 2. No child is called Tail, and the other nodes have to move all the same.
    Use(R"(<node path="Arm"><key t="0" at="0 0 0" ease="in"/><key t="1" at="8 0 0" ease="step"/><key t="2" at="0 1 0"/></node>
           <node path="Arm/Hand"><key t="0" turn="0 0 0"/><key t="2" turn="0 720 0"/></node>
           <node path="."><key t="0" scale="1"/><key t="1" scale="2"/></node>
           <node path="Tail"><key t="0" at="1 1 1"/></node>)");
    Pass(0.5f);
    // Half of the first second with a slow start is 0.5 * 0.5 = 0.25 of the way, and 0.25 * 8 = 2.
    EXPECT_NEAR(arm.LocalPosition().x, 2, 1e-3) << "a quarter of the way, starting slowly";
    EXPECT_EQ(arm.LocalScale(), vec3(3));
    // Angles are blended as plain numbers: 720 degrees in 2 seconds make 180 after half a second.
    // Blending between the two orientations would see no difference and stand still.
    EXPECT_NEAR(arm.Find("Hand")->LocalAngles().y, 180, 0.01) << "two full rounds, not none";
    EXPECT_NEAR(hero.LocalScale().x, 1.5f, 1e-3);
    Pass(1);
    EXPECT_EQ(arm.LocalPosition(), vec3(8, 0, 0)) << "no way, but a step at the end";
    Pass(0.52f);
    EXPECT_EQ(arm.LocalPosition(), vec3(0, 1, 0));
    EXPECT_FALSE(animation->IsPlaying()) << "it lasts until its last key";
}

// Steps of 0.125 are exact in binary, so four of them reach 0.5 exactly, and the first two cases
// show that an event is called once time goes beyond it, not on reaching it. The end of a clip is
// different: after eight steps of the idle clip "out" has been called at 1, while "in" of the next
// round waits for the ninth.
TEST_F(Clips, CallEachEventOncePerPass) {
    struct {
        const char* clip;
        float speed, frame;
        int frames;
        const char* told;
    } cases[] = {
        {"hero_slash", 1, 0.125f, 4, ""},
        {"hero_slash", 1, 0.125f, 5, "attack "},
        {"hero_slash", 1, 5, 2, "attack 0.25 "},
        {"hero_slash", -1, 0.125f, 20, "0.25 attack "},
        {"hero_slash", 0, 0.125f, 20, ""},
        {"hero_idle_0", 1, 0.125f, 1, "in "},
        {"hero_idle_0", 1, 0.125f, 8, "in out "},
        {"hero_idle_0", 1, 0.125f, 9, "in out in "},
        {"hero_idle_0", 1, 2.5f, 1, "in out in out in "},
        {"hero_idle_0", 3, 0.3f, 3, "in out in out in "},
        {"hero_idle_0", -1, 0.125f, 9, "out in out "},
        {"hero_idle_0", -1, 2.5f, 1, "out in out in out "},
    };
    for (const auto& c : cases) {
        animation->Find(c.clip)->speed = c.speed;
        // Play has to start the clip over even if it is running: the first case leaves hero_slash
        // at 0.5, and the second expects to hear "attack" once, after five steps from 0.
        animation->Play(c.clip);
        for (int i = 0; i < c.frames; ++i) runtime.Frame(c.frame);
        EXPECT_EQ(listener.Told(), c.told) << c.clip << " at " << c.speed << ", " << c.frames << " x " << c.frame;
    }
}

TEST_F(Clips, PlayFromTheVeryCallThatStartsThem) {
    EXPECT_FALSE(animation->CrossFade("hero_jump", 0.1f));
    EXPECT_FALSE(animation->IsPlaying());
    EXPECT_TRUE(animation->CrossFade("hero_slash", 0.1f));
    EXPECT_TRUE(animation->IsPlaying());
    EXPECT_TRUE(animation->IsPlaying("hero_slash"));
    EXPECT_TRUE(animation->CrossFade("hero_idle_0", 0.1f));
    EXPECT_FALSE(animation->IsPlaying("hero_slash")) << "one at a time";

    EXPECT_EQ(animation->FindContaining("_s")->Name(), "hero_slash");
    // Each name contains the empty text, so the first clip of the set is found. The search heeds
    // upper and lower case, as the next line shows.
    EXPECT_EQ(animation->FindContaining("")->Name(), "hero_idle_0");
    EXPECT_EQ(animation->FindContaining("_S"), nullptr);
}

TEST_F(Clips, EndByThemselvesAtEitherEnd) {
    Animation::State& slash = *animation->Find("hero_slash");
    animation->Play("hero_slash");
    Pass(0.9f);
    EXPECT_NEAR(slash.NormalizedTime(), 0.9f, 1e-3);
    // 0.9 + 0.2 goes beyond the one second of the clip, and time is held at exactly 1 instead of
    // 1.1.
    Pass(0.2f);
    EXPECT_FALSE(animation->IsPlaying());
    EXPECT_EQ(slash.time, 1);

    slash.speed = -2;
    animation->Play("hero_slash");
    EXPECT_EQ(slash.time, 1) << "backwards it starts at its end";
    // At speed -2 the 0.6 seconds cover 1.2 of the clip, more than its whole length, so it ends at
    // 0.
    Pass(0.6f);
    EXPECT_FALSE(animation->IsPlaying());
    EXPECT_EQ(slash.time, 0);

    animation->Play("hero_slash");
    slash.loop = true;  // asked for at play time
    Pass(3);
    EXPECT_TRUE(animation->IsPlaying());
}

TEST_F(Clips, FadeFromThePoseThatStands) {
    arm.SetLocalPosition({0, 0, 0});
    animation->CrossFade("hero_slash", 0.2f);
    Pass(0.1f);
    // Half of the fade from (0, 0, 0) to (0, 10, 0) has passed.
    EXPECT_NEAR(glm::distance(arm.LocalPosition(), vec3(0, 5, 0)), 0, 1e-3);
    animation->CrossFade("hero_hit", 0.1f);
    Pass(0.02f);
    // The second fade starts from the pose reached, (0, 5, 0), and not from either clip. After
    // 0.02 of 0.1 seconds a fifth is done: 0.8 * 5 = 4 and 0.2 * 10 = 2.
    EXPECT_NEAR(glm::distance(arm.LocalPosition(), vec3(0, 4, 2)), 0, 1e-3) << "a fade in the midst of another";
    Pass(0.08f);
    EXPECT_NEAR(glm::distance(arm.LocalPosition(), vec3(0, 0, 10)), 0, 1e-3);

    Pass(1);
    animation->CrossFade("hero_slash", 0.2f);
    Pass(0.1f);
    EXPECT_NEAR(glm::distance(arm.LocalPosition(), vec3(0, 5, 5)), 0, 1e-3) << "out of one that has ended";
}

TEST_F(Clips, LetTheirEventsDoAnything) {
    engine::log::Capture log;
    // Both events stand at t 0, so the one that throws comes right before the other. The exception
    // must end in the log, with the object and method named, and not keep "still" from being
    // called.
    Use(R"(<event t="0" call="Break"/><event t="0" call="Say" text="still"/>)");
    runtime.Frame(0.02f);
    EXPECT_EQ(listener.Told(), "still ");
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "hero: Break: broken"));

    const auto set = ClipSet::Parse(clips, "Anim/hero");
    std::vector<Listener*> crowd;
    // The crowd's plain pointers may dangle after the long frame. These references turn null when
    // their object is destroyed, so the checks afterwards go through them.
    std::vector<engine::Ref<Object>> held;
    for (int i = 0; i < 5; ++i) {
        Object& object = Make("fighter" + std::to_string(i));
        crowd.push_back(&object.Add<Listener>());
        object.Add<Animation>().SetClips(set);
        object.Get<Animation>()->Play("hero_slash");
        held.push_back(&object);
    }
    // In one long frame: the first ends itself, the second the last one; the third changes its clips.
    crowd[0]->onAttack = [&] { held[0]->Destroy(); };
    crowd[1]->onAttack = [&] { held[4]->Destroy(); };
    crowd[2]->onAttack = [&] { held[2]->Get<Animation>()->SetClips(ClipSet::Parse("<clips/>", "Anim/none")); };
    std::string all;
    for (Listener* one : crowd) {
        const std::string name = one->Host().Name();
        // The capture copies the old hook before the new one replaces it, so the deed still runs,
        // after the digit at the end of the name has been noted.
        one->onAttack = [&all, name, deed = one->onAttack] {
            all += name.back();
            if (deed) deed();
        };
    }
    runtime.Frame(2);
    runtime.Frame(2);
    // Fighter 4 was destroyed by fighter 1 before its turn came, so its digit is missing. The
    // second frame adds nothing, since the clips have ended.
    EXPECT_EQ(all, "0123");
    EXPECT_EQ(held[4], nullptr);
    EXPECT_EQ(held[3]->Get<Listener>()->Told(), "attack 0.25 ");
}

TEST_F(Clips, KeepHoldOfTheirNodes) {
    animation->Play("hero_idle_0");
    Pass(0.5f);
    arm.SetName("Wooden arm");
    Pass(0.1f);
    // The arm goes 10 units in a second, so x is ten times the clip's time: 0.6 gives 6. From here
    // on each Pass(0.1f) adds 1.
    EXPECT_NEAR(arm.LocalPosition().x, 6, 1e-3) << "a new name changes nothing";

    arm.SetParent(nullptr);
    Object& next = hero.AddChild("Arm");
    Pass(0.1f);
    EXPECT_NEAR(arm.LocalPosition().x, 6, 1e-3) << "what has been taken off is left alone";
    EXPECT_NEAR(next.LocalPosition().x, 7, 1e-3);

    next.Destroy();
    Pass(0.1f);
    // The new arm is looked at before a frame has run, so it still stands where it was made. The
    // next frame finds it by its path and puts it where the clip is by then, at 0.9.
    EXPECT_NEAR(hero.AddChild("Arm").LocalPosition().x, 0, 1e-3);
    Pass(0.1f);
    EXPECT_NEAR(hero.Find("Arm")->LocalPosition().x, 9, 1e-3);
}

TEST_F(Clips, TellColoursToTheComponentsOfTheNode) {
    Listener& lamp = arm.Add<Listener>();
    // Six digits leave alpha at 1 and the last two of eight set it, so halfway both red and alpha
    // are 0.5.
    Use(R"(<node path="Arm"><key t="0" color="000000"/><key t="1" color="ffffff00"/></node>)");
    EXPECT_EQ(lamp.shown, (Color{0, 0, 0, 1})) << "from the start, not from the next frame on";
    Pass(0.5f);
    EXPECT_NEAR(lamp.shown.r, 0.5f, 1e-3);
    EXPECT_NEAR(lamp.shown.a, 0.5f, 1e-3);
    EXPECT_EQ(listener.shown, Color());
}

TEST_F(Clips, RestWhileTheirObjectIsInactive) {
    animation->Play("hero_slash");
    Pass(0.1f);
    hero.SetActive(false);
    EXPECT_FALSE(animation->IsPlaying());
    Pass(5);
    // The blow at 0.5 was still ahead when the object went inactive. Waking up neither resumes the
    // clip nor makes up for its events, whereas the looping clip further down is playing again.
    hero.SetActive(true);
    Pass(1);
    EXPECT_FALSE(animation->IsPlaying());
    EXPECT_EQ(listener.Told(), "") << "nobody strikes long after the blow";

    animation->Play("hero_idle_0");
    hero.SetActive(false);
    hero.SetActive(true);
    EXPECT_TRUE(animation->IsPlaying("hero_idle_0"));
}

TEST(ClipFiles, AreNamedByTheTemplate) {
    const Folder content;
    engine::WriteFile(content.path / "Anim/spark.clips", clips);
    engine::Runtime runtime{{.content = content.path}};
    const auto spark = engine::Template::Parse(
        R"(<object><animation clips="Anim/spark" play="hero_slash" culling="ByRenderers"/></object>)", "Spark");
    Object* object = engine::Scene::Current().Instantiate(spark.get());
    Animation& animation = *object->Get<Animation>();
    EXPECT_TRUE(animation.IsPlaying("hero_slash")) << "from its creation on";
    runtime.Frame(2);
    EXPECT_FALSE(animation.IsPlaying());
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_TRUE(animation.IsPlaying("hero_slash")) << "an effect that is shown again begins anew";
    // Once another clip has been played, showing the object again no longer starts the one that
    // the template names.
    animation.Play("hero_hit");
    runtime.Frame(2);
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_FALSE(animation.IsPlaying()) << "who has fallen doesn't get up by being looked at";
}

TEST(ClipFiles, NameTheirMistakesWithTheLine) {
    engine::log::Capture log;
    const auto set = ClipSet::Parse(R"(<clips>
        <clip name="a" seconds="1" speed="2">
            <node path="Arm"><key t="0" at="x"/><key t="1" at="1 1 1" size="3"/></node>
            <event t="2" call="Late"/>
            <sound/>
            <node paht="Arm"><kye t="0" at="1"/></node>
        </clip>
        <clib name="b"/></clips>)",
                                    "Anim/a");
    using enum engine::log::Level;
    for (const char* line :
         {"Anim/a:2: <clip> has no \"speed\"", "Anim/a:3: at: \"x\" is not one, two or three numbers",
          "Anim/a:3: <key> has no \"size\"", "Anim/a:2: a: Late is called after the end",
          "Anim/a:5: unknown element <sound>", "Anim/a:6: <node> has no \"paht\"", "Anim/a:6: unknown element <kye>",
          "Anim/a:8: unknown element <clib>"}) {
        EXPECT_TRUE(log.Has(Warning, line)) << line;
    }
    // The exact count shows that one mistake isn't told twice: the attributes of the unknown
    // <kye>, for example, go unmentioned.
    EXPECT_EQ(log.Lines().size(), 8u);
    // The key whose place can't be read is dropped, while the one with an unknown attribute stays.
    EXPECT_EQ(set->clips[0].nodes[0].tracks[0].keys.size(), 1u);
}

}  // namespace animation_test
