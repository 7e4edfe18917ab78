/*
 * Signs in to the pub server on every new connection, asks for the chat history and turns chat
 * packets into coloured lines. NetworkBase hands over the packets that no handler has dealt with,
 * and both live chat and history end in AddChat. That keeps the latest lines for display and tells
 * the rest of the game by an event.
 */
#include "shell/net/GameServer.h"

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "engine/base/Log.h"
#include "shell/Chatting.h"

namespace {

REGISTER_COMPONENT(GameServer);

constexpr std::string_view GREEN = "[1EFF00]", WHITE = "[FFFFFF]";

// What a player wrote, as it is: colours in it would let him speak for others.
std::string Plain(std::string_view text, std::string_view color) {
    std::string plain(color);
    for (const char c : text) {
        // The cast keeps the bytes of UTF-8 letters: as signed chars they would be negative and
        // turn into spaces.
        plain += static_cast<unsigned char>(c) < ' ' ? ' ' : c;
        // In white, "[FF0000]hi" becomes "[FFFFFF][[FFFFFF]FF0000]hi", so the player's own mark is
        // broken up.
        if (c == '[' || c == '\\') plain += color;  // no mark can begin here any more
    }
    return plain;
}

}  // namespace

void GameServer::Setup() {
    const GlobalConfiguration& configuration = GlobalConfiguration::Current();
    NetworkBase::Setup("GameServer", configuration.GAME_SERVER_URL, configuration.GAME_SERVER_PORT);
}

void GameServer::Disconnect(bool reset) {
    // OnConnected asks for the history again, so lines kept here would stand there twice.
    _chatQueue.clear();
    NetworkBase::Disconnect(reset);
}

void GameServer::OnConnected() {
    Send(LoginRequest{._playerId = EgoPlayer::Instance().PlayerId(), ._recvPacketNo = RecvPacketNo()});
    Send(LocalizedChatHistoryRequest{._localization = GlobalConfiguration::GetLocalizationIndex()});
}

void GameServer::OnPacket(std::uint16_t packetType, std::string_view frame) {
    switch (packetType) {
        case LocalizedChatNotify::Type: {
            const auto notice = PacketBase::ReadPacket<LocalizedChatNotify>(frame);
            if (notice._localization == GlobalConfiguration::GetLocalizationIndex())
                AddChat(notice._name, notice._chat, notice._recent);
            break;
        }
        case LocalizedChatHistoryResponse::Type: {
            const auto history = PacketBase::ReadPacket<LocalizedChatHistoryResponse>(frame);
            for (std::size_t i = 0; i < history._chatList.size(); ++i)
                AddChat(history._nameList[i], history._chatList[i], false);
            break;
        }
        // Nothing to do for these; they are listed so that they don't end in the warning below.
        case KeepAliveResponse::Type:
        case 1001:
        case EnterPubResponse::Type:
        case EnterPubNotify::Type:
            break;
        default:
            engine::log::Warning("Unknown packet received. type=" + std::to_string(packetType));
    }
}

void GameServer::AddChat(const std::string& name, const std::string& chat, bool recent) {
    _chatQueue.push_back(Plain(name, GREEN) + Plain(" : " + chat, WHITE));
    // Each call adds one line, so dropping one is enough to hold the limit.
    if (_chatQueue.size() > MAX_CHAT_LINES) _chatQueue.pop_front();
    EventManager::Instance().DispatchEvent(
        {Chatting::RECEIVE_CHAT_MESSAGE, {{"name", name}, {"message", chat}, {"recent", recent}}});
}
