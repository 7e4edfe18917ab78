#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "account/MessageAgentBase.h"
#include "account/heroes/Character.h"
#include "account/items/ItemBag.h"
#include "account/items/Tessaron.h"

class ItemMarks;

// The copy of one account on this device: who it is, its heroes and bags, its money and its levels.
class Player : public MessageAgentBase {
public:
    static constexpr const char* EGO_CHARACTER_CHANGED = "EGO_CHARACTER_CHANGED";  // "character"

    Player();

    // The server knows the account by its long id and by the id of this login.
    int PlayerId() const { return _playerId; }
    void SetPlayerId(int id) { _playerId = id; }
    std::int64_t PlayerLongId() const { return _playerLongId; }
    void SetPlayerLongId(std::int64_t id) { _playerLongId = id; }
    std::int64_t PlayerInstanceId() const { return _playerInstanceId; }
    void SetPlayerInstanceId(std::int64_t id) { _playerInstanceId = id; }
    const std::string& LoginId() const { return _loginId; }
    void SetLoginId(std::string id) { _loginId = std::move(id); }
    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    bool HasName() const { return !_name.empty(); }

    // Money. What these setters add to the gold and to the research points counts for the rankings.
    int Gold() const { return _gold; }
    void SetGold(int gold);
    int Crystal() const { return _crystal; }
    void SetCrystal(int crystal) { _crystal = crystal; }
    int Rp() const { return _rp; }
    void SetRp(int rp);
    struct Funds {
        int gold = 0, crystal = 0, rp = 0;
    };
    // Whoever sends a request books its price and its reward, once the server has agreed.
    void Pay(Funds price) { Receive({-price.gold, -price.crystal, -price.rp}); }
    void Receive(Funds reward);

    // The level follows the experience, up to economy::MAX_LEVEL.
    int Level() const { return _level; }
    int Exp() const { return _exp; }
    void SetExp(int exp) { _exp = exp; }
    int CurrentLevelExp() const { return _currentLevelExp; }
    int NextLevelExp() const { return _nextLevelExp; }  // 0 at the last level
    bool CanGetExp() const;
    void SetLevel(int level);
    bool UpdateLevel();   // takes the level that belongs to the experience; false without a table
    bool CheckLevelUp();  // after experience was gained: whether that was enough

    int AdvLevel() const { return _advLevel; }
    int AdvExp() const { return _advExp; }
    void SetAdvExp(int exp) { _advExp = exp; }
    void AddAdvExp(int exp);
    int NextAdvExp() const { return _nextAdvExp; }
    void SetAdvLevel(int level);

    int ChainSlot() const { return _chainSlot; }  // how many slots for chain skills are open
    void SetChainSlot(int count) { _chainSlot = count; }

    // What the account has done so far, for the rankings. The server learns it with the user log.
    int LbGold() const { return _lbGold; }
    int LbRp() const { return _lbRp; }
    int LbCraft() const { return _lbCraft; }
    int LbRevival() const { return _lbRevival; }
    int LbBoss() const { return _lbBoss; }
    int LbPuzzle() const { return _lbPuzzle; }
    void AddLeaderboardGold(int gold) { _lbGold += gold; }
    void AddLeaderboardRp(int rp) { _lbRp += rp; }
    void AddLeaderboardCraft() { ++_lbCraft; }
    void AddLeaderboardRevival() { ++_lbRevival; }
    void AddLeaderboardBoss() { ++_lbBoss; }
    void AddLeaderboardPuzzle() { ++_lbPuzzle; }

    // The heroes, in the order of the server.
    const std::vector<std::unique_ptr<Character>>& Heroes() const { return _heroes; }
    Character& AddCharacter(const Json& charObj);  // a record of "characters_info"
    Character* FindCharacter(int charId) const;
    Character* FindCharacterByActorId(int actorId) const;
    Character* Current() const { return _current; }
    ActorClass CurrentClass() const;  // before there is a hero: that of the fighter

    // The bags, all of the same size: without any slots until the login has told how many there are. A fifth one is
    // always empty.
    const std::vector<std::unique_ptr<ItemBag>>& ItemBags() const { return _itemBags; }
    ItemBag& DefaultBag() const { return *_itemBags[0]; }  // equipment
    ItemBag& NormalBag() const { return *_itemBags[1]; }   // all that has no bag of its own
    ItemBag& UseBag() const { return *_itemBags[2]; }      // what is used: potions, keys, books, recipes, quests
    ItemBag& AvatarBag() const { return *_itemBags[3]; }   // costumes
    ItemBag& GetItemBag(ItemDescriptor::ItemType type) const;
    // What the server calls so: "EB", "NB", "UB", "AB", or a hero's "ES" and "AS". None when there is no such place.
    ItemBag* GetItemBag(std::string_view location, int characterId) const;
    // Fills the bags, and what the heroes wear, from the login reply's "inventory_info". The heroes must be there.
    void SetupInventory(const Json& itemObjList);

    // The gems that are set in equipment.
    ::Tessaron& Tessaron() { return _tessaron; }

protected:
    void MakeCurrent(Character& hero);
    void SetupBags(int slotCount);  // new, empty ones

    // The login sets these as they are.
    int _playerId = 0;
    std::string _name;
    int _gold = 0, _crystal = 0, _rp = 0;
    int _level = 1, _exp = 0, _advLevel = 1, _advExp = 0;
    int _chainSlot = 1;
    int _lbGold = 0, _lbRp = 0, _lbCraft = 0, _lbRevival = 0, _lbBoss = 0, _lbPuzzle = 0;

private:
    void PlaceItem(const Json& itemObj, const ItemMarks& marks);

    std::int64_t _playerLongId = 0, _playerInstanceId = 0;
    std::string _loginId;
    int _currentLevelExp = 0, _nextLevelExp = 0, _nextAdvExp = 0;
    std::vector<std::unique_ptr<Character>> _heroes;
    Character* _current = nullptr;
    std::vector<std::unique_ptr<ItemBag>> _itemBags;
    ::Tessaron _tessaron;
};
