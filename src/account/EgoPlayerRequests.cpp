/*
 * Sends the account's own requests and books the results. Most methods give SendRequest a function
 * that changes the account when the server agrees and then calls the caller back, so a refusal
 * leaves the account as it was. Reset differs: it changes the numbers at once and replaces the
 * items when the reply comes. PlayerInfo makes the account's numbers into JSON for both
 * player_sync and data_all_save.
 */
#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/SmithCharges.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/JsonHelper.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/CraftMaterialDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/files/Localization.h"
#include "shell/Tell.h"

namespace {

// The numbers of the account, as developers write them to the server.
Json PlayerInfo(EgoPlayer& player) {
    // The player isn't const because ShopLevelDict has no const form; nothing is changed here.
    const SmithCharges& charges = SmithCharges::Instance();
    Json shopLevels = Json::object();
    // JSON keys are text, so shop 3 at level 2 becomes "3": 2.
    for (const auto& [shop, level] : player.ShopLevelDict()) shopLevels[std::to_string(shop)] = level;
    return {{"gold", player.Gold()},
            {"crystal", player.Crystal()},
            {"rp", player.Rp()},
            {"inven_slot_count", player.DefaultBag().MaxSlotNumber()},
            {"level", player.Level()},
            {"exp", player.Exp()},
            {"adv_level", player.AdvLevel()},
            {"adv_exp", player.AdvExp()},
            {"decompose_count", charges.ChargedDecomposeCount},
            {"last_decompose_tick", charges.LastDecomposeTick},
            {"lb_gold", player.LbGold()},
            {"lb_rp", player.LbRp()},
            {"lb_craft", player.LbCraft()},
            {"lb_revival", player.LbRevival()},
            {"lb_boss", player.LbBoss()},
            {"lb_puzzle", player.LbPuzzle()},
            {"shop_levels", std::move(shopLevels)},
            {"recipe_ids", player.Recipes()}};
}

// Items that were made here have got their ids from the server: {"17": 2147483701, …}
void TakeServerIds(const EgoPlayer& player, const Json& newlySaved) {
    // The key is the id the item has here, the value its new one. A pair that can't be used is
    // logged and passed over, and the others still go through.
    for (const auto& [key, value] : newlySaved.items()) {
        long long uid;
        std::int64_t newId;
        if (!engine::ReadNumber(key, uid))
            engine::log::Warning("parsing string key to long is failed. key=" + key);
        else if (const auto item = player.FindItem(uid); !item)
            engine::log::Warning("FindItem is failed. uid=" + key);
        else if (!JsonHelper::GetLongField(newlySaved, key, newId, 0) || newId == 0)
            engine::log::Warning("uid is INVALID. uid=0");
        else
            item->UpdateUniqueId(newId);
    }
}

}  // namespace

// The name

bool EgoPlayer::SendToChangeName(const std::string& name) {
    // Checked here first, so a forbidden name costs no request. True means that the question was
    // sent, not that the name was granted.
    if (!TableManager::Instance().MayBeCalled(name)) {
        Tell(engine::Localized("INVALID_PLAYER_NAME"), 1.5f);
        return false;
    }
    SendRequest("name_change", {{"player_name", name}}, [this, name](bool succeeded) {
        // The name changes here once the server has agreed; the return skips the message and the
        // event.
        if (succeeded) return SetName(name);
        Tell(engine::Localized("PLAYER_NAME_ALREADY_EXIST"), 1.5f);
        EventManager::Instance().DispatchEvent({PLAYER_NAME_ALREADY_EXIST});
    });
    return true;
}

// Towns and dungeons

void EgoPlayer::SendToUpgradeShop(int shopId, int needGold, const std::vector<CraftMaterialDescriptor>& materials,
                                  Callback callback) {
    Json items = Json::array();
    for (const CraftMaterialDescriptor& material : materials)
        items.push_back(InventoryManager::MakeNeedJson(material._itemType, material._itemId, material._itemCount));
    // Captures by copy, including the whole list of materials, since the caller's list may be gone
    // when the answer comes.
    const auto built = [=, this] {
        ++_shopLevelDict[shopId];
        Pay({.gold = needGold});
        for (const CraftMaterialDescriptor& material : materials)
            UseItemLikeServer(material._itemId, material._itemType, material._itemCount);
        // Must follow the taking of the materials, or quests would count those that were just
        // spent.
        Quest().UpdateItemProgress();
        callback();
    };
    SendRequest("shop_upgrade", {{"shop_id", shopId}, {"need_gold", needGold}, {"material_items", std::move(items)}},
                OnResult(built));
}

