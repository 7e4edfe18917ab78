#pragma once

#include <memory>
#include <vector>

#include "account/MessageAgentBase.h"

class ItemBase;

// What the smuggler offers this account. A success callback comes with the reply, once all is booked.
class BlackMarket final : public MessageAgentBase {
public:
    static BlackMarket& Instance();

    void SendToBlackMarketOpen(const std::vector<int>& itemIndices, bool refresh, ResultDelegate successFunc);
    void SendToBlackMarketPurchase(const std::shared_ptr<ItemBase>& item, int count, int needGold, int needCrystal,
                                   int index, ResultDelegate successFunc);
    const std::vector<int>& BlackMarketItemIndices() const { return _blackMarketItemIndices; }          // on offer
    const std::vector<int>& BlackMarketPurchaseIndices() const { return _blackMarketPurchaseIndices; }  // sold
    int BlackMarketRefresh() const { return _blackMarketRefresh; }

private:
    std::vector<int> _blackMarketItemIndices, _blackMarketPurchaseIndices;
    int _blackMarketRefresh = 0;
};
