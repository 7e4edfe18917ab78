/*
 * Queues log lines and sends them to the server in groups. The first `_sendingUserlogSize` lines
 * of `_userlogs` are in requests under way, divided up by `_sendingGroups`; the rest still wait.
 * Sending merges the waiting lines into one request but leaves them in the queue, and a successful
 * reply removes them. Each reply is matched with the oldest group, so replies have to be handled
 * in the order of their requests.
 */
#include "account/log/UserlogManager.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/log/UserlogBatch.h"
#include "core/GlobalConfiguration.h"
#include "core/JsonHelper.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"

namespace {

constexpr const char* USERLOG_SYNC = "userlog_sync";
constexpr int MANY_ITEMS = 5, MANY_LOGS = 10;  // are worth a request of their own

}  // namespace

void UserlogManager::AddUserlog(Userlog log, bool syncable) {
    _userlogs.push_back(std::move(log));
    // A line that isn't syncable just waits, and goes along with whatever is sent next.
    if (syncable) SendIfEnough();
}

void UserlogManager::SendIfEnough() {
    if (HasEnoughUserlogs()) SendToSyncUserlog(true);
}

bool UserlogManager::HasEnoughUserlogs() const {
    int items = 0;
    for (auto log = _userlogs.begin() + _sendingUserlogSize; log != _userlogs.end(); ++log) {
        const Userlog::SubLog& data = log->Data();
        // A gain of crystals or levels is sent without waiting for more.
        if (std::holds_alternative<Userlog::CrystalAdd>(data) || std::holds_alternative<Userlog::LevelAdd>(data))
            return true;
        items += std::holds_alternative<Userlog::ItemAdd>(data);
    }
    // Lines count here, not pieces: one gain of 50 is one item. Four item gains and five of gold
    // still wait; one more line of either kind sends them.
    return items >= MANY_ITEMS || GetSendableUserlogSize() >= MANY_LOGS;
}

bool UserlogManager::HasAddedItem(int descId, ItemDescriptor::ItemType type, std::int64_t instanceId) const {
    // Lines already sent are searched too, until the server has confirmed them.
    return std::ranges::any_of(_userlogs, [key = ItemKey(descId, type, instanceId)](const Userlog& log) {
        const auto* added = std::get_if<Userlog::ItemAdd>(&log.Data());
        return added && added->_key == key;
    });
}

int UserlogManager::UnconfirmedCount(std::int64_t instanceId) const {
    int count = 0;
    // Gains minus drops, so the result can be negative: 3 gained and 5 dropped give -2, as 2 of
    // the dropped came from before these lines.
    for (const Userlog& log : _userlogs) {
        const auto* added = std::get_if<Userlog::ItemAdd>(&log.Data());
        const auto* dropped = std::get_if<Userlog::ItemDrop>(&log.Data());
        if (added && added->_key.InstanceId() == instanceId) count += added->_count;
        if (dropped && dropped->_key.InstanceId() == instanceId) count -= dropped->_count;
    }
    return count;
}

void UserlogManager::SendToSyncUserlog(bool background, ResultDelegate successFunc) {
    // Waiting lines make a new request. With none waiting, the callback joins the last group under
    // way, and in the foreground the call also awaits the requests. With nothing under way either,
    // the callback is answered at once.
    if (HasAnyUserlogs())
        NetworkManager::Instance()->SendApi(MergeUserlogsAndMakeJson(),
                                            engine::Bind(this, &UserlogManager::OnRecvUserlogSync),
                                            {.background = background});
    else if (_sendingGroups.empty() || !successFunc)
        return successFunc({});
    else if (!background)
        NetworkManager::Instance()->AwaitAll();
    // There is a group here in either case: merging has just added one, or the check above found
    // one.
    _sendingGroups.back().confirmed.Add(std::move(successFunc));
}

Json UserlogManager::MergeUserlogsAndMakeJson() {
    UserlogBatch batch;
    std::for_each(_userlogs.begin() + _sendingUserlogSize, _userlogs.end(),
                  [&](const Userlog& log) { batch.Merge(log); });
    // The size has to be taken before the counter moves. With 10 lines, 4 of them under way, the
    // batch covers the last 6, the group gets size 6 and the counter becomes 10.
    _sendingGroups.push_back({GetSendableUserlogSize(), {}});
    _sendingUserlogSize += _sendingGroups.back().size;

    Json request = batch.MakeJson(_announcedItems);
    const EgoPlayer& player = EgoPlayer::Instance();
    request["name"] = USERLOG_SYNC;
    request["player_id"] = player.PlayerLongId();
    request["player_instance_id"] = player.PlayerInstanceId();
    request["lb_gold"] = player.LbGold();
    request["lb_revival"] = player.LbRevival();
    request["lb_boss"] = player.LbBoss();
    request["lb_puzzle"] = player.LbPuzzle();
    request["dungeon_id"] = player.DungeonId();
    request["dungeon_level_id"] = player.DungeonLevelId();
    request["dungeon_floor_id"] = player.DungeonFloorId();
    return request;
}

// A "no" has the same request offered again, a little later, and in the end the player is asked: the log must not have
// a gap. Its lines stay where they are meanwhile.
bool UserlogManager::OnRecvUserlogSync(const Json& respObj) {
    if (!JsonHelper::IsSuccess(respObj)) {
        DebugError("message [userlog_sync] fail");
        return false;
    }
    const SendingGroup group = std::move(_sendingGroups.front());
    _sendingGroups.pop_front();
    // Counter and queue shrink together, or the next batch would start at the wrong line. With
    // groups of 6 and 4 under way and 3 lines waiting, 7 lines remain, 4 of them sent.
    _sendingUserlogSize -= group.size;
    _userlogs.erase(_userlogs.begin(), _userlogs.begin() + group.size);

    const Json* newItemsObj;
    // The ids are changed before the callbacks run, so these already find the items under their
    // new ids.
    if (JsonHelper::GetObjectField(respObj, "new_items", newItemsObj)) MapInstanceKeys(*newItemsObj);
    group.confirmed(respObj);
    return true;
}

// The server has given the new items ids of its own.
void UserlogManager::MapInstanceKeys(const Json& newItemsObj) {
    for (const auto& [key, value] : newItemsObj.items()) {
        long long oldId;
        std::int64_t newId;
        if (!engine::ReadNumber(key, oldId)) {
            DebugError("parsing string key to long is failed. key=" + key);
            continue;
        }
        if (!JsonHelper::GetLongField(newItemsObj, key, newId)) {
            DebugError("can't find new instance id");
            continue;
        }
        // Lines logged since the request still carry the old id; the next batch has to name the
        // item by the new one.
        for (Userlog& log : _userlogs) log.MapInstanceKey(oldId, newId);
        // The count below asks for the new id because the lines have just been changed. If a gain
        // of 1 is confirmed and its drop still waits, it is -1, and the missing item is no error.
        if (const auto item = EgoPlayer::Instance().FindItem(oldId))
            item->UpdateUniqueId(newId);
        else if (UnconfirmedCount(newId) >= 0)  // else it was used up or thrown away meanwhile, as the log will tell
            DebugError("old item is null - instance id: " + key);
    }
    // The device remembers by their ids what is locked and what is hidden.
    EgoPlayer::Instance().UpdateLockState();
    EgoPlayer::Instance().UpdateVisibleState();
}

void UserlogManager::DebugError(const std::string& msg) {
    engine::log::Error(msg);
    // The log gets each message, the screen only in a testing setup with a scene manager to show
    // it.
    if (GlobalConfiguration::IsTesting() && SceneManagerGame::HasInstance()) Tell(msg);
}
