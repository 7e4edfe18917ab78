#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Handler.h"

namespace engine {

ENUM(HttpOutcome, int, Finished, ConnectTimeout, Timeout, Failed)

struct HttpReply {
    HttpOutcome outcome = HttpOutcome::Failed;
    int status = 0;
    std::string body;
    std::string error;  // for the log
};

// Web requests that never hold up a frame. Answers arrive at the start of a later frame, in the order of arrival; a new
// request may be started from there.
class Http {
public:
    static Http& Current();
    Http();
    ~Http();

    struct Request {
        std::string url;  // http or https
        bool post = false;
        std::string body;
        std::vector<std::string> headers;  // "Content-Type: text/plain"
        float connectSeconds = 5, overallSeconds = 10;
        std::size_t mostBytes = 64 << 20;  // a longer answer is a failure
        Handler<void(float)> progress;     // 0 to 1
    };
    using Answer = Handler<void(HttpReply&)>;
    void Send(Request request, Answer answer);

    bool IsBusy() const;  // with a request
    int Deliver();        // once a frame; how many answers have come

    bool stalled = false;  // nothing comes or goes: for tests of a line that is slow by game time

private:
    struct Impl;
    std::unique_ptr<Impl> _impl;
};

}  // namespace engine
