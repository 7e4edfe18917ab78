/*
 * Enters and leaves floors and checks what each step hands on: the hero and his hit points, the
 * active floor, the camera and the objects of the scene. Setups travel as JSON, which
 * MakeSetupJson writes and which is read when a floor is entered or pushed. An event scene is
 * pushed over the floor below, which is inactive meanwhile and must come back with its hero and
 * its UI. The camera tests measure relative to the hero, after FloorCamera has set the screen or
 * entered a floor.
 */
#include "stage/Stage.h"

#include <gmock/gmock.h>

#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionMove.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/battle/AbnormalityDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/DungeonFloorDescriptor.h"
#include "engine/Input.h"
#include "engine/files/Preferences.h"
#include "screens/dungeon/event/EventPopup.h"
#include "stage/view/StageCamera.h"
#include "support/PlayedStage.h"

namespace stage_test {

using engine::log::Level;

struct Place {
    const char* name;
    SetupTarget target;
};
void PrintTo(const Place& place, std::ostream* out) { *out << place.name; }

class EnteredFloors : public PlayedStage, public testing::WithParamInterface<Place> {};
INSTANTIATE_TEST_SUITE_P(OfEveryKind, EnteredFloors,
                         testing::Values(Place{"Priory", {1101, 10}}, Place{"SinkingChoir", {1101, 20}},
                                         Place{"BossRun", {1301, 1}}, Place{"Gallery", {2001, 1}},
                                         Place{"FrogRing", {3001, 1}}, Place{"Pub", {8001, 10}}),
                         [](const auto& place) { return std::string(place.param.name); });

TEST_P(EnteredFloors, GiveEverythingBackWhenTheyAreLeft) {
    const auto countObjects = [] {
        // A lambda has no name for itself inside its body, so it gets itself as the first argument
        // to go down the tree.
        const auto count = [](const auto& self, const engine::Object& object) -> int {
            int all = 1;
            for (const auto& child : object.Children()) all += self(self, *child);
            return all;
        };
        int all = 0;
        for (const auto& root : engine::Scene::Current().Roots()) all += count(count, *root);
        return all;
    };
    engine::Preferences& stored = engine::Preferences::Current();
    Leave();
    const int before = countObjects();
    // Reads the zoom from the preferences, because they outlive the floor: after Leave the wheel
    // turns again and the stored value must stay the same.
    const auto pinch = [&] {
        engine::Input::Current().Roll(1);
        runtime.Frame(0.02f);
        return stored.GetFloat("mainCameraZoom");
    };
    ASSERT_TRUE(Enter(GetParam().target));
    ASSERT_TRUE(Floor()->Player());
    // In a pub the hero isn't entered on the grid, so his own cell reports nobody.
    EXPECT_EQ(Floor()->GetActorOnGrid(Floor()->Player()->Cell()), Floor()->IsPub() ? nullptr : Floor()->Player());
    EXPECT_EQ(account.Current()->Instance(), Floor()->Player());
    EXPECT_EQ(SoundManager::Instance()->CurrentBGM(), "BGM/" + Floor()->Desc()->_bgm);
    Look(GetParam().name);
    const float zoom = pinch();
    EXPECT_LT(zoom, StageCamera::CAMERA_ZOOM_DEFAULT);

    Leave();
    EXPECT_EQ(countObjects(), before);
    EXPECT_EQ(account.Current()->Instance(), nullptr);
    EXPECT_EQ(pinch(), zoom) << "nobody listens any more";
}

class Entrances : public PlayedStage {};

TEST_F(Entrances, ThatDontExistLeadBackOut) {
    struct Case {
        const char* setupJson;
        const char* complaint;
    };
    // The first three setups are valid up to the part that doesn't exist, and the second complaint
    // names the dungeon's id, not the level's. Text that isn't JSON ends as a lookup of id 0.
    constexpr Case cases[] = {
        {R"({"spotId": 77, "levelId": 10})", "dungeonDesc NOT EXIST ! id=77"},
        {R"({"spotId": 1101, "levelId": 77})", "levelDesc NOT EXIST ! id=1101"},
        {R"({"spotId": 1101, "levelId": 10, "floorId": 77})", "floorDesc NOT EXIST ! id=77"},
        {"a stage, please", "dungeonDesc NOT EXIST ! id=0"},
    };
    // From a floor that waits below, since an event scene leads there.
    StageInstance* floor = Enter({.spotId = 3001, .levelId = 1});
    ASSERT_TRUE(floor);
    for (const Case& c : cases) {
        // A fresh capture in each round, so that a complaint from an earlier case can't pass for
        // this one.
        engine::log::Capture log;
        Scene()->PushInstance(c.setupJson);
        EXPECT_FALSE(floor->Host().Active());
        Pass(0.1f);
        EXPECT_TRUE(log.Has(Level::Error, c.complaint));
        EXPECT_EQ(Floor(), floor) << c.setupJson;
        EXPECT_TRUE(floor->Host().Active());
        EXPECT_TRUE(floor->StageUI()->Active());
        EXPECT_EQ(account.DungeonId(), 3001);
    }
    EXPECT_EQ(manager->State().ActiveStateName(), "Stage");

    engine::log::Capture log;
    Enter({.spotId = 77});
    EXPECT_TRUE(log.Has(Level::Error, "dungeonDesc NOT EXIST ! id=77"));
    const FiniteStateMachine& scenes = manager->State();
    EXPECT_TRUE(scenes.ActiveStateName() == "World" || scenes.PrevStateName() == "World") << "back to the map";
}

TEST_F(Entrances, TakeTheHeroInAsTheLastFloorLeftHim) {
    // Abnormality 1 ends after 3 turns and 2 has no turns given, so of the two only 2 may appear
    // in the setup.
    TableManager::Instance().LoadTable(
        "abnormalityData",
        PackedAsset<AbnormalityDescriptor>(R"(<t><a id="1" turn="3" kind="1"/><a id="2" kind="2"/></t>)"));
    StageInstance* first = Enter({.spotId = 3001, .levelId = 1});
    ASSERT_TRUE(first);
    Unit& hero = *first->Player();
    hero.SetHp(7);
    for (const int id : {1, 2}) ASSERT_TRUE(hero.AddAbnormality(std::make_shared<Abnormality>(id)));

    const std::string setup = StageInstance::MakeSetupJson({1101, 10, 2}, &hero);
    EXPECT_EQ(setup, R"({"spotId":1101,"levelId":10,"floorId":2,"eventId":0,"returnPub":false,)"
                     R"("player":{"hp":7,"abn":[2]}})")
        << "what ends after some turns stays behind";
    StageInstance* second = EnterBy(setup);
    ASSERT_TRUE(second);
    EXPECT_EQ(second->Player()->Hp(), 7);
    EXPECT_EQ(second->Player()->Condition().AbnormalityList().size(), 1u);
    EXPECT_EQ(second->FloorDesc()->_id, 2);
    EXPECT_EQ(second->InstanceId(), 2);
}

// An event scene comes on a floor of its own, and leaves the one below as it was.
TEST_F(Entrances, OfScenesLeadBackToTheFloorBelow) {
    StageInstance* below = Enter({.spotId = 3001, .levelId = 1});
    ASSERT_TRUE(below);
    Unit* hero = below->Player();
    hero->SetHp(7);
    constexpr int unknownScene = 9999;
    // Without a next scene, and with one that can't be found, the way leads back. The second round
    // starts from the same floor, so it also shows that the first left it usable.
    for (const int next : {0, unknownScene}) {
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 2001, .levelId = 1, .eventId = 1011}));
        manager->State().SendEvent("ENTER_STAGE");
        Pass(0.3f);
        ASSERT_NE(Floor(), below);
        EXPECT_TRUE(Floor()->IsEventMode());
        EXPECT_TRUE(manager->IsPlayingEventScene());
        EXPECT_FALSE(below->Host().Active());
        EXPECT_FALSE(below->StageUI()->Active());
        EXPECT_NE(account.Current()->Instance(), hero);

        // Has to be set before the scene reports its end, as that is when the way on is chosen.
        Scene()->SetReservedEventId(next);
        EventManager::Instance().DispatchEvent(
            {EventPopup::EVENT_SCENE_FINISHED, {{"finishMode", 0}, {"eventId", 0}, {"dungeonId", 2001}}});
        Pass(0.1f);
        EXPECT_EQ(Floor(), below);
        EXPECT_FALSE(manager->IsPlayingEventScene());
        EXPECT_TRUE(below->StageUI()->Active());
        EXPECT_TRUE(SoundManager::Instance()->ListenerObj()) << "else every sound is near";
        EXPECT_EQ(account.Current()->Instance(), hero);
        EXPECT_EQ(hero->Hp(), 7);
    }
}

