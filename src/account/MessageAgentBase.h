#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/base/Json.h"
#include "shell/net/NetworkManager.h"

// The base of all who send requests of the account: the player and the account's managers. It keeps the callbacks of
// the one request that a screen waits for; a later request replaces them. The class that answers the reply calls them.
class MessageAgentBase : public virtual engine::Target {
public:
    // Takes the server's reply; an empty one when there was nothing to ask.
    using ResultDelegate = engine::Handler<void(const Json& reply)>;

    // Sends a request of the account: its name, who asks, and the fields.
    using AnswerDelegate = engine::Handler<void(bool succeeded, const Json& reply)>;
    void SendRequest(const std::string& name, const Json& fields, AnswerDelegate answered, SendOptions options = {});

protected:
    void SendRequest(const std::string& name, const Json& fields);  // the blocked callbacks hear how it went

    void SetBlockedSuccessResultCallback(ResultDelegate success);
    void SetBlockedResultCallbacks(ResultDelegate success, ResultDelegate failure);

    // Each callback is forgotten before it runs: it may send the agent's next request, which brings its own.
    void CallBlockedSuccessResultCallback(const Json& reply);
    void CallBlockedFailureResultCallback(const Json& reply);
    void CallBlockedResultCallbacks(bool succeeded, const Json& reply);  // one is called, both are forgotten

    void ClearBlockedSuccessResultCallback() { _blockedSuccessResultCallback = {}; }
    void ClearBlockedResultCallbacks() { SetBlockedResultCallbacks({}, {}); }

private:
    ResultDelegate _blockedSuccessResultCallback, _blockedFailureResultCallback;
};
