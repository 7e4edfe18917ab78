// The measure of the tables: a plain player with a new account, who can die and is given nothing, plays the story.
// SEEDS=20 in the environment plays so many runs in place of the few here, FIRST_SEED=500 plays others.
#include <cstdlib>
#include <numeric>

#include "actors/ActorController.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Input.h"
#include "stage/StageInstance.h"
#include "stage/map/GridRoad.h"
#include "support/HastyPlayer.h"
#include "support/OnTheMap.h"
#include "support/Outfitter.h"
#include "support/PromptAnswers.h"
#include "support/ScriptedPlayer.h"
#include "units/Unit.h"

namespace story_test {

// With SEEDS=20 and FIRST_SEED=500 these are 500 to 519; with neither and a count of 5 they are 1
// to 5. A text without a number is read as 0.
std::vector<int> StorySeeds(int count) {
    const char *more = std::getenv("SEEDS"), *first = std::getenv("FIRST_SEED");
    std::vector<int> seeds(static_cast<std::size_t>(more ? std::atoi(more) : count));
    std::iota(seeds.begin(), seeds.end(), first ? std::atoi(first) : 1);
    return seeds;
}

// One account's evenings, from the ferry on. It lies on the map between its doings.
class Campaign final : public OnTheMap {
public:
    static constexpr int MOST_TRIES = 3;

    // The tries include the one that won, so a win at once has tries == 1. A lowestLife of 1 also
    // stands for "no boss has hurt the hero yet", and Play relies on that.
    struct Outcome {
        bool won = false;
        int tries = 0, deaths = 0, turns = 0;
        float lowestLife = 1;  // in the fight with its boss, of the first try that got there
    };

    // With a control given, the dungeons of the story are played by a HastyPlayer using it,
    // otherwise by the plain ScriptedPlayer.
    explicit Campaign(int seed, std::optional<Walker::Control> hurry = {}) : _seed(seed), _hurry(hurry) {
        Make("PromptAnswers").Add<PromptAnswers>();
        // The arrival has shown tips by other dice, and a tip that was seen too often is drawn again.
        for (int tip = 1; tip <= 8; ++tip) engine::Preferences::Current().Delete("PLAY_TIP_" + std::to_string(tip));
    }
    int Level() const { return player.Level(); }

    // The story

    Outcome SilenceTheBell() {
        Visit(GUILD);
        return Play("causeway", 0, 1001, 17);
    }
    bool HasDoneTheFirstQuest() {
        // The question comes after another visit, so that what the guild does about a finished run
        // is counted in.
        Visit(GUILD);
        return player.Quest().IsCompleteQuest(1001);
    }
    Outcome RescueTam() {
        Visit(GUILD);
        Visit(PUB);
        // The outcome is kept aside, because the pub has to be visited once more after the run,
        // whichever way it ended.
        const Outcome outcome = Play("Tam", 0, 1040, 3);
        Visit(PUB);
        return outcome;
    }
    Outcome FetchTheBoots() {
        Visit(GUILD);
        return Play("choir", 1, 1060, 3);
    }
    Outcome SnuffTheQueen() {
        const Outcome outcome = Play("crypt", 2, 1060, 5);
        Visit(GUILD);
        // Holds in both directions: a won crypt must complete the quest, and a lost one must leave
        // it open.
        EXPECT_EQ(player.Quest().IsCompleteQuest(1060), outcome.won);
        ExpectServerAgrees();
        return outcome;
    }
    void HandOverToTheArcher() {
        // The gear comes off while the first hero is still the current one. The shopping before
        // the next try then dresses the archer from what lies in the bag.
        Outfitter().TakeAllOff(MapButton("InventoryButton"));
        Tap(MapButton("SkillButton"));
        Settle();
        Tap("SkillPopup/Background/ChangeButton");
        Listen();
        EXPECT_EQ(player.CurrentClass(), ActorClass::ARCHER);
    }

    // What comes after it, in the gear that it has left: each tells how far the hero has come.

    int WavesOfTheRing() {
        // The arena is entered from its shop in the town, so this can't go through Visit, which
        // would lead back to the map.
        EnterTown();
        EnterShop(RING);
        Tap("ShopPopup(Clone)/Controls/EnterArenaButton");
        return Venture("ring", [](const StageInstance& floor) {
            // Between roads there is none to ask. The 0 does no harm, because Venture keeps the
            // highest value.
            const GridRoad* ring = floor.Player()->GetCurrentRoad();
            return ring ? ring->PlatformingIndex : 0;
        });
    }
    int FloorsOfTheCellar() {
        ChooseLevel(CELLAR, 0);
        return Venture("cellar", [](const StageInstance& floor) {
            // A floor counts once it is cleared: the comparison is 1 until then, so floor 3 gives
            // 2 during the fight and 3 after it.
            return floor.FloorDesc()->_id - (floor.ClearState() != StageClearState::POST_CLEAR);
        });
    }
    int ChampionsOfTheHall() {
        ChooseLevel(HALL, 0);
        return Venture("hall", [](const StageInstance& floor) {
            // Counts who is left rather than who fell: with four bosses alive, 6 - 4 = 2 are
            // beaten. Empty entries among the units are passed over.
            int standing = 0, fighting = 0;
            for (const auto& unit : floor.Units()) {
                if (!unit || !unit->IsBoss() || !unit->IsAlive()) continue;
                ++standing;
                fighting += unit->Controller()->IsEngaged();
            }
            EXPECT_LE(fighting, 1) << "the champions wait for their turn";
            return CHAMPIONS - standing;
        });
    }

