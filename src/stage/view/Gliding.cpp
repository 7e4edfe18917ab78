/*
 * Blends positions between fixed steps. BeforeStep puts everybody back on their true place and
 * notes it, AfterStep keeps those who moved, and Show may then run many times until the next step.
 */
#include "stage/view/Gliding.h"

#include "actors/SimultaneousTurnSystem.h"
#include "stage/Places.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

void Gliding::BeforeStep(const SimultaneousTurnSystem& floor) {
    // An object that no longer stands where Show left it was moved by someone else, and that place
    // is respected.
    for (const Way& way : _ways)
        if (way.object && way.object->LocalPosition() == way.shown) way.object->SetLocalPosition(way.to);
    _ways.clear();
    const auto add = [this](const auto& actors) {
        for (const auto& actor : actors)
            if (actor) _ways.push_back({&actor->Host(), actor->Host().LocalPosition()});
    };
    add(floor.Units());
    add(floor.Gimmicks());
}

void Gliding::AfterStep() {
    std::erase_if(_ways, [](Way& way) {
        if (!way.object) return true;
        way.to = way.shown = way.object->LocalPosition();
        return way.to == way.from || glm::distance(way.from, way.to) > TILE_SIZE;  // that was no step, but a leap
    });
}

// With from at x 0 and to at x 2, a part of 0.25 shows x 0.5.
void Gliding::Show(float part) {
    for (Way& way : _ways) {
        if (!way.object || way.object->LocalPosition() != way.shown) continue;
        way.shown = glm::mix(way.from, way.to, part);
        way.object->SetLocalPosition(way.shown);
    }
}
