#pragma once

#include <chrono>
#include <filesystem>
#include <string>
#include <vector>

// The game server of whoever plays alone. Where the settings lead the game to this very device, one runs beside the
// game, keeps its accounts with the player's other data, and ends with the game. It takes free ports, so that no other
// game finds it. Only a server that was started by hand listens where the settings say: a game with a window uses that
// one instead. Without a window it never does, since tests and pictures are made side by side.
class LocalServer {
public:
    explicit LocalServer(const std::filesystem::path& data);  // of the player; none: the accounts are forgotten
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;

    // Once a frame. A server that has died is started again, and what troubles it goes to the log and to
    // GlobalConfiguration::SERVER_TROUBLE.
    void Watch();
    int Process() const { return _process; }  // 0: none runs

private:
    using WallClock = std::chrono::steady_clock;

    std::string ReservePort();
    void Start();
    void Stop();
    bool Hear(std::chrono::milliseconds patience);  // the server's next report; false when none has come
    void Note(const std::string& trouble, const std::string& words);

    std::vector<std::string> _command;  // none: no server is needed
    std::vector<int> _reserved;         // sockets that keep its ports for it, also while it is dead
    int _process = 0;
    int _line = -1;  // the server ends when this does, even when the game crashes
    WallClock::time_point _nextStart, _troubledUntil;
    std::string _logged;
};
