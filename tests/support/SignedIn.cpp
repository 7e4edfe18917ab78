/*
 * Brings the game through its login into an empty scene, then offers steps that change the account
 * and wait for the server. Give and Earn change the player on the device first, send the change,
 * and call Settle, so both sides have caught up when the test goes on. ExpectServerAgrees compares
 * the two by loading the server's answer into a second runtime.
 */
#include "support/SignedIn.h"

#include <nlohmann/json.hpp>

#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "core/ResourceManager.h"
#include "engine/files/Preferences.h"
#include "shell/LoginRecord.h"
#include "shell/SceneBase.h"
#include "shell/net/NetworkManager.h"
#include "support/AccountLines.h"
#include "support/Tables.h"

SignedIn::SignedIn() : FreshWorld(PictureMode()) {
    PreparePictures();
    engine::Preferences::Current().SetInt("location", 0);
    LoginRecord{}.Store();
    ResourceManager::Create("Prefab/Game", nullptr);
    manager = SceneManagerGame::Instance();
    EXPECT_TRUE(Until([this] {
        const engine::Object* signOut = manager->UIRoot()->Find("LoginUI(Clone)/SignOutButton");
        // The button may not exist yet in the first frames, so a missing one just means to wait
        // on.
        return signOut && signOut->Active();
    }));

    engine::Object& nowhere = Make("Nowhere", manager->GameRoot());
    nowhere.SetActive(false);
    nowhere.Add<SceneBase>();
    manager->ChangeScene({.scene = &nowhere});
    Settle();
}

ItemSlot& SignedIn::Give(Type type, int id, int count) {
    const auto filled = player.AddItemLikeServer(InventoryManager::MakeNewItem(type, id), count);
    if (filled.empty()) throw std::runtime_error("there is no room for item " + std::to_string(id));
    // One gift can spread over several slots, and each gets its own log entry with the count that
    // went into it.
    for (const auto& [slot, added] : filled)
        UserlogManager::Instance().AddUserlog(Userlog::ItemAdd(*slot->Item(), added), false);
    UserlogManager::Instance().SendToSyncUserlog(true);
    Settle();
    return *filled.begin()->first;
}

void SignedIn::Earn(Gains gains) {
    player.SetGold(player.Gold() + gains.gold);
    player.SetCrystal(player.Crystal() + gains.crystal);
    player.SetRp(player.Rp() + gains.rp);
    player.SetExp(player.Exp() + gains.exp);
    // Each call may raise the level once more, so it repeats until none is due. The sync comes
    // afterwards and carries the final state.
    while (player.CheckLevelUp()) {
    }
    player.SendToSyncPlayer();
    Settle();
}

void SignedIn::Settle() {
    const auto answered = [] { return !NetworkManager::Instance()->HasRequests(); };
    constexpr float frame = 0.001f;  // the game's clock is no faster than the server's: what it says can still be read
    do {
        ASSERT_TRUE(Until(answered, frame)) << "the server doesn't answer";
        // Popups and scenes may send new requests during this time, so the loop starts over unless
        // it ends with none open.
        Pass(0.4f);
    } while (!answered());
}

void SignedIn::TapTwice(engine::Object& button) {
    Tap(button);
    // Frames of zero length let the answer arrive without moving the game's clock between the
    // taps.
    EXPECT_TRUE(Until([] { return !NetworkManager::Instance()->HasRequests(); }, 0));
    Tap(button);
    Settle();
}

void SignedIn::ExpectServerAgrees() {
    // Log and quests that still wait on the device must go out before the account is asked for, or
    // the answer would lack them.
    UserlogManager::Instance().SendToSyncUserlog(true);
    player.Quest().SendToSyncQuest();
    Json account;
    NetworkManager::Instance()->SendApi({{"name", "data_all_get"},
                                         {"player_id", player.PlayerLongId()},
                                         {"player_instance_id", player.PlayerInstanceId()}},
                                        [&](const Json& reply) { account = reply; });
    Settle();
    // Taken before the second runtime exists, as the same call later describes the account loaded
    // there.
    const std::vector<std::string> device = AccountLines();

    const engine::Runtime nextRun({.content = PROJECT_ROOT "/content"});
    // The tables come before the account, as they do in a login: its items and quests refer to
    // them.
    SampleGame();
    engine::Scene::Current().Create("NetworkManager").Add<NetworkManager>();
    ASSERT_TRUE(EgoPlayer::Instance().SetupAll(account));
    EXPECT_EQ(Difference(device, AccountLines()), "");
}
