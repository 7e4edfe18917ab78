#include "server/Connections.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <stdexcept>

#include "engine/base/Log.h"

namespace server {

namespace {

constexpr std::size_t mostConnections = 200, mostUnsent = 1 << 20;
constexpr std::chrono::seconds longestSilence{90};  // the game says a word every 30

int Listen(const std::string& host, int port) {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(port))};
    if (inet_pton(AF_INET, host.c_str(), &address.sin_addr) != 1)
        throw std::runtime_error(host + " is no address of this device");
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 || listen(listener, 16) != 0)
        throw std::runtime_error("port " + std::to_string(port) + " is taken");
    return listener;
}

int PortOf(int listener) {
    sockaddr_in address{};
    socklen_t length = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    return ntohs(address.sin_port);
}

bool WouldWait() { return errno == EAGAIN || errno == EINTR; }

}  // namespace

void Connection::Send(std::string_view bytes) {
    if (_closing) return;
    _out += bytes;
    if (_out.size() > mostUnsent) _lost = true;  // it has stopped to listen
}

void Connection::Receive() {
    char bytes[4096];
    const auto count = recv(_socket, bytes, sizeof bytes, 0);
    if (count > 0) {
        if (_closing) return;  // nobody takes it any more: it would pile up
        _in.append(bytes, count);
        _heard = Clock::now();
    } else if (count == 0 || !WouldWait()) {
        _lost = true;
    }
}

void Connection::Flush() {
    const auto count = send(_socket, _out.data(), _out.size(), MSG_NOSIGNAL);
    if (count > 0)
        _out.erase(0, count);
    else if (!WouldWait())
        _lost = true;
}

bool Connection::Over() const { return _lost || (_closing && _out.empty()) || Clock::now() - _heard > longestSilence; }

Connections::Connections(const std::string& host, int port, Handlers handlers)
    : _handlers(std::move(handlers)), _listener(Listen(host, port)), _port(PortOf(_listener)), _end(eventfd(0, 0)) {}

Connections::~Connections() {
    eventfd_write(_end, 1);
    if (_thread.joinable()) _thread.join();
    for (const Connection& connection : _all) close(connection._socket);
    close(_listener);
    close(_end);
}

void Connections::Start() {
    _thread = std::thread([this] { Run(); });
}

void Connections::Run() {
    std::vector<pollfd> states;
    while (true) {
        const short accepting = _all.size() < mostConnections ? POLLIN : 0;
        states = {{_end, POLLIN, 0}, {_listener, accepting, 0}};
        for (const Connection& one : _all)
            states.push_back({one._socket, static_cast<short>(one._out.empty() ? POLLIN : POLLIN | POLLOUT), 0});
        poll(states.data(), states.size(), 1000);
        if (states[0].revents) return;

        auto state = states.begin() + 2;
        for (Connection& connection : _all) {
            const short ready = (state++)->revents;
            if (ready & POLLOUT) connection.Flush();
            if (ready & ~POLLOUT) Hear(connection);
        }
        for (auto one = _all.begin(); one != _all.end();) {
            if (!one->Over()) {
                ++one;
                continue;
            }
            _handlers.lost(*one);
            close(one->_socket);
            one = _all.erase(one);
        }
        if (states[1].revents) Accept();
    }
}

void Connections::Accept() {
    const int socket = accept4(_listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC), on = 1;
    if (socket < 0) return;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);  // small frames that others wait for
    _all.push_back(Connection(socket));
}

void Connections::Hear(Connection& connection) {
    connection.Receive();
    try {
        while (!connection._closing) {
            const auto frame = Frame::Take(connection._in);
            if (!frame) break;
            _handlers.heard(connection, *frame);
        }
    } catch (const std::exception& error) {
        engine::log::Warning(std::string("connection to the pub closed: ") + error.what());
        connection._lost = true;
    }
}

}  // namespace server
