/*
 * Carries out what happens when an actor touches or uses a prop. Interact is the way in: it turns
 * away props that are already gone, plays the sound and branches on the descriptor's type. Items
 * and gold go to the account at once, and just for the stage's player. Portals, the board and the
 * market open popups or send requests, and the rest runs in callbacks. _dropCount, _capacity and
 * _alive hold the state between touches, so that a box, an item or gold isn't given out twice.
 */
#include "account/BlackMarket.h"
#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionDropItem.h"
#include "core/StringHelper.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Localization.h"
#include "screens/character/shop/BlackMarketPopup.h"
#include "screens/dungeon/quest/QuestBoardPopup.h"
#include "screens/dungeon/run/PortalPopup.h"
#include "shell/OpenPopup.h"
#include "stage/StageInstance.h"
#include "stage/play/StageExits.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using ActorType = ActorDescriptor::ActorType;
using engine::Localized;

// Portals with other ids than HARD and NIGHTMARE lead out of the dungeon; the saving one differs
// from those just in how it leaves.
constexpr int HARD_PORTAL_ID = 100200021, NIGHTMARE_PORTAL_ID = 100200022, SAVING_PORTAL_ID = 100200026;
constexpr int PORTAL_LEVEL = 30;  // from which on a player can buy portals
constexpr int BOARD_ID = 1001, MARKET_ID = 1001;
constexpr Color GOLD_COLOR{1, 0.92156863f, 0.015686275f, 1};

// The popup and the purchase both ask here, so the price shown and the price charged have one
// source.
int PortalPrice() { return economy::PortalPrice(TableManager::Instance()); }

}  // namespace

// Items, gold and portals answer false here and are still handled by Interact. A box answers true
// while IDLE, but DropItems gives nothing before it is ACTIVE.
bool Prop::CanInteract(const Actor*) const {
    const ActorType type = _desc->_type;
    return _state.IsCurrentState(States::IDLE) &&
           (type == ActorType::TREASURE_BOX || type == ActorType::CRYSTAL_BOX || type == ActorType::BOARD);
}

void Prop::Interact(Actor* actor) {
    // What has been picked up is still there until the next step.
    if (!actor || !CurrentStage() || !_alive) return;
    // This has to come before the switch: once an item is picked up, _dropCount is 1 and
    // IsHeardWhenTouched would say no.
    if (!CanInteract(actor) && !_desc->_interactSound.empty() && IsHeardWhenTouched())
        actor->PlaySound(_desc->_interactSound);
    switch (_desc->_type) {
        case ActorType::TREASURE_BOX:
        case ActorType::CRYSTAL_BOX:
            return DropItems();
        case ActorType::PROP:
            if (!_desc->_blockable && _desc->_destroyable && TestCollision(actor)) ActorActionDie::Kill(*this);
            return;
        case ActorType::ITEM:
            return PickUpItem(*actor);
        case ActorType::GOLD:
            return PickUpGold(*actor);
        case ActorType::PORTAL:
            return UsePortal(*actor);
        case ActorType::BOARD:
            return UseBoard();
        case ActorType::BLACK_MARKET:
            return UseBlackMarket();
        default:
            return;
    }
}

bool Prop::IsHeardWhenTouched() const {
    const ActorType type = _desc->_type;
    // An item that stays on the floor because the bag is full makes no sound, however often it is
    // touched.
    if (type == ActorType::ITEM) return IsOnOffer() && HasRoomInBag();
    return type != ActorType::TREASURE_BOX && type != ActorType::CRYSTAL_BOX && type != ActorType::TRAP &&
           type != ActorType::PORTAL;
}

void Prop::DropItems() {
    if (!_state.IsCurrentState(States::ACTIVE) || _dropCount != 0) return;
    Controller()->AddActionQueue(std::make_shared<ActorActionDropItem>(this));
    // Set as soon as the action is queued, not when it runs, so a second touch in between can't
    // queue another drop.
    _dropCount = 1;
}

// Items and gold

bool Prop::IsOnOffer() const { return _itemId != 0 && _dropCount == 0 && !EgoPlayer::Instance().Inven().IsSorting(); }
// Asks for room for one piece, not for _capacity, so a pile that fits in part is still taken in
// part.
bool Prop::HasRoomInBag() const { return EgoPlayer::Instance().CanAddItem(_itemType, _itemId, 1); }

void Prop::PickUpItem(const Actor& actor) {
    if (&actor != CurrentStage()->Player() || !IsOnOffer()) return;
    if (HasRoomInBag()) TakeIntoBag();
    // Speaks up only if something is left and there is no more room. With 5 on the floor and room
    // for 3, TakeIntoBag leaves _capacity at 2 and _dropCount at 0, and the message follows.
    if (_dropCount != 0 || HasRoomInBag()) return;
    const int turn = CurrentStage()->TurnCount();
    // The exchange stores this turn and yields the one before. Refused in turn 7 and again in 8,
    // the difference is 1 and nothing is said; back in turn 12 it is 4 and the message returns.
    // The initial -2 lets a refusal in turn 0 be told.
    const bool isToldAlready = turn - std::exchange(_refusedInTurn, turn) <= 1;  // the hero is still here
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (manager && !isToldAlready) manager->ShowMessage(Localized("INVENTORY_IS_FULL"));
}

void Prop::TakeIntoBag() {
    StageInstance& stage = *CurrentStage();
    const auto added = stage.AddItemOverlay(_itemType, _itemId, _capacity);
    if (!added) return;
    // A pile can be spread over several slots. If of 10 pieces one slot takes 4 and another 3,
    // _capacity ends at 3 and the item stays on offer.
    for (const auto& [slot, count] : *added) {
        UserlogManager::Instance().AddUserlog(Userlog::ItemAdd(*slot->Item(), count), true);
        _capacity -= count;
    }
    if (_capacity <= 0) _dropCount = 1;  // what the bags have no room for stays here
}

