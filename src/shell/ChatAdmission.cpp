/*
 * Opens the two dialogs that stand before chatting: consent to the chat policy, and the choice of
 * a name. Both return at once; the answer comes later through the callbacks given to the dialog.
 */
#include "shell/ChatAdmission.h"

#include "account/EgoPlayer.h"
#include "core/PlayerSettings.h"
#include "engine/files/Localization.h"
#include "shell/OpenPopup.h"
#include "shell/RulePopup.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

void AskForChatPolicy(SceneManagerBase& manager, engine::Handler<void()> agreed) {
    // Captures the handler by value, since the button is pressed after this function has returned.
    // The consent is stored first, so whatever follows already finds it given.
    const auto agree = [agreed] {
        PlayerSettings::Instance().AgreeChatPolicy();
        agreed();
    };
    OpenPopupWith<RulePopup>(manager, {.smartClose = false}, "RulePopup",
                             RulePopup::Options{.title = Localized("CHATTING_POLICY_AGREEMENT"),
                                                .message = Localized("CHATTING_POLICY_DESC"),
                                                .confirmStr = Localized("AGREE"),
                                                .cancelStr = Localized("CANCEL"),
                                                .confirmCallback = agree});
}

void AskForNickName(SceneManagerBase& manager) {
    // The result of SendToChangeName decides whether the dialog closes; on false it stays open
    // with the text the player typed.
    const auto send = [](AlertPopup& dialog) { return EgoPlayer::Instance().SendToChangeName(dialog.InputText()); };
    manager.ShowAlertPopup({.title = Localized("SETUP_NICKNAME"),
                            .message = Localized("SETUP_NICKNAME_DESC"),
                            .confirmStr = Localized("CONFIRM"),
                            .cancelStr = Localized("CANCEL"),
                            .confirmCallback = send,
                            .useInputField = true});
}
