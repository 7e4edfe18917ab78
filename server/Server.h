#pragma once

#include "data/store/TableManager.h"
#include "server/Accounts.h"
#include "server/Loop.h"
#include "server/Messages.h"
#include "server/Mishaps.h"
#include "server/Options.h"
#include "server/Pub.h"
#include "server/Web.h"

namespace server {

// The whole game server, for some dozens of players: it lives as long as this object. Everything is written down before
// it is answered, so it may be killed at any moment and started again.
class Server {
public:
    explicit Server(Options options);  // raises a Trouble when its files won't do
    ~Server();
    Server(const Server&) = delete;

    const Options& Settings() const { return _options; }  // with the ports that it listens on
    void Cause(Mishap mishap) { _mishaps.Add(std::move(mishap)); }
    Accounts& Players() { return _accounts; }

private:
    Options _options;
    Mishaps _mishaps;
    TableManager _tables;  // its own: it answers beside the game's main thread
    Accounts _accounts;
    Messages _messages;
    Loop _loop;
    Pub _pub;
    Web _web;
};

}  // namespace server
