#pragma once

#include "shell/SceneBase.h"

// The title: from here the player signs in.
class Login final : public SceneBase {
public:
    void OnEnable() override;
    void Cleanup() override;
};
