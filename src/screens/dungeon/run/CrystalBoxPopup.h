#pragma once

#include <memory>

#include "core/OrderedMap.h"
#include "engine/scene/Deferred.h"
#include "engine/ui/Pointer.h"
#include "shell/PopupBase.h"

class ItemBase;

// Shows what a crystal box, or a quest of the board, has given: gold, crystals and items, in two columns.
class CrystalBoxPopup final : public PopupBase {
public:
    MEMBER_ENUM(Type, int, CRYSTAL_BOX = 0, QUEST)

    static void Describe(engine::ClassInfo& as);

    struct Reward {
        Type type = Type::CRYSTAL_BOX;
        int gold = 0, crystal = 0;
        OrderedMap<std::shared_ptr<ItemBase>, int> items;  // how many of each
        bool isFree = false;
    };
    void Setup(Reward reward) { _reward = std::move(reward); }

    void OnStart() override;
    void OnDisable() override;

private:
    void Show();
    void AddSlot(engine::Object& slot);

    engine::Deferred<Reward> _reward{this, &CrystalBoxPopup::Show};
    int _slotCount = 0;
};

// A row of it with money.
class CrystalBoxGoldSlot final : public engine::Component {
public:
    MEMBER_ENUM(Money, int, GOLD = 1, CRYSTAL)
    void Setup(Money money, int amount);
};

// A row of it with an item; a tap shows more of that.
class CrystalBoxItemSlot final : public engine::Component, public ui::Touchable {
public:
    void Setup(std::shared_ptr<ItemBase> item, int count);
    void OnClick() override;
    bool OnLongPress() override;

private:
    std::shared_ptr<ItemBase> _item;
};
