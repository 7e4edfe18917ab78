#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string_view>
#include <vector>

#include "data/GridCell.h"
#include "shell/net/NetworkHandler.h"
#include "stage/StagePart.h"

class Chatting;
class CustomEvent;
class GameServer;
struct EnterPubRequest;

// The hero's stay in the pub: the other players, who come, walk and go as the pub server tells, and the chat. Only a
// pub has one. It listens while its floor is on top.
class PubSession final : public StagePart {
public:
    PubSession();
    ~PubSession() override;

    void Enter();  // furnishes the pub, and tells the others who has come
    // Asks the pub server to let the hero go. Its answer leads to the stage of the scene manager's setup JSON, or
    // without one to the town. False when there is nobody to ask.
    bool RequestExitPub();

    void OnEnable() override;
    void OnDisable() override;

private:
    void SendEnterPub(int x, int y, Direction dir);
    engine::Routine ShowNewClothes();
    engine::Routine LeavePubUnanswered();
    engine::Routine ForgetWhoHasGone();
    void Leave();

    NetworkResult NetworkEventHandler(std::uint16_t packetType, std::string_view frame);
    Unit* FindPlayer(int playerId) const;
    void OnPlayerEntered(const EnterPubRequest& entered, bool isLocal);
    void OnPlayerLeft(int playerId);
    void OnRecvChatMessage(CustomEvent& event);

    engine::Ref<GameServer> _gameServer;
    std::unique_ptr<Chatting> _chatting;
    bool _requestExitPub = false;
    bool _isLeaving = false;  // a server that is back on the way out would show the hero here for good
    std::vector<std::int32_t> _equipments, _avatars;  // as the others were told last
    std::set<int> _unheardOf;  // players who were here before the connection was lost, and may have left meanwhile
    engine::RoutineId _forgetting = 0;
};
