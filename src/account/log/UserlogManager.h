#pragma once

#include <deque>
#include <string>
#include <unordered_set>

#include "account/MessageAgentBase.h"
#include "account/log/Userlog.h"
#include "core/Singleton.h"

// Reports to the server what the device decides by itself: what was picked up, gained, worn, dropped and used. Such a
// change happens at once; the log keeps it until the server has confirmed it, and sends many of them together.
//
// It goes before whatever else is asked of the server (MessageAgentBase::SendRequest). Who sorts, stores, takes apart
// or sells many waits for its answer as well, since only then do new items have the server's ids:
//
//   UserlogManager::Instance().SendToSyncUserlog(false, engine::Bind(this, &StoragePopup::ExecuteSort));
class UserlogManager final : public MessageAgentBase, public Singleton<UserlogManager> {
public:
    // With `syncable`, the log is sent in the background as soon as there is enough in it. Whoever adds several lines
    // for one happening says no, and calls SendIfEnough afterwards.
    void AddUserlog(Userlog log, bool syncable);
    bool HasEnoughUserlogs() const;
    void SendIfEnough();

    // What hasn't been sent yet.
    int GetSendableUserlogSize() const { return static_cast<int>(_userlogs.size()) - _sendingUserlogSize; }
    bool HasAnyUserlogs() const { return GetSendableUserlogSize() > 0; }
    // Whether the log still tells, sent or not, that this item was gained.
    bool HasAddedItem(int descId, ItemDescriptor::ItemType type, std::int64_t instanceId) const;
    // By how many a stack has grown, or shrunk, in what the server hasn't confirmed.
    int UnconfirmedCount(std::int64_t instanceId) const;

    // Sends all that is left to send. The callback hears of it once the server has confirmed that, and what was sent
    // before; at once, and with an empty reply, when there is nothing to confirm. However often it had to be sent: the
    // log must not have a gap.
    void SendToSyncUserlog(bool background, ResultDelegate successFunc = {});

    // The next request, with all that is left to send. From now on that counts as sent.
    Json MergeUserlogsAndMakeJson();

    static void DebugError(const std::string& msg);  // testers of the game see it as well

private:
    bool OnRecvUserlogSync(const Json& respObj);
    void MapInstanceKeys(const Json& newItemsObj);

    struct SendingGroup {  // of a request that isn't confirmed yet
        int size;
        engine::Handlers<const Json&> confirmed;
    };

    std::deque<Userlog> _userlogs;  // the oldest first
    std::deque<SendingGroup> _sendingGroups;
    int _sendingUserlogSize = 0;  // of all groups together
    std::unordered_set<std::int64_t> _announcedItems;
};
