#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "actors/ActorActionBase.h"
#include "actors/ActorInputController.h"

ENUM(ActionAddType, int, NORMAL = 0, FORCE)

// Runs the actions of one actor: some side by side, the others in a queue, one after another.
class ActorControllerBase {
public:
    using Action = std::shared_ptr<ActorActionBase>;

    virtual ~ActorControllerBase() = default;

    void Setup(ActorBase* owner, bool useLocalController);  // the flag marks the hero of this device
    void Cleanup();
    void Step();  // once per fixed step

    // Whether the actor could begin something of that kind now. With REACTION this is what "idle" means everywhere.
    bool CanAddActionQueue(ActionKind type = ActionKind::REACTION) const;
    bool AddActionQueue(Action action, ActionAddType addType = ActionAddType::NORMAL);  // false: refused
    void AddAction(Action action);                                                      // beside the others, always

    Action FindNextAction(const ActorActionBase* current) const;  // what is queued right behind it
    void SendAnimationEvent(std::string_view text);

    Action ProcessInput();  // what the actor wants to do in this turn, or none
    ActorInputController* InputController() const { return _inputController.get(); }
    bool IsPlayer() const { return _useLocalController; }

protected:
    virtual std::unique_ptr<ActorInputController> Factory() = 0;

    engine::Ref<ActorBase> _owner;
    bool _useLocalController = false;

private:
    std::vector<Action> _actions, _actionQueue;
    std::unique_ptr<ActorInputController> _inputController;
};
