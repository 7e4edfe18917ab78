#pragma once

#include <list>
#include <string>

#include "server/Loop.h"

struct evconnlistener;

namespace server {

// A port, and who may stay behind it. There is room for so many connections, and one address gets half of it. When one
// too many comes, the stranger who has waited longest is shown out: those who say nothing can't lock the door.
class Door {
public:
    static constexpr std::size_t room = 256;

    explicit Door(Loop& loop);
    Owned<evconnlistener> Open(const std::string& host, int port);  // 0: a free one. It accepts once it has a callback
    int Port() const { return _port; }
    // For each connection that it accepts. A throng comes in by and by, or the first would have to make room unheard.
    void Count();

    // The stay of one connection. `showOut` must end it; it is called from the loop, never from a call of this class.
    class Stay {
    public:
        Stay(Door& door, int socket, std::chrono::milliseconds time, std::function<void()> showOut);
        ~Stay();
        const std::string& Address() const { return _address; }
        void Welcome() { _stranger = false; }        // it has said what it wants
        void Allow(std::chrono::milliseconds time);  // from now on, in place of what was left
        void End();

    private:
        friend class Door;
        Door& _door;
        std::string _address;
        Timer _deadline;
        bool _stranger = true, _ended = false;
    };

private:
    void MakeRoom(const std::string& address);

    Loop& _loop;
    evconnlistener* _listener = nullptr;
    int _port = 0;
    std::size_t _newcomers = 0;  // since the others were last heard
    Timer _nextTurn;
    std::list<Stay*> _stays;  // the oldest first
};

}  // namespace server
