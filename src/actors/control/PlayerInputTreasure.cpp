/*
 * Opens a crystal box in three steps, each started by the answer to the one before: the server is
 * asked whether the opening is free, the player confirms in a popup, and the server is told of the
 * opening with its gold and items. _treasureBox carries the box from step to step, and each step
 * tests it again, as it may be none by then. The box opens and the reward shows only with the last
 * reply.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionReact.h"
#include "actors/control/PlayerInputStrategy.h"
#include "screens/dungeon/run/CrystalBoxOpenPopup.h"
#include "screens/dungeon/run/CrystalBoxPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

constexpr int GRAND_BOX = 130000011;
constexpr int MOST_ITEMS = 5;  // in one box

CrystalBoxOpenPopup::Type KindOf(Prop& box) {
    using enum CrystalBoxOpenPopup::Type;
    // The price decides first, and only at 10 do the box's flag and then its id count: a special
    // box of 10 is SPECIAL even with the id GRAND_BOX.
    switch (box.GetCrystalCountToOpen()) {
        case 10:
            if (box.IsSpecialItemBox()) return SPECIAL;
            return box.Desc()->_id == GRAND_BOX ? MINE_OF_THE_DEATH : NORMAL;
        case 20:
            return LEGENDARY;
        default:
            return NORMAL;
    }
}

}  // namespace

// The server knows whether the player opens it for nothing. When it doesn't say, the box has its price.
void PlayerInputStrategy::AskForTreasureBox(Prop& box) {
    _treasureBox = &box;
    EgoPlayer::Instance().CrystalMgr().SendTreasureBoxReady(
        engine::Bind(this, [this](const Json& reply) { ShowTreasureBox(CrystalManager::IsFree(reply)); }),
        engine::Bind(this, [this] { ShowTreasureBox(false); }));
}

void PlayerInputStrategy::ShowTreasureBox(bool isFree) {
    if (!_treasureBox) return;
    OpenPopupWith<CrystalBoxOpenPopup>(
        {.smartClose = false, .categoryId = SceneManagerGame::CRYSTAL_TREASURE_BOX_CATEGORY}, "CrystalBoxOpenPopup",
        CrystalBoxOpenPopup::Offer{.type = KindOf(*_treasureBox),
                                   .confirmCallback = engine::Bind(this, &PlayerInputStrategy::OpenCrystalTreasureBox),
                                   .needCrystal = _treasureBox->GetCrystalCountToOpen(),
                                   .showFree = isFree});
}

bool PlayerInputStrategy::OpenCrystalTreasureBox(CrystalBoxOpenPopup& popup) {
    EgoPlayer& player = EgoPlayer::Instance();
    if (!_treasureBox) return true;
    const int price = _treasureBox->GetCrystalCountToOpen();
    // A free opening needs no crystals: with 3 of them and a price of 10, only a popup that was
    // shown as free gets past here.
    if (player.Crystal() < price && !popup.IsShowFree()) {
        SceneManagerGame::Instance()->ShowInAppPopup();
        return true;
    }
    // Asks room for the most that a box gives, whatever this one holds, and in every bag: of 30
    // slots, 25 used will do and 26 won't.
    const auto isFull = [](const auto& bag) { return bag->MaxSlotNumber() < bag->GetUsedSlotCount() + MOST_ITEMS; };
    if (std::ranges::any_of(player.ItemBags(), isFull)) {
        Say("INVENTORY_IS_FULL");
        return true;
    }

    int gold = 0;
    CrystalManager::RewardItems items;
    for (const Actor::Loot& loot : _treasureBox->BoxRewards()) {
        if (loot.item.IsGold) {
            gold += loot.count;
        } else if (items.size() < MOST_ITEMS) {
            // Loot of which no item can be made takes none of the five places. Gold is tested
            // before, so it still adds up when they are full.
            if (const auto item = InventoryManager::MakeNewItem(loot.item.Type, loot.item.Id))
                items.Add(item, loot.count);
        }
    }

    // Gold and items are copied in, since the reply comes after this method has returned.
    const auto opened = [this, gold, items](const Json& reply) {
        // Emptying the member makes a later confirmation end at once. If the box is gone, the
        // reward is shown all the same.
        if (Prop* box = std::exchange(_treasureBox, nullptr)) {
            auto open = std::make_shared<ActorActionReact>(box);
            open->Setup(ThisActor());
            box->Controller()->AddActionQueue(open, ActionAddType::FORCE);
        }
        const bool isFree = CrystalManager::IsFree(reply);
        OpenPopup<CrystalBoxPopup>("CrystalBoxPopup",
                                   CrystalBoxPopup::Reward{.gold = gold, .items = items, .isFree = isFree});
    };
    player.CrystalMgr().SendTreasureBoxOpen(price, _treasureBox->GetBossDifficulty(), gold, items,
                                            engine::Bind(this, opened));
    return true;
}
