#pragma once

#include "engine/scene/Component.h"

class CustomEvent;

// Shows what the account has to tell: a skill that was learned, an objective that is done, a scene of the story. The
// account knows no screen: it sends events, and this listens for the whole run, beside the scene manager.
class AccountNews final : public engine::Component {
public:
    void OnEnable() override { Listen(true); }
    void OnDisable() override { Listen(false); }

private:
    void Listen(bool listen);
    void OnSkillLearned(CustomEvent& event);
    void OnObjectiveDone(CustomEvent& event);
    void OnPlayEventScene(CustomEvent& event);
    void OnEnterEventStage(CustomEvent& event);
};
