#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/files/BundleStore.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "shell/AlertPopup.h"
#include "shell/SceneBase.h"

// The first scene: from a cold start to known servers and loaded tables. It asks once for the region, asks its entry
// server for the newest version and the way to the game, brings what is new, and loads and tests the tables. Whatever
// goes wrong ends in a dialog with a way on.
class Loading final : public SceneBase {
public:
    void OnStart() override;
    void OnFrame() override;

private:
    MEMBER_ENUM(State, int, INIT = 0, CHECK_PERMISSION, REQUEST_PERMISSION, CHECK_LOCATION, SELECT_SERVER,
                CHECK_VERSION, CHECKING_VERSION, CHECK_VERSION_FAILED, VALIDATION_FAILED, COMPLETE)
    MEMBER_ENUM(RestServerState, int, Normal = 1, Checking = 2, Unusual = 9)
    using VersionData = engine::BundleStore::Entry;

    // Loading.cpp: the region and the version
    void OnCheckLocationFinished();
    void OnSelectServerLocation(int selected);
    void CheckVersion();
    void OnRecvVersion(const Json& reply);
    bool TakeVersion(const Json& reply);  // false when it lacks what the game needs
    bool TakeServers(const Json& reply);
    void ShowUpdate();
    void MoveMarketForUpdate();
    void ShowNotice(const std::string& message);  // and offers to check again
    std::string ServerMessage(int code, const Json& state) const;

    // LoadingBundles.cpp: what came after the installation
    void StartLoad();
    void DownloadVersionFinished(const std::string& text);
    void DownloadVersionFailed(const std::string& error);
    void HandleFirstBundle();
    void DownloadBundle(bool forceDownload);
    void DownloadBundleFailed(const std::string& error);
    engine::Routine LoadBundle();
    void LoadBundleFinished(std::shared_ptr<engine::Bundle> bundle);
    void NextStep();
    void OnBundleDamaged(const std::string& error);
    void OfferRetry(const std::string& problem, AlertPopup::Callback retry);

    // LoadingTables.cpp
    engine::Routine LoadAsync();
    void OnTableDamaged(const std::string& message);
    void CheckData();
    void OnClickContactUsButton();

    // The screen; each of its parts may be missing.
    void FindScreen();
    void Say(const std::string& text);
    void ShowProgress(float part);

    State _state = State::INIT;
    int _downloadVersionCount = 0;  // how often the list of the bundles didn't come
    std::vector<VersionData> _newBundleCollection;
    std::vector<int> _bundleIndices;  // of those that must be downloaded
    int _current = 0;
    std::vector<std::shared_ptr<engine::Bundle>> _loadedBundles;  // they are used when all are there: none is older
    std::string _validationDataName;

    engine::Ref<engine::Object> _loadingUI;
    engine::Ref<ui::Label> _infoLabel, _downloadLabel, _loadingLabel;
    engine::Ref<ui::ProgressBar> _loadingProgressBar;
};
