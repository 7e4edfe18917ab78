#pragma once

#include <vector>

#include "engine/scene/Object.h"

class Actor;

// Finds room for a speech bubble around its speaker: on the screen, and off the hero, the bosses, other bubbles and
// what the stage's screen shows. In a fight, words that find none are dropped, unless they are the hero's or a boss's.
class BubblePlace final : public engine::Component {
public:
    void Setup(Actor& speaker);
    void OnFrame() override;

private:
    bool GivesWayTo(const BubblePlace& other) const;
    Rect OnPanel(const engine::Object& widget) const;
    Rect FigureOf(const Actor& actor) const;
    std::vector<Rect> Obstacles() const;
    void MoveTo(const Rect& place, const Rect& speaker);

    engine::Ref<Actor> _speaker;
    bool _mustBeRead = true;
    std::size_t _side = 0;  // the one that it has taken
};
