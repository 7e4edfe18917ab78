#pragma once

#include "actors/ActorInputController.h"

// Lets an active gimmick cast the skills of its pattern.
class GimmickInputController final : public ActorInputController {
public:
    std::shared_ptr<ActorActionBase> ProcessInput() override;
};