    // A hero with bare hands and the first two skills, who has somehow come to the last floor.
    bool BeatsTheQueenUnprepared(ActorClass hero, int level) {
        // Gives just the experience of that level and goes straight to the last floor, with no
        // call of Shop. The comparison is thus between the same fight with and without the town's
        // help.
        Earn({.exp = TableManager::Instance().ExpSets().Get(level)});
        Complete(1040);
        player.SelectCharacter(hero);
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = PRIORY, .levelId = 30, .floorId = 3}));
        manager->State().SendEvent("ENTER_STAGE");
        ScriptedPlayer careless;
        const bool won = Follow(careless) == ScriptedPlayer::End::CLEARED;
        std::printf("seed %d %s unprepared: %s, deaths %d, life %.0f %%\n", _seed, player.Current()->Name().c_str(),
                    won ? "won" : "lost", careless.Deaths(), careless.LowestLife() * 100);
        return won;
    }

private:
    enum Spots { TOWN = 1001, PRIORY = 1101, CELLAR = 1301, HALL = 2001 };
    // Entries without a number go on from the one before: STUDY is 1001012, GUILD 1001016, PUB
    // 1001017 and RING 1001018.
    enum Shops { FORGE = 1001011, STUDY, MARKET = 1001015, GUILD, PUB, RING };
    static constexpr int CHAMPIONS = 6;

    // The base is a test fixture and needs a body to be constructed. With an empty one, a test can
    // make a campaign per seed as an ordinary object.
    void TestBody() override {}
    // Through the fade. The next scene begins with the dice of the seed, whatever the clouds of the map have drawn.
    void ArriveWithFreshDice() {
        // Seeds before each frame until the scene changes, so the frame in which the new one
        // begins starts from a known number and not from what the old scene has drawn. Seed 3
        // gives 3002 for its second scene. After 200 frames, 4 seconds, it stops waiting.
        const SceneBase* left = manager->CurrentScene();
        ++_scenes;
        for (int frames = 0; frames < 200 && manager->CurrentScene() == left; ++frames) {
            Well512::Seed(static_cast<std::uint32_t>(_seed * 1000 + _scenes));
            Pass(0.02f);
        }
        Arrive();
    }
    engine::Object& MapButton(const std::string& name) const {
        return Ui("WorldUI(Clone)/ControlPanel/MainHud/" + name);
    }

    // Skips what is told and closes what is open, until that screen is on top, or the map or the town lies bare.
    void Listen(const std::string& screen = "") {
        // Each round deals with what lies on top, as one popup may bring up the next; 30 rounds
        // are the limit. A stage counts as something still open even without a popup.
        Settle();
        for (int popups = 0; popups < 30 && (manager->PopupCount() > 0 || Place() == "Stage"); ++popups) {
            Pass(1.2f);
            Settle();
            // Left open for the caller, who wants to use this screen.
            if (TopScreen() && TopScreen()->Name() == screen) return;
            if (manager->IsTopModal(manager->UIRoot()->Find("EventPopup(Clone)"))) {
                SkipScene();
            } else if (manager->PopupCount() > 0) {
                // Pressed and let go, since a key that stayed down couldn't be pressed anew in the
                // next round.
                for (const bool held : {true, false}) engine::Input::Current().Press(engine::Key::Escape, held);
                Arrive();
            }
        }
        // Reached with a screen asked for, this means that it didn't come up. It throws, because
        // the steps that follow would tap on the wrong things.
        if (manager->PopupCount() > 0 || !screen.empty()) throw std::runtime_error("the way is barred: " + screen);
    }

    // The town

    void EnterTown() {
        Tap(Spot(TOWN));
        ArriveWithFreshDice();
        Listen();
    }
    void LeaveTown() {
        Tap("TownUI(Clone)/ControlPanel/MainHud/ExitButton");
        Arrive();
        Listen();
    }
    void EnterShop(int shop) {
        Tap(Spot(shop));
        Arrive();
        Listen("ShopPopup(Clone)");
    }
    // Begins and ends on the map. With business the shop's popup has to open; without it the hero
    // merely goes there, and Listen gets through whatever he is told.
    void Visit(int shop, const std::function<void()>& business = {}) {
        EnterTown();
        if (business) {
            EnterShop(shop);
            business();
        } else {
            Tap(Spot(shop));
            Arrive();
        }
        Listen();
        LeaveTown();
    }
    // The order matters. Dressing first shows what is spare and can be sold, and the materials
    // have to be in the bag before the forge can use them. Upgrades come before new gear, and the
    // market's gear gets what gold is left. Dressing again after the purchases puts on the gear
    // and learns from the books.
    void Shop() {
        Outfitter outfitter;
        const auto dress = [&] {
            outfitter.WearTheBest(MapButton("InventoryButton"));
            outfitter.Learn(MapButton("InventoryButton"), MapButton("SkillButton"));
        };
        dress();
        Visit(STUDY, [&] {
            outfitter.SellSpares();
            outfitter.BuyBooks(STUDY);
        });
        Visit(MARKET, [&] { outfitter.BuyMaterials(MARKET, FORGE); });
        Visit(FORGE, [&] {
            outfitter.Upgrade(FORGE);
            outfitter.BuyGear(FORGE);
        });
        dress();
        Visit(MARKET, [&] { outfitter.BuyGear(MARKET); });
        dress();
    }

    // Dungeons

    // A level, by its place on the dungeon's picture.
    void ChooseLevel(int dungeon, int marker) {
        Tap(Spot(dungeon));
        Settle();
        // Some dungeons show a picture with markers first, while others lead straight to the
        // entry. For those the marker isn't used.
        if (Shows("EnterPopup(Clone)")) {
            std::vector<engine::Object*> markers;
            for (const auto& child : Ui("EnterPopup(Clone)/Background/DungeonImage").Children())
                if (child->Name() == "DungeonFloor(Clone)") markers.push_back(child.get());
            // Markers count from 0 in the order of the picture's children; at() throws for one
            // that isn't there.
            Tap(*markers.at(marker));
            Settle();
        }
        Look(std::to_string(_scenes) + "-entry");
        Tap("EnterLevelPopup(Clone)/Background/ConfirmButton");
    }
    ScriptedPlayer::End Follow(ScriptedPlayer& hero) {
        ArriveWithFreshDice();
        // A barred entry would otherwise look like a run that was lost at once.
        if (Place() != "Stage") throw std::runtime_error("no way in at level " + std::to_string(player.Level()));
        hero.mostTurns = 5000;
        hero.spendsCrystals = false;
        hero.onMoment = [this](const std::string& moment) {
            Look(std::to_string(_scenes) + "-" + moment);
            EXPECT_FALSE(Shows("BossRoomPopup(Clone)") && Shows("QuestPopup")) << "one banner lies over the other";
        };
        const ScriptedPlayer::End end = hero.Play();
        // Being stuck is no defeat. It ends the test with the player's story instead of counting
        // as a lost try.
        if (end == ScriptedPlayer::End::STUCK)
            throw std::runtime_error("seed " + std::to_string(_seed) + ": " + hero.Story() + hero.Picture());
        Arrive();
        Listen();
        // A run may lead back to the town or to the map. The callers count on the map.
        if (Place() == "Town") LeaveTown();
        return end;
    }
    // Each try begins in the shops, and the hero gets up once in it: that is free.
    Outcome Play(const char* name, int marker, int quest, int objective) {
        Outcome outcome;
        const int level = player.Level();
        // The step of the loop runs after a won try as well: a win at once leaves tries at 1,
        // three defeats leave it at 3.
        for (; !outcome.won && outcome.tries < MOST_TRIES; ++outcome.tries) {
            Shop();
            ChooseLevel(PRIORY, marker);
            const auto hero = _hurry ? std::make_unique<HastyPlayer>(*_hurry) : std::make_unique<ScriptedPlayer>();
            hero->wearsFinds = true;
            // Who falls together with the boss has done the quest, but hasn't opened the next level.
            outcome.won = Follow(*hero) == ScriptedPlayer::End::CLEARED;
            if (outcome.won) EXPECT_TRUE(player.Quest().IsCompleteQuest(quest, objective)) << "was walked past";
            outcome.deaths += hero->Deaths();
            outcome.turns += hero->Turns();
            // Stays open while it is 1, so tries that ended before the boss don't count, and later
            // fights don't replace the first.
            if (outcome.lowestLife == 1) outcome.lowestLife = hero->LowestLife();
            if (!outcome.won) std::printf("lost after %s", hero->Story().c_str());
        }
        std::printf("seed %d %s%s %s: tries %d, deaths %d, life %.0f %%, turns %d, level %d to %d, gold %d\n", _seed,
                    player.Current()->Name().c_str(), _hurry ? " in a hurry" : "", name, outcome.tries, outcome.deaths,
                    outcome.lowestLife * 100, outcome.turns, level, player.Level(), player.Gold());
        return outcome;
    }
    // Asks for the progress at each turn and keeps the highest, so falling or leaving takes
    // nothing away. How the run ended isn't asked, as these places are played until the hero is
    // beaten or through.
    int Venture(const char* name, const std::function<int(const StageInstance&)>& progress) {
        int reached = 0;
        ScriptedPlayer hero;
        hero.onTurn = [&](const StageInstance& floor) { reached = std::max(reached, progress(floor)); };
        Follow(hero);
        std::printf("seed %d %s %s: beats %d, deaths %d, turns %d, level %d\n", _seed, player.Current()->Name().c_str(),
                    name, reached, hero.Deaths(), hero.Turns(), player.Level());
        return reached;
    }

    // The scenes are counted to vary the dice from one to the next, and to number the pictures.
    int _seed, _scenes = 0;
    std::optional<Walker::Control> _hurry;
};

