#pragma once

#include <string>

#include "shell/PopupBase.h"

class StageInstance;
namespace ui {
class InputField;
}

// The developers' console: one line for a command like "/setgold 100". The Return key opens it; the chat and the debug
// panel hand it lines, too. It ignores them all unless this is a test build. docs/tools.md lists the commands.
class ConsolePopup final : public PopupBase {
public:
    static constexpr const char* REQUEST_FIND_ITEM = "REQUEST_FIND_ITEM";  // on the bus, for the viewers: "itemId"

    static void Describe(engine::ClassInfo& as);

    void ExecuteConsoleCommand(std::string consoleCommand);

    // What commands for a stage act on: the floor on which the key last opened the console, as long as that lasts.
    StageInstance* CurrentStageInstance() const;
    void SetCurrentStageInstance(StageInstance* stage);
    std::string InputText() const;

    bool Reusable() const override { return true; }
    void OnCreate() override;
    void OnEnable() override;

private:
    void ProcessConsoleCommand();

    engine::Ref<ui::InputField> _input;
    engine::Ref<StageInstance> _currentStage;
};
