/*
 * Shows a skill's present and next level with the price between them, and raises it on request.
 * Sync draws everything from _skillItem and the level rows; Obstacle alone decides whether the
 * step is possible. OnEnhance either reports the obstacle or sends the request, and the reply
 * starts PlayEffect, which calls Sync again midway so that the new level appears during the
 * animation.
 */
#include "screens/character/skills/SkillEnhancePopup.h"

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/heroes/SkillManager.h"
#include "core/EventManager.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "screens/ActionEffect.h"
#include "screens/character/skills/SkillRowUI.h"
#include "screens/items/cells/ItemLook.h"
#include "shell/SceneManagerBase.h"
#include "shell/TutorialPopup.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(SkillEnhancePopup);

// The row of a level names its skill, and the price of the step to the next one.
const PcSkillLevelDescriptor* RowOf(const SkillItem& skill, int level) {
    const PcSkillLevelInfo* info = skill.LevelInfo();
    // Levels count from 1 and rows from 0, so level 1 is _levels[0]. Level 0, a level past the end
    // and a skill without level info all give null.
    return info && level >= 1 && level <= std::ssize(info->_levels) ? &info->_levels[level - 1] : nullptr;
}

// None at the last level, whose row has a price but nothing to buy.
const PcSkillLevelDescriptor* PriceOfNextLevel(const SkillItem& skill) {
    // With 5 rows, a skill at 4 gets row 4 as its price, because row 5 exists; at 5 there is no
    // row 6, so the result is null.
    return RowOf(skill, skill.Level() + 1) ? RowOf(skill, skill.Level()) : nullptr;
}

// The key of the first reason why the skill can't be raised; empty when it can.
std::string_view Obstacle(const SkillItem* skill) {
    // The order decides which message the player sees when several things are lacking: research
    // points come before gold, then the levels, then materials. The null checks must stay first,
    // as the rest reads the skill.
    const EgoPlayer& player = EgoPlayer::Instance();
    if (!skill || !skill->LevelInfo()) return "SKILL_LEVEL_INFO_NULL";
    const PcSkillLevelDescriptor* price = PriceOfNextLevel(*skill);
    if (!price) return "INVALID_SKILL_LEVEL";
    if (player.Rp() < price->_rp) return "NOT_ENOUGH_RP";
    if (player.Gold() < price->_gold) return "NOT_ENOUGH_GOLD";
    if (player.Level() < price->_playerLevel) return "NOT_ENOUGH_LEVEL";
    if (player.AdvLevel() < price->_playerAdvLevel) return "NOT_ENOUGH_ADVLEVEL";
    for (const ItemSlotDescriptor& need : price->_items)
        if (int has; !player.HasItemLikeServer(need._id, need._type, need._count, has, true)) return "NOT_ENOUGH_ITEM";
    return {};
}

// One requirement is named at most, and the advanced level wins: a row asking for both shows only
// that. Obstacle still checks both.
std::string Requirement(const PcSkillLevelDescriptor& level) {
    if (level._playerAdvLevel > 0)
        return Localized("LIMIT_PLAYER_ADVLEVEL") + " " + std::to_string(level._playerAdvLevel);
    return level._playerLevel > 0 ? Localized("LIMIT_PLAYER_LEVEL") + " " + std::to_string(level._playerLevel) : "";
}

}  // namespace

void SkillEnhancePopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnEnhance", &SkillEnhancePopup::OnEnhance);
}

void SkillEnhancePopup::Setup(std::shared_ptr<SkillItem> skill) {
    _skillItem = std::move(skill);
    // Before the popup runs, storing the skill is enough, since OnEnable draws it. When it runs
    // already, the new skill must be drawn here.
    if (Running()) Sync();
}

void SkillEnhancePopup::OnEnable() {
    PopupBase::OnEnable();
    Sync();
}

void SkillEnhancePopup::Sync() {
    // The popup may be enabled before Setup has given it a skill.
    if (!_skillItem) return;
    Part<SkillRowUI>("Background/SkillSlotEnhance").Setup(_skillItem, false);
    ShowLevel("Current", RowOf(*_skillItem, _skillItem->Level()));
    // At the last level this row is null, and ShowLevel then writes the invalid-level text in its
    // place.
    ShowLevel("Next", RowOf(*_skillItem, _skillItem->Level() + 1));

    const PcSkillLevelDescriptor* price = PriceOfNextLevel(*_skillItem);
    // At the last level there is no price, so its panel, the material and the requirement are all
    // cleared, which matters after the final step has been bought.
    Part("Background/SkillInfo/PriceInfo").SetActive(price);
    Part("Background/SkillSlotEnhance/Item").SetActive(price && !price->_items.empty());
    Text("Background/SkillSlotEnhance/RequireLevel", price ? Requirement(*price) : "");
    if (price) ShowCost(*price);
}

