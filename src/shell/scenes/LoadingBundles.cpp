/*
 * Brings the bundles up to date and hands them to the resource manager before the tables are
 * loaded. DownloadVersionFinished compares the fetched list with the records in the preferences
 * and asks the player before a download. After that NextStep walks through the whole list:
 * DownloadBundle fetches what is new, LoadBundle opens it, LoadBundleFinished remembers it and
 * calls NextStep again. All of them work on the entry that _current points to, so only one bundle
 * may be under way at a time. What has been loaded is registered only after the last one.
 */
#include <nlohmann/json.hpp>

#include "core/JsonHelper.h"
#include "core/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/files/Bundle.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "shell/SceneManagerBase.h"
#include "shell/scenes/Loading.h"

using engine::BundleStore;
using engine::Localized;

namespace {

bool ReadNumber(const Json& object, std::string_view name, std::uint32_t& out) {
    std::int64_t number;
    // Negative numbers and those above 4294967295 are refused here, as the cast would silently
    // turn them into other ones.
    if (!JsonHelper::GetLongField(object, name, number) || !std::in_range<std::uint32_t>(number)) return false;
    out = static_cast<std::uint32_t>(number);
    return true;
}

bool Read(const Json& object, BundleStore::Entry& out) {
    return JsonHelper::GetStringField(object, "bundleName", out.bundleName) && BundleStore::IsName(out.bundleName) &&
           ReadNumber(object, "version", out.version) && ReadNumber(object, "crc", out.crc) &&
           ReadNumber(object, "bytes", out.bytes);
}

// False when a part of it can't be read: half of what is new is worse than none.
bool Read(const std::string& text, std::vector<BundleStore::Entry>& out) {
    const Json list = JsonHelper::Parse(text);
    const Json* bundles;
    if (!JsonHelper::GetArrayField(list, "bundles", bundles)) return false;
    // The entries are read in place, so after a false the output is half filled and mustn't be
    // used. An empty list is valid and leads straight on to the tables.
    out.resize(bundles->size());
    for (std::size_t i = 0; i < out.size(); ++i)
        if (!Read((*bundles)[i], out[i])) return false;
    return true;
}

// What is remembered of a bundle that was loaded.
constexpr const char* RECORD = "ASSETBUNDLE_";
std::string KeyOf(const BundleStore::Entry& bundle) { return RECORD + bundle.bundleName; }

bool IsNeedDownload(const BundleStore::Entry& bundle) {
    BundleStore::Entry known;
    const std::string text = engine::Preferences::Current().GetString(KeyOf(bundle));
    // With exceptions switched off, parse turns unreadable text into a discarded value, which Read
    // refuses, so a broken record simply means a new download. The test is for a difference, not
    // for a higher version.
    return !Read(Json::parse(text, nullptr, false), known) || known != bundle;
}

// The names of the fields must be those that Read expects, because IsNeedDownload reads the record
// with it. This is called only after a bundle has been loaded, so one that was fetched but
// couldn't be opened isn't taken for known.
void Remember(const BundleStore::Entry& bundle) {
    const Json record = {
        {"bundleName", bundle.bundleName}, {"version", bundle.version}, {"crc", bundle.crc}, {"bytes", bundle.bytes}};
    engine::Preferences::Current().SetString(KeyOf(bundle), record.dump());
}

void ForgetAllBut(const std::vector<BundleStore::Entry>& listed) {
    BundleStore::Current().KeepOnly(listed);
    engine::Preferences& preferences = engine::Preferences::Current();
    // The records go together with the bundles. If one were left behind, a bundle that returns to
    // the list later would count as present.
    for (const std::string& key : preferences.Keys(RECORD))
        if (std::ranges::find(listed, key, KeyOf) == listed.end()) preferences.Delete(key);
}

std::string Named(const char* key, const std::string& name) {
    std::string text = Localized(key);
    const auto at = text.find("@1");
    return at == text.npos ? text : text.replace(at, 2, name);
}

}  // namespace

void Loading::StartLoad() {
    BundleStore& store = BundleStore::Current();
    // Without addresses nothing can be fetched, and the tables are loaded from what is there.
    if (store.AddressCount() == 0) {
        Run(LoadAsync());
        return;
    }
    Say(Localized("LOADING_CHECKING"));
    store.DownloadList(engine::Bind(this, &Loading::DownloadVersionFinished),
                       engine::Bind(this, &Loading::DownloadVersionFailed));
}

void Loading::DownloadVersionFailed(const std::string& error) {
    // Each address gets a try before the player is bothered: with three of them, two failures
    // start over at once and the third opens the dialog. The counter isn't set back, so after that
    // each failure opens it directly.
    if (++_downloadVersionCount < BundleStore::Current().AddressCount()) return StartLoad();
    engine::log::Error("DownloadVersionFailed! error=" + error);
    OfferRetry(Localized("NETWORK_ERROR"), engine::Bind(this, &Loading::StartLoad));
}

