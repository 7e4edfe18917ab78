/*
 * Runs the HTTP side on libevent, all within the loop's callbacks. NewLine keeps a fresh line,
 * Admit makes a Caller of it, and Hear gets its request: bundles and the name are answered at
 * once, while messages wait in _waiting for AnswerRound. Either way the reply is written into the
 * Caller and leaves through its Send. A Caller lives until libevent closes its connection, and the
 * close callback takes it out of both _waiting and _callers.
 */
#include "server/Web.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>
#include <event2/event.h>
#include <event2/http.h>
#include <fcntl.h>
#include <zlib.h>

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/files/BundleStore.h"
#include "engine/files/Resources.h"
#include "server/Accounts.h"
#include "server/Messages.h"
#include "server/Request.h"
#include "server/Trouble.h"

namespace server {

namespace {

constexpr std::size_t longestHead = 8 << 10, longestRequest = 512 << 10;  // full bags take a sixth
constexpr std::size_t longRequest = 4 << 10;                              // of these, a round takes only one
constexpr std::size_t slowestLine = 20'000;                               // bytes a second; the game gives up sooner
constexpr std::string_view bundleFolder = "/bundles/1/", bundleList = "list.json";

// The pullup moves the whole content into one piece, as a view needs it. The view holds only until
// the buffer changes; for an empty buffer it is empty too.
std::string_view BytesOf(evbuffer* buffer) {
    return {reinterpret_cast<const char*>(evbuffer_pullup(buffer, -1)), evbuffer_get_length(buffer)};
}

}  // namespace

// One connection, from its first byte to the last one of its answer.
struct Web::Caller {
    // Freeing the connection, as the stay's callback does, runs the close callback set in Admit
    // and so destroys this Caller as well.
    Caller(Web& web, evhttp_connection* connection, bufferevent* line)
        : patience(web._options.patience),
          stay(web._door, bufferevent_getfd(line), patience, [connection] { evhttp_connection_free(connection); }),
          delay(web._loop, [this] { SendNow(); }),
          unsent(bufferevent_get_output(line)) {
        evbuffer_add_cb(unsent, Took, this);
    }
    // The output buffer may outlive the Caller, and would then call Took with a dangling pointer.
    ~Caller() { evbuffer_remove_cb(unsent, Took, this); }
    // Bytes that leave the output buffer have gone to the line, so the stay learns here how the
    // reply gets on.
    static void Took(evbuffer*, const evbuffer_cb_info* change, void* self) {
        static_cast<Caller*>(self)->stay.Took(change->n_deleted);
    }

    evbuffer* Asked() const { return evhttp_request_get_input_buffer(request); }
    evbuffer* Reply() const { return evhttp_request_get_output_buffer(request); }

    void Write(std::string bytes) {
        if (mishap.garbled)
            for (char& byte : bytes) byte ^= 0x55;
        // The length stays that of the whole reply even when it is cut: of 1000 bytes only 500 are
        // added, but the head still promises 1000, so the game sees the connection break off.
        length = bytes.size();
        evbuffer_add(Reply(), bytes.data(), mishap.cut ? length / 2 : length);
    }
    // It goes from the disk to the line as fast as that takes it.
    void WriteFile(const std::filesystem::path& file) {
        length = file_size(file);
        // A mishap changes bytes in memory, so such a file is read whole and takes the way of any
        // other reply.
        if (!length || mishap.garbled || mishap.cut) return Write(engine::ReadFile(file));
        const int opened = open(file.c_str(), O_RDONLY | O_CLOEXEC);
        if (opened < 0) throw std::runtime_error("can't read " + file.string());
        // The flag has to be set before the file is added: it tells libevent that the buffer ends
        // in a socket, so that it may use sendfile. From then on the buffer owns the descriptor
        // and closes it.
        evbuffer_set_flags(Reply(), EVBUFFER_FLAG_DRAINS_TO_FD);
        evbuffer_add_file(Reply(), opened, 0, static_cast<ev_off_t>(length));
    }
    void Fail(int why) {
        status = why;
        // Throws away what was written, so that a failure has an empty body and a Content-Length
        // of 0. After a cut reply, length is more than the buffer holds, and draining just empties
        // it.
        evbuffer_drain(Reply(), std::exchange(length, 0));
    }

    void Send() {
        // The time grows with the reply, in whole seconds: 50'000 bytes get 2 seconds on top of
        // the patience, and fewer than 20'000 get none. A mishap's delay is added, or it would use
        // up the patience.
        stay.Allow(mishap.late + patience + std::chrono::seconds(length / slowestLine));
        if (mishap.late.count())
            delay.Set(mishap.late);
        else
            SendNow();
    }
    void SendNow() {
        stay.Serve();
        evkeyvalq* head = evhttp_request_get_output_headers(request);
        // Set by hand, because libevent would otherwise count the bytes that are there, which is
        // wrong for a cut reply.
        evhttp_add_header(head, "Content-Length", std::to_string(length).c_str());
        // Makes libevent close the connection behind the reply, which in turn ends the Caller;
        // this is what holds a connection to one request.
        evhttp_add_header(head, "Connection", "close");
        evhttp_send_reply(request, status, nullptr, nullptr);
    }

