/*
 * Checks the state of the account that the device works out for itself: ranking totals, levels,
 * the chosen hero and the settings. SampleGame() loads the tables that levels and heroes are
 * looked up in, so a test calls it before it needs them; the test of levels first goes without, to
 * see the lookup fail. The heroes are chosen through EgoPlayer, which tells of a change by an
 * event and keeps the class in the preferences.
 */
#include "account/EgoPlayer.h"

#include <nlohmann/json.hpp>

#include "core/EventManager.h"
#include "core/PlayerSettings.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Preferences.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace ego_player_test {

using engine::Preferences;

class Accounts : public FreshWorld {
protected:
    void AddHeroes() {
        player.AddCharacter({{"character_id", 71}, {"class_type", "FIGHTER"}});
        player.AddCharacter({{"character_id", 72}, {"class_type", "ARCHER"}});
    }
    EgoPlayer& player = EgoPlayer::Instance();
};

TEST_F(Accounts, OnlyGainsCountForTheRankings) {
    player.SetGold(100);
    player.SetGold(150);
    player.SetGold(20);
    player.SetGold(30);
    EXPECT_EQ(player.Gold(), 30);
    // The steps up are 100, 50 and 10, which make 160; the fall from 150 to 20 takes nothing away.
    EXPECT_EQ(player.LbGold(), 160);
    player.SetRp(5);
    player.SetRp(1);
    EXPECT_EQ(player.LbRp(), 5);
}

TEST_F(Accounts, TheLevelFollowsTheExperience) {
    const engine::log::Capture log;
    // No tables are loaded yet, so no level can be found: both calls return false and the log
    // names the experience.
    player.SetExp(70);
    EXPECT_FALSE(player.UpdateLevel());
    EXPECT_FALSE(player.CheckLevelUp());
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "Player exp data NOT found !! exp=70"));

    const auto& starts = SampleGame().ExpSets();
    struct Case {
        int exp, level, start, next;
    };
    // The rows stand on both sides of a border: one point below the start of level 2 is still
    // level 1. From level 30 on there is no next start, which reads as 0, and more experience
    // changes nothing.
    const Case cases[] = {
        {0, 1, 0, starts.Get(2)},
        {starts.Get(2) - 1, 1, 0, starts.Get(2)},
        {starts.Get(2), 2, starts.Get(2), starts.Get(3)},
        {starts.Get(30) - 1, 29, starts.Get(29), starts.Get(30)},
        {starts.Get(30), 30, starts.Get(30), 0},
        {starts.Get(30) + 1000, 30, starts.Get(30), 0},
    };
    for (const Case& c : cases) {
        player.SetExp(c.exp);
        // True means that a level was found, not that it changed: the second row stays at level 1.
        EXPECT_TRUE(player.UpdateLevel());
        EXPECT_EQ(player.Level(), c.level) << c.exp;
        EXPECT_EQ(player.CurrentLevelExp(), c.start) << c.exp;
        EXPECT_EQ(player.NextLevelExp(), c.next) << c.exp;
    }
    EXPECT_FALSE(player.CanGetExp());
    EXPECT_FALSE(player.CheckLevelUp());
    // A level above the last is cut down to 30.
    player.SetLevel(31);
    EXPECT_EQ(player.Level(), 30);

    // CheckLevelUp() goes by the level that is held: at 4, one point short of level 5 does
    // nothing, and the next point raises it.
    player.SetLevel(4);
    player.SetExp(starts.Get(5) - 1);
    EXPECT_FALSE(player.CheckLevelUp());
    player.SetExp(starts.Get(5));
    EXPECT_TRUE(player.CheckLevelUp());
    EXPECT_EQ(player.Level(), 5);
}

TEST_F(Accounts, TheNextAdventureLevelIsKnown) {
    const auto& needed = SampleGame().AdvExpSets();
    player.SetAdvLevel(1);
    EXPECT_EQ(player.NextAdvExp(), needed.Get(2));
    player.SetAdvLevel(1'000'000);  // nothing comes after the last
    // A level without a successor leaves the last known goal standing, here still that of level 2.
    EXPECT_EQ(player.NextAdvExp(), needed.Get(2));
    constexpr int most = std::numeric_limits<int>::max();
    player.SetLevel(economy::MAX_LEVEL);
    // At the highest level a gain goes to the adventure experience. Adding 5 to one below the
    // limit of int would overflow, so it must stop at the limit.
    player.SetAdvExp(most - 1);
    player.GainExp(5);
    EXPECT_EQ(player.AdvExp(), most);
}

TEST_F(Accounts, GoOnWithTheHeroWhoIsLeft) {
    SampleGame();
    player.AddCharacter({{"character_id", 71}, {"class_type", "WIZARD"}});
    player.AddCharacter({{"character_id", 72}, {"class_type", "ARCHER"}});
    // The wizard was added first, yet the archer must be chosen.
    EXPECT_EQ(player.SelectCharacter(ActorClass::ALL), player.FindCharacter(72));
}

