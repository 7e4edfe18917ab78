#pragma once

#include <memory>
#include <thread>

#include "core/AESCryptor.h"
#include "server/Mishaps.h"
#include "server/Options.h"

namespace httplib {
class Server;
struct Request;
struct Response;
}  // namespace httplib

namespace server {

class Messages;

// What the game asks by HTTP: messages at /api, enciphered in both directions, and the bundles as plain files. One
// thread answers one request after another, so that accounts change in the order in which their players acted.
class Web {
public:
    Web(const Options& options, Messages& messages, Mishaps& mishaps);
    ~Web();
    int Port() const { return _port; }
    void Start();

private:
    void Answer(const httplib::Request& request, httplib::Response& response);
    void SendBundle(const std::string& name, httplib::Response& response);
    std::string BundleList() const;
    void Send(std::string bytes, const std::optional<Mishap>& mishap, httplib::Response& response);

    const Options& _options;
    Messages& _messages;
    Mishaps& _mishaps;
    AESCryptor _cryptor;
    std::unique_ptr<httplib::Server> _server;
    int _port;
    std::thread _thread;
};

}  // namespace server
