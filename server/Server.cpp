#include "server/Server.h"

namespace server {

Server::Server(Options options)
    : _options(std::move(options)),
      _accounts(_options.data),
      _messages(_options, _accounts),
      _pub(_options, _accounts, _mishaps),
      _web(_options, _messages, _mishaps) {
    _options.port = _web.Port();
    _options.pubPort = _pub.Port();
    _pub.Start();
    _web.Start();
}

Server::~Server() { _mishaps.End(); }

}  // namespace server
