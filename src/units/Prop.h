#pragma once

#include "actors/Actor.h"
#include "data/economy/ItemDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"

class AlertPopup;

// What a hero can open, pick up, break or use: chests, drops, gold, decoration, portals, the quest board, the black
// market. Prop.cpp is the thing itself, PropUse.cpp what it does for whoever touches it.
class Prop final : public Actor {
public:
    MEMBER_ENUM(States, int, IDLE = 0, ACTIVE)

    static void Describe(engine::ClassInfo& as);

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
    bool IsSpecialItemBox() const;
    // What is in it stays the same until the server has confirmed that it was opened.
    const std::vector<Loot>& BoxRewards(ActorClass limitClass, int limitLevel);

    bool IsShow() const override;
    void UpdateVisibility() override;
    bool AddAbnormality(std::shared_ptr<Abnormality>) override { return false; }
    void CustomUpdate() override;
    void CustomFixedUpdate() override;
    void OnCreate() override;

private:
    void CreateModel();
    void FlyToPlayer();
    void PickUpItem(Actor& actor);
    void PickUpGold(Actor& actor);
    void UsePortal(Actor& actor);
    void UseBoard();
    void UseBlackMarket();
    void ShowPortalPopup(DungeonBossInfoDescriptor::BossType type, int kind);
    void ShowPurchasePortalPopup(const std::string& title, const std::string& desc);
    bool RequestPurchasePortal(AlertPopup& alertPopup);

    GridCell _cameraPos{-1, -1};  // for which its visibility was last decided
    ItemDescriptor::ItemType _itemType{};
    int _itemId = 0, _capacity = 1, _dropCount = 0;
    float _dropTime = 0;
    std::optional<std::vector<Loot>> _boxRewards;
};
