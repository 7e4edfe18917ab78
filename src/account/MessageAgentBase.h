#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/base/Json.h"
#include "shell/net/NetworkManager.h"

// The base of all who send requests of the account: the player and the account's managers. Each request takes its own
// callback along, however many are waiting.
class MessageAgentBase : public virtual engine::Target {
public:
    // Takes the server's reply; an empty one when there was nothing to ask.
    using ResultDelegate = engine::Handler<void(const Json& reply)>;

    // Sends a request of the account: its name, who asks, and the fields. The user log goes first, so the server
    // decides by what the player has by now.
    using AnswerDelegate = engine::Handler<void(bool succeeded, const Json& reply)>;
    void SendRequest(const std::string& name, const Json& fields, AnswerDelegate answered, SendOptions options = {});

    // For what the server grants without knowing the latest; what it costs in gold is owed until the log comes. And for
    // what the player needn't hear of: a log that can't be sent asks the player.
    void SendWithoutLog(const std::string& name, const Json& fields, AnswerDelegate answered, SendOptions options = {});

protected:
    // For a request that leaves all booking to whoever asked.
    static AnswerDelegate OnResult(ResultDelegate successFunc, ResultDelegate failureFunc = {});
};
