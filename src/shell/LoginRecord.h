#pragma once

#include <optional>
#include <string>

#include "shell/LoginType.h"

// How the player has signed in last, which the device remembers: the next start signs in alike, without asking.
struct LoginRecord {
    LoginType type = LoginType::GUEST;
    std::string id;  // for the server

    static std::optional<LoginRecord> Read();  // none when nobody has signed in yet, or has signed out
    void Store() const;
    static void Forget();
};
