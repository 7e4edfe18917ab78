/*
 * Plays short scripted scenes and checks what the viewer sees, and when. Play parses a script,
 * starts it and lets half a second pass; Line reads the chat window, TapScene moves on, and ended
 * counts the finish events. The waits are matched to the fades and to the times in the scripts, so
 * a change to one shifts the checks after it.
 */
#include <deque>

#include "account/quests/EventSceneStart.h"
#include "core/EventManager.h"
#include "data/economy/QuestDescriptor.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/dungeon/quest/QuestPopup.h"
#include "shell/ShellWorld.h"
#include "support/Sight.h"
#include "support/Tables.h"

namespace screens_event_scene_test {

const std::string PLAYER = "EventPopup(Clone)", WINDOW = PLAYER + "/ChatWindow/";

// Outlasts the screen, which reads its script and tells of its end even when the game goes.
struct Audience {
    // A deque, because emplace_back leaves references to its earlier elements valid, whereas a
    // vector could move them. A test may play several scripts in a row.
    std::deque<EventSceneDescriptor> scripts;
    int ended = 0;
};

// The order of the bases matters: Audience is constructed before ShellWorld and destroyed after
// it. Swapped, scripts and ended would be gone while the screen still used them.
class EventScenes : protected Audience, public ShellWorld {
protected:
    EventScenes() {
        SampleGame();
        // Captures the counter itself and not this, as the event may still come when the
        // EventScenes part has been destroyed and only the bases are left.
        EventManager::Instance().AddEventListener(EventPopup::EVENT_SCENE_FINISHED,
                                                  [&ended = ended](CustomEvent&) { ++ended; });
    }
    void Play(const char* sequences) {
        PlayEventScene(scripts.emplace_back(EventSceneDescriptor::Parse(sequences)), true);
        Pass(0.5f);
    }
    bool Playing() const { return manager->IsPlayingEventScene(); }
    std::string Line() { return manager->UIRoot()->Part<ui::Label>(WINDOW + "ChatLabel").Text(); }
    void TapScene() {
        Tap(PLAYER);
        Pass(0.5f);  // one line fades into the next
    }
};

TEST_F(EventScenes, TalkAndAsk) {
    Play(R"(<scene id="1">
              <sequence id="10" next="20"><move uid="5" x="1" y="1"/><chat chat="one"/></sequence>
              <sequence id="20"><question chat="two"><answer chat="A" next="30"/><answer chat="B" next="40"/></question></sequence>
              <sequence id="30"/>
              <sequence id="40"><wait time="0.4"/><chat chat="three" spine="warden"/></sequence></scene>)");
    EXPECT_EQ(Line(), "one");
    // A bare Tap, so that the loop can watch the change of lines frame by frame: 25 steps of 0.02
    // make up the 0.5 seconds that TapScene would pass at once. In each frame the answers may be
    // visible only if the question is the line being read.
    Tap(PLAYER);
    for (int frames = 0; frames < 25; ++frames, Pass(0.02f))
        EXPECT_EQ(manager->UIRoot()->Part(PLAYER + "/Answer/A").Active(), Line() == "two") << "first the question";
    EXPECT_EQ(Line(), "two");
    TapScene();  // that is no answer
    EXPECT_EQ(Line(), "two");
    EXPECT_FALSE(manager->UIRoot()->Find(PLAYER + "/Answer/C")->Active());
    // B leads to sequence 40, past the empty 30. Its wait of 0.4 seconds keeps the line empty at
    // 0.2 and is over at 0.9, when the chat follows.
    Tap(PLAYER + "/Answer/B");
    Pass(0.2f);
    EXPECT_EQ(Line(), "");
    Pass(0.7f);
    EXPECT_EQ(Line(), "three");
    EXPECT_TRUE(manager->UIRoot()->Find(PLAYER + "/npc_warden(Clone)"));
    EXPECT_EQ(ended, 0);
    TapScene();
    EXPECT_FALSE(Playing());
    EXPECT_EQ(ended, 1);
}

TEST_F(EventScenes, ShowPicturesWithCaptions) {
    Play(R"(<scene id="1">
              <sequence id="10" next="20" cutscene="emberwick">
                <chat chat="one"/><chat chat="two" name="Al" spine="warden"/></sequence>
              <sequence id="20" next="30" cutscene="emberwick"><chat chat="three" async="true"/><wait time="3"/></sequence>
              <sequence id="30"><chat chat="four"/></sequence></scene>)");
    const auto caption = [&] { return manager->UIRoot()->Part<ui::Label>(PLAYER + "/CutSceneLabel").Text(); };
    // These are references into the scene, so each check below sees the state of that moment.
    const auto& pictures = manager->UIRoot()->Part(PLAYER + "/CutScenes").Children();
    const auto& more = manager->UIRoot()->Part(PLAYER + "/CutSceneLabel/More");
    EXPECT_EQ(caption(), "one");
    EXPECT_TRUE(more.Active()) << "it waits for a tap";
    EXPECT_EQ(Line(), "");
    TapScene();
    EXPECT_EQ(caption(), "");
    // The chat with a speaker's name goes to the chat window instead of the caption, and while a
    // picture is shown the speaker's figure stays away.
    EXPECT_EQ(Line(), "two");
    EXPECT_FALSE(manager->UIRoot()->Find(PLAYER + "/npc_warden(Clone)"));
    TapScene();
    Pass(1);  // the first picture has faded, and hasn't taken the caption of the second with it
    EXPECT_EQ(pictures.size(), 1u);
    EXPECT_EQ(caption(), "three");
    // An async line waits for no tap, so the hint is off and the wait of 3 seconds alone moves the
    // scene on.
    EXPECT_FALSE(more.Active());
    Pass(3);
    EXPECT_EQ(pictures.size(), 0u);
    EXPECT_EQ(caption(), "");
    EXPECT_EQ(Line(), "four");
}

TEST_F(EventScenes, ShowHeroesAsLargeAsOtherSpeakers) {
    // Measures the distance between the body and its parent node as laid out in the scene. The tap
    // at the end finishes the scene, so the next call can play its own.
    const auto size = [&](const std::string& speaker, const std::string& figure) {
        Play(("<scene id='1'><sequence id='10'><chat spine='" + speaker + "'/></sequence></scene>").c_str());
        const engine::Object& body = *manager->UIRoot()->Part(PLAYER + "/" + figure + "(Clone)").FindBelow("Body");
        const float height = glm::distance(body.Position(), body.Parent()->Position());
        TapScene();
        return height;
    };
    const float usual = size("warden", "npc_warden");
    // Compared as a ratio, so a hero may be up to a tenth larger or smaller than the warden.
    EXPECT_NEAR(size("fighter", "fighter_pc") / usual, 1, 0.1f);
    EXPECT_NEAR(size("archer", "archer_pc") / usual, 1, 0.1f);
}

TEST_F(EventScenes, MayBeSkipped) {
    Play(R"(<scene id="1"><sequence id="10"><chat chat="one"/></sequence></scene>)");
    Tap(PLAYER + "/SkipButton");
    Pass(0.3f);
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    Pass(0.3f);
    EXPECT_FALSE(Playing());
    EXPECT_EQ(manager->PopupCount(), 0);
    // A skipped scene reports its end once, just like one that was watched to the last line.
    EXPECT_EQ(ended, 1);
}

TEST_F(EventScenes, EndWhateverTheScriptSays) {
    // In turn: no sequence 10, two empty sequences that lead to each other, an extra sequence 0, a
    // finish mode, and a dungeon id. All must be over within the half second of Play; following
    // the ring without a stop would hang the test.
    for (const char* script : {R"(<scene id="1"><sequence id="20"><chat/></sequence></scene>)",
                               R"(<scene id="1"><sequence id="10" next="20"/><sequence id="20" next="10"/></scene>)",
                               R"(<scene id="1"><sequence id="10"/><sequence id="0"><chat/></sequence></scene>)",
                               R"(<scene id="1" finishMode="EXIT"><sequence id="10"/></scene>)",
                               R"(<scene id="1" dungeonId="9001"><sequence id="10"/></scene>)"}) {
        Play(script);
        EXPECT_FALSE(Playing()) << script;
    }
}

// Two objectives that are done together share the one banner.
TEST_F(EventScenes, TheRewardsAreShownAfterThemOneByOne) {
    engine::Object* banner = Open("Prefab/UI/QuestPopup");
    banner->SetParent(manager->UIRoot());
    banner->SetLocalPosition(vec3(0));
    const auto& objectives = TableManager::Instance().FindQuest(1001)->_objectives;
    const auto told = [&] { return ReadLabel(banner->Part("QuestReward/TitleComplete/ObjectLabel")); };
    // Both objectives are set up before the banner is shown, and they are told in this order, 4
    // before 1.
    for (const int done : {4, 1}) banner->Get<QuestPopup>()->Setup(&objectives[done], true);
    Play(R"(<scene id="1"><sequence id="10"><chat chat="one"/></sequence></scene>)");
    // The banner is reserved with the scene and pushed as reserved, so it stays hidden until the
    // tap that ends the scene brings it up.
    manager->UIRoot()->Part<EventPopup>(PLAYER).SetReservePopup(banner);
    manager->PushModal(banner, {.reserved = true});
    EXPECT_FALSE(banner->Active());
    TapScene();
    EXPECT_EQ(ReadLabel(banner->Part("QuestReward/Gold/Label")), "300");

    // In each round a tap that comes at once changes nothing, and one after a second moves on:
    // first to objective 1, then to hiding the banner.
    for (const int done : {4, 1}) {
        Tap(banner->Part("QuestReward/Background"));  // too soon: it was meant for the game
        EXPECT_EQ(told(), objectives[done].LocalizedName());
        Pass(1);
        Tap(banner->Part("QuestReward/Background"));
    }
    Pass(0.1f);
    EXPECT_FALSE(banner->Active());
    EXPECT_EQ(manager->PopupCount(), 0);
}

TEST_F(EventScenes, ShowAFigureUntilItIsSentAwayAndWaitOutAColour) {
    // The prefab "nobody" must not stop the script; the commands after it still have to run.
    Play(R"(<scene id="1"><sequence id="10">
              <spine uid="4" prefab="npc_tam" x="-200" y="40" flip="true"/> <spine uid="5" prefab="nobody"/>
              <color r="1" time="2"/> <die uid="4"/> <chat chat="one"/></sequence></scene>)");
    // Turns null when the die command has removed the figure.
    const engine::Ref<engine::Object> tam = manager->UIRoot()->Find(PLAYER + "/GameObjects/npc_tam(Clone)");
    ASSERT_TRUE(tam && tam->ActiveInScene());
    EXPECT_EQ(vec2(tam->LocalPosition()), vec2(-200, 40));
    // flip mirrors the figure by a negative scale in x.
    EXPECT_LT(tam->LocalScale().x, 0);
    // The colour lasts 2 seconds. Play and TapScene have used up 1 by the next check, so nothing
    // has moved on; 1.5 more get past the end, and the figure's removal and the chat follow.
    TapScene();  // no tap cuts it short
    EXPECT_EQ(Line(), "");
    EXPECT_TRUE(tam);
    Pass(1.5f);
    EXPECT_EQ(Line(), "one");
    EXPECT_FALSE(tam);
}

}  // namespace screens_event_scene_test
