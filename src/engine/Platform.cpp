/*
 * Answers what machine the game runs on and hands addresses to the desktop. The device id is read
 * or made once per runtime, by Device, and then served from memory; model, system name and
 * language are asked of the system at each call. OpenAddress checks an address first, then lets
 * RunOpener wait for the opener on a thread of its own and answers through a future.
 */
#include "engine/Platform.h"

#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <thread>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Resources.h"

namespace engine::platform {

namespace {

// Whoever knows the id can log in with it: it is random, and only the owner may read its file.
struct Device {
    Device() {
        const std::filesystem::path& folder = Runtime::Current().Settings().data;
        const std::filesystem::path file = folder / "device";
        // One that can't be read today may be readable tomorrow: it is not replaced. One that is damaged is.
        const bool readable = log::Guarded("device id", [&] {
            if (!folder.empty() && exists(file)) id = Trimmed(ReadFile(file));
        });
        const bool sound = std::all_of(id.begin(), id.end(), [](char c) { return c > ' ' && c < 127; });
        // all_of is true for an empty id, so that is tested apart: it means no file, no folder or
        // a failed read.
        if (sound && !id.empty()) return;
        id.clear();
        unsigned char bytes[16];
        if (getentropy(bytes, sizeof bytes) != 0) throw std::runtime_error("no random numbers for a device id");
        for (const unsigned char byte : bytes) {
            // The high half of a byte comes first: 0xa7 becomes "a7", and 16 bytes give 32
            // characters.
            id += "0123456789abcdef"[byte >> 4];
            id += "0123456789abcdef"[byte & 15];
        }
        // After a failed read the new id serves this runtime only and the file stays as it was.
        if (readable && !folder.empty() && !WriteFile(file, id, FileAccess::OwnerOnly))
            log::Error("can't write " + file.string());
    }
    std::string id;
};

// The scheme must be given in lower case, while the address may mix cases. An address that is
// nothing but the scheme fails.
bool HasScheme(std::string_view address, std::string_view scheme) {
    return address.size() > scheme.size() && Lowered(address.substr(0, scheme.size())) == scheme;
}

// The desktop's own program finds the browser, and says at its end whether there was one.
bool RunOpener(std::string address) {
    std::string program = "xdg-open";
    char* arguments[] = {program.data(), address.data(), nullptr};
    pid_t process;
    int status;
    // waitpid blocks until the opener ends, and status is 0 only after a normal exit with code 0.
    return posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments, environ) == 0 &&
           waitpid(process, &status, 0) == process && status == 0;
}

}  // namespace

std::string DeviceId() { return Runtime::Current().Single<Device>().id; }

std::string DeviceModel() {
    std::ifstream in("/sys/class/dmi/id/product_name");
    std::string name;
    std::getline(in, name);
    return Trimmed(name).empty() ? "PC" : std::string(Trimmed(name));
}

std::string SystemName() {
    utsname system{};
    return uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : "Linux";
}

SystemLanguage Language() {
    using enum SystemLanguage;
    struct Case {
        std::string_view start;
        SystemLanguage language;
    };
    // The first matching start wins, so "zh" must stay behind the longer "zh_" entries:
    // "zh_TW.UTF-8" gives ChineseTraditional, a bare "zh" gives Chinese. Case counts: "cs_CZ"
    // doesn't match "C".
    constexpr Case cases[] = {{"C", English},
                              {"POSIX", English},
                              {"en", English},
                              {"ko", Korean},
                              {"ja", Japanese},
                              {"zh_CN", ChineseSimplified},
                              {"zh_SG", ChineseSimplified},
                              {"zh_TW", ChineseTraditional},
                              {"zh_HK", ChineseTraditional},
                              {"zh_MO", ChineseTraditional},
                              {"zh", Chinese},
                              {"es", Spanish},
                              {"th", Thai},
                              {"vi", Vietnamese},
                              {"id", Indonesian}};
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        for (const Case& known : cases)
            if (std::string_view(value).starts_with(known.start)) return known.language;
        // The first variable that is set decides, even with a language not listed: LC_ALL=fr_FR
        // gives Other whatever LANG says.
        return Other;
    }
    return English;
}

std::future<bool> OpenAddress(std::string address) {
    const bool known = HasScheme(address, "https://") || HasScheme(address, "http://") || HasScheme(address, "mailto:");
    // Refuses spaces and control characters. As unsigned char, bytes above 127 pass; as signed
    // ones they would count as below a space.
    const bool clean =
        std::none_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 127; });
    const bool good = known && clean;
    if (!good) log::Warning("not opened: " + address);
    const bool isWatched = Runtime::Current().Settings().mode == Runtime::Mode::Window;  // else nobody would read it
    // Captures copies, since the task may outlive this call.
    std::packaged_task<bool()> open([=] { return good && (!isWatched || RunOpener(address)); });
    std::future<bool> opened = open.get_future();
    // The future of a packaged_task doesn't block when dropped, so callers may ignore the answer.
    // Without a thread the answer is ready on return.
    if (good && isWatched)
        std::thread(std::move(open)).detach();
    else
        open();
    return opened;
}

}  // namespace engine::platform
