/*
 * Carries out what the shop's buttons stand for. Some open another screen, fed from the level row
 * in _shopLevelInfo and the keeper's type; resting asks, pays through a request and then plays the
 * night; arena and pub lead out of town. The arena and the rest wait for a reply before anything
 * happens, while the two ways out end in LeaveTownFor, which sets up the stage and then changes
 * the state.
 */
#include "account/BossRun.h"
#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "account/SmithCharges.h"
#include "account/items/InventoryManager.h"
#include "core/PlayerSettings.h"
#include "core/SoundManager.h"
#include "core/StringHelper.h"
#include "data/economy/Prices.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/NpcDescriptor.h"
#include "data/world/ShopDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "screens/ActionEffect.h"
#include "screens/character/shop/AdvLevelPopup.h"
#include "screens/character/shop/ShopLevel.h"
#include "screens/character/shop/ShopLevelUpPopup.h"
#include "screens/character/shop/ShopPopup.h"
#include "screens/dungeon/run/MonsterBookPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/bag/ShopInventoryPopup.h"
#include "screens/items/storage/StoragePopup.h"
#include "screens/items/workshop/ItemCraftListPopup.h"
#include "screens/items/workshop/ItemDecomposePopup.h"
#include "shell/ChatAdmission.h"
#include "shell/OpenPopup.h"
#include "stage/StageInstance.h"

using engine::Localized;

namespace {

using OpenMode = SlotManagerPopup::OpenMode;

constexpr int GOODS_SLOTS = 120;
// The one set of ids serves the table lookup, the request and the stage setup, so the three can't
// drift apart.
constexpr SetupTarget ARENA{.spotId = 3001, .levelId = 1, .floorId = 1};
constexpr SetupTarget PUB{.spotId = 8001, .levelId = 10};

// Without a level row the bag is empty, not null, so the trade screen still opens.
std::unique_ptr<ItemBag> GoodsOf(const ShopLevelDescriptor* level) {
    auto bag = std::make_unique<ItemBag>(GOODS_SLOTS);
    if (!level) return bag;
    int slot = 0;
    // The slot number moves on only when an item was made, so goods that can't be made leave no
    // gap. With the second of three failing, the others take slots 0 and 1.
    for (const ShopGoodsData& good : level->_itemList)
        if (auto item = InventoryManager::MakeNewItem(good.Type, good.Id)) bag->SetItem(slot++, item, good._stack);
    return bag;
}

// The bag offered for decomposition depends on the keeper; any type other than miner and enchanter
// gets the default bag.
ItemBag& BagToDecomposeAt(NpcDescriptor::NpcType type) {
    const EgoPlayer& player = EgoPlayer::Instance();
    if (type == NpcDescriptor::NpcType::MINER) return player.NormalBag();
    return type == NpcDescriptor::NpcType::ENCHANTER ? player.UseBag() : player.DefaultBag();
}

int RestCost() { return economy::RestPrice(EgoPlayer::Instance().Level()); }

int RestedDecomposeCount() {
    // Plain Find, so a blacksmith the account doesn't know counts as level 0 here and no entry is
    // added, unlike in ShopLevel::Of.
    const int* level = EgoPlayer::Instance().ShopLevelDict().Find(ShopDescriptor::BLACKSMITH_ID);
    return economy::RestedDecompositions(TableManager::Instance(), level ? *level : 0);
}

void LeaveTownFor(const SetupTarget& target) {
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    // The setup is stored before the event is sent, so it is in place when the state changes.
    manager.SetSetupJson(StageInstance::MakeSetupJson(target));
    manager.State().SendEvent("ENTER_STAGE");
}

void EnterArena() {
    // Called from the success reply in OnEnterArena, so a refused entry begins no run.
    BossRun::Instance().BeginArena();
    SoundManager::Instance()->PlaySound("Sound/UI/dungeon_enter");
    LeaveTownFor(ARENA);
}

}  // namespace

// Other screens

void ShopPopup::OnTrade() {
    // The popup owns the bag and the panel gets a bare pointer, so the goods must live as long as
    // the panel uses them. Each press builds them anew from the current level row and drops the
    // former bag.
    _goods = GoodsOf(_shopLevelInfo);
    if (InventoryPopup* inventory = InventoryPopup::Open(OpenMode::TRADE_SELL))
        inventory->ShopPanel().Setup(_goods.get());
}

void ShopPopup::OnEnhance() { InventoryPopup::Open(OpenMode::ITEM_ENHANCE); }
void ShopPopup::OnSpinel() { InventoryPopup::Open(OpenMode::SPINEL_ENCHANT); }

