#pragma once

#include "actors/Actor.h"
#include "actors/CellGroup.h"
#include "engine/scene/Animation.h"

// What all that moves an actor has in common. Its cell changes at once; the model follows.

// Where the model belongs when the actor is on that cell, and back there with it.
vec3 PlaceOn(const Actor& actor, GridCell cell);
void StandOnCell(Actor& actor);

// Everybody else on the floor, for a search of ways.
std::vector<AStarAlgorithm::Occupant> OthersThan(const Actor& actor);

// How fast an actor goes, and how that looks.
struct Gait {
    static constexpr float DIAGONAL = 0.74536115f;  // the hero takes longer for a diagonal step

    bool walks = true;   // or runs
    float modifier = 1;  // of what lets it run faster or slower

    float Progress(const Actor& actor) const;  // of a step, in one fixed step of time
    std::string ClipName(Actor& actor) const;
    void Play(Actor& actor, engine::Animation::State& clip) const;
};

// The way of a model to the next cell.
class Stride {
public:
    void Begin(Actor& actor, GridCell from, Direction dir);  // turns it, too
    void Show(Actor& actor, float progress) const;           // beyond 1 the model goes past the cell
    bool IsDiagonal() const { return _way.x != 0 && _way.z != 0; }

private:
    vec3 _start{0}, _way{0};
};
