#include "account/MessageAgentBase.h"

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
