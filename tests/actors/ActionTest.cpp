/*
 * Checks in which order a controller calls its actions, and that a manager doesn't step an actor
 * removed in the same pass. The actions write each call they get into a diary owned by the
 * fixture. Step empties the diary, runs one fixed update of the actor and returns what was
 * written, so a string shows exactly one step. What is written while actions are being added stays
 * in the diary until the next Step or clear.
 */
#include "actors/ActorBase.h"
#include "actors/ActorControllerBase.h"
#include "actors/ActorManager.h"
#include "support/FreshWorld.h"

namespace action_test {

class Doer final : public ActorBase {};

// Offers no input controller, so the actor does nothing but what a test hands to it.
class Controller final : public ActorControllerBase {
    std::unique_ptr<ActorInputController> Factory() override { return nullptr; }
};

// An action that writes down what is asked of it.
class Deed final : public ActorActionBase {
public:
    // An entry is the name, a sign and a space. The signs are + before the start, ! for the start,
    // . for a step, < before the end and | for the end, so "a! a. " is an action that starts and
    // makes one step.
    Deed(ActorBase& owner, std::string& diary, char name, int steps = 1)
        : ActorActionBase(&owner, ActionKind::MOVE), _diary(diary), _name(name), _steps(steps) {}

    bool CanAcceptNextAction(ActionKind) const override { return accepts; }
    bool CanAcceptNextForceAction() const override { return acceptsForce; }
    bool PreExecuteAction() override { return Write('+'); }
    // Write comes first and returns true, so even a start that is refused leaves its mark.
    bool ExecuteAction() override { return Write('!') && starts; }
    void FixedUpdateAction() override {
        // Written before the throw, so the diary shows the step that failed.
        Write('.');
        if (fails) throw std::runtime_error("a deed has failed");
    }
    void PreFinishAction() override { Write('<'); }
    void FinishAction() override { Write('|'); }
    // Counts down with each call. With two steps the first call gives false and the second true.
    bool CheckCompleted() override { return --_steps <= 0; }
    void AnimationEventHandler(std::string_view text) override { _diary += _name + ("\"" + std::string(text)) + "\" "; }

    bool accepts = true, acceptsForce = true, starts = true, fails = false;

private:
    bool Write(char what) {
        _diary += {_name, what, ' '};
        return true;
    }
    std::string& _diary;
    char _name;
    int _steps;
};

class Actions : public FreshWorld {
protected:
    std::shared_ptr<Deed> New(char name, int steps = 1) { return std::make_shared<Deed>(actor, diary, name, steps); }
    std::string Step() {
        diary.clear();
        actor.CustomFixedUpdate();
        return diary;
    }

