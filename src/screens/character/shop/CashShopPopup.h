/*
 * Declares the cash shop's popup, which keeps the open tab, the page and a set of cells that are
 * used again for every page.
 */
#pragma once

#include <vector>

#include "data/economy/CashShopTabDescriptor.h"
#include "screens/Pages.h"
#include "shell/SpinePopupBase.h"

class CashShopItemSlot;

// The catalogue of items that are sold for crystals, in tabs and pages.
class CashShopPopup final : public SpinePopupBase {
public:
    // Tab() numbers from 1, so three tabs need the objects Tab1 to Tab3 under Background.
    static constexpr int SINGLE_ITEM_PER_PAGE = 10, TAB_SIZE = 3;

    static void Describe(engine::ClassInfo& as);

    void Setup();
    void Sync() override;

private:
    engine::Object& Tab(int index) const;
    void OnClickTab(engine::Object& selected);
    void OnClickBackward();
    void OnClickForward();

    CashShopTabDescriptor::TabType _tab = CashShopTabDescriptor::TabType::SPECIAL;
    Pages _pages{SINGLE_ITEM_PER_PAGE};
    std::vector<engine::Ref<CashShopItemSlot>> _singleItemSlots;
};
