#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Handler.h"

ENUM(NetworkResult, int, SUCCEEDED = 0, ERROR, NOT_PROCESSED, CONTINUE_PROCESS)

// Those who look at the packets of a connection first, in the order in which they joined: a scene that shows the pub
// adds its handler when it begins, and removes it when it leaves.
//
//   NetworkResult PubSession::NetworkEventHandler(std::uint16_t packetType, std::string_view frame);
class NetworkHandler {
public:
    // Optional for those whose owner is gone: they have no answer.
    using NetworkEventHandler =
        engine::Handler<std::optional<NetworkResult>(std::uint16_t packetType, std::string_view frame)>;

    void Add(NetworkEventHandler handler) { _networkEvent.push_back(std::move(handler)); }
    void Remove(const NetworkEventHandler& handler) { std::erase(_networkEvent, handler); }

    // The first SUCCEEDED or ERROR ends it; NOT_PROCESSED when there is none.
    NetworkResult ProcessPacket(std::uint16_t packetType, std::string_view frame) const;

private:
    std::vector<NetworkEventHandler> _networkEvent;
};
