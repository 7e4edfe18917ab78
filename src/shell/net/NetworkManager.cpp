/*
 * Sends requests to the game server by two ways. SendApi puts encrypted ones into a queue, whose
 * head OnFrame sends; OnAnswer then finishes it, sends it again or holds it. SendHTTP sends plain
 * ones at once, side by side, with their own count of failures. _connecting bars the queue from
 * SendHead until the head is done or waits for a pause, and it stays set while _held is. When the
 * tries are used up, an event carries all that Resend needs to start again.
 */
#include "shell/net/NetworkManager.h"

#include <nlohmann/json.hpp>
#include <optional>
#include <thread>

#include "account/EgoPlayer.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/JsonHelper.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Settings.h"
#include "engine/net/Http.h"
#include "shell/GlobalPopups.h"
#include "shell/SceneManagerBase.h"

using engine::Http;
using engine::HttpOutcome;
using engine::HttpReply;
using engine::Localized;

namespace {

REGISTER_COMPONENT(NetworkManager);

constexpr const char* JSON_CONTENT = "Content-Type: application/json";

// Bytes that aren't valid UTF-8 are replaced; by default dump would throw on them.
std::string TextOf(const Json& object) { return object.dump(-1, ' ', false, Json::error_handler_t::replace); }

// What is no JSON object counts as an empty one.
Json ObjectFrom(std::string_view text) {
    Json object = JsonHelper::Parse(text);
    // Callers look up fields with value(), which throws on anything but an object.
    return object.is_object() ? object : Json::object();
}

// A yes, a no, or one of the things that the server may say in their place.
bool IsReply(const Json& reply) {
    // The missing field becomes null, which passes none of these tests. {"is_success": false} is a
    // reply, while {"is_success": 1} or {"exiting": false} alone is not.
    return reply.value("is_success", Json()).is_boolean() || reply.value("exiting", Json()) == true ||
           reply.value("multi_device", Json()) == true || reply.value("blacklist_code", Json()).is_number_integer();
}

const char* EventFor(const HttpReply& failure) {
    // Meant for requests that didn't finish: whatever isn't Failed is reported as a timeout.
    return failure.outcome == HttpOutcome::Failed ? NetworkManager::HTTP_SEND_ERROR
                                                  : NetworkManager::HTTP_SEND_TIME_OUT;
}

}  // namespace

struct NetworkManager::RestMessage {
    Json jsonObj;
    OnSendFinishedDelegate callback;
    SendOptions options;
};

struct NetworkManager::PlainRequest {
    std::string url;
    // Its presence alone makes the request a POST, here and in the event for Resend.
    std::optional<Json> jsonObj;  // of a POST
    OnSendFinishedDelegate callback;
    bool retry = true;

    HTTPType Type() const { return jsonObj ? HTTPType::POST : HTTPType::GET; }
};

void NetworkManager::OnCreate() {
    MonoSingleton::OnCreate();
    const bool ready = engine::log::Guarded("the cipher of the game server", [this] {
        const engine::Settings& settings = engine::Settings::Current();
        _cryptor.SetKey(settings.Text("rest_cipher_key"), settings.Text("rest_cipher_iv"));
        // A trial within the guard, so that a cipher that can't work shows now and not at the
        // first request.
        _cryptor.EncodeText("");
    });
    if (!ready) engine::Runtime::Current().Quit();  // it could not say a word to the server
}

void NetworkManager::Setup(SceneManagerBase& sceneManager) { _sceneManager = &sceneManager; }

bool NetworkManager::HasForegroundRequests() const {
    // Plain requests have no background option, so each open one counts.
    return _openPlainRequests > 0 ||
           std::ranges::any_of(_restMessages, [](const auto& message) { return !message->options.background; });
}

void NetworkManager::AwaitAll() {
    // This also takes away the pause before a repeat, since OnFailure reads the flag only when an
    // attempt has failed.
    for (const auto& message : _restMessages) message->options.background = false;
}

