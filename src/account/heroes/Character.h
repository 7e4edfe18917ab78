#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "account/items/ItemBag.h"
#include "data/Kinds.h"
#include "engine/base/Handler.h"
#include "engine/base/Json.h"

class Player;
class PlayerDescriptor;
class SkillDescriptor;
class Unit;
class UsableItemDescriptor;

// One hero of the account: what it wears, what it has learned, and the skills that it takes along. Its units, in the
// dungeon and on the screens, show it: whatever changes here is passed on to them.
class Character : public engine::Target {
public:
    static constexpr const char* NEW_QUEST_ADDED = "NEW_QUEST_ADDED";  // by the use of an item
    static constexpr int SKILL_BAG_SIZE = 120;
    static constexpr int SKILL_SET_SIZE = 8;    // so many sets of skills,
    static constexpr int SKILL_SLOT_SIZE = 8;   // with so many slots each:
    static constexpr int SKILL_EQUIP_SIZE = 4;  // first those for basic skills, then those for chain skills

    Character();

    // From one record of the login reply's "characters_info". False when that is broken; what came before holds.
    virtual bool Setup(Player& owner, const Json& charObj);
    virtual void Update() {}  // once a frame

    Player* Owner() const { return _owner; }
    int CharId() const { return _charId; }
    const std::string& Name() const { return _name; }  // "fighter" or "archer"; the device keeps settings under it
    const std::string& Keyword() const { return _keyword; }  // "F" or "A"
    const PlayerDescriptor* Desc() const { return _desc; }
    ActorClass ClassType() const;

    Equipment& EquipBag() { return _equipBag; }
    Equipment& AvatarEquipBag() { return _avatarEquipBag; }
    ItemBag& SkillBag() { return _skillBag; }  // a SkillItem for each skill that was learned

    // The units.
    Unit* Instance() const;      // the newest one; none outside of dungeons and screens
    Unit* BaseInstance() const;  // the one that screens show
    bool AddInstance(Unit* unit);
    bool RemoveInstance(Unit* unit);
    void SetLevel(int level);
    void SetAdvLevel(int level);
    void Equip(const std::shared_ptr<ItemBase>& item);
    void Unequip(const std::shared_ptr<ItemBase>& item, bool useBaseModel);
    void TakeOffDuring(const std::shared_ptr<ItemBase>& item, const std::function<void()>& change);

    // The skill sets. Their slots hold places in the skill bag, or -1. A set of -1 is the current one.
    int SkillSetIndex() const { return _skillSetIndex; }
    void SetSkillSetIndex(int index);  // ChangeSkillSet then tells the units
    int GetSkillBagIndexBySlotIndex(int slotIndex, int setIndex = -1) const;
    int GetSkillSlotIndexByBagIndex(int bagIndex, int setIndex = -1) const;
    ItemSlot* GetSkillSlotBySlotIndex(int slotIndex, int setIndex = -1) const;
    const SkillDescriptor* GetSkillDescBySlotIndex(int slotIndex, int setIndex = -1) const;
    void EquipSkill(int slotIndex, int bagIndex, int setIndex = -1);
    void UnequipSkill(int slotIndex, int setIndex = -1);
    void ChangeSkillSet();

    void ResetSkill();  // to what a new hero knows
    void ResetSkillWithSkillSet(const std::vector<int>& skillList, int skillLevel);
    // How the server keeps the skills, and their places in the sets.
    Json MakeSkillsJson() const;
    Json MakeSkillSetsJson() const;

    // Uses the start of a quest, a recipe or a skill book. The callback comes only when that worked.
    void UseItem(const std::shared_ptr<ItemBase>& srcItem, engine::Handler<void()> successCallback);

protected:
    engine::Ref<Unit> _baseInstance;

private:
    using SkillSet = std::array<int, SKILL_SLOT_SIZE>;

    bool SetupSkills(const Json& skills);
    bool SetupSkillSets(const Json& skillSets);
    int* Cell(int slotIndex, int setIndex);  // none for one that there isn't
    void ShowSkill(int slotIndex);
    std::vector<Unit*> Instances() const;
    void LogInstances(const char* change, const Unit& unit) const;

    void StartQuest(const UsableItemDescriptor& desc, const ItemBase& item, engine::Handler<void()> successCallback);
    void LearnRecipe(const UsableItemDescriptor& desc, const ItemBase& item, engine::Handler<void()> successCallback);

    engine::Ref<Player> _owner;
    int _charId = 0;
    std::string _name, _keyword;
    const PlayerDescriptor* _desc = nullptr;
    Equipment _equipBag, _avatarEquipBag;
    ItemBag _skillBag{SKILL_BAG_SIZE};
    std::array<SkillSet, SKILL_SET_SIZE> _skillEquipInfo;
    int _skillSetIndex = 0;
    std::vector<engine::Ref<Unit>> _instances;
};
