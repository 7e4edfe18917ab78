/*
 * Accepts connections to the pub with libevent and turns their bytes into frames for the `heard`
 * handler. Bytes gather in _arrived until Frame::Take yields a frame. A connection that is to end
 * goes through the timer of _stay: the loop then calls Connection::End(), which tells `lost` and
 * destroys the object, so it doesn't vanish under its own running callback.
 */
#include "server/Connections.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>
#include <event2/event.h>
#include <event2/listener.h>

#include "engine/base/Log.h"

namespace server {

namespace {

constexpr std::size_t mostUnsent = 1 << 20;
constexpr std::chrono::seconds longestSilence{90};  // the game says a word every 30

}  // namespace

Connections::Connections(Loop& loop, const Options& options, Handlers handlers)
    : _loop(loop),
      _options(options),
      _handlers(std::move(handlers)),
      _listener(_door.Open(options.host, options.pubPort)) {
    const auto accepted = [](evconnlistener*, int socket, sockaddr*, int, void* self) {
        auto& all = *static_cast<Connections*>(self);
        auto connection = std::make_unique<Connection>(all, socket);
        all._open.emplace(connection.get(), std::move(connection));
        all._door.Count();
    };
    evconnlistener_set_cb(_listener.get(), accepted, this);
}

Connection::Connection(Connections& all, int socket)
    : _all(all),
      _line(bufferevent_socket_new(all._loop.Base(), socket, BEV_OPT_CLOSE_ON_FREE), bufferevent_free),
      _stay(all._door, socket, all._options.patience, [this] { End(); }),
      _delay(all._loop, [this] { bufferevent_enable(_line.get(), EV_WRITE); }) {
    const auto arrived = [](bufferevent*, void* self) { static_cast<Connection*>(self)->Hear(); };
    // libevent calls this when the output has run empty, so a closing connection ends only after
    // its last bytes have left.
    const auto sent = [](bufferevent*, void* self) {
        if (auto* connection = static_cast<Connection*>(self); connection->_closing) connection->_stay.End();
    };
    const auto broken = [](bufferevent*, short, void* self) { static_cast<Connection*>(self)->_stay.End(); };
    bufferevent_setcb(_line.get(), arrived, sent, broken, this);
    bufferevent_enable(_line.get(), EV_READ);
}

void Connection::Send(std::string_view bytes) {
    if (_closing) return;
    bufferevent_write(_line.get(), bytes.data(), bytes.size());
    if (evbuffer_get_length(bufferevent_get_output(_line.get())) > mostUnsent) _stay.End();  // it has stopped to listen
}

// Bytes sent meanwhile still queue up and count towards mostUnsent.
void Connection::Delay(std::chrono::milliseconds time) {
    bufferevent_disable(_line.get(), EV_WRITE);
    _delay.Set(time);
}

// An empty output brings no further call of `sent`, so that case ends here; otherwise the patience
// bounds the wait for a slow reader.
void Connection::Close() {
    _closing = true;
    bufferevent_disable(_line.get(), EV_READ);
    _stay.Allow(_all._options.patience);
    if (evbuffer_get_length(bufferevent_get_output(_line.get())) == 0) _stay.End();
}

void Connection::Hear() {
    char bytes[4096];
    while (const std::size_t count = bufferevent_read(_line.get(), bytes, sizeof bytes)) _arrived.append(bytes, count);
    try {
        // Asked again before each frame, because the handler may have called Close().
        while (!_closing) {
            const auto frame = Frame::Take(_arrived);
            if (!frame) break;
            _stay.Welcome();  // whose first frame is no good login doesn't stay
            _stay.Allow(longestSilence);
            _all._handlers.heard(*this, *frame);
        }
    } catch (const std::exception& error) {
        engine::log::Warning(std::string("connection to the pub closed: ") + error.what());
        Close();
        // Close() alone would wait for unsent bytes; after an error nobody does.
        _stay.End();
    }
}

void Connection::End() {
    // Told first, since erasing destroys this object; nothing may touch it afterwards.
    _all._handlers.lost(*this);
    _all._open.erase(this);
}

}  // namespace server