// The stage may hear of one as well, and ask for it again.
TEST_F(Entrances, OfScenesDoNotFadeWithTheFloorThatIsLeft) {
    ASSERT_TRUE(Enter({.spotId = 1101, .levelId = 10, .floorId = 1}));
    manager->State().SendEvent("EXIT_STAGE");
    Pass(0.1f);
    // The scene is asked for twice, by the event and by the quest trigger, 0.1 seconds after the
    // exit was sent. Three seconds later it must be running, and the exit must not have taken it
    // along.
    EventManager::Instance().DispatchEvent(
        {QuestManager::EXECUTE_EVENT_SCENE, {{"spotId", 9001}, {"levelId", 1}, {"floorId", 0}, {"eventId", 1001}}});
    EventQuestTrigger::ExecuteEventScene(1001);
    Pass(3);
    ASSERT_TRUE(Floor());
    EXPECT_TRUE(Floor()->IsEventMode());
    EXPECT_EQ(Floor()->Desc()->_id, 9001);
}

// The camera

class FloorCamera : public PlayedStage {
protected:
    void Hold(int width, int height) {
        engine::Screen::Current().Resize(width, height);
        manager->UpdateRotationSettings(0, true);
        Pass(0.1f);
    }
    StageInstance& EnterRing() {
        StageInstance* floor = Enter({.spotId = 3001, .levelId = 1});
        // Throws because ASSERT_TRUE needs a function that returns void, and a reference can't
        // stand for a floor that isn't there.
        if (!floor) throw std::runtime_error("there is no floor");
        return *floor;
    }
    vec3 FromHero() const { return camera.Position() - Floor()->Player()->Host().Position(); }
    // Where the middle of the picture meets the hero's place.
    float LookHeight() const {
        // Follows the line of sight from the camera until its x equals the hero's. From -10 in x
        // and 10 in y, with a direction of 1 in x and -1 in y, that gives 10 - (-1 * -10) / 1 = 0,
        // the height of his own position. way.x must not be 0, which holds for a camera that looks
        // in diagonally.
        const vec3 from = FromHero(), way = camera.Forward();
        return from.y - way.y * from.x / way.x;
    }

