/*
 * Sets the player's currencies, levels and skills, or applies a whole test set. Simple values go
 * through Set, which checks the sign, calls the setter and lets Report sync and announce. Levels
 * are first checked against the hero's level tables by HeroHas, and TakeLevel keeps experience and
 * level together. ApplyTestSet joins these steps with a quest reset and syncs at its end.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/heroes/SkillManager.h"
#include "account/quests/QuestManager.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/Prices.h"
#include "data/economy/TestSetDescriptor.h"
#include "data/store/TableManager.h"
#include "shell/ChatAdmission.h"
#include "shell/SceneManagerGame.h"
#include "tools/console/Command.h"

// Unlike everything else in the game, these change the account on the device first, and tell the server afterwards.
namespace console {

namespace {

using std::to_string;

// The value is the name to show, and the amount is what was asked for; it isn't read back from the
// player.
void Report(const std::string& value, int amount) {
    EgoPlayer::Instance().SendToSyncPlayer();
    Say("player " + value + " has been changed. " + value + "=" + to_string(amount));
}

// Zero is allowed. A negative amount ends with a message, before the setter or the sync is
// reached.
void Set(void (Player::*setter)(int), const std::string& value, int amount) {
    if (amount < 0) return Say(value + " can't be below 0.");
    (EgoPlayer::Instance().*setter)(amount);
    Report(value, amount);
}

// The member pointer chooses which of the hero's level sets is searched, so one check serves both
// levels and advanced levels. A hero without a descriptor has no levels.
bool HeroHas(int PlayerDescriptor::*levelSet, int level) {
    const PlayerDescriptor* hero = EgoPlayer::Instance().Current()->Desc();
    return hero && TableManager::Instance().FindLevel(hero->*levelSet, level);
}

// With the experience that belongs to it. False when the tables don't tell how much that is.
bool TakeLevel(int level) {
    // Looked up before anything is changed, so a failure leaves both experience and level as they
    // were.
    const int* exp = TableManager::Instance().ExpSets().Find(level);
    if (!exp) return false;
    EgoPlayer::Instance().SetExp(*exp);
    EgoPlayer::Instance().SetLevel(level);
    return true;
}

void SetLevel(const Call&, int wanted) {
    // A wanted level of 0 becomes 1, and one above MAX_LEVEL becomes MAX_LEVEL. The hero's table
    // can still refuse the result, and then nothing is changed or reported.
    const int level = std::clamp(wanted, 1, economy::MAX_LEVEL);
    if (HeroHas(&PlayerDescriptor::_levelSetId, level) && TakeLevel(level)) Report("Level", level);
}

void SetAdvLevel(const Call&, int level) {
    if (HeroHas(&PlayerDescriptor::_advLevelSetId, level)) Set(&Player::SetAdvLevel, "AdvLevel", level);
}

void BuyAdvExp(const Call&, int rp) {
    // The largest rp whose product with each still fits an int. Were each 100, most would be
    // 2147483647 / 100 = 21474836. The check below covers both signs, since overflow of a signed
    // int is undefined.
    constexpr int each = economy::EXP_PER_RP, most = std::numeric_limits<int>::max() / each;
    if (rp < -most || rp > most) return;
    const auto bought = [](const Json& reply) {
        // The amount comes from the reply, and counts as 0 when the reply has none.
        Say("player AdvExp has been changed. AdvExp += " + to_string(reply.value("amount", 0)));
    };
    EgoPlayer::Instance().SendToAdvExpUp(rp, rp * each, bought, {});
}

void SetSkillLevel(const Call&, int wanted) {
    const EgoPlayer& player = EgoPlayer::Instance();
    int level = 1;  // the highest that there is, up to the wanted one
    for (const auto& slot : player.Current()->SkillBag().Slots()) {
        // The cast gives null for an empty slot as well as for an item that is no skill, so both
        // are skipped.
        auto* skill = dynamic_cast<SkillItem*>(slot->Item().get());
        if (!skill) continue;
        const int levels = skill->LevelInfo() ? static_cast<int>(skill->LevelInfo()->_levels.size()) : 1;
        // Each skill stops at its own top level: a wanted 10 gives 5 and 8 for skills with 5 and 8
        // levels, and the message then says 8. The inner max keeps the upper bound at 1 or more,
        // as clamp is undefined when the bounds cross.
        skill->SetLevel(std::clamp(wanted, 1, std::max(levels, 1)));
        level = std::max(level, skill->Level());
    }
    player.Skill().SendToSyncSkillAll([level] { Say("Skill Level has been changed. Level=" + to_string(level)); });
}

void ApplyTestSet(const Call& call) {
    const int id = call.NumberOr(1, 0);
    const TestSetDescriptor* set = TableManager::Instance().FindTestSetData(id);
    if (!set) return Say("TestSetId " + to_string(id) + " not found");

    EgoPlayer& player = EgoPlayer::Instance();
    // When the hero's table lacks the set's level, level, skills and items are skipped, but the
    // quests below are still reset. When only the experience is missing, the whole command ends
    // here.
    if (HeroHas(&PlayerDescriptor::_levelSetId, set->_level)) {
        if (!TakeLevel(set->_level)) return;
        player.Skill().ResetWithSkillSet(set->_skills, set->_skillLevel);
        for (const int item : set->_items) AddItems(ItemDescriptor::ItemType::EQUIPPABLE, item, 1);
    }
    // Reset comes first, or it would undo the quest that is cleared next.
    player.Quest().Reset();
    ClearQuest(set->_clearQuest);
    // The syncs run one after another, quests, skills, then player, each started from the callback
    // of the one before. The message below doesn't wait for them.
    player.Quest().SendToSyncQuest(
        [&player] { player.Skill().SendToSyncSkillAll([&player] { player.SendToSyncPlayer(); }); });
    Say("TestSet " + to_string(id) + " apply.");
}

void ResetShops() {
    EgoPlayer::Instance().ResetShopLevel();
    EgoPlayer::Instance().SendToSyncPlayer();
    Say("Reset Shop Level.");
}

// Exactly(2) also turns away a doubled blank: "/setgold  100" has an empty word in the middle and
// so counts 3.
constexpr Command PLAYER_TABLE[] = {
    {"/setgold", Exactly(2), Needs::Account, [](const Call&, int gold) { Set(&Player::SetGold, "gold", gold); }},
    {"/setcrystal", Exactly(2), Needs::Account,
     [](const Call&, int crystal) { Set(&Player::SetCrystal, "crystal", crystal); }},
    {"/setrp", Exactly(2), Needs::Account, [](const Call&, int rp) { Set(&Player::SetRp, "rp", rp); }},
    {"/setlevel", Exactly(2), Needs::Account, SetLevel},
    {"/setadvlevel", Exactly(2), Needs::Account, SetAdvLevel},
    {"/setadvexp", Exactly(2), Needs::Account, [](const Call&, int exp) { Set(&Player::SetAdvExp, "AdvExp", exp); }},
    {"/advexpup", Exactly(2), Needs::Account, BuyAdvExp},
    {"/setskilllevel /ssl", Exactly(2), Needs::Account, SetSkillLevel},
    {"/skillsync", Any, Needs::Account, [] { EgoPlayer::Instance().Skill().SendToSyncSkillAll(); }},
    {"/testset", AtLeast(2), Needs::Account, ApplyTestSet},
    {"/resetshop", Any, Needs::Account, ResetShops},
    {"/name", Any, Needs::Account, [] { AskForNickName(*SceneManagerGame::Instance()); }},
};

}  // namespace

const std::span<const Command> playerCommands = PLAYER_TABLE;

}  // namespace console
