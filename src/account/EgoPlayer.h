#pragma once

#include <functional>

#include "account/Player.h"
#include "core/LocalPlayer.h"
#include "core/OrderedMap.h"
#include "shell/LoginType.h"

class CraftMaterialDescriptor;
class CrystalManager;
class EquippableItem;
class EventQuestTrigger;
class InventoryManager;
class ItemSlotDescriptor;
class QuestManager;
class RecordManager;
class SkillManager;
class StorageManager;

// The player of this device: the hero, the money, and the managers of what the account has. It is made when it is first
// asked for, before there are tables, and lasts for the whole run. So do its managers, which are made with it: they
// can't ask for it in their constructors.
class EgoPlayer final : public Player, public LocalPlayer {
public:
    static constexpr const char* PLAYER_NAME_ALREADY_EXIST = "PLAYER_NAME_ALREADY_EXIST";
    MEMBER_ENUM(RankingType, int, NONE = 0, BOSSRUN_RANKING, BOSS_RANKING, PUZZLE_RANKING, BOSSRUN_WEEKLY_RANKING,
                BOSSRUN_WEEKLY_RANKING_FIGHTER, BOSSRUN_WEEKLY_RANKING_ARCHER, BOSSRUN_RANKING_FIGHTER,
                BOSSRUN_RANKING_ARCHER, ADVLEVEL_RANKING, NEWADVLEVEL_RANKING, ARENA_WEEKLY_RANKING_FIGHTER,
                ARENA_WEEKLY_RANKING_ARCHER, ARENA_RANKING_FIGHTER, ARENA_RANKING_ARCHER, MAX)

    using Callback = engine::Handler<void()>;
    using SlotCounts = ItemSlotManager::SlotCounts;
    using ItemType = ItemDescriptor::ItemType;

    static EgoPlayer& Instance();
    EgoPlayer();
    ~EgoPlayer() override;

    // The managers: what belongs to the account and has requests of its own.
    QuestManager& Quest() const { return *_questManager; }
    EventQuestTrigger& Trigger() const { return *_eventTrigger; }
    SkillManager& Skill() const { return *_skillManager; }
    RecordManager& Record() const { return *_recordManager; }
    InventoryManager& Inven() const { return *_inventoryManager; }
    CrystalManager& CrystalMgr() const { return *_crystalManager; }
    StorageManager& Storage() const { return *_storageManager; }

    // The sign-in.
    ::LoginType LoginType() const { return _loginType; }
    void SetLoginType(::LoginType type) { _loginType = type; }
    bool Created() const { return _created; }  // this login made the account
    void SetCreated(bool created) { _created = created; }
    const std::string& UDID() const { return _udid; }  // the id of the device
    void SetUDID(std::string id) { _udid = std::move(id); }
    const std::string& ServerVersion() const { return _serverVersion; }
    void SetServerVersion(std::string version) { _serverVersion = std::move(version); }

    // The key under which the device remembers something for this account alone.
    std::string OwnKey(std::string_view key) const;

    // The login's answer, "data_all_get", fills the account. False when it is broken: then there is no way into the
    // game.
    bool SetupAll(const Json& reply);
    bool Setup(const Json& playerObj);  // "player_info", which comes first
    void SetupQuestEvent();             // the device keeps the event switches,
    void EventTriggerSync();            // and gets them again after each change
    void Update() override;             // once a frame; nothing until Setup has succeeded

    // The hero that is played. A choice is remembered on the device and sends EGO_CHARACTER_CHANGED.
    using Player::Current;
    bool CanSelectArcher() const;
    // ALL: the one that was played last, or another when the account has that one no longer. None, and no change, when
    // no hero has the class.
    Character* SelectCharacter(ActorClass classType);
    Character* ChangeCharacter(bool forward);  // the next or the last one, round and round

    // Where the hero is; all 0 in the world and in towns.
    int DungeonId() const { return _dungeonId; }
    int DungeonLevelId() const { return _dungeonLevelId; }
    int DungeonFloorId() const { return _dungeonFloorId; }
    void SetDungeon(int dungeonId = 0, int levelId = 0, int floorId = 0);

    // What is won in play. It holds at once and stands in the log; whoever has noted all of a happening sends that.
    void GainExp(int exp);  // for the level, and after the last one for the adventure level
    void GainGold(int gold);
    void GainCrystal(int crystal);

    // What the account has, wherever it lies: in its bags or on its heroes. The storage doesn't count.
    bool IsBag(const ItemSlotManager& slotManager) const;  // whether quests hear of what comes into it
    ItemSlot* FindSlot(std::int64_t uid) const;
    std::shared_ptr<ItemBase> FindItem(std::int64_t uid) const;
    bool HasEquipItem(int equipItemId) const;  // in the storage, too
    bool CanAddItems(const std::vector<ItemSlotDescriptor>& items) const;
    bool CanAddItem(ItemType itemType, int itemId, int count) const;
    ItemSlot* AddItem(const std::shared_ptr<ItemBase>& item, int count, bool isNew);

