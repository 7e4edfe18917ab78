/*
 * Builds requests in the account's name and sends them through NetworkManager. SendRequest has the
 * user log sent and then takes the same path as SendWithoutLog, which adds the player's ids, logs
 * the outcome and hands it to the caller's delegate.
 */
#include "account/MessageAgentBase.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"
#include "core/JsonHelper.h"
#include "engine/base/Log.h"

void MessageAgentBase::SendRequest(const std::string& name, const Json& fields, AnswerDelegate answered,
                                   SendOptions options) {
    UserlogManager::Instance().SendToSyncUserlog(options.background);
    SendWithoutLog(name, fields, std::move(answered), options);
}

void MessageAgentBase::SendWithoutLog(const std::string& name, const Json& fields, AnswerDelegate answered,
                                      SendOptions options) {
    const EgoPlayer& player = EgoPlayer::Instance();
    Json request = {
        {"name", name}, {"player_id", player.PlayerLongId()}, {"player_instance_id", player.PlayerInstanceId()}};
    // Equal keys are overwritten, so a field named "player_id" would replace the one set above.
    request.update(fields);
    // Captures copies, since the references passed in may be gone by the time the reply comes. A
    // timeout also reaches the caller as a failure.
    const auto answer = [name, answered](const Json& reply) {
        const bool succeeded = JsonHelper::IsSuccess(reply);
        if (succeeded)
            engine::log::Info("message [" + name + "] success.");
        else if (reply.contains("timeout"))
            engine::log::Warning("message [" + name + "] timeout!");
        else
            engine::log::Error("message [" + name + "] fail.");
        answered(succeeded, reply);
    };
    NetworkManager::Instance()->SendApi(std::move(request), engine::Bind(this, answer), options);
}

MessageAgentBase::AnswerDelegate MessageAgentBase::OnResult(ResultDelegate successFunc, ResultDelegate failureFunc) {
    return [=](bool succeeded, const Json& reply) { (succeeded ? successFunc : failureFunc)(reply); };
}
