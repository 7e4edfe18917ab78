#pragma once

#include <functional>
#include <map>
#include <string>

#include "server/Door.h"
#include "server/Options.h"
#include "server/PubFrame.h"

struct bufferevent;

namespace server {

class Connections;

// One game that is connected to the pub.
class Connection {
public:
    Connection(Connections& all, int socket);
    const std::string& Address() const { return _stay.Address(); }
    void Send(std::string_view bytes);
    void Delay(std::chrono::milliseconds time);  // all that hasn't left yet, and what follows
    void Close();                                // once what was sent has left

    int player = 0;  // who has logged in

private:
    void Hear();
    void End();

    Connections& _all;
    Owned<bufferevent> _line;
    Door::Stay _stay;
    Timer _delay;
    std::string _arrived;
    bool _closing = false;
};

// All of them. A handler that raises ends its connection; none ends while a handler runs.
class Connections {
public:
    struct Handlers {
        std::function<void(Connection&, const Frame&)> heard;
        std::function<void(Connection&)> lost;
    };
    Connections(Loop& loop, const Options& options, Handlers handlers);
    int Port() const { return _door.Port(); }

private:
    friend class Connection;
    Loop& _loop;
    const Options& _options;
    Handlers _handlers;
    Door _door{_loop};
    Owned<evconnlistener> _listener;
    std::map<const Connection*, std::unique_ptr<Connection>> _open;
};

}  // namespace server
