#pragma once

#include <chrono>
#include <deque>
#include <memory>
#include <string>
#include <string_view>

#include "core/AESCryptor.h"
#include "core/Singleton.h"
#include "engine/base/Enum.h"
#include "engine/base/Handler.h"
#include "engine/base/Json.h"

class CustomEvent;
class SceneManagerBase;

namespace engine {
struct HttpReply;
}

struct SendOptions {
    bool background = false;  // no wait popup, and a pause before it is sent again
    bool retry = true;        // off for what is asked anew anyway: then a failure is the reply {"timeout": true}
};

// Speaks with the game server. Requests leave one at a time, in the order in which they were made: the next one waits
// until the server has answered the one before, so that it does what the player did, in that order, and each thing
// once.
//
//   NetworkManager::Instance()->SendApi({{"name", "quest_sync"}, {"player_id", id}}, engine::Bind(this, &…::OnReply));
//
// The reply is the server's yes or no (JsonHelper::IsSuccess). Where the line or the server fails, or the answer can't
// be read, nobody knows what was done: the request is sent again, and in the end the player is asked. The server tells
// a repeat by its "pindex", and says again what it said.
class NetworkManager final : public MonoSingleton<NetworkManager> {
public:
    // Whether the request is done, and so leaves the queue. After a "no" it is asked again, a little later.
    using OnSendFinishedDelegate = engine::Handler<bool(const Json& reply)>;

    void SetApiServerUrl(std::string url) { _apiServerUrl = std::move(url); }

    void SendApi(Json request, OnSendFinishedDelegate callback = {}, SendOptions options = {});
    bool HasRequests() const { return !_restMessages.empty(); }  // that aren't answered yet
    bool HasForegroundRequests() const;                          // the player waits for those
    void AwaitAll();                                             // and now for what was sent in the background, too

    // When the game ends, in place of frames: waits until all is answered, or the player would have to be asked.
    void SendTheRest(std::chrono::milliseconds longest);

    // Requests beside the queue, in plain JSON. A GET that isn't retried gets a null for a reply when it fails.
    void SendHTTP(std::string url, OnSendFinishedDelegate callback, bool retry = true);  // GET
    void SendHTTP(std::string url, const Json& body, OnSendFinishedDelegate callback);   // POST

    // When there is no way on without the player, one of these events tells of it. Its listener offers to try again,
    // and hands it to Resend then.
    static constexpr const char* HTTP_SEND_TIME_OUT = "HTTP_SEND_TIME_OUT";
    static constexpr const char* HTTP_SEND_ERROR = "HTTP_SEND_ERROR";
    static constexpr const char* HTTP_RECV_ERROR = "HTTP_RECV_ERROR";
    static constexpr const char* RESTSERVER_EXITING = "RESTSERVER_EXITING";
    void Resend(const CustomEvent& event);

    void Setup(SceneManagerBase& sceneManager);  // who shows the dialogs

    void OnCreate() override;
    void OnFrame() override;

private:
    MEMBER_ENUM(HTTPType, int, GET = 0, POST, API)
    struct RestMessage;
    struct PlainRequest;

    // The first of the queue: on its way, or held until the player decides. Nothing else leaves meanwhile.
    void SendHead();
    void OnAnswer(engine::HttpReply& answer);
    bool IsStop(const Json& reply);  // the server speaks to nobody, or not to this player
    bool CheckBlacklist(const Json& reply);
    bool CheckMultiDevice(const Json& reply);
    void OnFailure(const char* eventName, const std::string& why);
    bool Finish(const Json& reply);  // whether the request has left the queue
    void SendAgain(const char* orElse, bool pause);
    void Hold(const char* eventName);
    void CheckPacketIndex(int index);

    void Send(std::shared_ptr<PlainRequest> request);
    void OnPlainAnswer(const std::shared_ptr<PlainRequest>& request, const engine::HttpReply& answer);

    std::string JsonDump(const Json& object) const;
    Json JsonParse(std::string_view response) const;

    static constexpr float CONNECTION_TIME_OUT = 5, TIME_OUT = 10;  // seconds
    static constexpr float PAUSE = 1;                               // before the second send, where there is no hurry
    static constexpr int MAX_RETRY_COUNT = 3;                       // sends before the player is asked

    engine::Ref<SceneManagerBase> _sceneManager;
    std::string _apiServerUrl;
    AESCryptor _cryptor;
    std::deque<std::shared_ptr<RestMessage>> _restMessages;
    int _openPlainRequests = 0;
    bool _connecting = false, _held = false;
    int _packetIndex = 0, _nextPacketIndex = 1;
    int _retryCount = 0;    // of the requests beside the queue
    int _failureCount = 0;  // of the first request: sends that haven't ended it
    double _sendAfter = 0;  // real time
};
