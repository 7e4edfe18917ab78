#pragma once

#include <map>

#include "core/Grid.h"
#include "engine/scene/Object.h"

class Map;
class Unit;

// The floor as small tiles, which show once the hero has seen the blocks.
class Minimap final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    float zoom = 1;  // of the whole, as the screen has room for it
    float room = 0;  // the most that it may take each way; 0: any

    void Setup(Map* map, bool eventMode);
    void UpdateTarget(const Unit* hero);
    void UncoverGrid(int x, int y);
    void ShowAllMinimap();
    void Cleanup();

private:
    const char* GetTileSprite(int shape) const;
    engine::Object* AddTile(float x, float y, const char* sprite);
    void MarkBossRooms();
    void MarkPassages();

    engine::Ref<Map> _map;
    Grid<int> _attrs;
    Grid<engine::Ref<engine::Object>> _tileObjs;
    std::map<int, engine::Ref<engine::Object>> _overlays;
    Grid<char> _covered;  // whether the block has been seen
    bool _eventMode = false;
};
