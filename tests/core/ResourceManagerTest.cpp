/*
 * Loads assets by name from the game and from bundles that the tests pack in memory. A bundle has
 * to be registered before its assets can be found. The manager keeps what it has loaded until it
 * is told to unload, and then lets go of what nobody else holds.
 */
#include "core/ResourceManager.h"

#include "core/DataError.h"
#include "engine/files/Bundle.h"
#include "engine/scene/Template.h"
#include "support/Files.h"
#include "support/FreshWorld.h"

namespace resource_manager_test {

using engine::TextAsset;

class Assets : public FreshWorld {
protected:
    static void Register(const std::string& name, const std::vector<std::pair<std::string, std::string>>& files) {
        ResourceManager::Instance().RegisterAssetBundle(engine::Bundle::Open(name, Tar(files)));
    }
};

TEST_F(Assets, AreFoundInTheGameFirstAndThenInBundles) {
    // The stored path is the asked name in lower case, behind a fixed prefix and with an ending:
    // "Table/Test/Items" finds table/test/items.bytes. The third file has the name of a built-in
    // template, which must win.
    Register("one", {{"assets/assetbundle/root/table/test/items.bytes", "items"},
                     {"assets/assetbundle/root/table/test/notes.txt", "notes"},
                     {"assets/assetbundle/root/prefab/soundbuffer.bytes", "another"}});
    const auto items = ResourceManager::Load<TextAsset>("Table/Test/Items");
    ASSERT_TRUE(items);
    EXPECT_EQ(items->bytes, "items");
    EXPECT_TRUE(ResourceManager::Load<engine::Template>("Prefab/SoundBuffer")) << "built in";
    // Not found are an empty name, a file of another ending, a name that includes its ending and
    // one that climbs out with "..".
    for (const char* none : {"", "Table/Test/Notes", "Table/Test/Items.bytes", "../Table/Test/Items"})
        EXPECT_FALSE(ResourceManager::Load(none)) << none;
    // The error comes on registering, before anybody asks for the asset.
    EXPECT_THROW(Register("two", {{"assets/assetbundle/root/table/test/items.png", ""}}), DataError);
}

TEST_F(Assets, StayLoadedUntilTheSceneChanges) {
    Register("one", {{"assets/assetbundle/root/test/a.bytes", "a"}, {"assets/assetbundle/root/test/b.bytes", "b"}});
    // The weak pointer watches without holding, so until the unloading only the manager keeps this
    // asset alive. The shared pointer to b holds its asset, and loading it again gives the same
    // object.
    const std::weak_ptr<engine::Asset> a = ResourceManager::Load("Test/A");
    const auto b = ResourceManager::Load("Test/B");
    EXPECT_FALSE(a.expired());
    ResourceManager::Instance().UnloadUnusedAssets();
    EXPECT_TRUE(a.expired());
    EXPECT_EQ(ResourceManager::Load("Test/B"), b);
}

}  // namespace resource_manager_test
