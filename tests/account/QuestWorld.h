/*
 * Sets the stage for quest tests: an account made from a small record, quest tables loaded from
 * text, and a local server that keeps each request and gives one settable answer. The server's
 * handler shares the request list and the answer with Sent and Answer, so all three take the same
 * mutex. A test loads its quests, acts on the player and then takes the requests out by name.
 */
#pragma once

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/EventQuestTrigger.h"
#include "account/ItemBase.h"
#include "account/QuestManager.h"
#include "core/EventManager.h"
#include "data/economy/EventQuestTriggerDescriptor.h"
#include "shell/ShellWorld.h"
#include "support/RestServer.h"
#include "support/Tables.h"

// An account with empty bags, the quests of a test, and a server that agrees to everything.
class QuestWorld : public ShellWorld {
protected:
    QuestWorld() {
        SampleGame();
        Make("NetworkManager").Add<NetworkManager>().SetApiServerUrl(server.Url());
        Json info = {{"name", "Wren"}, {"last_decompose_tick", 0}, {"inven_slot_count", 15}};
        for (const char* key : {"player_id", "crystal", "rp", "level", "exp", "decompose_count", "gold", "chain_slot"})
            info[key] = 0;
        info["recipe_ids"] = Json::array();
        info["shop_levels"] = Json::object();
        EXPECT_TRUE(player.Setup(info));
        player.SetupQuestEvent();
    }

    void Load(const std::string& quests) {
        EXPECT_TRUE(TableManager::Instance().LoadTable(
            "questData", PackedAsset<QuestDescriptor>("<quests>" + quests + "</quests>")));
    }
    void Put(ItemBag& bag, ItemDescriptor::ItemType type, int id, int count) {
        bag.AddItem(ItemBase::CreateItem(0, type, id), count, true);
    }

    // The next request of that name, and no other. Waits for it.
    Json Sent(const std::string& name) {
        Json found;
        EXPECT_TRUE(Until([&] {
            const std::lock_guard lock(mutex);
            // Requests ahead of the wanted one are thrown away, so a test must ask for them in the
            // order they were sent. The lock is released between two tries, or the handler could
            // never add the request that is waited for.
            while (!requests.empty() && found.is_null()) {
                if (requests.front()["name"] == name) found = requests.front();
                requests.erase(requests.begin());
            }
            return !found.is_null();
        })) << name;
        return found;
    }
    // Replaces the whole answer for all later requests, so fields given without "is_success" no
    // longer carry the agreement.
    void Answer(Json fields) {
        const std::lock_guard lock(mutex);
        answer = std::move(fields);
    }

    EgoPlayer& player = EgoPlayer::Instance();
    QuestManager& quests = player.Quest();
    EventQuestTrigger& trigger = player.Trigger();

private:
    std::mutex mutex;
    std::vector<Json> requests;
    Json answer = {{"is_success", true}};
    // Stays the last member: it is built after the mutex, the list and the answer its handler
    // uses, and is destroyed before them.
    RestServer server{[this](const Json& request) {
        const std::lock_guard lock(mutex);
        requests.push_back(request);
        return RestServer::Reply{answer};
    }};
};
