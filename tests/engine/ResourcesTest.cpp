/*
 * Checks how content is found and loaded, how settings are read and which addresses may be opened.
 * Each test writes the files it needs into a folder of its own, on which a Runtime is already
 * running. Failures are checked by what the caller gets and, for broken files, by the captured
 * log.
 */
#include "engine/files/Resources.h"

#include <fstream>

#include "engine/Platform.h"
#include "engine/files/Settings.h"
#include "engine/scene/Template.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"

namespace resources_test {

using engine::Resources;

class Content : public testing::Test {
protected:
    // The members are built before this body runs, so the Runtime is already up when the content
    // folder is made.
    Content() { std::filesystem::create_directories(folder.path / "content"); }
    void Write(const std::string& name, const std::string& text) { std::ofstream(folder.path / name) << text; }

    Folder folder;
    // Declared before the Runtime, so it also catches what is logged while that starts and ends.
    engine::log::Capture log;
    engine::Runtime runtime{{.content = folder.path / "content"}};
};

TEST_F(Content, NothingOutsideTheFolderIsReached) {
    Write("secret.txt", "secret");
    Write("content/Note.txt", "note");
    Resources& resources = Resources::Current();
    EXPECT_EQ(resources.Load<engine::TextAsset>("Note")->bytes, "note");
    // 5000 letters are more than a file name may have. The last path below has a zero byte after
    // "Note": cut off there, it would name a file that exists, so it must be refused whole.
    const std::string absolute = folder.path / "secret", endless(5000, 'a');
    for (const std::string& path : {std::string("../secret"), std::string("a/../../secret"), absolute, endless,
                                    std::string(), std::string(".."), std::string("Note\0x", 6)}) {
        EXPECT_EQ(resources.Load(path), nullptr) << path;
        // The empty path is let off here, since with the ending added it is just ".txt" and leads
        // nowhere outside.
        EXPECT_TRUE(resources.FileOf(path + ".txt").empty() || path.empty()) << path;
    }
}

TEST_F(Content, ABrokenFileIsNamedOnceAndReplaced) {
    std::string begins, ends;
    for (int i = 0; i < 100'000; ++i) begins += "<object>", ends += "</object>";
    // The first file breaks off within a tag. The second is well formed but nested 100,000 deep,
    // and must end in an error, not in an exhausted stack.
    const std::pair<std::string, std::string> files[] = {{"Door", "<door"}, {"Well", begins + ends}};
    for (const auto& [name, text] : files) {
        Write("content/" + name + ".xml", text);
        const auto standIn = Resources::Current().Load<engine::Template>(name);
        ASSERT_NE(standIn, nullptr);
        EXPECT_NE(engine::Scene::Current().Instantiate(standIn.get()), nullptr);
        EXPECT_EQ(Resources::Current().Load(name), standIn);
    }
    std::vector<std::string> errors;
    for (const auto& line : log.Lines())
        if (line.level == engine::log::Level::Error) errors.push_back(line.text);
    ASSERT_EQ(errors.size(), std::size(files));
    for (std::size_t i = 0; i < errors.size(); ++i)
        EXPECT_TRUE(errors[i].starts_with(files[i].first + ".xml: ")) << errors[i];
}

TEST_F(Content, SettingsAreNamedWhenMissingAndNeverQuoted) {
    Write("content/Settings.json", R"({"port": 3824, "host": "a", "key": "c2VjcmV0"})");
    Write("more.json", R"({"host": "b"})");
    // The file named here lies over the one in the content folder: host changes from "a" to "b",
    // while port, which it doesn't mention, stays.
    setenv("HARROWFEN_SETTINGS", (folder.path / "more.json").c_str(), 1);
    const engine::Settings& settings = engine::Settings::Current();
    EXPECT_EQ(settings.Number("port"), 3824);
    EXPECT_EQ(settings.Text("host"), "b");
    // The first is there but is no number, the second is missing. Both throw, and the message must
    // name the setting without giving away its value.
    for (const char* name : {"key", "absent"}) {
        try {
            settings.Number(name);
            ADD_FAILURE() << name;
        } catch (const std::runtime_error& e) {
            EXPECT_NE(std::string(e.what()).find(name), std::string::npos);
            EXPECT_EQ(std::string(e.what()).find("c2VjcmV0"), std::string::npos);
        }
    }
    // The environment belongs to the whole process and would reach later tests.
    unsetenv("HARROWFEN_SETTINGS");
}

TEST_F(Content, OnlyPagesAndMailsAreOpened) {
    using engine::platform::OpenAddress;
    // The scheme counts in either case. Refused below are, among others, an address without a
    // host, one that reads like a command line option, and those with a blank or a line break.
    for (const char* good : {"https://example.com/a?b=1", "HTTP://example.com", "mailto:help@example.com"})
        EXPECT_TRUE(OpenAddress(good).get()) << good;
    for (const char* bad : {"", "http://", "file:///etc/passwd", "--help", "javascript:alert(1)", "http://a b",
                            "http://a\nb", "example.com"})
        EXPECT_FALSE(OpenAddress(bad).get()) << bad;
}

}  // namespace resources_test
