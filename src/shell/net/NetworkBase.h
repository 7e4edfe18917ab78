#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Component.h"
#include "shell/net/NetworkHandler.h"
#include "shell/net/PacketSocket.h"

// A connection that is kept: it is made again whenever it is lost, and tried again when it can't be made, until
// somebody disconnects it. Everything happens beside the game; no frame waits for it.
class NetworkBase : public engine::Component {
public:
    void Connect();                       // at once, unless that is under way already
    virtual void Disconnect(bool reset);  // reset: the next connection begins anew for the server
    void Pause();                         // without a connection until Resume
    void Resume();
    bool IsConnected() const { return _state == State::Connected && _socket.IsConnected(); }

    // False when there is no connection. Else the message leaves, if need be with the next one.
    template <class Message>
    bool Send(Message message) {
        return IsConnected() && _socket.SendPacket(PacketBase::WritePacket(std::move(message)));
    }

    NetworkHandler& Handlers() { return _networkHandler; }  // who sees the packets first

    void OnFrame() override;
    void OnDisable() override { Disconnect(true); }

protected:
    void Setup(std::string serverName, std::string host, int port);
    virtual void OnConnected() = 0;                                               // every time: signs in
    virtual void OnPacket(std::uint16_t packetType, std::string_view frame) = 0;  // that no handler has dealt with
    std::uint32_t RecvPacketNo() const { return _socket.RecvPacketNo(); }
    virtual std::string GetLocalIPAddress() const;

private:
    enum class State { Idle, Connecting, Connected, Lost, Paused };
    static constexpr float WAIT_TIME = 0.1f, RECONNECT_WAIT_TIME = 5, KEEP_ALIVE_TIME = 30,
                           ANSWER_TIME = 10;  // seconds

    void Begin();
    void Finish(engine::SocketError error);
    void Lose(const std::string& how);
    void Exchange();
    bool KeepAlive();
    bool HasMoved();

    std::string _serverName, _host, _ipAddress;
    int _port = 0;
    NetworkHandler _networkHandler;
    PacketSocket _socket;
    State _state = State::Idle;
    int _attempt = 0;
    bool _troubled = false;  // since the server was last heard: the log tells only how that began and ended
    double _nextLook = 0, _nextAttempt = 0, _keepAliveTime = 0;
    bool _answered = false;  // since the last keep-alive or the sign-in
    bool _answersKeepAlive = false;
};