void Prop::PickUpGold(Actor& actor) {
    StageInstance& stage = *CurrentStage();
    if (&actor != stage.Player()) return;
    EgoPlayer::Instance().GainGold(_capacity);
    UserlogManager::Instance().SendIfEnough();
    stage.AddHUDText(&actor, "+" + std::to_string(_capacity) + "G", GOLD_COLOR);
    // From here on Interact turns further touches away, and Thing::CustomFixedUpdate removes the
    // gold from the stage.
    _alive = false;
}

// Portals

void Prop::UsePortal(const Actor& actor) {
    if (&actor != CurrentStage()->Player() || !TestCollision(&actor)) return;
    if (_desc->_id == HARD_PORTAL_ID)
        UseBossPortal(BossType::HARD);
    else if (_desc->_id == NIGHTMARE_PORTAL_ID)
        UseBossPortal(BossType::NIGHTMARE);
    else
        AskForTown();
}

void Prop::AskForTown() {
    const bool saves = _desc->_id == SAVING_PORTAL_ID;
    StageInstance* stage = CurrentStage();
    const bool comesBack = saves && !stage->LevelDesc()->IsLastFloor(stage->FloorDesc());
    const bool isRing = stage->Desc()->_type == DungeonDescriptor::DungeonType::SURVIVAL;
    const char* question = isRing ? "RETURN_TO_TOWN" : stage->Exits().LeadsToPub() ? "RETURN_TO_PUB" : "MOVE_TO_TOWN";
    using Leave = bool (StageExits::*)(AlertPopup&);
    // What confirming does depends on the portal alone, not on the question: on the last floor the
    // saving portal asks the plain question and still calls SaveBossrunAndExit.
    const Leave leave = saves ? &StageExits::SaveBossrunAndExit : &StageExits::OnEnterTownPortal;
    SceneManagerGame::Instance()->ShowAlertPopup({
        .title = Localized("TOWN_PORTAL"),
        .message = Localized(comesBack ? "SAVE_AND_MOVE_TO_TOWN" : question),
        .confirmStr = Localized("TOWN_PORTAL"),
        .cancelStr = Localized("CANCEL"),
        .confirmCallback = engine::Bind(&stage->Exits(), leave),
        .categoryId = SceneManagerGame::PORTAL_CATEGORY,
    });
}

void Prop::UseBossPortal(BossType type) {
    if (SceneManagerGame::Instance()->PopupCount() != 0) return;  // a second touch before the first is answered
    const EgoPlayer& account = EgoPlayer::Instance();
    StageInstance& stage = *CurrentStage();
    if (account.Level() < PORTAL_LEVEL)
        stage.AddHUDChat(stage.Player(),
                         StringHelper::Replace(Localized("CANNOT_USE_THIS_YET"), "@1", std::to_string(PORTAL_LEVEL)));
    else if (std::ranges::count(account.Portals(), static_cast<int>(type)))
        ShowPortalPopup(type);
    else
        ShowPurchasePortalPopup(type);
}

void Prop::ShowPurchasePortalPopup(BossType type) {
    const std::string key = "PURCHASE_" + EnumName(type) + "_PORTAL";
    SceneManagerGame::Instance()->ShowAlertPopup({
        .title = Localized(key),
        .message = Localized(key + "_DESC"),
        .confirmStr = Localized("CONFIRM"),
        .cancelStr = Localized("CANCEL"),
        .confirmCallback = engine::Bind(this, [this, type] { RequestPurchasePortal(type); }),
        .needCrystal = PortalPrice(),
    });
}

void Prop::RequestPurchasePortal(BossType type) {
    EgoPlayer& account = EgoPlayer::Instance();
    const int price = PortalPrice(), kind = static_cast<int>(type);
    // A balance equal to the price is enough. With less, the shop popup opens and no request goes
    // out; otherwise the portal popup waits for the purchase's callback.
    if (account.Crystal() < price) return SceneManagerGame::Instance()->ShowInAppPopup();
    account.CrystalMgr().SendToPurchasePortal(price, kind, engine::Bind(this, [=, this] { ShowPortalPopup(type); }));
}

void Prop::ShowPortalPopup(BossType type) {
    OpenPopup<PortalPopup>("PortalPopup",
                           PortalPopup::Request{.currentStage = CurrentStage(),
                                                .type = type,
                                                .kind = static_cast<int>(type),
                                                .title = Localized("MOVE_" + EnumName(type) + "_DUNGEON")});
}

// The quest board and the black market

void Prop::UseBoard() {
    if (SceneManagerGame::Instance()->PopupCount() != 0) return;
    const EgoPlayer& account = EgoPlayer::Instance();
    // Shared, because the list must outlive this call: the request and the popup opened by its
    // callback use the same one.
    const auto quests = std::make_shared<std::vector<int>>(account.Quest().PickupQuests(BOARD_ID, account.Level()));
    account.Quest().SendToQuestboardOpen(quests, [quests] { OpenPopup<QuestBoardPopup>("QuestBoardPopup", quests); });
}

void Prop::UseBlackMarket() {
    if (SceneManagerGame::Instance()->PopupCount() != 0) return;
    BlackMarket::Instance().SendToBlackMarketOpen(
        TableManager::Instance().PickupBlackMarketItems(MARKET_ID), false,
        engine::Bind(this, [] { OpenPopup<BlackMarketPopup>("BlackMarketPopup", MARKET_ID); }));
}
