/*
 * Keeps the account's money, levels and heroes in step. Receive adds with Sum, which stops at the
 * limits of int, and the setters for gold and rp pass each rise on to the ranking totals. Levels
 * come from the tables and are handed to the heroes added so far.
 */
#include "account/Player.h"

#include <algorithm>
#include <limits>

#include "account/heroes/EgoCharacter.h"
#include "core/EventManager.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"

namespace {

// The server's sums stop here, too.
int Sum(int a, int b) {
    // The lower limit is -most and not the smallest int, so that a sum can be negated without
    // overflow.
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp(std::int64_t{a} + b, -most, most));
}

}  // namespace

// The bag getters index _itemBags directly, so the bags must exist from the start.
Player::Player() { SetupBags(0); }

void Player::SetGold(int gold) {
    // Needs the old _gold, so it comes before the assignment. From 100 to 250 it adds 150, from
    // 100 to 30 nothing; near the limit it adds only what still fits.
    AddLeaderboardGold(Sum(_lbGold, std::max(Sum(gold, -_gold), 0)) - _lbGold);
    _gold = gold;
}

void Player::SetRp(int rp) {
    AddLeaderboardRp(Sum(_lbRp, std::max(Sum(rp, -_rp), 0)) - _lbRp);
    _rp = rp;
}

void Player::Receive(Funds reward) {
    SetGold(Sum(_gold, reward.gold));
    SetCrystal(Sum(_crystal, reward.crystal));
    SetRp(Sum(_rp, reward.rp));
}

void Player::SetLevel(int level) {
    const auto& starts = TableManager::Instance().ExpSets();
    // A level above the last, or a table that is too short, changes nothing.
    if (level > economy::MAX_LEVEL || static_cast<int>(starts.size()) < economy::MAX_LEVEL) return;
    _level = level;
    _currentLevelExp = starts.Get(level);
    _nextLevelExp = level < economy::MAX_LEVEL ? starts.Get(level + 1) : 0;
    for (const auto& hero : _heroes) hero->SetLevel(level);
}

bool Player::UpdateLevel() {
    SetAdvLevel(_advLevel);
    _currentLevelExp = _nextLevelExp = 0;
    const auto& starts = TableManager::Instance().ExpSets();
    if (starts.empty()) {
        SetLevel(1);
        engine::log::Error("Player exp data NOT found !! exp=" + std::to_string(_exp));
        return false;
    }
    // Takes the first level whose range holds the experience: with starts at 0, 100 and 250, 120
    // gives level 2. Without a match it ends at MAX_LEVEL.
    int level = 1;
    while (level < economy::MAX_LEVEL && !(starts.Get(level) <= _exp && _exp < starts.Get(level + 1))) ++level;
    SetLevel(level);
    return true;
}

bool Player::CanGetExp() const { return _level < economy::MAX_LEVEL; }

// CanGetExp matters because _nextLevelExp is 0 at the last level, which any experience from 0 up
// would reach.
bool Player::CheckLevelUp() { return _exp >= _nextLevelExp && CanGetExp() && UpdateLevel(); }

void Player::AddAdvExp(int exp) { _advExp = Sum(_advExp, exp); }

void Player::SetAdvLevel(int level) {
    _advLevel = level;
    for (const auto& hero : _heroes) hero->SetAdvLevel(level);
    // Without an entry for the next level, _nextAdvExp keeps its value.
    if (const int* next = TableManager::Instance().AdvExpSets().Find(level + 1)) _nextAdvExp = *next;
}

Character& Player::AddCharacter(const Json& charObj) {
    Character& hero = *_heroes.emplace_back(std::make_unique<EgoCharacter>());
    hero.Setup(*this, charObj);
    return hero;
}

Character* Player::FindCharacter(int charId) const {
    for (const auto& hero : _heroes)
        if (hero->CharId() == charId) return hero.get();
    return nullptr;
}

Character* Player::FindCharacterByActorId(int actorId) const {
    for (const auto& hero : _heroes)
        if (hero->Desc() && hero->Desc()->_id == actorId) return hero.get();
    return nullptr;
}

ActorClass Player::CurrentClass() const { return _current ? _current->ClassType() : ActorClass::FIGHTER; }

void Player::MakeCurrent(Character& hero) {
    // Set before the event, so listeners that ask for Current() get the new hero.
    _current = &hero;
    EventManager::Instance().DispatchEvent({EGO_CHARACTER_CHANGED, {{"character", &hero}}});
}
