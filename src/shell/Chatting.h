#pragma once

#include <string>

#include "engine/scene/Object.h"
#include "engine/ui/Controls.h"
#include "shell/AlertPopup.h"

class CustomEvent;
class GameServer;
class SceneManagerBase;

// The chat of a town or of the pub: the last lines above the chat button, and all that are kept while the player
// writes. The scene makes one when it is set up, and gives it the three parts of its screen (Prefab/UI/Chat…).
class Chatting final : public engine::Target {
public:
    static constexpr const char* RECEIVE_CHAT_MESSAGE = "RECEIVE_CHAT_MESSAGE";  // "name", "message", "recent"

    void Setup(SceneManagerBase& manager, engine::Object& hud, engine::Object& hudExt, engine::Object& chatButton);
    void Cleanup(bool disconnect);  // the connection and the lines usually stay, for the next scene

private:
    void InvalidateChatUI();
    void ShowLastLines();
    void ShowMode();
    void OnDeviceOrientationChanged(CustomEvent& event);

    void OnClickChatButton();
    void AskForName();

    void ProcessChatMessage();
    bool Say(const std::string& text);  // false while nobody could hear it
    bool IsBanned() const;
    bool IsRepetition(const std::string& text) const;

    engine::Ref<SceneManagerBase> _manager;
    engine::Ref<engine::Object> _chatHUD, _chatHUDExt, _chatButton;
    engine::Ref<ui::InputField> _chatInput;
    engine::Ref<GameServer> _gameServer;
    bool _chatMode = false;  // the player writes
    std::string _lastChat;
};