// The queue

void NetworkManager::SendApi(Json request, OnSendFinishedDelegate callback, SendOptions options) {
    // Given once, when the request is queued, and kept through all repeats, by which the server
    // knows them. The first is 1, as _nextPacketIndex expects.
    request["pindex"] = ++_packetIndex;
    _restMessages.push_back(
        std::make_shared<RestMessage>(RestMessage{std::move(request), std::move(callback), options}));
}

void NetworkManager::OnFrame() {
    // A held request needs no test of its own, because _connecting is still set then.
    if (_restMessages.empty() || _connecting || engine::Clock::Current().RealNow() < _sendAfter) return;
    SendHead();
}

void NetworkManager::SendHead() {
    _connecting = true;
    const RestMessage& message = *_restMessages.front();
    CheckPacketIndex(message.jsonObj["pindex"]);
    Http::Current().Send({.url = _apiServerUrl,
                          .post = true,
                          .body = JsonDump(message.jsonObj),
                          .headers = {JSON_CONTENT},
                          .connectSeconds = CONNECTION_TIME_OUT,
                          .overallSeconds = TIME_OUT},
                         engine::Bind(this, &NetworkManager::OnAnswer));
}

// Tells whoever tests the game that a request was given up.
void NetworkManager::CheckPacketIndex(int index) {
    // They differ after a request was dropped without an answer: if 4 times out with retry off, it
    // leaves the queue but the expected number stays 4, and 5 is reported here. Taking over the
    // index keeps the requests after it quiet.
    if (index == _nextPacketIndex) return;
    const std::string text =
        "reqPacketIndex(" + std::to_string(index) + ") != _nextPacketIndex(" + std::to_string(_nextPacketIndex) + ")";
    _nextPacketIndex = index;
    engine::log::Error(text);
    if (GlobalConfiguration::IsTesting() && _sceneManager) _sceneManager->ShowMessage(text);
}

void NetworkManager::OnAnswer(HttpReply& answer) {
    if (answer.outcome != HttpOutcome::Finished) return OnFailure(EventFor(answer), answer.error);
    if (answer.status != 200) return OnFailure(HTTP_SEND_ERROR, "status " + std::to_string(answer.status));
    const Json reply = JsonParse(answer.body);
    if (!IsReply(reply)) return OnFailure(HTTP_SEND_ERROR, "the answer can't be read");
    // Asked before Finish, so that the callback never sees such a reply. The request stays at the
    // head of the queue.
    if (IsStop(reply)) return;
    if (Finish(reply)) ++_nextPacketIndex;
}

void NetworkManager::OnFailure(const char* eventName, const std::string& why) {
    const SendOptions options = _restMessages.front()->options;
    engine::log::Warning(_apiServerUrl + ": " + why);
    if (options.retry) return SendAgain(eventName, options.background);
    // The callback still decides: if it returns false, even a request with retry off is sent
    // again.
    Finish({{"timeout", true}});
}

bool NetworkManager::Finish(const Json& reply) {
    const auto message = _restMessages.front();
    // The callback runs while its request is still the head and _connecting is set. What it queues
    // with SendApi lands behind, so pop_front below removes the right one.
    bool done = true;  // also when the callback fails: the server has done its part, and must not do it again
    engine::log::Guarded("the answer to \"" + message->jsonObj.value("name", "") + "\"",
                         [&] { done = message->callback(reply); });
    if (!done) {
        // Always with a pause, in the foreground too. It counts as a failure like any other, so
        // the third "no" in a row asks the player.
        SendAgain(HTTP_SEND_ERROR, true);
        return false;
    }
    _restMessages.pop_front();
    _failureCount = 0;
    _connecting = false;
    return true;
}

