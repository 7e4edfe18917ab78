#include "shell/ChatAdmission.h"

#include "account/EgoPlayer.h"
#include "core/ResourceManager.h"
#include "engine/files/Localization.h"
#include "shell/RulePopup.h"
#include "shell/SceneManagerBase.h"

using engine::Localized;

void AskForChatPolicy(SceneManagerBase& manager, engine::Handler<void()> agreed) {
    engine::Object* popup = ResourceManager::Create("Prefab/UI/Popup/RulePopup", manager.UIRoot());
    if (!popup) return;
    const auto agree = [agreed] {
        EgoPlayer::Instance().AgreeChatPolicy();
        agreed();
    };
    popup->Get<RulePopup>()->Setup({.title = Localized("CHATTING_POLICY_AGREEMENT"),
                                    .message = Localized("CHATTING_POLICY_DESC"),
                                    .confirmStr = Localized("AGREE"),
                                    .cancelStr = Localized("CANCEL"),
                                    .confirmCallback = agree});
    manager.PushModal(popup, {.smartClose = false});
}

void AskForNickName(SceneManagerBase& manager) {
    const auto send = [](AlertPopup& dialog) { return EgoPlayer::Instance().SendToChangeName(dialog.InputText()); };
    manager.ShowAlertPopup({.title = Localized("SETUP_NICKNAME"),
                            .message = Localized("SETUP_NICKNAME_DESC"),
                            .confirmStr = Localized("CONFIRM"),
                            .cancelStr = Localized("CANCEL"),
                            .confirmCallback = send,
                            .useInputField = true});
}
