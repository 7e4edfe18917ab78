#pragma once

#include <vector>

#include "engine/scene/Deferred.h"
#include "shell/SpinePopupBase.h"

class BlackMarketDescriptor;
class BlackMarketSlot;

// What the smuggler has on offer: each row can be bought once. The server decides about the goods; open the screen
// after BlackMarket::SendToBlackMarketOpen has succeeded.
class BlackMarketPopup final : public SpinePopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(int blackMarketId) { _id = blackMarketId; }
    void Sync() override;
    void Close() override;

private:
    void Show();
    void OnClickBlackMarketSlot(int index);
    void OnClickBuy(int index);
    void PurchaseItem(int index);
    void OnPurchased(int index);
    void OnClickRefreshButton();

    engine::Deferred<int> _id{this, &BlackMarketPopup::Show};
    const BlackMarketDescriptor* _desc = nullptr;
    std::vector<engine::Ref<BlackMarketSlot>> _slots;  // one for each of the market's
    bool _dirty = false;                               // something was bought
};
