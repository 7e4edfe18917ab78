/*
 * Passes button events on to the input, and compares the state kept here with SDL's and the
 * system's at the end of each frame, to make up for presses and releases that no event told of.
 */
#include "engine/draw/Mouse.h"

#include <SDL.h>

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/Input.h"

namespace engine {

namespace {

// The position in this list is the number the input gets; other buttons are ignored.
constexpr int mouseButtons[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE};

}  // namespace

void Mouse::Take(const SDL_MouseButtonEvent& event) {
    const auto found = std::ranges::find(mouseButtons, event.button);
    if (found == std::end(mouseButtons)) return;
    const int button = static_cast<int>(found - mouseButtons);
    const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
    if (!isDown && !_buttons[button].isDown) Press(button, true);  // that was swallowed
    Press(button, isDown);
}

// Leaves _buttons as they are: the real release, when it comes, is then not taken for the end of a
// swallowed press.
void Mouse::LetGo() {
    for (int i = 0; i < 3; ++i)
        if (_buttons[i].isDown) Input::Current().Press(i, false);
}

void Mouse::EndFrame(bool isSeen) {
    const Uint32 heard = SDL_GetMouseState(nullptr, nullptr),
                 real = heard ? SDL_GetGlobalMouseState(nullptr, nullptr) : 0;
    for (int i = 0; i < 3; ++i) {
        const Uint32 mask = SDL_BUTTON(mouseButtons[i]);
        const bool isDown = real & mask;
        // What is pressed elsewhere is none of the game's business.
        const bool isWrong =
            heard & mask && isDown != _buttons[i].isDown && (!isDown || (isSeen && SDL_GetMouseFocus()));
        // Acts only when two frames in a row disagree, which gives a late event one frame to
        // arrive. Press then clears the doubt.
        if (std::exchange(_buttons[i].isDoubted, isWrong) && isWrong) Press(i, isDown);
    }
}

void Mouse::Press(int button, bool isDown) {
    _buttons[button] = {.isDown = isDown};
    Input::Current().Press(button, isDown);
}

}  // namespace engine
