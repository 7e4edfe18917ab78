/*
 * Makes the account object with its managers, drives its heroes and the smith's charges once a
 * frame, chooses the hero that is played, and books what is won. A choice of hero is looked up
 * among Heroes, written to the preferences by class name and then made current. Winnings change
 * the account at once and leave a log entry beside it.
 */
#include "account/EgoPlayer.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "account/CrystalManager.h"
#include "account/RecordManager.h"
#include "account/SmithCharges.h"
#include "account/heroes/SkillManager.h"
#include "account/items/InventoryManager.h"
#include "account/items/StorageManager.h"
#include "account/log/UserlogManager.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "data/store/TableManager.h"
#include "engine/Runtime.h"
#include "engine/files/Preferences.h"

using engine::Preferences;

namespace {

constexpr const char* SELECTED_CLASS = "SelectClass";
constexpr int ARCHER_QUEST = 1040;  // opens the archer

}  // namespace

EgoPlayer& EgoPlayer::Instance() { return engine::Runtime::Current().Single<EgoPlayer>(); }

EgoPlayer::EgoPlayer()
    : _eventTrigger(std::make_unique<EventQuestTrigger>()),
      _questManager(std::make_unique<QuestManager>()),
      _skillManager(std::make_unique<SkillManager>()),
      _recordManager(std::make_unique<RecordManager>()),
      _inventoryManager(std::make_unique<InventoryManager>()),
      _crystalManager(std::make_unique<CrystalManager>()),
      _storageManager(std::make_unique<StorageManager>()) {}

// Defined here, where the managers' types are complete; the header merely declares them, and a
// unique_ptr can't delete an incomplete type.
EgoPlayer::~EgoPlayer() = default;

void EgoPlayer::Update() {
    if (!_setupFinished) return;
    for (const auto& hero : Heroes()) hero->Update();
    SmithCharges::Instance().Update();
}

bool EgoPlayer::CanSelectArcher() const { return Quest().IsCompleteQuest(ARCHER_QUEST); }

Character* EgoPlayer::SelectCharacter(ActorClass classType) {
    const bool stored = classType == ActorClass::ALL;
    if (stored) {
        const bool archer = Preferences::Current().GetString(SELECTED_CLASS) == EnumName(ActorClass::ARCHER);
        // Without a stored archer, or while the archer's quest isn't complete, the choice falls to
        // the fighter.
        classType = archer && CanSelectArcher() ? ActorClass::ARCHER : ActorClass::FIGHTER;
    }
    const auto& heroes = Heroes();
    auto hero = std::ranges::find(heroes, classType, [](const auto& hero) { return hero->ClassType(); });
    // A stored choice may fall back to the first hero that has a descriptor; a class that was
    // asked for by name may not.
    if (stored && hero == heroes.end())
        hero = std::ranges::find_if(heroes, [](const auto& other) { return other->Desc() != nullptr; });
    if (hero == heroes.end()) return nullptr;
    // A fallback isn't written down, so the remembered class survives it.
    if (!stored) Remember(classType);
    MakeCurrent(**hero);
    return Current();
}

Character* EgoPlayer::ChangeCharacter(bool forward) {
    if (!Current()) return nullptr;
    const auto& heroes = Heroes();
    const auto now = std::ranges::find(heroes, Current(), [](const auto& hero) { return hero.get(); });
    // Going back is a step of size minus one, which keeps the sum from going below zero. With
    // three heroes, back from index 0 is (0 + 2) % 3 = 2; with two, both directions lead to the
    // same hero.
    const std::size_t step = forward ? 1 : heroes.size() - 1;
    Character& next = *heroes[(now - heroes.begin() + step) % heroes.size()];
    Remember(next.ClassType());
    MakeCurrent(next);
    return Current();
}

void EgoPlayer::Remember(ActorClass classType) {
    Preferences::Current().SetString(SELECTED_CLASS, EnumName(classType));
}

void EgoPlayer::SetDungeon(int dungeonId, int levelId, int floorId) {
    _dungeonId = dungeonId;
    _dungeonLevelId = levelId;
    _dungeonFloorId = floorId;
}

void EgoPlayer::GainExp(int exp) {
    UserlogManager& log = UserlogManager::Instance();
    // Asked once, before anything is added, so one call books its whole amount on one side, either
    // as experience or as adventure experience.
    if (CanGetExp()) {
        SetExp(Exp() + exp);
        log.AddUserlog(Userlog::ExpAdd(exp), false);
        if (CheckLevelUp()) log.AddUserlog(Userlog::LevelAdd(1), false);
    } else {
        AddAdvExp(exp);
        log.AddUserlog(Userlog::AdvExpAdd(exp), false);
    }
}

void EgoPlayer::GainGold(int gold) {
    Receive({.gold = gold});
    UserlogManager::Instance().AddUserlog(Userlog::GoldAdd(gold), false);
}

void EgoPlayer::GainCrystal(int crystal) {
    Receive({.crystal = crystal});
    UserlogManager::Instance().AddUserlog(Userlog::CrystalAdd(crystal), false);
}
