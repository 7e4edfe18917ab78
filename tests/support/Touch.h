#pragma once

#include <string_view>

#include "engine/scene/Object.h"

// What a player does with one finger. Each gesture takes a few frames, in which the game goes on. The object is given
// by its name or path, as for Scene::Find ("AlertPopup(Clone)/Background/ConfirmButton"). It must be in sight, and
// nothing may lie over it: else the test fails and says what does.

void Tap(std::string_view path);
void Tap(engine::Object& object);
void Hold(std::string_view path, float seconds = 0.7f);            // long enough for a long press
void Drag(std::string_view path, vec2 way, float seconds = 0.4f);  // from the middle of the object; in UI units

engine::Object* TopScreen();  // the popup that lies over all others; none when there is none

// Tap by tap and step by step, for what the others don't do.
struct Finger {
    static vec2 MiddleOf(const engine::Object& object);  // on the screen
    static void Down(vec2 screen);
    static void MoveTo(vec2 screen);
    static void Up();
};
