#include "tools/LocalServer.h"

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/GlobalConfiguration.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Settings.h"

namespace {

constexpr const char* thisDevice = "127.0.0.1";
constexpr timeval longestStart{.tv_sec = 5};

}  // namespace

LocalServer::LocalServer(const std::filesystem::path& data) {
    engine::Settings& settings = engine::Settings::Current();
    std::vector<std::string> ports;  // of the regions that are served from here
    for (const std::string region : {"asia_pacific", "north_america"})
        if (settings.Text("entry_host_" + region) == thisDevice) ports.push_back("entry_port_" + region);
    if (ports.empty()) return;

    const bool shared = engine::Runtime::Current().Settings().mode == engine::Runtime::Mode::Window;
    const std::string port = Start(shared ? settings.Text(ports.front()) : "0", data);
    if (port.empty()) {
        engine::log::Info("no game server was started; one that runs already is used");
        return;
    }
    for (const std::string& name : ports) settings.Set(name, port);
}

LocalServer::~LocalServer() {
    close(_line);
    if (_process) waitpid(_process, nullptr, 0);
}

std::string LocalServer::Start(const std::string& port, const std::filesystem::path& data) {
    const std::string content = engine::Runtime::Current().Settings().content;
    std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("harrowfen-server");
    std::vector<std::string> words = {program, "--attached", "--port", port, "--content", content};
    if (GlobalConfiguration::IsTesting()) words.push_back("--test");
    if (!data.empty()) words.insert(words.end(), {"--data", data / "server"});
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return "";
    _line = ends[0];
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    if (posix_spawn(&_process, program.c_str(), &actions, nullptr, arguments.data(), environ) != 0) {
        engine::log::Error(program + " can't be started");
        _process = 0;
    }
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);

    setsockopt(_line, SOL_SOCKET, SO_RCVTIMEO, &longestStart, sizeof longestStart);
    char told[16];
    const auto count = recv(_line, told, sizeof told, 0);
    return count > 1 ? std::string(told, count - 1) : "";
}
