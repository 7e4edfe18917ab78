/*
 * Keeps the players in a pub in step with the server. NetworkEventHandler turns notices into
 * arrivals, departures and queued moves, matching them to units by player id through FindPlayer.
 * The local player is never spawned or walked by them, but its own exit notice is what completes
 * leaving the pub. In the other direction SendEnterPub announces the hero, also when the server
 * asks for it again. Chat messages are shown over the unit that bears the sender's name.
 */
#include "account/EgoPlayer.h"
#include "account/ItemBase.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionMove.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "stage/Map.h"
#include "stage/StageInstance.h"
#include "units/Unit.h"

namespace {

constexpr int LEAVING_EFFECT = 5001;

// What other players send is checked: it becomes cells and turns.
bool IsPossible(const Map* map, int x, int y, int dir) {
    // The map is tested first because its size is read next. On a map 20 cells wide x runs from 0
    // to 19, and dir must be 0 to 7 before callers cast it to Direction.
    return map && x >= 0 && y >= 0 && x < map->Width() && y < map->Height() && dir >= 0 && dir < 8;
}

std::vector<std::int32_t> Records(const ItemBag& bag) {
    std::vector<std::int32_t> ids;
    // Empty slots are left out, so a position in the result says nothing about the slot it came
    // from.
    for (const auto& slot : bag.Slots())
        if (!slot->IsEmpty()) ids.push_back(slot->Item()->Desc()->_id);
    return ids;
}

}  // namespace

Unit* StageInstance::FindPlayer(int playerId) const {
    // Zero is refused at once, so that it cannot match a unit whose player id is 0.
    if (playerId == 0) return nullptr;
    for (const auto& unit : _units)
        if (unit && unit->PlayerId() == playerId) return unit;
    return nullptr;
}

// SUCCEEDED means that the type is handled here, even if the content was dropped as impossible or
// concerned an unknown player. NOT_PROCESSED is left for other types.
NetworkResult StageInstance::NetworkEventHandler(std::uint16_t packetType, std::string_view frame) {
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
            // The local player's own steps count as unknown and are dropped; only the units of
            // others move by packet.
            Unit* unit = step._playerId == localId ? nullptr : FindPlayer(step._playerId);
            if (!unit || !IsPossible(_map, step._x, step._y, step._dir)) return NetworkResult::SUCCEEDED;
            auto move = std::make_shared<ActorActionMove>(unit);
            move->Setup(static_cast<Direction>(step._dir), false, step._x, step._y);
            // The step is queued as an action on the unit's controller instead of setting its
            // position directly.
            unit->Controller()->AddActionQueue(move, ActionAddType::FORCE);
            return NetworkResult::SUCCEEDED;
        }
        case EnterPubAgainNotify::Type:
            if (Player()) SendEnterPub(Player()->x(), Player()->y(), Player()->Dir());
            return NetworkResult::SUCCEEDED;
        default:
            return NetworkResult::NOT_PROCESSED;
    }
}

void StageInstance::OnPlayerEntered(const EnterPubRequest& entered, bool isLocal) {
    if (!IsPossible(_map, entered._x, entered._y, entered._dir)) return;
    const auto dir = static_cast<Direction>(entered._dir);
    // A repeated entry moves the unit that is already there instead of adding a second one. This
    // comes before the local check, so the player's own unit is placed by it too.
    if (Unit* known = FindPlayer(entered._playerId)) {
        known->SetPosition(entered._x, entered._y, 0);
        known->SetDir(dir);
        return;
    }
    // The hero id comes from the packet, so it must be in the table before a unit is made from it.
    if (isLocal || !TableManager::Instance().PcData().Has(entered._heroId)) return;
    Unit* unit = AddUnit({.id = entered._heroId,
                          .team = ActorTeam::PLAYER,
                          .x = entered._x,
                          .y = entered._y,
                          .dir = dir,
                          .level = EgoPlayer::Instance().Level(),
                          .addSpawnEffect = true,
                          .nickName = entered._name});
    if (!unit) return;
    unit->SetShowHpBar(true);
    // From here on FindPlayer can find the unit, which later moves, repeated entries and the exit
    // all depend on.
    unit->SetPlayerId(entered._playerId);
    unit->EquipModel(entered._equipments, entered._avatars);
}

void StageInstance::OnPlayerLeft(int playerId) {
    if (playerId != EgoPlayer::Instance().PlayerId()) {
        Unit* unit = FindPlayer(playerId);
        if (!unit) return;
        // The effect goes first, as it needs the cell of the unit that is about to be removed.
        AddEffect(unit->x(), unit->y(), LEAVING_EFFECT, 0);
        RemoveUnit(unit);
        return;
    }
    // Reading the flag also clears it, so one request allows one exit; a notice without a request
    // ends here with a warning.
    if (!std::exchange(_requestExitPub, false)) return engine::log::Warning("packet recovery system has an error !!");
    SceneManagerGame* manager = SceneManagerGame::Instance();
    manager->HideWait(*this);
    // An empty setup means that no destination was chosen, and the way leads to town. Otherwise
    // the stage already set up is entered.
    if (manager->SetupJson().empty()) {
        manager->SetSetupJson(MakeSetupJson({.spotId = TOWN}));
        SendDataToServer(false, "TOWN_PORTAL");
    } else {
        manager->State().SendEvent("ENTER_STAGE");
    }
}

void StageInstance::SendEnterPub(int x, int y, Direction dir) {
    EgoPlayer& player = EgoPlayer::Instance();
    Character* hero = player.Current();
    // Without a server connection or a hero with a record, nothing is sent.
    if (!_gameServer || !hero || !hero->Desc()) return;
    EnterPubRequest request;
    request._playerId = player.PlayerId();
    request._heroId = hero->Desc()->_id;
    request._name = player.Name();
    request._level = player.Level();
    request._x = x;
    request._y = y;
    request._dir = static_cast<std::int32_t>(dir);
    request._equipments = Records(hero->EquipBag());
    request._avatars = Records(hero->AvatarEquipBag());
    _gameServer->Send(request);
}

void StageInstance::OnRecvChatMessage(CustomEvent& event) {
    if (!event.Get<bool>("recent") || !EgoPlayer::Instance().ShowChatting()) return;
    const auto name = event.Get<std::string>("name");
    for (const auto& unit : Actors<Unit>(_units)) {
        // Chat carries a name and no player id, so the first unit with that name gets the bubble
        // and the search stops.
        if (!unit || unit->NickName() != name) continue;
        AddHUDChat(unit, event.Get<std::string>("message"));
        return;
    }
}
