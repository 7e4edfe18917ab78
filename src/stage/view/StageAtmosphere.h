#pragma once

#include <string_view>

#include "data/GridCell.h"
#include "engine/scene/Object.h"
#include "stage/StagePart.h"

// The mood of a floor: light, fog and sky, the weather, the music, and the stones that fall where it collapses. None of
// it touches anybody.
class StageAtmosphere final : public StagePart {
public:
    void OnCreate() override;

    void SetupLighting();  // as the level has it
    void FitFog(bool landscape);
    void ShowSky(bool show);  // where the level has one
    void ShowHDR(bool show);
    void PlayMusic() const;  // the dungeon's, unless the hero is shut in with a boss. A scene chooses its own

    // The lamp and the weather go with the hero.
    void SetEnvEffect(engine::Object* effect) { _envEffectObj = effect; }
    void PutLampAbove(const Unit& hero);
    void Follow(const Unit& hero);
    void StartWeather();  // in some dungeons a storm comes up

    void StartCollapse();
    void StopCollapse() { _playCollapseEffect = false; }
    void DropFragment(std::string_view prefab, GridCell cell);
    GridCell DrawCellNearHero() const;  // may be a wall, or outside of the map

private:
    engine::Routine ChangeWeather();
    engine::Routine Collapse();

    engine::Ref<engine::Object> _pointLightObj, _dirLightObj, _envEffectObj;
    bool _playCollapseEffect = false;
};
