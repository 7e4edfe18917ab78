/*
 * Checks two kinds of single instances: components, where the first one made becomes the instance,
 * and plain objects, which are made on first use and belong to the current runtime. The last test
 * covers the debug manager's list of current tasks, which is kept only if the settings say so.
 */
#include "core/Singleton.h"

#include "core/DebugManager.h"
#include "engine/files/Settings.h"
#include "support/FreshWorld.h"

namespace singleton_test {

class Music : public MonoSingleton<Music> {};
struct Shelf : Singleton<Shelf> {
    int books = 0;
};

using Services = FreshWorld;

TEST_F(Services, TheFirstComponentIsTheInstanceAndOutlivesTheScene) {
    engine::log::Capture log;
    // Without a component there is nothing to return. The call gives null and logs an error, the
    // only one counted at the end.
    EXPECT_EQ(Music::Instance(), nullptr);
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "Fail to get Manager Instance"));

    Music& first = Make("first").Add<Music>();
    Make("second").Add<Music>();
    EXPECT_EQ(Music::Instance(), &first);
    engine::Scene::Current().Clear();
    runtime.Frame(0.02f);
    EXPECT_EQ(Music::Instance(), &first);
    EXPECT_EQ(engine::Scene::Current().Roots().size(), 1u) << "the second went with its scene";

    // Destroying the object frees the place at once, with no frame in between, so third can take
    // it.
    first.Host().Destroy();
    EXPECT_FALSE(Music::HasInstance());
    Music& third = Make("third").Add<Music>();
    EXPECT_EQ(Music::Instance(), &third);
    // OnQuit makes the class forget its instance though the component lives on. HasInstance only
    // looks at what is remembered, while Instance searches and finds third again.
    third.OnQuit();
    EXPECT_FALSE(Music::HasInstance());
    EXPECT_EQ(Music::Instance(), &third) << "found again";
    EXPECT_EQ(log.Count(engine::log::Level::Error), 1);
}

TEST_F(Services, APlainOneIsMadeOnceInEachRun) {
    Shelf::Instance().books = 3;
    EXPECT_EQ(Shelf::Instance().books, 3);
    // A second runtime brings its own Shelf, so the 3 books are not seen there.
    const engine::Runtime another;
    EXPECT_EQ(Shelf::Instance().books, 0);
}

TEST_F(Services, OnlyATestBuildKnowsWhatItIsBusyWith) {
    engine::Settings::Current().Set("testing", "0");
    DebugManager::Push("skillData");
    EXPECT_TRUE(DebugManager::ExceptionInfoList().empty());

    engine::Settings::Current().Set("testing", "1");
    DebugManager::Push("skillData");
    EXPECT_EQ(DebugManager::ExceptionInfoList(), std::vector<std::string>{"skillData"});
    DebugManager::Pop();
    // One Pop more than there were pushes must do no harm.
    DebugManager::Pop();
    EXPECT_TRUE(DebugManager::ExceptionInfoList().empty());
}

}  // namespace singleton_test
