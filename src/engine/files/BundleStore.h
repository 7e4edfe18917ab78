#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Handler.h"
#include "engine/net/Http.h"

namespace engine {

class Bundle;

// The bundles of this device. They come from the web once for each version, and stay for the next start.
class BundleStore {
public:
    static BundleStore& Current();

    // The folders on the web that hold the bundles and their list. After a failure the next one is asked; whoever can't
    // read a list says so.
    void SetAddresses(std::vector<std::string> addresses);
    int AddressCount() const { return static_cast<int>(_addresses.size()); }
    void AskTheNextAddress();

    using Failed = Handler<void(const std::string& error)>;
    void DownloadList(Handler<void(const std::string& text)> finished, Failed failed);

    // What the list says of a bundle.
    struct Entry {
        std::string bundleName;
        std::uint32_t version = 0, crc = 0, bytes = 0;
        bool operator==(const Entry&) const = default;
    };
    // The name becomes a part of addresses and paths. Whoever reads a list asks this first.
    static bool IsName(std::string_view name);

    // Fails when nothing comes; what has come is looked at as it is loaded.
    void Download(const Entry& bundle, Handler<void(float)> progress, Handler<void()> finished, Failed failed);
    void KeepOnly(const std::vector<Entry>& listed);  // all others leave the device
    // None when the device doesn't have it. Raises std::runtime_error when what was just downloaded isn't what the list
    // says, and for what is no bundle at all.
    std::shared_ptr<Bundle> Load(const Entry& bundle);

private:
    // The address of the request is that of a file in the folder.
    void Fetch(Http::Request request, Handler<void(std::string& bytes)> finished, Failed failed);

    std::vector<std::string> _addresses;
    std::size_t _address = 0;   // the one that is asked
    std::string _name, _fresh;  // what was just downloaded: it needn't fit on the device
};

}  // namespace engine
