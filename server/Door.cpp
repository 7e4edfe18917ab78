/*
 * Opens a listening port and decides who must leave when too many connections stand behind it.
 * Each Stay enters itself in the door's list and calls MakeRoom, which may pick any stay, even the
 * new one. Stay::End() only sets the deadline to now and takes the stay off the list; the owner's
 * `showOut` follows from the loop.
 */
#include "server/Door.h"

#include <arpa/inet.h>
#include <event2/listener.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <map>
#include <ranges>
#include <system_error>
#include <tuple>

namespace server {

Door::Door(Loop& loop)
    : _loop(loop), _nextTurn(loop, [this] {
          _newcomers = 0;
          evconnlistener_enable(_listener);
      }) {}

Owned<evconnlistener> Door::Open(const std::string& host, int port) {
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(port))};
    // Only a numeric address passes; a name such as "localhost" is refused.
    if (inet_pton(AF_INET, host.c_str(), &address.sin_addr) != 1)
        throw std::runtime_error(host + " is no IPv4 address, and no other will do");
    auto* const name = reinterpret_cast<sockaddr*>(&address);
    socklen_t length = sizeof address;
    Owned<evconnlistener> listener(
        evconnlistener_new_bind(_loop.Base(), nullptr, nullptr,
                                LEV_OPT_CLOSE_ON_FREE | LEV_OPT_CLOSE_ON_EXEC | LEV_OPT_REUSEABLE, room, name, length),
        evconnlistener_free);
    if (!listener) throw std::system_error(errno, std::generic_category(), host + ", port " + std::to_string(port));

    const int socket = evconnlistener_get_fd(listener.get()), on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on,
               sizeof on);  // for all that it accepts: somebody waits for each word
    // Port 0 lets the system choose, so the real port is read back.
    getsockname(socket, name, &length);
    _port = ntohs(address.sin_port);
    _listener = listener.get();
    return listener;
}

void Door::Count() {
    if (++_newcomers == 1) _nextTurn.Set({});
    // With room for 256, accepting pauses at 32 newcomers, until _nextTurn has come round.
    if (_newcomers == room / 8) evconnlistener_disable(_listener);
}

// The newcomer is the last: when no address has more than its own, and nobody is silent or slow there, it is the one
// who goes.
void Door::MakeRoom(const std::string& address) {
    std::map<std::string_view, std::size_t> held;
    for (const Stay* stay : _stays) ++held[stay->_address];
    if (held[address] <= room / 2 && _stays.size() <= room) return;
    const auto blame = [&](const Stay* stay) {
        const auto standing = stay == _stays.back() ? Stay::Standing::Served : stay->_standing;
        // Compared from left to right: the fullest address, then the standing, then the longest
        // wait, negated so that the earliest time is the greatest.
        return std::tuple(held[stay->_address], standing, -stay->_awaited.time_since_epoch());
    };
    (*std::ranges::max_element(_stays | std::views::reverse, {}, blame))->End();
}

Door::Stay::Stay(Door& door, int socket, std::chrono::milliseconds time, std::function<void()> showOut)
    : _door(door), _deadline(door._loop, std::move(showOut)) {
    sockaddr_in peer{};
    socklen_t length = sizeof peer;
    getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &length);
    char text[INET_ADDRSTRLEN];
    _address = inet_ntop(AF_INET, &peer.sin_addr, text, sizeof text);
    Allow(time);
    _door._stays.push_back(this);
    _door.MakeRoom(_address);
}

// After End() it is no longer listed, and remove() then does nothing.
Door::Stay::~Stay() { _door._stays.remove(this); }

void Door::Stay::Welcome() {
    _standing = Standing::Guest;
    _awaited = Clock::time_point::max();
}

void Door::Stay::Serve() {
    _standing = Standing::Served;
    _awaited = Clock::now();
}

void Door::Stay::Took(std::size_t bytes) {
    // One microsecond for each byte: who is 10 seconds behind and takes 4,000,000 bytes is 6
    // behind. Nobody gets ahead of now.
    const std::chrono::microseconds quick(bytes);  // a megabyte a second
    if (_standing == Standing::Served) _awaited = std::min(Clock::now(), _awaited + quick);
}

void Door::Stay::Allow(std::chrono::milliseconds time) {
    if (!_ended) _deadline.Set(time);
}

void Door::Stay::End() {
    // Must come before _ended is set, or Allow() would ignore it. Afterwards no Allow() can put
    // off the end.
    Allow({});
    _ended = true;
    _door._stays.remove(this);
}

}  // namespace server
