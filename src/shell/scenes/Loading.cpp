/*
 * Takes the start of the game from the first frame to known servers, as a state machine. OnFrame
 * acts only in the states that need a push; in the others it idles until a dialog or a reply moves
 * _state on. The usual way is Begin, the region if none is stored, CheckVersion, TakeVersion,
 * TakeServers and then StartLoad, after which bundles and tables follow. A failed check lands in
 * CHECK_VERSION_FAILED, from where a tap or the RETRY button leads back to CheckVersion. COMPLETE
 * is set once the tables have passed their check.
 */
#include "shell/scenes/Loading.h"

#include <chrono>
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/EngineHelper.h"
#include "core/GlobalConfiguration.h"
#include "core/JsonHelper.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "shell/ClientVersion.h"
#include "shell/LoginRecord.h"
#include "shell/MenuSelectPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerBase.h"
#include "shell/native/NativeHelper.h"
#include "shell/net/NetworkManager.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(Loading);

// "2020-01-01 12:00" in the words of the player's language, for a time that the server gives in UTC. Empty when it
// gives none, or an impossible one.
std::string UntilText(const Json& state, std::int64_t offsetTicks) {
    using namespace std::chrono;
    // All five fields must be there and within range, or the whole text is dropped: half a date
    // would mislead. The upper limits here are coarse, the calendar check follows below.
    const Json* until;
    if (!JsonHelper::GetObjectField(state, "until", until)) return "";
    constexpr std::pair<const char*, int> parts[] = {
        {"year", 9999}, {"month", 12}, {"day", 31}, {"hour", 23}, {"minute", 59}};  // with the most of each
    int part[5];
    for (int i = 0; i < 5; ++i)
        if (!JsonHelper::GetIntField(*until, parts[i].first, part[i]) || part[i] < 0 || part[i] > parts[i].second)
            return "";
    // The ranges let through days that don't exist, such as 30 February or month 0; ok() rejects
    // those before any arithmetic is done with them.
    const year_month_day utc{year(part[0]), month(part[1]), day(part[2])};
    if (!utc.ok()) return "";

    // The offset comes in ticks and is cut to whole minutes. Adding it may change the date too:
    // 2020-01-01 20:30 with an offset of nine hours becomes 2020-01-02 05:30, which is why date
    // and time are split only afterwards.
    const auto local = sys_days(utc) + hours(part[3]) + minutes(part[4]) +
                       duration_cast<minutes>(seconds(offsetTicks / engine::Clock::TicksPerSecond));
    const year_month_day date(floor<days>(local));
    const hh_mm_ss time(local - floor<days>(local));
    const long long shown[] = {int(date.year()), unsigned(date.month()), unsigned(date.day()), time.hours().count(),
                               time.minutes().count()};
    std::string text = "\n" + Localized("REST_SERVER_UNTIL");
    // The translation places the parts itself, with @1 for the year up to @5 for the minute, in
    // whatever order its language wants. Only the first of each mark is replaced, and a mark that
    // is missing just leaves its part out. Numbers below ten get a zero in front, so 5 becomes
    // "05".
    for (int i = 0; i < 5; ++i) {
        const auto at = text.find("@" + std::to_string(i + 1));
        if (at != text.npos) text.replace(at, 2, (shown[i] < 10 ? "0" : "") + std::to_string(shown[i]));
    }
    return text;
}

// The bundles for this version of the game are those of the newest version that isn't above it.
std::string BundleVersion(const Json& versions) {
    // Both stay empty until a version fits, and an empty result means that none did. With entries
    // for 1.2, 1.4 and 1.5 and a client of 1.4.3, 1.5 is passed over and the value of 1.4 is
    // returned. The order of the entries doesn't matter, since each is compared with the best so
    // far.
    std::string newest, bundles;
    for (const auto& [version, value] : versions.items()) {
        if (!value.is_string() || EngineHelper::CompareVersions(version, ClientVersion) > 0) continue;
        if (!newest.empty() && EngineHelper::CompareVersions(version, newest) < 0) continue;
        newest = version;
        bundles = value;
    }
    return bundles;
}

