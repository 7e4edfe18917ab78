/*
 * Each frame this compares twelve spots around the speaker by how much of the bubble would leave
 * the screen or cover something, and takes the least harmful. Setup has to come first, since it
 * names the speaker and settles whether the line may be dropped. Rectangles are compared in the
 * space of the bubble's parent, with y growing upwards. Only the chosen spot is remembered between
 * frames; the result goes out as an offset for UIFollowTarget and a position and turn of the tail.
 */
#include "stage/hud/BubblePlace.h"

#include <algorithm>
#include <array>

#include "data/battle/ActorDescriptor.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "stage/StageInstance.h"
#include "stage/hud/UIFollowTarget.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(BubblePlace);

constexpr float TAIL_LENGTH = 20, SHORT_TAIL = 8, TAIL_FROM_CORNER = 36;
constexpr float NAME_HEIGHT = 30;     // of the bar and the name above a head
constexpr float FIGURE_WIDTH = 0.8f;  // of its height
constexpr float HARMLESS = 0.01f;     // of a bubble: so much of it may lie on something else
constexpr Rect EVERYWHERE{-5000, -5000, 10000, 10000};

// Above the speaker and below, in the middle and as far to each side as the tail allows, and the same a little nearer;
// the best first.
std::array<Rect, 12> PlacesAround(const Rect& speaker, vec2 size, const Rect& screen) {
    // A side place keeps the speaker's middle 36 units inside the bubble's edge: at a width of 200
    // the shift is 64. A bubble of 72 or less doesn't shift at all.
    const float middle = speaker.x + speaker.width / 2, aside = std::max(size.x / 2 - TAIL_FROM_CORNER, 0.f);
    std::array<Rect, 12> places;
    auto place = places.begin();
    for (const float tail : {TAIL_LENGTH, SHORT_TAIL})
        for (const float y : {speaker.y + speaker.height + tail, speaker.y - tail - size.y})
            for (const float shift : {0.f, -aside, aside}) {
                // The left edge is applied last, so a bubble wider than the screen starts there.
                // The height isn't corrected; a place that sticks out above or below pays for it
                // in harm.
                const float x = std::min(middle + shift - size.x / 2, screen.x + screen.width - size.x);
                *place++ = {std::max(x, screen.x), y, size.x, size.y};
            }
    return places;
}

}  // namespace

void BubblePlace::Setup(Actor& speaker) {
    _speaker = &speaker;
    const StageInstance& stage = *speaker.CurrentStage();
    _mustBeRead = &speaker == stage.Player() || speaker.IsBoss() || stage.IsPub() || stage.IsEventMode() ||
                  stage.IsEventPlayMode();
}

void BubblePlace::OnFrame() {
    const auto* follow = Host().Get<UIFollowTarget>();
    const ui::Root* root = Host().GetInParents<ui::Root>();
    if (!_speaker || !_speaker->CurrentStage() || !root || !follow->gameCamera || !follow->uiCamera) return;

    const vec2 whole(root->Width(), root->Height());
    const Rect screen = ui::Placed({-whole.x / 2, -whole.y / 2, whole.x, whole.y}, root->Host(), *Host().Parent());
    const Rect speaker = FigureOf(*_speaker), bubble = Host().Get<ui::Widget>()->LocalRect();
    Rect named = speaker;
    // This raises only the places above. MoveTo still gets the plain figure, so its offset counts
    // from the real head.
    if (_speaker->CurrentStage()->IsPub() || !_mustBeRead) named.height += NAME_HEIGHT;
    const auto places = PlacesAround(named, {bubble.width, bubble.height}, screen);
    const std::vector<Rect> obstacles = Obstacles();
    // The share of the bubble that is lost, where obstacles that overlap each other count twice.
    // Anything up to 0.01 counts as 0.01, so trifles tie and min_element returns the earlier,
    // better place.
    const auto harm = [&](const Rect& place) {
        const float area = place.width * place.height;
        float lost = area - ui::Overlap(place, screen);
        for (const Rect& obstacle : obstacles) lost += ui::Overlap(place, obstacle);
        return std::max(lost / area, HARMLESS);
    };

    const auto best = std::ranges::min_element(places, {}, harm);
    // With the best at 0.01, a present place at 0.015 is kept and one at 0.03 is left.
    if (harm(*best) < harm(places[_side]) - HARMLESS) _side = best - places.begin();  // it doesn't hop for a trifle
    MoveTo(places[_side], speaker);
    if (!_mustBeRead && harm(*best) > HARMLESS) Host().SetActive(false);
}

