#pragma once

#include <chrono>
#include <functional>
#include <list>
#include <string>
#include <thread>

#include "server/PubFrame.h"

namespace server {

// One game that is connected to the pub.
class Connection {
public:
    void Send(std::string_view bytes);
    void Close() { _closing = true; }  // once what was sent has left

    int player = 0;  // who has logged in

private:
    friend class Connections;
    using Clock = std::chrono::steady_clock;
    explicit Connection(int socket) : _socket(socket) {}
    void Receive();
    void Flush();
    bool Over() const;

    int _socket;
    std::string _in, _out;
    bool _closing = false, _lost = false;
    Clock::time_point _heard = Clock::now();
};

// All of them, in one thread that also runs the two handlers.
class Connections {
public:
    struct Handlers {
        std::function<void(Connection&, const Frame&)> heard;
        std::function<void(Connection&)> lost;
    };
    Connections(const std::string& host, int port, Handlers handlers);  // port 0: a free one
    ~Connections();
    int Port() const { return _port; }
    void Start();

private:
    void Run();
    void Accept();
    void Hear(Connection& connection);

    Handlers _handlers;
    int _listener, _port = 0, _end;
    std::list<Connection> _all;
    std::thread _thread;
};

}  // namespace server
