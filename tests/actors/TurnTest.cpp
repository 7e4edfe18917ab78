/*
 * Plays whole turns with scripted actors and compares the order of events as one line of text. A
 * Controller makes a Mind, which answers each request with a Deed built from its Plan, and all of
 * them write to the diary of the fixture: "name?" when asked, "name!" when the action starts and
 * "name|" when it finishes. Play hands in the hero's action and runs the clock until the Control
 * phase is back. The expected strings therefore show both who chooses before whom and which
 * actions overlap.
 */
#include <deque>

#include "actors/ActorControllerBase.h"
#include "actors/SimultaneousTurnSystem.h"
#include "engine/base/Log.h"
#include "support/FreshWorld.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

namespace turn_test {

struct Plan {
    ExclusiveState exclusive = ExclusiveState::NONE;
    // Length of the action in updates of 0.02 s.
    int steps = 1;
    bool isHeard = true;  // off: its actor decides nothing
};

// Takes some steps. Only then may another follow.
class Deed final : public ActorActionBase {
public:
    Deed(ActorBase& owner, const Plan& plan, std::string& diary)
        : ActorActionBase(&owner, ActionKind::MOVE), _plan(plan), _diary(diary) {}
    bool CanAcceptNextAction(ActionKind) const override { return false; }
    ExclusiveState GetExclusiveState() const override { return _plan.exclusive; }
    bool ExecuteAction() override { return Write("!"); }
    void FinishAction() override { Write("|"); }
    // The half step keeps rounding in the summed time from costing or saving an update: 3 steps
    // give a limit of 0.05, which 0.04 misses and 0.06 passes.
    bool CheckCompleted() override { return _elapsedTime > 0.02f * (static_cast<float>(_plan.steps) - 0.5f); }

private:
    // Returns true so that ExecuteAction can pass it on as its success.
    bool Write(const char* what) {
        _diary += Owner()->Host().Name() + what + " ";
        return true;
    }
    Plan _plan;
    std::string& _diary;
};

// Does what its plan says, and tells when it is asked.
class Mind final : public ActorInputController {
public:
    Mind(const Plan& plan, std::string& diary) : _plan(plan), _diary(diary) {}
    std::shared_ptr<ActorActionBase> ProcessInput() override {
        if (!_plan.isHeard) return nullptr;
        _diary += _thisActor->Host().Name() + "? ";
        return std::make_shared<Deed>(*_thisActor, _plan, _diary);
    }

private:
    // A reference, so a test can silence an actor later by changing its entry in `plans`. A Deed
    // copies the plan instead and keeps what it was made with.
    const Plan& _plan;
    std::string& _diary;
};

class Controller final : public ActorControllerBase {
public:
    Controller(const Plan& plan, std::string& diary) : _plan(plan), _diary(diary) {}

private:
    std::unique_ptr<ActorInputController> Factory() override { return std::make_unique<Mind>(_plan, _diary); }
    const Plan& _plan;
    std::string& _diary;
};

// Turns without a floor: nobody has a place or a look.
class TurnSystem final : public SimultaneousTurnSystem {
public:
    TurnSystem() {
        _phase.Setup<States>();
        // Action is the phase that calls ExecuteTurn; Control has no callback and just waits for
        // the player's input.
        _phase.SetState(States::Action, {}, [this] { ExecuteTurn(); });
        _phase.AddTransition(States::Control, States::Action, "START_TURN");
        _phase.AddTransition(States::Action, States::Control, "END_TURN");
        _phase.Init(States::Control);
    }
    void Join(Unit& unit, bool isHero) {
        if (isHero) _player = &unit;
        _units.emplace_back(&unit);
    }
    // Takes the unused flag so that Add can call Join in the same way for both types.
    void Join(Gimmick& gimmick, bool) { _gimmicks.emplace_back(&gimmick); }
    void OnFrame() override { _phase.Update(); }
    void OnStep() override {
        // Updates run in the order of joining, which decides the order of "!" and "|" in the
        // diary. The qualified call runs the version of ActorBase even where the derived class has
        // its own.
        for (const auto& unit : _units)
            if (unit) unit->ActorBase::CustomFixedUpdate();
        for (const auto& gimmick : _gimmicks) gimmick->ActorBase::CustomFixedUpdate();
    }
    void EndTurn() override {
        // Counted before the throw, so a failed end is counted too. The throw also skips the base
        // class's EndTurn.
        ++ended;
        if (fails) throw std::runtime_error("a table is wrong");
        SimultaneousTurnSystem::EndTurn();
    }
    int ended = 0;
    bool fails = false;
};

class Turns : public FreshWorld {
protected:
    template <class T = Unit>
    T& Add(const char* name, ActorTeam team, Plan plan = {}, bool isHero = false) {
        T& actor = Make(name).Add<T>();
        actor.SetTeam(team);
        actor.SetController(std::make_unique<Controller>(plans.emplace_back(plan), diary));
        stage.Join(actor, isHero);
        return actor;
    }
    // The hero's Mind stays silent because its actions come through PlayerInput. That is why
    // "hero?" appears in no expected diary.
    void AddHero() { hero = &Add("hero", ActorTeam::PLAYER, {.isHeard = false}, true); }
    std::shared_ptr<Deed> HeroAction(Plan plan = {}) { return std::make_shared<Deed>(*hero, plan, diary); }
    // What happens until the player is asked again.
    std::string Play(std::shared_ptr<Deed> action) {
        diary.clear();
        EXPECT_TRUE(stage.PlayerInput(std::move(action)));
        // At most 100 passes of 0.02 s: a turn that hangs fails the check below after two seconds
        // instead of blocking the run.
        for (int i = 0; i < 100 && stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Action); ++i)
            Pass(0.02f);
        EXPECT_TRUE(stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Control));
        return diary;
    }

    std::string diary;
    // Controllers keep references to these entries. A deque leaves them in place when it grows at
    // its end, where a vector could move them.
    std::deque<Plan> plans;
    TurnSystem& stage = Make("Stage").Add<TurnSystem>();
    Unit* hero = nullptr;
};

