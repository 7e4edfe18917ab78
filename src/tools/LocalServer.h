#pragma once

#include <filesystem>
#include <string>

// The game server of whoever plays alone. Where the settings lead the game to this very device, one runs beside the
// game, keeps its accounts with the player's other data, and ends with the game. One that runs already is used; but
// whoever plays without a window has one of its own, since tests and pictures are made side by side.
class LocalServer {
public:
    explicit LocalServer(const std::filesystem::path& data);  // of the player; none: the accounts are forgotten
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;

    int Process() const { return _process; }  // 0: none was started

private:
    std::string Start(const std::string& port,
                      const std::filesystem::path& data);  // the port that it listens on; empty when it didn't start

    int _process = 0;
    int _line = -1;  // the server ends when this does, even when the game crashes
};
