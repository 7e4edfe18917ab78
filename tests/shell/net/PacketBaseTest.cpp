/*
 * Checks the frames that carry pub messages, byte by byte. ExpectForm takes a message through
 * WritePacket, ReadPacket and WritePacket again, so a field that is lost in reading shows up as a
 * difference, unless it held its default value. The other tests feed hand-written frames, cut
 * short or damaged, to the reader and to CheckPacketValid, which decides whether a buffer begins
 * with a whole frame.
 */
#include "shell/net/PacketBase.h"

#include "engine/base/Log.h"
#include "shell/net/PubMessages.h"
#include "support/FreshWorld.h"

namespace packet_base_test {

using namespace std::string_literals;

std::string Bytes(std::string_view hex) {
    // Two digits and one separator make the step of 3. Comparing i + 1 with the size, instead of i
    // with the size less 1, keeps an empty text from wrapping round.
    std::string bytes;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 3)
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

// Writes the message, reads it again and writes that: both must give the bytes.
template <class Message>
void ExpectForm(const Message& message, std::uint32_t number, std::string_view hex) {
    const std::string frame = PacketBase::WritePacket(message, number);
    EXPECT_EQ(frame, Bytes(hex));
    EXPECT_EQ(PacketBase::WritePacket(PacketBase::ReadPacket<Message>(frame), number), frame);
    EXPECT_EQ(PacketBase::PacketType(frame), Message::Type);
    EXPECT_EQ(PacketBase::PacketNo(frame), number);
    // The result is the length of the first frame alone; what follows it in the buffer is not
    // counted.
    EXPECT_EQ(PacketBase::CheckPacketValid(frame + "more"), frame.size());
}

TEST(PubMessages, HaveTheirForm) {
    ExpectForm(LoginRequest{._playerId = 7}, 1, "1F 01 00 01 00 00 00 08 00 07 00 00 00 00 00 00 00 2F");
    ExpectForm(LocalizedChatHistoryRequest{}, 2, "1F FC 03 02 00 00 00 01 00 00 2F");
    ExpectForm(LocalizedChatHistoryResponse{._nameList = {"Al"}, ._chatList = {"hi"}}, 1,
               "1F FD 03 01 00 00 00 0C 00 01 00 00 00 02 00 41 6C 02 00 68 69 2F");
    ExpectForm(LocalizedChatNotify{._name = "Al", ._chat = "hi", ._recent = true}, 2,
               "1F F3 03 02 00 00 00 0A 00 02 00 41 6C 02 00 68 69 00 01 2F");
    ExpectForm(EnterPubRequest{._playerId = 7,
                               ._heroId = 10010,
                               ._name = "Al",
                               ._level = 5,
                               ._x = 14,
                               ._y = 31,
                               ._dir = 4,
                               ._equipments = {101}},
               3,
               "1F 4C 04 03 00 00 00 24 00 07 00 00 00 1A 27 00 00 02 00 41 6C 05 00 00 00 0E 00 00 00 1F 00 00 00 "
               "04 00 00 00 01 00 65 00 00 00 00 00 2F");
    ExpectForm(ExitPubNotify{7}, 3, "1F 57 04 03 00 00 00 04 00 07 00 00 00 2F");
    ExpectForm(EnterPubAgainNotify{}, 1, "1F B2 04 01 00 00 00 00 00 2F");
}

TEST(PubMessages, KeepWhatAFrameHasNoRoomFor) {
    // The language and the flag are missing.
    const auto notice =
        PacketBase::ReadPacket<LocalizedChatNotify>(Bytes("1F F3 03 02 00 00 00 08 00 02 00 41 6C 02 00 68 69 2F"));
    EXPECT_EQ(notice._name + notice._chat, "Alhi");
    EXPECT_EQ(notice._localization, 0);
    // A text that is longer than the body, and what would follow it.
    const auto cut = PacketBase::ReadPacket<LocalizedChatNotify>(Bytes("1F F3 03 02 00 00 00 05 00 99 00 41 6C 02 2F"));
    // A claimed length of 153 cannot be met by the three bytes left, so the text stays empty and
    // nothing after it is read.
    EXPECT_EQ(cut._name + cut._chat, "");
    EXPECT_EQ(cut._localization, 0);
    // Two billion lines, of which one is there.
    const auto history = PacketBase::ReadPacket<LocalizedChatHistoryResponse>(
        Bytes("1F FD 03 01 00 00 00 08 00 FF FF FF 7F 02 00 41 6C 2F"));
    // Reading stops where the body ends, not where the count says, and the one whole text is kept.
    EXPECT_EQ(history._nameList, std::vector{"Al"s});
    EXPECT_TRUE(history._chatList.empty());
}

TEST(PubMessages, AreToldFromRubbish) {
    const engine::log::Capture log;
    struct Case {
        const char* hex;
        // The length of the first whole frame, 0 while more bytes are needed, or an error.
        int result;
    };
    // An empty body needs 10 bytes, so 9 of them give 0, and 11 give 10. The last two cases differ
    // by one in their length: F5 FF is 65525, which with those 10 makes 65535 and still fits,
    // while F6 FF would make 65536 and is refused at once, without waiting for the body.
    const Case cases[] = {
        {"", 0},
        {"1F 01 00 01 00 00 00 00 00", 0},
        {"1F 01 00 01 00 00 00 01 00 00", 0},
        {"1F 01 00 01 00 00 00 00 00 2F 1F", 10},
        {"2F 01 00 01 00 00 00 00 00 2F", PacketBase::ERROR_START_INVALID},
        {"1F 01 00 01 00 00 00 00 00 1F", PacketBase::ERROR_END_INVALID},
        {"1F 01 00 01 00 00 00 F6 FF 00", PacketBase::ERROR_TOO_LONG},
        {"1F 01 00 01 00 00 00 F5 FF 00", 0},
    };
    for (const Case& c : cases) EXPECT_EQ(PacketBase::CheckPacketValid(Bytes(c.hex)), c.result) << c.hex;
}

}  // namespace packet_base_test