// Among equals, whoever spoke first keeps the place.
bool BubblePlace::GivesWayTo(const BubblePlace& other) const {
    // When only one of the two must be read, the other makes room and the important one ignores
    // it.
    return _mustBeRead == other._mustBeRead ? ui::StandsBefore(other.Host(), Host()) : other._mustBeRead;
}

Rect BubblePlace::OnPanel(const engine::Object& widget) const {
    const auto* label = widget.Get<ui::Label>();
    return ui::Placed(label ? label->TextRect() : widget.Get<ui::Widget>()->LocalRect(), widget, *Host().Parent());
}

Rect BubblePlace::FigureOf(const Actor& actor) const {
    const UIFollowTarget& follow = *Host().Get<UIFollowTarget>();
    const vec2 feet = follow.PlaceOf(actor.Host().Position());
    const vec2 head = follow.PlaceOf(actor.Host().Position() + vec3(0, actor.Desc()->_hudPositionY, 0));
    const float height = std::abs(head.y - feet.y), width = height * FIGURE_WIDTH;
    return {head.x - width / 2, head.y - height, width, height};
}

std::vector<Rect> BubblePlace::Obstacles() const {
    const StageInstance& stage = *_speaker->CurrentStage();
    std::vector<Rect> obstacles;
    // A hero or boss who speaks is in the list too. That costs nothing, as each place begins at
    // least 8 units above or below the figure.
    for (const auto& unit : stage.Units())
        if (unit && unit->IsAlive() && (unit == stage.Player() || unit->IsBoss())) obstacles.push_back(FigureOf(*unit));

    for (const auto& sibling : Host().Parent()->Children()) {
        const auto* other = sibling->Get<BubblePlace>();
        if (!other || other == this || !other->Running() || !GivesWayTo(*other)) continue;
        const ui::Widget& bubble = *sibling->Get<ui::Widget>();
        const vec3 foot = sibling->LocalPosition();  // at its full size, though it may still be growing
        if (bubble.Alpha() <= 0) continue;
        obstacles.push_back({foot.x - bubble.Width() / 2, foot.y, bubble.Width(), bubble.Height()});
        // Reached only if neither line must be read. The whole bubble then counts as lost wherever
        // it goes, and OnFrame switches it off.
        if (!other->_mustBeRead) return {EVERYWHERE};  // one of the rabble at a time
    }

    if (!stage.StageUI()) return obstacles;
    const int depth = Host().GetInParents<ui::Panel>()->Depth();
    const engine::Object* joystick = stage.StageUI()->Find("ControlPanel/SmartBackground");
    for (const ui::Widget* widget : stage.StageUI()->GetAllInChildren<ui::Widget>()) {
        const auto* sprite = dynamic_cast<const ui::Sprite*>(widget);
        const ui::Panel& panel = *widget->GetPanel();
        // A sprite without a name has no picture, so it takes no room.
        const bool drawn = widget->IsVisible() && (!sprite || !sprite->Name().empty());
        const bool liesAbove = !panel.behind || panel.Depth() > depth;
        const bool stays = !joystick || !widget->Host().IsInside(*joystick);  // that one comes and goes with the finger
        if (drawn && liesAbove && stays) obstacles.push_back(OnPanel(widget->Host()));
    }
    return obstacles;
}

void BubblePlace::MoveTo(const Rect& place, const Rect& speaker) {
    const vec2 foot(place.x + place.width / 2, place.y),
        head(speaker.x + speaker.width / 2, speaker.y + speaker.height);
    Host().Get<UIFollowTarget>()->offset = foot - head;

    const bool above = foot.y > head.y;
    // The same 36 units as in PlacesAround, so the tail can still point at the head after a shift
    // to the side, but never slides past the corner.
    const float reach = std::max(place.width / 2 - TAIL_FROM_CORNER, 0.f);
    engine::Object& tail = Part("Tail");
    tail.SetLocalPosition({std::clamp(head.x - foot.x, -reach, reach), above ? 0 : place.height, 0});
    tail.SetLocalAngles({0, 0, above ? 0 : 180});
}
