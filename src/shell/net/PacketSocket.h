#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/net/TcpSocket.h"
#include "shell/net/PacketBase.h"

// Carries whole packets: it numbers those that leave, and cuts out those that arrive. It closes by itself when the
// other side is lost or out of its senses. Whoever connects it again goes on where it was: with the next number, and
// with the packets that hadn't left yet.
class PacketSocket {
public:
    void Connect(const std::string& address, int port, engine::Handler<void(engine::SocketError)> done);
    void Disconnect(bool resetPacketNo);  // reset: the next connection begins anew
    bool IsConnected() const;
    std::uint32_t RecvPacketNo() const { return _recvPacketNo; }

    // Whether the packet has left or will: what the network can't take yet waits for SendRest.
    bool SendPacket(std::string frame);
    void SendRest();

    // Hands on what has arrived, and tells how many bytes that were. Negative when something went wrong.
    using Process = std::function<void(std::uint16_t packetType, std::string_view frame)>;
    int RecvPacket(const Process& process);

private:
    static constexpr std::size_t MAX_SEND_SIZE = 2048;
    static constexpr float SEND_TIME_OUT = 5;  // seconds in which the other side takes nothing

    bool SendWaiting();
    int Recv();
    void Break(const char* how, engine::SocketError error);

    engine::TcpSocket _socket;
    std::string _recvBuffer;  // the beginning of a packet
    std::uint32_t _sendPacketNo = 0, _recvPacketNo = 0;
    std::deque<std::string> _waiting;  // the first one may have left in part
    std::deque<std::string> _late;     // of the connection before: they follow when this one has been greeted
    std::size_t _sent = 0;
    engine::SocketError _trouble = engine::SocketError::None;  // that has ended the last connection
    std::optional<double> _stuckSince;                         // when the other side stopped taking anything
};
