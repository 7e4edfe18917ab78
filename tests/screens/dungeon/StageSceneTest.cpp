/*
 * Plays event scenes as a player would, by taps and drags, and checks what they leave behind.
 * StageScenes holds the shared means: Playing gives the id of the running scene, Steers tells
 * whether the hero is under the player's control, and Read taps on until one of these changes.
 * Opening goes through the game's first scenes, once for each type of control, both played out and
 * skipped. Scripts runs short scenes written in the tests on a landing of its own, with Play
 * loading the stage before the popup that needs it.
 */
#include "account/quests/EventQuestTrigger.h"
#include "actors/ActorController.h"
#include "actors/control/AIInputController.h"
#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Preferences.h"
#include "screens/dungeon/event/EventPopup.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "support/SignedIn.h"
#include "units/Unit.h"

namespace stage_scene_test {

const std::string PLAYER = "EventPopup(Clone)", PAD = "StageUI(Clone)/ControlPanel/";

class StageScenes : public SignedIn {
protected:
    // Gives null for a part that is missing as well as for one that is inactive, so the result
    // serves as a plain yes or no.
    engine::Object* Shown(const std::string& path) const {
        engine::Object* object = manager->UIRoot()->Find(path);
        return object && object->Active() ? object : nullptr;
    }
    // Null whenever the current scene is not a stage, on the map for instance. Callers that may
    // run there check it first, as Steers does.
    StageInstance* Floor() const {
        const auto* stage = dynamic_cast<Stage*>(manager->CurrentScene());
        return stage ? stage->CurrentStageInstance() : nullptr;
    }
    // Zero stands for no scene, so the id doubles as a condition.
    int Playing() const { return Shown(PLAYER) ? Shown(PLAYER)->Get<EventPopup>()->Desc()->_id : 0; }
    bool Steers() const { return Floor() && Floor()->IsEventPlayMode(); }
    static void TapAt(vec2 screen) {
        Finger::Down(screen);
        Finger::Up();
    }
    static vec2 Middle() { return vec2(engine::Screen::Current().Width(), engine::Screen::Current().Height()) / 2.f; }

    // Reads on, and gives the first answer to all questions, until the scenes are over or the hero is to be steered.
    void Read() {
        // The limit on taps keeps a scene that hangs from blocking the run; the caller's next
        // check then fails instead.
        for (int taps = 0; taps < 60 && Playing() && !Steers(); ++taps) {
            Pass(1.1f);
            Look(std::to_string(Playing()) + "-" + std::to_string(++moments));
            // Looked up after the wait, because the scene may have ended or handed over control in
            // the meantime. A tap then would land on something else.
            if (Shown(PLAYER + "/Answer/A"))
                Tap(PLAYER + "/Answer/A");
            else if (Playing() && !Steers())
                TapAt(Middle());
            // Without this pause the loop would stop in the gap between two scenes that follow
            // each other.
            if (!Playing()) Pass(0.1f);  // the next one may follow
        }
    }
    void Skip() {
        Tap(PLAYER + "/SkipButton");
        Pass(0.3f);
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
    }

