/*
 * Fakes for the device's services that report within the call itself, so a test needs no waiting.
 * Install puts a new fake into the current set of services, which owns it, and returns a reference
 * for setting its answers. That reference holds until something else is put into the same place.
 */
#pragma once

#include "shell/native/DeviceServices.h"

// The services of a device, which answer at once and as the test says.

struct FakeGameServices final : NativeGroup::GameServices {
    // The pointer to a member chooses the place, so one type can stand for any service of this
    // kind.
    static FakeGameServices& Install(std::unique_ptr<GameServices> NativeGroup::DeviceServices::*which) {
        auto& place = NativeGroup::DeviceServices::Current().*which;
        place = std::make_unique<FakeGameServices>();
        return static_cast<FakeGameServices&>(*place);
    }
    bool IsAuthenticated() const override { return authenticated; }
    void Authenticate(std::function<void(const AuthResult&)> report) override {
        // Only the error decides: a result without ids still counts as authenticated.
        authenticated = result.error.empty();
        report(result);
    }
    void SignOut() override { authenticated = false; }
    void ShowAchievements() override {}
    void ReportProgress(std::string_view id, double) override { unlocked += std::string(id) + " "; }

    AuthResult result;
    bool authenticated = false;
    std::string unlocked;
};

struct FakeSocialLogin final : NativeGroup::SocialLogin {
    static FakeSocialLogin& Install() {
        auto& place = NativeGroup::DeviceServices::Current().facebook;
        place = std::make_unique<FakeSocialLogin>();
        return static_cast<FakeSocialLogin&>(*place);
    }
    void Initialize(std::function<void()> done) override { done(); }
    bool IsLoggedIn() const override { return loggedIn; }
    void LogIn(std::string_view, std::function<void(const Result*)> done) override {
        // Set before the report, so the callback already sees the new state. No result, or one
        // without a user id, leaves nobody logged in.
        loggedIn = result && !result->userId.empty();
        done(result ? &*result : nullptr);
    }
    // A slow logout changes nothing here: the test has to clear loggedIn itself.
    void LogOut() override { loggedIn = slow && loggedIn; }

    std::optional<Result> result;
    bool loggedIn = false;
    bool slow = false;  // a log-out takes until the test says so
};
