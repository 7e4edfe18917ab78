#pragma once

#include "actors/ActorControllerBase.h"

// The controller of every actor: touches steer the hero of this device, an AI the other units, a pattern the gimmicks.
// Props decide nothing.
class ActorController final : public ActorControllerBase {
public:
    bool IsEngaged() const;  // an AI that is fighting

private:
    std::unique_ptr<ActorInputController> Factory() override;
};
