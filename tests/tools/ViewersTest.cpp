/*
 * Runs the tool prefabs, two equipment viewers and a small demo, with keys, the mouse wheel and
 * console commands, and checks the label, the models or the body's place. The two viewers share
 * their tests, which take the prefab's name as the parameter and build paths from it. Time passes
 * inside Start and Hold, so a check after them sees the result.
 */
#include "core/ResourceManager.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Input.h"
#include "engine/files/Localization.h"
#include "engine/files/Settings.h"
#include "engine/ui/Label.h"
#include "support/FreshWorld.h"
#include "support/Pictures.h"
#include "tools/Tester.h"
#include "tools/console/ConsolePopup.h"

namespace viewers_test {

using engine::Key;

class Tool : public FreshWorld {
protected:
    Tool() : FreshWorld(PictureMode()) {}
    engine::Object& Start(const std::string& name) {
        engine::Object& tool = *ResourceManager::Create("Prefab/Tools/" + name, nullptr);
        Pass(1.2f);
        return tool;
    }
    // The short pass after the release lets a frame see the key up before the next one goes down.
    void Hold(Key key, float seconds) {
        engine::Input::Current().Press(key, true);
        Pass(seconds);
        engine::Input::Current().Press(key, false);
        Pass(0.02f);
    }
};

class Viewers : public Tool, public testing::WithParamInterface<std::string> {};

TEST_P(Viewers, PageThroughAllEquipmentAndFindItByItsDigits) {
    engine::Settings::Current().Set("testing", "1");
    const engine::Object& tool = Start(GetParam());
    std::vector<int> ids;
    for (const auto& [id, item] : TableManager::Instance().EquippableItemDict()) ids.push_back(id);
    // The index counts from 0 and the label from 1; the viewer must page in the order of the item
    // dictionary.
    const auto expectShown = [&](std::size_t index) {
        EXPECT_EQ(tool.Part<ui::Label>("UI Root/" + GetParam() + "UI(Clone)/InfoLabel").Text(),
                  "EquipableItem = " + std::to_string(index + 1) + "/" + std::to_string(ids.size()) +
                      "\nItemId = " + std::to_string(ids[index]));
    };
    Hold(Key::Up, 0.1f);
    expectShown(0);
    Hold(Key::Right, 0.1f);
    expectShown(1);
    for (const int wheel : {-1, 1}) {
        engine::Input::Current().Roll(static_cast<float>(wheel));
        Pass(0.02f);
        expectShown(wheel < 0 ? 2 : 1);
    }
    EXPECT_TRUE(tool.Part("UI Root/ItemPopup").Active());
    EXPECT_EQ(tool.Part("UI Root (3D)/Model").ChildCount(), 2) << "the stand, and this one model";
    Look("weapon");
    Hold(Key::PageDown, 1);
    expectShown(ids.size() - 1);
    EXPECT_EQ(tool.Part("UI Root (3D)/Model").ChildCount(), 2) << "company is no model, and seen as well";
    Look("company");

    // A full id finds itself, 112 finds 1112, which contains its digits, and 98765 matches nothing
    // and leaves the last find shown.
    for (const auto& [asked, found] : {std::pair(1912, 1912), {1812, 1812}, {2312, 2312}, {112, 1112}, {98765, 1112}}) {
        tool.Part<ConsolePopup>("UI Root/ConsolePopup").ExecuteConsoleCommand("/fi " + std::to_string(asked));
        expectShown(std::ranges::find(ids, found) - ids.begin());
        Pass(0.1f);
        Look("found" + std::to_string(asked));
    }
}

TEST_P(Viewers, BearEveryCommandOfTheirConsole) {
    engine::Settings::Current().Set("testing", "1");
    const engine::Object& tool = Start(GetParam());
    TryAllCommands(tool.Part("UI Root/ConsolePopup"));
    tool.Part<ConsolePopup>("UI Root/ConsolePopup").ExecuteConsoleCommand("/kr");
    EXPECT_EQ(engine::Localized("KOREAN"), "한국어");
    EXPECT_TRUE(tool.Part("UI Root/MessagePopup").Active());
}
INSTANTIATE_TEST_SUITE_P(Both, Viewers, testing::Values("ModelViewer", "Viewer"));

TEST_F(Tool, TheDemoBodyJumpsOnceAndStopsAtTheWall) {
    const engine::Object& body = Start("Demo").Part("Player");
    Hold(Key::Space, 0.5f);
    // The body rests at 0.5 and jumps at speed 5: 25 / 19.62 is 1.27 higher, reached after 5 /
    // 9.81 or 0.51 seconds, just about when Hold returns. The key is held all the while, so a
    // second jump in the air would show here.
    EXPECT_NEAR(body.Position().y, 0.5f + 5 * 5 / (2 * 9.81f), 0.1f);
    Hold(Key::Up, 1);
    EXPECT_NEAR(body.Position().y, 0.5f, 0.001f);
    EXPECT_NEAR(body.Position().z, 4, 0.2f);
    Look("demo");
    Hold(Key::Up, 2);
    EXPECT_NEAR(body.Position().z, 7, 0.001f);
}

}  // namespace viewers_test
