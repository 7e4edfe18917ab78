#pragma once

#include <fstream>
#include <map>
#include <optional>

#include "engine/files/Asset.h"
#include "engine/files/Settings.h"
#include "server/Server.h"
#include "support/Folder.h"

// A fresh game server on free ports, with the settings of this runtime that lead the game to it:
//
//   GameServerFixture server;                                            after the runtime
//   server.Cause({.status = 500});                                       the next answer
//   server.Cause({.message = "version", .change = {{"state", {{"code", 2}}}}});
//   server.AddPlayer(7, "Al");                                           may visit the pub
//   server.AddBundle("fen", Tar({…}));                                   at /bundles/1/fen, and in /bundles/1/list.json
//
// More that can go wrong: server/Mishaps.h. The game may write into its own account, as developers do, unless the
// server is made with `false`.
class GameServerFixture {
public:
    explicit GameServerFixture(bool test = true) {
        const engine::Settings& settings = engine::Settings::Current();
        std::filesystem::create_directories(_folder.path / "bundles");
        Start({.content = PROJECT_ROOT "/content",
               .data = _folder.path,
               .bundles = _folder.path / "bundles",
               .test = test,
               .key = settings.Text("rest_cipher_key"),
               .iv = settings.Text("rest_cipher_iv"),
               .waitsForDisk = false});
    }

    void Cause(server::Mishap mishap) { _server->Cause(std::move(mishap)); }
    void AddBundle(const std::string& name, std::string_view bytes) {
        std::ofstream(_folder.path / "bundles" / name) << bytes;
    }

    int Port() const { return _options.port; }
    int PubPort() const { return _options.pubPort; }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(Port()) + "/api"; }

    const std::filesystem::path& Data() const { return _options.data; }

    // As if it had logged in from this device and chosen a name: the pub knows nobody else.
    void AddPlayer(int id, const std::string& name);

    int BestScore() const;  // that the rankings know; 0: none

    // It comes back on the same ports, with the accounts as they were.
    void Stop() { _server.reset(); }
    void Start() { Start(_options); }
    void Restart(const std::function<void(server::Options&)>& change) {
        Stop();
        change(_options);
        Start();
    }
    // It comes back with these tables in place of its own, by their names.
    void ChangeTables(const std::map<std::string, engine::TextAsset>& others);

private:
    void Start(server::Options options) {
        _server.emplace(std::move(options));
        _options = _server->Settings();
        for (const char* region : {"asia_pacific", "north_america"}) {
            engine::Settings::Current().Set(std::string("entry_host_") + region, _options.host);
            engine::Settings::Current().Set(std::string("entry_port_") + region, std::to_string(_options.port));
        }
    }

    Folder _folder;
    server::Options _options;
    std::optional<server::Server> _server;
};
