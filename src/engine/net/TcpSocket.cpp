#include "engine/net/TcpSocket.h"

#include "engine/Runtime.h"

namespace engine {

struct Sockets::Impl {};

Sockets& Sockets::Current() { return Runtime::Current().Single<Sockets>(); }
Sockets::Sockets() = default;
Sockets::~Sockets() = default;
void Sockets::Deliver() {}

}  // namespace engine
