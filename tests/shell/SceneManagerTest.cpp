/*
 * Checks how the scene manager swaps scenes, with and without a fade, and which size it gives the
 * interface for a window. Scenes built by MakePlace write their callbacks into one global list, so
 * a test can compare the order of setup, enabling, cleanup and disabling with what it expects, and
 * has to clear the list first. Time moves only by Pass, which picks the moment within a fade that
 * is looked at.
 */
#include "core/EventManager.h"
#include "engine/Screen.h"
#include "engine/ui/Panel.h"
#include "shell/SceneBase.h"
#include "shell/ShellWorld.h"

namespace scene_manager_test {

using engine::Object;

std::vector<std::string> told;

// A scene that writes down what happens to it.
class Place : public SceneBase {
public:
    void Setup(SceneManagerBase& manager, std::string json) override {
        SceneBase::Setup(manager, json);
        told.push_back(Host().Name() + " setup " + json);
    }
    void OnEnable() override { told.push_back(Host().Name() + " on"); }
    void Cleanup() override { told.push_back(Host().Name() + " cleanup"); }
    void OnDisable() override { told.push_back(Host().Name() + " off"); }
};

class Scenes : public ShellWorld {
protected:
    Object* MakePlace(const char* name) {
        Object& place = Make(name);
        // The object is switched off before the component is added, so that its first "on" comes
        // from the change of scene and not from building it.
        place.SetActive(false);
        place.Add<Place>();
        return &place;
    }
};

TEST_F(Scenes, ChangeBehindTheirFade) {
    told.clear();
    int finished = 0;
    EventManager::Instance().AddEventListener(SceneManagerBase::SCENE_FADE_FINISHED, [&](CustomEvent&) { ++finished; });
    Object* town = MakePlace("Town");
    Object* world = MakePlace("World");
    manager->ChangeScene({.scene = world});
    EXPECT_EQ(told, (std::vector<std::string>{"World setup ", "World on"})) << "without a fade, at once";

    told.clear();
    // This text goes to the Setup of the next scene, seen below as "Town setup {}", and is gone
    // again once the fade has finished.
    manager->SetSetupJson("{}");
    manager->ShowAlertPopup({.confirmStr = "OK"});
    // With 0.5 s, the old scene is still there after 0.4 s, the swap is done at 0.6 s, and the
    // fade has ended at 1.2 s.
    manager->ChangeScene({.scene = town, .fadeTexture = std::make_shared<engine::Texture>(4, 4), .fadeTime = 0.5f});
    Pass(0.4f);
    EXPECT_TRUE(told.empty()) << "the old scene stays until it is covered";
    Pass(0.2f);
    EXPECT_EQ(told, (std::vector<std::string>{"World cleanup", "World off", "Town setup {}", "Town on"}));
    EXPECT_EQ(manager->PopupCount(), 1) << "only the one that keeps touches away";
    EXPECT_EQ(finished, 0);
    Pass(0.6f);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(manager->PopupCount(), 0);
    EXPECT_EQ(manager->CurrentScene(), town->Get<SceneBase>());
    EXPECT_EQ(manager->SetupJson(), "");
}

// A scene that was given nothing it knows, and sends the player on as soon as it is entered.
class Detour : public SceneBase {
public:
    // Asks for another change while the manager is still entering this scene, so the two changes
    // overlap. The target must be set before the object is enabled.
    void OnEnable() override { Manager()->ChangeScene(next); }
    SceneManagerBase::SceneTarget next;
};

TEST_F(Scenes, MaySendThePlayerOnAtOnce) {
    const auto mask = std::make_shared<engine::Texture>(4, 4);
    for (const auto& fade : {std::shared_ptr<engine::Texture>(), mask}) {
        Object* world = MakePlace("World");
        Object& town = Make("Town");
        town.SetActive(false);
        town.Add<Detour>().next = {.scene = world, .fadeTexture = fade, .fadeTime = 0.2f};
        manager->ChangeScene({.scene = &town, .fadeTexture = mask, .fadeTime = 0.2f});
        // Enough for both changes one after the other, even when each fades for 0.2 s out and 0.2
        // s in.
        Pass(1);
        EXPECT_EQ(manager->CurrentScene(), world->Get<SceneBase>());
        EXPECT_TRUE(world->Active());
        EXPECT_FALSE(town.Active());
        EXPECT_EQ(manager->PopupCount(), 0) << "touches are let through again";
    }
}

TEST_F(Scenes, TheGameIsLaidOutForTheShapeOfItsWindow) {
    struct Case {
        int rotationType, width, height, adjustWidth, adjustHeight;
    };
    // The expected size keeps the window's shape and is the smallest with at least 1280 on the
    // long side and 720 on the short one. So 2400x1080 becomes 1600x720, and 1024x768, which is
    // less wide, becomes 1280x960.
    constexpr Case cases[] = {
        {0, 1280, 720, 1280, 720}, {0, 720, 1280, 720, 1280}, {0, 2400, 1080, 1600, 720}, {0, 1080, 2400, 720, 1600},
        {0, 1024, 768, 1280, 960}, {0, 768, 1024, 960, 1280}, {2, 720, 1280, 720, 1280},  {1, 1280, 720, 1280, 720},
    };
    Pass(0.3f);
    for (const Case& c : cases) {
        engine::Screen::Current().Resize(c.width, c.height);
        manager->UpdateRotationSettings(c.rotationType, true);
        Pass(0.1f);
        EXPECT_EQ(manager->AdjustWidth(), c.adjustWidth) << c.width << "x" << c.height << " " << c.rotationType;
        EXPECT_EQ(manager->AdjustHeight(), c.adjustHeight);
        EXPECT_EQ(ui::Root::First()->Width(), c.adjustWidth);
    }
}

}  // namespace scene_manager_test
