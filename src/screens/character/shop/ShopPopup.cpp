/*
 * Builds the visible side of a shop: backdrop, keeper, service buttons, title, chat and help. Show
 * picks the keeper first, since the figure, the buttons and the upgrade button all depend on
 * _npcDesc, and calls LayOut after the backdrop and figure exist. From then on two events drive
 * changes: SHOP_LEVEL_UP reads the level anew, and a turn of the device lays the parts out again.
 * OnDisable takes both listeners off.
 */
#include "screens/character/shop/ShopPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/economy/Prices.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/NpcDescriptor.h"
#include "data/world/ShopDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "screens/character/shop/ShopLevel.h"
#include "shell/SceneManagerBase.h"
#include "shell/TutorialPopup.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(ShopPopup);

using NpcType = NpcDescriptor::NpcType;

constexpr float BUTTON_SPACER = 75;
constexpr float CONTROLS_ABOVE_CHAT = 50;  // on an upright screen
constexpr int FIGURE_SCREEN = 720;         // so high is the screen on whose lower edge a figure ends
constexpr int GUILD_MANAGER_AWAY_QUEST = 1060;
constexpr int GOSSIP_DRAWS = 20;

// The deputy stands in only for a guild manager, only while the quest is current, and only if the
// table has him. Otherwise the regular keeper is returned, which may be null when the table lacks
// him; Show then leaves out figure and buttons.
const NpcDescriptor* KeeperOf(const ShopDescriptor& shop) {
    const auto& people = TableManager::Instance().NpcData();
    const NpcDescriptor* keeper = people.Find(shop._npc);
    const bool away = keeper && keeper->_type == NpcType::GUILD_MANAGER &&
                      EgoPlayer::Instance().Quest().IsCurrentQuest(GUILD_MANAGER_AWAY_QUEST);
    const NpcDescriptor* deputy = away ? people.Find(shop._subNpc) : nullptr;
    return deputy ? deputy : keeper;
}

// From the bottom upwards.
std::vector<std::string_view> ButtonsOf(NpcType type) {
    switch (type) {
        case NpcType::SHOPKEEPER:
            return {"TradeButton"};
        case NpcType::INNKEEPER:
            return {"TradeButton", "RestButton", "StorageButton"};
        case NpcType::BLACKSMITH:
            return {"TradeButton", "DecomposeButton", "CraftButton", "EnhanceButton"};
        case NpcType::ENCHANTER:
            return {"TradeButton", "DecomposeButton", "CraftButton"};
        case NpcType::ARENA_MANAGER:
            return {"EnterArenaButton"};
        case NpcType::MINER:
            return {"TradeButton", "DecomposeButton", "CraftButton", "SpinelButton"};
        case NpcType::GUILD_MANAGER:
            return {"BossListButton", "CraftButton"};
        case NpcType::PUB_MANAGER:
            // The level-up button is added on top once the player has reached MAX_LEVEL.
            if (EgoPlayer::Instance().Level() < economy::MAX_LEVEL) return {"TradeButton", "EnterPubButton"};
            return {"TradeButton", "EnterPubButton", "LevelUpButton"};
        default:
            return {};
    }
}

}  // namespace

void ShopPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnTalk", &ShopPopup::OnTalk)
        .Method("OnClickHelpButton", &ShopPopup::OnClickHelpButton)
        .Method("OnTrade", &ShopPopup::OnTrade)
        .Method("OnEnhance", &ShopPopup::OnEnhance)
        .Method("OnSpinel", &ShopPopup::OnSpinel)
        .Method("OnDecompose", &ShopPopup::OnDecompose)
        .Method("OnCraft", &ShopPopup::OnCraft)
        .Method("OnClickStorage", &ShopPopup::OnClickStorage)
        .Method("OnClickBossListButton", &ShopPopup::OnClickBossListButton)
        .Method("OnUpgrade", &ShopPopup::OnUpgrade)
        .Method("OnClickLevelUpButton", &ShopPopup::OnClickLevelUpButton)
        .Method("OnRest", &ShopPopup::OnRest)
        .Method("OnEnterArena", &ShopPopup::OnEnterArena)
        .Method("OnEnterPub", &ShopPopup::OnEnterPub);
}