void EgoPlayer::SendToAddRecipe(int recipeId, Callback callback) {
    // The recipe is known before the callback runs; a refusal brings neither.
    SendRequest("recipe_add", {{"recipe_id", recipeId}}, [this, recipeId, callback](bool succeeded) {
        if (!succeeded) return;
        _recipes.push_back(recipeId);
        callback();
    });
}

void EgoPlayer::SendToEnterLevel(int spotId, int levelId, int floorId, StagePlayMode mode, bool continuing,
                                 ResultDelegate successFunc, ResultDelegate failFunc) {
    SendRequest("enter_level",
                {{"spot_id", spotId},
                 {"level_id", levelId},
                 {"floor_id", floorId},
                 {"mode", static_cast<int>(mode)},
                 {"refresh", GlobalConfiguration::IsTesting() && GlobalConfiguration::Current().BOSSRUN_REFRESH},
                 {"continuing", continuing}},
                OnResult(std::move(successFunc), std::move(failFunc)));
}

void EgoPlayer::SendToAdvLevelUp(ResultDelegate successFunc, ResultDelegate failFunc) {
    const auto raised = [this, successFunc](const Json& reply) {
        int level, spent;
        // Both numbers are read before either is used, so a reply without one of them changes
        // nothing.
        if (!JsonHelper::GetIntField(reply, "adv_level", level) || !JsonHelper::GetIntField(reply, "req_exp", spent))
            return;
        // The cost comes from the reply, not from NextAdvExp at this moment: a req_exp of 300 is
        // booked as -300. The level is likewise the server's and isn't counted up here.
        AddAdvExp(-spent);
        SetAdvLevel(level);
        successFunc(reply);
    };
    SendRequest("adv_levelup", {{"adv_level", AdvLevel()}, {"req_exp", NextAdvExp()}},
                OnResult(raised, std::move(failFunc)));
}

void EgoPlayer::SendToAdvExpUp(int rp, int exp, ResultDelegate successFunc, ResultDelegate failFunc) {
    // What is gained is the server's amount, which may differ from the exp that was asked for;
    // what is paid is the rp that was sent.
    const auto exchanged = [this, rp, successFunc](const Json& reply) {
        int amount;
        if (!JsonHelper::GetIntField(reply, "amount", amount)) return;
        Pay({.rp = rp});
        AddAdvExp(amount);
        successFunc(reply);
    };
    SendWithoutLog("adv_expup", {{"rp", rp}, {"exp", exp}}, OnResult(exchanged, std::move(failFunc)));
}

void EgoPlayer::ResetShopLevel() {
    // Touches shops that already have an entry and adds none.
    for (auto& [shop, level] : _shopLevelDict) level = 1;
}

void EgoPlayer::PurchasePortal(int kind) {
    // A kind is kept once, so booking the same portal again changes nothing.
    if (std::find(_portals.begin(), _portals.end(), kind) == _portals.end()) _portals.push_back(kind);
}

void EgoPlayer::ExpandInvenSlot() {
    // These bags grow by the same step. PlayerInfo reports the size of the default bag alone, so a
    // bag left out here wouldn't show in what is sent.
    for (ItemBag* bag : {&DefaultBag(), &NormalBag(), &UseBag(), &AvatarBag()})
        bag->SetMaxSlotNumber(bag->MaxSlotNumber() + economy::EXPAND_INVENTORY_SLOT_COUNT);
}

// Other players

void EgoPlayer::SendToSubmitRanking(RankingType type, int score, ResultDelegate successFunc, ResultDelegate failFunc,
                                    bool isBackground, bool continuing) {
    SendRequest("submit_ranking",
                {{"type", static_cast<int>(type)},
                 {"class", EnumName(CurrentClass())},
                 {"score", score},
                 {"continuing", continuing}},
                OnResult(std::move(successFunc), std::move(failFunc)), {.background = isBackground});
}

void EgoPlayer::SendToGetRanking(RankingType type, ResultDelegate successFunc, ResultDelegate failFunc) {
    SendRequest("get_ranking", {{"type", static_cast<int>(type)}},
                OnResult(std::move(successFunc), std::move(failFunc)));
}

