/*
 * Loads the tables in slices over several frames, has them checked and ends the loading scene.
 * LoadAsync is started by StartLoad or NextStep and calls CheckData only when the loader has
 * finished. Success sets COMPLETE, which OnFrame answers with the event that leads on, while each
 * failure ends in a dialog that leads out of the game.
 */
#include "core/ResourceManager.h"
#include "data/store/TableLoader.h"
#include "engine/files/Localization.h"
#include "shell/GlobalPopups.h"
#include "shell/SceneManagerBase.h"
#include "shell/scenes/Loading.h"

using engine::Localized;

engine::Routine Loading::LoadAsync() {
    constexpr float slice = 0.02f;  // the picture keeps moving meanwhile
    Say(Localized("LOADING_TABLES"));
    // Set before the loader does any work, so that damage in the very first table is reported too.
    TableManager::Instance().failed = engine::Bind(this, &Loading::OnTableDamaged);
    TableLoader loader(slice);
    while (loader.Work()) {
        ShowProgress(loader.Progress());
        co_await engine::NextFrame();
    }
    // The loop may also end without the loader having finished. Then nothing is checked, and the
    // scene never reaches COMPLETE.
    if (loader.Finished()) CheckData();
}

// There is no game without its tables.
void Loading::OnTableDamaged(const std::string& message) {
    _manager->ShowAlertPopup({.title = "Exception",
                              .message = message,
                              .confirmStr = Localized("QUIT"),
                              .confirmCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
                              .useBackButton = false});
}

void Loading::CheckData() {
    ShowProgress(1);
    // The check fills in this name, which is shown here and sent along by OnClickContactUsButton.
    _validationDataName.clear();
    if (!TableManager::Instance().CheckDataValidation(_validationDataName)) {
        // OnFrame has no case for this state, so the scene stays where it is and only the dialog
        // leads on.
        _state = State::VALIDATION_FAILED;
        _manager->ShowAlertPopup({.title = Localized("NOTICE"),
                                  .message = "Data validation failed.\n" + _validationDataName,
                                  .confirmStr = Localized("CONTACT_US"),
                                  .cancelStr = Localized("QUIT"),
                                  .confirmCallback = engine::Bind(this, &Loading::OnClickContactUsButton),
                                  .cancelCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
                                  .useBackButton = false});
        return;
    }
    if (engine::Object* logo = _loadingUI ? _loadingUI->Find("Logo") : nullptr) logo->SetActive(false);
    // It stays for the login.
    ResourceManager::Create("Prefab/Spine/loading2", _manager->UIRoot());
    // Comes last, since the next frame already sends the event that leaves this scene.
    _state = State::COMPLETE;
}

void Loading::OnClickContactUsButton() {
    GlobalPopups::OpenCustomerServiceUrl(true, "Data validation failed. " + _validationDataName);
    _manager->ShowAlertPopup(
        {.title = Localized("EXIT"),
         .message = "Thanks for the report.\nSorry for the inconvenience.\nWe are going to fix this bug asap.",
         .confirmStr = Localized("YES"),
         .confirmCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
         .useBackButton = false});
}
