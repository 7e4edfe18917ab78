#pragma once

#include <functional>
#include <string>

#include "account/EgoPlayer.h"

class SceneManagerGame;
class SlotManagerPopup;

// What a plain player does for the hero between fights, by touch: wears the best there is, sells the rest, and buys
// what is worth its price. It judges a piece by its record, and knows nothing of crafting, enhancing or gems.
class Outfitter {
public:
    Outfitter();

    // With no screen open: each opens its own by that button, and closes it again.
    static bool HasBetterGear();
    void WearTheBest(engine::Object& bagButton);
    void TakeAllOff(engine::Object& bagButton);
    void Learn(engine::Object& bagButton, engine::Object& skillButton);  // from its books, until the buttons are full

    // In the shop that is open.
    void SellSpares();
    void BuyGear(int shopId);
    void BuyBooks(int shopId);
    void BuyMaterials(int shopId, int forShopId);  // what the next level of another shop asks for
    void Upgrade(int shopId);

private:
    using Test = std::function<bool(const ItemSlot&)>;

    void Settle() const;
    void Touch(engine::Object& object) const;
    engine::Object& Screen() const;  // on top
    void Press(const std::string& button) const;
    void Trade(const std::function<void()>& business) const;
    void OpenSheet(const ItemSlot& bagSlot) const;
    void OpenSheet(SlotManagerPopup& grid, engine::Object& pageButtons, const Test& isIt) const;
    void Buy(const ItemDescriptor& good, int count = 1) const;

    SceneManagerGame& _manager;
    EgoPlayer& _account = EgoPlayer::Instance();
};
