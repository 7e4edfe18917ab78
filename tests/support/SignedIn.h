#pragma once

#include "account/EgoPlayer.h"
#include "account/items/ItemSlot.h"
#include "shell/SceneManagerGame.h"
#include "support/FreshWorld.h"
#include "support/GameServerFixture.h"
#include "support/Pictures.h"
#include "support/Touch.h"

// The whole game beside the real server. A new guest has signed in, and stands in a scene without anything: the place
// to open a screen and touch it.
//
//   class Smithy : public SignedIn {};
//   TEST_F(Smithy, TakesItsPrice) {
//       Earn({.gold = 500});
//       ItemSlot& sword = Give(Type::EQUIPPABLE, 1112);
//       …
//       Settle();
//       Look("smithy");
//       ExpectServerAgrees();
class SignedIn : public FreshWorld {
protected:
    using Type = ItemDescriptor::ItemType;

    SignedIn();

    // On the device and on the server alike.
    ItemSlot& Give(Type type, int id, int count = 1);  // the first slot that got some
    struct Gains {
        int gold = 0, crystal = 0, rp = 0, exp = 0;
    };
    void Earn(Gains gains);

    void Settle();  // until all requests are answered, and popups have finished opening or closing
    void TapTwice(engine::Object& button);  // quickly: yet the server has answered before the second tap
    // After the log has been sent, the next login would find the account just as it is now.
    void ExpectServerAgrees();

    GameServerFixture server;
    EgoPlayer& player = EgoPlayer::Instance();
    SceneManagerGame* manager = nullptr;
};