    engine::Object& camera = *engine::Scene::Current().Find("Game Root/Main Camera");
};

TEST_F(FloorCamera, KeepsItsDistanceToTheHero) {
    struct Case {
        float zoom;
        int width, height;
        float distance, look;
    };
    // Upright, the distance equals the zoom; on the wide screen 28 becomes 28 * 0.6 = 16.8. Close
    // to the hero the view goes up from his position, by 0.45 at 11 and by 0.9 at 8.
    constexpr Case cases[] = {
        {28, 720, 1280, 28, 0}, {28, 1280, 720, 16.8f, 0}, {11, 720, 1280, 11, 0.45f}, {8, 720, 1280, 8, 0.9f}};
    for (const auto& [zoom, width, height, distance, look] : cases) {
        engine::Preferences::Current().SetFloat("mainCameraZoom", zoom);
        Hold(width, height);
        EnterRing();
        const vec3 from = FromHero();
        EXPECT_NEAR(from.y, distance, 1e-3f) << zoom;
        // Height and distance over the ground are equal, so the camera stands 45 degrees above the
        // hero. As x equals z, each is 28 / sqrt(2) in size, about 19.8, at a distance of 28.
        EXPECT_NEAR(glm::length(vec2(from.x, from.z)), distance, 1e-3f);
        EXPECT_NEAR(from.x, from.z, 1e-3f) << "from the lower left";
        EXPECT_NEAR(LookHeight(), look, 1e-3f);
    }
}

TEST_F(FloorCamera, HearsTheHeroWellAndWhatIsFarAwayLess) {
    const Unit& unit = *EnterRing().Player();
    Pass(0.1f);
    const engine::Object& ear = *SoundManager::Instance()->ListenerObj();
    const float hero = engine::LoudnessOver(glm::distance(ear.Position(), unit.Host().Position()));
    EXPECT_GT(hero, 0.7f) << "above the music, which is half as loud";
    EXPECT_LT(engine::LoudnessOver(SoundManager::Instance()->MaxDistance()), hero / 2);
}

TEST_F(FloorCamera, MovesOnToAnotherPlaceAndBack) {
    StageInstance& floor = EnterRing();
    const vec3 home = camera.Position();
    const vec3 way = StageInstance::GetActorPosition(9, 9) - floor.Player()->Host().Position();
    floor.SetCameraTarget(9, 9, 1);
    Pass(0.5f);
    EXPECT_LT(glm::distance(camera.Position(), home + way * 0.5f), 0.3f);
    Pass(1);
    EXPECT_LT(glm::distance(camera.Position(), home + way), 1e-3f);
    EXPECT_EQ(floor.CameraGridPos(), (GridCell{9, 9}));
    floor.SetCameraTarget(nullptr, 0.2f);
    Pass(0.3f);
    EXPECT_LT(glm::distance(camera.Position(), home), 1e-3f);
}

// Steps come 50 times a second, pictures more often.
TEST_F(FloorCamera, FollowsSmoothlyWhateverTheRate) {
    StageInstance& floor = EnterRing();
    Unit& hero = *floor.Player();
    const vec3 start = camera.Position();
    const auto step = std::make_shared<ActorActionMove>(&hero);
    step->Setup(Direction::TOP);
    hero.Controller()->AddActionQueue(step);
    std::vector<float> ways;
    // At 120 frames and 50 steps a second a step falls on 2.4 frames, so a camera moved by steps
    // alone would stand still in some frames and jump in others.
    for (vec3 last = start; ways.size() < 20; last = camera.Position()) {
        runtime.Frame(1 / 120.f);
        ways.push_back(glm::distance(camera.Position(), last));
    }
    const auto begun = std::find_if(ways.begin(), ways.end(), [](float way) { return way > 0; });
    // A start within the first 8 of the 20 frames leaves at least 13 from begun on, so begun[1]
    // exists and there is something to compare.
    ASSERT_LT(begun - ways.begin(), 8);
    // The first moving frame may hold just part of the way, so the second one is the measure.
    for (auto way = begun + 2; way != ways.end(); ++way) EXPECT_NEAR(*way, begun[1], begun[1] * 0.05f);
}

}  // namespace stage_test