// With either thumb.
TEST(TheFirstQuest, IsMostlyDoneInOneRunByWhoeverIsInAHurry) {
    const std::vector<int> seeds = StorySeeds(5);
    int atOnce = 0;
    for (const auto control : {Walker::Control::CLASSIC, Walker::Control::SMART})
        for (const int seed : seeds) {
            Campaign campaign(seed, control);
            // Exactly 1 means won at the first try, since a lost one is followed by another.
            atOnce += campaign.SilenceTheBell().tries == 1;
            EXPECT_TRUE(campaign.HasDoneTheFirstQuest()) << "seed " << seed;
        }
    // At least 70 % over both controls: 5 seeds make 10 runs, of which 7 have to succeed.
    // Multiplying avoids a division that would round.
    EXPECT_GE(atOnce * 10, std::ssize(seeds) * 2 * 7);
}

TEST(TheFirstLevel, IsMostlyWonAtTheFirstTry) {
    const std::vector<int> seeds = StorySeeds(10);
    int won = 0;
    for (const int seed : seeds) won += Campaign(seed).SilenceTheBell().tries == 1;
    // With 10 seeds, at least 8.
    EXPECT_GE(won * 10, std::ssize(seeds) * 8);
}

class Story : public testing::TestWithParam<ActorClass> {};
INSTANTIATE_TEST_SUITE_P(OfEitherHero, Story, testing::Values(ActorClass::FIGHTER, ActorClass::ARCHER),
                         [](const auto& hero) { return EnumName(hero.param); });

