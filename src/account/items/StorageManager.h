#pragma once

#include <array>

#include "account/MessageAgentBase.h"
#include "account/items/ItemBag.h"

// The account's store: three bags beside those that the heroes carry. What lies there is out of the way until it is
// taken back.
class StorageManager final : public MessageAgentBase {
public:
    // From the login reply. Before it there are no slots.
    void SetupBags(int slotCount);
    void SetupItems(const Json& itemObjList);

    const std::array<ItemBag, 3>& Bags() const { return _bags; }
    ItemBag& Default() { return _bags[0]; }  // equipment
    ItemBag& Normal() { return _bags[1]; }
    ItemBag& Use() { return _bags[2]; }
    ItemBag& GetBag(bool ofStorage, int bagIndex);  // one of these, or the account's bag of the same kind

    bool Using = false;  // its screen is open

    // What was chosen in each of the three bags, of the account or of the storage: whole stacks. They move once the
    // server has agreed, before the callback. What the server doesn't know yet stays where it is.
    using SelectedItemMaps = std::array<ItemSlotManager::SlotCounts, 3>;
    void SendToInput(const SelectedItemMaps& selectedItemMaps, ResultDelegate successCallback);
    void SendToOutput(const SelectedItemMaps& selectedItemMaps, ResultDelegate successCallback);

    // Sorted copies of the bags. The callback copies them back.
    void SendToSyncStorage(const ItemBag& defaultBag, const ItemBag& normalBag, const ItemBag& useBag, bool merged,
                           ResultDelegate successCallback);
    // More slots for each bag; the crystals are paid before the callback.
    void SendToExpand(int needCrystal, ResultDelegate successCallback);

private:
    void SendToMove(bool toStorage, const SelectedItemMaps& selectedItemMaps, ResultDelegate successCallback);

    std::array<ItemBag, 3> _bags{ItemBag(0), ItemBag(0), ItemBag(0)};
};
