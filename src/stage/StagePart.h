#pragma once

#include "engine/scene/Component.h"

class Map;
class SceneManagerBase;
class StageInstance;
class Unit;

// One job of a dungeon floor, with the state that it takes. It stands on the object of its StageInstance: so its
// routines end when the floor is put aside, and its callbacks fall silent when the floor ends. A part has no frame of
// its own; the floor calls its parts, in an order that can be read in one place.
class StagePart : public engine::Component {
public:
    void OnCreate() override;

protected:
    StageInstance& Floor() const { return *_floor; }
    engine::Ref<Unit> Hero() const;
    engine::Ref<Map> FloorMap() const;
    engine::Ref<SceneManagerBase> Manager() const;

private:
    StageInstance* _floor = nullptr;  // on the same object, and so there until the last hook
};
