#pragma once

#include <memory>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class BlockClearState;

// The banner with what a room asks for, and with how it went. Its tween takes it away again.
class ObjectiveOverlay final : public engine::Component {
public:
    void Setup(std::shared_ptr<BlockClearState> clearState) { _clearState = std::move(clearState); }
    void ShowObjectiveOverlay();

    void OnCreate() override;

private:
    void Show();

    engine::Deferred<std::shared_ptr<BlockClearState>> _clearState{this, &ObjectiveOverlay::Show};
};
