#pragma once

#include <string>

#include "engine/base/Json.h"
#include "engine/scene/Component.h"
#include "shell/LoginType.h"

// The account button of the options screen, whose object this component shares. It binds the player's game to another
// way to sign in, or fetches the game that is bound to that already.
class LoginLink final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void OnEnable() override { UpdateAccountIcon(); }

private:
    void UpdateAccountIcon();
    void OnClickAccountButton();
    void SelectLogin(LoginType type);
    void SendToCheckLoginId(const std::string& id);
    void OnRecvCheckLoginId(bool succeeded, const Json& reply);

    void OnDataOverwriteClicked();
    void SendToChangeLogin();
    void OnRecvChangeLogin(bool succeeded);

    void OnDataLoadClicked();
    void OnDataLoadConfirmed();

    bool IsPresentId(const std::string& id) const;
    void TakeNewLogin();

    LoginType _tmpLoginType = LoginType::NONE;  // what was chosen,
    std::string _tmpLoginId;                    // and who that is
};
