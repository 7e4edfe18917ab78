#include "account/CrystalManager.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/InventoryManager.h"
#include "core/JsonHelper.h"

void CrystalManager::Send(const char* name, const Json& fields, ResultDelegate successFunc) {
    SendRequest(name, fields, OnResult(std::move(successFunc)));
}

void CrystalManager::SendToResurrect(int needCrystal, int needGold, ResultDelegate successFunc) {
    Send("resurrect",
         {{"need_crystal", needCrystal}, {"need_gold", needGold}, {"lb_revival", EgoPlayer::Instance().LbRevival()}},
         std::move(successFunc));
}

void CrystalManager::SendToPurchasePortal(int needCrystal, int kind, ResultDelegate successFunc) {
    Send("purchase_portal", {{"need_crystal", needCrystal}, {"kind", kind}}, std::move(successFunc));
}

void CrystalManager::SendToUnlockChainSlot(int needGold, ResultDelegate successFunc) {
    Send("unlock_chain_slot", {{"need_gold", needGold}, {"chain_slot", EgoPlayer::Instance().ChainSlot()}},
         std::move(successFunc));
}

void CrystalManager::SendToExpandInvenSlot(int needCrystal, ResultDelegate successFunc) {
    Send("expand_inven_slot", {{"need_crystal", needCrystal}}, std::move(successFunc));
}

void CrystalManager::SendToBuyGold(const ResourceShopDescriptor::ResourceTier& tier, ResultDelegate successFunc) {
    Send("gold_buy",
         {{"level", tier._level},
          {"crystal", tier._crystal},
          {"gold", tier._gold + tier._bonus},
          {"lb_gold", EgoPlayer::Instance().LbGold()}},
         std::move(successFunc));
}

void CrystalManager::SendTreasureBoxReady(ResultDelegate successFunc, ResultDelegate failureFunc) {
    SendRequest("treasure_box_ready", Json::object(), OnResult(std::move(successFunc), std::move(failureFunc)));
}

void CrystalManager::SendTreasureBoxOpen(int needCrystal, int bossType, int rewardGold,
                                         const RewardItems& rewardItemDict, ResultDelegate successFunc) {
    Json rewards = Json::array();
    InventoryManager::ItemList items;
    for (const auto& [item, count] : rewardItemDict) {
        rewards.push_back(InventoryManager::MakeRewardJson(*item, count));
        items.push_back(item);
    }
    const auto opened = [items, successFunc](const Json& reply) {
        EgoPlayer::Instance().Inven().OnHandleResultItems(reply, items);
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
    EgoPlayer::Instance().Charging = true;
    const auto answered = [successFunc](bool succeeded, const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        int count;
        std::int64_t tick;
        if (succeeded) {
            if (!JsonHelper::GetIntField(reply, "decompose_count", count)) return;
            player.ChargedDecomposeCount = count;
            if (!JsonHelper::GetLongField(reply, "last_decompose_tick", tick)) return;
            player.LastDecomposeTick = tick;
        }
        player.Charging = false;
        if (succeeded) successFunc(reply);
    };
    SendRequest("rest", {{"need_gold", needGold}}, answered);
}
