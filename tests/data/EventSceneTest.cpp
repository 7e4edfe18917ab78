/*
 * Checks how EventSceneDescriptor::Parse turns a script into actors and sequences of entries.
 * Small mistakes are logged and left out, such as an unknown tag or a word among ids, while a
 * broken document or a repeated id throws a DataError. Tests of single entries use the Scene
 * helper, which wraps them in one sequence and gives them back as their concrete types.
 */
#include "data/world/EventSceneDescriptor.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/DataError.h"
#include "engine/base/Log.h"

namespace event_scene_test {

using engine::log::Level;
using testing::ElementsAre;

// The entries of a scene's first sequence.
class Scene {
public:
    // The id has to be that of FirstSequence, because Entries looks the sequence up by it and uses
    // the result without a check.
    explicit Scene(const std::string& entries)
        : _scene(EventSceneDescriptor::Parse("<scene><sequence id='10'>" + entries + "</sequence></scene>")) {}

    std::size_t Count() const { return Entries().size(); }
    template <class Entry>
    const Entry& At(std::size_t i) const {
        // The cast to a reference throws if the entry has another type, and at() throws past the
        // end, so a wrong expectation fails the test cleanly. The entry belongs to the scene and
        // must not outlive it.
        return dynamic_cast<const Entry&>(*Entries().at(i));
    }

private:
    const std::vector<std::unique_ptr<const EventSceneEntityDescriptor>>& Entries() const {
        return _scene._sequences.Find(EventSceneDescriptor::FirstSequence)->_entities;
    }
    EventSceneDescriptor _scene;
};

TEST(EventScene, HasActorsAndSequencesInTheirOrder) {
    // The name of the root element doesn't matter. Characters and props count their uids
    // separately, so both may have a 1, and the unknown remark is skipped.
    const auto scene =
        EventSceneDescriptor::Parse(R"(<anything id="1001" dungeonId="1101" finishMode="EVENT" eventId="7">
        <sequence id="20"/>
        <character uid="1" actorId="10010" type="PC" team="PLAYER" x="3"/>
        <character uid="2" actorId="2101" type="NPC" equipItems="5;6" dir="LEFT"/>
        <prop uid="1" actorId="100200101"/>
        <remark/>
        <sequence id="10" next="20" cutscene="Harbour"><wait time="0.5"/></sequence></anything>)");
    EXPECT_EQ(scene._finishMode, EventSceneDescriptor::FinishModeType::EVENT);
    EXPECT_EQ(scene._eventId, 7);
    EXPECT_EQ(scene._cameraX, EventSceneDescriptor::OwnCamera);
    EXPECT_TRUE(scene._skippable);

    EXPECT_EQ(scene._props.Find(1)->_actorId, 100200101);
    EXPECT_EQ(scene._characters.Find(1)->_team, ActorTeam::PLAYER);
    EXPECT_EQ(scene._characters.Find(1)->_dir, Direction::BOTTOM);
    EXPECT_EQ(scene._characters.Find(2)->_dir, Direction::LEFT);
    EXPECT_THAT(scene._characters.Find(2)->_equipItems, ElementsAre(5, 6));

    // Sequences keep the order of the script, so 20 comes before 10. Playing must therefore start
    // from FirstSequence and not from the first entry of the map.
    EXPECT_EQ(scene._sequences.begin()->first, 20);
    const auto& first = *scene._sequences.Find(10);
    EXPECT_EQ(first._next, 20);
    EXPECT_EQ(first._cutscene, "Harbour");
    EXPECT_EQ(first._cutsceneSpeed, 1);
    EXPECT_EQ(first._entities.size(), 1u);
}

TEST(EventScene, EntriesHaveTheirDefaults) {
    const Scene scene("<fadeout/><fadein time='2'/><color r='300'/><play/><skipturn/>");
    // Both fades share one type and differ in _fadeOut.
    const auto& out = scene.At<EventSceneFadeDescriptor>(0);
    EXPECT_TRUE(out._fadeOut);
    EXPECT_FALSE(out._async);
    EXPECT_EQ(out._time, 1);
    EXPECT_FALSE(scene.At<EventSceneFadeDescriptor>(1)._fadeOut);
    // A channel above 255 wraps around: 300 - 256 = 44. Missing channels are 255. The colours of
    // dungeon levels throw in such a case.
    EXPECT_EQ(scene.At<EventSceneColorDescriptor>(2)._color, (Color32{44, 255, 255, 255}));

    const auto& play = scene.At<EventScenePlayDescriptor>(3);
    EXPECT_EQ(play._condition, EventScenePlayDescriptor::ExitCondition::NONE);
    EXPECT_THAT((std::array{play._x, play._y, play._width, play._height}), ElementsAre(-1, -1, 1, 1));
    // No uids are given, and the list stays empty instead of holding a default entry.
    EXPECT_TRUE(play._skill && play._uids.empty());
    EXPECT_EQ(scene.At<EventSceneSkipTurnDescriptor>(4)._type, EventSceneEntityDescriptor::EntityType::SKIP_TURN);
}

TEST(EventScene, AQuestionIsAChatWithAnswers) {
    const Scene scene(
        "<question chat='WHICH' position='CENTER'><a chat='Left' next='30'/><b next='40'/><a/></question>");
    const auto& question = scene.At<EventSceneQuestionDescriptor>(0);
    EXPECT_EQ(question._type, EventSceneEntityDescriptor::EntityType::QUESTION);
    EXPECT_EQ(question._chat, "WHICH");
    EXPECT_EQ(question._position, EventSceneChatDescriptor::Position::CENTER);
    // Every child is an answer, whatever its tag, and even the empty one counts.
    ASSERT_EQ(question._answers.size(), 3u);
    EXPECT_EQ(question._answers[0]._chat, "Left");
    EXPECT_EQ(question._answers[1]._next, 40);
}

TEST(EventScene, LeavesOutWhatItDoesNotKnow) {
    const engine::log::Capture log;
    const Scene scene("<Wait time='9'/><die uid='3;x;5'/>");
    // Tags are case-sensitive, so Wait isn't wait and leaves no entry behind. The die entry is
    // therefore the first one.
    ASSERT_EQ(scene.Count(), 1u);
    // Only the x is dropped from the list, with an error in the log. The ids after it are still
    // read.
    EXPECT_THAT(scene.At<EventSceneDieDescriptor>(0)._uids, ElementsAre(3, 5));
    EXPECT_TRUE(log.Has(Level::Warning, "unknown tag found!! tag=Wait"));
    EXPECT_TRUE(log.Has(Level::Warning, "Unknown EventSceneEntity DETECTED. name=Wait"));
    EXPECT_TRUE(log.Has(Level::Error, "Parse Error : x"));
}

// A scene that stops half-way could leave the player without control.
TEST(EventScene, ABrokenScriptIsNoScene) {
    // An empty text, a text without XML, a root that isn't closed, and then a sequence, a
    // character and a prop whose id appears twice.
    for (const char* script : {
             "",
             "no scene at all",
             "<scene><sequence id='10'><wait/></sequence>",
             "<scene><sequence id='10'/><sequence id='20'/><sequence id='10'/></scene>",
             "<scene><sequence id='10'/><character uid='1'/><character uid='1'/></scene>",
             "<scene><sequence id='10'/><prop uid='4'/><prop uid='4'/></scene>",
         }) {
        EXPECT_THROW(EventSceneDescriptor::Parse(script), DataError) << script;
    }
}

}  // namespace event_scene_test
