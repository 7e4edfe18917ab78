/*
 * Checks how preferences and the device id outlast a restart. A restart is one Runtime going out
 * of scope and another starting on the same data folder, so the inner blocks matter: what the
 * first has kept must be on disk when they end. Some tests damage or block the files in between.
 */
#include "engine/files/Preferences.h"

#include <fstream>

#include "engine/Platform.h"
#include "engine/files/Resources.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"

namespace preferences_test {

using engine::Preferences;
using engine::Runtime;

class PreferencesOfADevice : public testing::Test {
protected:
    Runtime::Options Device() { return {.content = PROJECT_ROOT "/content", .data = folder.path}; }
    Folder folder;
    // Built from folder, which must therefore be declared first.
    std::filesystem::path file = folder.path / "preferences.json";
};

TEST_F(PreferencesOfADevice, EveryKindOfValueSurvivesARestart) {
    {
        Runtime runtime(Device());
        Preferences& kept = Preferences::Current();
        kept.SetInt("int", -7);
        // This is 2^53 + 1, the first whole number a double cannot hold; read back through a
        // double it would end in 2.
        kept.SetLong("long", 9'007'199'254'740'993);
        kept.SetFloat("float", 0.055f);
        kept.SetFloat("whole", 2);
        // JSON has no way to write it, so the key is expected to be absent later.
        kept.SetFloat("nan", std::nanf(""));
        kept.SetBool("bool", true);
        kept.SetString("text", "한국어 \"\n");
        kept.SetInt("gone", 1);
        kept.Delete("gone");
    }
    Runtime runtime(Device());
    const Preferences& kept = Preferences::Current();
    EXPECT_EQ(kept.GetInt("int"), -7);
    EXPECT_EQ(kept.GetLong("long"), 9'007'199'254'740'993);
    EXPECT_EQ(kept.GetInt("long", 3), 3) << "too big for an int";
    EXPECT_EQ(kept.GetFloat("float"), 0.055f);
    EXPECT_EQ(kept.GetFloat("whole"), 2);
    EXPECT_EQ(kept.GetInt("whole", 3), 3) << "still a float";
    EXPECT_FALSE(kept.Has("nan"));
    EXPECT_TRUE(kept.GetBool("bool"));
    EXPECT_EQ(kept.GetString("text"), "한국어 \"\n");
    EXPECT_FALSE(kept.Has("gone"));
}

// The Runtime is still alive when the file is read, so the frames must have written it, within 100
// * 0.02 = 2 seconds.
TEST_F(PreferencesOfADevice, AreWrittenShortlyAfterAChange) {
    Runtime runtime(Device());
    for (int frame = 0; frame < 100; ++frame) {
        Preferences::Current().SetInt("scroll", frame);  // changes without end must not put it off
        runtime.Frame(0.02f);
    }
    EXPECT_NE(engine::ReadFile(file).find("scroll"), std::string::npos);
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);
}

TEST_F(PreferencesOfADevice, ADamagedFileIsPutAside) {
    // One text is cut short, the other is valid JSON but not an object. The second overwrites the
    // good file left by the first pass, and its copy gets a number so that the earlier copy
    // survives.
    for (const char* damaged : {"{\"id\": 1", "[]"}) {
        std::ofstream(file) << damaged;
        engine::log::Capture log;
        Runtime runtime(Device());
        EXPECT_EQ(log.Count(engine::log::Level::Error), 1);
        Preferences::Current().SetInt("id", 2);
    }
    EXPECT_EQ(engine::ReadFile(folder.path / "preferences.json.damaged"), "{\"id\": 1");
    EXPECT_EQ(engine::ReadFile(folder.path / "preferences.json.damaged2"), "[]");
    Runtime runtime(Device());
    EXPECT_EQ(Preferences::Current().GetInt("id"), 2);
}

TEST_F(PreferencesOfADevice, WhatCannotBeReadTodayMayBeReadTomorrow) {
    // A folder in the place of the file makes reading fail without any damaged content. It must be
    // left as it is and not put aside.
    create_directory(file);
    {
        Runtime runtime(Device());
        EXPECT_FALSE(Preferences::Current().AreKept());
        Preferences::Current().SetInt("id", 2);
    }
    EXPECT_TRUE(is_directory(file));
}

TEST_F(PreferencesOfADevice, TheDeviceKeepsItsId) {
    // Each call is a whole restart.
    const auto id = [this] {
        Runtime runtime(Device());
        return engine::platform::DeviceId();
    };
    const std::string first = id();
    EXPECT_EQ(first.size(), 32u);
    EXPECT_EQ(id(), first);
    std::filesystem::remove_all(folder.path);
    const std::string second = id();
    EXPECT_NE(second, first) << "another device";

    // A damaged id is replaced by a new one, which is then kept like any other.
    engine::WriteFile(folder.path / "device", "\xfe\x01 damaged");
    const std::string third = id();
    EXPECT_EQ(third.size(), 32u);
    EXPECT_EQ(id(), third);
    std::filesystem::remove_all(folder.path);
    // The link points to itself, so no path through it can be resolved. An id of full length must
    // come even so.
    create_symlink(folder.path, folder.path);  // nobody may enter
    EXPECT_EQ(id().size(), 32u);
}

}  // namespace preferences_test
