/*
 * Pins down the packed format byte by byte, then whole records, then the behaviour on damaged
 * data. One Serialize call serves both directions: over a BinaryWriter it stores the fields, over
 * a BinaryReader it fills them. A record lists its fields once in Fields, and their order there is
 * the order of the bytes. What doesn't fit or can't be read must end in a DataError.
 */
#include "core/BinaryHelper.h"

#include <gmock/gmock.h>

#include <random>

#include "data/store/DescriptorBase.h"

namespace binary_helper_test {

using testing::ElementsAre;
using testing::HasSubstr;

enum class Kind { NONE, SWORD, BOW, FAR = -2 };

std::string Written(auto&&... fields) {
    BinaryWriter writer;
    BinaryHelper(writer).Serialize(fields...);
    return writer.Bytes();
}

void Read(const std::string& bytes, auto&&... fields) {
    BinaryReader reader(bytes);
    BinaryHelper(reader).Serialize(fields...);
    // Leftover bytes count as a failure, since they mean that reading and writing disagree about a
    // width.
    EXPECT_EQ(reader.Left(), 0u);
}

// A value that is written to these bytes and read back from them.
template <class V, class As = std::identity>
void ExpectBytes(V value, std::string_view bytes, As as = {}) {
    // `as` picks a wrapper such as Int16 for the field. It is applied to `again` as well, and
    // reading has to reach that variable through it, so the lambdas below take their argument by
    // reference.
    EXPECT_EQ(Written(as(value)), bytes);
    V again{};
    Read(std::string(bytes), as(again));
    EXPECT_EQ(again, value);
}

using namespace std::literals;

TEST(PackedFields, HaveTheirBytes) {
    // Numbers are stored with the lowest byte first. The suffix sv keeps the zero bytes inside the
    // literals, at which a plain string would end.
    ExpectBytes(-2, "\xFE\xFF\xFF\xFF"sv);
    ExpectBytes(std::int64_t{0x0102030405060708}, "\x08\x07\x06\x05\x04\x03\x02\x01"sv);
    ExpectBytes(1.5f, "\x00\x00\xC0\x3F"sv);
    ExpectBytes(true, "\x01"sv);
    ExpectBytes(std::string(), "\x00"sv);
    ExpectBytes(std::string("한"), "\x03\xED\x95\x9C"sv);
    // A text's length counts bytes and is stored in groups of seven bits, lowest first, with the
    // high bit set while more follow: 200 is 72 + 1 * 128, hence C8 01.
    ExpectBytes(std::string(200, 'a'), "\xC8\x01" + std::string(200, 'a'));
    ExpectBytes(Kind::FAR, "\xFE\xFF"sv);
    ExpectBytes(Color32{1, 2, 3, 255}, "\x01\x02\x03\xFF"sv);
    // Lists start with a count of two bytes unless a wrapper such as ByteCount changes that.
    ExpectBytes(std::vector{7}, "\x01\x00\x07\x00\x00\x00"sv);
    ExpectBytes(std::vector{0.5f}, "\x01\x00\x00\x00\x00\x3F"sv);
    ExpectBytes(std::vector<std::string>{"a", ""}, "\x02\x00\x01\x61\x00"sv);
    // The entries stay in the order they were added, "b" before "a"; they aren't sorted by key.
    ExpectBytes(OrderedMap<std::string, int>{{"b", 1}, {"a", 2}},
                "\x02\x00\x01\x62\x01\x00\x00\x00\x01\x61\x02\x00\x00\x00"sv);

    ExpectBytes(300, "\x2C\x01"sv, [](auto& v) { return Int16(v); });
    ExpectBytes(200, "\xC8"sv, [](auto& v) { return AsByte(v); });
    ExpectBytes(std::vector{7}, "\x01\x07\x00\x00\x00"sv, [](auto& v) { return ByteCount(v); });
    ExpectBytes(std::vector{Kind::BOW}, "\x01\x02"sv, [](auto& v) { return Bytes(v); });
    // 40000 is 0x9C40. It fits an unsigned count of two bytes but not the usual signed one, which
    // ends at 32767.
    ExpectBytes(std::vector<std::uint8_t>(40000, 1), "\x40\x9C" + std::string(40000, 1),
                [](auto& v) { return UInt16Count(v); });

    Grid<int> grid(2, 2);  // x 0 and 1 of the lowest row first
    grid(1, 0) = 1;
    grid(0, 1) = 2;
    // Two bytes each for width and height, then four cells of four bytes: 0, 1, 2, 0.
    ExpectBytes(grid, "\x02\x00\x02\x00\x00\x00\x00\x00\x01\x00\x00\x00\x02\x00\x00\x00\x00\x00\x00\x00"sv);
}

TEST(PackedFields, RefuseWhatTheirWidthCannotHold) {
    std::vector<int> list(256), longList(40000);
    Grid<int> grid(40000, 1);
    int number = 256, negative = -1;
    // The values lie just outside the byte's range of 0 to 255, or above 32767 for the plain list
    // and the grid's width. Writing must refuse them rather than cut them off.
    EXPECT_THROW(Written(ByteCount(list)), DataError);
    EXPECT_THROW(Written(longList), DataError);
    EXPECT_THROW(Written(grid), DataError);
    EXPECT_THROW(Written(AsByte(number)), DataError);
    EXPECT_THROW(Written(AsByte(negative)), DataError);
}

// A record with every kind of field, and others inside it.
struct Stack final : DescriptorBase {
    Kind kind = Kind::NONE;
    int count = 1;
    void Fields(BinaryHelper& packed) override { packed.Serialize(AsByte(kind), Int16(count)); }
};
// Has Fields but not the base class, so lists of such plain structs are covered too.
struct Chance {
    int id = 0;
    float prob = 1;
    void Fields(BinaryHelper& packed) { packed.Serialize(id, prob); }
};
struct Quest final : DescriptorBase {
    std::string name = "?";
    Stack always;
    std::unique_ptr<Stack> perhaps;
    std::vector<std::shared_ptr<Stack>> shared;
    std::vector<Stack> stacks;
    std::vector<Chance> chances;
    OrderedMap<int, Stack> byId;
    Grid<int> map{1, 1, 5};
    std::vector<std::string> words;
    void Fields(BinaryHelper& packed) override {
        // Errors number the fields by their position here, starting at 1, so a new field in the
        // middle shifts both the stored bytes and the numbers that the tests expect.
        packed.Serialize(name, always, perhaps, shared, stacks, chances, byId, map, words);
    }
};

Quest Sample() {
    Quest quest;
    quest.name = "dragon";
    quest.always.count = 9;
    quest.perhaps = std::make_unique<Stack>();
    quest.shared.push_back(std::make_shared<Stack>());
    quest.stacks.resize(2);
    quest.chances = {{7, 0.5f}};
    quest.byId.Add(40, {}).kind = Kind::BOW;
    quest.map = Grid<int>(3, 2, 8);
    quest.words = {"a", "b"};
    return quest;
}

TEST(PackedRecords, ComeBackAsTheyWere) {
    BinaryWriter writer;
    Sample().Save(writer);
    Quest quest;
    BinaryReader reader(writer.Bytes());
    quest.Load(reader);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(quest.name, "dragon");
    EXPECT_EQ(quest.always.count, 9);
    ASSERT_TRUE(quest.perhaps);
    EXPECT_EQ(quest.shared.at(0)->count, 1);
    EXPECT_EQ(quest.chances.at(0).prob, 0.5f);
    EXPECT_EQ(quest.byId.Find(40)->kind, Kind::BOW);
    EXPECT_EQ(quest.map, Grid<int>(3, 2, 8));

    // Saving the loaded record again covers the fields that weren't compared one by one: a lost
    // one would change the bytes.
    BinaryWriter again;
    quest.Save(again);
    EXPECT_EQ(again.Bytes(), writer.Bytes());
}

TEST(PackedRecords, ReadingAddsToListsAndKeepsWhatIsNotStored) {
    Quest quest;
    quest.words = {"first"};
    quest.always.count = 4;
    // The four counts belong to shared, stacks, chances and byId; -1 is read as an empty list. The
    // name is stored, so its "?" gives way to the empty text, while an absent record and a grid of
    // size 0 leave the old values alone.
    const std::string bytes =
        "\x00"                              // name
        "\x00\x00"                          // neither record
        "\xFF\xFF\x00\x00\x00\x00\x00\x00"  // -1 and 0 items
        "\x00\x00\x00\x00"                  // no grid
        "\x01\x00\x01z"s;
    BinaryReader reader(bytes);
    quest.Load(reader);
    EXPECT_EQ(quest.name, "");
    EXPECT_EQ(quest.always.count, 4);
    EXPECT_EQ(quest.map, Grid<int>(1, 1, 5));
    EXPECT_THAT(quest.words, ElementsAre("first", "z"));
}

TEST(PackedRecords, AMistakeNamesTheField) {
    Quest quest = Sample();
    quest.stacks[1].count = 70000;
    BinaryWriter writer;
    try {
        quest.Save(writer);
        FAIL();
    } catch (const DataError& error) {
        // Field 5 of Quest is stacks and field 2 of Stack is count, so the message leads from the
        // outer record to the inner one.
        EXPECT_THAT(error.what(), HasSubstr("Quest, field 5: "));
        EXPECT_THAT(error.what(), HasSubstr("Stack, field 2: 70000 doesn't fit"));
    }
}

// Whatever happens to the bytes of a table, loading ends in a record or in the data error.
TEST(PackedRecords, DamagedBytesEndInTheDataError) {
    BinaryWriter writer;
    Sample().Save(writer);
    const std::string good = writer.Bytes();
    const auto load = [](const std::string& bytes) {
        BinaryReader reader(bytes);
        Quest().Load(reader);
    };
    // Each shorter beginning must fail; the full length is left out because it loads.
    for (std::size_t size = 0; size < good.size(); ++size)
        EXPECT_THROW(load(good.substr(0, size)), DataError) << "cut after " << size;

    std::minstd_rand random(1);
    for (int i = 0; i < 20000; ++i) {
        std::string bytes = good;
        // Counting down to 0 inclusive makes one to four changes. The fixed seed repeats the same
        // damage in each run.
        for (int changes = random() % 4; changes >= 0; --changes) bytes[random() % bytes.size()] = random();
        // Some changes still give a readable record, so loading may succeed. An exception of
        // another type isn't caught and fails the test.
        try {
            load(bytes);
        } catch (const DataError&) {
        }
    }
    struct Case {
        std::string_view damage, bytes;
    };
    // Five groups of seven bits are enough for 32 bits, so a sixth byte is refused. The second
    // case sets all 32 bits, which is -1; the third claims 2097151 bytes where three follow.
    for (const auto& [damage, bytes] : {Case{"a length of six bytes", "\x80\x80\x80\x80\x80\x00"sv},
                                        Case{"a negative length", "\xFF\xFF\xFF\xFF\x0F"sv},
                                        Case{"a text longer than the table", "\xFF\xFF\x7Fxyz"sv}})
        EXPECT_THROW(BinaryReader(bytes).ReadText(), DataError) << damage;
    Grid<int> grid;
    // Claims 32767 by 32767 cells, over a billion, and brings none of them.
    EXPECT_THROW(Read("\xFF\x7F\xFF\x7F"s, grid), DataError);
    OrderedMap<int, bool> map;
    EXPECT_THROW(Read("\x02\x00\x01\x00\x00\x00\x01\x01\x00\x00\x00\x01"s, map), DataError) << "one key twice";
}

}  // namespace binary_helper_test
