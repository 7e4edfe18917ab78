#pragma once

#include <map>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/StorageManager.h"
#include "account/log/UserlogManager.h"
#include "shell/ShellWorld.h"
#include "shell/net/NetworkManager.h"
#include "support/GameServerFixture.h"

// A run of the game, from its login on, in which dice play: what is done to the account is what the stage and the
// screens do.
class AccountPlay : public ShellWorld {
public:
    AccountPlay(GameServerFixture& server, int seed);

    void Step();    // one thing that a player does; the answers may be still to come
    void Settle();  // until the server has answered all
    void LeaveGame();

    static std::vector<std::string> Doings();  // all that there are
    std::map<std::string, int> done;           // how often each came about
    std::vector<std::string> story;            // what was done, in order

private:
    using Type = ItemDescriptor::ItemType;
    struct Doing;
    static const Doing doings[];
    void TestBody() override {}

    Json Ask(Json request);
    void LogIn();

    // What happens at once, and is told to the server later.
    void PickUp();
    void FindGold();
    void GainExp();
    void ThrowAway();
    void OpenDoor();
    void Wear();
    void TakeOff();
    void ChangeHero();
    void CloseScreen();

    // What the server must do.
    void Sell();
    void Buy();
    void Enhance();
    void Decompose();
    void Craft();
    void SetGem();
    void FreeGem();
    void Sort();
    void Store();
    void Fetch();
    void SortStorage();
    void Expand();
    void Learn();
    void OpenTreasure();
    void ReadMail();
    void HandInQuest();
    void Rest();

    // For a request that names items by the server's ids: it waits until they have them.
    void AfterLog(std::function<void()> request);
    void Await();  // the answers, over a line that may fail
    void Disturb();
    MessageAgentBase::ResultDelegate Then(std::function<void()> change = [] {});
    void Done();

    template <class Fits>
    static ItemSlot* AnySlot(const ItemBag& bag, Fits fits);
    static ItemSlot* AnySlot(const ItemBag& bag);
    ItemBag& AnyBag();  // of the three for things, not costumes
    ItemSlot* AnyEquipment();
    bool MoveAny(StorageManager::SelectedItemMaps& selected, bool toStorage);

    GameServerFixture& _server;
    const Doing* _doing = nullptr;
    NetworkManager& _network = Make("NetworkManager").Add<NetworkManager>();
    EgoPlayer& _player = EgoPlayer::Instance();
    UserlogManager& _log = UserlogManager::Instance();
    engine::log::Capture _lines;
};
