#pragma once

#include <deque>
#include <string>

#include "shell/net/NetworkBase.h"
#include "shell/net/PubMessages.h"

// The connection to the pub server, where players chat and see each other. It stands in the scene for the whole run:
// towns and the pub connect it, the world map and all other stages disconnect it.
//
//   server->Send(MoveGridRequest{._playerId = id, ._x = x, ._y = y, ._dir = dir});
class GameServer final : public NetworkBase {
public:
    void Setup();  // once the address of the server is known
    void Disconnect(bool reset) override;

    // What the chat shows, the oldest line first.
    const std::deque<std::string>& ChatQueue() const { return _chatQueue; }

private:
    static constexpr std::size_t MAX_CHAT_LINES = 20;

    void OnConnected() override;
    void OnPacket(std::uint16_t packetType, std::string_view frame) override;
    void AddChat(const std::string& name, const std::string& chat, bool recent);

    std::deque<std::string> _chatQueue;
};
