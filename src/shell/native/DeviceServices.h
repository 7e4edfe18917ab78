#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace NativeGroup {

// The game services of a device: they know who plays on it, and what was achieved.
class GameServices {
public:
    struct Player {
        std::string legacyIdentifier, identifier;
    };
    struct AuthResult {
        std::string error;  // empty: none
        std::optional<Player> localPlayer;
    };

    virtual ~GameServices() = default;
    virtual bool IsAuthenticated() const = 0;
    virtual void Authenticate(std::function<void(const AuthResult&)> report) = 0;  // asks the player
    virtual void SignOut() = 0;
    virtual void ShowAchievements() = 0;
    virtual void ReportProgress(std::string_view achievementId, double percent) = 0;
};

// A social network whose members can sign in with it.
class SocialLogin {
public:
    struct Result {
        std::string userId;  // empty: nobody has signed in
        std::string error;
        bool cancelled = false;
    };

    virtual ~SocialLogin() = default;
    virtual void Initialize(std::function<void()> done) = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual void LogIn(std::string_view permission, std::function<void(const Result*)> done) = 0;  // none: no answer
    virtual void LogOut() = 0;
};

// Where the player pays with real money. It asks, takes the money and sees to the delivery by itself.
class Store {
public:
    virtual ~Store() = default;
    virtual void Purchase(std::string_view productId) = 0;
};

// What this device has of all that. A computer has none; whoever brings the game to a device that does puts it here
// before the first scene starts. All of them answer on the game's own thread.
struct DeviceServices {
    static DeviceServices& Current();

    std::unique_ptr<GameServices> googlePlay, gameCenter;
    std::unique_ptr<SocialLogin> facebook;
    std::unique_ptr<Store> store;
};

}  // namespace NativeGroup
