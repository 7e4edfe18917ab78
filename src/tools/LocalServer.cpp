/*
 * Runs the game server as a child process, if the settings name this device as a region's host.
 * The constructor reserves two ports, writes the first into the settings and starts the server;
 * Watch, once a frame, reads its reports and starts it again when it has ended. Game and server
 * share a socket pair, which carries the reports one way and tells each side when the other is
 * gone. An empty _command means that no server is run from here, and Watch then does nothing.
 */
#include "tools/LocalServer.h"

#include <netinet/in.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <optional>
#include <system_error>
#include <thread>

#include "core/GlobalConfiguration.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Settings.h"
#include "engine/net/Http.h"

namespace {

constexpr const char *THIS_DEVICE = "127.0.0.1", *NOT_STARTED = "SERVER_NOT_STARTED";
// Start and Stop block the game while they wait, at most this long.
constexpr std::chrono::milliseconds LONGEST_START{20'000}, LONGEST_END{500};
constexpr std::chrono::seconds BETWEEN_STARTS{2};  // that fail
constexpr std::chrono::seconds TROUBLE_LASTS{10};  // till then, a request that fails has failed for it

// Another program may have the port as well.
bool IsGameServerAt(const std::string& port) {
    engine::Http http;
    std::optional<bool> is;
    http.Send(
        {.url = std::string("http://") + THIS_DEVICE + ":" + port + "/name", .overallSeconds = 1, .mostBytes = 100},
        [&](const engine::HttpReply& reply) { is = reply.body == "harrowfen-server"; });
    // The loop calls Deliver itself until the reply has set the value, so it relies on the
    // callback being called for a failed request as well.
    for (http.Deliver(); !is; http.Deliver()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return *is;
}

}  // namespace

LocalServer::LocalServer(const std::filesystem::path& data) {
    engine::Settings& settings = engine::Settings::Current();
    std::vector<std::string> ports;  // of the regions that are served from here
    // The ports are collected as names of settings, not as numbers. The host is compared as text,
    // so another spelling of this device doesn't count.
    for (const std::string region : {"asia_pacific", "north_america"})
        if (settings.Text("entry_host_" + region) == THIS_DEVICE) ports.push_back("entry_port_" + region);
    if (ports.empty()) return;

    const engine::Runtime::Options& game = engine::Runtime::Current().Settings();
    // The mode is tested first, so that a game without a window doesn't wait for a reply. Only the
    // port of the first region is asked.
    if (game.mode == engine::Runtime::Mode::Window && IsGameServerAt(settings.Text(ports.front()))) {
        engine::log::Info("the game server that runs on port " + settings.Text(ports.front()) + " is used");
        return;
    }
    // The server is looked for beside the game's own program, whatever the working directory is.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("harrowfen-server");
    const std::string port = ReservePort();
    _command = {program, "--attached", "--port", port, "--pub-port", ReservePort(), "--content", game.content};
    if (GlobalConfiguration::IsTesting()) _command.push_back("--test");
    if (!data.empty()) _command.insert(_command.end(), {"--data", data / "server"});
    for (const std::string& name : ports) settings.Set(name, port);
    Start();
}

LocalServer::~LocalServer() {
    // The server goes first, so that its ports are kept until it has ended.
    Stop();
    for (const int socket : _reserved) close(socket);
}

// Bound, but not listening: the system gives the port to nobody, and the server may still take it.
std::string LocalServer::ReservePort() {
    const int reserved = _reserved.emplace_back(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)), on = 1;
    // The port is left at 0, which makes the system choose a free one; getsockname then tells
    // which.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t length = sizeof address;
    if (bind(reserved, reinterpret_cast<sockaddr*>(&address), length) != 0)
        throw std::system_error(errno, std::generic_category(), "no port for the game server");
    // Set only after the bind, so that the port was chosen without sharing. From now on the server
    // can bind it too, if it sets the same option.
    setsockopt(reserved, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    getsockname(reserved, reinterpret_cast<sockaddr*>(&address), &length);
    return std::to_string(ntohs(address.sin_port));
}

void LocalServer::Watch() {
    if (_command.empty()) return;
    if (_process) {
        // Takes all waiting reports without blocking. If the line has closed, Hear calls Stop,
        // which sets _process to 0.
        while (Hear({})) {
        }
        if (!_process) engine::log::Warning("the game server has ended, and is started again");
    }
    // A server that ran and died is started again at once; after a failed start _nextStart lies
    // two seconds ahead.
    if (!_process && WallClock::now() >= _nextStart) Start();
    if (WallClock::now() >= _troubledUntil) GlobalConfiguration::Current().SERVER_TROUBLE.clear();
}

void LocalServer::Start() {
    std::vector<char*> arguments;
    for (std::string& word : _command) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2] = {-1, -1};
    // SOCK_SEQPACKET keeps each report whole, so one recv gives one report. Both ends close on
    // exec, and only the copy that dup2 makes as standard input stays open in the server.
    socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends);
    _line = ends[0];
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    int error = posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    if (!error) error = posix_spawn(&_process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // If the game kept this end open, it wouldn't notice that the server has gone.
    close(ends[1]);

    // Forgets older trouble, so that the test below sees only what this start has noted.
    _troubledUntil = {};
    if (error) {
        // After a failed spawn the process number is undefined, and Stop would kill by it.
        _process = 0;
        Note(NOT_STARTED, _command[0] + ": " + std::strerror(error));
    } else if (!Hear(LONGEST_START)) {
        Note(NOT_STARTED, _command[0] + " hasn't started");
    }
    // The first report may itself tell of trouble. Then this start counts as failed too, and the
    // server is stopped.
    if (WallClock::now() >= _troubledUntil) return _logged.clear();
    Stop();
    _nextStart = WallClock::now() + BETWEEN_STARTS;
}

// All that it has confirmed is on the disk: one that doesn't end by itself is ended.
void LocalServer::Stop() {
    if (_process) {
        // The server reads the end of its input, which is its sign to finish.
        shutdown(_line, SHUT_WR);
        // No events are asked for, since poll reports a hang-up anyway. That ends the wait early.
        pollfd gone{.fd = _line};
        poll(&gone, 1, LONGEST_END.count());
        // If the server has already ended, this does nothing: its number isn't given away until
        // waitpid has collected it.
        kill(_process, SIGKILL);
        waitpid(std::exchange(_process, 0), nullptr, 0);
    }
    if (_line >= 0) close(std::exchange(_line, -1));
}

bool LocalServer::Hear(std::chrono::milliseconds patience) {
    pollfd line{.fd = _line, .events = POLLIN};
    if (poll(&line, 1, static_cast<int>(patience.count())) <= 0) return false;
    char bytes[4096];
    const auto count = recv(_line, bytes, sizeof bytes, 0);
    if (count <= 0) {
        Stop();
        return false;
    }
    const std::string report(bytes, count);
    // A report like "TROUBLE some words" is split at the first blank. One without a blank only
    // shows that the server is there.
    if (const auto blank = report.find(' '); blank != report.npos)
        Note(report.substr(0, blank), report.substr(blank + 1));
    return true;
}

void LocalServer::Note(const std::string& trouble, const std::string& words) {
    GlobalConfiguration::Current().SERVER_TROUBLE = trouble;
    _troubledUntil = WallClock::now() + TROUBLE_LASTS;
    // The same words in a row are logged once. A good start clears _logged, so that they are
    // logged again later.
    if (std::exchange(_logged, words) != words) engine::log::Error(words);
}