void ShopPopup::Close() {
    // Sent before the base class closes the popup, so listeners hear of it while the shop is still
    // there.
    EventManager::Instance().DispatchEvent({EXIT_SHOP});
    PopupBase::Close();
}

// Under another screen only the room is left.
void ShopPopup::OnFrame() {
    const bool onTop = Manager()->IsTopModal(&Host());
    Part("ChatWindow").SetActive(onTop);
    if (!_spineObj) return;
    _spineObj->SetActive(onTop);
    Part("Controls").SetActive(onTop);
}

void ShopPopup::OnDisable() {
    EventManager& events = EventManager::Instance();
    // These must name the same object and methods as the calls in Show, or the listeners would
    // stay on the bus.
    events.RemoveEventListener(SHOP_LEVEL_UP, engine::Bind(this, &ShopPopup::SetShopLevelInfo));
    events.RemoveEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED, engine::Bind(this, &ShopPopup::LayOut));
    ResourceManager::Instance().UnloadUnusedAssets();
}

// The room

void ShopPopup::Show() {
    UserlogManager::Instance().SendToSyncUserlog(true);
    // Must come before the calls below: SetShopLevelInfo, ShowKeeper and ShowButtons read
    // _npcDesc.
    _npcDesc = KeeperOf(Shop());
    ShowBackdrop();
    SetShopLevelInfo();
    if (_npcDesc) {
        ShowKeeper();
        ShowButtons();
    }
    Part("ChatWindow/HelpButton").SetActive(!Shop()._tutorailIds.empty());
    // Places the figure and sizes the backdrop, so it has to follow the calls that create them.
    LayOut();
    if (!Shop()._ambientSound.empty()) SoundManager::Instance()->PlaySound("Sound/" + Shop()._ambientSound);

    EventManager& events = EventManager::Instance();
    events.AddEventListener(SHOP_LEVEL_UP, engine::Bind(this, &ShopPopup::SetShopLevelInfo));
    events.AddEventListener(SceneManagerBase::DEVICE_ORIENTATION_CHANGED, engine::Bind(this, &ShopPopup::LayOut));
}

// It hangs in the dim layer, to be behind the keeper.
void ShopPopup::ShowBackdrop() {
    engine::Object* fade = Find("Fade(Clone)");
    // The dim layer is there only if the popup was opened with it; without it the shop simply has
    // no backdrop.
    if (!fade || Shop()._bg.empty()) return;
    // Black at about three quarters opacity, 192 of 255.
    fade->Part<ui::Sprite>("Sprite").SetColor({0, 0, 0, 192 / 255.f});
    engine::Object& backdrop = fade->AddChild("Background");
    backdrop.SetLayer(Host().Layer());
    backdrop.Add<ui::Picture>().SetTexture(ResourceManager::Load<engine::Texture>(Shop()._bg));
}

void ShopPopup::ShowKeeper() {
    if (!_npcDesc->_spine.empty()) _spineObj = ResourceManager::Create("Prefab/Spine/" + _npcDesc->_spine, &Host());
    if (_spineObj) {
        ui::Panel& figure = *_spineObj->Get<ui::Panel>();
        figure.behind = true;
        // One below the popup's own depth, so the chat window and buttons are drawn over the
        // figure.
        figure.SetSortingOrder(Depth() - 1);
        _spineObj->SetLocalScale(_npcDesc->_scale);
    }
    const auto& greetings = _npcDesc->_greetings;
    Text("ChatWindow/NameLabel", Localized(_npcDesc->_name));
    Text("ChatWindow/ChatLabel", greetings.empty() ? "" : Localized(greetings[Well512::Next(0, greetings.size())]));
}

void ShopPopup::ShowButtons() {
    // Buttons are stacked upwards from the exit button, 75 apart: a blacksmith's four stand 75,
    // 150, 225 and 300 above it. The positions are local to Controls, so LayOut can move the whole
    // stack without touching them.
    vec3 place = Part("Controls/ExitButton").LocalPosition();
    for (const std::string_view name : ButtonsOf(_npcDesc->_type)) {
        place.y += BUTTON_SPACER;
        engine::Object& button = Part("Controls").Part(name);
        button.SetLocalPosition(place);
        button.SetActive(true);
    }
}

