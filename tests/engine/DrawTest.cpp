/*
 * Renders small scenes offscreen with the engine's real drawing code and looks at single points of
 * the picture. A test places boxes, calls Draw, and compares colours at positions given from -1 to
 * 1. Changes to the scene are not seen until the next Draw, since At reads the stored picture.
 * Covered are depth, camera order, fog, transparency, shadows, particles, fades and the render
 * target itself.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/base/Log.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Display.h"
#include "engine/draw/Effects.h"
#include "engine/draw/Environment.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Model.h"
#include "engine/draw/Particles.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace draw_test {

using namespace engine;

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, Black{0, 0, 0, 1};

// Real pictures of small scenes. The camera stands in the middle of the world and looks away, along +z.
class WorldPictures : public testing::Test {
protected:
    // On a black ground a point that no box covers is known by its colour.
    WorldPictures() {
        camera.clear = Clear::Color;
        camera.background = Black;
    }

    Model& Box(vec3 at, Color color, float size = 1, std::string shader = "Unlit") {
        auto pieces = std::make_shared<Pieces>();
        // glm::mat4(size) also puts the size into the last corner, where it would cancel the
        // scaling: 3 divided by 3 is 1 again. The next line sets that corner back to 1.
        pieces->list.push_back({.place = glm::mat4(size), .color = color});
        pieces->list[0].place[3][3] = 1;
        Object& object = Scene::Current().Create("box");
        object.SetLocalPosition(at);
        Model& model = object.Add<Model>();
        model.SetPieces(pieces);
        // The box gets a material of its own, so the shader doesn't change for others.
        model.OwnMaterial().shader = std::move(shader);
        return model;
    }

    void Draw() {
        runtime.Frame(0.02f);
        picture = Display::Current().Picture();
    }
    // What is seen there, from -1 to 1 to the right and upwards.
    Color At(float x, float y) const {
        // At 160 by 120, (0, 0) is column 80 and row 60. Rows count downwards, hence 1 - y. x must
        // stay below 1 and y above -1: x = 1 would be column 160, already the next row.
        const int column = static_cast<int>((x + 1) / 2 * static_cast<float>(picture.width));
        const int row = static_cast<int>((1 - y) / 2 * static_cast<float>(picture.height));
        const auto* pixel = &picture.rgba[static_cast<std::size_t>(row * picture.width + column) * 4];
        return Color32{pixel[0], pixel[1], pixel[2], 255};
    }

    // Must stand before the camera: members are made in this order, and the scene that holds the
    // camera needs a running engine.
    Runtime runtime{
        {.mode = Runtime::Mode::Offscreen, .width = 160, .height = 120, .content = PROJECT_ROOT "/content"}};
    Camera& camera = Scene::Current().Create("camera").Add<Camera>();
    Pixels picture;
};

// Alpha is left out. The allowance is about 7 of 255 steps, which leaves room for rounding.
MATCHER_P(Near, color, "") {
    const vec3 off(arg.r - color.r, arg.g - color.g, arg.b - color.b);
    *result_listener << "it is " << arg.r << " " << arg.g << " " << arg.b;
    return glm::length(off) < 0.03f;
}

TEST_F(WorldPictures, ShowXToTheRightYUpwardsAndZAway) {
    Box({1.5f, 0, 8}, Red);
    Box({0, 1.5f, 8}, Green);
    Box({0, 0, -8}, Blue);
    Draw();
    // Both boxes are equally far off the axis, 1.5 at a distance of 8. The picture is 4 to 3, so
    // the same offset gives less in x: 0.7 * 3 / 4 is about 0.52.
    EXPECT_THAT(At(0.52f, 0), Near(Red));
    EXPECT_THAT(At(0, 0.7f), Near(Green));
    EXPECT_THAT(At(0, 0), Near(Black)) << "what is behind the camera isn't seen";
}

TEST_F(WorldPictures, ShowWhatIsNearerInFront) {
    Box({0, 0, 10}, Blue, 3);
    Box({0, 0, 6}, Red);
    // The farthest box is made last, so drawing simply in the order of creation would show green.
    // At 0.35 the small red box has ended and the blue one behind it is seen.
    Box({0, 0, 14}, Green, 3);
    Draw();
    EXPECT_THAT(At(0, 0), Near(Red));
    EXPECT_THAT(At(0.35f, 0), Near(Blue));
}

TEST_F(WorldPictures, ShowTheLayersOfEachCameraInTheirOrder) {
    Box({0, 0, 8}, Red).Host().SetLayer(layers::Tile);
    Box({0, 0, 10}, Blue, 2).Host().SetLayer(layers::UI3D);
    // In neither camera's mask, so this box must not be seen although it is the nearest.
    Box({0, 0, 4}, Green).Host().SetLayer(3);
    camera.mask = 1 << layers::Tile;
    Camera& above = Scene::Current().Create("above").Add<Camera>();
    above.mask = 1 << layers::UI3D;
    above.order = 1;
    above.clear = Clear::Depth;
    Draw();
    EXPECT_THAT(At(0, 0), Near(Blue)) << "drawn later, it covers what is nearer";
    // Now it draws first, and the main camera wipes its blue away by clearing the colour.
    above.order = -1;
    Draw();
    EXPECT_THAT(At(0, 0), Near(Red));
}

TEST_F(WorldPictures, LoseFarThingsInTheFog) {
    Environment& world = Environment::Current();
    world.fog = true;
    world.fogColor = Green;
    world.fogStart = 10;
    world.fogEnd = 30;
    Box({-1, 0, 8}, Red);
    Box({8, 0, 60}, Red, 8);
    Box({0, 5, 22}, Red, 2);
    Draw();
    EXPECT_THAT(At(-0.35f, 0), Near(Red));
    EXPECT_THAT(At(0.37f, 0), Near(Green));
    // The box is in the midst of the fog: (22 - 10) / (30 - 10) = 0.6. Its faces at 21 and 23
    // would give 0.55 and 0.65, hence the tolerance.
    EXPECT_NEAR(At(0, 0.85f).g, 0.6f, 0.1f);
}

TEST_F(WorldPictures, ShowWhatStandsBehindClearThings) {
    Box({0, 0, 10}, Blue, 3);
    Box({0, 0, 6}, Red.WithAlpha(0.5f), 1, "Transparent").OwnMaterial().color = Color{};
    // Stands behind both boxes, and 0.9 / 30 off the axis puts it within their outlines. Its green
    // must come through even the solid blue one.
    Box({0.9f, 0, 30}, Green, 1, "Harrowfen/Unlit/TransparentDisableZAdd");
    Draw();
    EXPECT_GT(At(0, 0).r, 0.2f);
    EXPECT_GT(At(0, 0).b, 0.4f);
    EXPECT_GT(At(0.085f, 0).g, 0.3f) << "units are seen through walls";
}

TEST_F(WorldPictures, ShowMirroredPiecesFromOutside) {
    Model& box = Box({0.8f, -0.8f, 6}, {0.8f, 0.6f, 0.4f, 1}, 1, "Lit");
    Draw();
    const Pixels straight = picture;
    // A negative scale reverses the winding of the triangles, so culling would leave the inside
    // visible if it weren't allowed for. A cube is its own mirror image, so the pictures must
    // agree byte for byte.
    box.Host().SetLocalScale({-1, 1, 1});
    Draw();
    EXPECT_EQ(picture.rgba, straight.rgba);
}

TEST_F(WorldPictures, ShowTexturesOutlinesAndShadows) {
    Screen::Current().Resize(1080, 1080);  // an outline is a whole pixel wide
    Box({0, 0, 22}, Color{}, 20, "Lit");
    auto green = std::make_shared<Texture>();
    green->SetData({1, 1, {0, 255, 0, 255}});
    Box({0, 0, 8}, Color{}, 1, "Toon").OwnMaterial().texture = green;
    for (const int quality : {0, 1, 2}) {
        SCOPED_TRACE(quality);
        Screen::Current().SetQuality(quality);
        Draw();
        EXPECT_LT(At(0, 0).r, 0.1f) << "the wall's white is seen on the box";
        float darkest = 1;
        // A pixel is 2 / 1080 wide, about 0.0019, so steps of 0.001 miss no column. Green box and
        // white wall are both bright in g, and a dark value can only come from what lies between
        // them.
        for (float x = 0; x < 0.5f; x += 0.001f) darkest = std::min(darkest, At(x, 0).g);
        EXPECT_LT(darkest, 0.5f) << "nothing parts the box from the wall";
        const bool shadowed = At(0.6f, -0.6f).g < 0.7f;
        EXPECT_EQ(shadowed, quality > 0) << "below the box, to the right";
    }
}

// ctest draws all these once more with a driver that has no OpenGL 3.3. Only Mesa's can be told so.
TEST_F(WorldPictures, NeedNoMoreThanAPhoneHas) {
    // Needs the GL context that the fixture's runtime has made. Without the override or with
    // another driver there is nothing to check.
    const std::string driver = reinterpret_cast<const char*>(glGetString(GL_VERSION));
    if (std::getenv("MESA_GL_VERSION_OVERRIDE") && driver.find("Mesa") != driver.npos)
        EXPECT_THAT(driver, testing::StartsWith("OpenGL ES"));
}

TEST_F(WorldPictures, ShowParticlesWhenTheirPictureIsReady) {
    Box({0, 0, 20}, Red, 10);
    Object& cloud = Scene::Current().Create("cloud");
    cloud.SetLocalPosition({0, 0, 6});
    Particles& particles = cloud.Add<Particles>();
    // One blue particle that stands still and lives for 1000 seconds, so it can't run out while
    // its picture is loading.
    particles.speed = particles.rate = 0;
    particles.startSize = particles.endSize = 4;
    particles.startColor = particles.endColor = Blue;
    particles.burst = 1;
    particles.life = 1000;
    Display::Current().keepsPace = true;
    // Until the picture is there the red wall must stay visible. The loop ends when blue appears,
    // and any frame with neither colour fails.
    do {
        Draw();
        ASSERT_GT(At(0, 0).r + At(0, 0).b, 0.5f) << "a dark square";
    } while (At(0, 0).b < 0.5f);
}

TEST_F(WorldPictures, StayCoveredAfterAFadeOut) {
    Box({0, 0, 6}, Red);
    ScreenFade& fade = Scene::Current().Create("fade").Add<ScreenFade>();
    int finished = 0;
    fade.SetFinished([&] { ++finished; });
    fade.FadeOut(0.1f);
    // Ten frames are 0.2 seconds, twice the length of the fade. The cover has to last beyond the
    // end, and the handler must not be called again.
    for (int i = 0; i < 10; ++i) Draw();
    EXPECT_THAT(At(0, 0), Near(Black));
    EXPECT_EQ(finished, 1);
    fade.FadeIn(0.1f);
    Draw();
    EXPECT_LT(At(0, 0).r, 0.5f) << "it comes back little by little";
    for (int i = 0; i < 10; ++i) Draw();
    EXPECT_THAT(At(0, 0), Near(Red));
    EXPECT_EQ(finished, 2);
}

TEST_F(WorldPictures, FollowTheSizeOfTheScreen) {
    Box({0, 0, 6}, Red);
    Draw();
    Screen::Current().Resize(90, 160);
    Draw();
    EXPECT_EQ(picture.width, 90);
    EXPECT_EQ(picture.height, 160);
    EXPECT_THAT(At(0, 0), Near(Red));
}

TEST_F(WorldPictures, HaveAsManySamplesAsTheDriverCanGive) {
    Draw();
    const log::Capture log;
    gl::Target target;
    // Asks for far more samples than a driver offers. The number must be lowered without an error,
    // and the samples are resolved into plain pixels before Read.
    target.Resize(4, 4, 1000);
    target.Bind();
    glClearColor(1, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    target.Resolve();
    std::uint8_t rgba[4 * 4 * 4] = {};
    target.Read(rgba);
    EXPECT_EQ(rgba[0], 255);
    EXPECT_EQ(log.Count(log::Level::Error), 0);
    target.Resize(0, 4, 0);
    EXPECT_GT(log.Count(log::Level::Error), 0) << "a picture that no driver can make is passed over";
}

TEST_F(WorldPictures, AreFilesThatCanBeReadAgain) {
    Box({0.5f, 0.5f, 6}, Red);
    Draw();
    // The process id keeps test processes that run at the same time from using one file.
    const std::string file = testing::TempDir() + "harrowfen_picture_" + std::to_string(::getpid()) + ".png";
    ASSERT_TRUE(Display::Current().SavePicture(file));
    const Pixels again = ReadPicture(ReadFile(file));
    std::filesystem::remove(file);
    EXPECT_EQ(again.width, picture.width);
    EXPECT_EQ(again.rgba, picture.rgba);
}

}  // namespace draw_test
