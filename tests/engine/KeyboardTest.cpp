/*
 * Replays the events that different input methods cause and checks which text ends up in a focused
 * field. A case is one string of words, which Tell turns into raw keys, SDL events and ends of
 * frames. Raw keys and SDL's events reach the keyboard through separate calls, so a press may
 * arrive by both ways or by one alone. The order of the words matters, since it is the order of
 * arrival.
 */
#include "engine/draw/Keyboard.h"

#include <SDL.h>

#include <sstream>

#include "engine/ui/Controls.h"
#include "support/UiWorld.h"

extern "C" unsigned long XStringToKeysym(const char* name);  // X11's headers make macros of everyday words

namespace keyboard_test {

class Keyboards : public UiWorld {
protected:
    // In the order in which a desktop tells of them:
    //     a    a key goes down        a!   and SDL hears of it: no input method has used it
    //     a?   only SDL does          'a   text, typed by the key before it or handed over by an input method
    //     [a   what is composed       |    the end of the frame
    void Tell(const std::string& events) {
        std::istringstream in(events);
        for (std::string word; in >> word;) {
            SDL_Event event{};
            if (word[0] == '\'') {
                event.type = SDL_TEXTINPUT;
                // Blanks separate the words, so a lone ' stands for a typed space.
                SDL_strlcpy(event.text.text, word == "'" ? " " : word.c_str() + 1, sizeof event.text.text);
                keyboard.Take(event);
            } else if (word[0] == '[') {
                event.type = SDL_TEXTEDITING;
                // A lone [ passes an empty text: nothing is being composed any more.
                SDL_strlcpy(event.edit.text, word.c_str() + 1, sizeof event.edit.text);
                keyboard.Take(event);
            } else if (word[0] == '|') {
                // The exchange empties held, so a key is released once. Texts after a key arrive
                // while it is still down.
                TellKey(std::exchange(held, ""), false);
                keyboard.EndFrame();
                Pass(0.4f);
            } else {
                // The key before goes up first, so no two keys are down together. At the first
                // word held is empty and TellKey returns at once.
                TellKey(std::exchange(held, word), false);
                TellKey(word, true);
            }
        }
    }
    void TellKey(std::string name, bool isDown) {
        if (name.empty()) return;
        const bool isHeard = name.back() == '!', isAlone = name.back() == '?';
        if (isHeard || isAlone) name.pop_back();
        // Shift and Alt get the bits that X11's modifier masks use.
        const unsigned modifiers = name.starts_with("Shift+") ? 1 : name.starts_with("Alt+") ? 8 : 0;
        // Without a plus sign find gives npos, and npos + 1 wraps to 0, so nothing is cut. "Alt+x"
        // loses 3 + 1 characters and becomes "x".
        name.erase(0, name.find('+') + 1);
        // For a key marked with ? the press comes through SDL alone, but its release is told raw
        // as well.
        if (!isAlone || !isDown) keyboard.TakeRaw(XStringToKeysym(name.c_str()), modifiers, isDown);
        SDL_Event event{};
        event.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.keysym.mod = modifiers == 8 ? KMOD_LALT : KMOD_NONE;
        // SDL names the keypad's keys otherwise than X11. KP_Home, the one used here, is on the 7.
        event.key.keysym.sym = SDL_GetKeyFromName(name.starts_with("KP_") ? "Keypad 7" : name.c_str());
        if (isHeard || isAlone) keyboard.Take(event);
    }
    std::string held;
    engine::Keyboard keyboard;
};

TEST_F(Keyboards, TypeWhatWasTypedWhateverTheInputMethodMakesOfIt) {
    auto& field = *Show(R"(<panel><input name="Field" size="1000 56"/></panel>)").Find("Field")->Get<ui::InputField>();
    // In the first case "ab" is typed, Left steps before the b, BackSpace deletes the a and c is
    // put in its place. The x typed with Alt adds nothing, and after Home the d lands in front:
    // "dcb".
    const struct {
        const char *method, *events, *text;
    } cases[] = {
        {"none", "a! 'a b! 'b Left! BackSpace! c! 'c | Alt+x! 'x KP_Home! d! 'd |", "dcb"},
        {"Xlib's accents", "a! 'a dead_acute? | e? | VoidSymbol 'é | dead_acute? | BackSpace? |", "aé"},
        {"ibus-hangul", "g [ㅎ k [하 | space [ '하 [ [ | space [ [ | 1 [ [ | Left [ [ | g [ㅎ |", "하  ㅎ1"},
        {"ibus-hangul, all at once",
         "g k s r m f space 1 BackSpace 2 space d "
         "[ㅎ [하 [한 [ '한 [ㄱ [그 [글 [ '글 [ [ [ [ [ [ [ [ [ [ [ㅇ |",
         "한글 2 ㅇ"},
        {"ibus-hangul, into a letter", "a! 'a | g k BackSpace BackSpace BackSpace s [ㅎ [하 [ㅎ [ [ [ㄴ |", "ㄴ"},
        {"ibus-hangul, to Latin", "g [ㅎ | Shift+space [ 'ㅎ [ | x! 'x | Shift+space [ |", "ㅎx"},
        {"ibus-hangul, a Hanja", "g k s [ㅎ [하 [한 | F9 [한 | 1 [ '韓 [ | space [ [ |", "韓 "},
        {"fcitx5-hangul", "g [ㅎ k [하 | question! '? '하 [ | g [ㅎ k [하 | Left! '하 [ | g [ㅎ |", "하?ㅎ하"},
        {"fcitx5-hangul, all at once", "g k space! ' 1! '1 g k [ㅎ [하 '하 [ [ [ㅎ [하 |", "하 1하"},
        {"ibus-libpinyin", "n i space 1! '1 n i space [年 [你 '你 [ [年 [你 '你 [ |", "你1你"},
        {"ibus-chewing", "s u 3 1 [ㄋ [ㄋ [ㄋㄧ [你 [你ㄅ | Return [ '你ㄅ [ 1 [ㄅ |", "你ㄅㄅ"},
        {"ibus-m17n", "v [v i [ [v [vi space! ' [ [vi [ 'vi [ | 1! '1 |", "vi 1"},
        {"ibus-m17n, all at once", "v i space! ' n space! ' [v [ [v [vi [ [vi [ 'vi [ [n [ [n [ 'n [ |", "vi n "},
        {"SDL 3", "[ㅎ | [ | Alt+x? | [ㅎ | [하 | [ Alt+x? |", "하"},
        {"nabi", "g? | BackSpace? | a? 'ㅁ | BackSpace? | BackSpace | b? 'ㅠ |", "ㅠ"},
    };
    for (const auto& [method, events, text] : cases) {
        SCOPED_TRACE(std::string(method) + ": " + events);
        field.SetText("");
        field.SetFocus(true);
        // A new keyboard forgets what the case before left behind. The fixture's held is not reset
        // here, so each string of events has to end with |, which releases the last key.
        keyboard = {};
        Tell(events);
        EXPECT_EQ(field.Text(), text);
    }
}

}  // namespace keyboard_test
