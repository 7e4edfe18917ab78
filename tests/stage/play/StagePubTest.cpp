/*
 * Shows a pub's stage what a server would tell it and checks which guests appear, move, speak and
 * vanish. The first fixture passes notices straight to the handlers of the game server, with no
 * connection needed. The second one enters the pub through the whole game with a test server
 * behind it. There Onlooker connects as another player and records what that player is told about
 * the hero.
 */
#include "account/heroes/Character.h"
#include "account/items/InventoryManager.h"
#include "core/EventManager.h"
#include "engine/base/Log.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "shell/Chatting.h"
#include "shell/net/GameServer.h"
#include "stage/hud/ActorHUDChat.h"
#include "stage/hud/ActorHpBar.h"
#include "support/OnTheMap.h"
#include "support/PlayedStage.h"

namespace stage_pub_test {

// The pub, and what its server would tell.
class StagePub : public PlayedStage {
protected:
    static constexpr int HERO = 10010;

    StagePub() {
        // Comes before anything is heard, because Hear() takes its handlers from this object.
        manager->SetupGameServer();
        pub = Enter(SetupTarget{.spotId = 8001, .levelId = 10});
    }

    template <class Notice>
    void Hear(const Notice& notice) {
        NetworkHandler& handlers = manager->GameServerObj()->Get<GameServer>()->Handlers();
        // The notice is written to a packet and read back on the way, as it would be over the net.
        // The result must be a success even for notices that change nothing.
        EXPECT_EQ(handlers.ProcessPacket(Notice::Type, PacketBase::WritePacket(notice)), NetworkResult::SUCCEEDED);
    }
    static EnterPubNotify Arrival(int player, int x, int y, int dir = 4, int hero = HERO) {
        EnterPubNotify notice;
        notice._playerId = player, notice._heroId = hero, notice._name = "Bo";
        notice._x = x, notice._y = y, notice._dir = dir;
        notice._equipments = {1111, 999999999}, notice._avatars = {999999999};
        return notice;
    }
    Unit* Guest(int player) const {
        // Guests are known by the number of their player. Null means that this player is not in
        // the pub.
        for (const auto& unit : pub->Units())
            if (unit->PlayerId() == player) return unit;
        return nullptr;
    }

