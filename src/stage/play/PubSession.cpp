/*
 * Keeps the hero and the units of the other players in step with a pub server. Entering announces
 * the hero at the door, and a routine announces him again whenever his visible items change.
 * Packets then add, move or remove the other units, which are found by their player id. To leave,
 * a request is sent and a timer started; the server's notice about the local player or the timer,
 * whichever comes first, changes the scene. After a reconnection, players who aren't announced
 * again within the waiting time are removed.
 */
#include "stage/play/PubSession.h"

#include "account/EgoPlayer.h"
#include "account/items/ItemBase.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionMove.h"
#include "core/EventManager.h"
#include "core/PlayerSettings.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "shell/Chatting.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "stage/StageInstance.h"
#include "stage/hud/StageHud.h"
#include "stage/map/Map.h"
#include "stage/play/StageExits.h"
#include "stage/play/StageSpawner.h"
#include "units/Unit.h"

namespace {

constexpr int LEAVING_EFFECT = 5001;
constexpr float PUB_EXIT_TIME = 5;    // seconds
constexpr float RECONNECT_TIME = 15;  // seconds in which everybody has come back after a restart of the server

// What stands in every pub.
constexpr struct {
    int id, x, y;
    Direction dir;
    bool useNearGrid;
} PUB_PROPS[] = {
    {100200021, 32, 22, Direction::BOTTOM, true}, {100200022, 32, 19, Direction::BOTTOM, true},
    {100200031, 19, 28, Direction::BOTTOM, true}, {100200031, 21, 28, Direction::BOTTOM, true},
    {100200031, 18, 8, Direction::BOTTOM, true},  {100200031, 20, 8, Direction::BOTTOM, true},
    {100200031, 18, 6, Direction::BOTTOM, true},  {100200031, 20, 6, Direction::BOTTOM, true},
    {100200041, 24, 11, Direction::LEFT, false},
};
constexpr GridCell PUB_DOOR{14, 31};

// What other players send is checked: it becomes cells and turns.
bool IsPossible(const Map* map, int x, int y, int dir) {
    // Cells count from 0, so on a map 40 wide x may be 0 to 39. The eight directions are 0 to 7;
    // this must hold before a number is cast to Direction. Without a map nothing is possible.
    return map && x >= 0 && y >= 0 && x < map->Width() && y < map->Height() && dir >= 0 && dir < 8;
}

// Of what is worn and isn't hidden by the player.
std::vector<std::int32_t> Records(const ItemBag& bag) {
    // The ids keep the order of the slots, so two lists are equal only when the same items are
    // visible in the same order. The check for new clothes relies on this.
    std::vector<std::int32_t> ids;
    for (const auto& slot : bag.Slots())
        if (!slot->IsEmpty() && slot->Item()->IsVisible()) ids.push_back(slot->Item()->Desc()->_id);
    return ids;
}

}  // namespace

PubSession::PubSession() = default;
PubSession::~PubSession() = default;

// The hero comes and goes

void PubSession::OnEnable() {
    if (engine::Object* server = Manager()->GameServerObj()) _gameServer = server->Get<GameServer>();
    if (_gameServer) {
        // The handler is registered before the connection is opened, so that no packet can arrive
        // unheard.
        _gameServer->Handlers().Add(engine::Bind(this, &PubSession::NetworkEventHandler));
        _gameServer->Connect();
    }
    Run(ShowNewClothes());
    EventManager::Instance().AddEventListener(Chatting::RECEIVE_CHAT_MESSAGE,
                                              engine::Bind(this, &PubSession::OnRecvChatMessage));
    const auto chat = Floor().Hud().Chat();
    // Without a chat in the HUD there is no Chatting object, but messages are still listened for.
    // That is why the cleanup tests the pointer.
    if (!chat) return;
    _chatting = std::make_unique<Chatting>();
    _chatting->Setup(*Manager(), chat->hud, chat->full, chat->button);
}

void PubSession::OnDisable() {
    // What is bound here must match what OnEnable has bound, the same object and method, for the
    // handler to be found and taken out.
    if (_gameServer) _gameServer->Handlers().Remove(engine::Bind(this, &PubSession::NetworkEventHandler));
    EventManager::Instance().RemoveEventListener(Chatting::RECEIVE_CHAT_MESSAGE,
                                                 engine::Bind(this, &PubSession::OnRecvChatMessage));
    if (_chatting) _chatting->Cleanup(false);
    _chatting = nullptr;
}

