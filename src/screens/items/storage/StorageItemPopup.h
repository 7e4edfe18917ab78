#pragma once

#include "screens/items/storage/StorageBagsPopup.h"

// The player's own bags, to choose what goes into the storage.
class StorageItemPopup final : public StorageBagsPopup {
public:
    static constexpr int MAX_ITEM_SLOT = 15;
    using ClosingCallback = engine::Handler<void(int tab)>;  // hears which tab was open last

    static void Describe(engine::ClassInfo& as);

    StorageItemPopup() : StorageBagsPopup(Side::INVENTORY, MAX_ITEM_SLOT) {}
    void Setup(int currTabIndex, ClosingCallback callback);
    void Close() override;

private:
    void OnClickCommit();
    void SendChosen();

    ClosingCallback _closingCallback;
};
