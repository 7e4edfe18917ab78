#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/BinaryStream.h"

// What the game and the pub server send each other. A frame around a message is
//
//   0x1F, type (2 bytes), number (4), length of the body (2), the body, 0x2F
//
// with the least significant byte first. A message names its fields once, for writing and for reading:
//
//   struct ExitPubRequest {
//       static constexpr std::uint16_t Type = 1110;
//       std::int32_t _playerId = 0;
//       void Fields(PacketBase& packet) { packet.Serialize(_playerId); }
//   };
//
//   const auto request = PacketBase::ReadPacket<ExitPubRequest>(frame);
//
// A text or a list is its count in two bytes and what is in it. Fields that a frame has no room for keep their values:
// the other side may be older.
class PacketBase {
public:
    static constexpr std::size_t BUFFER_SIZE = 65535;  // no frame is longer
    static constexpr std::size_t FRAME_SIZE = 10;      // of a frame with an empty body

    template <class Message>
    static std::string WritePacket(Message message, std::uint32_t packetNo = 0);
    template <class Message>
    static Message ReadPacket(std::string_view frame);

    // The length of the frame that these bytes begin with; 0 while some of it is missing. Negative: they are none.
    static constexpr int ERROR_START_INVALID = -1, ERROR_END_INVALID = -2, ERROR_TOO_LONG = -3;
    static int CheckPacketValid(std::string_view bytes);

    // Of a whole frame.
    static std::uint16_t PacketType(std::string_view frame);
    static std::uint32_t PacketNo(std::string_view frame);
    static void SetPacketNo(std::string& frame, std::uint32_t packetNo);

    template <class... Fields>
    void Serialize(Fields&... fields) {
        (Field(fields), ...);
    }
    // So many texts, as far as there are any.
    void SerializeList(std::vector<std::string>& texts, std::int32_t count);

private:
    explicit PacketBase(std::string_view body) : _isWrite(false), _reader(body) {}
    PacketBase() : _isWrite(true), _reader({}) {}

    template <class T>
    requires std::is_arithmetic_v<T>
    void Field(T& number);
    void Field(std::string& text);
    void Field(std::vector<std::int32_t>& list);
    bool Fits(std::size_t size);  // else nothing that follows can be read either
    static std::string Frame(std::uint16_t type, std::uint32_t packetNo, std::string_view body);
    static std::string_view Body(std::string_view frame);

    bool _isWrite;
    BinaryWriter _writer;
    BinaryReader _reader;
};

template <class Message>
std::string PacketBase::WritePacket(Message message, std::uint32_t packetNo) {
    PacketBase packet;
    message.Fields(packet);
    return Frame(Message::Type, packetNo, packet._writer.Bytes());
}

template <class Message>
Message PacketBase::ReadPacket(std::string_view frame) {
    PacketBase packet(Body(frame));
    Message message;
    message.Fields(packet);
    return message;
}

template <class T>
requires std::is_arithmetic_v<T>
void PacketBase::Field(T& number) {
    if (_isWrite)
        _writer.Write(number);
    else if (Fits(sizeof(T)))
        number = _reader.Read<T>();
}