void ShopPopup::OnDecompose() {
    // What can be decomposed is part of the level row, so without one there is nothing to open.
    // _npcDesc needs no check, as ShowButtons shows this button only for a known keeper.
    if (!_shopLevelInfo) return;
    OpenPopup<ItemDecomposePopup>("ItemDecomposePopup", _npcDesc->_type, BagToDecomposeAt(_npcDesc->_type),
                                  _shopLevelInfo->_decompose);
}

void ShopPopup::OnCraft() {
    // An empty recipe list opens no screen, the same as a missing level row.
    if (!_shopLevelInfo || _shopLevelInfo->_recipeList.empty()) return;
    OpenPopup<ItemCraftListPopup>("ItemCraftListPopup", _shopLevelInfo->_recipeList, Shop());
}

void ShopPopup::OnClickStorage() { OpenPopup<StoragePopup>("StoragePopup"); }
void ShopPopup::OnClickBossListButton() { OpenPopup<MonsterBookPopup>("MonsterBookPopup"); }
void ShopPopup::OnUpgrade() { OpenPopup<ShopLevelUpPopup>("ShopLevelUpPopup", Shop()._id); }
void ShopPopup::OnClickLevelUpButton() { OpenPopup<AdvLevelPopup>("AdvLevelPopup"); }

// A night at the inn

void ShopPopup::OnRest() {
    // Rest is worthwhile only while fewer charges are left than it would give. With 5 after a rest
    // and 3 now, the message is made from "REST_DESC @5 @3"; with 5 now it says there is nothing
    // to gain, though the player may still agree.
    const int charges = SmithCharges::Instance().ChargedDecomposeCount, rested = RestedDecomposeCount();
    const std::string gains = "REST_DESC @" + std::to_string(rested) + " @" + std::to_string(charges);
    Manager()->ShowAlertPopup(
        {.title = Localized("REST"),
         .message = charges < rested ? StringHelper::SmartLocalization(gains) : Localized("REST_NOTHING_DESC"),
         .confirmStr = Localized("YES"),
         .cancelStr = Localized("NO"),
         .confirmCallback = engine::Bind(this, &ShopPopup::OnClickConfirmRestButton),
         .needGold = RestCost()});
}

void ShopPopup::OnClickConfirmRestButton() {
    EgoPlayer& player = EgoPlayer::Instance();
    // Price and gold are read again on confirmation rather than taken from the moment the question
    // was asked.
    const int cost = RestCost();
    if (player.Gold() < cost) return Manager()->ShowMessage(Localized("NOT_ENOUGH_GOLD"));
    // The night is shown from the reply, so it plays after the rest has been booked and its end
    // changes nothing in the account.
    player.CrystalMgr().SendToRest(cost, engine::Bind(this, [this] { Run(ShowNight()); }));
}

engine::Routine ShopPopup::ShowNight() {
    const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
    effect->Cover("ui_restininn");
    // Two seconds under the cover alone, then six of the animation, so the night lasts eight.
    co_await engine::Seconds(2);
    effect->Play("Sleepinn");
    co_await engine::Seconds(6);
    effect->End();
}

// Ways out of the town

void ShopPopup::OnEnterArena() {
    const DungeonDescriptor* arena = TableManager::Instance().World()._dungeons.Find(ARENA.spotId);
    const DungeonLevelDescriptor* level = arena ? arena->_levelDict.Find(ARENA.levelId) : nullptr;
    // If the tables lack the arena or its level, the button does nothing; the level limit and mode
    // below come from that row.
    if (!level) return;
    if (EgoPlayer::Instance().Level() < level->_openLevel)
        return Manager()->ShowMessage(Localized("CANNOT_ENTER_LEVEL_LIMIT"));
    EgoPlayer::Instance().SendToEnterLevel(
        ARENA.spotId, ARENA.levelId, ARENA.floorId, level->_mode, false, engine::Bind(this, [] { EnterArena(); }),
        engine::Bind(this, [this] { Manager()->ShowMessage(Localized("CANNOT_ENTER_BOSSRUN")); }));
}

// Who agrees to the rules goes on from there; who gives a name presses the button again.
void ShopPopup::OnEnterPub() {
    const EgoPlayer& player = EgoPlayer::Instance();
    // The rules come before the name. Once they are agreed to, this method runs again from the
    // top, passes this check and goes on to the name.
    if (!PlayerSettings::Instance().IsAgreeChatPolicy())
        return AskForChatPolicy(*Manager(), engine::Bind(this, &ShopPopup::OnEnterPub));
    if (!player.HasName()) return AskForNickName(*Manager());
    engine::log::Info("ENTER_STAGE : SpotId=" + std::to_string(PUB.spotId) +
                      ", levelId=" + std::to_string(PUB.levelId));
    // No request is made here for the pub, in contrast to the arena.
    LeaveTownFor(PUB);
}