    // Starting from 100 keeps the numbers in the pictures' names three digits long, so that they
    // sort in order.
    int moments = 100;
};

TEST_F(StageScenes, OfTheQuestsPlayToTheirEnd) {
    int played = 0;
    for (const int questId : {1001, 1040, 1060})
        for (const QuestObjectiveDescriptor& objective : TableManager::Instance().FindQuest(questId)->_objectives) {
            if (!objective._sceneId) continue;
            ASSERT_TRUE(EventQuestTrigger::ExecuteEventScene(objective._sceneId));
            Read();
            EXPECT_EQ(manager->PopupCount(), 0) << objective._sceneId;
            ++played;
        }
    // Objectives without a scene are passed over, so this makes sure that the loops did play
    // something.
    EXPECT_GT(played, 0);
}

// By the type of the controls.
class Opening : public StageScenes, public testing::WithParamInterface<int> {
protected:
    // The type of control is stored and read in before the opening starts, and the random numbers
    // are seeded so that the fight runs alike each time. A constructor can't use ASSERT, which
    // returns from its function, hence the EXPECT.
    Opening() {
        engine::Preferences::Current().SetInt("ControlType", GetParam());
        PlayerSettings::Instance().UpdatePrefs();
        Well512::Seed(1);
        manager->State().SendEvent("COMPLETED");  // to the map, for the first time
        EXPECT_TRUE(Until([&] { return Playing(); }));
    }
    // Type 1 holds a button of the pad. Type 0 drags from the middle of the screen, 120 to the
    // right and 120 against the y axis. Both let go after a tenth of a second and then wait for
    // the step to finish.
    void StepOn() {
        if (GetParam() == 1) {
            Finger::Down(Finger::MiddleOf(*Shown(PAD + "ClassicBackground/Bottom")->Child(0)));
        } else {
            Finger::Down(Middle());
            Finger::MoveTo(Middle() + vec2(120, -120));
        }
        Pass(0.1f);
        Finger::Up();
        Pass(0.8f);
    }
    void Strike() {
        // Type 1 has a button for it, whose place in the tree depends on the orientation; type 0
        // touches the screen below or above the middle, off the hero.
        if (GetParam() == 1)
            Tap(PAD + (manager->IsLandscape() ? "ActionButton" : "ClassicBackground/Action"));
        else
            TapAt(Middle() + vec2(0, 250));
        Pass(2);
    }
};

TEST_P(Opening, TeachesToWalkAndToStrike) {
    Read();
    ASSERT_TRUE(Steers());
    // Each type of control has its own lesson: scene 1001 for type 0 and 1002 for type 1.
    EXPECT_EQ(Playing(), 1001 + GetParam());
    Pass(0.5f);
    Look("walk");
    const std::string skills =
        "StageUI(Clone)/UIPanel-" + std::string(manager->IsLandscape() ? "Landscape" : "Portrait");
    EXPECT_FALSE(Shown(skills)) << "the first steps are played without";
    const std::string answer = "AlertPopup(Clone)/Background/ConfirmButton";
    ASSERT_TRUE(manager->ShowAlertPopup({.confirmStr = "OK"}));
    Pass(0.3f);
    // The same button is touched twice. The first touch must not confirm the alert, as a player
    // busy walking may hit it unawares; the second one closes it, and the walk goes on.
    TapAt(Finger::MiddleOf(*Shown(answer)));
    EXPECT_TRUE(Shown(answer)) << "it has opened by itself, and that was a step";
    Tap(answer);
    // The lesson is over when the scene takes back control, which must happen within ten steps.
    for (int steps = 0; steps < 10 && Steers(); ++steps) StepOn();
    ASSERT_FALSE(Steers());

    Read();
    ASSERT_TRUE(Steers());
    EXPECT_FALSE(Floor()->FindActor(4)) << "the crate is in pieces";
    EXPECT_TRUE(Shown(skills));
    for (int turns = 0; turns < 40 && Steers(); ++turns) {
        if (turns < 6) Look("fight-" + std::to_string(turns));
        // Strikes when a target is found next to the hero and walks on otherwise.
        if (Floor()->FindNearestTargetCell(*Floor()->Player(), 1))
            Strike();
        else
            StepOn();
    }
    ASSERT_FALSE(Steers());
    EXPECT_GT(Floor()->Player()->Hp(), Floor()->Player()->MaxHp() / 2) << "a lesson is no danger";

    // Turns false when the stage instance is destroyed, which ends the loop below and shows that
    // the hero has left.
    const engine::Ref<StageInstance> landing = Floor();
    for (int taps = 0; taps < 30 && landing; ++taps) {
        Settle();
        Pass(0.6f);
        Look("end-" + std::to_string(++moments));
        if (Shown(PLAYER + "/ChatWindow")) Tap(PLAYER);
    }
    EXPECT_FALSE(landing);
    Pass(3);
    Settle();
    EXPECT_FALSE(Playing());
    EXPECT_EQ(manager->State().ActiveStateName(), "World");
    EXPECT_EQ(player.Exp(), 0);
    ExpectServerAgrees();
}

TEST_P(Opening, MayBeSkipped) {
    const auto expectMusicOfTheMap = [] {
        EXPECT_EQ(SoundManager::Instance()->CurrentBGM(), "BGM/Best Wishes");
        EXPECT_EQ(SoundManager::Instance()->CurrentBGMState(), SoundManager::BGMStates::PLAYING) << "it goes on";
    };
    // The map's music must be playing before the skip and still be playing after it.
    Pass(0.1f);
    expectMusicOfTheMap();
    Pass(2);
    Skip();
    Settle();
    EXPECT_EQ(Playing(), 1001 + GetParam());
    expectMusicOfTheMap();
    Read();
    const engine::Ref<StageInstance> landing = Floor();
    Skip();
    bool offersPlay = false;
    EXPECT_TRUE(Until([&] {
        // Gathered over the whole wait, so that controls appearing for a single moment are noticed
        // too. The reference is tested first because the landing may vanish between two polls.
        offersPlay |= landing && (Shown("StageUI(Clone)/UIPanel-Common") || !landing->IsEventMode());
        return !landing;
    }));
    EXPECT_FALSE(offersPlay) << "nobody plays on there";
    EXPECT_FALSE(Playing());
}

INSTANTIATE_TEST_SUITE_P(Controls, Opening, testing::Values(0, 1));

// Scripts of the tests' own, on the empty landing.
class Scripts : public StageScenes {
protected:
    // The entries are put into a scene whose cast is fixed: uid 2 is an enemy and uid 3 a friend.
    // The stage has to be running first, since the popup is set up with its floor. STAY lets the
    // actors remain when the scene is over.
    void Play(const std::string& entries) {
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 9001, .levelId = 1}));
        manager->State().SendEvent("ENTER_STAGE");
        Pass(3);
        scene.emplace(EventSceneDescriptor::Parse(R"(<scene id="1" dungeonId="9001" finishMode="STAY">
            <character uid="2" actorId="2101" type="NPC" team="ENEMY" level="1"/>
            <character uid="3" actorId="10010" type="NPC" team="PLAYER" equipItems="1112"/>
            <sequence id="10">)" + entries + "</sequence></scene>"));
        engine::Object* popup = ResourceManager::Create("Prefab/UI/EventPopup", manager->UIRoot());
        popup->Get<EventPopup>()->Setup(Floor(), *scene);
        manager->PushModal(popup, {.noCollider = true, .smartClose = false});
        Pass(0.1f);
    }
    // How often the actor begins something in so many seconds.
    int Deeds(const Actor& actor, float seconds) {
        int deeds = 0;
        // Looks every 0.02 seconds and counts the changes from idle to busy. It starts out as
        // idle, so an actor already busy at the first look counts as one deed.
        for (bool wasIdle = true; seconds > 0; seconds -= 0.02f, Pass(0.02f)) {
            const bool isIdle = actor.Controller()->CanAddActionQueue();
            deeds += wasIdle && !isIdle;
            wasIdle = isIdle;
        }
        return deeds;
    }

    // Kept in the fixture, so that the description is still there when Play has returned and the
    // scene runs on.
    std::optional<EventSceneDescriptor> scene;
};

