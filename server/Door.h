#pragma once

#include <list>
#include <string>

#include "server/Loop.h"

struct evconnlistener;

namespace server {

// A port, and who may stay behind it. There is room for so many connections, and one address gets half of it. When one
// too many comes, somebody goes from the address that has the most: the stranger who has said nothing for longest; else
// whoever has been slowest for longest to take what is served; else the latest guest. So no client alone can lock the
// door.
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
        void Welcome();                              // it has said what it wants
        void Serve();                                // and is now given it:
        void Took(std::size_t bytes);                // so much of it has gone
        void Allow(std::chrono::milliseconds time);  // from now on, in place of what was left
        void End();

    private:
        friend class Door;
        using Clock = std::chrono::steady_clock;
        enum class Standing { Guest, Served, Stranger };  // who goes first stands last
        Door& _door;
        std::string _address;
        Timer _deadline;
        Standing _standing = Standing::Stranger;
        Clock::time_point _awaited = Clock::now();  // since when; who takes much catches up
        bool _ended = false;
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
