#pragma once

#include <string>

#include "engine/scene/Object.h"
#include "engine/ui/Pointer.h"

// A place to tap on the map of the world or of a town: a town, a dungeon or a shop, with its name and the mark of a
// quest that leads there.
class SpotUI final : public engine::Component {
public:
    static constexpr const char* MAIN_QUEST_ICON = "icon_main";

    // From the record of a town, a dungeon or a shop.
    template <class Place>
    void Setup(const Place& place) {
        Show(place._id, place._name, place._sprite, {place._x, place._y}, {place._width, place._height});
    }
    int Id() const { return _id; }

    void ShowQuest(const std::string& icon);  // empty: no quest leads here
    bool HasMainQuestOutOfSight() const;

private:
    void Show(int id, const std::string& nameKey, const std::string& sprite, vec2 place, vec2 size);

    int _id = 0;
};

// The name of a spot, which may be longer than its picture is wide: touched there, the spot feels it, and none that
// lies beneath.
class SpotName final : public engine::Component, public ui::Touchable {
public:
    void OnPress(bool pressed) override;
    void OnClick() override;
    void OnHover(bool over) override;
};
