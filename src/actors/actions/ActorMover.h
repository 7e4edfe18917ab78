#pragma once

#include "actors/Actor.h"

// Slides an actor's model to a cell in a fixed number of steps: what is pulled.
class ActorMover {
public:
    ActorMover(Actor* actor, GridCell cell, int moveCount);
    void Update();  // once per fixed step
    int MoveCount() const { return _moveCount; }

private:
    int _moveCount;
    engine::Ref<Actor> _thisActor;
    vec3 _endPosition, _separation;
};
