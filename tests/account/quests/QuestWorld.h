#pragma once

#include <ranges>

#include "account/AccountWorld.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"

// An account with the quests of a test.
class QuestWorld : public AccountWorld {
protected:
    QuestWorld() { player.SetupQuestEvent(); }

    void Load(const std::string& records) {
        EXPECT_TRUE(TableManager::Instance().LoadTable(
            "questData", PackedAsset<QuestDescriptor>("<quests>" + records + "</quests>")));
    }
    // The last request of that name, once all are answered.
    Json LastSent(const std::string& name) {
        Settle();
        for (const Json& request : std::views::reverse(Sent()))
            if (request["name"] == name) return request;
        ADD_FAILURE() << name << " wasn't sent";
        return {};
    }

    QuestManager& quests = player.Quest();
    EventQuestTrigger& trigger = player.Trigger();
};
