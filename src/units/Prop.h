#pragma once

#include "data/economy/ItemDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "units/Thing.h"

// What a hero can open, pick up, break or use: chests, drops, gold, decoration, portals, the quest board, the black
// market. Prop.cpp is the thing itself, PropUse.cpp what it does for whoever touches it.
class Prop final : public Thing {
public:
    MEMBER_ENUM(States, int, IDLE = 0, ACTIVE)

    // False, with a line in the log, when the table lacks it.
    bool Setup(ActorManager* manager, int id, Direction dir, ActorTeam team, int level, bool lazyInit);

    void SetItem(ItemDescriptor::ItemType itemType, int itemId);  // what lies on the floor
    int Capacity() const { return _capacity; }                    // how many of it; the amount of gold
    void SetCapacity(int count) { _capacity = count; }

    bool CanInteract(const Actor* caster) const override;
    void Interact(Actor* actor) override;

    // Crystal boxes.
    int GetCrystalCountToOpen() const;
    int GetBossDifficulty() const;
    bool IsSpecialItemBox();  // something rare is in it
    // What is in it stays the same until the server has confirmed that it was opened.
    const std::vector<Loot>& BoxRewards();

    bool IsShow() const override;
    void CustomUpdate() override;
    void OnCreate() override;

private:
    using BossType = DungeonBossInfoDescriptor::BossType;

    bool RemoveFrom(StageInstance& stage) override;
    void FlyToPlayer();
    bool IsOnOffer() const;
    bool HasRoomInBag() const;
    bool IsHeardWhenTouched() const;
    void DropItems();
    void PickUpItem(const Actor& actor);
    void TakeIntoBag();
    void PickUpGold(Actor& actor);
    void UsePortal(const Actor& actor);
    void AskForTown();
    void UseBossPortal(BossType type);  // one that has to be bought first
    void ShowPurchasePortalPopup(BossType type);
    void RequestPurchasePortal(BossType type);
    void ShowPortalPopup(BossType type);
    void UseBoard();
    void UseBlackMarket();

    ItemDescriptor::ItemType _itemType{};
    int _itemId = 0, _capacity = 1;
    int _dropCount = 0;       // how often it has given out what it has: once at most
    int _refusedInTurn = -2;  // when the bag was last too full for it
    float _dropTime = 0;
    std::optional<std::vector<Loot>> _boxRewards;
};
