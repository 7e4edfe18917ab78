/*
 * Puts a portal on the hero's own cell, has the hero touch it and counts the dialogs that are open
 * afterwards. One test buys a portal, with a small server that agrees to whatever it is asked, and
 * the other looks at the question about going home.
 */
#include "shell/net/NetworkManager.h"
#include "support/PlayedStage.h"
#include "support/RestServer.h"
#include "units/Prop.h"

namespace portal_test {

class PortalStones : public PlayedStage {
protected:
    PortalStones() : floor(*Enter(SetupTarget{.spotId = 1101, .levelId = 10})) {}

    // How many dialogs are open after the hero has stepped on it.
    int Use(int id, int times = 1) {
        Unit& hero = *floor.Player();
        Prop* portal = floor.AddProp({.id = id, .x = hero.x(), .y = hero.y()});
        for (int step = 0; step < times; ++step) portal->Interact(&hero);
        // This counts whatever is open, so dialogs of an earlier portal must be closed before the
        // next call.
        return manager->PopupCount();
    }
    StageInstance& floor;
};

TEST_F(PortalStones, AreBoughtByGreatHeroes) {
    RestServer server{[](const Json&) { return RestServer::Reply{.json = {{"is_success", true}}}; }};
    // Set before the offer is confirmed, so that the purchase is sent to this server.
    NetworkManager::Instance()->SetApiServerUrl(server.Url());
    account.SetCrystal(25);
    account.SetLevel(29);
    EXPECT_EQ(Use(100200021), 0);
    Pass(0.1f);
    EXPECT_TRUE(engine::Scene::Current().Find("c" + std::to_string(floor.Player()->Id()))) << "the hero says why";

    account.SetLevel(30);
    ASSERT_EQ(Use(100200022, 2), 1) << "one offer, however often it is touched";
    Pass(0.5f);
    manager->UIRoot()->Part("AlertPopup(Clone)").Send("OnClickConfirmButton");
    EXPECT_TRUE(Until([this] { return !account.Portals().empty(); }));
    EXPECT_EQ(account.Portals(), std::vector<int>{2});
    // The portal costs 20 of the 25 crystals, and is paid once although it was touched twice.
    EXPECT_EQ(account.Crystal(), 5);
}

TEST_F(PortalStones, AskOnceWhetherToGoHome) {
    for (const int id : {100200011, 100200026}) {
        EXPECT_EQ(Use(id, 2), 1);
        Pass(0.5f);
        Look("PortalHome" + std::to_string(id));
        const engine::Object& question = manager->UIRoot()->Part("AlertPopup(Clone)/Background");
        for (const char* label : {"TitleLabel", "ConfirmButton/Label"})
            EXPECT_EQ(question.Part<ui::Label>(label).Text(), "Call it a day");
        // Otherwise the first question would be counted along with the second.
        manager->CloseAllPopup();
        Pass(0.5f);
    }
}

}  // namespace portal_test