void Loading::DownloadVersionFinished(const std::string& text) {
    Say("");
    if (!Read(text, _newBundleCollection)) {
        // The download itself went well and only its content is bad, so the store has to be told
        // to move on before the list is asked for again.
        BundleStore::Current().AskTheNextAddress();
        return DownloadVersionFailed("the list of the bundles is damaged");
    }
    // Only now, with the list read completely, may old bundles be thrown away; half a list would
    // cost some that are still needed.
    ForgetAllBut(_newBundleCollection);
    // A retry comes through here again, so the indices of the last run have to go.
    _bundleIndices.clear();
    // A double, because the sum of several 32-bit sizes may not fit into 32 bits.
    double bytes = 0;
    for (std::size_t i = 0; i < _newBundleCollection.size(); ++i) {
        if (!IsNeedDownload(_newBundleCollection[i])) continue;
        _bundleIndices.push_back(static_cast<int>(i));
        bytes += _newBundleCollection[i].bytes;
    }
    if (_bundleIndices.empty()) return HandleFirstBundle();

    char megabytes[32];
    // A megabyte is 1048576 bytes here: 5767168 bytes are shown as "5.50 MB".
    std::snprintf(megabytes, sizeof megabytes, "%.2f MB", bytes / (1 << 20));
    _manager->ShowAlertPopup({.title = Localized("DOWNLOAD_UPDATE"),
                              .message = Localized("DOWNLOAD_UPDATE_DESC") + "\n" + megabytes,
                              .confirmStr = Localized("CONFIRM"),
                              .cancelStr = Localized("EXIT"),
                              .confirmCallback = engine::Bind(this, &Loading::HandleFirstBundle),
                              .cancelCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
                              .useBackButton = false});
}

void Loading::HandleFirstBundle() {
    // NextStep counts up first, so -1 makes it begin with entry 0. The bundles of a run that was
    // broken off are dropped as well.
    _current = -1;
    _loadedBundles.clear();
    NextStep();
}

void Loading::NextStep() {
    if (++_current < static_cast<int>(_newBundleCollection.size())) return DownloadBundle(false);
    // The member is emptied before the bundles are registered. Each registration is guarded by
    // itself.
    for (auto& bundle : std::exchange(_loadedBundles, {}))
        engine::log::Guarded("bundle", [&] { ResourceManager::Instance().RegisterAssetBundle(bundle); });
    Run(LoadAsync());
}

// A bundle that isn't new is loaded at once, and a new one after its download, both through the
// same function. The force is for a bundle that the records call known but that LoadBundle
// couldn't find.
void Loading::DownloadBundle(bool forceDownload) {
    const bool isNew = std::find(_bundleIndices.begin(), _bundleIndices.end(), _current) != _bundleIndices.end();
    const auto load = [this] { Run(LoadBundle()); };
    if (!forceDownload && !isNew) return load();
    const VersionData& bundle = _newBundleCollection[_current];
    Say(Named("LOADING_DOWNLOAD", bundle.bundleName));
    BundleStore::Current().Download(bundle, engine::Bind(this, &Loading::ShowProgress), engine::Bind(this, load),
                                    engine::Bind(this, &Loading::DownloadBundleFailed));
}

void Loading::DownloadBundleFailed(const std::string& error) {
    engine::log::Error("DownloadBundleFailed! error=" + error);
    // False is enough even after a forced download: if the bundle isn't among the new ones,
    // LoadBundle finds it missing once more and forces it again.
    OfferRetry(Localized("NETWORK_ERROR"), engine::Bind(this, [this] { DownloadBundle(false); }));
}

engine::Routine Loading::LoadBundle() {
    // A copy, because the routine is suspended below and the collection might be filled anew
    // before it goes on.
    const VersionData bundle = _newBundleCollection[_current];
    Say(Named("LOADING_PROCESS", bundle.bundleName));
    // Gives the label a frame to appear before the loading holds up the picture.
    co_await engine::NextFrame();
    std::shared_ptr<engine::Bundle> loaded;
    std::string error;
    try {
        loaded = BundleStore::Current().Load(bundle);
    } catch (const std::exception& failure) {
        error = failure.what();
    }
    // Three ends are told apart: a bundle goes on to the next, null without an error means that it
    // isn't there and is fetched, and an exception means that it is damaged.
    if (loaded)
        LoadBundleFinished(loaded);
    else if (error.empty())
        DownloadBundle(true);
    else
        OnBundleDamaged(error);
}

// Brought again, it would be the same; a newer list, or another address, may lead to a sound one.
void Loading::OnBundleDamaged(const std::string& error) {
    engine::log::Error("a damaged bundle: " + error);
    OfferRetry(Named("DOWNLOAD_DAMAGED", _newBundleCollection[_current].bundleName),
               engine::Bind(this, &Loading::StartLoad));
}

void Loading::LoadBundleFinished(std::shared_ptr<engine::Bundle> bundle) {
    _loadedBundles.push_back(std::move(bundle));
    // Must come before NextStep, which moves _current on to another entry.
    Remember(_newBundleCollection[_current]);
    NextStep();
}

void Loading::OfferRetry(const std::string& problem, AlertPopup::Callback retry) {
    _manager->ShowAlertPopup({.message = problem,
                              .confirmStr = Localized("RETRY"),
                              .cancelStr = Localized("QUIT"),
                              .confirmCallback = std::move(retry),
                              .cancelCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
                              .useBackButton = false});
}
