#include "engine/Input.h"
#include "engine/files/Settings.h"
#include "support/OnTheMap.h"
#include "support/ScriptedPlayer.h"

namespace story_test {

constexpr int TOWN = 1001, PRIORY = 1101, GUILD = 1001016, PUB = 1001017;

// A hero who can't fall follows the story, by the map and the town.
class Story : public OnTheMap {
protected:
    // Skips what is told and closes what is open, until the map or the town lies bare.
    void Listen() {
        for (int popups = 0; popups < 30 && (manager->PopupCount() > 0 || Place() == "Stage"); ++popups) {
            Pass(1.2f);
            Settle();
            if (const engine::Object* scene = manager->UIRoot()->Find("EventPopup(Clone)");
                manager->IsTopModal(scene)) {
                SkipScene();
            } else if (manager->PopupCount() > 0) {
                for (const bool held : {true, false}) engine::Input::Current().Press(engine::Key::Escape, held);
                Arrive();
            }
        }
        ASSERT_EQ(manager->PopupCount(), 0);
    }
    void Visit(int shop) {
        Tap(Spot(TOWN));
        Arrive();
        Listen();
        Tap(Spot(shop));
        Arrive();
        Listen();
        Tap("TownUI(Clone)/ControlPanel/MainHud/ExitButton");
        Arrive();
        Listen();
    }
    // A level of the priory, by its place on the dungeon's picture. Floors are random, and a room may be lost: as often
    // as it takes to reach an objective.
    void Play(int marker, int quest, int objective) {
        std::string story;
        for (int tries = 0; tries < 8 && !player.Quest().IsCompleteQuest(quest, objective) && !HasFailure(); ++tries) {
            Tap(Spot(PRIORY));
            Settle();
            std::vector<engine::Object*> markers;
            for (const auto& child : Ui("EnterPopup(Clone)/Background/DungeonImage").Children())
                if (child->Name() == "DungeonFloor(Clone)") markers.push_back(child.get());
            Tap(*markers.at(marker));
            Settle();
            Tap("EnterLevelPopup(Clone)/Background/ConfirmButton");
            Arrive();
            ASSERT_EQ(Place(), "Stage");
            ScriptedPlayer hero;
            hero.mostTurns = 5000;
            const ScriptedPlayer::End end = hero.Play();
            std::printf("%s after %d turns, level %d\n", EnumName(end).c_str(), hero.Turns(), player.Level());
            story = hero.Story();
            ASSERT_NE(end, ScriptedPlayer::End::STUCK) << story << hero.Picture();
            Arrive();
            Listen();
        }
        ASSERT_TRUE(player.Quest().IsCompleteQuest(quest, objective)) << quest << " " << objective << ": " << story;
    }
};

TEST_F(Story, CanBePlayedToItsEnd) {
    player.IsMortal = false;
    Visit(GUILD);
    Play(0, 1001, 17);
    Visit(GUILD);

    Visit(PUB);
    Play(0, 1040, 3);
    Visit(PUB);
    EXPECT_TRUE(player.CanSelectArcher());

    ExpectServerAgrees();

    // The scripted player never opens his bag: from here on he needs the level and the gear of some evenings more.
    engine::Settings::Current().Set("testing", "1");
    manager->ConsolePopup()->Send("ExecuteConsoleCommand", std::string("/testset 2901"));
    Settle();
    Listen();
    Visit(GUILD);
    Play(1, 1060, 3);
    Play(2, 1060, 5);
    Visit(GUILD);
    EXPECT_TRUE(player.Quest().IsCompleteQuest(1060));
    ExpectServerAgrees();
}

}  // namespace story_test
