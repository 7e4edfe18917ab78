/*
 * Teaches skills to the present hero, raises them and tells the server. AddSkill takes one of two
 * paths: a rarer skill of a kind already held is swapped into its slot at once and synced in the
 * background, while a new one uses up its book and reaches the bag when the answer to
 * SendToAddSkill comes. Upgrades book their price in the answer too. The bags, the money and the
 * quests that change belong to EgoPlayer and its heroes.
 */
#include "account/heroes/SkillManager.h"

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/items/InventoryManager.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/JsonHelper.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "shell/Tell.h"

namespace {

// Skills of one kind replace one another.
bool SameKind(const SkillItem& a, const SkillItem& b) {
    // Kinds can be compared when both skills have level info; otherwise two skills are alike if
    // their ids are equal.
    if (a.LevelInfo() && b.LevelInfo()) return a.LevelInfo()->_kind == b.LevelInfo()->_kind;
    return a.Desc()->_id == b.Desc()->_id;
}

// The slot rather than the skill, so that AddSkill can put another skill into the same place. Null
// when the hero has none of this kind.
ItemSlot* FindSameKind(ItemBag& skills, const SkillItem& skill) {
    for (const auto& slot : skills.Slots()) {
        const auto* held = dynamic_cast<const SkillItem*>(slot->Item().get());
        if (held && SameKind(*held, skill)) return slot.get();
    }
    return nullptr;
}

// Level 1 reads row 0. With 5 rows, level 5 gives row 4, while levels 0 and 6 give null, as does a
// skill without level info.
const PcSkillLevelDescriptor* LevelOf(const SkillItem& skill) {
    const PcSkillLevelInfo* info = skill.LevelInfo();
    const int row = skill.Level() - 1;
    return info && row >= 0 && row < std::ssize(info->_levels) ? &info->_levels[row] : nullptr;
}

void AnnounceSkill(std::shared_ptr<SkillItem> skill) {
    EventManager::Instance().DispatchEvent({SkillManager::SKILL_LEARNED, {{"skill", std::move(skill)}}});
}

}  // namespace

bool SkillManager::Knows(int skillId) const {
    // Made to compare with and dropped afterwards; its level does not matter to the kind.
    const SkillItem skill(skillId, 1);
    const ItemSlot* known = skill.Desc() ? FindSameKind(EgoPlayer::Instance().Current()->SkillBag(), skill) : nullptr;
    // The reverse of the test in AddSkill: with rarity 2 held, a book of rarity 2 has nothing to
    // teach, but one of rarity 3 has, and would replace the held skill. An unknown id ends up as
    // false.
    return known && known->Item()->Desc()->_rarity >= skill.Desc()->_rarity;
}

void SkillManager::AddSkill(const ItemBase& usableItem, int skillId, ResultDelegate successFunc) {
    EgoPlayer& player = EgoPlayer::Instance();
    if (skillId == 0) return engine::log::Error("skillId is 0");
    const auto skill = std::make_shared<SkillItem>(skillId, 1);
    if (!skill->Desc()) return engine::log::Error("there is no skill " + std::to_string(skillId));

    // May run long after AddSkill has returned, so it copies the id and the callback and asks for
    // the player anew.
    const auto learned = [skillId, successFunc](const Json& reply) {
        EgoPlayer::Instance().Trigger().UpdateGetSkill(skillId);
        successFunc(reply);
    };
    if (ItemSlot* known = FindSameKind(player.Current()->SkillBag(), *skill)) {
        // The new one must be strictly rarer; an equal one leaves the slot as it is and merely
        // tells the player. In both cases the quests and the callback follow at once, with an
        // empty reply.
        if (known->Item()->Desc()->_rarity < skill->Desc()->_rarity) {
            // The swap comes before the sync, which builds its message from the hero at the moment
            // of sending.
            known->SetItem(skill, 1);
            // The units and the server still have the old one.
            player.Current()->ChangeSkillSet();
            SendToSyncSkillEquipment();
            AnnounceSkill(skill);
        } else {
            Tell(engine::Localized("HAS_SKILL"));
        }
        return learned({});
    }
    // If the book cannot be used up, nothing is sent and the callback does not run.
    if (!player.UseUp(usableItem)) return;
    // SendToAddSkill fills the bag before it calls back, so listeners to the announcement find the
    // skill already learned.
    SendToAddSkill(skill.get(), [skill, learned](const Json& reply) {
        AnnounceSkill(skill);
        learned(reply);
    });
}

