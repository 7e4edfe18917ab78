/*
 * Turns a typed or handed-over line into words and runs it as a console command.
 * ProcessConsoleCommand feeds the input field's text into the same ExecuteConsoleCommand that
 * outside callers use, so the test-build check covers both ways in.
 */
#include "tools/console/ConsolePopup.h"

#include "core/GlobalConfiguration.h"
#include "core/StringHelper.h"
#include "engine/ui/Controls.h"
#include "stage/StageInstance.h"
#include "tools/console/Command.h"

REGISTER_COMPONENT(ConsolePopup);

void ConsolePopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("ExecuteConsoleCommand", &ConsolePopup::ExecuteConsoleCommand)
        .Method("ProcessConsoleCommand", &ConsolePopup::ProcessConsoleCommand);
}

void ConsolePopup::ExecuteConsoleCommand(std::string consoleCommand) {
    if (!GlobalConfiguration::IsTesting()) return;
    // The words are views into this method's own copy of the line, so a command that answers later
    // must copy what it needs.
    console::Run({.words = StringHelper::Split(consoleCommand, " "), .stage = _currentStage, .console = *this});
}

StageInstance* ConsolePopup::CurrentStageInstance() const { return _currentStage; }
void ConsolePopup::SetCurrentStageInstance(StageInstance* stage) { _currentStage = stage; }
std::string ConsolePopup::InputText() const { return _input ? _input->Text() : ""; }

// OnEnable uses _input unchecked, so this has to run first.
void ConsolePopup::OnCreate() { _input = &Part<ui::InputField>("InputField"); }

void ConsolePopup::OnEnable() {
    _input->SetText("");
    _input->SetFocus(true);
    PopupBase::OnEnable();
}

void ConsolePopup::ProcessConsoleCommand() {
    ExecuteConsoleCommand(InputText());
    Close();
}
