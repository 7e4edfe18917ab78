#pragma once

#include <memory>

#include "account/MessageAgentBase.h"
#include "core/OrderedMap.h"
#include "data/economy/ResourceShopDescriptor.h"

class ItemBase;

// Asks the server for services that cost crystals or gold. Whoever asks knows the price. Once the server has agreed it
// is paid here and the account has what was bought; then comes the callback. None is called when the server refuses.
class CrystalManager final : public MessageAgentBase {
public:
    using RewardItems = OrderedMap<std::shared_ptr<ItemBase>, int>;  // how many of each

    void SendToResurrect(int needCrystal, int needGold, ResultDelegate successFunc);
    void SendToPurchasePortal(int needCrystal, int kind, ResultDelegate successFunc);

    // The treasure box of a dungeon: first whether it may be opened, then its contents. The items were made here; they
    // lie in the bags before the callback.
    void SendTreasureBoxReady(ResultDelegate successFunc, ResultDelegate failureFunc);
    void SendTreasureBoxOpen(int needCrystal, int bossType, int rewardGold, const RewardItems& rewardItemDict,
                             ResultDelegate successFunc);
    static bool IsFree(const Json& reply);  // to either of these: then the box costs nothing

    // A rest at the inn brings all free decompositions back.
    void SendToRest(int needGold, ResultDelegate successFunc);
    void SendToUnlockChainSlot(int needGold, ResultDelegate successFunc);
    void SendToExpandInvenSlot(int needCrystal, ResultDelegate successFunc);
    void SendToBuyGold(const ResourceShopDescriptor::ResourceTier& tier, ResultDelegate successFunc);
};
