/*
 * Damages the game's tables in many ways and loads them again through TableManager. The fixture
 * first collects the tables that exist; Load then checks that a table is either accepted quietly
 * or refused with exactly one alert. Some tests damage the packed file, others the text inside,
 * which gets past the unpacking and reaches the parsers. The random numbers start from a fixed
 * seed, so a failure can be repeated.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <random>

#include "data/battle/EffectDescriptor.h"
#include "data/economy/AvatarItemDescriptor.h"
#include "data/store/DescriptorBase.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/files/Resources.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

// Whatever happens to a table, the game loads it or says that it can't. The sanitizers watch what the tests can't see.

namespace damaged_tables_test {

using testing::ElementsAre;
using testing::StartsWith;

using Random = std::minstd_rand;
using Damage = void (*)(std::string& bytes, Random& random);

// The bytes must not be empty, since the remainder of a division by zero is undefined. Callers
// skip empty tables and damage a fresh copy each time, because cutting off may leave nothing.
std::size_t Somewhere(const std::string& bytes, Random& random) { return random() % bytes.size(); }

constexpr Damage damages[] = {
    // Cut off, as by a full disk.
    [](std::string& bytes, Random& random) { bytes.resize(Somewhere(bytes, random)); },
    // A bit that tipped over.
    [](std::string& bytes, Random& random) { bytes[Somewhere(bytes, random)] ^= 1 << random() % 8; },
    // Four bytes that make the largest count, length or number.
    [](std::string& bytes, Random& random) { bytes.replace(Somewhere(bytes, random), 4, "\xFF\xFF\xFF\x7F"); },
    // A part of the table where another one should be.
    [](std::string& bytes, Random& random) {
        // The part is copied first because source and target may overlap. Both are clipped at the
        // end, so the text can grow: in 100 bytes, 50 bytes put at position 80 replace 20 and
        // leave 130.
        const std::string part = bytes.substr(Somewhere(bytes, random), random() % 64);
        bytes.replace(Somewhere(bytes, random), part.size(), part);
    },
    // Digits added to a number.
    [](std::string& bytes, Random& random) {
        // Nothing happens when no digit from 1 to 9 follows. Otherwise a 12 becomes 9999999912,
        // too much for 32 bits.
        const std::size_t digit = bytes.find_first_of("123456789", Somewhere(bytes, random));
        if (digit != bytes.npos) bytes.insert(digit, "99999999");
    },
};

// How much memory the test has ever asked for at once, in MB.
int PeakMemory() {
    std::ifstream status("/proc/self/status");
    // VmPeak is given in kB and never falls, so the difference between two calls is what was added
    // in between. Where the entry is missing, the result is 0.
    for (std::string word; status >> word;)
        if (int size = 0; word == "VmPeak:" && status >> size) return size / 1024;
    return 0;
}

class DamagedTables : public FreshWorld {
protected:
    DamagedTables() {
        for (const std::string_view name : TableManager::TableNames()) {
            const std::string path = std::string(TableManager::TABLE_PATH) + std::string(name);
            const auto asset = engine::Resources::Current().Load<engine::TextAsset>(path);
            if (asset) assets.emplace_back(name, *asset);  // one that the game doesn't use may not be there
        }
    }

    // Either it is in the store, or the player learns once why the game ends.
    static bool Load(std::string_view name, const engine::TextAsset& asset) {
        TableManager& store = TableManager::Instance();
        int alerts = 0;
        store.failed = [&alerts] { ++alerts; };
        const bool loaded = store.LoadTable(name, asset);
        // One alert for a refused table, none for a loaded one: neither silence nor a second
        // message is right.
        EXPECT_EQ(alerts, loaded ? 0 : 1) << name;
        return loaded;
    }

    std::vector<std::pair<std::string_view, engine::TextAsset>> assets;
    engine::log::Capture log;
};

TEST_F(DamagedTables, AreRefusedOrStillMakeSense) {
    const int before = PeakMemory();
    Random random(1);
    int refused = 0;
    for (const auto& [name, asset] : assets) {
        // This table is compressed but not encoded, so it needs its own way of unpacking here and
        // of packing below.
        const bool plain = name == "localization_remote";
        const std::string contents(plain ? DescriptorBase::Uncompress(name, asset.bytes)
                                         : DescriptorBase::Decode(name, asset.bytes));
        if (contents.empty()) continue;
        for (const Damage damage : damages) {
            for (int i = 0; i < 40; ++i) {
                engine::TextAsset file = asset;
                // With 5 kinds of damage, 40 rounds and 2 loads in each, a table is loaded 400
                // times. This first load damages the packed bytes.
                damage(file.bytes, random);
                refused += !Load(name, file);

                std::string damaged = contents;
                damage(damaged, random);
                // The text is damaged and then packed properly, so that the parser has to deal
                // with it instead of the unpacking.
                refused += !Load(name, plain ? TextsAsset(damaged) : TableAsset(damaged));
            }
        }
    }
    // Guards the test itself: if the damage never reached the tables, hardly anything would be
    // refused.
    EXPECT_GT(refused, 1000);
    EXPECT_LT(PeakMemory() - before, 500) << "no count in a file decides how much memory is taken";
}

TEST_F(DamagedTables, DoNotTakeAllMemory) {
    // Nearly ten billion cells. The size has to be refused before a grid of it is created.
    EXPECT_FALSE(Load("Block", TableAsset(R"(<data><presets/><blocks><block id="1" width="99999" height="99999"/>
                                             </blocks></data>)")));
}

TEST_F(DamagedTables, MayBeReadLater) {
    // Loading these tables doesn't reach all of their parsing: effects and avatar items finish
    // with LazyParse, and scenes and templates have parsers of their own. So the parsers are
    // called directly.
    const std::map<std::string, void (*)(const std::string&)> readers = {
        {"effect",
         [](const std::string& text) {
             for (auto& [id, effect] : EffectDescriptor::Parse(text)) effect.LazyParse();
         }},
        {"avatarItem",
         [](const std::string& text) {
             for (auto& [id, item] : AvatarItemDescriptor::Parse(text)) item.LazyParse();
         }},
        {"eventScene_1001", [](const std::string& text) { EventSceneDescriptor::Parse(text); }},
        {"blockTemplate_1101", [](const std::string& text) { BlockTemplateDescriptor::Parse(text); }},
    };
    Random random(1);
    for (const auto& [name, read] : readers) {
        const auto asset = engine::Resources::Current().Load<engine::TextAsset>("Table/Export/" + name);
        ASSERT_TRUE(asset) << name;
        const std::string text = TableManager::LoadTextAsset(name, *asset);
        for (int i = 0; i < 1000; ++i) {
            std::string damaged = text;
            damages[i % std::size(damages)](damaged, random);
            // Parsers may throw on damaged text, and Guarded keeps that from ending the test. No
            // result is checked, since what counts is that nothing crashes.
            engine::log::Guarded(name, [&] { read(damaged); });
        }
    }
}

TEST_F(DamagedTables, MayStandInEachOthersPlace) {
    int refused = 0;
    // The pairs include a table in its own place, which may load, so the number of refusals only
    // has a lower limit.
    for (const auto& [name, asset] : assets)
        for (const auto& [otherName, other] : assets) refused += !Load(name, other);
    EXPECT_GT(refused, 1000);
}

TEST_F(DamagedTables, MayBeMissing) {
    // Nothing works without these: the game notices before it begins.
    const std::map<std::string_view, std::string> needed = {
        {"pcData", "pcData"},
        {"monsterData", "monsterData"},
        {"pcExpSetData", "pcExpSetData"},
        {"pcAdvExpSetData", "pcAdvExpSetData"},
        {"skillData", "pcSkillData"},
        {"skillSetData", "monsterSkillData"},
        {"equippableItem", "equippableItem"},
        {"passiveData", "passiveData"},
        {"decomposeData", "decomposeData"},
        {"constValue", "constValue"},
        {"initData", "initData"},
        {"World", "World"},
    };
    for (const auto& [missing, itself] : assets) {
        // A new runtime for each round, so that the missing table isn't still there from the round
        // before.
        const engine::Runtime game(runtime.Settings());
        for (const auto& [name, asset] : assets) {
            if (name == missing) continue;
            // No table may need another one in order to load. What is missing shows only in the
            // validation afterwards.
            EXPECT_TRUE(Load(name, asset)) << name << " without " << missing;
        }
        std::string dataName;
        const bool valid = TableManager::Instance().CheckDataValidation(dataName);
        EXPECT_EQ(valid, !needed.contains(missing)) << missing;
        if (!valid) {
            EXPECT_EQ(dataName, needed.at(missing));
        }
    }
}

}  // namespace damaged_tables_test
