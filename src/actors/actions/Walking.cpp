/*
 * Turns cells into model positions and gives a moving actor its pace and its clip. Progress yields
 * the share of a step covered in one fixed step, and a Stride turns the share reached so far into
 * a position between two cells.
 */
#include "actors/actions/Walking.h"

#include "core/PlayerSettings.h"
#include "engine/Clock.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

vec3 PlaceOn(const Actor& actor, GridCell cell) {
    vec3 place = StageInstance::GetActorPosition(cell.x, cell.y, actor.Width(), actor.Height());
    const StageInstance* stage = actor.CurrentStage();
    // Without a stage or a map the height from GetActorPosition stays.
    if (stage && stage->CurrentMap()) place.y = stage->CurrentMap()->GetHeight(cell.x, cell.y);
    return place;
}

void StandOnCell(Actor& actor) { actor.Host().SetPosition(PlaceOn(actor, actor.Cell())); }

std::vector<AStarAlgorithm::Occupant> OthersThan(const Actor& actor) {
    std::vector<AStarAlgorithm::Occupant> others;
    // What is not an Actor is left out by the cast, and so is the actor itself.
    for (const auto& [id, each] : actor.Manager()->ActorDict())
        if (const auto* other = dynamic_cast<const Actor*>(each.Get()); other && other != &actor)
            others.push_back({other->Cell(), *other->Desc(), other->Hp()});
    return others;
}

float Gait::Progress(const Actor& actor) const {
    const PlayerSettings& settings = PlayerSettings::Instance();
    // The modifier counts for running only. At a result of 0.05, a step takes 20 fixed steps.
    const float speed = walks ? settings.WalkSpeed() : settings.RunSpeed() * modifier;
    return engine::Clock::StepLength * speed * actor.Desc()->_moveSpeed * 0.4f;
}

std::string Gait::ClipName(Actor& actor) const { return walks ? actor.GetWalkAnimation() : actor.GetRunAnimation(); }

// The clips are made for one speed. One that plays goes on from step to step.
void Gait::Play(Actor& actor, engine::Animation::State& clip) const {
    const PlayerSettings& settings = PlayerSettings::Instance();
    const float speed = walks ? settings.WalkSpeed() * 0.9f : settings.RunSpeed() * modifier / 1.9f * 0.81f;
    clip.speed = speed * actor.Desc()->_moveSpeed * 0.3f;
    const bool isMoving = actor.State().IsCurrentState(Unit::States::MOVE);
    // A clip that already plays in the MOVE state is not started again; only its speed, set above,
    // changes.
    if (!isMoving || !actor.Animator()->IsPlaying(clip.Name())) actor.PlayAnimation(clip.Name(), false, 0.1f, true);
}

void Stride::Begin(Actor& actor, GridCell from, Direction dir) {
    GridCell to = from;
    to.Move(dir, 1);
    _start = PlaceOn(actor, from);
    // The difference includes the height, so at progress 0.5 the model is also halfway up a slope.
    _way = PlaceOn(actor, to) - _start;
    actor.SetDir(dir);
}

void Stride::Show(Actor& actor, float progress) const { actor.Host().SetPosition(_start + _way * progress); }
