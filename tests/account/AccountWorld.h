#pragma once

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "account/items/ItemSlot.h"
#include "shell/ShellWorld.h"
#include "shell/net/NetworkManager.h"
#include "support/PlayerInfo.h"
#include "support/RestServer.h"
#include "support/Tables.h"

// A player with a fighter (71) and an archer (72), empty bags of 15 slots and 1000 gold, as after the login; and a game
// server that answers every request with `reply`.
class AccountWorld : public ShellWorld {
protected:
    using Type = ItemDescriptor::ItemType;
    static constexpr int NAILS = 41001, PIE = 20001, SWORD = 1112, GEM = 1000001;  // 99 nails and 20 pies in a slot

    AccountWorld() {
        SampleGame();
        Make("NetworkManager").Add<NetworkManager>().SetApiServerUrl(server.Url());
        player.SetPlayerLongId(7);
        player.SetPlayerInstanceId(77);
        EXPECT_TRUE(player.Setup(PlayerInfo({{"crystal", 100}, {"gold", 1000}, {"storage_slot_count", 25}})));
        player.AddCharacter({{"character_id", 71}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
        player.AddCharacter({{"character_id", 72}, {"class_type", "ARCHER"}, {"skills", Json::array()}});
    }

    // An item that the server knows by this id, or a new one.
    static std::shared_ptr<ItemBase> Item(Type type, int id, std::int64_t uid = 0) {
        return ItemBase::CreateItem(uid, type, id);
    }
    ItemSlot& Put(std::shared_ptr<ItemBase> item, int count = 1) { return *player.AddItem(item, count, false); }

    // Lets all requests be answered, those that their callbacks send as well, and gives the last one; null when there
    // was none.
    Json Settle() {
        EXPECT_TRUE(Until([] { return !NetworkManager::Instance()->HasRequests(); }));
        const std::vector<Json> sent = Sent();
        return sent.empty() ? Json() : sent.back();
    }
    std::vector<Json> Sent() {
        const std::lock_guard lock(_mutex);
        return _sent;
    }
    std::string Names() {
        std::string names;
        for (const Json& request : Sent()) names += request["name"].get<std::string>() + " ";
        return names;
    }
    // For callbacks.
    MessageAgentBase::ResultDelegate Note(std::string name) {
        return [this, name](const Json& respObj) { heard += name + (respObj.is_null() ? "! " : " "); };
    }

    Json reply = {{"is_success", true}};

private:  // the server needs them to its end
    std::mutex _mutex;
    std::vector<Json> _sent;

protected:
    RestServer server{[this](const Json& request) {
        const std::lock_guard lock(_mutex);
        _sent.push_back(request);
        return RestServer::Reply{.json = reply};
    }};
    EgoPlayer& player = EgoPlayer::Instance();
    std::string heard;
};
