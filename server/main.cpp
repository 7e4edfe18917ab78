#include <unistd.h>

#include <cstdio>
#include <optional>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Settings.h"
#include "server/Server.h"

namespace {

constexpr const char* help = R"(harrowfen-server [options]
  --host ADDRESS   of this device, as players reach it (127.0.0.1)
  --port N         for the web; the next one is the pub's (the game's own setting)
  --data DIR       where accounts are kept; without it they are forgotten at the end
  --bundles DIR    files that the game loads at its start
  --attached       say a word on the standard input, a socket, once all is ready; end when it ends
)";

struct Command {
    server::Options options;
    bool attached = false;
};

std::optional<Command> Read(int count, char** arguments) {
    const engine::Settings& settings = engine::Settings::Current();
    Command command;
    command.options.port = settings.Number("entry_port_asia_pacific");
    command.options.key = settings.Text("rest_cipher_key");
    command.options.iv = settings.Text("rest_cipher_iv");
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const auto value = [&]() -> std::string {
            if (++i == count) engine::BadValue(name, "complete: its value is missing");
            return arguments[i];
        };
        if (name == "--host")
            command.options.host = value();
        else if (name == "--port")
            command.options.port = engine::ParseValue<int>(value());
        else if (name == "--data")
            command.options.data = value();
        else if (name == "--bundles")
            command.options.bundles = value();
        else if (name == "--attached")
            command.attached = true;
        else
            return {};
    }
    command.options.pubPort = command.options.port ? command.options.port + 1 : 0;
    return command;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const engine::Runtime runtime;
        const auto command = Read(count, arguments);
        if (!command) {
            std::fputs(help, stdout);
            return count == 2 && std::string_view(arguments[1]) == "--help" ? 0 : 2;
        }
        const server::Server server(command->options);
        engine::log::Info("the game server listens on port " + std::to_string(server.Settings().port) +
                          ", its pub on " + std::to_string(server.Settings().pubPort));
        char word = '\n';
        if (!command->attached)
            pause();
        else if (write(STDIN_FILENO, &word, 1) == 1)
            while (read(STDIN_FILENO, &word, 1) > 0) {
            }
        return 0;
    } catch (const std::exception& error) {
        engine::log::Error(error.what());
        return 1;
    }
}