void PubSession::Enter() {
    for (const auto& [id, x, y, dir, useNearGrid] : PUB_PROPS)
        Floor().Spawner().AddProp({.id = id, .x = x, .y = y, .dir = dir, .useNearGrid = useNearGrid});
    // While there is no connection yet, the server asks for this again as soon as it has one.
    SendEnterPub(PUB_DOOR.x, PUB_DOOR.y, Direction::BOTTOM);
    Manager()->DispatchCurrentOrientation();
}

void PubSession::SendEnterPub(int x, int y, Direction dir) {
    EgoPlayer& player = EgoPlayer::Instance();
    Character* hero = player.Current();
    // Once the hero is leaving, nothing announces him any more: neither changed clothes nor a
    // server that asks again.
    if (_isLeaving || !_gameServer || !hero || !hero->Desc()) return;
    EnterPubRequest request;
    request._playerId = player.PlayerId();
    request._heroId = hero->Desc()->_id;
    request._name = player.Name();
    request._level = player.Level();
    request._x = x;
    request._y = y;
    request._dir = static_cast<std::int32_t>(dir);
    // What is sent is also remembered. Without this the comparison in ShowNewClothes would differ
    // in every frame, and each would send another request.
    request._equipments = _equipments = Records(hero->EquipBag());
    request._avatars = _avatars = Records(hero->AvatarEquipBag());
    _gameServer->Send(request);
}

// Whoever enters again where he stands is only seen anew.
engine::Routine PubSession::ShowNewClothes() {
    while (true) {
        co_await engine::NextFrame();
        Character* hero = EgoPlayer::Instance().Current();
        // The account's hero and his unit on the floor are both needed: one gives the items, the
        // other the cell and direction. While either is missing, the routine just waits for the
        // next frame.
        if (!Hero() || !hero) continue;
        if (Records(hero->EquipBag()) != _equipments || Records(hero->AvatarEquipBag()) != _avatars)
            SendEnterPub(Hero()->x(), Hero()->y(), Hero()->Dir());
    }
}

bool PubSession::RequestExitPub() {
    // Set even when there is no connection and the result is false, so from here on the hero isn't
    // announced again by this session.
    _isLeaving = true;
    if (!_gameServer || !_gameServer->IsConnected()) return false;
    // The flag comes before the request and the timer, since Leave does nothing without it.
    _requestExitPub = true;
    _gameServer->Send(ExitPubRequest{._playerId = EgoPlayer::Instance().PlayerId()});
    Manager()->ShowWait(*this);
    Run(LeavePubUnanswered());
    return true;
}

// A server that is silent keeps nobody in.
engine::Routine PubSession::LeavePubUnanswered() {
    co_await engine::Seconds(PUB_EXIT_TIME);
    // If the answer came within the 5 seconds, Leave has already cleared the flag and nothing
    // happens here.
    if (_requestExitPub) Leave();
}

void PubSession::Leave() {
    // Testing and clearing in one step lets only the first call through. A late answer after the
    // timeout, or a notice that nobody asked for, ends in the warning and doesn't change the scene
    // twice.
    if (!std::exchange(_requestExitPub, false)) return engine::log::Warning("packet recovery system has an error !!");
    Manager()->HideWait(*this);
    if (Manager()->SetupJson().empty())
        Floor().Exits().GoToTown();
    else
        Manager()->State().SendEvent("ENTER_STAGE");
}

// The others

NetworkResult PubSession::NetworkEventHandler(std::uint16_t packetType, std::string_view frame) {
    const int localId = EgoPlayer::Instance().PlayerId();
    switch (packetType) {
        case EnterPubNotify::Type: {
            const auto entered = PacketBase::ReadPacket<EnterPubNotify>(frame);
            OnPlayerEntered(entered, entered._playerId == localId);
            return NetworkResult::SUCCEEDED;
        }
        case ExitPubNotify::Type:
            OnPlayerLeft(PacketBase::ReadPacket<ExitPubNotify>(frame)._playerId);
            return NetworkResult::SUCCEEDED;
        case MoveGridNotify::Type: {
            const auto step = PacketBase::ReadPacket<MoveGridNotify>(frame);
            Unit* unit = step._playerId == localId ? nullptr : FindPlayer(step._playerId);
            // A step of the local player, of somebody unknown or to an impossible cell is dropped,
            // yet reported as handled: the packet type belongs to this session.
            if (!unit || !IsPossible(FloorMap(), step._x, step._y, step._dir)) return NetworkResult::SUCCEEDED;
            auto move = std::make_shared<ActorActionMove>(unit);
            move->Setup(static_cast<Direction>(step._dir), false, step._x, step._y);
            unit->Controller()->AddActionQueue(move, ActionAddType::FORCE);
            return NetworkResult::SUCCEEDED;
        }
        case EnterPubAgainNotify::Type:
            // If the connection is lost again during the wait, the old routine is stopped and the
            // full 15 seconds begin anew. Otherwise the first one would remove players before they
            // had their time to return.
            Stop(_forgetting);
            _forgetting = Run(ForgetWhoHasGone());
            if (Hero()) SendEnterPub(Hero()->x(), Hero()->y(), Hero()->Dir());
            return NetworkResult::SUCCEEDED;
        default:
            return NetworkResult::NOT_PROCESSED;
    }
}

