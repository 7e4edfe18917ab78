#pragma once

#include <deque>
#include <map>
#include <set>

#include "server/Accounts.h"
#include "server/Connections.h"
#include "server/Mishaps.h"
#include "server/Options.h"

namespace server {

// Where players meet: they hear each other's chat, and in the pub itself they see each other walk.
class Pub {
public:
    Pub(Loop& loop, const Options& options, const TableManager& tables, Accounts& accounts, Mishaps& mishaps);
    int Port() const { return _connections.Port(); }

private:
    // How a player stands in the pub.
    struct Figure {
        std::string name;
        int hero = 0, level = 0, x = 0, y = 0, direction = 0;
        std::vector<int> equipments, avatars;
        bool operator==(const Figure&) const = default;
    };
    // How much a player may send, whatever connections it comes by.
    class Allowance {
    public:
        void Spend(std::uint16_t type);  // for a frame of this type; raises a DataError when it is used up

    private:
        std::chrono::steady_clock::time_point _whole;  // when it will have grown back
    };
    // A player whose game counts the frames that it gets: a connection that was lost goes on from there.
    struct Guest {
        int id = 0;
        Connection* connection = nullptr;
        std::uint32_t sent = 0;
        std::optional<Figure> figure;                // in the pub
        std::set<int> sees;                          // whose figures its game shows
        std::map<std::uint32_t, std::int64_t> told;  // which frame brought which line of the chat
        std::int64_t known = 0;                      // the last line that arrived before the connection was lost
        std::chrono::steady_clock::time_point gone;  // when it lost its connection; with one, never
        Allowance allowance;
    };
    struct Line {
        std::int64_t number;
        std::string name, text;
    };

    void Hear(Connection& connection, const Frame& frame);
    void Lose(Connection& connection);

    void LogIn(Connection& connection, BinaryReader& body);
    void KeepAlive(Guest& guest, BinaryReader& body);
    void Chat(Guest& guest, BinaryReader& body);
    void TellHistory(Guest& guest, BinaryReader& body);
    void RememberChat(Guest& guest);  // that the last frame brought it
    void Enter(Guest& guest, BinaryReader& body);
    void Exit(Guest& guest, BinaryReader& body);
    void Move(Guest& guest, BinaryReader& body);

    void Show(const Guest& guest, Guest& to);
    void Hide(int id, Guest& from);
    void Leave(Guest& guest);                        // the others see it
    std::vector<Guest*> Others(const Guest& guest);  // in the pub
    Account AccountOf(int player);
    void Tell(Guest& guest, std::uint16_t type, const BinaryWriter& body = {});

    const TableManager& _tables;
    Accounts& _accounts;
    Mishaps& _mishaps;
    std::map<int, Guest> _guests;
    std::map<int, std::deque<Line>> _lines;  // by language
    std::int64_t _lastLine = 0;
    Connections _connections;
};

}  // namespace server
