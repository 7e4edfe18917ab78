/*
 * Chooses by the owner's type who decides for an actor, when the base's Setup asks, and tells
 * whether an AI is fighting.
 */
#include "actors/ActorController.h"

#include "actors/control/AIInputController.h"
#include "actors/control/GimmickInputController.h"
#include "actors/control/PlayerInputController.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

std::unique_ptr<ActorInputController> ActorController::Factory() {
    ActorBase* owner = _owner;
    if (dynamic_cast<Unit*>(owner)) {
        if (_useLocalController) return std::make_unique<PlayerInputController>();
        return std::make_unique<AIInputController>();
    }
    if (dynamic_cast<Gimmick*>(owner)) return std::make_unique<GimmickInputController>();
    // The base then keeps no input controller, and its ProcessInput returns no action.
    return nullptr;
}

bool ActorController::IsEngaged() const {
    const auto* ai = dynamic_cast<const AIInputController*>(InputController());
    return ai && ai->IsEngaged();
}