// The host is filled before the port is tested, so the outputs count only when this returns true.
// Ports from 0 to 65535 pass.
bool ReadAddress(const Json& reply, std::string_view name, std::string& host, int& port) {
    const Json* address;
    return JsonHelper::GetObjectField(reply, name, address) && JsonHelper::GetStringField(*address, "ip", host) &&
           JsonHelper::GetIntField(*address, "port", port) && port >= 0 && port < 65536;
}

}  // namespace

void Loading::OnStart() {
    FindScreen();
    engine::Preferences& stored = engine::Preferences::Current();
    // The id of the device is asked for only while none is stored. Later starts take the stored
    // one, so the player keeps the same id, which also serves as the login of a guest.
    if (stored.GetString("UDID").empty()) stored.SetString("UDID", engine::platform::DeviceId());
    EgoPlayer::Instance().SetUDID(stored.GetString("UDID"));
    // The warning about preferences that aren't kept comes only in window mode; in the other modes
    // the start goes on without a question.
    const bool isWatched = engine::Runtime::Current().Settings().mode == engine::Runtime::Mode::Window;
    if (stored.AreKept() || !isWatched) return Begin();
    _manager->ShowAlertPopup({.message = Localized("SERVER_CANNOT_WRITE"),
                              .confirmStr = Localized("OK"),
                              .cancelStr = Localized("QUIT"),
                              .confirmCallback = engine::Bind(this, &Loading::Begin),
                              .cancelCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
                              .useBackButton = false});
}

void Loading::Begin() {
    // Without a network manager there is nobody to ask for region or version. The state then stays
    // INIT, where OnFrame does nothing, until CheckData ends the loading.
    if (NetworkManager::HasInstance())
        _state = State::CHECK_PERMISSION;
    else
        StartLoad();
}

void Loading::OnFrame() {
    switch (_state) {
        case State::CHECK_PERMISSION:
            if (engine::Preferences::Current().Has("location"))
                _state = State::CHECK_VERSION;
            else
                OnCheckLocationFinished();
            break;
        case State::CHECK_VERSION:
            // The question goes to the entry server. Retries call CheckVersion directly and
            // needn't set this again, because TakeServers changes the address only after it has
            // read everything it needs.
            NetworkManager::Instance()->SetApiServerUrl(GlobalConfiguration::GetEntryServerUrl());
            CheckVersion();
            break;
        case State::CHECK_VERSION_FAILED:  // a dialog may still be open
            // The popup count keeps a tap on the open dialog from sending a request behind it.
            // CheckVersion changes the state at once, so one tap sends one request.
            if (engine::Input::Current().PointerDown() && _manager->PopupCount() == 0) CheckVersion();
            break;
        case State::COMPLETE:
            // The state isn't changed here, so the event is sent again on each further frame that
            // this scene still gets.
            _manager->State().SendEvent("COMPLETED");
            break;
        default:
            break;
    }
}

// The region

void Loading::OnCheckLocationFinished() {
    using enum engine::SystemLanguage;
    using Region = GlobalConfiguration::ServerLocation;
    // Set before the popup opens: OnFrame has no case for SELECT_SERVER, so the next frame doesn't
    // open a second one.
    _state = State::SELECT_SERVER;
    const auto language = engine::platform::Language();
    // The language only decides which region is marked at first; the player may choose the other.
    const bool asia = language == Korean || language == Japanese || language == Thai || language == Vietnamese ||
                      language == Indonesian;
    // Without a choice there is no way on.
    OpenPopupWith<MenuSelectPopup>(
        *_manager, {.fade = true, .smartClose = false}, "MenuSelectPopup",
        MenuSelectPopup::Options{.title = "SELECT_SERVER",
                                 .entities = {EnumName(Region::ASIA_PACIFIC), EnumName(Region::NORTH_AMERICA)},
                                 .selected = static_cast<int>(asia ? Region::ASIA_PACIFIC : Region::NORTH_AMERICA),
                                 .confirmCallback = engine::Bind(this, &Loading::OnSelectServerLocation),
                                 .useBackButton = false,
                                 .confirmText = "SELECT_SERVER_CONFIRM_DESC"});
}

