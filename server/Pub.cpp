/*
 * Runs the place where players chat and watch each other walk, on frames that arrive through
 * Connections. Hear wants a LOGIN first, then charges the guest's allowance and passes the frame
 * to the method for its type; what goes back leaves through Tell, which numbers it. A Guest
 * outlives its connection: from the last number that the game received, LogIn works out which chat
 * it missed. Show and Hide pass figures around and keep in sees whom each game displays.
 */
#include "server/Pub.h"

#include <algorithm>

#include "core/DataError.h"
#include "core/Languages.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "server/Account.h"

namespace server {

namespace {

enum Type : std::uint16_t {
    LOGIN = 1,
    KEEP_ALIVE = 3,
    KEEP_ALIVE_REPLY = 4,
    CHAT = 1010,
    CHAT_NOTICE = 1011,
    HISTORY = 1020,
    HISTORY_REPLY = 1021,
    ENTER = 1100,
    ENTER_NOTICE = 1102,
    EXIT = 1110,
    EXIT_NOTICE = 1111,
    MOVE = 1200,
    MOVE_NOTICE = 1201,
    ENTER_AGAIN = 1202,
};

constexpr int longestNameField = 100, longestChat = 200, keptLines = 20;
constexpr std::size_t mostGuests = 2 * Door::room;              // whoever has been gone longest is forgotten
constexpr int size = 60, slots = 13;                            // of the pub's floor, and of what a hero wears
constexpr int directions = 8;                                   // clockwise from the top
constexpr int stepX[directions] = {0, 1, 1, 1, 0, -1, -1, -1};  // y goes the same way a quarter of a turn later

int ReadInt(BinaryReader& body, int from, int to) {
    const int number = body.Read<int>();
    if (number < from || number > to) throw DataError("a number is out of its range");
    return number;
}

int ReadLanguage(BinaryReader& body) {
    const int language = body.Read<std::uint8_t>();
    if (language >= std::ssize(LANGUAGES)) throw DataError("no such language");
    return language;
}

// Whoever it says it is must be the one who has logged in.
void ReadSender(BinaryReader& body, int player) { ReadInt(body, player, player); }

}  // namespace

// Two lines of chat or fifty steps a second for as long as one likes, or twenty seconds' worth at once.
void Pub::Allowance::Spend(std::uint16_t type) {
    using namespace std::chrono_literals;
    const auto now = std::chrono::steady_clock::now();
    const auto price = type == CHAT ? 500ms : type == LOGIN || type == ENTER ? 200ms : 20ms;
    // Starting from now at the earliest, an allowance that isn't used doesn't grow beyond full.
    // Forty lines of chat at one moment reach exactly 20 seconds and the next one raises. As
    // _whole is set after the check, a refused frame costs nothing.
    const auto whole = std::max(_whole, now) + price;
    if (whole > now + 20s) throw DataError("a flood");
    _whole = whole;
}

// The callbacks hold this, so the Pub has to stay where it was built. _connections is declared
// last in the class: it is built after the members that the callbacks use, and destroyed before
// them.
Pub::Pub(Loop& loop, const Options& options, const TableManager& tables, Accounts& accounts, Mishaps& mishaps)
    : _tables(tables),
      _accounts(accounts),
      _mishaps(mishaps),
      _connections(loop, options,
                   {.heard = [this](Connection& connection, const Frame& frame) { Hear(connection, frame); },
                    .lost = [this](Connection& connection) { Lose(connection); }}) {}

void Pub::Hear(Connection& connection, const Frame& frame) {
    BinaryReader body(frame.body);
    if (frame.type == LOGIN) return LogIn(connection, body);
    if (!connection.player) throw DataError("a stranger");
    Guest& guest = _guests[connection.player];
    // Paid before the type is looked up, so that frames of unknown types, which are dropped below,
    // cost something too.
    guest.allowance.Spend(frame.type);
    using Answer = void (Pub::*)(Guest&, BinaryReader&);
    static const std::map<std::uint16_t, Answer> answers = {
        {KEEP_ALIVE, &Pub::KeepAlive}, {CHAT, &Pub::Chat}, {HISTORY, &Pub::TellHistory},
        {ENTER, &Pub::Enter},          {EXIT, &Pub::Exit}, {MOVE, &Pub::Move}};
    const auto answer = answers.find(frame.type);
    if (answer == answers.end()) return;
    // A frame that fails here is logged and the guest stays; a failed login, a stranger or a flood
    // is raised above and leaves this method.
    try {
        (this->*answer->second)(guest, body);
    } catch (const DataError& error) {
        engine::log::Warning("frame " + std::to_string(frame.type) + " of player " + std::to_string(connection.player) +
                             " refused: " + error.what());
    }
}

void Pub::Lose(Connection& connection) {
    const auto guest = _guests.find(connection.player);
    if (guest == _guests.end() || guest->second.connection != &connection) return;  // it has another one by now
    guest->second.connection = nullptr;
    guest->second.gone = std::chrono::steady_clock::now();
    // Takes the figure away, but sees, told and sent stay, so that a later login can go on from
    // them.
    Leave(guest->second);
}

void Pub::LogIn(Connection& connection, BinaryReader& body) {
    const int id = body.Read<int>();
    // The number of the last frame that the game got; 0 makes the guest start anew below.
    const auto received = body.Read<std::uint32_t>();
    if (connection.player && connection.player != id) throw DataError("two players on one connection");
    // The frame has no room for a proof of who it is.
    if (AccountOf(id).address != connection.Address()) throw DataError("the player's session is elsewhere");

    Guest& guest = _guests[id];
    guest.allowance.Spend(LOGIN);
    // Has to come before the reset, which would drop the figure without a word to the others.
    Leave(guest);
    if (guest.connection && guest.connection != &connection) guest.connection->Close();
    // The allowance is carried over, or a new login would fill it up again.
    if (!received) guest = {.allowance = guest.allowance};
    guest.id = connection.player = id;
    guest.connection = &connection;
    guest.gone = guest.gone.max();
    // The game may be ahead of a guest that was forgotten: with sent at 0 and received at 57, the
    // next frame is 58.
    guest.sent = std::max(guest.sent, received);

    const auto lost = guest.told.upper_bound(received);
    guest.known = lost == guest.told.begin() ? 0 : std::prev(lost)->second;
    guest.told.erase(lost, guest.told.end());

    if (_guests.size() > mostGuests)
        _guests.erase(std::ranges::min_element(_guests, {}, [](const auto& one) { return one.second.gone; }));

    // The game may have entered the pub before it was connected, and doesn't know that this went unheard.
    Tell(guest, ENTER_AGAIN);
}

// The game makes a new connection when it hears nothing.
void Pub::KeepAlive(Guest& guest, BinaryReader&) { Tell(guest, KEEP_ALIVE_REPLY); }

// The chat

void Pub::Chat(Guest& guest, BinaryReader& body) {
    ReadText(body, longestNameField);  // the account says who speaks
    Line line{.name = AccountOf(guest.id).name, .text = ReadText(body, longestChat)};
    const int language = ReadLanguage(body);
    line.number = ++_lastLine;

    BinaryWriter notice;
    WriteText(notice, line.name);
    WriteText(notice, line.text);
    notice.Write(static_cast<std::uint8_t>(language));
    notice.Write(true);  // said just now
    for (auto& [id, other] : _guests) {
        if (!other.connection) continue;
        // Goes to all who are connected, the speaker included, whatever the language. Tell must
        // come before RememberChat, which files the line under the number that Tell has just given
        // out.
        Tell(other, CHAT_NOTICE, notice);
        RememberChat(other);
    }
    auto& lines = _lines[language];
    lines.push_back(std::move(line));
    if (lines.size() > keptLines) lines.pop_front();
}

void Pub::TellHistory(Guest& guest, BinaryReader& body) {
    auto lines = _lines[ReadLanguage(body)];
    std::erase_if(lines, [&](const Line& line) { return line.number <= guest.known; });
    BinaryWriter reply;
    reply.Write(static_cast<int>(lines.size()));
    for (const Line& line : lines) WriteText(reply, line.name);
    for (const Line& line : lines) WriteText(reply, line.text);
    Tell(guest, HISTORY_REPLY, reply);
    RememberChat(guest);
}

void Pub::RememberChat(Guest& guest) {
    guest.told[guest.sent] = _lastLine;
    // The oldest frame goes first. When the game's last frame is older than all that are left,
    // LogIn sets known to 0 and the history brings every line still kept.
    if (guest.told.size() > keptLines * std::size(LANGUAGES)) guest.told.erase(guest.told.begin());
}

// The room

void Pub::Enter(Guest& guest, BinaryReader& body) {
    constexpr int most = std::numeric_limits<int>::max();
    ReadSender(body, guest.id);
    // Filled apart from the guest, so that a frame that fails halfway leaves the guest's figure as
    // it was.
    Figure figure;
    figure.hero = ReadInt(body, 1, most);
    if (!_tables.PcData().Has(figure.hero)) throw DataError("no such hero");
    ReadText(body, longestNameField);  // the account says who it is
    figure.name = AccountOf(guest.id).name;
    figure.level = ReadInt(body, 0, most);
    figure.x = ReadInt(body, 0, size - 1);
    figure.y = ReadInt(body, 0, size - 1);
    figure.direction = ReadInt(body, 0, directions - 1);
    figure.equipments = ReadList(body, slots);
    figure.avatars = ReadList(body, slots);
    if (guest.figure == figure) return;

    const bool isNew = !guest.figure;
    guest.figure = figure;
    const auto others = Others(guest);
    for (Guest* other : others) Show(guest, *other);
    if (!isNew) return;
    // sees may date from before a lost connection. With 4 and 9 in it, and 9 and 12 in the pub
    // now, the game is shown 9 and 12, and 4 is hidden.
    const auto shown = std::exchange(guest.sees, {});
    for (Guest* other : others) Show(*other, guest);
    for (const int id : shown)
        if (!guest.sees.count(id)) Hide(id, guest);  // left while this one's connection was lost
}

void Pub::Exit(Guest& guest, BinaryReader& body) {
    ReadSender(body, guest.id);
    Leave(guest);
    guest.sees.clear();
    Hide(guest.id, guest);  // it waits for this word, wherever it is
}

void Pub::Move(Guest& guest, BinaryReader& body) {
    ReadSender(body, guest.id);
    const int x = ReadInt(body, 0, size - 1), y = ReadInt(body, 0, size - 1);  // the cell that is being left
    const int direction = ReadInt(body, 0, directions - 1);
    // Direction 0 leaves x and adds stepX[2], which is 1, to y; direction 2 adds 1 to x and
    // stepX[4], which is 0, to y. From x 59 the latter gives 60 and is refused.
    const int nextX = x + stepX[direction], nextY = y + stepX[(direction + 2) % directions];
    if (!guest.figure || std::min(nextX, nextY) < 0 || std::max(nextX, nextY) >= size)
        throw DataError("nobody can walk there");
    guest.figure->x = nextX;
    guest.figure->y = nextY;
    guest.figure->direction = direction;

    BinaryWriter notice;
    for (const int number : {guest.id, x, y, direction}) notice.Write(number);
    for (Guest* other : Others(guest)) Tell(*other, MOVE_NOTICE, notice);
}

void Pub::Show(const Guest& guest, Guest& to) {
    const Figure& figure = *guest.figure;
    BinaryWriter notice;
    notice.Write(guest.id);
    notice.Write(figure.hero);
    WriteText(notice, figure.name);
    for (const int number : {figure.level, figure.x, figure.y, figure.direction}) notice.Write(number);
    WriteList(notice, figure.equipments);
    WriteList(notice, figure.avatars);
    Tell(to, ENTER_NOTICE, notice);
    to.sees.insert(guest.id);
}

void Pub::Hide(int id, Guest& from) {
    BinaryWriter notice;
    notice.Write(id);
    Tell(from, EXIT_NOTICE, notice);
    from.sees.erase(id);
}

void Pub::Leave(Guest& guest) {
    // LogIn, Lose and Exit call this without asking whether the guest is in the pub; the others
    // hear of it once.
    if (!guest.figure) return;
    guest.figure.reset();
    for (Guest* other : Others(guest)) Hide(guest.id, *other);
}

// Lose takes the figure along with the connection, so whoever is found here can be reached by
// Tell. The pointers hold until their guest is erased from _guests.
std::vector<Pub::Guest*> Pub::Others(const Guest& guest) {
    std::vector<Guest*> others;
    for (auto& [id, other] : _guests)
        if (other.figure && id != guest.id) others.push_back(&other);
    return others;
}

Account Pub::AccountOf(int player) {
    const Database::Work work(_accounts.All());
    auto account = _accounts.Find(player);
    // LogIn asks for the account before it touches _guests, so an unknown id leaves no entry
    // there.
    if (!account) throw DataError("no such player");
    return std::move(*account);
}

void Pub::Tell(Guest& guest, std::uint16_t type, const BinaryWriter& body) {
    // The first frame is number 1, which leaves 0 for a game that has received nothing. A frame
    // that is cut below uses up its number all the same, so the next login can tell that it was
    // lost.
    std::string bytes = Frame{type, body.Bytes()}.Bytes(++guest.sent);
    const auto mishap = _mishaps.Next(type);
    if (mishap && mishap->late.count()) guest.connection->Delay(mishap->late);
    // Turns the start byte 0x1F into 0x4A, which Frame::Take would refuse.
    if (mishap && mishap->garbled) bytes.front() ^= 0x55;
    if (mishap && mishap->cut) bytes.resize(bytes.size() / 2);
    guest.connection->Send(bytes);
    if (mishap && mishap->cut) guest.connection->Close();
}

}  // namespace server