void SkillEnhancePopup::ShowLevel(const std::string& which, const PcSkillLevelDescriptor* level) {
    // A missing row and a row whose skill isn't in the tables are treated alike: a message in
    // place of the description, and no cooldown.
    const SkillDescriptor* skill = level ? TableManager::Instance().FindSkill(level->_skillId) : nullptr;
    const std::string path = "Background/SkillInfo/" + which;
    Text(path + "SkillLabel", skill ? skill->GetSkillDesc() : Localized("INVALID_SKILL_LEVEL"));
    Part(path + "CooltimeLabel").SetActive(skill);
    if (skill) Text(path + "CooltimeLabel/Sprite/CooltimeLabel", std::to_string(skill->_coolTime));
}

void SkillEnhancePopup::ShowCost(const PcSkillLevelDescriptor& level) {
    Text("Background/SkillInfo/PriceInfo/RpLabel", std::to_string(level._rp));
    Text("Background/SkillInfo/PriceInfo/GoldLabel", std::to_string(level._gold));
    if (level._items.empty()) return;

    // The sheet shows the first material of the list, while Obstacle goes through all of them. An
    // unknown item still gets an icon, a name and a count, so nothing from the skill shown before
    // remains.
    const ItemSlotDescriptor& need = level._items.front();
    const ItemDescriptor* material = TableManager::Instance().FindItem(need._type, need._id);
    int has = 0;
    EgoPlayer::Instance().HasItemLikeServer(need._id, need._type, need._count, has, false);
    Part<ui::Sprite>("Background/SkillSlotEnhance/Item/Item").SetName(material ? material->_iconName : "noneitem");
    Text("Background/SkillSlotEnhance/Item/ItemName", material ? Localized(material->GetLocalNameKey()) : "UNKNOWN");
    Text("Background/SkillSlotEnhance/Item/Count", NeedText(has, need._count));
}

bool SkillEnhancePopup::CanEnhanceSkill(std::string& reasonKey) const {
    // The key is both the answer and the message: empty means the skill can be raised, otherwise
    // OnEnhance shows its translation.
    reasonKey = Obstacle(_skillItem.get());
    return reasonKey.empty();
}

void SkillEnhancePopup::OnEnhance() {
    std::string reason;
    // Checked against the account at the moment of the press, not against what Sync last drew.
    if (CanEnhanceSkill(reason)) return Send();
    Manager()->ShowMessage(Localized(reason));
    if (reason == "NOT_ENOUGH_RP") ExplainRp();
}

// Beginners are told where research points come from.
void SkillEnhancePopup::ExplainRp() {
    constexpr int lastBeginnerLevel = 14, tutorial = 2001;
    // Level 14 still gets the explanation, level 15 doesn't.
    if (EgoPlayer::Instance().Level() <= lastBeginnerLevel) TutorialPopup::Open(tutorial, 2.5f);
}

void SkillEnhancePopup::Send() {
    // The reply may come after the popup is gone or has stopped running. The show is then skipped.
    const auto confirmed = [screen = engine::Ref(this)] {
        if (screen && screen->Running()) screen->Run(screen->PlayEffect());
    };
    EgoPlayer::Instance().Skill().SendToUpgradeSkill(_skillItem, confirmed);
}

engine::Routine SkillEnhancePopup::PlayEffect() {
    constexpr const char* levelLabel = "Background/SkillSlotEnhance/SkillSlot/LevelLabel";
    const engine::Ref<ActionEffect> effect = ActionEffect::Begin(Host());
    effect->Show("ui_skillup", Part("Background/SkillSlotEnhance/SkillSlot/Icon"));
    effect->Play("skillenhan");
    co_await engine::Seconds(0.7f);
    // Up to here the old level stays visible; the new values appear 0.7 seconds in, just before
    // the label's tween starts. The tween turns back at 1.1 seconds and the effect ends at 1.5.
    Sync();
    Part<ui::Tween>(levelLabel).PlayForward();
    // Sent once the popup itself shows the new level, and not at the moment of the reply.
    EventManager::Instance().DispatchEvent({SKILL_LEVEL_ENHANCED});
    co_await engine::Seconds(0.4f);
    Part<ui::Tween>(levelLabel).PlayBackward();
    co_await engine::Seconds(0.4f);
    effect->End();
}
