/*
 * Checks the ranking popup, first with replies made up by the tests and then with scores from the
 * server's own database. The first two tests pass a reply to Open and read the slots and titles,
 * including those of the other boards reached with the arrow buttons. The last one plays a run: it
 * stores rivals' scores, leaves the ring with a score, and follows the popups from the result to
 * the ranking, the prizes and a preview. Closing the ranking must then lead out of the stage.
 */
#include <gmock/gmock.h>

#include "account/BossRun.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/social/RankingPopup.h"
#include "server/Time.h"
#include "shell/OpenPopup.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/play/StageExits.h"
#include "support/Sight.h"
#include "support/SignedIn.h"

namespace ranking_test {

using enum EgoPlayer::RankingType;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

const std::string BOARD = "RankingPopup(Clone)/Background/";

class Rankings : public SignedIn {
protected:
    void Open(EgoPlayer::RankingType type, Json reply) {
        // The popup's closing callback adds to a counter, so a test can tell one call from none or
        // from two.
        OpenPopup<RankingPopup>("RankingPopup", RankingPopup::Board{type, std::move(reply), [this] { ++closed; }});
        Settle();
    }
    engine::Object& Part(const std::string& path) { return manager->UIRoot()->Part(BOARD + path); }
    std::string Text(const std::string& path) { return ReadLabel(Part(path)); }
    // The player's own is marked with a star.
    std::string Line(const std::string& name) {
        const std::string line = "Slots/" + name + "/";
        if (!Part(line + "ViewButton").Active()) return Text(line + "RankLabel") + Text(line + "ScoreLabel");
        return Text(line + "RankLabel") + " " + Text(line + "NameLabel") + " " + Text(line + "ScoreLabel") +
               (Part(line + "Marker").Active() ? " *" : "");
    }
    void Press(const std::string& path) {
        Tap(path);
        Settle();
    }