// Writes down each hero that the event names, in order, so that a change that was not told, or
// told twice, shows in `names`.
struct Chosen : engine::Target {
    Chosen() {
        EventManager::Instance().AddEventListener(Player::EGO_CHARACTER_CHANGED, engine::Bind(this, &Chosen::Hear));
    }
    void Hear(CustomEvent& event) { names += event.Get<Character*>("character")->Name() + " "; }
    std::string names;
};

TEST_F(Accounts, AHeroIsChosenByClassOrInTurn) {
    SampleGame();
    Chosen chosen;
    // The fighter is the class even before there are heroes, but choosing one then gives null.
    EXPECT_EQ(player.CurrentClass(), ActorClass::FIGHTER);
    EXPECT_EQ(player.SelectCharacter(ActorClass::FIGHTER), nullptr);
    EXPECT_EQ(player.ChangeCharacter(true), nullptr);

    AddHeroes();
    EXPECT_EQ(player.SelectCharacter(ActorClass::ARCHER), player.FindCharacter(72));
    // A class without a hero gives null and must leave the archer chosen, in the player as in the
    // preferences.
    EXPECT_EQ(player.SelectCharacter(ActorClass::WIZARD), nullptr);
    EXPECT_EQ(player.CurrentClass(), ActorClass::ARCHER);
    EXPECT_EQ(Preferences::Current().GetString("SelectClass"), "ARCHER");
    EXPECT_EQ(player.ChangeCharacter(true), player.FindCharacter(71));
    EXPECT_EQ(Preferences::Current().GetString("SelectClass"), "FIGHTER");
    // With two heroes, forward and back both lead to the other one: from the fighter to the
    // archer, and back again.
    EXPECT_EQ(player.ChangeCharacter(false), player.FindCharacterByActorId(20010));
    EXPECT_EQ(player.ChangeCharacter(false), player.FindCharacterByActorId(10010));
    // Four changes came about, so there are four names; the choices that gave null raised no
    // event.
    EXPECT_EQ(chosen.names, "archer fighter archer fighter ");
}

TEST_F(Accounts, AHeroWithoutAClassIsNobody) {
    SampleGame();
    const engine::log::Capture log;
    // One record lacks the id, one the class, and one has a class that is not known. Each still
    // gives a hero, but one without a descriptor and with an empty name.
    for (const Json& charObj : {Json{{"class_type", "ARCHER"}}, Json{{"character_id", 7}},
                                Json{{"character_id", 7}, {"class_type", "BARD"}}}) {
        const Character& hero = player.AddCharacter(charObj);
        EXPECT_EQ(hero.Desc(), nullptr) << charObj;
        EXPECT_EQ(hero.Name(), "") << charObj;
    }
    // Heroes without a descriptor are in the list now, and the search must neither stumble over
    // them nor take one for actor 0.
    EXPECT_EQ(player.FindCharacterByActorId(0), nullptr);
}

TEST_F(Accounts, SettingsAreThoseOfTheDevice) {
    PlayerSettings& settings = PlayerSettings::Instance();
    Preferences& stored = Preferences::Current();
    // Reads the preferences anew at each call, so the same function shows the state before and
    // after they are stored. Switches become 0 or 1, so that one list holds all.
    const auto values = [&] {
        settings.UpdatePrefs();
        return std::vector<float>{float(settings.ControlType()),
                                  settings.MoveThreshold(),
                                  settings.ControlScale(),
                                  float(settings.GraphicQuality()),
                                  float(settings.RotationType()),
                                  float(settings.ShowHDR()),
                                  float(settings.ShowBlockGrid()),
                                  float(settings.ShowChatting()),
                                  settings.SoundVolume(),
                                  settings.BGMVolume(),
                                  float(settings.ClearMinimapAlways())};
    };
    // Nothing is stored yet, so these are the defaults.
    EXPECT_EQ(values(), (std::vector<float>{0, 0.055f, 0.75f, 1, 1, 0, 1, 1, 1, 1, 0}));

    // Each value stored from here on differs from its default, so a key that was not read would
    // show in the list.
    for (const char* key : {"ControlType", "HDR"}) stored.SetInt(key, 1);
    for (const char* key : {"ShowBlockGrid", "ShowChatting"}) stored.SetInt(key, 0);
    stored.SetInt("QualityLevel", 3);
    stored.SetInt("RotationType", 2);
    stored.SetFloat("MOVE_THRESHOLD", 0.1f);
    stored.SetFloat("CONTROL_SCALE", 0.5f);
    stored.SetFloat("SoundVolume", 0.25f);
    stored.SetFloat("BGMVolume", 0);
    stored.SetBool("allminimap", true);
    EXPECT_EQ(values(), (std::vector<float>{1, 0.1f, 0.5f, 3, 2, 1, 0, 0, 0.25f, 0, 1}));

    EXPECT_FALSE(settings.IsAgreeChatPolicy());
    settings.AgreeChatPolicy();
    EXPECT_TRUE(settings.IsAgreeChatPolicy());
}

}  // namespace ego_player_test
