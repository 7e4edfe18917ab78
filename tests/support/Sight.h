#pragma once

#include <string>

#include "engine/scene/Object.h"

// What a player sees of the screens, worked out without drawing them.

// Why the text of a label can't be seen: it is switched off, clear, off the screen, or under something. Else empty.
std::string WhatHides(const engine::Object& label);
// Its text. The test fails if that is hidden.
const std::string& ReadLabel(const engine::Object& label);

// Every text of a screen can be read, has room and runs into no other, and a finger reaches every button. What is
// scrolled out of its list doesn't count.
void ExpectClear(const engine::Object& screen);

Rect OnScreen(const engine::Object& widget);  // in the units of the UI, from its middle; of a label, its text