// The only request of the account that doesn't name the login.
void EgoPlayer::SendToShowPlayer(int playerId, ResultDelegate successFunc, ResultDelegate failFunc) {
    // This request goes past SendRequest and OnResult, so success has to be told from the reply
    // here.
    const auto answered = [=](const Json& reply) { (JsonHelper::IsSuccess(reply) ? successFunc : failFunc)(reply); };
    NetworkManager::Instance()->SendApi(
        {{"name", "show_player"}, {"player_id", PlayerLongId()}, {"show_player_id", playerId}},
        engine::Bind(this, answered));
}

// For developers

void EgoPlayer::SendToSyncPlayer() {
    // Nothing is booked on success, because the server is the one that learns something.
    SendRequest("player_sync", PlayerInfo(*this), [] {});
}

void EgoPlayer::SendDataAllSave(bool background, Callback callback) {
    Json info = PlayerInfo(*this);
    // The adventure level and its experience are part of player_sync but are left out of this
    // request.
    info.erase("adv_level");
    info.erase("adv_exp");
    Json items = Json::array();
    AddItemBagToJSON(items, DefaultBag(), "EB");
    AddItemBagToJSON(items, NormalBag(), "NB");
    AddItemBagToJSON(items, UseBag(), "UB");
    for (const auto& hero : Heroes()) {
        // Worn items carry the id of their hero; those in the bags above go with the default of 0.
        AddItemBagToJSON(items, hero->EquipBag(), "ES", hero->CharId());
        AddItemBagToJSON(items, hero->AvatarEquipBag(), "AS", hero->CharId());
    }
    const auto answered = [this, callback](bool succeeded, const Json& reply) {
        const Json* newlySaved;
        // The new ids are taken before the callback, so that it finds the items under them. The
        // callback comes after a failure as well.
        if (succeeded && JsonHelper::GetObjectField(reply, "newly_saved_item", newlySaved))
            TakeServerIds(*this, *newlySaved);
        callback();
    };
    SendRequest("data_all_save", {{"player_info", std::move(info)}, {"inventory_info", std::move(items)}}, answered,
                {.background = background});
}

// Puts the account's numbers back first, without waiting for the server. The items follow with the
// reply, since the new ones come from there.
void EgoPlayer::Reset() {
    const TableManager& tables = TableManager::Instance();
    for (const auto& hero : Heroes()) {
        // Experience and level go back if the tables have a level 1 for this hero's set. They
        // belong to the account, so a second hero sets the same values again.
        if (hero->Desc() && tables.FindLevel(hero->Desc()->_levelSetId, 1)) {
            SetExp(tables.ExpSets().Get(1));
            SetLevel(1);
            Tell(hero->Name() + " level has been changed. Level=1");
        }
        hero->ResetSkill();
    }
    _gold = 1000;
    SetCrystal(0);
    _rp = 0;
    SmithCharges::Instance().ChargedDecomposeCount = 10;
    SetChainSlot(2);
    ResetShopLevel();
    _recipes.clear();
    Quest().Reset();

    // Heroes are told apart by position: the first is sent as the fighter, the second as the
    // archer. An account with one hero sends 0 for the other.
    const auto idOf = [this](std::size_t hero) { return hero < Heroes().size() ? Heroes()[hero]->CharId() : 0; };
    const auto begun = [this](const Json& reply) {
        const Json* items;
        if (!JsonHelper::GetArrayField(reply, "new_items", items)) return;
        // Walks the worn slots afresh at each call, so the second walk below sees the new items.
        // An empty slot hands on whatever Item gives for it.
        const auto eachWorn = [this](auto change) {
            for (const auto& hero : Heroes())
                for (const Equipment* bag : {&hero->AvatarEquipBag(), &hero->EquipBag()})
                    for (const auto& slot : bag->Slots()) change(*hero, slot->Item());
        };
        // The old items have to come off the units before SetupInventory replaces the contents of
        // the slots; afterwards the slots no longer tell what the units were wearing.
        eachWorn([](Character& hero, const auto& item) { hero.Unequip(item, true); });
        SetupInventory(*items);
        eachWorn([](Character& hero, const auto& item) { hero.Equip(item); });
    };
    SendRequest("all_reset", {{"fighter_id", idOf(0)}, {"archer_id", idOf(1)}}, OnResult(begun));
}