void NetworkManager::SendAgain(const char* orElse, bool pause) {
    // With a pause, the first failure waits 1 second, the second 2, and the third holds the
    // request: three sends in all. Without one, SendHead follows at once and _connecting stays
    // set.
    if (++_failureCount == MAX_RETRY_COUNT) return Hold(orElse);
    engine::log::Warning("Retry SendAPI..." + std::to_string(_failureCount));
    if (!pause) return SendHead();
    _connecting = false;
    _sendAfter = engine::Clock::Current().RealNow() + _failureCount * PAUSE;
}

// The request stays the first, and nothing leaves until it comes back with Resend.
void NetworkManager::Hold(const char* eventName) {
    // Both fields are set before the event goes out, so a listener may call Resend straight away.
    // The cleared count grants the request three new sends.
    _held = true;
    _failureCount = 0;
    const auto message = _restMessages.front();
    EventManager::Instance().DispatchEvent({eventName,
                                            {{"type", HTTPType::API},
                                             {"url", _apiServerUrl},
                                             {"jsonObj", message->jsonObj},
                                             {"callback", message->callback}}});
}

void NetworkManager::Resend(const CustomEvent& event) {
    const auto callback = event.Get<OnSendFinishedDelegate>("callback");
    switch (event.Get<HTTPType>("type")) {
        case HTTPType::API:
            if (!std::exchange(_held, false)) return;  // a second tap on the same button
            // The player waits for it now, so it becomes a foreground request that is retried,
            // whatever it was before.
            _restMessages.front()->options = {};
            return SendHead();
        case HTTPType::POST:
            // A plain request starts as a new one, with retry on.
            return SendHTTP(event.Get<std::string>("url"), event.Get<Json>("jsonObj"), callback);
        case HTTPType::GET:
            return SendHTTP(event.Get<std::string>("url"), callback);
    }
}

void NetworkManager::SendTheRest(std::chrono::milliseconds longest) {
    const auto end = std::chrono::steady_clock::now() + longest;
    // Clearing _connecting lets the loop send the held request once more. If it is held again, the
    // loop ends.
    if (std::exchange(_held, false)) _connecting = false;  // a last try
    while (HasRequests() && !_held && std::chrono::steady_clock::now() < end) {
        // _sendAfter isn't looked at, so repeats skip their pause here.
        if (!_connecting) SendHead();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        // No frames run meanwhile, so the answers have to be fetched here; without this
        // _connecting would never clear.
        Http::Current().Deliver();
    }
}

// What the server may say in place of a reply

bool NetworkManager::IsStop(const Json& reply) {
    bool exiting;
    if (JsonHelper::GetBoolField(reply, "exiting", exiting) && exiting) {
        // Here the player may try again, as the event leads to Resend. The two checks below send
        // no event and leave only their dialog.
        Hold(RESTSERVER_EXITING);
        return true;
    }
    // The blacklist goes first, and when it applies the second dialog isn't shown. An ordinary
    // reply leaves _held false.
    _held = CheckBlacklist(reply) || CheckMultiDevice(reply);
    return _held;
}

bool NetworkManager::CheckBlacklist(const Json& reply) {
    int code;
    if (!JsonHelper::GetIntField(reply, "blacklist_code", code)) return false;
    const std::string reason = "BLACKLIST_REASON_" + std::to_string(code);
    int playerId = EgoPlayer::Instance().PlayerId();
    // Before the login the id is still 0, so the one in the reply is shown, if there is any.
    if (playerId == 0) JsonHelper::GetIntField(reply, "player_id", playerId, 0);
    GlobalPopups::ShowBlacklistPopup(engine::Localization::Current().Has(reason) ? Localized(reason) : "", playerId);
    return true;
}

