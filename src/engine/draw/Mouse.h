#pragma once

struct SDL_MouseButtonEvent;

namespace engine {

// The buttons of the mouse. One that is let go while the window is out of sight, minimised or on another workspace,
// often does so unheard. Then SDL takes it for held, and swallows the next press.
class Mouse {
public:
    void Take(const SDL_MouseButtonEvent& event);
    void LetGo();                // for the game: the player turns to another window, and may hold them all the same
    void EndFrame(bool isSeen);  // after the window's events

private:
    struct Button {
        bool isDown = false;
        bool isDoubted = false;  // the last frame ended with another state: what tells of it may have been on its way
    };
    void Press(int button, bool isDown);

    Button _buttons[3];  // as Input counts them
};

}  // namespace engine
