/*
 * Talks to the pub's port in the game's own frames and checks what each player is told of the
 * others. Visitor plays one game: Say, Chat and Enter build frames, NextBytes cuts the incoming
 * bytes into whole frames again, and Next turns each into a short line that a test can compare.
 * News asks for the past talk and takes the answer as a mark, so it can also tell that nothing was
 * said. The server numbers its frames, and a visitor who comes again gives the last number it has
 * received.
 */
#include <list>

#include "core/Languages.h"
#include "server/PubFrame.h"
#include "support/GameServerFixture.h"
#include "support/GameWeb.h"
#include "support/RawLine.h"

namespace pub_test {

std::string Hex(std::string_view bytes) {
    std::string text;
    char digits[4];
    for (const char byte : bytes) {
        std::snprintf(digits, sizeof digits, "%02X ", static_cast<unsigned char>(byte));
        text += digits;
    }
    return text.substr(0, text.empty() ? 0 : text.size() - 1);
}

std::string FromHex(const std::string& hex) {
    std::string bytes;
    for (std::size_t i = 0; i < hex.size(); i += 3)
        bytes += static_cast<char>(std::stoi(hex.substr(i, 2), nullptr, 16));
    return bytes;
}

// The game's end of a connection.
class Visitor : public RawLine {
public:
    using RawLine::RawLine;
    // Logs in at once and expects to be let in. A Visitor made with the port alone, or with an
    // address to come from, uses RawLine's constructors and has said nothing yet.
    Visitor(int port, int player, unsigned received = 0) : RawLine(port) {
        id = player;
        Say(1, {player, static_cast<int>(received)});
        EXPECT_EQ(Next(), "1202");
    }

    void Say(int type, const std::vector<int>& numbers) {
        BinaryWriter body;
        for (const int number : numbers) body.Write(number);
        Write(server::Frame{static_cast<std::uint16_t>(type), body.Bytes()}.Bytes(1));
    }
    void Chat(const std::string& text, int language = 0) {
        BinaryWriter body;
        // The name sent is nobody's. The others are told the name that the server knows, as in
        // 1011 Al hi.
        server::WriteText(body, "whoever");
        server::WriteText(body, text);
        body.Write(static_cast<std::uint8_t>(language));
        Write(server::Frame{1010, body.Bytes()}.Bytes(1));
    }
    void Enter(int x, int y, int hero = 10010) {
        BinaryWriter body;
        for (const int number : {id, hero}) body.Write(number);
        server::WriteText(body, "whoever");
        for (const int number : {5, x, y, 4}) body.Write(number);
        for (int list = 0; list < 2; ++list) server::WriteList(body, {});
        Write(server::Frame{1100, body.Bytes()}.Bytes(1));
    }

