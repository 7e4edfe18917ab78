#include "account/MessageAgentBase.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/JsonHelper.h"
#include "engine/base/Log.h"

void MessageAgentBase::SendRequest(const std::string& name, const Json& fields, AnswerDelegate answered,
                                   SendOptions options) {
    const EgoPlayer& player = EgoPlayer::Instance();
    Json request = {
        {"name", name}, {"player_id", player.PlayerLongId()}, {"player_instance_id", player.PlayerInstanceId()}};
    request.update(fields);
    const auto answer = [name, answered](const Json& reply) {
        const bool succeeded = JsonHelper::IsSuccess(reply);
        if (succeeded)
            engine::log::Info("message [" + name + "] success.");
        else
            engine::log::Error("message [" + name + "] fail.");
        answered(succeeded, reply);
    };
    NetworkManager::Instance()->SendApi(std::move(request), engine::Bind(this, answer), options);
}

void MessageAgentBase::SendRequest(const std::string& name, const Json& fields) {
    SendRequest(name, fields, engine::Bind(this, &MessageAgentBase::CallBlockedResultCallbacks));
}

void MessageAgentBase::SetBlockedSuccessResultCallback(ResultDelegate success) {
    _blockedSuccessResultCallback = std::move(success);
}

void MessageAgentBase::SetBlockedResultCallbacks(ResultDelegate success, ResultDelegate failure) {
    _blockedSuccessResultCallback = std::move(success);
    _blockedFailureResultCallback = std::move(failure);
}

void MessageAgentBase::CallBlockedSuccessResultCallback(const Json& reply) {
    std::exchange(_blockedSuccessResultCallback, {})(reply);
}

void MessageAgentBase::CallBlockedFailureResultCallback(const Json& reply) {
    std::exchange(_blockedFailureResultCallback, {})(reply);
}

void MessageAgentBase::CallBlockedResultCallbacks(bool succeeded, const Json& reply) {
    const ResultDelegate success = std::exchange(_blockedSuccessResultCallback, {});
    const ResultDelegate failure = std::exchange(_blockedFailureResultCallback, {});
    (succeeded ? success : failure)(reply);
}
