#include "server/Web.h"

#include <httplib.h>
#include <zlib.h>

#include "core/DataError.h"
#include "engine/base/Log.h"
#include "engine/files/Resources.h"
#include "server/Messages.h"

namespace server {

namespace {

constexpr std::size_t longestRequest = 4 << 20;  // a full bag and storage take a tenth
constexpr int deepestRequest = 20;               // whoever walks a tree of thousands of levels falls off the stack
constexpr int patience = 2;                      // seconds for a client that says nothing
constexpr const char* bundleList = "list.json";

// The library holds a body to its longest size only by the length that it names, and as it came: one in chunks, packed
// or of no length would fill the memory. So would a file that is asked for many times over, as parts of one answer.
bool IsBounded(const httplib::Request& request) {
    if (request.method == "GET") return request.ranges.size() <= 1;
    return request.has_header("Content-Length") && !request.has_header("Transfer-Encoding") &&
           !request.has_header("Content-Encoding");
}

// No queue: the thread that accepts a request answers it.
struct AtOnce : httplib::TaskQueue {
    void enqueue(std::function<void()> work) override { work(); }
    void shutdown() override {}
};

Json Parse(std::string_view text) {
    const auto shallow = [](int depth, Json::parse_event_t, Json&) {
        if (depth > deepestRequest) throw DataError("the request is too deep");
        return true;
    };
    Json object = Json::parse(text, shallow, false);
    if (!object.is_object()) throw DataError("the request is no JSON object");
    return object;
}

}  // namespace

Web::Web(const Options& options, Messages& messages, Mishaps& mishaps)
    : _options(options),
      _messages(messages),
      _mishaps(mishaps),
      _cryptor(options.key, options.iv),
      _server(std::make_unique<httplib::Server>()) {
    _cryptor.EncodeText("");  // says now when the key is none
    _server->new_task_queue = [] { return new AtOnce; };
    _server->set_keep_alive_max_count(1);  // or the next player waits until this one has gone
    _server->set_keep_alive_timeout(patience);
    _server->set_read_timeout(patience);
    _server->set_write_timeout(patience);
    _server->set_payload_max_length(longestRequest);
    _server->set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (IsBounded(request)) return httplib::Server::HandlerResponse::Unhandled;
        response.status = 413;
        return httplib::Server::HandlerResponse::Handled;
    });
    _server->set_socket_options([](socket_t socket) {  // without the library's own: two servers would share a port
        const int on = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    });
    _server->set_exception_handler([](const auto&, httplib::Response& response, const std::exception_ptr& failure) {
        engine::log::Guarded("request", [&] { std::rethrow_exception(failure); });
        response.status = 500;
    });
    _server->Post("/api", [this](const auto& request, auto& response) { Answer(request, response); });
    _server->Get(R"(/bundles/1/(\w[\w.-]*))",
                 [this](const auto& request, auto& response) { SendBundle(request.matches[1], response); });

    _port = options.port;
    if (!_port) {
        _port = _server->bind_to_any_port(options.host);
    } else if (!_server->bind_to_port(options.host, _port)) {
        _port = -1;
    }
    if (_port < 0) throw std::runtime_error("port " + std::to_string(options.port) + " is taken");
}

void Web::Start() {
    _thread = std::thread([this] { _server->listen_after_bind(); });
    while (!_server->is_running()) std::this_thread::yield();  // before that it can't be stopped
}

Web::~Web() {
    _server->stop();
    if (_thread.joinable()) _thread.join();
}

void Web::Answer(const httplib::Request& request, httplib::Response& response) {
    const Json asked = Parse(_cryptor.DecodeText(request.body));
    const auto mishap = _mishaps.Next(Messages::NameOf(asked));
    if (mishap && mishap->status != 200) {
        response.status = mishap->status;
        return;
    }
    Json reply = mishap && mishap->refused ? Json{{"is_success", false}} : _messages.Answer(asked);
    if (mishap) reply.merge_patch(mishap->change);
    Send(_cryptor.EncodeText(reply.dump()), mishap, response);
}

void Web::SendBundle(const std::string& name, httplib::Response& response) {
    const auto mishap = _mishaps.Next(name);
    const auto file = _options.bundles / name;
    const bool there = !_options.bundles.empty() && is_regular_file(file);
    if (mishap && mishap->status != 200)
        response.status = mishap->status;
    else if (there || name == bundleList)
        Send(there ? engine::ReadFile(file) : BundleList(), mishap, response);
    else
        response.status = 404;
}

// The game loads a bundle again when one of these values has changed.
std::string Web::BundleList() const {
    Json bundles = Json::array();
    if (!_options.bundles.empty()) {
        for (const auto& file : std::filesystem::directory_iterator(_options.bundles)) {
            if (!file.is_regular_file()) continue;
            const std::string bytes = engine::ReadFile(file);
            bundles.push_back({{"bundleName", file.path().filename().string()},
                               {"version", 1},
                               {"crc", crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size())},
                               {"bytes", bytes.size()}});
        }
    }
    return Json{{"bundles", bundles}}.dump();
}

void Web::Send(std::string bytes, const std::optional<Mishap>& mishap, httplib::Response& response) {
    constexpr const char* type = "application/octet-stream";
    if (mishap) _mishaps.Wait(mishap->late);
    if (mishap && mishap->garbled)
        for (char& byte : bytes) byte ^= 0x55;
    if (!mishap || !mishap->cut) return response.set_content(std::move(bytes), type);
    response.set_content_provider(bytes.size(), type, [bytes](std::size_t, std::size_t, httplib::DataSink& sink) {
        sink.write(bytes.data(), bytes.size() / 2);
        return false;
    });
}

}  // namespace server
