/*
 * Runs web requests side by side on one curl multi handle. Send wraps a request in a Transfer and
 * puts it in the list; from then on each Deliver moves the transfers on, takes out the finished
 * ones, tells progress and calls the answers. So handlers run inside Deliver, on the thread of its
 * caller, and not inside Send. The Impl is made by the first Send.
 */
#include "engine/net/Http.h"

#include <curl/curl.h>

#include <chrono>
#include <cstdlib>
#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

constexpr std::chrono::milliseconds longestWork{2};  // in one frame, when a big answer streams in

// 2.5 gives 2500. Less than a thousandth gives 0, which curl takes as its own default for
// connecting and as no limit for the whole request.
constexpr long Milliseconds(float seconds) { return static_cast<long>(seconds * 1000); }

// The address without its arguments, which may be private.
std::string Shown(const std::string& url) { return url.substr(0, url.find('?')); }

}  // namespace

struct Http::Impl {
    // curl keeps bare pointers to this object, its body and its headers, so it mustn't move while
    // the handle is in use: the list holds unique_ptrs.
    struct Transfer {
        Request request;
        Answer answer;
        HttpReply reply;
        CURL* handle = curl_easy_init();
        curl_slist* headers = nullptr;
        float told = 0;  // progress

        // The handle goes first, as it still refers to the header list.
        ~Transfer() {
            curl_easy_cleanup(handle);
            curl_slist_free_all(headers);
        }
        void Prepare();
        void Conclude(CURLcode result);
        void TellProgress();
    };

    Impl() {
        // Done once for the process; a failure is remembered and raised for each later Impl as
        // well.
        static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
        if (once != CURLE_OK) throw std::runtime_error(curl_easy_strerror(once));
        multi = curl_multi_init();
    }
    // The handles leave the multi handle before they are freed, and it goes last. Requests still
    // under way end without an answer.
    ~Impl() {
        for (const auto& transfer : transfers) curl_multi_remove_handle(multi, transfer->handle);
        transfers.clear();
        curl_multi_cleanup(multi);
    }
    void Work();
    std::vector<std::unique_ptr<Transfer>> TakeFinished();

    CURLM* multi = nullptr;
    std::vector<std::unique_ptr<Transfer>> transfers;
};

void Http::Impl::Transfer::Prepare() {
    // curl_easy_setopt is variadic and converts nothing: a value must have the very type its
    // option reads, hence 1L and curl_off_t.
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };
    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_USERAGENT, "Harrowfen");
    set(CURLOPT_CONNECTTIMEOUT_MS, Milliseconds(request.connectSeconds));
    set(CURLOPT_TIMEOUT_MS, Milliseconds(request.overallSeconds));
    set(CURLOPT_QUICK_EXIT, 1L);  // else the end of a request waits for the name look-up that is under way

    // A proxy that the device is told to use doesn't know the servers on the device itself.
    const char* direct = std::getenv("no_proxy");
    if (!direct) direct = std::getenv("NO_PROXY");
    set(CURLOPT_NOPROXY, ("localhost,127.0.0.1,::1," + std::string(direct ? direct : "")).c_str());

    // curl doesn't copy this body, and the size is given so that it may hold zero bytes. A
    // redirected POST isn't followed: its 3xx status is the answer.
    if (request.post) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.data());
        headers = curl_slist_append(headers, "Expect:");  // no asking first whether a long body is welcome
    } else {
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
    }
    for (const std::string& header : request.headers) headers = curl_slist_append(headers, header.c_str());
    set(CURLOPT_HTTPHEADER, headers);

    using Receive = std::size_t (*)(char*, std::size_t, std::size_t, void*);
    const Receive receive = [](char* bytes, std::size_t, std::size_t count, void* user) -> std::size_t {
        auto& self = *static_cast<Transfer*>(user);
        // With mostBytes 100 and 90 there, 10 more fit and 11 don't. The body never passes the
        // limit, so the difference can't fall below zero. Returning 0 makes curl end the transfer
        // with an error, and Conclude keeps the text set here.
        if (count > self.request.mostBytes - self.reply.body.size()) {
            self.reply.error = "the answer is too long";
            return 0;
        }
        self.reply.body.append(bytes, count);
        return count;
    };
    set(CURLOPT_WRITEFUNCTION, receive);
    set(CURLOPT_WRITEDATA, static_cast<void*>(this));
}