// The number is the value of the enum, just as .selected was cast from it. The order of the
// entities in the popup must therefore match the values of ServerLocation.
void Loading::OnSelectServerLocation(int selected) {
    GlobalConfiguration::SetServerLocation(static_cast<GlobalConfiguration::ServerLocation>(selected));
    _state = State::CHECK_VERSION;
}

// The version

void Loading::CheckVersion() {
    // Leaves CHECK_VERSION and CHECK_VERSION_FAILED before anything is sent, otherwise OnFrame
    // would ask again while the reply is on its way.
    _state = State::CHECKING_VERSION;
    Say(Localized("LOADING_VERSION"));
    Json request = {{"name", "version"}, {"version", ClientVersion}};
    // The last login is sent along only if there is one with an id; a first start leaves the field
    // out.
    if (const auto last = LoginRecord::Read(); last && !last->id.empty()) request["last_login_id"] = last->id;
    NetworkManager::Instance()->SendApi(std::move(request), engine::Bind(this, &Loading::OnRecvVersion));
}

void Loading::OnRecvVersion(const Json& reply) {
    // Stays false unless TakeVersion runs to its end and says otherwise, so a reply that breaks it
    // off counts as a failed one.
    bool taken = false;
    engine::log::Guarded("version", [&] { taken = TakeVersion(reply); });
    if (!taken) ShowNotice(Localized("NETWORK_ERROR"));
}

// True means that the reply has been dealt with, not that the game goes on: a needed update and a
// closed server return true as well, because they have opened their own dialog. False makes
// OnRecvVersion show the network error.
bool Loading::TakeVersion(const Json& reply) {
    std::string version, ofThisSystem;
    if (!JsonHelper::IsSuccess(reply) || !JsonHelper::GetStringField(reply, "version", version)) return false;
    // A version meant for this system goes before the general one, both for the comparison and for
    // what EgoPlayer is told.
    if (JsonHelper::GetStringField(reply, "version_for_android", ofThisSystem)) version = ofThisSystem;
    EgoPlayer::Instance().SetServerVersion(version);
    // Comes before the state of the server is read, so an old client is sent to the store even
    // while the servers are closed. A client newer than the server's version passes.
    if (EngineHelper::CompareVersions(ClientVersion, version) < 0) {
        ShowUpdate();
        return true;
    }
    const Json* state;
    int code;
    if (!JsonHelper::GetObjectField(reply, "state", state) || !JsonHelper::GetIntField(*state, "code", code))
        return false;
    if (code == static_cast<int>(RestServerState::Normal)) return TakeServers(reply);
    ShowNotice(ServerMessage(code, *state));
    return true;
}

bool Loading::TakeServers(const Json& reply) {
    GlobalConfiguration& servers = GlobalConfiguration::Current();
    const Json *bundleVersions, *addresses;
    if (!JsonHelper::GetObjectField(reply, "assetbundle_version", bundleVersions) ||
        !ReadAddress(reply, "rest_url", servers.REST_SERVER_URL, servers.REST_SERVER_PORT) ||
        !ReadAddress(reply, "game_url", servers.GAME_SERVER_URL, servers.GAME_SERVER_PORT))
        return false;
    // This list is optional. Without it the store keeps the addresses it has, and StartLoad goes
    // straight to the tables if it has none.
    if (JsonHelper::GetArrayField(reply, "assetbundle_url_list", addresses)) {
        const std::string version = BundleVersion(*bundleVersions);
        std::vector<std::string> folders;
        // Address and version are joined as they stand, so an address has to bring its own
        // separator: "files/" and "1.4" give "files/1.4". Entries that aren't text are left out.
        for (const Json& address : *addresses)
            if (address.is_string()) folders.push_back(address.get<std::string>() + version);
        engine::BundleStore::Current().SetAddresses(std::move(folders));
    }
    // From here on messages go to the server just named instead of the entry server. StartLoad
    // must come last, since it looks at the addresses set above.
    NetworkManager::Instance()->SetApiServerUrl(GlobalConfiguration::GetRestServerUrl());
    _manager->SetupGameServer();
    StartLoad();
    return true;
}

