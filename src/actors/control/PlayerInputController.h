#pragma once

#include <array>

#include "actors/ActorInputController.h"
#include "engine/scene/Object.h"

class CustomEvent;
class PlayerInputStrategy;
class SkillSlotUI;

// Turns touches into actions of the hero. The stage calls ProcessInput in every frame; what the player asks for goes
// straight to the turn system. There are two ways to steer, and the options choose one.
class PlayerInputController final : public ActorInputController {
public:
    MEMBER_ENUM(ControlType, int, SMART = 0, CLASSIC, MAX)
    using SkillButtons = std::array<engine::Ref<SkillSlotUI>, 4>;

    PlayerInputController();
    ~PlayerInputController() override;

    void Setup(ActorBase* actor) override;
    void Cleanup() override;
    std::shared_ptr<ActorActionBase> ProcessInput() override;  // none, always

    void Skill(int index, engine::Object* skillButtonObj, const SkillButtons& skillButtons);  // a skill button
    bool Action();                                                                            // the action button
    void CancelAiming();
    void DisableActionTiles();

private:
    PlayerInputStrategy& Current() const;
    void OnOptionChanged(CustomEvent& event);
    void OnPlayerEngaged(CustomEvent& event);
    void OnPlayerResurrected(CustomEvent& event);

    int _currentType = 0;
    std::array<std::unique_ptr<PlayerInputStrategy>, 2> _controllers;
};
