#pragma once

#include "shell/net/PacketBase.h"

// The messages of the pub. Requests go to the server; it answers with responses, and tells notices to everybody whom
// they concern. A language is its index (GlobalConfiguration::GetLocalizationIndex), a direction that of an actor.

struct LoginRequest {
    static constexpr std::uint16_t Type = 1;
    std::int32_t _playerId = 0;
    std::uint32_t _recvPacketNo = 0;  // of the last packet that arrived; 0 unless a lost connection is made again
    void Fields(PacketBase& packet) { packet.Serialize(_playerId, _recvPacketNo); }
};

struct KeepAliveRequest {
    static constexpr std::uint16_t Type = 3;
    std::int32_t _playerId = 0;
    void Fields(PacketBase& packet) { packet.Serialize(_playerId); }
};
struct KeepAliveResponse {
    static constexpr std::uint16_t Type = 4;
    void Fields(PacketBase&) {}
};

// Chat

struct LocalizedChatRequest {
    static constexpr std::uint16_t Type = 1010;
    std::string _name, _chat;
    std::uint8_t _localization = 0;
    void Fields(PacketBase& packet) { packet.Serialize(_name, _chat, _localization); }
};
struct LocalizedChatNotify {
    static constexpr std::uint16_t Type = 1011;
    std::string _name, _chat;
    std::uint8_t _localization = 0;
    bool _recent = false;  // said just now: it shows as a speech bubble too
    void Fields(PacketBase& packet) { packet.Serialize(_name, _chat, _localization, _recent); }
};

struct LocalizedChatHistoryRequest {
    static constexpr std::uint16_t Type = 1020;
    std::uint8_t _localization = 0;
    void Fields(PacketBase& packet) { packet.Serialize(_localization); }
};
struct LocalizedChatHistoryResponse {
    static constexpr std::uint16_t Type = 1021;
    std::vector<std::string> _nameList, _chatList;  // the oldest first; a damaged one may have fewer chats than names
    void Fields(PacketBase& packet) {
        auto count = static_cast<std::int32_t>(_nameList.size());
        packet.Serialize(count);
        packet.SerializeList(_nameList, count);
        packet.SerializeList(_chatList, count);
    }
};

// Who is in the pub, and where

struct EnterPubRequest {
    static constexpr std::uint16_t Type = 1100;
    std::int32_t _playerId = 0, _heroId = 0;  // _heroId: the hero's record
    std::string _name;
    std::int32_t _level = 0, _x = 0, _y = 0, _dir = 0;
    std::vector<std::int32_t> _equipments, _avatars;  // records of what is worn, in the order of the slots
    void Fields(PacketBase& packet) {
        packet.Serialize(_playerId, _heroId, _name, _level, _x, _y, _dir, _equipments, _avatars);
    }
};
struct EnterPubResponse {
    static constexpr std::uint16_t Type = 1101;
    void Fields(PacketBase&) {}
};
struct EnterPubNotify : EnterPubRequest {
    static constexpr std::uint16_t Type = 1102;
};

struct ExitPubRequest {
    static constexpr std::uint16_t Type = 1110;
    std::int32_t _playerId = 0;
    void Fields(PacketBase& packet) { packet.Serialize(_playerId); }
};
struct ExitPubNotify : ExitPubRequest {
    static constexpr std::uint16_t Type = 1111;
};

// A step. The cell is the one that is being left: whoever reads it steps from there.
struct MoveGridRequest {
    static constexpr std::uint16_t Type = 1200;
    std::int32_t _playerId = 0, _x = 0, _y = 0, _dir = 0;
    void Fields(PacketBase& packet) { packet.Serialize(_playerId, _x, _y, _dir); }
};
struct MoveGridNotify : MoveGridRequest {
    static constexpr std::uint16_t Type = 1201;
};

// Asks a player who has signed in, perhaps anew, to enter the pub (again) if that is where he is.
struct EnterPubAgainNotify {
    static constexpr std::uint16_t Type = 1202;
    void Fields(PacketBase&) {}
};
