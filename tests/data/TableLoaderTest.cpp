/*
 * Loads tables from files in a content folder that holds only the settings, the localization and
 * what a test writes. TableLoader works in slices, one per call of Work, and fills the store,
 * while event scenes are read later, on demand. A damaged table makes the runtime quit; a damaged
 * scene is merely refused.
 */
#include "data/world/EventSceneDescriptor.h"
#include "engine/files/Resources.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace table_loader_test {

using engine::log::Level;

// A game with no more tables than the test gives it.
class TableFiles : public testing::Test {
protected:
    struct Content : Folder {
        Content() {
            for (const auto file : {"/Settings.json", "/Localization.csv"})
                std::filesystem::copy(std::string(PROJECT_ROOT "/content") + file, path);
        }
    };
    void Write(const std::string& name, std::string_view text) {
        ASSERT_TRUE(engine::WriteFile(folder.path / "Table/Export" / (name + ".bytes"), TableAsset(text).bytes));
    }

    // Members are made in this order and destroyed in reverse: the folder must exist before the
    // runtime that takes its path as content, and the log is already listening when the runtime
    // starts.
    Content folder;
    engine::log::Capture log;
    engine::Runtime runtime{{.content = folder.path}};
    TableManager& store = TableManager::Instance();
};

TEST_F(TableFiles, AreLoadedInSlices) {
    Write("pcExpSetData", R"(<data><expSets><row level="1" exp="5"/></expSets></data>)");
    Write("wordFilter", "troll");

    // With 0, each call does a single step. There are 54 tables, each read and then loaded, so a
    // step is 1/108 of the progress and the factor below gives whole numbers. Absent tables take
    // no call of their own.
    TableLoader loader(0);
    std::vector<float> progress;
    while (loader.Work()) progress.push_back(loader.Progress() * 108);
    EXPECT_EQ(progress, (std::vector<float>{1, 2, 3, 4})) << "each of both read, then each loaded";
    EXPECT_TRUE(loader.Finished());
    EXPECT_EQ(store.ExpSets().Get(1), 5);
    EXPECT_FALSE(store.CheckWordFilter("troll"));
}

TEST_F(TableFiles, EndTheLoadingWhenTheyAreDamaged) {
    Write("pcExpSetData", "<data>");
    Write("wordFilter", "troll");
    TableLoader loader;
    EXPECT_FALSE(loader.Work());
    // Once loading has failed, another call neither goes on nor reports again, hence the single
    // error below.
    EXPECT_FALSE(loader.Work());
    EXPECT_FALSE(loader.Finished());
    EXPECT_TRUE(store.CheckWordFilter("troll")) << "nothing after it is loaded";
    EXPECT_EQ(log.Count(Level::Error), 1);
    EXPECT_TRUE(runtime.Quitting());
}

TEST_F(TableFiles, ScenesAreLoadedWhenTheyAreFirstNeeded) {
    EXPECT_FALSE(store.LoadEventSceneXml(7));
    // A miss isn't remembered: the second call tries again and warns again.
    EXPECT_FALSE(store.LoadEventSceneXml(7));
    EXPECT_EQ(log.Count(Level::Warning), 2);
    EXPECT_TRUE(log.Has(Level::Warning, "Table/Export/eventScene_7 is NOT EXIST !!"));

    Write("eventScene_8", R"(<scene id="7"/>)");
    EXPECT_TRUE(store.LoadEventSceneXml(8));
    ASSERT_TRUE(store.EventScenes().Has(8));
    EXPECT_EQ(store.EventScenes().Find(8)->_id, 8) << "it is entered by that, whatever it was copied from";
    // With the file gone, the scene can only come from the store, which shows that it isn't read
    // twice.
    std::filesystem::remove_all(folder.path);
    EXPECT_TRUE(store.LoadEventSceneXml(8));
}

TEST_F(TableFiles, ADamagedSceneIsNotPlayed) {
    Write("eventScene_9", "<scene");
    EXPECT_FALSE(store.LoadEventSceneXml(9));
    EXPECT_EQ(log.Count(Level::Error), 1);
    EXPECT_FALSE(runtime.Quitting());
}

}  // namespace table_loader_test
