/*
 * Listens on the loopback address at a port the system picks, which a test reads from `port` to
 * connect. One thread accepts connections and starts a further thread for each, which hands the
 * socket to `talk` inside a Peer and closes it afterwards. The list of talks belongs to the
 * accepting thread while that runs; the destructor joins it first, and only then walks the list,
 * so no lock is needed.
 */
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

// A real server on a free port of this device. `talk` runs beside the test, once for each connection, and ends it by
// returning. A test that ends waits for all talks.
class Server {
public:
    class Peer {
    public:
        // Holds the socket without owning it: copies share it, and the thread that ran the talk
        // closes it.
        explicit Peer(int socket) : _socket(socket) {}
        // Waits for more; empty once the other side has closed.
        std::string Read() {
            // One call returns whatever has arrived, up to 65536 bytes, which needn't match one
            // write of the other side. An error reads as empty too.
            char bytes[65536];
            const auto count = recv(_socket, bytes, sizeof bytes, 0);
            return count > 0 ? std::string(bytes, count) : "";
        }
        std::string ReadUntil(std::string_view end) {
            std::string all;
            // Searches all that came so far, so an end split over two reads is found. The result
            // may run on past the end, or lack it if the connection closed first.
            while (all.find(end) == all.npos) {
                const std::string more = Read();
                if (more.empty()) break;
                all += more;
            }
            return all;
        }
        void Write(std::string_view bytes) {
            while (!bytes.empty()) {
                // May take only a part, so the loop sends the rest. Without MSG_NOSIGNAL, writing
                // to a closed connection would raise SIGPIPE and kill the whole test run.
                const auto count = send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
                if (count <= 0) return;
                bytes.remove_prefix(count);
            }
        }
        void Reset() {  // closes without a farewell
            // Lingering for zero seconds makes the later close drop unsent bytes and send a reset.
            // Nothing happens until the talk returns and its thread closes the socket.
            const linger none{1, 0};
            setsockopt(_socket, SOL_SOCKET, SO_LINGER, &none, sizeof none);
        }

    private:
        int _socket;
    };

    explicit Server(std::function<void(Peer)> talk) : _listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t length = sizeof address;
        EXPECT_EQ(bind(_listener, reinterpret_cast<sockaddr*>(&address), length), 0);
        EXPECT_EQ(listen(_listener, 16), 0);
        // The port was left at zero for bind, so the number chosen is known only now.
        getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
        _accepting = std::thread([this, talk] {
            for (int client; (client = accept(_listener, nullptr, nullptr)) >= 0;) {
                _talks.emplace_back([client, talk] {
                    talk(Peer(client));
                    close(client);
                });
            }
        });
    }
    ~Server() {
        // Wakes the thread blocked in accept with an error, which ends its loop. Without this the
        // join below would wait forever.
        shutdown(_listener, SHUT_RDWR);
        _accepting.join();
        for (std::thread& talk : _talks) talk.join();
        close(_listener);
    }

    int port = 0;

private:
    int _listener;
    std::thread _accepting;
    std::vector<std::thread> _talks;
};
