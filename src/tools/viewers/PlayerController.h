#pragma once

#include "engine/scene/Object.h"
#include "engine/scene/RigidBody.h"

// A demo, apart from the game: the keys drive a body, and the main camera follows a pivot behind it.
class PlayerController final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    engine::Ref<engine::Object> player, pivot;
    float zMultiplier = 2, xMultiplier = 2;  // of the speeds of walking and of turning
    float jumpPower = 5;

    void OnStart() override { rb = player->Get<engine::RigidBody>(); }
    void OnFrame() override;
    void OnStep() override;

private:
    void FollowWithCamera() const;

    engine::Ref<engine::RigidBody> rb;
    bool jump = false;  // at the next step
};
