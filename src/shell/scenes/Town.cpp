/*
 * Runs a visit to one town: finds it by the setup's spotId, builds a spot for each shop that has a
 * sprite, opens the chat and reports the visit to the quest trigger. Enter does the building and
 * sets up the listeners, and LayOut fits the map and houses to the screen. _desc must be found
 * before the rest runs, as the other methods use it untested. OnDisable gives up the shops, the
 * chat and the network handler before the base class does its part.
 */
#include "shell/scenes/Town.h"

#include "account/EgoPlayer.h"
#include "account/heroes/Character.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "core/ResourceManager.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "data/world/WorldDescriptor.h"
#include "engine/base/Log.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "screens/character/shop/ShopPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerBase.h"
#include "shell/net/GameServer.h"
#include "shell/net/PubMessages.h"
#include "stage/StageInstance.h"

using engine::Bind;
using engine::Object;

namespace {

REGISTER_COMPONENT(Town);

constexpr float MAP_SIZE = 1280;

// Null when the manager has no server object, so the callers test the result.
GameServer* ChatServer(SceneManagerBase& manager) {
    const Object* server = manager.GameServerObj();
    return server ? server->Get<GameServer>() : nullptr;
}

}  // namespace

void Town::OnCreate() { engine::log::Info("<*> Town <*>"); }

void Town::Setup(SceneManagerBase& manager, std::string setupJson) {
    engine::log::Info("Town.Setup() called. setupJson=" + setupJson);
    Hub::Setup(manager, std::move(setupJson));
}

void Town::Enter() {
    _desc = TableManager::Instance().World()._towns.Find(StageInstance::ParseSetupJson(_setupJson).spotId);
    // Nothing has been built at this point, so an unknown town is left at once.
    if (!_desc) {
        engine::log::Error("there is no such town: " + _setupJson);
        return OnClickExitButton();
    }
    // Drawn anew at each entry: 50 gives night, 49 gives day.
    ShowMap(Well512::Next(0, 100) > 49);
    OpenChat();
    ShowNewMarks();
    _title = Run(ShowTitleLabel());

    OnClick("MainHud/ExitButton", Bind(this, &Town::OnClickExitButton));
    Listen(SceneManagerBase::PRESS_BACK_BUTTON, Bind(this, &Town::OnClickExitButton));
    // EnterShop hides the main HUD, and this brings it back. Other popups that close are passed
    // over, as they carry no ShopPopup.
    Listen(SceneManagerBase::POP_MODAL, [this](CustomEvent& event) {
        if (event.Get<Object*>("PopObject")->Get<ShopPopup>()) Control("MainHud").SetActive(true);
    });
    Listen(Character::NEW_QUEST_ADDED, [this] { ShowQuests(); });
    // Both events put the player in the streets, after the fade and after a shop, hence the shop
    // id 0.
    for (const char* arrival : {SceneManagerBase::SCENE_FADE_FINISHED, ShopPopup::EXIT_SHOP})
        Listen(arrival, [this] { ReportVisit(0); });
}

void Town::OnDisable() {
    _shops.clear();
    if (_chatting) _chatting->Cleanup(false);  // the pub may be next
    _chatting.reset();
    // The binding must match the one added in OpenChat, since it is what names the handler to
    // remove.
    if (GameServer* server = ChatServer(*_manager)) server->Handlers().Remove(Bind(this, &Town::NetworkEventHandler));
    Hub::OnDisable();
}

// The square map covers the screen, however that is held. On a long phone it only grows longer, or the houses would
// leave the screen or get under the buttons; they themselves keep their shape.
void Town::LayOut(bool landscape) {
    Hub::LayOut(landscape);
    const vec2 size(_manager->AdjustWidth(), _manager->AdjustHeight());
    // Each axis grows on its own and never shrinks below 1: a screen of 2560 by 720 gives 2 across
    // and 1 down. The houses are children of the map, so they take the inverse, here 0.5 and 1, to
    // keep their shape.
    const vec3 stretch(glm::max(size / MAP_SIZE, vec2(1)), 1);
    Map().SetLocalScale(stretch);
    for (const auto& shop : _shops) shop->Host().SetLocalScale(1.f / stretch);
}

void Town::ShowMap(bool night) {
    Map().Get<ui::Sprite>()->SetAtlas(night ? "UI/townmap_night_atlas" : "UI/townmap_atlas");
    if (!night) ResourceManager::Create("Prefab/UI/TownDayEffect", &Map());
    // A shop without a sprite gets no spot, so it can't be tapped and has no part in the quest
    // marks.
    for (const auto& [id, shop] : _desc->_shops)
        if (!shop._sprite.empty()) AddShop(shop, night);
}

