/*
 * Sends purchases to the server and books them here once it agrees. Each method wraps the caller's
 * callback in a function that first changes the account and then calls it, so the callback sees
 * the new balance. Prices are copied into that function when the request is made, so what is paid
 * is what was sent, however long the answer takes.
 */
#include "account/CrystalManager.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/SmithCharges.h"
#include "account/items/InventoryManager.h"
#include "core/JsonHelper.h"

void CrystalManager::SendToResurrect(int needCrystal, int needGold, ResultDelegate successFunc) {
    EgoPlayer& player = EgoPlayer::Instance();
    // The player is held by reference, which works because the one EgoPlayer lasts for the whole
    // run; the rest is copied.
    const auto bought = [=, &player](const Json& reply) {
        player.Pay({.gold = needGold, .crystal = needCrystal});
        successFunc(reply);
    };
    SendRequest("resurrect",
                {{"need_crystal", needCrystal}, {"need_gold", needGold}, {"lb_revival", player.LbRevival()}},
                OnResult(bought));
}

void CrystalManager::SendToPurchasePortal(int needCrystal, int kind, ResultDelegate successFunc) {
    const auto bought = [=](const Json& reply) {
        EgoPlayer::Instance().Pay({.crystal = needCrystal});
        EgoPlayer::Instance().PurchasePortal(kind);
        successFunc(reply);
    };
    SendRequest("purchase_portal", {{"need_crystal", needCrystal}, {"kind", kind}}, OnResult(bought));
}

// The request names the number of slots before the purchase, and the count goes up when the answer
// comes: with 2 slots it sends 2, and success makes it 3.
void CrystalManager::SendToUnlockChainSlot(int needGold, ResultDelegate successFunc) {
    EgoPlayer& player = EgoPlayer::Instance();
    const auto bought = [=, &player](const Json& reply) {
        player.Pay({.gold = needGold});
        player.SetChainSlot(player.ChainSlot() + 1);
        successFunc(reply);
    };
    SendWithoutLog("unlock_chain_slot", {{"need_gold", needGold}, {"chain_slot", player.ChainSlot()}},
                   OnResult(bought));
}

void CrystalManager::SendToExpandInvenSlot(int needCrystal, ResultDelegate successFunc) {
    const auto bought = [=](const Json& reply) {
        EgoPlayer::Instance().Pay({.crystal = needCrystal});
        EgoPlayer::Instance().ExpandInvenSlot();
        successFunc(reply);
    };
    SendWithoutLog("expand_inven_slot", {{"need_crystal", needCrystal}}, OnResult(bought));
}

void CrystalManager::SendToBuyGold(const ResourceShopDescriptor::ResourceTier& tier, ResultDelegate successFunc) {
    EgoPlayer& player = EgoPlayer::Instance();
    // The tier is a reference that may be gone when the answer comes, so its numbers are taken out
    // now. A tier of 1000 gold with a bonus of 100 sends 1100 and books 1100.
    const int crystal = tier._crystal, gold = tier._gold + tier._bonus;
    const auto bought = [=, &player](const Json& reply) {
        player.Pay({.crystal = crystal});
        player.Receive({.gold = gold});
        successFunc(reply);
    };
    SendWithoutLog("gold_buy",
                   {{"level", tier._level}, {"crystal", crystal}, {"gold", gold}, {"lb_gold", player.LbGold()}},
                   OnResult(bought));
}

bool CrystalManager::IsFree(const Json& reply) {
    // Starts as false, so the box has to be paid for unless the reply says otherwise.
    bool isFree = false;
    JsonHelper::GetBoolField(reply, "free", isFree);
    return isFree;
}

void CrystalManager::SendTreasureBoxReady(ResultDelegate successFunc, ResultDelegate failureFunc) {
    SendRequest("treasure_box_ready", Json::object(), OnResult(std::move(successFunc), std::move(failureFunc)));
}

void CrystalManager::SendTreasureBoxOpen(int needCrystal, int bossType, int rewardGold,
                                         const RewardItems& rewardItemDict, ResultDelegate successFunc) {
    // The rewards are gathered twice: as JSON for the server, and as shared pointers that keep the
    // items alive until the reply puts them in the bags.
    Json rewards = Json::array();
    InventoryManager::ItemList items;
    for (const auto& [item, count] : rewardItemDict) {
        rewards.push_back(InventoryManager::MakeRewardJson(*item, count));
        items.push_back(item);
    }
    const auto opened = [=](const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        player.Inven().OnHandleResultItems(reply, items);
        if (!IsFree(reply)) player.Pay({.crystal = needCrystal});
        player.Receive({.gold = rewardGold});
        successFunc(reply);
    };
    SendRequest("treasure_box_open",
                {{"need_crystal", needCrystal},
                 {"boss_type", bossType},
                 {"reward_gold", rewardGold},
                 {"reward_items", rewards}},
                OnResult(opened));
}

void CrystalManager::SendToRest(int needGold, ResultDelegate successFunc) {
    // Set before the request goes out, so that the charges are marked as busy while the answer is
    // pending.
    SmithCharges::Instance().Charging = true;
    // Takes the answer itself instead of going through OnResult, because a refusal has work to do
    // as well: it clears the flag, though nothing is paid and no callback follows.
    const auto answered = [needGold, successFunc](bool succeeded, const Json& reply) {
        SmithCharges& charges = SmithCharges::Instance();
        int count;
        std::int64_t tick;
        if (succeeded) {
            // The count and the tick are the server's own, not worked out here.
            if (!JsonHelper::GetIntField(reply, "decompose_count", count)) return;
            charges.ChargedDecomposeCount = count;
            if (!JsonHelper::GetLongField(reply, "last_decompose_tick", tick)) return;
            charges.LastDecomposeTick = tick;
            EgoPlayer::Instance().Pay({.gold = needGold});
        }
        charges.Charging = false;
        if (succeeded) successFunc(reply);
    };
    SendWithoutLog("rest", {{"need_gold", needGold}}, answered);
}
