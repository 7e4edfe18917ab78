/*
 * Downloads bundles from a local game server into a temporary folder and checks what the store
 * keeps, refuses and finds again. An entry states the name, checksum and size that a bundle should
 * have, and tests make entries that agree or disagree with the server's bytes. Restart stands for
 * closing and reopening the game: the folder stays, the runtime and its store are new. It has to
 * be called before Download, as there is no store until then.
 */
#include "engine/files/BundleStore.h"

#include <zlib.h>

#include "engine/files/Bundle.h"
#include "engine/files/Resources.h"
#include "support/Files.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"

namespace bundle_store_test {

using engine::BundleStore;

class DownloadedBundles : public testing::Test {
protected:
    // Checksum and size are those of the bytes passed in, which needn't be the bytes that the
    // server holds.
    static BundleStore::Entry EntryOf(const std::string& name, const std::string& bytes) {
        return {name, 1,
                static_cast<std::uint32_t>(crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size())),
                static_cast<std::uint32_t>(bytes.size())};
    }
    std::string Download(const BundleStore::Entry& bundle) {
        std::string result;
        store->Download(
            bundle, {}, [&] { result = "finished"; }, [&](const std::string& error) { result = error; });
        while (result.empty()) runtime->Frame(0.02f);
        return result;
    }
    void Restart() {
        runtime.reset();
        runtime.emplace(engine::Runtime::Options{.content = PROJECT_ROOT "/content", .data = folder.path});
        // The old store went with its runtime, so the pointer and the addresses have to be set
        // anew.
        store = &BundleStore::Current();
        store->SetAddresses({address});
    }

    // Declared before the runtime and so destroyed after it: the folder is there as long as the
    // runtime may use it.
    Folder folder;
    std::optional<engine::Runtime> runtime{engine::Runtime::Options{.content = PROJECT_ROOT "/content"}};
    GameServerFixture server;
    std::string address = "http://127.0.0.1:" + std::to_string(server.Port()) + "/bundles/1";
    BundleStore* store = nullptr;
};

TEST_F(DownloadedBundles, StayOnTheDevice) {
    const std::string bytes = Tar({{"a.bytes", "hello"}});
    server.AddBundle("fen", bytes);
    const BundleStore::Entry fen = EntryOf("fen", bytes);
    Restart();
    EXPECT_EQ(store->Load(fen), nullptr);
    EXPECT_EQ(Download(fen), "finished");

    Restart();
    // With the server gone, the bundle can come from nowhere but the folder.
    server.Stop();
    ASSERT_NE(store->Load(fen), nullptr);
    EXPECT_EQ(store->Load(fen)->AssetPaths(), std::vector<std::string>{"a.bytes"});
    engine::WriteFile(folder.path / "bundles/fen", "damaged");
    EXPECT_EQ(store->Load(fen), nullptr);
}

TEST_F(DownloadedBundles, AreWhatTheListSays) {
    server.AddBundle("fen", "other bytes!");
    Restart();
    // The first has the same 12 characters in length as the server's bytes and differs in its
    // checksum alone; the others are shorter and longer.
    for (const char* listed : {"these bytes!", "fewer bytes", "more than these bytes"}) {
        EXPECT_EQ(Download(EntryOf("fen", listed)), "finished");
        // The download itself finishes, and the mismatch shows at the first Load. That one throws
        // and the next finds nothing, so the bundle can be fetched again.
        EXPECT_THROW(store->Load(EntryOf("fen", listed)), std::runtime_error);
        EXPECT_EQ(store->Load(EntryOf("fen", listed)), nullptr) << "it isn't kept";
    }
    EXPECT_FALSE(exists(folder.path / "bundles"));
    EXPECT_EQ(Download(EntryOf("sea", "")), "status 404");
}

TEST_F(DownloadedBundles, HavePlainNames) {
    // A name serves as a file name and as the end of an address, so separators, leading dots and a
    // question mark are ruled out.
    for (const char* name : {"", ".", "..", "../a", "a/b", "a\\b", "/a", "a?b", ".hidden"})
        EXPECT_FALSE(BundleStore::IsName(name)) << name;
    EXPECT_TRUE(BundleStore::IsName("fen-2_a.tar"));
}

}  // namespace bundle_store_test
