#include "server/Server.h"

namespace server {

Server::Server(Options options)
    : _options(std::move(options)), _messages(_options), _web(_options, _messages, _mishaps) {
    _options.port = _web.Port();
    _web.Start();
}

Server::~Server() { _mishaps.End(); }

}  // namespace server
