/*
 * Gives a floor its light, fog, sky and music from the level's and dungeon's records, and keeps
 * lamp and rain over the hero. OnCreate must run before the lighting is set up, because it finds
 * the two light objects that the lamp and the weather also use. Weather and collapse are routines
 * that run on across frames; the collapse goes on for as long as its flag is set.
 */
#include "stage/view/StageAtmosphere.h"

#include <algorithm>
#include <array>

#include "core/PlayerSettings.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Environment.h"
#include "engine/scene/Scene.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/view/StageCamera.h"
#include "units/Unit.h"

namespace {

constexpr vec3 LAMP{0, 2, -0.5f};                // above the hero
constexpr int STORMY_DUNGEONS[] = {3001, 3011};  // where the weather changes
constexpr int FALL_DISTANCE = 3;                 // from the hero, at most

}  // namespace

void StageAtmosphere::OnCreate() {
    StagePart::OnCreate();
    _pointLightObj = engine::Scene::Current().FindAnywhere("Game Root/Point light");
    _dirLightObj = engine::Scene::Current().FindAnywhere("Game Root/Directional light");
}

// Light and sound

void StageAtmosphere::SetupLighting() {
    const DungeonLevelDescriptor& level = *Floor().LevelDesc();
    engine::Environment& world = engine::Environment::Current();
    world.ambient = level._ambientLightColor;
    world.fog = level._fogEnabled;
    world.fogMode = level._fogType;
    world.fogColor = level._fogColor;
    FitFog(Manager()->IsLandscape());

    const bool hasSky = !level._skybox.empty();
    // A level without a skybox clears the sky, so none is left over from before.
    world.sky = hasSky ? ResourceManager::Load<engine::Material>("Prefab/Effect/" + level._skybox) : nullptr;
    if (engine::Camera* lens = Floor().Camera().Lens()) {
        // The fog's colour comes first, then the ambient colour if there is a sky, else opaque
        // black.
        lens->background = level._fogBackground ? level._fogColor
                           : hasSky             ? level._ambientLightColor
                                                : Color32{0, 0, 0, 255};
        lens->clear = hasSky ? engine::Clear::Sky : engine::Clear::Color;
        lens->fieldOfView = StageCamera::WIDE_VIEW;
    }
    ShowHDR(PlayerSettings::Instance().ShowHDR());
    // The level's intensity is doubled, so 0.5 becomes 1. A missing object or light is passed
    // over.
    const auto shine = [](engine::Object* object, Color color, float intensity) {
        auto* light = object ? object->Get<engine::Light>() : nullptr;
        if (light) light->color = color, light->intensity = intensity * 2;
    };
    shine(_dirLightObj, level._dirLightColor, level._dirLightIntensity);
    shine(_pointLightObj, level._pointLightColor, level._pointLightIntensity);
}

// On a wide screen the camera is nearer: there, fog must be thicker to look alike.
void StageAtmosphere::FitFog(bool landscape) {
    const DungeonLevelDescriptor& level = *Floor().LevelDesc();
    engine::Environment& world = engine::Environment::Current();
    world.fogDensity = level._fogDensity * (landscape ? 1.8f : 1);
    world.fogStart = level._fogStart / (landscape ? 1.6f : 1);
    world.fogEnd = level._fogEnd / (landscape ? 1.6f : 1);
}

void StageAtmosphere::ShowSky(bool show) {
    engine::Camera* lens = Floor().Camera().Lens();
    // Without a skybox the lens is left alone, since there is no sky to show.
    if (lens && !Floor().LevelDesc()->_skybox.empty()) lens->clear = show ? engine::Clear::Sky : engine::Clear::Color;
}

void StageAtmosphere::ShowHDR(bool show) {
    if (engine::Camera* lens = Floor().Camera().Lens()) lens->hdr = show;
}

void StageAtmosphere::PlayMusic() const {
    if (Floor().IsEventMode() || !SoundManager::HasInstance()) return;
    const Unit* hero = Hero();
    // The road is only asked for once the hero is known to be in a playing room block. Without a
    // hero, the dungeon's own music plays.
    const bool facesBoss = hero && hero->IsPlayingRoomBlock() && hero->GetCurrentRoad()->Desc()->_isBoss;
    SoundManager::Instance()->PlayBGM(facesBoss ? "BGM/Ruthless Encounter" : "BGM/" + Floor().Desc()->_bgm);
}

// The lamp and the weather

void StageAtmosphere::PutLampAbove(const Unit& hero) {
    if (_pointLightObj) _pointLightObj->SetPosition(hero.Host().Position() + LAMP);
}