// Whoever enters is told who is there. A server that was started anew knows nothing of those who left before.
engine::Routine PubSession::ForgetWhoHasGone() {
    // All other players present are suspects at first, and each one who enters during the wait is
    // struck off by OnPlayerEntered. With players 7 and 9 here and only 7 announced again, 9 is
    // removed at the end.
    for (const auto& unit : Floor().Units())
        if (unit && unit != Hero() && unit->PlayerId() != 0) _unheardOf.insert(unit->PlayerId());
    co_await engine::Seconds(RECONNECT_TIME);
    for (const int playerId : std::exchange(_unheardOf, {})) OnPlayerLeft(playerId);
}

Unit* PubSession::FindPlayer(int playerId) const {
    // Units that no player controls have the id 0, so a search for 0 would return one of them.
    if (playerId == 0) return nullptr;
    for (const auto& unit : Floor().Units())
        if (unit && unit->PlayerId() == playerId) return unit;
    return nullptr;
}

void PubSession::OnPlayerEntered(const EnterPubRequest& entered, bool isLocal) {
    if (!IsPossible(FloorMap(), entered._x, entered._y, entered._dir)) return;
    const auto dir = static_cast<Direction>(entered._dir);
    // This comes after the check of the cell, so an impossible announcement doesn't count as a
    // sign of life. It comes before the check of the hero, so an unknown hero id does.
    _unheardOf.erase(entered._playerId);
    if (isLocal || !TableManager::Instance().PcData().Has(entered._heroId)) return;
    Unit* unit = FindPlayer(entered._playerId);
    if (unit && unit->Desc()->_id != entered._heroId) {  // comes back as the other hero
        OnPlayerLeft(entered._playerId);
        unit = nullptr;
    }
    if (unit) {
        const GridCell cell{entered._x, entered._y};
        if (unit->Cell() != cell) unit->SetPosition(cell.x, cell.y, 0);  // else it may be walking there
        unit->SetDir(dir);
    } else {
        unit = Floor().Spawner().AddUnit({.id = entered._heroId,
                                          .team = ActorTeam::PLAYER,
                                          .x = entered._x,
                                          .y = entered._y,
                                          .dir = dir,
                                          .level = EgoPlayer::Instance().Level(),
                                          .addSpawnEffect = true,
                                          .nickName = entered._name});
        if (!unit) return;
        unit->SetShowHpBar(true);
        unit->SetPlayerId(entered._playerId);
    }
    // Reached for new units and for those already here, which is how a repeated announcement
    // changes somebody's clothes without a new unit.
    unit->EquipModel(entered._equipments, entered._avatars);
}

void PubSession::OnPlayerLeft(int playerId) {
    // The local id means that the server has let the hero go. His unit isn't removed, as the whole
    // scene is left.
    if (playerId == EgoPlayer::Instance().PlayerId()) return Leave();
    Unit* unit = FindPlayer(playerId);
    if (!unit) return;
    // The effect takes its place from the unit, so it must be added before the unit is removed and
    // its host destroyed.
    Floor().Spawner().AddEffect(unit->x(), unit->y(), LEAVING_EFFECT, 0);
    Floor().RemoveUnit(unit);
    unit->Host().Destroy();
}

void PubSession::OnRecvChatMessage(CustomEvent& event) {
    if (!event.Get<bool>("recent") || !PlayerSettings::Instance().ShowChatting()) return;
    const auto name = event.Get<std::string>("name");
    for (const auto& unit : Floor().Units()) {
        // Messages carry a name and no player id, so the first unit with that nickname gets the
        // bubble. If nobody here has it, nothing is shown.
        if (!unit || unit->NickName() != name) continue;
        Floor().AddHUDChat(unit, event.Get<std::string>("message"));
        return;
    }
}