TEST_P(Story, IsWonButIsNoWalk) {
    const std::vector<int> seeds = StorySeeds(5);
    int bosses = 0, closeCalls = 0, waves = 0, floors = 0, champions = 0;
    // Also keeps the tally of the bosses that drew blood, and of those that took the hero below
    // half of his life.
    const auto isWon = [&](const Campaign::Outcome& outcome) {
        bosses += outcome.lowestLife < 1;
        closeCalls += outcome.lowestLife < 0.5f;
        return outcome.won;
    };
    for (const int seed : seeds) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Campaign campaign(seed);
        // Assertions, because each dungeon builds on the one before and the rest would fail for no
        // reason of its own.
        ASSERT_TRUE(isWon(campaign.SilenceTheBell()));
        ASSERT_TRUE(isWon(campaign.RescueTam()));
        if (GetParam() == ActorClass::ARCHER) campaign.HandOverToTheArcher();
        ASSERT_TRUE(isWon(campaign.FetchTheBoots()));
        ASSERT_TRUE(isWon(campaign.SnuffTheQueen()));
        EXPECT_GE(campaign.Level(), 10);
        EXPECT_LE(campaign.Level(), 14);

        waves += campaign.WavesOfTheRing();
        floors += campaign.FloorsOfTheCellar();
        champions += campaign.ChampionsOfTheHall();
    }
    // More than half of those fights have to be close: of 20, at least 11.
    EXPECT_GT(closeCalls * 2, bosses);
    // Sums over the seeds, so a good evening makes up for a poor one: with 5 seeds 15 waves, 10
    // floors and 5 champions are asked for.
    EXPECT_GE(waves, 3 * std::ssize(seeds));
    EXPECT_GE(floors, 2 * std::ssize(seeds));
    EXPECT_GE(champions, std::ssize(seeds));
}

TEST_P(Story, IsLostByWhoBuysWearsAndLearnsNothing) {
    // Level 11 lies within the 10 to 14 that the played story has to end with, so it isn't a low
    // level that decides the fight.
    for (const int seed : StorySeeds(3))
        EXPECT_FALSE(Campaign(seed).BeatsTheQueenUnprepared(GetParam(), 11)) << "seed " << seed;
}

}  // namespace story_test
