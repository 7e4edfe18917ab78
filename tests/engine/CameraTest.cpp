/*
 * Checks the way from points in the world to points on the screen and back, which camera draws a
 * layer, and what rays hit. Cameras and boxes are placed at round numbers, so the expected values
 * follow from plain geometry. Screen points carry their distance ahead of the camera as z, which
 * is what makes the way back possible. Changes to objects are checked without running a frame in
 * between, so they have to count at once.
 */
#include "engine/draw/Camera.h"

#include "engine/Screen.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Panel.h"
#include "support/FreshWorld.h"

namespace camera_test {

using engine::BoxCollider;
using engine::Camera;
using engine::Object;
using engine::Ray;

// The first argument appears several times in the expansion, so it must be an expression that can
// be evaluated again without side effects.
#define EXPECT_CLOSE(a, b) EXPECT_LT(glm::distance(vec3(a), vec3(b)), 0.01f) << (a).x << " " << (a).y << " " << (a).z

class Cameras : public FreshWorld {
protected:
    Camera& MakeCamera(const char* name, vec3 at, vec3 angles) {
        Object& eye = Make(name);
        eye.SetLocalPosition(at);
        eye.SetLocalAngles(angles);
        return eye.Add<Camera>();
    }
    BoxCollider& MakeBox(vec3 at, vec3 size, int layer = 0) {
        Object& object = Make("box");
        object.SetLocalPosition(at);
        object.SetLayer(layer);
        auto& box = object.Add<BoxCollider>();
        box.size = size;
        return box;
    }
};

TEST_F(Cameras, TakePointsToTheScreenAndBack) {
    Camera& world = MakeCamera("world", {3, 8, -10}, {40, 25, 0});
    Camera& ui = MakeCamera("ui", {100, 0, -5}, {0, 0, 0});
    ui.orthographic = true;
    ui.size = 1;
    ui.nearPlane = -10;
    // Lying and upright screens both count, since a mix-up of width and height wouldn't show on a
    // square one.
    for (const auto& [width, height] : {std::pair(1280, 720), {720, 1280}}) {
        engine::Screen::Current().Resize(width, height);
        for (Camera* camera : {&world, &ui}) {
            // Two opposite corners and a point inside, at different depths.
            for (const vec3 screen : {vec3(0, 0, 1), vec3(width, height, 7), vec3(400.f, 100.f, 30.f)}) {
                EXPECT_CLOSE(camera->WorldToScreen(camera->ScreenToWorld(screen)), screen);
                const Ray ray = camera->ScreenRay(screen);
                EXPECT_NEAR(glm::length(ray.direction), 1, 1e-5);
                // A point 20 units along the ray must fall on the pixel that the ray came from.
                // Depth is left out of the comparison: away from the middle, 20 along a slanted
                // ray is less than 20 straight ahead.
                const vec3 seen = camera->WorldToScreen(ray.origin + ray.direction * 20.f);
                EXPECT_LT(glm::distance(vec2(seen), vec2(screen)), 0.1f) << "the ray leads away from the eye";
            }
        }
    }
}

TEST_F(Cameras, SeeRightOnTheRightAndFarAhead) {
    Camera& camera = MakeCamera("world", {0, 0, 0}, {0, 0, 0});
    EXPECT_CLOSE(camera.WorldToViewport({0, 0, 10}), vec3(0.5f, 0.5f, 10));
    // Half the view's height at a distance of 10 is 10 * tan(15°), about 2.68. The width is 16/9
    // of that, about 4.76 to the right edge.
    const float half = 10 * std::tan(glm::radians(15.f));  // 30 degrees from top to bottom
    EXPECT_CLOSE(camera.WorldToViewport({0, half, 10}), vec3(0.5f, 1, 10));
    EXPECT_CLOSE(camera.WorldToViewport({half * 16 / 9, 0, 10}), vec3(1, 0.5f, 10));
    // What lies behind the camera is told by a negative z.
    EXPECT_LT(camera.WorldToViewport({0, 0, -3}).z, 0);

    // The UI is two units high, whatever size its camera's parent has, and a move counts at once.
    Camera& ui = MakeCamera("ui", {0, 0, 0}, {0, 0, 0});
    ui.Host().SetParent(&Make("root"));
    // The tiny scale of the parent must not shrink the view: size 1 still means one unit from the
    // middle to the top edge.
    ui.Host().Parent()->SetLocalScale(1 / 360.f);
    ui.orthographic = true;
    ui.size = 1;
    EXPECT_CLOSE(ui.ScreenToWorld({640, 720, 0}), vec3(0, 1, 0));
    // The top edge moves along with the camera: 5 + 1 = 6.
    ui.Host().SetPosition({0, 5, 0});
    EXPECT_CLOSE(ui.ScreenToWorld({640, 720, 0}), vec3(0, 6, 0));
}

TEST_F(Cameras, TheOneThatDrawsALayerIsAlive) {
    Camera& old = MakeCamera("old", {}, {});
    Camera& next = MakeCamera("next", {}, {});
    next.order = 1;
    // The mask has one bit for each layer, so this camera draws UI and nothing else, while the old
    // one keeps the mask it was made with.
    next.mask = 1 << engine::layers::UI;
    EXPECT_EQ(Camera::Drawing(engine::layers::UI), &old);
    EXPECT_EQ(Camera::Drawing(engine::layers::Tile), &old);
    old.Host().Destroy();
    EXPECT_EQ(Camera::Drawing(engine::layers::UI), &next);
    // The old camera no longer counts although no frame has run, and the mask of the one left has
    // no bit for tiles.
    EXPECT_EQ(Camera::Drawing(engine::layers::Tile), nullptr);
}

TEST_F(Cameras, RaysHitBoxesFromOutside) {
    // The box reaches from 9 to 11 in depth and from -1 to 1 sideways, so a ray from the origin
    // straight ahead meets it after 9.
    BoxCollider& box = MakeBox({0, 0, 10}, {2, 2, 2});
    const vec3 ahead(0, 0, 1);
    struct {
        const char* what;
        Ray ray;
        float distance;  // below 0: no hit
    } cases[] = {
        {"the near side", {{0, 0, 0}, ahead}, 9},
        {"the edge", {{0.99f, 0, 0}, ahead}, 9},
        {"past it", {{1.01f, 0, 0}, ahead}, -1},
        {"from inside", {{0, 0, 10}, ahead}, -1},
        {"behind the ray", {{0, 0, 20}, ahead}, -1},
        {"aslant", {{-9, 0, 0}, engine::Normalized({9, 0, 9})}, 9 * std::sqrt(2.f)},
    };
    for (const auto& c : cases) EXPECT_NEAR(box.Hit(c.ray).value_or(-1), c.distance, 1e-3) << c.what;

    box.Host().SetLocalScale({1, 1, 3});
    box.Host().SetLocalAngles({0, 90, 0});
    // Stretched to three times its depth and turned by 90 degrees, the box reaches from -3 to 3
    // sideways, so 2.9 hits. Its near side is still at 9.
    EXPECT_NEAR(*box.Hit({{2.9f, 0, 0}, ahead}), 9, 1e-3) << "it is turned and stretched like its object";
    box.Host().SetLocalScale(0);
    // A scale of 0 leaves no volume, and the ray must miss instead of dividing by zero.
    EXPECT_FALSE(box.Hit({{0, 0, 0}, ahead})) << "there is nothing to hit";
}

TEST_F(Cameras, ARayMeetsTheNearestOfItsLayersInTheWorld) {
    using namespace engine::layers;
    const Ray ahead{{0, 0, 0}, {0, 0, 1}};
    BoxCollider& tile = MakeBox({0, 0, 10}, vec3(2), Tile);
    BoxCollider& wall = MakeBox({0, 0, 5}, vec3(2));
    Object& panel = Make("panel");
    panel.Add<ui::Panel>();
    // This box is the nearest of the three, but it hangs below a panel and so belongs to the UI; a
    // ray into the world passes it by.
    MakeBox({0, 0, 3}, vec3(2)).Host().SetParent(&panel);

    engine::RayHit hit = engine::CastRay(ahead);
    EXPECT_EQ(hit.object, &wall.Host());
    EXPECT_CLOSE(hit.point, vec3(0, 0, 4));
    // The mask leaves out the wall's layer, so the ray goes through it to the tile behind.
    EXPECT_EQ(engine::CastRay(ahead, 1000, 1 << Tile).object, &tile.Host());
    // The wall's near side is at 4, just beyond 3.9.
    EXPECT_EQ(engine::CastRay(ahead, 3.9f).object, nullptr) << "too short";
    wall.Host().Destroy();
    EXPECT_EQ(engine::CastRay(ahead).object, &tile.Host()) << "gone at once";
    tile.SetEnabled(false);
    EXPECT_EQ(engine::CastRay(ahead).object, nullptr);
}

}  // namespace camera_test
