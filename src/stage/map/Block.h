#pragma once

#include <string>
#include <vector>

#include "data/GridCell.h"
#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class BlockDescriptor;
class Map;

// One block of the floor: its model, its tiles, and the points where it meets its neighbours.
class Block final : public engine::Component {
public:
    struct Place {
        const BlockDescriptor* desc = nullptr;
        int x = 0, y = 0;        // its lowest cell on the left
        bool makeTiles = false;  // for walls, too: the map editor wants them
    };
    void Setup(Place place) { _place = place; }
    void SetEffect(std::string name) { _effect = std::move(name); }  // before its first frame

    Map* Owner() const { return _owner; }
    const BlockDescriptor* Descriptor() const { return _place ? _place->desc : nullptr; }
    int x() const { return _place ? _place->x : 0; }
    int y() const { return _place ? _place->y : 0; }
    engine::Object* ModelObj() const { return _modelObj; }
    const std::vector<engine::Ref<engine::Object>>& Points() const { return _points; }

    void OnStart() override;
    void OnFrame() override;

private:
    void Show();
    void AddGridMarkers();
    void AddTiles();

    engine::Deferred<Place> _place{this, &Block::Show};
    engine::Ref<Map> _owner;
    engine::Ref<engine::Object> _modelObj;
    std::vector<engine::Ref<engine::Object>> _points;
    GridCell _cameraPos{-1, -1};
    std::string _effect;
};