TEST_F(Turns, GoTeamByTeamAndEndOnce) {
    Add("ghost", ActorTeam::NONE);
    Add("enemy", ActorTeam::ENEMY);
    AddHero();
    Add("cow", ActorTeam::NEUTRAL);
    Add("friend", ActorTeam::PLAYER);
    // The questions go by team, from the player's to the one without a team, but the deeds follow
    // the order of joining, ghost first. Each takes one step, so it starts and finishes within its
    // actor's update.
    EXPECT_EQ(Play(HeroAction()),
              "friend? enemy? cow? ghost? "
              "ghost! ghost| enemy! enemy| hero! hero| cow! cow| friend! friend| ")
        << "all choose at once, and act at the same time";
    EXPECT_EQ(stage.TurnCount(), 1);
    EXPECT_EQ(stage.ended, 1);

    // A turn in which nobody does anything ends once as well.
    for (Plan& plan : plans) plan.isHeard = false;
    EXPECT_EQ(Play(nullptr), "");
    EXPECT_EQ(stage.ended, 2);
}

TEST_F(Turns, ComeToAnEndWhateverFailsThere) {
    AddHero();
    stage.fails = true;
    const engine::log::Capture log;
    // Play itself checks that the phase returns to Control although EndTurn threw.
    Play(HeroAction());
    EXPECT_EQ(stage.ended, 1);
    EXPECT_EQ(log.Count(engine::log::Level::Error), 1);
}

TEST_F(Turns, ASkillLetsTheNextTeamWait) {
    AddHero();
    Add("friend", ActorTeam::PLAYER);
    Add("enemy", ActorTeam::ENEMY);
    // The friend shares the hero's team and acts during the three steps of the skill. The enemy
    // isn't even asked before "hero|", unlike in a turn without exclusive actions.
    EXPECT_EQ(Play(HeroAction({.exclusive = ExclusiveState::TEAM, .steps = 3})),
              "friend? hero! friend! friend| hero| enemy? enemy! enemy| ");
}

TEST_F(Turns, AnExclusiveSkillRunsAlone) {
    AddHero();
    Add("first", ActorTeam::ENEMY, {.steps = 3});
    Add("boss", ActorTeam::ENEMY, {.exclusive = ExclusiveState::ALONE, .steps = 2});
    Add("last", ActorTeam::ENEMY);
    // The boss chooses along with "first" but starts only when that one's three steps are over,
    // and "last" is asked only after the boss has finished.
    EXPECT_EQ(Play(HeroAction()), "first? boss? hero! hero| first! first| boss! boss| last? last! last| ");
}

TEST_F(Turns, TheDeadHoldUpNothing) {
    AddHero();
    Unit& boss = Add("boss", ActorTeam::ENEMY, {.exclusive = ExclusiveState::ALONE, .steps = 1000});
    Add("last", ActorTeam::ENEMY);
    diary.clear();
    stage.PlayerInput(nullptr);
    Pass(0.1f);
    EXPECT_EQ(diary, "boss? boss! ");
    // 1000 steps would last 20 s. Death releases the turn within 0.1 s, and no "boss|" is written
    // for the broken off deed.
    boss.SetHp(0);
    Pass(0.1f);
    EXPECT_EQ(diary, "boss? boss! last? last! last| ");
    EXPECT_EQ(stage.ended, 1);
}

TEST_F(Turns, ThePlayerIsHeardOnlyWhenTheHeroIsFree) {
    AddHero();
    EXPECT_TRUE(stage.PlayerInput(HeroAction({.steps = 5})));
    EXPECT_FALSE(stage.PlayerInput(HeroAction())) << "the turn runs";
    Pass(0.2f);
    // The first turn took 0.1 s and is over by now. This action is queued past PlayerInput, so the
    // hero is busy without a running turn, and the refused input must not start one.
    hero->ActorBase::Controller()->AddActionQueue(HeroAction({.steps = 5}));
    EXPECT_FALSE(stage.PlayerInput(HeroAction())) << "the hero is busy";
    EXPECT_EQ(stage.TurnCount(), 1);
}

}  // namespace turn_test