bool NetworkManager::CheckMultiDevice(const Json& reply) {
    bool elsewhere;
    // A false "multi_device" counts like a missing one, and the reply goes on to the callback.
    if (!JsonHelper::GetBoolField(reply, "multi_device", elsewhere) || !elsewhere) return false;
    bool forgotten;
    JsonHelper::GetBoolField(reply, "forgotten", forgotten);
    // No back key: behind the dialog nothing would ever be answered.
    _sceneManager->ShowAlertPopup({.title = Localized(forgotten ? "NOTICE" : "MULTI_DEVICE_CHECK_TITLE"),
                                   .message = Localized(forgotten ? "LOGIN_FORGOTTEN" : "MULTI_DEVICE_CHECK_DESC"),
                                   .confirmStr = Localized("CONFIRM"),
                                   .confirmCallback = engine::Bind(_sceneManager.Get(), &SceneManagerBase::ExitGame),
                                   .useBackButton = false});
    return true;
}

std::string NetworkManager::JsonDump(const Json& object) const { return _cryptor.EncodeText(TextOf(object)); }

Json NetworkManager::JsonParse(std::string_view response) const {
    // If decoding throws, this empty object remains. IsReply refuses it, and the request is
    // treated as failed.
    Json reply = Json::object();
    engine::log::Guarded("a reply of the game server", [&] { reply = ObjectFrom(_cryptor.DecodeText(response)); });
    return reply;
}

// Beside the queue

void NetworkManager::SendHTTP(std::string url, OnSendFinishedDelegate callback, bool retry) {
    Send(std::make_shared<PlainRequest>(PlainRequest{std::move(url), std::nullopt, std::move(callback), retry}));
}

void NetworkManager::SendHTTP(std::string url, const Json& body, OnSendFinishedDelegate callback) {
    Send(std::make_shared<PlainRequest>(
        PlainRequest{std::move(url), std::make_optional<Json>(body), std::move(callback)}));
}

void NetworkManager::Send(std::shared_ptr<PlainRequest> request) {
    // Counts attempts, not requests: a retry comes through here again, and each answer takes one
    // off.
    ++_openPlainRequests;
    Http::Request plain{.url = request->url, .connectSeconds = CONNECTION_TIME_OUT, .overallSeconds = TIME_OUT};
    if (request->jsonObj) {
        plain.post = true;
        plain.body = TextOf(*request->jsonObj);
        plain.headers = {JSON_CONTENT};
    }
    Http::Current().Send(std::move(plain), engine::Bind(this, [this, request](HttpReply& answer) {
                             // Taken off first, so that a callback asking HasForegroundRequests
                             // doesn't find its own request still open.
                             --_openPlainRequests;
                             OnPlainAnswer(request, answer);
                         }));
}

void NetworkManager::OnPlainAnswer(const std::shared_ptr<PlainRequest>& request, const HttpReply& answer) {
    const auto tell = [&](const char* eventName) {
        CustomEvent event(eventName,
                          {{"type", request->Type()}, {"url", request->url}, {"callback", request->callback}});
        // Only a POST has a body, and Resend reads this field for a POST alone.
        if (request->jsonObj) event.Set("jsonObj", *request->jsonObj);
        EventManager::Instance().DispatchEvent(event);
    };
    if (answer.outcome == HttpOutcome::Finished) {
        _retryCount = 0;
        const Json reply = ObjectFrom(answer.body);
        int result, code;
        std::string message;
        // Here 0 stands for an error: {"result": 0, "errorCode": 7} is logged and told by the
        // event, without the callback. A reply with another number, or with no "result", goes to
        // the callback.
        if (!JsonHelper::GetIntField(reply, "result", result) || result != 0) {
            request->callback(reply);
            return;
        }
        JsonHelper::GetIntField(reply, "errorCode", code);
        JsonHelper::GetStringField(reply, "errorMessage", message);
        engine::log::Error("errorCode=" + std::to_string(code) + ", errorMessage=" + message);
        tell(HTTP_SEND_ERROR);
    } else if (!request->retry) {
        // A null, not an empty object, so the callback can tell a failure from an empty answer.
        request->callback(nullptr);
    } else if (++_retryCount < MAX_RETRY_COUNT) {
        engine::log::Warning("Retry SendHTTP..." + std::to_string(_retryCount));
        Send(request);
    } else {
        _retryCount = 0;
        tell(EventFor(answer));
    }
}
