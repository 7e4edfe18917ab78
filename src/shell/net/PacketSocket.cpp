/*
 * Queues outgoing frames, numbers them as they leave, and cuts the incoming byte stream back into
 * frames for a callback. Sending goes through _waiting, whose front frame may be partly gone, with
 * _sent as the offset into it. Frames left over from a lost connection move to _late in Connect
 * and rejoin the queue in SendRest, so the caller's greeting goes out before them.
 */
#include "shell/net/PacketSocket.h"

#include "engine/Clock.h"
#include "engine/base/Log.h"

using engine::SocketError;

namespace {

bool IsBusy(SocketError error) { return error == SocketError::WouldBlock || error == SocketError::NoBuffer; }

}  // namespace

void PacketSocket::Connect(const std::string& address, int port, engine::Handler<void(SocketError)> done) {
    _recvBuffer.clear();  // half a packet of the old connection is no beginning of the new one
    _late.insert(_late.end(), _waiting.begin(), _waiting.end());
    _waiting.clear();
    // A frame that had left in part goes out again from its first byte, and under the same number,
    // since _sendPacketNo grows only after a whole frame.
    _sent = 0;
    _stuckSince.reset();
    _socket.Connect(address, port, std::move(done));
}

void PacketSocket::Disconnect(bool resetPacketNo) {
    _socket.Disconnect({});
    if (!resetPacketNo) return;
    _sendPacketNo = _recvPacketNo = 0;
    _waiting.clear();
    _late.clear();
}

// An end shows as something to read that has no bytes.
bool PacketSocket::IsConnected() const { return _socket.IsOpen() && (!_socket.Readable() || _socket.Available() > 0); }

bool PacketSocket::SendPacket(std::string frame) {
    if (frame.size() >= MAX_SEND_SIZE) {
        engine::log::Error("Packet Buffer over!!! type=" + std::to_string(PacketBase::PacketType(frame)));
        return false;
    }
    _waiting.push_back(std::move(frame));
    if (SendWaiting()) return true;
    // SendWaiting fails only while a frame is still queued, so the last one is the frame just
    // added. Older frames stay for the next connection.
    _waiting.pop_back();
    return false;
}

void PacketSocket::SendRest() {
    _waiting.insert(_waiting.end(), _late.begin(), _late.end());
    _late.clear();
    SendWaiting();
}

bool PacketSocket::SendWaiting() {
    while (!_waiting.empty()) {
        std::string& frame = _waiting.front();
        // Numbered only before its first byte leaves: later the number may already be on its way.
        // A frame that is taken back uses up no number.
        if (_sent == 0) PacketBase::SetPacketNo(frame, _sendPacketNo + 1);
        const auto result = _socket.Send(frame.data() + _sent, frame.size() - _sent);
        if (IsBusy(result.error)) {
            const double now = engine::Clock::Current().RealNow();
            if (!_stuckSince) _stuckSince = now;
            // Stuck since 100.0, a try at 104.9 still counts as waiting; one at 105.0 falls
            // through to Break, as the busy error is still set.
            if (now - *_stuckSince < SEND_TIME_OUT) return true;
        }
        if (result.error != SocketError::None) {
            Break("socket.Send error=", result.error);
            return false;
        }
        _stuckSince.reset();
        _sent += result.count;
        if (_sent < frame.size()) continue;
        _waiting.pop_front();
        _sent = 0;
        ++_sendPacketNo;
    }
    return true;
}

int PacketSocket::RecvPacket(const Process& process) {
    const int received = Recv();
    if (received <= 0) return received;
    const std::string bytes = std::exchange(_recvBuffer, {});  // those who take the packets may disconnect
    std::string_view rest = bytes;
    while (!rest.empty() && _socket.IsOpen()) {
        const int length = PacketBase::CheckPacketValid(rest);
        if (length == PacketBase::ERROR_TOO_LONG) _socket.Close();  // nobody could say where the next one begins
        if (length < 0) return length;
        if (length == 0) {
            engine::log::Info("packet fragmentation! offset=" + std::to_string(bytes.size() - rest.size()) +
                              ", bytesRead=" + std::to_string(rest.size()));
            _recvBuffer = rest;
            break;
        }
        const std::string_view frame = rest.substr(0, length);
        rest.remove_prefix(length);
        _recvPacketNo = PacketBase::PacketNo(frame);
        const std::uint16_t type = PacketBase::PacketType(frame);
        // The frame is a view into bytes, so it holds only during this call.
        engine::log::Guarded("packet " + std::to_string(type), [&] { process(type, frame); });
    }
    // Counts whole frames, including bytes kept from earlier: 6 kept and 8 new ones that complete
    // a frame of 14 give 14, a mere fragment gives 0.
    return static_cast<int>(bytes.size() - rest.size());
}

int PacketSocket::Recv() {
    const std::size_t known = _recvBuffer.size();
    // There is room for at least one byte, because a kept fragment is shorter than its frame, and
    // no accepted frame exceeds BUFFER_SIZE.
    _recvBuffer.resize(PacketBase::BUFFER_SIZE);
    const auto result = _socket.Receive(_recvBuffer.data() + known, _recvBuffer.size() - known);
    _recvBuffer.resize(known + result.count);
    if (result.count > 0) _trouble = SocketError::None;
    if (result.error == SocketError::None || IsBusy(result.error)) return result.count;
    Break("[ERROR] socket.Receive error=", result.error);
    return -1;
}

// Some servers end every connection alike: the log tells it once, until the server has said something.
void PacketSocket::Break(const char* how, SocketError error) {
    if (std::exchange(_trouble, error) != error) engine::log::Error(how + EnumName(error));
    _socket.Close();
}
