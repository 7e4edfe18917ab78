/*
 * Splits the way to a cell into equal parts and moves the model by one in each Update.
 */
#include "actors/actions/ActorMover.h"

#include "actors/actions/Walking.h"

ActorMover::ActorMover(Actor* actor, GridCell cell, int moveCount)
    : _moveCount(moveCount), _thisActor(actor), _endPosition(PlaceOn(*actor, cell)) {
    _separation = (_endPosition - actor->Host().Position()) / static_cast<float>(moveCount);
}

void ActorMover::Update() {
    if (_moveCount == 0) return;
    --_moveCount;
    // The count has gone down already, so it reaches 0 even when the actor is gone.
    if (!_thisActor) return;
    engine::Object& model = _thisActor->Host();
    // The last step sets the exact end, free of summed rounding errors.
    model.SetPosition(_moveCount == 0 ? _endPosition : model.Position() + _separation);
}
