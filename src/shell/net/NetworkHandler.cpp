#include "shell/net/NetworkHandler.h"

NetworkResult NetworkHandler::ProcessPacket(std::uint16_t packetType, std::string_view frame) const {
    const auto chain = _networkEvent;  // a handler may leave, or bring another scene with its own
    for (const NetworkEventHandler& handler : chain) {
        const auto result = handler(packetType, frame);
        if (result == NetworkResult::SUCCEEDED || result == NetworkResult::ERROR) return *result;
    }
    return NetworkResult::NOT_PROCESSED;
}
