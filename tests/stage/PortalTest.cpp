/*
 * Puts a portal under the hero's feet and counts the dialogs that open: one for the way home, and
 * none at level 29 for a portal that has to be bought.
 */
#include "support/PlayedStage.h"
#include "units/Prop.h"

namespace {

class PortalStones : public PlayedStage {
protected:
    PortalStones() : floor(*Enter(StageInstance::SetupTarget{.spotId = 1101, .levelId = 10})) {}

    // How many dialogs are open after the hero has stepped on it.
    int Use(int id) {
        Unit& hero = *floor.Player();
        Prop* portal = floor.AddProp({.id = id, .x = hero.x(), .y = hero.y()});
        // Two steps in a row, so that a second dialog on top of the first would show in the count.
        for (int steps = 0; steps < 2; ++steps) portal->Interact(&hero);
        return manager->PopupCount();
    }
    StageInstance& floor;
};

TEST_F(PortalStones, ThatHaveToBeBoughtWaitForGreatHeroes) {
    account.SetLevel(29);
    EXPECT_EQ(Use(100200021), 0);
    Pass(0.1f);
    EXPECT_TRUE(engine::Scene::Current().Find("c" + std::to_string(floor.Player()->Id()))) << "the hero says why";
    account.SetLevel(30);
    EXPECT_GT(Use(100200022), 0);
}

TEST_F(PortalStones, AskOnceWhetherToGoHome) {
    EXPECT_EQ(Use(100200011), 1);
    Look("PortalHome");
}

}  // namespace
