/*
 * Checks that callbacks of overlapping requests stay apart: the first one sends a further request
 * from within its callback, so "ready" is heard last, after "second" and "third".
 */
#include "account/MessageAgentBase.h"

#include "account/AccountWorld.h"
#include "account/CrystalManager.h"

namespace message_agent_base_test {

class Agents : public AccountWorld {};

TEST_F(Agents, EachRequestHasItsOwnCallback) {
    CrystalManager& agent = player.CrystalMgr();
    agent.SendToExpandInvenSlot(10, [&] { agent.SendTreasureBoxReady(Note("ready"), Note("refused")); });
    agent.SendToExpandInvenSlot(10, Note("second"));
    agent.SendToPurchasePortal(10, 1, Note("third"));
    Settle();
    EXPECT_EQ(heard, "second third ready ");
}

}  // namespace message_agent_base_test