// Runs from Show and again on SHOP_LEVEL_UP. It also renews _shopLevelInfo, from which the
// services take goods, recipes and decomposition, so an upgrade takes effect while the shop stays
// open.
void ShopPopup::SetShopLevelInfo() {
    const ShopLevel reached = ShopLevel::Of(Shop()._id);
    _shopLevelInfo = reached.row;
    std::string title = Localized(Shop()._name);
    // A shop whose single level has its row gets no number. With 5 levels and level 2 reached the
    // title ends in " Lv.2"; if the tables lack the reached row, one level is enough for the
    // number to appear.
    if (reached.levelCount > (reached.row ? 1 : 0)) title += " Lv." + std::to_string(reached.level);
    Text("ChatWindow/ShopLevelLabel", title);
    const bool builds = _npcDesc && (_npcDesc->_type == NpcType::BLACKSMITH || _npcDesc->_type == NpcType::MINER);
    Part("ChatWindow/UpgradeButton").SetActive(builds && CanUpgrade());
}

bool ShopPopup::CanUpgrade() const {
    // A row that asks for neither gold nor items offers no step to buy.
    return _shopLevelInfo && (_shopLevelInfo->_levelUpGold > 0 || !_shopLevelInfo->_needItems.empty());
}

void ShopPopup::LayOut() {
    // Only a wide screen is sunk: at a height of 800 the result is (800 - 720) / 2 = 40, and chat,
    // controls and figure all move down by 40. At 720 nothing moves.
    const bool wide = Manager()->IsLandscape();
    // The keeper's figure ends at the lower edge of a wide screen, and behind the chat window on an upright one.
    const int sunk = wide ? (Manager()->AdjustHeight() - FIGURE_SCREEN) / 2 : 0;
    Part("ChatWindow")
        .SetLocalPosition(Part(wide ? "ChatPlaceLandscape" : "ChatPlacePortrait").LocalPosition() - vec3(0, sunk, 0));
    engine::Object& controls = Part("Controls");
    // Only the height is set; x stays as it was.
    controls.SetLocalPosition({controls.LocalPosition().x, wide ? -sunk : CONTROLS_ABOVE_CHAT, 0});
    if (_spineObj)
        _spineObj->SetLocalPosition({(wide ? -400 : -110) - _npcDesc->_offsetX, _npcDesc->_offsetY - 130 - sunk, 0});
    // The picture keeps a shape of 2 to 1 and covers the screen both ways. At 1280 by 720 the
    // height is max(720, 640), giving 1440 by 720; at 1800 by 800 it is max(800, 900), giving 1800
    // by 900.
    if (auto* backdrop = Find<ui::Picture>("Fade(Clone)/Background")) {
        const int height = std::max(Manager()->AdjustHeight(), Manager()->AdjustWidth() / 2);
        backdrop->SetSize({height * 2, height});
    }
}

// Talk and help

void ShopPopup::OnTalk() {
    if (!_npcDesc) return;
    const auto& gossips = _npcDesc->_gossips;
    if (gossips.empty()) return Text("ChatWindow/ChatLabel", "");
    // Draws again while the line is the same as last time. The limit of 20 draws ends the loop for
    // a keeper with a single line, who then repeats it. On the first talk the index is -1, so one
    // draw is enough.
    const int last = _lastGossipIndex;
    for (int draw = 0; draw < GOSSIP_DRAWS && _lastGossipIndex == last; ++draw)
        _lastGossipIndex = Well512::Next(0, gossips.size());
    Text("ChatWindow/ChatLabel", Localized(gossips[_lastGossipIndex]));
}

void ShopPopup::OnClickHelpButton() {
    // Help begins again at the first page, however far it was read before.
    _tutorialCount = 0;
    OnClickNextTutorialButton();
}

void ShopPopup::OnClickNextTutorialButton() {
    // Ends the chain. The count is raised before each page opens, and the page gets this method as
    // its callback: with 3 ids the first three calls open a page and the fourth does nothing.
    if (_tutorialCount >= Shop()._tutorailIds.size()) return;
    TutorialPopup::Open(Shop()._tutorailIds[_tutorialCount++], 0,
                        engine::Bind(this, &ShopPopup::OnClickNextTutorialButton));
}