    const std::chrono::milliseconds patience;
    Door::Stay stay;
    Timer delay;
    evbuffer* const unsent;
    evhttp_request* request = nullptr;
    Mishap mishap;
    int status = HTTP_OK;
    std::size_t length = 0;  // of the whole reply
};

Web::Web(Loop& loop, const Options& options, Accounts& accounts, Messages& messages, Mishaps& mishaps)
    : _loop(loop),
      _options(options),
      _accounts(accounts),
      _messages(messages),
      _mishaps(mishaps),
      _cryptor(options.key, options.iv),
      _admission(loop,
                 [this] {
                     // The list is emptied first, and the references kept by NewLine are given
                     // back when the loop is through.
                     for (const auto& line : std::exchange(_newLines, {})) Admit(line.get());
                 }),
      _round(loop, [this] { AnswerRound(); }),
      _http(evhttp_new(loop.Base()), evhttp_free) {
    _cryptor.EncodeText("");  // says now when the key is none
    BundleList();             // reads them all, before anybody waits
    evhttp* http = _http.get();
    evhttp_set_allowed_methods(http, EVHTTP_REQ_GET | EVHTTP_REQ_POST);
    evhttp_set_max_headers_size(http, longestHead);
    evhttp_set_max_body_size(http, longestRequest);
    evhttp_set_default_content_type(http, "application/octet-stream");
    evhttp_set_bevcb(
        http, [](event_base*, void* self) { return static_cast<Web*>(self)->NewLine(); }, this);
    evhttp_set_gencb(
        http, [](evhttp_request* request, void* self) { static_cast<Web*>(self)->Hear(request); }, this);
    // The HTTP server owns the listener from here on, hence the release.
    evhttp_bind_listener(http, _door.Open(options.host, options.port).release());
}

// It stands here because Caller is complete only in this file, and destroying _callers needs that.
Web::~Web() = default;

// The library tells of a new connection only by asking for its line, before it has a socket. So the line is kept, and
// looked at a moment later.
bufferevent* Web::NewLine() {
    bufferevent* line = bufferevent_socket_new(_loop.Base(), -1, BEV_OPT_CLOSE_ON_FREE);
    // Reading pauses when this much lies unread, so one connection can't fill the memory.
    bufferevent_setwatermark(line, EV_READ, 0, longestHead + longestRequest);  // whatever it takes them for
    bufferevent_set_max_single_write(line, 256 << 10);
    // The additional reference keeps the line valid until Admit has seen it, even if libevent
    // frees the connection before.
    bufferevent_incref(line);
    _newLines.emplace_back(line, [](bufferevent* kept) { bufferevent_decref(kept); });
    _admission.Soon();
    _door.Count();
    return line;
}

void Web::Admit(bufferevent* line) {
    void* owner = nullptr;
    // libevent has put its connection in as the argument of the line's callbacks, which is how it
    // is found from the line.
    bufferevent_getcb(line, nullptr, nullptr, nullptr, &owner);
    auto* connection = static_cast<evhttp_connection*>(owner);
    if (!connection) return;  // closed already
    _callers[connection] = std::make_unique<Caller>(*this, connection, line);
    const auto closed = [](evhttp_connection* connection, void* self) {
        Web& web = *static_cast<Web*>(self);
        // It must leave the waiting list before it is destroyed, or the next round would answer a
        // dangling pointer.
        web._waiting.remove(web._callers.at(connection).get());
        web._callers.erase(connection);
    };
    evhttp_connection_set_closecb(connection, closed, this);
}

void Web::Hear(evhttp_request* request) {
    // Counts on Admit having run for this connection; at() throws if it hasn't.
    Caller& caller = *_callers.at(evhttp_request_get_connection(request));
    caller.request = request;
    caller.stay.Welcome();
    // Only what stands before a "?" chooses the answer; without one, find gives npos and the path
    // is the whole address.
    const std::string_view address = evhttp_request_get_uri(request), path = address.substr(0, address.find('?'));
    const bool post = evhttp_request_get_command(request) == EVHTTP_REQ_POST;
    if (post && path == "/api") {
        _waiting.push_back(&caller);
        // The first one to wait sets the timer, and whoever comes before it fires joins the same
        // round.
        if (_waiting.size() == 1) _round.Set({});
        return;
    }
    if (!post && path == "/name")
        caller.Write("harrowfen-server");  // for a game that finds its port taken
    else if (post || !path.starts_with(bundleFolder))
        caller.Fail(HTTP_NOTFOUND);
    else if (!Attempt([&] { AnswerBundle(std::string(path.substr(bundleFolder.size())), caller); }))
        caller.Fail(HTTP_INTERNAL);
    caller.Send();
}

void Web::AnswerRound() {
    std::vector<Caller*> round;
    std::string served;  // the address of the one long request; its others go behind everybody's
    // Takes all short requests but only the first long one. If A has two long ones waiting and B
    // one behind them, A's first is answered now and the partition below moves B's ahead of A's
    // second.
    _waiting.remove_if([&](Caller* caller) {
        const bool isLong = evbuffer_get_length(caller->Asked()) > longRequest;
        if (isLong && !served.empty()) return false;
        if (isLong) served = caller->stay.Address();
        round.push_back(caller);
        return true;
    });
    std::stable_partition(_waiting.begin(), _waiting.end(),
                          [&](const Caller* caller) { return caller->stay.Address() != served; });
    if (!_waiting.empty()) _round.Set({});

    // One piece of work spans the round, so that it is kept once for all. A request that fails
    // spoils only its own reply, but if the work can't be kept, everybody in the round gets an
    // error, since their replies would tell of changes that weren't written.
    const bool kept = Attempt([&] {
        Database::Work work(_accounts.All());
        _accounts.BeginRound();
        for (Caller* caller : round)
            if (!Attempt([&] { Answer(*caller); })) caller->Fail(HTTP_INTERNAL);
        work.Keep();
    });
    for (Caller* caller : round) {
        if (!kept) caller->Fail(HTTP_INTERNAL);
        caller->Send();
    }
}

void Web::Answer(Caller& caller) {
    const Json asked = ReadRequest(_cryptor.DecodeText(BytesOf(caller.Asked())));
    caller.mishap = _mishaps.Next(Messages::NameOf(asked)).value_or(Mishap{});
    if (caller.mishap.status != HTTP_OK) return caller.Fail(caller.mishap.status);
    const char* host = evhttp_request_get_host(caller.request);  // without its port
    // A refusal by mishap never reaches _messages, so the message has no effect on the account.
    Json reply = caller.mishap.refused ? Json{{"is_success", false}}
                                       : _messages.Answer(asked, caller.stay.Address(), host ? host : "");
    // A null in the change removes that field from the reply. A patch that isn't an object would
    // replace the whole reply, so change has to be one, and empty when nothing is to differ.
    reply.merge_patch(caller.mishap.change);
    caller.Write(_cryptor.EncodeText(reply.dump()));
}

void Web::AnswerBundle(const std::string& name, Caller& caller) {
    // Checked before the name becomes part of a path, and before it can use up a mishap.
    if (!engine::BundleStore::IsName(name)) return caller.Fail(HTTP_NOTFOUND);
    caller.mishap = _mishaps.Next(name).value_or(Mishap{});
    const auto file = _options.bundles / name;
    if (caller.mishap.status != HTTP_OK)
        caller.Fail(caller.mishap.status);
    else if (!_options.bundles.empty() && is_regular_file(file))
        caller.WriteFile(file);
    else if (name == bundleList)
        caller.Write(BundleList());
    else
        caller.Fail(HTTP_NOTFOUND);
}

// The game loads a bundle again when one of these values has changed.
std::string Web::BundleList() {
    Json bundles = Json::array();
    if (!_options.bundles.empty()) {
        for (const auto& file : std::filesystem::directory_iterator(_options.bundles)) {
            const std::string name = file.path().filename().string();
            if (!file.is_regular_file() || !engine::BundleStore::IsName(name)) continue;  // ".DS_Store", "fen (copy)"
            // A file seen for the first time gets a blank entry, which differs from it and so has
            // it read. Later calls read again only what has another time or size.
            Checksum& known = _checksums[file];
            if (const auto written = file.last_write_time();
                known.written != written || known.bytes != file.file_size()) {
                const std::string bytes = engine::ReadFile(file);
                // The size is that of the bytes read, not the one asked for above: if the file has
                // grown meanwhile, the next call finds a difference and reads it again.
                known = {written, bytes.size(), crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size())};
            }
            bundles.push_back({{"bundleName", name}, {"version", 1}, {"crc", known.crc}, {"bytes", known.bytes}});
        }
    }
    return Json{{"bundles", bundles}}.dump();
}

// Exceptions end here because libevent, which calls Hear, is C and can't pass them on. A Trouble
// is told apart from the rest, so that whoever started the server can hear its reason.
bool Web::Attempt(const std::function<void()>& work) const {
    try {
        work();
        return true;
    } catch (const Trouble& trouble) {
        _options.troubled(trouble);
    } catch (...) {
        engine::log::Failure("request");
    }
    return false;
}

}  // namespace server
