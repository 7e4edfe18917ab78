#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <nlohmann/json.hpp>
#include <optional>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Settings.h"
#include "server/Server.h"

namespace {

constexpr const char* help = R"(harrowfen-server [options]
  --host ADDRESS   of this device, as players reach it (127.0.0.1)
  --port N         for the web; the next one is the pub's (as the game's settings say). 0: free ones
  --data DIR       where accounts are kept; without it they are forgotten at the end
  --bundles DIR    files that the game loads at its start
  --content DIR    the game's folder of that name, for its settings and tables (content)
  --test           developers may write into their accounts
  --mishap JSON    what goes wrong, once: {"message": "version", "change": {"exiting": true}}. More: server/Mishaps.h
  --attached       tell the port on the standard input, which is a socket, and end with it
)";

struct Command {
    server::Options options;
    std::filesystem::path content = "content";
    std::optional<int> port;
    std::vector<server::Mishap> mishaps;
    bool attached = false;
};

std::optional<Command> Read(int count, char** arguments) {
    Command command;
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const auto value = [&]() -> std::string {
            if (++i == count) engine::BadValue(name, "complete: its value is missing");
            return arguments[i];
        };
        if (name == "--host")
            command.options.host = value();
        else if (name == "--port")
            command.port = engine::ParseValue<int>(value());
        else if (name == "--data")
            command.options.data = value();
        else if (name == "--bundles")
            command.options.bundles = value();
        else if (name == "--content")
            command.content = value();
        else if (name == "--mishap")
            command.mishaps.push_back(server::Mishap::From(Json::parse(value())));
        else if (name == "--test")
            command.options.test = true;
        else if (name == "--attached")
            command.attached = true;
        else
            return {};
    }
    return command;
}

void Serve(Command command) {
    const engine::Runtime runtime({.content = command.content});
    const engine::Settings& settings = engine::Settings::Current();
    server::Options& options = command.options;
    options.port = command.port ? *command.port : settings.Number("entry_port_asia_pacific");
    options.pubPort = options.port ? options.port + 1 : 0;
    options.content = command.content;
    options.key = settings.Text("rest_cipher_key");
    options.iv = settings.Text("rest_cipher_iv");

    server::Server server(options);
    for (const server::Mishap& mishap : command.mishaps) server.Cause(mishap);
    const std::string port = std::to_string(server.Settings().port);
    engine::log::Info("the game server listens on port " + port + ", its pub on " +
                      std::to_string(server.Settings().pubPort));
    if (!command.attached) {
        pause();
        return;
    }
    if (write(STDIN_FILENO, (port + "\n").data(), port.size() + 1) < 0) return;
    char ignored;
    while (read(STDIN_FILENO, &ignored, 1) > 0) {
    }
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const auto command = Read(count, arguments);
        if (!command) {
            std::fputs(help, stdout);
            return count == 2 && std::string_view(arguments[1]) == "--help" ? 0 : 2;
        }
        umask(077);  // other users of this device don't read the accounts
        Serve(*command);
        return 0;
    } catch (const std::exception& error) {
        engine::log::Error(error.what());
        return 1;
    }
}
