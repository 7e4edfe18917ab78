#pragma once

#include "engine/base/Ref.h"

// What time and sound need of the account of the person who plays. The account implements it, and is the current one
// from its making to its end.
class LocalPlayer : public virtual engine::Target {
public:
    static LocalPlayer* Current();  // none before there is an account

    virtual void Update() = 0;  // once a frame
    // The volume settings, 0 to 1.
    virtual float SoundVolume() const = 0;
    virtual float BGMVolume() const = 0;

protected:
    LocalPlayer();
};