TEST_F(Scripts, RepeatASkillUntilItsActorGetsSomethingElseToDo) {
    Play(R"(<spawn uid="2" x="17" y="30"/> <skill uid="2" skillId="210101" dir="TOP" interval="2"/> <chat chat="one"/>
            <move uid="2" x="19" y="28"/> <chat chat="two"/>)");
    const Actor& jelly = *Floor()->FindActor(2);
    // With an interval of 2 seconds the skill begins at about 0, 2 and 4, which makes three in 5.5
    // seconds. The move after the tap must end the repetition.
    EXPECT_EQ(Deeds(jelly, 5.5f), 3);
    Tap(PLAYER);
    Pass(3);
    EXPECT_EQ(jelly.Cell(), (GridCell{19, 28}));
    EXPECT_EQ(Deeds(jelly, 5), 0);
}

TEST_F(Scripts, ANewBubbleIsNotSeenBeforeItHasFoundItsSpeaker) {
    Play(R"(<chat chat="one"/>)");
    const engine::Object& bubble = *Floor()->AddHUDChat(Floor()->Player(), "Hello", 2);
    // The distance from the middle to a corner is the limit: on a screen of 800 by 600 that is
    // 500.
    const auto onScreen = [&] { return glm::distance(Finger::MiddleOf(bubble), Middle()) < glm::length(Middle()); };
    EXPECT_FALSE(onScreen());
    Pass(0.02f);
    EXPECT_TRUE(onScreen());
}

