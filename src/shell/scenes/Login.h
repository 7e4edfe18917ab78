#pragma once

#include <string>

#include "engine/base/Json.h"
#include "shell/LoginType.h"
#include "shell/SceneBase.h"

// The title: signs the player in, as last time or as the player chooses, fills the account from the server's answer,
// and waits for a tap. Whatever goes wrong ends in a dialog with a way on.
class Login final : public SceneBase {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void Cleanup() override;

private:
    // Who plays?
    void StartLogin();
    void OpenLoginPopup();
    void SelectLogin(LoginType type);
    void OnSignInFailed(LoginType type, const std::string& message);
    void ShowLoginFailed(const std::string& message);

    // The account
    void SendToLogin(LoginType type, const std::string& id);
    void SendLogin();  // as it was accepted last
    void OnRecvLogin(const Json& reply);
    void OnRecvDataAllGet(const Json& reply);
    void OfferRetry();
    void OnAccountDamaged();

    // The way on
    void StartGame();
    void OnEnterStage();
    void OnClickLogOut();

    bool _sendPacket = false;  // the sign-in has begun
    bool _completed = false;   // the account is there: a tap leads into the game
    bool _entered = false;
};
