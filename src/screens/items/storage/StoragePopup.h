#pragma once

#include "screens/items/storage/StorageBagsPopup.h"

// The storage, as a shop of the town opens it: things are taken out, put in and sorted, and more room is bought.
class StoragePopup final : public StorageBagsPopup {
public:
    static constexpr int MAX_PAGE = 10;  // up to which more room is offered
    static constexpr int MAX_ITEM_SLOT = 25;

    static void Describe(engine::ClassInfo& as);

    StoragePopup() : StorageBagsPopup(Side::STORAGE, MAX_ITEM_SLOT) {}
    void Setup();

    void OnStart() override;
    void OnDisable() override;

private:
    void CountPages();
    void RefreshInventory() override;

    void OnClickInputButton();
    void OnClickOutputButton();
    void OnClickSortButton();
    void ExecuteSort();
    void OnClickExpandButton();
    void OnConfirmExpand();
};