void StageAtmosphere::Follow(const Unit& hero) {
    PutLampAbove(hero);
    const vec3 place = hero.Host().Position();
    // The rain follows in x and z only and keeps its own height.
    if (_envEffectObj) _envEffectObj->SetLocalPosition({place.x, _envEffectObj->LocalPosition().y, place.z});
}

void StageAtmosphere::StartWeather() {
    if (std::ranges::count(STORMY_DUNGEONS, Floor().Desc()->_id)) Run(ChangeWeather());
}

engine::Routine StageAtmosphere::ChangeWeather() {
    static constexpr float duration = 3;
    static constexpr Color32 storm[] = {{31, 36, 9, 255}, {84, 26, 26, 255}, {112, 87, 52, 255}, {111, 73, 31, 255}};
    // The order must match that of storm: directional light, point light, fog, ambient. The
    // pointers are fetched anew at each use, so none is held across a wait.
    const auto colors = [this] {
        engine::Environment& world = engine::Environment::Current();
        return std::array{&_dirLightObj->Get<engine::Light>()->color, &_pointLightObj->Get<engine::Light>()->color,
                          &world.fogColor, &world.ambient};
    };
    co_await engine::Seconds(10);
    std::array<Color, std::size(storm)> before;
    // The colours are copied only after the ten seconds, so the fade starts from what is on screen
    // then.
    std::ranges::transform(colors(), before.begin(), [](const Color* color) { return *color; });
    for (float time = 0; time < duration;) {
        co_await engine::NextFrame();
        // Capping the time makes the last step land exactly on the storm's colours; at 1.5 of 3
        // seconds they are mixed half and half.
        time = std::min(time + engine::Clock::Current().Delta(), duration);
        for (std::size_t i = 0; i < before.size(); ++i)
            *colors()[i] = Mix(before[i], storm[i], time / duration).WithAlpha(1);
    }
    co_await engine::Seconds(0.5f);
    // The rain is made once and hangs on the map's object; from then on Follow moves it.
    if (!_envEffectObj) _envEffectObj = ResourceManager::Create("Prefab/Effect/heavy_rain", &FloorMap()->Host());
}

// The sinking floor

void StageAtmosphere::StartCollapse() {
    // The flag must be set before the routine starts, as its loop runs only while it is set.
    _playCollapseEffect = true;
    Run(Collapse());
}

engine::Routine StageAtmosphere::Collapse() {
    const auto isOnMap = [this](GridCell cell) { return FloorMap()->Collision().Contains(cell.x, cell.y); };
    co_await engine::Seconds(Well512::Next(1.f, 3.f));
    // The flag is read between bursts, not within one: a burst that has begun still drops its
    // remaining stones.
    while (_playCollapseEffect) {
        const int count = Well512::Next(1, 4);
        // More stones shake harder: one gives 0.7, three give 0.9.
        Floor().Camera().ShakeCamera(2, 0.6f + 0.1f * static_cast<float>(count), 1.2f);
        for (int i = 0; i < count; ++i) {
            // Blocked cells on the map are drawn again, but a cell off the map ends the drawing
            // and is skipped without a pause. Near the map's edge fewer stones than count may
            // therefore fall.
            GridCell cell = DrawCellNearHero();
            while (isOnMap(cell) && FloorMap()->IsCollision(cell)) cell = DrawCellNearHero();
            if (!isOnMap(cell)) continue;
            DropFragment("Prefab/Prop/cliff/cavefragment_02", cell);
            co_await engine::Seconds(Well512::Next(0.1f, 0.3f));
        }
        // Once the collapse has been stopped, the routine ends without this last wait.
        if (_playCollapseEffect) co_await engine::Seconds(Well512::Next(1.f, 3.f));
    }
}

GridCell StageAtmosphere::DrawCellNearHero() const {
    // The added 1 lets the far side be drawn too: for a hero at 10, the cells from 7 to 13. Both
    // axes are drawn apart, so the area is a square.
    const auto near = [](int at) { return Well512::Next(at - FALL_DISTANCE, at + FALL_DISTANCE + 1); };
    const int x = near(Hero()->x());
    return {x, near(Hero()->y())};
}

void StageAtmosphere::DropFragment(std::string_view prefab, GridCell cell) {
    const vec3 place = StageInstance::GetActorPosition(cell.x, cell.y);
    if (engine::Object* stone = ResourceManager::Create(prefab, Floor().ActorsObj())) stone->SetLocalPosition(place);
    // The sound is played at the cell even if no stone could be created.
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlaySound("Sound/Prop/rubble", place);
}