void Http::Impl::Transfer::Conclude(CURLcode result) {
    // This tells of the transfer, not of the status: a 404 is Finished too.
    if (result == CURLE_OK) {
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        reply.status = static_cast<int>(status);
        reply.outcome = HttpOutcome::Finished;
        return;
    }
    if (result == CURLE_OPERATION_TIMEDOUT) {
        curl_off_t untilSent = 0;  // 0 as long as no connection stands
        curl_easy_getinfo(handle, CURLINFO_PRETRANSFER_TIME_T, &untilSent);
        reply.outcome = untilSent > 0 ? HttpOutcome::Timeout : HttpOutcome::ConnectTimeout;
    }
    if (reply.error.empty()) reply.error = curl_easy_strerror(result);
    reply.body.clear();  // half an answer is none
}

void Http::Impl::Transfer::TellProgress() {
    if (!request.progress) return;
    curl_off_t expected = 0;
    curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected);
    // curl gives -1 when the server names no length; then no progress is told.
    if (expected <= 0) return;
    const float part = std::min(static_cast<float>(reply.body.size()) / static_cast<float>(expected), 1.f);
    if (part <= told) return;
    told = part;
    log::Guarded("progress of " + Shown(request.url), [&] { request.progress(part); });
}

void Http::Impl::Work() {
    const auto end = std::chrono::steady_clock::now() + longestWork;
    int running = 0, ready = 0;
    do {
        curl_multi_perform(multi, &running);
        // A wait of 0 ms only asks which sockets have something to do. When none has, the rest is
        // left to the next call.
        curl_multi_wait(multi, nullptr, 0, 0, &ready);
    } while (running > 0 && ready > 0 && std::chrono::steady_clock::now() < end);
}

std::vector<std::unique_ptr<Http::Impl::Transfer>> Http::Impl::TakeFinished() {
    std::vector<std::unique_ptr<Transfer>> finished;
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
        const auto found = std::find_if(transfers.begin(), transfers.end(),
                                        [&](const auto& transfer) { return transfer->handle == message->easy_handle; });
        (*found)->Conclude(message->data.result);
        // The message is valid only until its handle is removed, so the result is read before.
        curl_multi_remove_handle(multi, (*found)->handle);
        finished.push_back(std::move(*found));
        transfers.erase(found);
    }
    return finished;
}

Http& Http::Current() { return Runtime::Current().Single<Http>(); }
Http::Http() = default;
Http::~Http() = default;

void Http::Send(Request request, Answer answer) {
    if (!_impl) _impl = std::make_unique<Impl>();
    auto transfer = std::make_unique<Impl::Transfer>();
    transfer->request = std::move(request);
    transfer->answer = std::move(answer);
    transfer->Prepare();
    curl_multi_add_handle(_impl->multi, transfer->handle);
    _impl->transfers.push_back(std::move(transfer));
}

bool Http::IsBusy() const { return _impl && !_impl->transfers.empty(); }

int Http::Deliver() {
    if (!IsBusy() || stalled) return 0;
    _impl->Work();
    const auto finished = _impl->TakeFinished();
    // Handlers may send: the list grows while it is walked.
    for (std::size_t i = 0; i < _impl->transfers.size(); ++i) _impl->transfers[i]->TellProgress();
    // These have left the list, so their last progress is told here, ahead of the answer; after a
    // failure the body is empty and there is none to tell. What a handler sends joins the list and
    // moves on at the next Deliver.
    for (const auto& transfer : finished) {
        if (transfer->reply.outcome == HttpOutcome::Finished) transfer->TellProgress();
        log::Guarded("answer of " + Shown(transfer->request.url), [&] { transfer->answer(transfer->reply); });
    }
    return static_cast<int>(finished.size());
}

}  // namespace engine