    StageInstance* pub;
};

TEST_F(StagePub, ShowsOtherPlayersWhileTheyAreThere) {
    const GridCell door = pub->Player()->Cell();
    Hear(Arrival(7, door.x + 2, door.y));
    Unit* bo = Guest(7);
    ASSERT_TRUE(bo);
    // A second arrival of the same player changes the unit that is there and adds no other, so bo
    // stays the right pointer.
    Hear(Arrival(7, door.x + 3, door.y, 2));
    EXPECT_EQ(bo->Cell(), GridCell(door.x + 3, door.y));
    EXPECT_EQ(bo->Dir(), Direction::RIGHT);
    EXPECT_TRUE(bo->ModelController().WeaponObj());
    // Same cell and direction as now, so that the equipment is the only thing that changes.
    EnterPubNotify unarmed = Arrival(7, bo->x(), bo->y(), 2);
    unarmed._equipments = {};
    Hear(unarmed);
    EXPECT_FALSE(bo->ModelController().WeaponObj());

    MoveGridNotify step;
    // The notice holds the cell that the step starts from and its direction. From door.x + 3 a
    // step to the right ends on door.x + 4, once there was time to walk.
    step._playerId = 7, step._x = bo->x(), step._y = bo->y(), step._dir = 2;
    Hear(step);
    Pass(2);
    EXPECT_EQ(bo->Cell(), GridCell(door.x + 4, door.y));

    EventManager::Instance().DispatchEvent(
        {Chatting::RECEIVE_CHAT_MESSAGE, {{"name", "Bo"}, {"message", "Evening."}, {"recent", true}}});
    const engine::Object& words = pub->StageUI()->Part("HUDPanel-Upper/c" + std::to_string(bo->Id()));
    EXPECT_EQ(words.Get<ActorHUDChat>()->Text(), "Evening.");

    ExitPubNotify exit;
    exit._playerId = 7;
    Hear(exit);
    EXPECT_FALSE(Guest(7));
}

TEST_F(StagePub, NamesWhoStandsAtTheDoorLineByLine) {
    const GridCell door = pub->Player()->Cell();
    // Both arrive on the hero's own cell, so three names have to share one place.
    for (const int player : {7, 8}) Hear(Arrival(player, door.x, door.y));
    Pass(0.2f);
    std::vector<Rect> names;
    const engine::Object& panel = pub->StageUI()->Part("HUDPanel-Lower");
    for (const ActorHpBar* bar : panel.GetAllInChildren<ActorHpBar>(false)) {
        const auto& name = bar->Host().Part<ui::Label>("HpBar/Label");
        // Each rectangle is brought into the panel's space, as they could not be compared in the
        // space of their own labels.
        names.push_back(ui::Placed(name.TextRect(), name.Host(), panel));
    }
    ASSERT_EQ(names.size(), 3);
    EXPECT_EQ(ui::Overlap(names[0], names[1]) + ui::Overlap(names[0], names[2]) + ui::Overlap(names[1], names[2]), 0);
}

TEST_F(StagePub, KeepsNothingOfItsGuests) {
    const GridCell door = pub->Player()->Cell();
    const auto visit = [&] {
        Hear(Arrival(7, door.x + 2, door.y));
        Pass(0.5f);
        ExitPubNotify exit;
        exit._playerId = 7;
        Hear(exit);
        Pass(5);
        // Counts the objects on the map together with the bars on the screen, so that something
        // left in either one shows.
        return pub->ActorsObj()->ChildCount() + pub->StageUI()->Part("HUDPanel-Lower").ChildCount();
    };
    // The first visit may leave things that are made once and kept. Only a second visit that adds
    // to them means that guests leave something behind.
    const int first = visit();
    EXPECT_EQ(visit(), first);
}

TEST_F(StagePub, ForgetsWhoLeftWhileTheServerWasDown) {
    const GridCell door = pub->Player()->Cell();
    const std::size_t guests = pub->Units().size();
    for (const int player : {7, 8}) Hear(Arrival(player, door.x + player, door.y));
    // From here the guests have to be announced again. Player 8 is and stays, while player 7 is
    // not and has to be gone after the 16 seconds.
    Hear(EnterPubAgainNotify{});
    Hear(Arrival(8, door.x + 8, door.y));
    Pass(16);
    EXPECT_FALSE(Guest(7));
    EXPECT_TRUE(Guest(8));
    // The number before includes those who were there from the start, so player 8 is the one more.
    EXPECT_EQ(pub->Units().size(), guests + 1);
}

TEST_F(StagePub, DoesNothingImpossibleThatItIsTold) {
    const GridCell door = pub->Player()->Cell();
    const std::size_t guests = pub->Units().size();
    Hear(Arrival(7, door.x, door.y, 12345));
    // One coordinate is below the map and the other far beyond it.
    Hear(Arrival(7, -1, 1 << 30));
    Hear(Arrival(7, door.x + 1, door.y, 4, 77777));  // a hero that there isn't
    Hear(Arrival(7, door.x + 2, door.y, 4, 2101));   // a monster
    MoveGridNotify step;
    // Nobody with this number has arrived, so there is no unit to move.
    step._playerId = 99;
    Hear(step);
    EXPECT_EQ(pub->Units().size(), guests);
}

class PubDoor : public OnTheMap {
protected:
    // Asks to leave and confirms. A second later the hero must still be on the stage, so this
    // suits only tests where the server's answer is held back.
    void Leave() {
        EventManager::Instance().DispatchEvent({SceneManagerBase::PRESS_BACK_BUTTON});
        Pass(0.3f);
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
        Pass(1);
        EXPECT_EQ(Place(), "Stage");
    }
    void EnterPub() {
        player.SendToChangeName("Al");
        manager->SetSetupJson(StageInstance::MakeSetupJson({.spotId = 8001, .levelId = 10}));
        Go("ENTER_STAGE");
        // Entering the stage does not wait for the game server, and the tests need the connection.
        ASSERT_TRUE(Until([this] { return manager->GameServerObj()->Get<GameServer>()->IsConnected(); }));
    }
};

// Another player, who sits in the pub and looks.
class Onlooker final : public NetworkBase {
public:
    void Visit(int player, int port) {
        // Set before connecting, since OnConnected sends it.
        _player = player;
        Setup("Onlooker", "127.0.0.1", port);
        Connect();
    }
    std::vector<EnterPubNotify> seen;
    bool isInside = false;  // and has been told who else is

private:
    void OnConnected() override {
        Send(LoginRequest{._playerId = _player});
        Send(EnterPubRequest{._playerId = _player, ._heroId = 10010, ._x = 20, ._y = 20});
        // Sent last so that its answer marks the end of what the server tells a newcomer. Once it
        // is there, an empty list means that nobody else is inside.
        Send(KeepAliveRequest{._playerId = _player});
    }
    void OnPacket(std::uint16_t packetType, std::string_view frame) override {
        // Stays true, whatever packets follow.
        isInside |= packetType == KeepAliveResponse::Type;
        if (packetType == EnterPubNotify::Type) seen.push_back(PacketBase::ReadPacket<EnterPubNotify>(frame));
    }
    int _player = 0;
};

TEST_F(PubDoor, WhoChangesClothesInsideIsSeenInTheNewOnes) {
    constexpr int CAPE = 2411;
    ItemSlot& back = *player.Current()->EquipBag().GetSlot(static_cast<int>(Unit::EquipPart::CAPE));
    ItemSlot& bag = Give(Type::EQUIPPABLE, CAPE);
    server.AddPlayer(8, "Bo");
    EnterPub();
    auto& bo = Make("Onlooker").Add<Onlooker>();
    bo.Visit(8, server.PubPort());
    // The first notice tells of the hero who was inside before. Each change of clothes must then
    // bring exactly one more.
    ASSERT_TRUE(Until([&] { return bo.seen.size() == 1; }));
    const auto before = bo.seen[0]._equipments;

    player.Inven().Wear(bag, back);
    ASSERT_TRUE(Until([&] { return bo.seen.size() == 2; }));
    EXPECT_EQ(std::ranges::count(bo.seen[1]._equipments, CAPE), 1);
    EXPECT_EQ(GridCell(bo.seen[1]._x, bo.seen[1]._y), player.Current()->Instance()->Cell());
    back.SetVisible(false);
    ASSERT_TRUE(Until([&] { return bo.seen.size() == 3; }));
    // A hidden cape is left out of the list, which is then the same as before it was put on.
    EXPECT_EQ(bo.seen[2]._equipments, before);
}

TEST_F(PubDoor, WhoLeavesWaitsForTheServerButNotForEver) {
    EnterPub();
    // The word that the hero has left comes a minute late.
    server.Cause({.frame = ExitPubNotify::Type, .late = std::chrono::seconds(60)});
    Leave();
    EXPECT_TRUE(Shows("WaitPopup"));
    Pass(5);
    // Only about six seconds have passed by now, far less than that minute, so the town is reached
    // without the server's word.
    Arrive();
    EXPECT_EQ(Place(), "Town");
    EXPECT_FALSE(Shows("WaitPopup"));
}

TEST_F(PubDoor, WhoLeavesWhileTheServerComesBackIsNotSeenInsideAgain) {
    server.AddPlayer(8, "Bo");
    EnterPub();
    server.Stop();
    player.GainGold(1);  // which the server must know first
    Leave();
    ASSERT_TRUE(Until([this] { return Shows("AlertPopup(Clone)"); }));
    server.Start();
    // The connection must be back before the second try, for this is the moment when the hero
    // could be taken into the pub again.
    ASSERT_TRUE(Until([this] { return manager->GameServerObj()->Get<GameServer>()->IsConnected(); }));
    Pass(0.5f);
    Tap("AlertPopup(Clone)/Background/ConfirmButton");  // try again
    ASSERT_TRUE(Until([this] { return Place() == "Town"; }));
    auto& bo = Make("Onlooker").Add<Onlooker>();
    bo.Visit(8, server.PubPort());
    // Waits until the onlooker has been told who is there. Before that the list would be empty in
    // any case.
    ASSERT_TRUE(Until([&] { return bo.isInside; }));
    EXPECT_TRUE(bo.seen.empty());
}

}  // namespace stage_pub_test
