/*
 * Runs a connection as a small state machine, driven by OnFrame and the answers of the sockets.
 * Begin looks up the host and connects, Finish signs in or reports the failure, and Exchange moves
 * packets and watches for a dead line. Whatever fails ends in Lost, from where OnFrame begins
 * again; Idle and Paused are left only by Connect and Resume.
 */
#include "shell/net/NetworkBase.h"

#include "account/EgoPlayer.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "shell/net/PubMessages.h"

using engine::SocketError;

namespace {
double Now() { return engine::Clock::Current().RealNow(); }
}  // namespace

void NetworkBase::Setup(std::string serverName, std::string host, int port) {
    _serverName = std::move(serverName);
    _host = std::move(host);
    _port = port;
    _troubled = false;
}

void NetworkBase::Connect() {
    // From Lost this tries at once, without waiting for _nextAttempt. A paused connection is left
    // to Resume.
    if (_state == State::Idle || _state == State::Lost) Begin();
}

void NetworkBase::Disconnect(bool reset) {
    if (_state == State::Idle) return;
    // A paused connection becomes idle as well, so a later Resume does nothing.
    const State before = std::exchange(_state, State::Idle);
    _socket.Disconnect(reset);
    if (before == State::Connected) engine::log::Info(_serverName + " disconnected.");
}

void NetworkBase::Pause() {
    if (_state == State::Idle) return;
    _state = State::Paused;
    _socket.Disconnect(false);
}

void NetworkBase::Resume() {
    if (_state == State::Paused) Begin();
}

// The host is looked up each time: it may have moved.
void NetworkBase::Begin() {
    _state = State::Connecting;
    // Counted from the start of the attempt: one that fails after 2 seconds is repeated 3 seconds
    // later, one that fails after 7 at the next look.
    _nextAttempt = Now() + RECONNECT_WAIT_TIME;
    _ipAddress = GetLocalIPAddress();
    engine::Sockets::Current().Lookup(_host,
                                      engine::Bind(this, [this, attempt = ++_attempt](const std::string& address) {
                                          // The number is needed beside the state: after
                                          // Disconnect and Connect the state is Connecting again,
                                          // and only the number shows that this answer belongs to
                                          // the earlier lookup.
                                          if (attempt != _attempt || _state == State::Idle || _state == State::Paused)
                                              return;  // given up meanwhile
                                          if (address.empty())
                                              Finish(SocketError::Other);
                                          else
                                              _socket.Connect(address, _port, engine::Bind(this, &NetworkBase::Finish));
                                      }));
}

void NetworkBase::Finish(SocketError error) {
    if (error != SocketError::None) return Lose("failed. error=" + EnumName(error));
    // After trouble the log waits for the first packet, in Exchange: an open socket alone doesn't
    // prove that the server is back.
    if (!_troubled) engine::log::Info(_serverName + " connected.");
    // Must come before OnConnected, whose Send calls are refused in any other state.
    _state = State::Connected;
    _keepAliveTime = Now();
    _answered = _answersKeepAlive = false;
    OnConnected();
}

void NetworkBase::Lose(const std::string& how) {
    if (!std::exchange(_troubled, true)) engine::log::Warning(_serverName + " connection " + how);
    _state = State::Lost;
}

void NetworkBase::OnFrame() {
    if (Now() < _nextLook) return;
    _nextLook = Now() + WAIT_TIME;
    if (_state == State::Connected) Exchange();
    if (_state == State::Lost && Now() >= _nextAttempt) Begin();
}

void NetworkBase::Exchange() {
    const int received = _socket.RecvPacket([this](std::uint16_t packetType, std::string_view frame) {
        if (packetType == KeepAliveResponse::Type) _answersKeepAlive = true;
        if (_networkHandler.ProcessPacket(packetType, frame) == NetworkResult::NOT_PROCESSED)
            OnPacket(packetType, frame);
    });
    // Going on would turn Idle or Paused into Lost, and OnFrame would connect again against the
    // will of whoever ended it.
    if (_state != State::Connected) return;  // a packet has led to a place without it
    if (received > 0) {
        _answered = true;
        if (std::exchange(_troubled, false)) engine::log::Info(_serverName + " connected.");
    }
    _socket.SendRest();
    if (KeepAlive() && _socket.IsConnected() && !HasMoved()) return;
    _socket.Disconnect(false);
    Lose("lost.");
}

// Whether the other side lives: its answer tells, since the network takes messages for a dead one, too. Some servers
// answer to the sign-in alone.
bool NetworkBase::KeepAlive() {
    const double passed = Now() - _keepAliveTime;
    if (passed > KEEP_ALIVE_TIME) {
        _keepAliveTime = Now();
        // A server that has never answered a keep-alive counts as having answered. One that has
        // must send some packet within 10 seconds, or the connection is lost.
        _answered = !_answersKeepAlive;
        Send(KeepAliveRequest{._playerId = EgoPlayer::Instance().PlayerId()});
        return true;
    }
    return _answered || passed <= ANSWER_TIME;
}

// Whether the device has come into another network. Between two networks it has no address for a while.
bool NetworkBase::HasMoved() {
    const std::string address = GetLocalIPAddress();
    // The old address stays in _ipAddress, so going from one network through none to another is
    // still noticed.
    if (address.empty()) return false;
    const std::string before = std::exchange(_ipAddress, address);
    return !before.empty() && before != address;
}

std::string NetworkBase::GetLocalIPAddress() const { return engine::Sockets::OwnAddress(); }
