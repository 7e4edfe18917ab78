#pragma once

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <string>
#include <string_view>

// A connection to a port of this device, for saying what no game would. No call waits longer than ten seconds.
class RawLine {
public:
    // `from` may be any address of the loopback range: somebody else.
    explicit RawLine(int port, const char* from = "127.0.0.1")
        : _socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        const timeval longest{.tv_sec = 10};
        const int on = 1;
        setsockopt(_socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        setsockopt(_socket, IPPROTO_IP, IP_BIND_ADDRESS_NO_PORT, &on, sizeof on);
        for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO}) setsockopt(_socket, SOL_SOCKET, way, &longest, sizeof longest);
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {inet_addr(from)}};
        bind(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        address.sin_addr = {htonl(INADDR_LOOPBACK)};
        connect(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }
    ~RawLine() { close(_socket); }
    RawLine(const RawLine&) = delete;

    bool Write(std::string_view bytes) {  // whether all of them were taken
        return send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) == std::ssize(bytes);
    }
    std::string Read() {  // waits for more; empty once the other side has closed
        char bytes[65536];
        const auto count = recv(_socket, bytes, sizeof bytes, 0);
        return count > 0 ? std::string(bytes, count) : "";
    }
    std::string ReadAll() {
        std::string all;
        for (std::string more = Read(); !more.empty(); more = Read()) all += more;
        return all;
    }
    bool Stirs(std::chrono::milliseconds within = std::chrono::seconds(10)) {  // something comes, or the end
        pollfd line{.fd = _socket, .events = POLLIN};
        return poll(&line, 1, static_cast<int>(within.count())) > 0;
    }

    static std::string Post(const std::string& body) {
        return "POST /api HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
               body;
    }
    static std::string Get(const std::string& path) { return "GET " + path + " HTTP/1.1\r\n\r\n"; }

private:
    int _socket;
};