TEST_F(Scripts, EndWhatTheyHaveBegunAndLeaveTheActors) {
    // Uid 2 is first the enemy's and then the effect's, so the later die removes the effect and
    // leaves the enemy alive. Nobody has uid 9: its die and camera entries must do no harm, and
    // its balloon goes to the hero.
    Play(R"(<spawn uid="2" x="17" y="30"/> <spawn uid="3" x="17" y="40"/> <die uid="9"/> <camera uid="9"/>
            <effect uid="2" prefab="Fx_Field/way_down" follow_uid="2"/>
            <effect uid="7" prefab="Fx_Field/way_down" follow_uid="3"/> <die uid="2"/> <balloon uid="9" chat="Hello"/>)");
    Pass(2);
    Actor *jelly = Floor()->FindActor(2), *guest = Floor()->FindActor(3);
    ASSERT_TRUE(jelly && guest) << "the uid was that of the effect first";
    EXPECT_FALSE(jelly->Host().Find("way_down(Clone)"));
    EXPECT_TRUE(guest->Host().Find("way_down(Clone)"));
    EXPECT_TRUE(guest->Host().FindBelow("Trail")) << "the sword";
    const std::string bubble = "StageUI(Clone)/HUDPanel-Upper/c" + std::to_string(Floor()->Player()->Id());
    EXPECT_TRUE(Shown(bubble)) << "the hero speaks for whoever is missing";

    Tap(PLAYER);
    Pass(0.5f);
    EXPECT_FALSE(Playing());
    EXPECT_FALSE(Shown(bubble));
    // The end of the scene clears away its effect and bubble, but the same actor must still stand
    // on the floor.
    ASSERT_EQ(Floor()->FindActor(3), guest);
    EXPECT_FALSE(guest->Host().Find("way_down(Clone)"));
}

TEST_F(Scripts, LetTurnsPassInWhichEnemiesAct) {
    Play(R"(<spawn uid="2" x="17" y="40"/> <spine uid="4" prefab="npc_tam" x="-400"/> <chat chat="one"/>
            <skipturn/> <wait time="1.5"/> <skipturn/> <chat chat="two"/>)");
    // The enemy was spawned last, so it is the last of the units.
    Unit &jelly = *Floor()->Units().back(), &hero = *Floor()->Player();
    jelly.AI()->Engage(hero.Id(), true);
    // Taken while the first chat line still holds up the script, before either turn is skipped.
    const int turn = Floor()->TurnCount(), distance = jelly.GetDistanceTo(&hero);
    Pass(1);
    Look("figure");
    Tap(PLAYER);
    // Long enough for the wait of 1.5 seconds between the two skipped turns.
    Pass(3);
    EXPECT_EQ(Floor()->TurnCount(), turn + 2);
    EXPECT_LT(jelly.GetDistanceTo(&hero), distance);
    EXPECT_TRUE(Floor()->Phase().IsCurrentState(StageInstance::States::Control)) << "and they come to an end";
}

}  // namespace stage_scene_test
