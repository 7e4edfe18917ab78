/*
 * Reads the command line and runs one server until it is told to end. Read makes a Command of the
 * arguments, and Serve adds the ports, key and tables' folder to its options, builds the server
 * and waits: for a signal, or, when attached, for the end of the standard input. The process
 * returns 0 after a regular end or the help, 2 when the arguments won't do, and 1 when serving has
 * failed.
 */
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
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
  --host ADDRESS   of this device, where it listens (127.0.0.1: to this device alone). 0.0.0.0: to everybody
  --port N         for the web (as the game's settings say). 0: a free one
  --pub-port N     for the pub (the next one)
  --data DIR       where accounts are kept; without it they are forgotten at the end
  --bundles DIR    files that the game loads at its start
  --content DIR    the game's folder of that name, for its settings and tables (content)
  --test           developers may write into their accounts
  --mishap JSON    what goes wrong, once: {"message": "version", "change": {"exiting": true}}. More: server/Mishaps.h
  --attached       for a game that starts it (src/tools/LocalServer.h): report to the standard input, and end with it
)";

struct Command {
    server::Options options;
    std::filesystem::path content = "content";
    // Empty when not given, which has to differ from 0, a free port.
    std::optional<int> port, pubPort;
    std::vector<server::Mishap> mishaps;
    bool attached = false;
};

int ReadPort(const std::string& text) {
    int port = 0;
    if (!engine::ReadNumber(text, port) || port < 0 || port > 65535) engine::BadValue(text, "a port, from 0 to 65535");
    return port;
}

// The game that has started this server hears "ready", or the key of a text and words for its log.
void Report(const std::string& words) { send(STDIN_FILENO, words.data(), words.size(), MSG_NOSIGNAL | MSG_DONTWAIT); }
// The key comes first and ends at the first blank, as in "SERVER_TABLE_DAMAGED", then the path and
// what is wrong with it.
void ReportTrouble(const server::Trouble& trouble) { Report(std::string(trouble.reason) + " " + trouble.what()); }

// An empty result means that the help was asked for, whatever stood before it; bad arguments end
// in BadValue instead.
std::optional<Command> Read(int count, char** arguments) {
    Command command;
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        // Steps on to the next argument, so that the loop passes over it: after "--port 8000" it
        // goes on behind the 8000. An option at the very end has no value, and is refused.
        const auto value = [&]() -> std::string {
            if (++i == count) engine::BadValue(name, "complete: its value is missing");
            return arguments[i];
        };
        if (name == "--host")
            command.options.host = value();
        else if (name == "--port")
            command.port = ReadPort(value());
        else if (name == "--pub-port")
            command.pubPort = ReadPort(value());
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
        else if (name == "--help")
            return {};
        else
            engine::BadValue(name, "an option: --help lists them");
    }
    return command;
}

// What tells a program to end waits from now on, in all threads, until somebody asks for it: so the accounts are closed
// behind the last request. What whoever started it has it ignore stays ignored, as under nohup.
sigset_t HoldBackTheEnd() {
    sigset_t held;
    sigemptyset(&held);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction now;
        // With no new action given, sigaction only tells the present one.
        if (sigaction(signal, nullptr, &now) == 0 && now.sa_handler != SIG_IGN) sigaddset(&held, signal);
    }
    // Threads inherit this mask when they begin, so it must be set before the runtime and the
    // server start any. A thread without it could receive the signal, and the process would end at
    // once.
    pthread_sigmask(SIG_BLOCK, &held, nullptr);
    return held;
}

void Serve(Command command) {
    // With a handler in place, writing to a closed pipe fails with an error instead of ending the
    // process.
    std::signal(SIGPIPE, [](int) {});  // whoever read the log has gone
    const sigset_t end = HoldBackTheEnd();
    const engine::Runtime runtime({.content = command.content});
    const engine::Settings& settings = engine::Settings::Current();
    server::Options& options = command.options;
    options.port = command.port ? *command.port : settings.Number("entry_port_asia_pacific");
    // After --port 8000 the pub gets 8001; after --port 0 it gets 0 as well, and so a free port of
    // its own.
    options.pubPort = command.pubPort.value_or(options.port ? options.port + 1 : 0);
    options.content = command.content;
    options.key = settings.Text("rest_cipher_key");
    options.iv = settings.Text("rest_cipher_iv");
    // This must be settled before the server is built, as it gets a copy of the options.
    if (command.attached) {
        options.troubled = ReportTrouble;
    } else if (options.data.empty()) {
        engine::log::Warning("without --data, all accounts are forgotten at the end");
    }

    server::Server server(options);
    for (const server::Mishap& mishap : command.mishaps) server.Cause(mishap);
    engine::log::Info("the game server listens on port " + std::to_string(server.Settings().port) + ", its pub on " +
                      std::to_string(server.Settings().pubPort));
    if (!command.attached) {
        int signal;
        // Takes the signal that was held back. Returning then destroys the server, which stops its
        // loop, and the runtime after it.
        sigwait(&end, &signal);
        return;
    }
    // What tells the game to end may reach this server too, which is needed until the game has sent its last.
    Report("ready");
    char ignored;
    // Waits until the game closes its end or is gone, when read no longer gives a byte; what it
    // sends is dropped.
    while (read(STDIN_FILENO, &ignored, 1) > 0) {
    }
}

}  // namespace

int main(int count, char** arguments) {
    std::optional<Command> command;
    if (!engine::log::Guarded("harrowfen-server", [&] { command = Read(count, arguments); })) return 2;
    if (!command) {
        std::fputs(help, stdout);
        return 0;
    }
    // Set before Serve, because it counts only for files made afterwards.
    umask(077);  // other users of this device don't read the accounts
    try {
        Serve(*command);
        return 0;
    } catch (const std::exception& error) {
        // A Trouble from building the server arrives here as an exception, while one met during a
        // request goes to options.troubled. An attached game hears of both in the same form.
        const auto* trouble = dynamic_cast<const server::Trouble*>(&error);
        if (trouble && command->attached)
            ReportTrouble(*trouble);
        else
            engine::log::Error(error.what());
        return 1;
    }
}