    std::string diary;
    Doer& actor = Make("Actor").Add<Doer>();
    // Members are set up in the order they are declared, so the actor exists when this runs. The
    // lambda is called at once, gives the actor its controller and returns it for the reference to
    // bind to.
    ActorControllerBase& controller = [this]() -> auto& {
        actor.SetController(std::make_unique<Controller>());
        return *actor.Controller();
    }
    ();
};

TEST_F(Actions, InTheQueueComeOneAfterAnother) {
    EXPECT_TRUE(controller.AddActionQueue(New('a', 2)));
    EXPECT_TRUE(controller.AddActionQueue(New('b')));
    // Adding b makes a prepare for its end at once, though a hasn't even started. It still makes
    // both its steps and prepares a second time when it ends.
    EXPECT_EQ(diary, "a+ a< b+ ") << "the first learns that something follows";
    EXPECT_EQ(Step(), "a! a. ");
    EXPECT_EQ(Step(), "a. a< a| ");
    EXPECT_EQ(Step(), "b! b. b< b| ") << "never in the step in which the first ends";
    EXPECT_EQ(Step(), "");
}

TEST_F(Actions, SideBySideNeverMakeAnActorBusy) {
    controller.AddAction(New('a', 2));
    controller.AddAction(New('b'));
    EXPECT_TRUE(controller.CanAddActionQueue());
    controller.AddActionQueue(New('q'));
    // Both actions at the side and the head of the queue move in the same step, the side ones
    // first. Only the queue decides whether another action may be queued.
    EXPECT_EQ(Step(), "a! a. b! b. b< b| q! q. q< q| ");
    EXPECT_EQ(Step(), "a. a< a| ");
}

TEST_F(Actions, AreRefusedWithoutATrace) {
    const auto busy = New('a', 5), dying = New('d', 5);
    // Refuses an ordinary follower but still lets a forced one in, since acceptsForce stays true.
    // The other action refuses both.
    busy->accepts = false;
    dying->accepts = dying->acceptsForce = false;
    controller.AddActionQueue(busy);
    diary.clear();
    EXPECT_FALSE(controller.CanAddActionQueue());
    EXPECT_FALSE(controller.AddActionQueue(New('b')));
    // Force doesn't help where there is no action at all.
    EXPECT_FALSE(controller.AddActionQueue(nullptr, ActionAddType::FORCE));
    EXPECT_EQ(diary, "");
    EXPECT_TRUE(controller.AddActionQueue(dying, ActionAddType::FORCE));
    EXPECT_FALSE(controller.AddActionQueue(New('b'), ActionAddType::FORCE));

    // The refused actions must not have been queued, so dying follows busy and nothing follows
    // dying.
    EXPECT_EQ(controller.FindNextAction(busy.get()), dying);
    EXPECT_EQ(controller.FindNextAction(dying.get()), nullptr);
}

TEST_F(Actions, ThatFailLeaveTheWayToTheNext) {
    const engine::log::Capture log;
    const auto lame = New('a'), broken = New('b', 9);
    lame->starts = false;
    broken->fails = true;
    controller.AddActionQueue(lame);
    controller.AddActionQueue(broken);
    controller.AddActionQueue(New('c'));
    // A refused start uses up the step, and the next action waits for the following one.
    EXPECT_EQ(Step(), "a! ");
    // Throws in its first step and is dropped, though it had nine to make and never reported an
    // end.
    EXPECT_EQ(Step(), "b! b. ");
    EXPECT_EQ(log.Count(engine::log::Level::Error), 1);
    EXPECT_EQ(Step(), "c! c. c< c| ");
}

TEST_F(Actions, HearOfClipsWhenTheyRunBesideTheOthersOrAtTheHeadOfTheQueue) {
    controller.AddAction(New('a'));
    controller.AddActionQueue(New('b'));
    controller.AddActionQueue(New('c'));
    diary.clear();
    controller.SendAnimationEvent("Attack");
    // The action at the side and the head of the queue hear the clip. The one waiting behind the
    // head doesn't.
    EXPECT_EQ(diary, "a\"Attack\" b\"Attack\" ");
}

TEST_F(Actions, EndWithTheirActorsStage) {
    // The test holds its own share of the action, so it can still ask for the owner after the
    // actor has dropped its actions.
    const auto deed = New('a', 9);
    controller.AddActionQueue(deed);
    Step();
    actor.Cleanup();
    EXPECT_EQ(deed->Owner(), nullptr);
    EXPECT_EQ(Step(), "");
}

TEST_F(FreshWorld, AnActorThatIsRemovedMeanwhileIsNotStepped) {
    // Gives the test a way to enter actors under a fresh id, which takes members of the base class
    // that are not public.
    class Manager final : public ActorManager {
    public:
        void Add(ActorBase& actor) {
            actor.SetId(GenerateInstanceActorId());
            _actorDict.Add(actor.Id(), &actor);
        }
    };
    struct Remover final : ActorBase {
        // Replaces the whole step of the actor: it counts and then removes the other one, if there
        // is one.
        void CustomFixedUpdate() override {
            ++steps;
            if (other) manager->RemoveActor(other);
        }
        ActorManager* manager = nullptr;
        engine::Ref<ActorBase> other;
        int steps = 0;
    };
    auto& manager = Make("Stage").Add<Manager>();
    Remover& first = Make("First").Add<Remover>();
    Remover& second = Make("Second").Add<Remover>();
    manager.Add(first);
    manager.Add(second);
    EXPECT_EQ(second.Id(), 10003);
    first.manager = &manager;
    first.other = &second;
    // Long enough for several fixed steps. The first actor is stepped in all of them, while the
    // second is removed before its turn in the very first.
    Pass(0.1f);
    EXPECT_GT(first.steps, 1);
    EXPECT_EQ(second.steps, 0);
    EXPECT_FALSE(second.Host().Active());
}

}  // namespace action_test