    // Adds, counts and takes away as the server does, so that both know the same of every slot.
    SlotCounts AddItemLikeServer(const std::shared_ptr<ItemBase>& item, int count);  // empty: there was no room
    bool HasItemLikeServer(int descId, ItemType type, int needCount, int& hasCount, bool includeEquipmentBag) const;
    bool UseItemLikeServer(int descId, ItemType type, int count);  // false when there were fewer; they are gone then
    // Takes one of an item that the player uses, and tells the server. False when it isn't in the bags. Ask right after
    // it for what the item brings: that request waits until the server has taken this one, and is never left out.
    bool UseUp(const ItemBase& item);
    // Adds a record for each item of the bag.
    void AddItemBagToJSON(Json& itemArray, const ItemBag& itemBag, const std::string& location,
                          int characterId = 0) const;

    // Changes the enhancement or the gems of a piece of equipment. A hero who wears it takes it off meanwhile, so that
    // the hero's units get the new numbers:
    //
    //   player.ReworkEquipment(item, [&] { item->SetupEnhancement(level); });
    void ReworkEquipment(const std::shared_ptr<EquippableItem>& item, const std::function<void()>& rework);

    // Stores which items are locked and which are hidden, after such a mark has changed.
    void UpdateLockState() const;
    void UpdateVisibleState() const;
    static constexpr float SORT_PAUSE = 20;  // seconds from one sort to the next
    float LastInvenSortingTime = 0, LastStorageSortingTime = 0;

    // What the account can do in towns and on the map.
    OrderedMap<int, int>& ShopLevelDict() { return _shopLevelDict; }  // shop → level
    void ResetShopLevel();
    const std::vector<int>& Recipes() const { return _recipes; }
    const std::vector<int>& Portals() const { return _portals; }  // 1 hard, 2 nightmare
    void PurchasePortal(int kind);
    void ExpandInvenSlot();

    // The account's own requests. A success callback comes with the reply, once all is booked.
    void SendToSyncPlayer();
    void SendDataAllSave(bool background, Callback callback);  // which comes after any reply
    void Reset();                                              // developers begin anew
    void SendToUpgradeShop(int shopId, int needGold, const std::vector<CraftMaterialDescriptor>& materials,
                           Callback callback);
    void SendToAddRecipe(int recipeId, Callback callback);
    void SendToEnterLevel(int spotId, int levelId, int floorId, StagePlayMode mode, bool continuing,
                          ResultDelegate successFunc, ResultDelegate failFunc);
    void SendToAdvLevelUp(ResultDelegate successFunc, ResultDelegate failFunc);
    void SendToAdvExpUp(int rp, int exp, ResultDelegate successFunc, ResultDelegate failFunc);

    // Other players.
    // A run that isn't `continuing` has ended: what was saved of it is forgotten.
    void SendToSubmitRanking(RankingType type, int score, ResultDelegate successFunc, ResultDelegate failFunc,
                             bool isBackground, bool continuing = false);
    void SendToGetRanking(RankingType type, ResultDelegate successFunc, ResultDelegate failFunc);
    void SendToShowPlayer(int playerId, ResultDelegate successFunc, ResultDelegate failFunc);
    // Asks the server for a name, which other players will see. False, with a word to the player, when nobody may be
    // called so. When somebody else has it, PLAYER_NAME_ALREADY_EXIST is sent.
    bool SendToChangeName(const std::string& name);
    std::int64_t ChatbanEndTime() const { return _chatbanEndTime; }  // in milliseconds since 1970
    void SetChatbanEndTime(std::int64_t time) { _chatbanEndTime = time; }

private:
    static void Remember(ActorClass classType);
    bool SetupBags(const Json& playerObj);
    bool SetupTown(const Json& playerObj);
    std::vector<const ItemSlotManager*> MarkedBags() const;

    std::unique_ptr<EventQuestTrigger> _eventTrigger;
    std::unique_ptr<QuestManager> _questManager;
    std::unique_ptr<SkillManager> _skillManager;
    std::unique_ptr<RecordManager> _recordManager;
    std::unique_ptr<InventoryManager> _inventoryManager;
    std::unique_ptr<CrystalManager> _crystalManager;
    std::unique_ptr<StorageManager> _storageManager;

    ::LoginType _loginType = ::LoginType::NONE;
    bool _created = false, _setupFinished = false;
    std::string _udid, _serverVersion;
    std::int64_t _chatbanEndTime = 0;
    int _dungeonId = 0, _dungeonLevelId = 0, _dungeonFloorId = 0;

    OrderedMap<int, int> _shopLevelDict;
    std::vector<int> _recipes, _portals;
};
