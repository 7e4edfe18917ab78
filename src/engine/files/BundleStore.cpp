/*
 * Downloads bundles from a list of addresses, keeps them on the device and opens them. Download
 * leaves the bytes in memory for the Load that follows and writes them to a file if they match
 * their entry. Load prefers those fresh bytes to the file and checks either by length and
 * checksum. After a failed request or a bad download the next address has its turn.
 */
#include "engine/files/BundleStore.h"

#include <zlib.h>

#include <algorithm>
#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Bundle.h"
#include "engine/files/Resources.h"
#include "engine/net/Http.h"

namespace engine {

namespace {

constexpr std::size_t longestList = 4 << 20;
constexpr std::size_t mostSurplus = 16 << 20;  // of a bundle that is longer than the list says
constexpr float slowestLine = 50'000;          // bytes a second; with less there is no hope

bool IsAsListed(const std::string& bytes, const BundleStore::Entry& bundle) {
    return bytes.size() == bundle.bytes &&
           crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()) == bundle.crc;
}

// Empty when nothing is kept on this device.
std::filesystem::path Folder() {
    const std::filesystem::path& data = Runtime::Current().Settings().data;
    return data.empty() ? data : data / "bundles";
}

std::filesystem::path FileOf(const std::string& name) {
    // The name becomes part of a path, so it must pass IsName before it is joined to the folder.
    if (!BundleStore::IsName(name)) throw std::invalid_argument("no name for a bundle: " + name);
    const std::filesystem::path folder = Folder();
    return folder.empty() ? folder : folder / name;
}

}  // namespace

BundleStore& BundleStore::Current() { return Runtime::Current().Single<BundleStore>(); }

void BundleStore::SetAddresses(std::vector<std::string> addresses) {
    _addresses = std::move(addresses);
    _address = 0;
}

bool BundleStore::IsName(std::string_view name) {
    constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.";
    // Without slashes or a leading dot, neither "a/b" nor ".." can pass, so a name stays within
    // its folder.
    return !name.empty() && name.size() <= 100 && name.front() != '.' && name.find_first_not_of(allowed) == name.npos;
}

void BundleStore::AskTheNextAddress() { _address = (_address + 1) % _addresses.size(); }

void BundleStore::Fetch(Http::Request request, Handler<void(std::string&)> finished, Failed failed) {
    if (_addresses.empty()) return failed("no address");
    const std::string& folder = _addresses[_address];
    request.url = folder + (folder.ends_with('/') ? "" : "/") + request.url;
    Http::Current().Send(std::move(request), [this, finished, failed](HttpReply& reply) {
        if (reply.outcome == HttpOutcome::Finished && reply.status == 200) return finished(reply.body);
        // Nothing is sent again here: the caller hears of the failure, and its next request goes
        // to the next address, which is the same one if there is only one.
        AskTheNextAddress();
        failed(reply.error.empty() ? "status " + std::to_string(reply.status) : reply.error);
    });
}

void BundleStore::DownloadList(Handler<void(const std::string&)> finished, Failed failed) {
    Fetch(
        {.url = "list.json", .mostBytes = longestList}, [finished](std::string& text) { finished(text); }, failed);
}

void BundleStore::Download(const Entry& bundle, Handler<void(float)> progress, Handler<void()> finished,
                           Failed failed) {
    const auto keep = [this, bundle, finished](std::string& bytes) {
        const std::filesystem::path file = FileOf(bundle.bundleName);
        // Bytes that don't match aren't written, yet they are handed on and finished is still
        // called; it is Load that then raises the error. This check must come before the bytes are
        // moved away.
        if (!file.empty() && IsAsListed(bytes, bundle) && !WriteFile(file, bytes))
            log::Warning("can't keep " + file.string());
        _name = bundle.bundleName;
        _fresh = std::move(bytes);
        finished();
    };
    Fetch({.url = bundle.bundleName,
           .overallSeconds = 10 + static_cast<float>(bundle.bytes) / slowestLine,
           .mostBytes = bundle.bytes + mostSurplus,
           .progress = std::move(progress)},
          keep, std::move(failed));
}

void BundleStore::KeepOnly(const std::vector<Entry>& listed) {
    std::error_code none;
    // If the folder can't be opened, the error code leaves the loop with nothing to do. An empty
    // list removes every file that can be removed.
    for (const auto& file : std::filesystem::directory_iterator(Folder(), none))
        if (std::ranges::find(listed, file.path().filename().string(), &Entry::bundleName) == listed.end())
            std::filesystem::remove(file, none);
}

std::shared_ptr<Bundle> BundleStore::Load(const Entry& bundle) {
    std::string bytes;
    // The name is taken whether or not it matches, so a download serves only the very next Load.
    if (std::exchange(_name, "") == bundle.bundleName) {
        bytes = std::exchange(_fresh, "");
        if (!IsAsListed(bytes, bundle)) {
            AskTheNextAddress();
            throw std::runtime_error(bundle.bundleName + " is not what the list says");
        }
    } else {
        const std::filesystem::path file = FileOf(bundle.bundleName);
        std::error_code none;
        // Null tells the caller that no usable copy is kept, whether the file is absent,
        // unreadable or, as checked below, different from its entry. Only a bad fresh download
        // raises the error above.
        if (!is_regular_file(file, none) || !log::Guarded("bundle", [&] { bytes = ReadFile(file); })) return nullptr;
    }
    return IsAsListed(bytes, bundle) ? Bundle::Open(bundle.bundleName, std::move(bytes)) : nullptr;
}

}  // namespace engine