void SkillManager::SendToAddSkill(const SkillItem* skillItem, ResultDelegate successFunc) {
    if (!skillItem) return engine::log::Warning("Warning !! SkillItem is NULL.");
    Character& hero = *EgoPlayer::Instance().Current();
    // Keeps the hero for whom the request was made: the player may have turned to another one by
    // the time of the answer. The hero must outlive the request.
    const auto added = [&hero, successFunc](const Json& reply) {
        int skillId;
        // What goes into the bag is named by the reply, not by the request. Without an id in the
        // reply, nothing is added and the callback does not run.
        if (!JsonHelper::GetIntField(reply, "skill_id", skillId)) return;
        hero.SkillBag().AddItem(std::make_shared<SkillItem>(skillId, 1), 1, true);
        successFunc(reply);
    };
    SendRequest("skill_add", {{"character_id", hero.CharId()}, {"skill_id", skillItem->Desc()->_id}}, OnResult(added));
}

void SkillManager::SendToUpgradeSkill(const std::shared_ptr<SkillItem>& skill, ResultDelegate successFunc) {
    if (!skill) return engine::log::Warning("Warning !! SkillItem is NULL.");
    // The price of the next level stands in the row of the present one: going from level 3 to 4
    // costs what row 2 says.
    const PcSkillLevelDescriptor* price = LevelOf(*skill);
    if (!price)
        return engine::log::Error("there is no level after that of skill " + std::to_string(skill->Desc()->_id));
    Json items = Json::array();
    for (const ItemSlotDescriptor& item : price->_items)
        items.push_back(InventoryManager::MakeNeedJson(item._type, item._id, item._count));
    // Tells the id that the skill has one level up. The skill itself stays at its level until the
    // server agrees.
    const SkillItem next(skill->BaseSkillId(), skill->Level() + 1);
    // Holds a pointer into the level table, which must outlast the request. It was taken before
    // LevelUp, so what is paid here is the same price that was sent.
    const auto raised = [skill, price, successFunc](const Json& reply) {
        EgoPlayer& player = EgoPlayer::Instance();
        player.Pay({.gold = price->_gold, .rp = price->_rp});
        for (const ItemSlotDescriptor& item : price->_items)
            player.UseItemLikeServer(item._id, item._type, item._count);
        player.Quest().UpdateItemProgress();
        skill->LevelUp();
        successFunc(reply);
    };
    SendRequest("skill_upgrade",
                {{"character_id", EgoPlayer::Instance().Current()->CharId()},
                 {"old_skill_id", skill->Desc()->_id},
                 {"old_skill_level", skill->Level()},
                 {"new_skill_id", next.Desc()->_id},
                 {"need_rp", price->_rp},
                 {"need_gold", price->_gold},
                 {"need_items", std::move(items)}},
                OnResult(raised));
}

void SkillManager::SendToSyncSkillEquipment() {
    const Character& hero = *EgoPlayer::Instance().Current();
    SendRequest(
        "skill_equipment_sync",
        {{"character_id", hero.CharId()}, {"skills", hero.MakeSkillsJson()}, {"skill_sets", hero.MakeSkillSetsJson()}},
        [] {}, {.background = true});
}

void SkillManager::SendToSyncSkillAll(ResultDelegate successFunc) {
    Json heroes = Json::array();
    // Unlike the sync above, this one gathers the skills of the whole account into a single
    // message.
    for (const auto& hero : EgoPlayer::Instance().Heroes())
        heroes.push_back({{"character_id", hero->CharId()},
                          {"skills", hero->MakeSkillsJson()},
                          {"skill_sets", hero->MakeSkillSetsJson()}});
    SendRequest("skill_sync_all", {{"data", std::move(heroes)}}, OnResult(std::move(successFunc)));
}

void SkillManager::ResetWithSkillSet(const std::vector<int>& skillList, int skillLevel) {
    for (const auto& hero : EgoPlayer::Instance().Heroes()) hero->ResetSkillWithSkillSet(skillList, skillLevel);
}