void Loading::ShowUpdate() {
    _manager->ShowAlertPopup({.title = Localized("UPDATE"),
                              .message = Localized("NEED_UPDATE"),
                              .confirmStr = Localized("UPDATE"),
                              .cancelStr = Localized("QUIT"),
                              .confirmCallback = engine::Bind(this, &Loading::MoveMarketForUpdate),
                              .cancelCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame),
                              .useBackButton = false});
}

void Loading::MoveMarketForUpdate() {
    NativeGroup::NativeHelper::OpenStorePage();
    // Whoever comes back from the store without an update finds the game waiting for a tap, which
    // checks the version again. While the update dialog was open, the state was still
    // CHECKING_VERSION and taps did nothing.
    _state = State::CHECK_VERSION_FAILED;
    Say(Localized("LOADING_TAP"));
}

// The back key closes it: then a tap checks again.
void Loading::ShowNotice(const std::string& message) {
    _state = State::CHECK_VERSION_FAILED;
    Say(Localized("LOADING_TAP"));
    _manager->ShowAlertPopup({.title = Localized("NOTICE"),
                              .message = message,
                              .confirmStr = Localized("RETRY"),
                              .cancelStr = Localized("QUIT"),
                              .confirmCallback = engine::Bind(this, &Loading::CheckVersion),
                              .cancelCallback = engine::Bind(_manager.Get(), &SceneManagerBase::ExitGame)});
}

std::string Loading::ServerMessage(int code, const Json& state) const {
    std::string text;
    // Only the code Unusual may bring its own text. Any other code, or Unusual without a message,
    // gets the standard one. The end time is added in both cases and brings its own line break.
    if (code != static_cast<int>(RestServerState::Unusual) || !JsonHelper::GetStringField(state, "message", text))
        text = Localized("REST_SERVER_CHECKING");
    return text + UntilText(state, _manager->TimeOffset());
}

// The screen

void Loading::FindScreen() {
    _loadingUI = _manager->UIRoot()->Find("LoadingUI(Clone)");
    // A path that leads nowhere gives null, and so does everything below a missing LoadingUI. Say
    // and ShowProgress test for that, so loading works without a screen.
    const auto label = [this](const char* path) {
        engine::Object* found = _loadingUI ? _loadingUI->Find(path) : nullptr;
        return found ? found->Get<ui::Label>() : nullptr;
    };
    _infoLabel = label("InfoLabel");
    _downloadLabel = label("DownloadLabel");
    _loadingLabel = label("LoadingBar/Label");
    if (engine::Object* bar = _loadingUI ? _loadingUI->Find("LoadingBar") : nullptr)
        _loadingProgressBar = bar->Get<ui::ProgressBar>();
    if (_infoLabel) _infoLabel->SetText(" Ver " + ClientVersion);
    ShowProgress(0);
}

void Loading::Say(const std::string& text) {
    if (_downloadLabel) _downloadLabel->SetText(text);
}

void Loading::ShowProgress(float part) {
    part = std::clamp(part, 0.f, 1.f);
    if (_loadingProgressBar) _loadingProgressBar->SetValue(part);
    // Below one percent the label stays empty. The rest is cut, not rounded: 0.256 shows 25%, and
    // 100% appears only when all is done.
    if (_loadingLabel) _loadingLabel->SetText(part < 0.01f ? "" : std::to_string(static_cast<int>(part * 100)) + "%");
}
