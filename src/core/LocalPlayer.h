#pragma once

#include "engine/base/Ref.h"

// What time needs of the account of the person who plays. The account implements it, and is the current one from its
// making to its end.
class LocalPlayer : public virtual engine::Target {
public:
    static LocalPlayer* Current();  // none before there is an account

    virtual void Update() = 0;  // once a frame

protected:
    LocalPlayer() { BecomeCurrent(); }

private:
    void BecomeCurrent();
};
