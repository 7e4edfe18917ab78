#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Handler.h"

namespace engine {

ENUM(SocketError, int, None, WouldBlock, NoBuffer, Shutdown, Reset, Aborted, TimedOut, Refused, Other)

// A TCP connection that never blocks. What was begun with a handler is answered at the start of a later frame.
class TcpSocket : public Target {
public:
    TcpSocket() = default;
    ~TcpSocket() override;

    // `address` is a numeric IPv4 or IPv6 address, from Lookup. Ends what was open before.
    void Connect(const std::string& address, int port, Handler<void(SocketError)> done);
    // Closed for us at once; what was sent still reaches the other side.
    void Disconnect(Handler<void()> done);
    void Close();  // at once, without a word
    bool IsOpen() const { return _open; }

    struct Result {
        int count = 0;  // bytes moved; fewer than asked for is no error
        SocketError error = SocketError::None;
    };
    Result Send(const void* bytes, std::size_t count);
    Result Receive(void* bytes, std::size_t most);  // 0 and no error: the other side has closed
    bool Readable() const;                          // data or the end has arrived
    std::size_t Available() const;

private:
    friend class Sockets;
    SocketError Begin(const std::string& address, int port);
    bool ConcludeConnect();  // whether it is made, or has failed

    int _socket = -1;
    bool _open = false, _connecting = false;
    SocketError _failure = SocketError::None;  // of a connection that could not even begin
    std::chrono::steady_clock::time_point _giveUpAt;
    Handler<void(SocketError)> _connected;
};

// The connections that are being made, and look-ups that run beside the game.
class Sockets {
public:
    static Sockets& Current();
    Sockets();
    ~Sockets();

    // The first IPv4 address of the host, else its first IPv6 one; empty when there is none.
    void Lookup(std::string host, Handler<void(std::string)> found);
    // This device's own first IPv4 address, from the interface list; empty without a network.
    static std::string OwnAddress();

    void Deliver();  // once a frame

private:
    friend class TcpSocket;
    struct Impl;
    std::unique_ptr<Impl> _impl;
};

}  // namespace engine