    int closed = 0;
};

// The entries share one id on purpose of no matter to the star: the expected lines mark the
// player's own by my_rank_index.
Json Entry(const char* name, int score) { return {{"id", 1}, {"name", name}, {"score", score}}; }

TEST_F(Rankings, ShowTheBestAndThePlayersNeighbours) {
    // The neighbours' ranks follow from the player's: 57 at index 1 puts the first of the list at
    // 57 - 1 = 56 and the last at 58. Scores on this board are shown in whole millions, so
    // 12'345'678 reads 12.
    Open(NEWADVLEVEL_RANKING, {{"my_rank", 57},
                               {"my_rank_index", 1},
                               {"best_ranking", {Entry("Al", 12'345'678), Entry("Bo", 9'000'000)}},
                               {"my_ranking", {Entry("Cy", 3'000'002), Entry("Me", 3'000'001), Entry("Di", 0)}}});
    EXPECT_THAT((std::vector{Line("RankingSlot1"), Line("RankingSlot2"), Line("RankingSlot3")}),
                ElementsAre("1 Al 12", "2 Bo 9", ""));
    EXPECT_THAT((std::vector{Line("MyRankingSlot1"), Line("MyRankingSlot2"), Line("MyRankingSlot3")}),
                ElementsAre("56 Cy 3", "57 Me 3 *", "58 Di 0"));
    EXPECT_FALSE(Part("TitleLabel/RewardButton").Active());
}

TEST_F(Rankings, TurnThroughAllBoardsAndCallBackOnce) {
    Open(NEWADVLEVEL_RANKING, Json::object());  // a reply without its lists
    Look("empty");
    // Listed in the order in which the forward button reaches them from the level board.
    for (const auto type : {ARENA_WEEKLY_RANKING_FIGHTER, ARENA_WEEKLY_RANKING_ARCHER, ARENA_RANKING_FIGHTER,
                            ARENA_RANKING_ARCHER, BOSSRUN_WEEKLY_RANKING_FIGHTER}) {
        // Tapped without settling, so that the title can be read before the reply is in.
        Tap(BOARD + "ForwardButton");
        if (type != BOSSRUN_WEEKLY_RANKING_FIGHTER) EXPECT_NE(Text("TitleLabel"), "") << "while it loads";
        Settle();
        const std::string title = engine::Localized(EnumName(type));  // "@1" stands for the week
        // The title is compared up to its placeholder, and no placeholder may be left in what is
        // shown. A title without one is compared whole, since substr then takes everything.
        EXPECT_THAT(Text("TitleLabel"), AllOf(StartsWith(title.substr(0, title.find('@'))), Not(HasSubstr("@"))));
        EXPECT_EQ(Part("TitleLabel/RewardButton").Active(), EnumName(type).find("WEEKLY") != std::string::npos);
    }
    Press(BOARD + "BackwardButton");
    EXPECT_EQ(Text("TitleLabel"), engine::Localized("ARENA_RANKING_ARCHER"));
    // Turning pages, forward or back, must not count as closing.
    EXPECT_EQ(closed, 0);
    Press(BOARD + "CloseButton");
    EXPECT_EQ(closed, 1);
}

TEST_F(Rankings, FollowARunInTheRingAndLeadHome) {
    server::Database file(server.Data() / "accounts.db");
    // The rivals score 1200, 1100, 1000, 900 and so on down to 100. A score of 950 has three above
    // it, which makes rank 4 both in the result and on the board.
    for (int rival = 1; rival <= 12; ++rival) {
        server.AddPlayer(100 + rival, "Rival " + std::to_string(rival));
        file.Run("INSERT INTO scores VALUES(11, ?, ?, ?)", server::ThisWeek(), 100 + rival, 1300 - rival * 100);
    }
    server.AddPlayer(200, "");
    // Scores of the week before, which the prize list goes by: number 105 leads with 2 points to
    // 1, so "Rival 5" is named in the first row.
    file.Run("INSERT INTO scores VALUES(11, ?, 105, 2), (11, ?, 200, 1)", server::ThisWeek() - 1,
             server::ThisWeek() - 1);
    player.SendToChangeName("Maud");
    manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 3001, .levelId = 1}));
    manager->State().SendEvent("ENTER_STAGE");
    Pass(3);
    Settle();
    // The reference turns false once the stage instance is gone, which is how the end of this test
    // knows that the player has left.
    const engine::Ref<StageInstance> ring = dynamic_cast<Stage&>(*manager->CurrentScene()).CurrentStageInstance();
    BossRun::Instance().AddScore(950);
    ring->Exits().ExitStage();
    Settle();
    Look("result");
    EXPECT_EQ(manager->UIRoot()->Part<ui::Label>("DungeonResultPopup(Clone)/Background/WeeklyRankingValue").Text(),
              "4");
    Press("DungeonResultPopup(Clone)/Background/ConfirmButton");
    Look("ranking");
    EXPECT_EQ(Line("RankingSlot4"), "4 Maud 950 *");

    Press(BOARD + "TitleLabel/RewardButton");
    Look("prizes");
    const engine::Object& rows = manager->UIRoot()->Part("RankingRewardPopup(Clone)/Background/ScrollView/Grid");
    EXPECT_EQ(rows.Child(0)->Part<ui::Label>("UserName/Label").Text(), "Rival 5");
    EXPECT_EQ(rows.Child(0)->Part<ui::Label>("SpriteGold/Label").Text(), "15000");
    EXPECT_EQ(rows.Child(0)->Part("Slots").Children().size(), 5u);
    EXPECT_EQ(rows.Child(1)->Part<ui::Label>("RankingLabel").Text(), "2~10");
    EXPECT_FALSE(rows.Child(1)->Part("UserName").Active());
    Press("RankingRewardPopup(Clone)/Background/CloseButton");

    Press(BOARD + "Slots/RankingSlot4/ViewButton");
    Look("heroes");
    EXPECT_TRUE(manager->UIRoot()->Find("PreviewPopup(Clone)"));
    manager->PopModal();
    // The stage must outlast the popups opened on top of the ranking. Closing the ranking itself
    // is what ends it, and as that takes a while the last check polls for it.
    ASSERT_TRUE(ring);
    Press(BOARD + "CloseButton");
    EXPECT_TRUE(Until([&] { return !ring; }));
}

}  // namespace ranking_test
