#pragma once

#include <memory>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class BlockClearState;

// The banner with what a room asks for, and with how it went.
class ObjectiveOverlay final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(std::shared_ptr<BlockClearState> clearState);
    void ShowObjectiveOverlay();

private:
    void Show();

    engine::Deferred<std::shared_ptr<BlockClearState>> _clearState{this, &ObjectiveOverlay::Show};
};