    std::string NextBytes() {  // a whole frame; empty once the server has closed
        // Size looks at bytes 7 and 8, so ten bytes must be there before it is called. What has
        // come beyond this frame stays in _bytes for the next call.
        while (_bytes.size() < 10 || _bytes.size() < Size()) {
            const std::string more = Read();
            if (more.empty()) return "";
            _bytes += more;
        }
        const std::string frame = _bytes.substr(0, Size());
        _bytes.erase(0, frame.size());
        return frame;
    }
    // What it says in short: "1102 7 14 31" for a player and his cell, "1201 7 14 31 4", "1011 Al hi".
    std::string Next() {
        const std::string frame = NextBytes();
        if (frame.empty()) return "closed";
        // In front of the body stand the byte 1F, the type, the frame's number and the body's
        // length; one more byte, 2F, ends the frame.
        BinaryReader reader(frame);
        reader.Read<std::uint8_t>();
        const int type = reader.Read<std::uint16_t>();
        number = reader.Read<std::uint32_t>();
        reader.Read<std::uint16_t>();
        std::string text = std::to_string(type);
        const auto add = [&](const std::string& more) { text += " " + more; };
        const auto addNumber = [&] { add(std::to_string(reader.Read<int>())); };
        if (type == 1102) {
            addNumber();
            reader.Read<int>();
            server::ReadText(reader, 8);
            reader.Read<int>();
            for (int i = 0; i < 2; ++i) addNumber();
        } else if (type == 1021) {
            const int count = reader.Read<int>();
            for (int i = 0; i < 2 * count; ++i) add(server::ReadText(reader, 200));
        } else if (type == 1011) {
            for (int i = 0; i < 2; ++i) add(server::ReadText(reader, 200));
        } else {
            while (reader.Left() > 1) addNumber();
        }
        return text;
    }
    bool Hears(const std::string& text) {  // sooner or later
        for (std::string next = Next(); next != text; next = Next())
            if (next == "closed") return false;
        return true;
    }
    // All that it has been told until now.
    std::vector<std::string> News() {
        // The server answers in order: whatever it had to tell before this question arrives before
        // the 1021.
        Write(server::Frame{1020, "\5"}.Bytes(1));
        std::vector<std::string> news;
        for (std::string next = Next(); !next.starts_with("1021") && next != "closed"; next = Next())
            news.push_back(next);
        return news;
    }
    const std::string& Rest() const { return _bytes; }
    unsigned number = 0;  // of the last frame
    int id = 0;

private:
    std::size_t Size() const {
        // Ten bytes go around the body, and its length has the low byte first: 24 00 is 36, which
        // makes a frame of 46 bytes. The casts keep bytes above 7F from counting as negative.
        return 10 + static_cast<unsigned char>(_bytes[7]) + 256 * static_cast<unsigned char>(_bytes[8]);
    }
    std::string _bytes;
};

class ServerPub : public GameWeb {
protected:
    void SetUp() override {
        server.AddPlayer(7, "Al");
        server.AddPlayer(8, "Bo");
        server.AddPlayer(9, "Cy");
    }
    GameServerFixture server;
};

TEST_F(ServerPub, SpeaksTheLanguageOfTheGame) {
    Visitor al(server.PubPort());
    const auto ask = [&](const char* request, const char* answer) {
        al.Write(FromHex(request));
        EXPECT_EQ(Hex(al.NextBytes()), answer);
    };
    // Types have their low byte first too: 01 00 is the login, and B2 04 is 04B2, the answer 1202.
    // The server counts its own frames from 1 for this player, up to 4 here.
    ask("1F 01 00 01 00 00 00 08 00 07 00 00 00 00 00 00 00 2F", "1F B2 04 01 00 00 00 00 00 2F");
    ask("1F F2 03 02 00 00 00 09 00 02 00 41 6C 02 00 68 69 00 2F",
        "1F F3 03 02 00 00 00 0A 00 02 00 41 6C 02 00 68 69 00 01 2F");
    ask("1F 56 04 03 00 00 00 04 00 07 00 00 00 2F", "1F 57 04 03 00 00 00 04 00 07 00 00 00 2F");
    ask("1F FC 03 04 00 00 00 01 00 00 2F", "1F FD 03 04 00 00 00 0C 00 01 00 00 00 02 00 41 6C 02 00 68 69 2F");

    Visitor bo(server.PubPort(), 8);
    // Bo has to be in the pub first, or would not be told that al enters. Al's frame is then
    // passed on with another type and number, its body unchanged.
    bo.Enter(14, 31);
    al.Write(
        FromHex("1F 4C 04 05 00 00 00 24 00 07 00 00 00 1A 27 00 00 02 00 41 6C 05 00 00 00 0E 00 00 00 1F 00 00 00 "
                "04 00 00 00 01 00 65 00 00 00 00 00 2F"));
    EXPECT_EQ(
        Hex(bo.NextBytes()),
        "1F 4E 04 02 00 00 00 24 00 07 00 00 00 1A 27 00 00 02 00 41 6C 05 00 00 00 0E 00 00 00 1F 00 00 00 04 00 00 "
        "00 01 00 65 00 00 00 00 00 2F");
}

using News = std::vector<std::string>;

TEST_F(ServerPub, PlayersSeeEachOtherComeWalkAndGo) {
    Visitor al(server.PubPort(), 7), bo(server.PubPort(), 8), cy(server.PubPort(), 9);
    al.Enter(14, 31);
    EXPECT_EQ(al.News(), News{});
    bo.Enter(20, 20);
    EXPECT_EQ(bo.News(), News{"1102 7 14 31"});
    EXPECT_EQ(al.News(), News{"1102 8 20 20"});
    al.Say(1200, {7, 14, 31, 1});
    // Direction 4 makes y one smaller. A walk names the cell being left, so after this al stands
    // at 15 31, and that is what Cy is told on coming in.
    al.Say(1200, {7, 15, 32, 4});
    EXPECT_EQ(al.News(), News{});
    EXPECT_EQ(bo.News(), (News{"1201 7 14 31 1", "1201 7 15 32 4"})) << "the cells that are being left";
    cy.Enter(1, 1);
    EXPECT_EQ(cy.News(), (News{"1102 7 15 31", "1102 8 20 20"})) << "where they stand now";
    EXPECT_EQ(bo.News(), News{"1102 9 1 1"});

    al.Say(1110, {7});
    EXPECT_EQ(al.News(), (News{"1102 9 1 1", "1111 7"}));
    EXPECT_EQ(bo.News(), News{"1111 7"});
    al.Say(1110, {7});
    EXPECT_EQ(al.News(), News{"1111 7"}) << "or the game would wait for ever";
    EXPECT_EQ(bo.News(), News{});
}

TEST_F(ServerPub, ALostConnectionGoesOnWhereItWas) {
    auto al = std::make_unique<Visitor>(server.PubPort(), 7);
    auto bo = std::make_unique<Visitor>(server.PubPort(), 8);
    Visitor cy(server.PubPort(), 9);
    for (Visitor* visitor : {al.get(), bo.get(), &cy}) {
        visitor->Enter(visitor->id, 0);
        visitor->News();
    }
    cy.Chat("one");
    EXPECT_EQ(al->Next(), "1102 8 8 0");
    EXPECT_EQ(al->Next(), "1102 9 9 0");
    EXPECT_EQ(al->Next(), "1011 Cy one");
    const unsigned last = al->number;
    cy.Chat("two");
    al.reset();
    // The server has to have noticed that the line is gone before the test goes on, or the order
    // of events would be left to chance.
    EXPECT_TRUE(cy.Hears("1111 7"));
    bo.reset();
    EXPECT_TRUE(cy.Hears("1111 8"));
    cy.Chat("three");

    // With this number he confirms everything up to "one". That text isn't repeated, but "two" and
    // "three" are, and he learns that Bo, whom he had seen, has left.
    al = std::make_unique<Visitor>(server.PubPort(), 7, last);
    EXPECT_GT(al->number, last);
    al->Enter(7, 0);
    EXPECT_EQ(al->News(), (News{"1102 9 9 0", "1111 8"})) << "Bo went unseen";
    al->Say(3, {7});
    EXPECT_EQ(al->Next(), "4");
    al->Write(server::Frame{1020, std::string(1, '\0')}.Bytes(1));
    EXPECT_EQ(al->Next(), "1021 Cy Cy two three") << "what it missed";
}

TEST_F(ServerPub, WhoeverHasBeenGoneForLongestIsForgotten) {
    Visitor bo(server.PubPort(), 8);
    unsigned last = 0;
    {
        Visitor al(server.PubPort(), 7);
        bo.Chat("hi");
        EXPECT_EQ(al.Next(), "1011 Bo hi");
        last = al.number;
    }
    // Six hundred come and go, which is enough to push al out of the server's memory. His last
    // number is worth nothing then, and he hears the old talk again.
    for (int id = 100; id < 700; ++id) {
        server.AddPlayer(id, std::to_string(id));
        const Visitor guest(server.PubPort(), id);
    }
    Visitor al(server.PubPort(), 7, last);
    al.Write(server::Frame{1020, std::string(1, '\0')}.Bytes(1));
    EXPECT_EQ(al.Next(), "1021 Bo hi") << "he is told again";
    al.Chat("hello");
    EXPECT_TRUE(bo.Hears("1011 Al hello")) << "who has stayed isn't forgotten";
}

TEST_F(ServerPub, TheNewestConnectionOfAPlayerCounts) {
    Visitor bo(server.PubPort(), 8), old(server.PubPort(), 7);
    bo.Enter(1, 1);
    old.Enter(2, 2);
    EXPECT_TRUE(bo.Hears("1102 7 2 2"));
    Visitor al(server.PubPort(), 7);
    EXPECT_TRUE(bo.Hears("1111 7"));
    EXPECT_FALSE(old.Hears("more")) << "it is closed";
    al.Enter(3, 3);
    EXPECT_EQ(al.News(), News{"1102 8 1 1"});
    EXPECT_EQ(bo.News(), News{"1102 7 3 3"});
}

TEST_F(ServerPub, NobodySpeaksForAnotherOrOutOfPlace) {
    Visitor bo(server.PubPort(), 8), al(server.PubPort(), 7);
    bo.Enter(1, 1);
    bo.News();                   // he is there first
    al.Say(1200, {7, 2, 2, 0});  // not in the pub yet
    // Cell 60 is past the edge and -1 lies before it. Of these four entries the last is taken, and
    // bo hears of no other.
    al.Enter(60, 0);
    al.Enter(0, -1);
    al.Enter(3, 3, 2101);  // a monster
    al.Enter(2, 2);
    EXPECT_EQ(al.News(), News{"1102 8 1 1"});
    al.Chat(std::string(201, 'x'));
    al.Chat("hi", std::ssize(LANGUAGES));
    // Another's id, the directions 8 and -1, a cell past the edge, two steps over it, and too few
    // numbers. They are passed over without ending the visit: otherwise bo would be told 1111 7.
    for (const auto& numbers : std::vector<std::vector<int>>{
             {8, 2, 2, 0}, {7, 2, 2, 8}, {7, 2, 2, -1}, {7, 60, 2, 0}, {7, 0, 0, 4}, {7, 59, 0, 2}, {7, 2}, {}})
        al.Say(1200, numbers);
    al.Say(1110, {8});
    al.Say(4711, {});
    EXPECT_EQ(al.News(), News{});
    EXPECT_EQ(bo.News(), News{"1102 7 2 2"});
}

TEST_F(ServerPub, WhoeverIsNoGameIsShownOut) {
    const server::Frame login{1, std::string("\7\0\0\0\0\0\0\0", 8)};
    const std::string good = login.Bytes(1);
    std::string noEnd = good;
    noEnd.back() = 'x';
    // Each of these ends the connection without a word. In the long one, 2038 bytes of body and
    // the ten around it are 2048 in all.
    const std::pair<const char*, std::string> cases[] = {
        {"another language", "GET / HTTP/1.1\r\n\r\n"},
        {"no end", noEnd},
        {"longer than any game sends", server::Frame{1010, std::string(2038, 'x')}.Bytes(1)},
        {"no login first", server::Frame{1020, std::string(1, '\0')}.Bytes(1)},
        {"an unknown player", server::Frame{1, std::string(8, '\1')}.Bytes(1)},
        {"half a login", server::Frame{1, "\7"}.Bytes(1)},
    };
    for (const auto& [name, bytes] : cases) {
        Visitor stranger(server.PubPort());
        stranger.Write(bytes);
        EXPECT_EQ(stranger.Next(), "closed") << name;
    }
    // The same login byte by byte: a frame that is only incomplete is waited for.
    Visitor slow(server.PubPort());
    for (const char byte : good) slow.Write({&byte, 1});
    EXPECT_EQ(slow.Next(), "1202");
}

TEST_F(ServerPub, APlayerComesInOnlyFromWhereItsSessionIs) {
    Player di = LogIn("di");
    const auto comesIn = [&](const char* from) {
        Visitor visitor(server.PubPort(), from);
        visitor.Say(1, {di.id.get<int>(), 0});
        return visitor.Next() == "1202";
    };
    const auto asksFromElsewhere = [&](const Json& session) {
        const Json request = {
            {"name", "data_all_get"}, {"player_id", di.id}, {"player_instance_id", session}, {"pindex", 2}};
        RawLine line(server.Port(), "127.0.0.2");
        line.Write(RawLine::Post(cryptor.EncodeText(request.dump())));
        line.ReadAll();
    };
    Visitor there(server.PubPort(), di.id.get<int>());
    asksFromElsewhere(4711);
    EXPECT_FALSE(comesIn("127.0.0.2"));
    there.Chat("hi");
    // Her name is empty, hence the two spaces.
    EXPECT_TRUE(there.Hears("1011  hi")) << "the stranger hasn't pushed her out";

    asksFromElsewhere(di.session);  // she has gone into another network
    // The new address outlasts a restart, and the old one is good no longer.
    server.Stop();
    server.Start();
    EXPECT_TRUE(comesIn("127.0.0.2"));
    EXPECT_FALSE(comesIn("127.0.0.1"));
}

TEST_F(ServerPub, AFloodThrowsOutItsSender) {
    Visitor bo(server.PubPort(), 8);
    for (int visit = 0; visit < 10; ++visit) {
        Visitor al(server.PubPort());
        al.Say(1, {7, 0});
        // Ten visits of 1000 lines are 10,000, of which bo may hear fewer than 100. The allowance
        // has to belong to the player: if each line brought a new one, ten visits would add up.
        for (int line = 0; line < 1000; ++line) al.Chat(std::string(200, 'x'));
        al.ReadAll();
        ASSERT_TRUE(al.Stirs({})) << "it is closed";
    }
    const std::size_t heard = bo.News().size();
    EXPECT_GT(heard, 30) << "a hasty talker is borne";
    EXPECT_LT(heard, 100) << "coming again earns nothing";
    bo.Chat("at last");
    EXPECT_EQ(bo.Next(), "1011 Bo at last");
}

TEST_F(ServerPub, StrangersDoNotLockTheDoor) {
    server.Restart([](server::Options& options) { options.patience = std::chrono::minutes(10); });
    Visitor bo(server.PubPort(), 8);
    std::list<RawLine> strangers;
    // Three addresses with half a room each are one and a half times what fits. Bo has logged in
    // before and keeps the place; with ten minutes of patience nobody should be closed for being
    // late.
    for (const char* from : {"127.0.0.1", "127.0.0.2", "127.0.0.3"})
        for (std::size_t i = 0; i < server::Door::room / 2; ++i) strangers.emplace_back(server.PubPort(), from);
    Visitor al(server.PubPort(), 7);
    al.Chat("hi");
    EXPECT_EQ(bo.Next(), "1011 Al hi");
    EXPECT_TRUE(std::next(strangers.begin(), 10)->Stirs()) << "it has made room";
}

TEST_F(ServerPub, MisbehavesAsItIsTold) {
    Visitor al(server.PubPort(), 7);
    server.Cause({.frame = 4, .late = std::chrono::milliseconds(50)});
    al.Say(3, {7});
    // The late answer holds up the 1021 behind it, so News still finds the 4 in front.
    EXPECT_EQ(al.News(), News{"4"}) << "nothing overtakes it";
    server.Cause({.frame = 1021, .garbled = true});
    server.Cause({.frame = 1011, .cut = true});
    al.Write(server::Frame{1020, std::string(1, '\0')}.Bytes(1));
    EXPECT_EQ(al.NextBytes().front(), 0x1F ^ 0x55);
    al.Chat("hi");
    EXPECT_EQ(al.Next(), "closed");
    // Name and text with their lengths are 8 bytes, and two more follow in the body. With the ten
    // around it the frame has 20, and half of that is 10.
    EXPECT_EQ(al.Rest().size(), 10) << "half a frame";
}

}  // namespace pub_test
