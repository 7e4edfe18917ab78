/*
 * Carries non-blocking TCP connections on POSIX sockets and answers their handlers from
 * Sockets::Deliver. Connect and Disconnect start the work and leave an entry in the lists of
 * Sockets::Impl; Lookup leaves a future there that a thread fills. Deliver goes through the lists,
 * calls the handlers of what is finished and keeps the rest for its next call. _open is set once
 * ConcludeConnect has found the connection made; until then Send and Receive move nothing.
 */
#include "engine/net/TcpSocket.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <cerrno>
#include <future>
#include <thread>

#include "engine/Runtime.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

using Time = std::chrono::steady_clock;
constexpr std::chrono::seconds longestConnect{10}, longestFarewell{2};

struct FreeAddresses {
    void operator()(addrinfo* list) const { freeaddrinfo(list); }
};
using Addresses = std::unique_ptr<addrinfo, FreeAddresses>;

Addresses Resolve(const char* host, const char* port, int flags) {
    const addrinfo wanted{.ai_flags = flags, .ai_family = AF_UNSPEC, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    return Addresses(getaddrinfo(host, port, &wanted, &found) == 0 ? found : nullptr);
}

std::string NumericText(const sockaddr* address, socklen_t length) {
    char text[NI_MAXHOST];
    return getnameinfo(address, length, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0 ? text : "";
}

SocketError ErrorOf(int code) {
    switch (code) {
        case 0:
            return SocketError::None;
        case EAGAIN:
            return SocketError::WouldBlock;
        case ENOBUFS:
        case ENOMEM:
            return SocketError::NoBuffer;
        case EPIPE:
        case ENOTCONN:
            return SocketError::Shutdown;
        case ECONNRESET:
            return SocketError::Reset;
        case ECONNABORTED:
            return SocketError::Aborted;
        case ETIMEDOUT:
            return SocketError::TimedOut;
        case ECONNREFUSED:
            return SocketError::Refused;
        default:
            return SocketError::Other;
    }
}

// Asks without waiting. poll also reports errors and hang-ups that weren't asked for, so a refused
// connection counts as ready, and ConcludeConnect then reads the reason.
bool Ready(int socket, short events) {
    pollfd state{socket, events, 0};
    return socket >= 0 && poll(&state, 1, 0) > 0;
}

// The first IPv4 address, on which a server for friends listens, else the first IPv6 one, of a kind that this device
// has itself.
std::string FirstAddress(const std::string& host) {
    const Addresses all = Resolve(host.c_str(), nullptr, AI_ADDRCONFIG);
    for (const int family : {AF_INET, AF_INET6})
        for (const addrinfo* one = all.get(); one; one = one->ai_next)
            if (one->ai_family == family) return NumericText(one->ai_addr, one->ai_addrlen);
    return "";
}

}  // namespace

struct Sockets::Impl {
    // A connection that we have closed: the system throws away what was sent last when it is given up while the other
    // side still talks, so that is heard out first.
    struct Farewell {
        int socket;
        Time::time_point end;

        // Not a mere question: each call takes up to 16 KB from the socket and throws it away. It
        // is over when the other side has closed too, on an error other than an empty buffer, or
        // when the time is up.
        bool Over() const {
            char ignored[1 << 14];
            const auto count = recv(socket, ignored, sizeof ignored, 0);
            return count == 0 || (count < 0 && errno != EAGAIN) || Time::now() >= end;
        }
    };
    struct Search {
        std::future<std::string> address;
        Handler<void(std::string)> found;
    };
    std::vector<Ref<TcpSocket>> connecting;
    std::vector<Farewell> farewells;
    std::vector<Handler<void()>> disconnected;
    std::vector<Search> searches;
};

TcpSocket::~TcpSocket() { Close(); }

void TcpSocket::Connect(const std::string& address, int port, Handler<void(SocketError)> done) {
    Close();
    _connecting = true;
    _connected = std::move(done);
    _giveUpAt = Time::now() + longestConnect;
    // A failure is kept here, not told: ConcludeConnect hands it over from Deliver, so that the
    // handler doesn't run inside Connect.
    _failure = Begin(address, port);
    auto& all = Sockets::Current()._impl->connecting;
    // A second Connect before the first is answered would otherwise leave two entries for this
    // socket.
    std::erase_if(all, [this](const Ref<TcpSocket>& one) { return one.Get() == this; });
    all.push_back(this);
}

SocketError TcpSocket::Begin(const std::string& address, int port) {
    // With a numeric host and port getaddrinfo asks no name server, so this doesn't hold up the
    // frame; a host name fails here.
    const Addresses to = Resolve(address.c_str(), std::to_string(port).c_str(), AI_NUMERICHOST | AI_NUMERICSERV);
    if (!to) return SocketError::Other;
    _socket = socket(to->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (_socket < 0) return ErrorOf(errno);
    const int on = 1;
    setsockopt(_socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);  // small messages that others wait for
    // EINPROGRESS is the usual result on a non-blocking socket. After a real error the descriptor
    // stays in _socket until ConcludeConnect closes it.
    const bool begun = connect(_socket, to->ai_addr, to->ai_addrlen) == 0 || errno == EINPROGRESS;
    return begun ? SocketError::None : ErrorOf(errno);
}

bool TcpSocket::ConcludeConnect() {
    SocketError result = _failure;
    if (result == SocketError::None) {
        if (Ready(_socket, POLLOUT)) {
            int code = 0;
            socklen_t length = sizeof code;
            // Writable means decided, not connected: SO_ERROR tells which, with 0 for a connection
            // that stands.
            getsockopt(_socket, SOL_SOCKET, SO_ERROR, &code, &length);
            result = ErrorOf(code);
        } else if (Time::now() >= _giveUpAt) {
            result = SocketError::TimedOut;
        } else {
            return false;
        }
    }
    // Moved out first, since Close empties _connected and the handler may call Connect, which
    // fills it again. The flags are set before the call, so that the handler can send at once.
    const auto connected = std::move(_connected);
    if (result != SocketError::None) Close();
    _connecting = false;
    _open = result == SocketError::None;
    log::Guarded("connection", [&] { connected(result); });
    return true;
}

void TcpSocket::Disconnect(Handler<void()> done) {
    Sockets::Impl& sockets = *Sockets::Current()._impl;
    if (_open) {
        shutdown(_socket, SHUT_WR);
        // The descriptor passes to the farewell, and the -1 left behind keeps Close from closing
        // it. An attempt that isn't open yet has no farewell, but done is called all the same.
        sockets.farewells.push_back({std::exchange(_socket, -1), Time::now() + longestFarewell});
    }
    Close();
    sockets.disconnected.push_back(std::move(done));
}

// Drops the handler of an unfinished attempt without calling it. The entry in Impl::connecting
// stays until Deliver, which passes over it because _connecting is false.
void TcpSocket::Close() {
    if (_socket >= 0) close(_socket);
    _socket = -1;
    _open = _connecting = false;
    _connected = nullptr;
}

TcpSocket::Result TcpSocket::Send(const void* bytes, std::size_t count) {
    if (!_open) return {0, SocketError::Shutdown};
    // MSG_NOSIGNAL turns a broken connection into EPIPE; without it SIGPIPE would by default end
    // the process.
    const auto sent = send(_socket, bytes, count, MSG_NOSIGNAL);
    return sent < 0 ? Result{0, ErrorOf(errno)} : Result{static_cast<int>(sent)};
}

TcpSocket::Result TcpSocket::Receive(void* bytes, std::size_t most) {
    if (!_open) return {0, SocketError::Shutdown};
    const auto received = recv(_socket, bytes, most, 0);
    return received < 0 ? Result{0, ErrorOf(errno)} : Result{static_cast<int>(received)};
}

bool TcpSocket::Readable() const { return _open && Ready(_socket, POLLIN); }

std::size_t TcpSocket::Available() const {
    int count = 0;
    return _open && ioctl(_socket, FIONREAD, &count) == 0 ? count : 0;
}

Sockets& Sockets::Current() { return Runtime::Current().Single<Sockets>(); }
Sockets::Sockets() : _impl(std::make_unique<Impl>()) {}
Sockets::~Sockets() {
    for (const Impl::Farewell& farewell : _impl->farewells) close(farewell.socket);
}

void Sockets::Lookup(std::string host, Handler<void(std::string)> found) {
    std::promise<std::string> promise;
    auto address = promise.get_future();
    // getaddrinfo can block for seconds, hence the thread. It owns host and promise and touches
    // nothing of Sockets, so it may outlive it; the future of a promise doesn't wait in its
    // destructor.
    std::thread([host = std::move(host), promise = std::move(promise)]() mutable {
        promise.set_value(FirstAddress(host));
    }).detach();
    _impl->searches.push_back({std::move(address), std::move(found)});
}

std::string Sockets::OwnAddress() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return "";
    std::string address;
    for (const ifaddrs* one = all; one && address.empty(); one = one->ifa_next) {
        const bool outward = one->ifa_flags & IFF_UP && !(one->ifa_flags & IFF_LOOPBACK);
        if (outward && one->ifa_addr && one->ifa_addr->sa_family == AF_INET)
            address = NumericText(one->ifa_addr, sizeof(sockaddr_in));
    }
    freeifaddrs(all);
    return address;
}

void Sockets::Deliver() {
    std::erase_if(_impl->farewells, [](const Impl::Farewell& farewell) {
        const bool over = farewell.Over();
        if (over) close(farewell.socket);
        return over;
    });
    // What the handlers begin has its turn in the next frame.
    for (const auto& done : std::exchange(_impl->disconnected, {})) log::Guarded("disconnection", [&] { done(); });
    for (const auto& socket : std::exchange(_impl->connecting, {})) {
        // An entry is dropped when its socket is gone, or was closed by a handler that ran earlier
        // in this loop. What is still undecided joins the new list, beside what the handlers have
        // begun.
        if (socket && socket->_connecting && !socket->ConcludeConnect()) _impl->connecting.push_back(socket);
    }
    for (auto& search : std::exchange(_impl->searches, {})) {
        // Waiting for 0 seconds just asks; get on an unfinished search would block the frame.
        if (search.address.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
            log::Guarded("look-up", [&] { search.found(search.address.get()); });
        } else {
            _impl->searches.push_back(std::move(search));
        }
    }
}

}  // namespace engine
