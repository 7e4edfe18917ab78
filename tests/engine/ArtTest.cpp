/*
 * Checks the project's real content instead of made-up samples: templates, pictures and the clips
 * of units. Files walks a content folder and yields resource paths, which the tests load,
 * instantiate and inspect. Much of the checking goes through a log capture, because the loaders
 * report a mistake there and carry on. Two tests in between use small texts of their own, for
 * colour names and for what a picture may contain.
 */
#include <filesystem>

#include "engine/draw/Texture.h"
#include "engine/files/Resources.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sprite.h"
#include "support/FreshWorld.h"

// What authors write in content/ holds together: a misspelt name shows here, not on a player's screen.
namespace art_test {

namespace fs = std::filesystem;

class Art : public FreshWorld {
protected:
    // The files below a folder of that extension, as paths that Resources knows.
    static std::vector<std::string> Files(const char* folder, std::string_view extension) {
        // Turns content/Prefab/Unit/Name.xml into Prefab/Unit/Name: relative to content, without
        // extension, with forward slashes on each platform. An empty folder name searches the
        // whole of content, and a folder that doesn't exist makes the iterator throw.
        const fs::path root = PROJECT_ROOT "/content";
        std::vector<std::string> found;
        for (const auto& entry : fs::recursive_directory_iterator(root / folder))
            if (entry.path().extension() == extension)
                found.push_back(fs::relative(entry.path(), root).replace_extension().generic_string());
        return found;
    }
};

TEST_F(Art, TemplatesNameOnlyWhatThereIs) {
    // The capture must stand before the first template is loaded, since mistakes are written while
    // loading and instantiating.
    engine::log::Capture log;
    for (const std::string& path : Files("Prefab", ".xml")) {
        const auto source = engine::Resources::Current().Load<engine::Template>(path);
        const engine::Object* made = engine::Scene::Current().Instantiate(source.get());
        for (const ui::Sprite* sprite : made->GetAllInChildren<ui::Sprite>()) {
            // A sprite without a name is allowed; a name that is given has to be known in its
            // atlas.
            EXPECT_TRUE(sprite->Name().empty() || ui::FindSprite(sprite->Atlas(), sprite->Name()).known)
                << sprite->Host().Path() << " shows \"" << sprite->Name() << "\"";
        }
    }
    // Messages about a template begin with its path, so this picks them out and passes over what
    // else was logged.
    for (const auto& line : log.Lines())
        if (line.text.starts_with("Prefab/")) ADD_FAILURE() << line.text;
}

TEST_F(Art, ColoursHaveTheirNamesBeforeAnyStyleIsUsed) {
    const auto source = engine::Template::Parse(R"(<sprite color="lantern"/>)", "Test/Lamp");
    const engine::Object* lamp = engine::Scene::Current().Instantiate(source.get());
    EXPECT_EQ(lamp->Get<ui::Sprite>()->GetColor(), engine::ParseValue<Color>("ffce62"));
}

TEST_F(Art, WhatAPictureCannotShowIsToldWithItsLine) {
    const engine::log::Capture log;
    // The delimiter svg is needed because the text contains a bracket followed by a quote, in
    // url(#a), which would end a plain raw string.
    engine::Texture::Parse(R"svg(<svg width="8" height="8" xmlns:ed="http://editor">
        <ed:view/> <title>A hat</title> <defs><linearGradient id="a"><stop stop-color="Red"/></linearGradient></defs>
        <use href="#b"/> <mask id="m"><image/></mask>
        <g fill="url(#a)" stroke="none"><rect fill="rgb(1, 2, 3)" stroke="red"/> <rect fill="#ff00"/> </g>
        <path style="opacity: 1; stroke: rgba(0,0,0,.5); fill:#FfF"/>
        </svg>)svg",
                           "Hat");
    std::string told;
    for (const auto& line : log.Lines()) told += line.text + "\n";
    EXPECT_EQ(told,
              "Hat.svg:2: stop-color can't be \"Red\": write #rrggbb\n"
              "Hat.svg:3: a picture has no <use>: write plain shapes\n"
              "Hat.svg:3: a picture has no <mask>: write plain shapes\n"
              "Hat.svg:4: fill can't be \"#ff00\": write #rrggbb\n"
              "Hat.svg:5: stroke can't be \"rgba(0,0,0,.5)\": write #rrggbb\n");
}

TEST_F(Art, SpritesCanBeDrawn) {
    engine::log::Capture log;
    for (const std::string& path : Files("", ".svg")) engine::Resources::Current().Load(path);
    for (const auto& line : log.Lines()) ADD_FAILURE() << line.text;
    for (const std::string& path : Files("Sprites", ".svg")) {
        const engine::Pixels pixels = engine::ReadPicture(engine::ReadFile(PROJECT_ROOT "/content/" + path + ".svg"));
        bool visible = false;
        // Each pixel takes four bytes with alpha last, so alpha stands at 3, 7, 11 and so on. One
        // pixel that isn't fully transparent is enough.
        for (std::size_t i = 3; i < pixels.rgba.size(); i += 4) visible |= pixels.rgba[i] > 0;
        EXPECT_TRUE(visible) << path;
    }
}

TEST_F(Art, UnitsHaveTheNodesThatTheirClipsMove) {
    for (const std::string& path : Files("Prefab/Unit", ".xml")) {
        const auto source = engine::Resources::Current().Load<engine::Template>(path);
        const engine::Object* unit = engine::Scene::Current().Instantiate(source.get());
        auto* animation = unit->GetInChildren<engine::Animation>();
        // This has to stop the test, not just note a failure, because the next lines use the
        // animation and its first state.
        ASSERT_TRUE(animation && !animation->States().empty()) << path;
        const std::string& first = animation->States().front().Name();
        // The part before the first underscore names the clip file: hero_idle_0 leads to
        // Anim/hero. Without an underscore the full name is used.
        const auto set = engine::Resources::Current().Load<engine::ClipSet>("Anim/" + first.substr(0, first.find('_')));
        ASSERT_TRUE(set) << path << " begins with " << first;
        // Paths in a clip count from the object that carries the animation, which may be a child
        // of the unit, so the search starts there.
        for (const std::string& node : set->paths) EXPECT_TRUE(animation->Host().Find(node)) << node << " of " << path;
    }
}

}  // namespace art_test