void Town::AddShop(const ShopDescriptor& shop, bool night) {
    SpotUI& spot = AddSpot(night ? "Prefab/UI/TownSpotNight" : "Prefab/UI/TownSpot", Bind(this, &Town::EnterShop));
    spot.Setup(shop);
    _shops.emplace_back(&spot);
    // What follows sets up the lit windows of the night prefab: a shop whose sprite is "inn" would
    // use "inn_effect", at the same size as the house.
    if (!night) return;
    ui::Sprite& lights = spot.Part<ui::Sprite>("Effect");
    lights.SetName(shop._sprite + "_effect");
    lights.SetSize({shop._width, shop._height});
    ui::Tween& flicker = spot.Part<ui::Tween>("Effect");
    flicker.from = vec4(shop._tweenMin);
    flicker.to = vec4(shop._tweenMax);
    flicker.seconds = shop._tweenDuration;
}

void Town::OpenChat() {
    if (GameServer* server = ChatServer(*_manager)) server->Handlers().Add(Bind(this, &Town::NetworkEventHandler));
    _chatting.emplace().Setup(*_manager, Control("ChatHud"), Control("ChatHudFull"), Control("ChatButton"));
}

// The server asks whoever connects to enter the pub, in case that is where he is. Here he isn't.
NetworkResult Town::NetworkEventHandler(std::uint16_t packetType, std::string_view) {
    // Claims this one packet so that it counts as handled; all others are left to the other
    // handlers.
    return packetType == EnterPubAgainNotify::Type ? NetworkResult::SUCCEEDED : NetworkResult::NOT_PROCESSED;
}

// The title appears after 0.5 seconds, begins to fade at 4.5 and is switched off at 6.5. If the
// routine is stopped on the way, whoever stops it must hide the label.
engine::Routine Town::ShowTitleLabel() {
    Object& title = Control("TitleLabel");
    ui::Tween& fade = *title.Get<ui::Tween>();
    title.Get<ui::Label>()->SetKey(_desc->_name);
    co_await engine::Seconds(0.5f);
    title.SetActive(true);
    co_await engine::Seconds(4);
    fade.PlayBackward();
    co_await engine::Seconds(2);
    title.SetActive(false);
}

void Town::ShowQuestMarks() {
    const QuestManager& quests = EgoPlayer::Instance().Quest();
    for (const auto& shop : _shops) {
        const int town = _desc->_id, id = shop->Id();
        // An empty icon name makes SpotUI::ShowQuest hide the mark, which clears one left from
        // before.
        shop->ShowQuest(quests.HasQuestOnTown(QuestType::NONE, town, id) ? quests.GetTownQuestIcon(town, id) : "");
    }
    Control("MainHud/ExitButton/Quest").SetActive(quests.GetQuestOnDungeon(QuestType::MAIN, 0));
}

// The gap between the top of the screen and the top of the highest house. The position is
// stretched as in LayOut but the house's height is not, because houses keep their size. At a
// height of 1920 the factor is 1.5: a house 200 high at y 400 has its middle at 600 and its top at
// 700, which leaves 960 - 700 = 260. Without shops the result is half the screen.
float Town::HighestSpot() const {
    const auto height = static_cast<float>(_manager->AdjustHeight());
    float highest = 0;
    for (const auto& shop : _shops) {
        const Object& house = shop->Host();
        const float middle = house.LocalPosition().y * std::max(height / MAP_SIZE, 1.f);
        highest = std::max(highest, middle + house.Get<ui::Widget>()->Height() / 2);
    }
    return height / 2 - highest;
}

void Town::EnterShop(int shopId) {
    const ShopDescriptor& shop = *_desc->_shops.Find(shopId);
    // A shop without an npc opens no popup, but the visit is still reported below, so quests can
    // count it.
    if (!shop._npc.empty()) {
        OpenPopupWith<ShopPopup>({.fade = true, .smartClose = false}, "ShopPopup", shop);
        Control("MainHud").SetActive(false);
    }
    ReportVisit(shopId);
}

// A shop also closes when the player leaves the town from it, and that is no walk through the streets.
void Town::ReportVisit(int shopId) const {
    if (!SceneManagerGame::Instance()->IsIn(SceneManagerGame::States::Town)) return;
    EgoPlayer::Instance().Trigger().UpdateEnterTown(_desc->_id, shopId);
}

void Town::OnClickExitButton() {
    // The routine would otherwise go on to show or fade the label after the exit. Enter also comes
    // here for an unknown town, before it has started the title.
    Stop(_title);
    Control("TitleLabel").SetActive(false);
    engine::log::Info("EXIT_TOWN");
    _manager->State().SendEvent("EXIT_TOWN");
}
