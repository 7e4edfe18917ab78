#pragma once

#include <string>

#include "core/StringHelper.h"
#include "engine/Input.h"
#include "engine/files/Settings.h"
#include "engine/ui/Label.h"
#include "support/Sight.h"
#include "support/SignedIn.h"
#include "tools/console/Command.h"

// A player of a test build, at the keyboard.
class Tester : public SignedIn {
protected:
    Tester() { SetTesting(true); }
    static void SetTesting(bool on) { engine::Settings::Current().Set("testing", on ? "1" : "0"); }

    void PressReturn() {
        engine::Input::Current().Press(engine::Key::Return, true);
        engine::Input::Current().Press(engine::Key::Return, false);
        Pass(0.1f);
    }
    // Into the console. What the game says to it, once the server has answered.
    std::string Enter(const std::string& line) {
        manager->ShowMessage("");
        PressReturn();
        engine::Input::Current().Type(line);
        PressReturn();
        Settle();
        return Said();
    }
    // As the chat hands a line over.
    void Hand(const std::string& line) { manager->ConsolePopup()->Send("ExecuteConsoleCommand", line); }

    std::string Said() const { return TextOf("MessagePopup/Label"); }
    std::string TextOf(const std::string& path) const { return ReadLabel(manager->UIRoot()->Part(path)); }
    bool IsOpen(const std::string& popup) const { return manager->UIRoot()->Find(popup + "(Clone)"); }
};

// Each command, with numbers that name nothing.
inline void TryAllCommands(engine::Object& console) {
    for (const console::Command* command : console::AllCommands()) {
        const std::string name(StringHelper::Split(command->names, " ").front());
        if (name == "/recordrequests" || name == "/enterspot") continue;
        const char* arguments[] = {"", " -7", " -7 -7"};
        EXPECT_NO_THROW(console.Send("ExecuteConsoleCommand", name + arguments[command->words.least - 1])) << name;
    }
}
