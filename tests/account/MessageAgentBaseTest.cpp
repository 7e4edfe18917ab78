#include "account/MessageAgentBase.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace message_agent_base_test {

struct Agent : MessageAgentBase {
    using MessageAgentBase::CallBlockedFailureResultCallback;
    using MessageAgentBase::CallBlockedResultCallbacks;
    using MessageAgentBase::CallBlockedSuccessResultCallback;
    using MessageAgentBase::SetBlockedResultCallbacks;

    // Notes its name and what the reply says.
    ResultDelegate Note(std::string name) {
        return [this, name](const Json& reply) { heard += name + reply.dump() + " "; };
    }
    std::string heard;
};

TEST(MessageAgentBase, EachCallbackHearsOfOneReply) {
    Agent agent;
    const auto send = [&] { agent.SetBlockedResultCallbacks(agent.Note("yes"), agent.Note("no")); };
    send();
    agent.CallBlockedSuccessResultCallback(1);
    agent.CallBlockedSuccessResultCallback(2);
    agent.CallBlockedFailureResultCallback(3);  // a success alone leaves it
    send();
    agent.CallBlockedResultCallbacks(false, 4);
    agent.CallBlockedResultCallbacks(true, 5);
    agent.SetBlockedResultCallbacks({}, agent.Note("no"));
    agent.CallBlockedResultCallbacks(true, 6);
    agent.CallBlockedResultCallbacks(false, 7);
    EXPECT_EQ(agent.heard, "yes1 no3 no4 ");
}

// The finished boss run asks for the ranking when its score couldn't be sent.
TEST(MessageAgentBase, ACallbackMaySendTheNextRequest) {
    Agent agent;
    const auto sendAnother = [&] { agent.SetBlockedResultCallbacks(agent.Note("yes"), agent.Note("no")); };
    agent.SetBlockedResultCallbacks(sendAnother, {});
    agent.CallBlockedSuccessResultCallback(1);
    agent.CallBlockedSuccessResultCallback(2);
    agent.SetBlockedResultCallbacks({}, sendAnother);
    agent.CallBlockedResultCallbacks(false, 3);
    agent.CallBlockedResultCallbacks(false, 4);
    EXPECT_EQ(agent.heard, "yes2 no4 ");
}

}  // namespace message_agent_base_test
