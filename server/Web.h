#pragma once

#include <list>
#include <map>
#include <memory>

#include "core/AESCryptor.h"
#include "server/Door.h"
#include "server/Mishaps.h"
#include "server/Options.h"

struct bufferevent;
struct evhttp;
struct evhttp_connection;
struct evhttp_request;

namespace server {

class Accounts;
class Messages;

// What the game asks by HTTP: messages at /api, enciphered in both directions, and the bundles as plain files. Each
// connection carries one request. Messages that have arrived whole are answered one after another, in rounds: the disk
// is waited for once in a round, and no reply leaves before that.
class Web {
public:
    Web(Loop& loop, const Options& options, Accounts& accounts, Messages& messages, Mishaps& mishaps);
    ~Web();
    int Port() const { return _door.Port(); }

private:
    struct Caller;
    struct Checksum {
        std::filesystem::file_time_type written;
        std::uintmax_t bytes = 0;
        unsigned long crc = 0;
    };

    bufferevent* NewLine();
    void Admit(bufferevent* line);
    void Hear(evhttp_request* request);
    void AnswerRound();
    void Answer(Caller& caller);
    void AnswerBundle(const std::string& name, Caller& caller);
    std::string BundleList();
    bool Attempt(const std::function<void()>& work) const;  // false when it has failed, which is logged and told

    Loop& _loop;
    const Options& _options;
    Accounts& _accounts;
    Messages& _messages;
    Mishaps& _mishaps;
    AESCryptor _cryptor;
    Door _door{_loop};
    std::vector<Owned<bufferevent>> _newLines;
    std::map<evhttp_connection*, std::unique_ptr<Caller>> _callers;
    std::list<Caller*> _waiting;  // for a round
    Timer _admission, _round;
    std::map<std::filesystem::path, Checksum> _checksums;
    Owned<evhttp> _http;  // ends first, and its callers with it
};

}  // namespace server
