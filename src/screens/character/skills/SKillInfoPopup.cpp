/*
 * Fills the one shared skill popup with the text, rest time and coming levels of a skill. Open
 * checks everything first and then pushes the popup and calls Setup, so Setup can rely on a skill
 * with a descriptor. As the popup is reused, each part is written anew.
 */
#include "screens/character/skills/SKillInfoPopup.h"

#include <algorithm>

#include "account/heroes/SkillItem.h"
#include "data/battle/SkillDescriptor.h"
#include "data/battle/SkillInfoDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Layout.h"
#include "screens/character/skills/SkillRowUI.h"
#include "shell/SceneManagerGame.h"

REGISTER_COMPONENT(SKillInfoPopup);

void SKillInfoPopup::Open(const std::shared_ptr<ItemBase>& item) {
    const auto skill = std::dynamic_pointer_cast<SkillItem>(item);
    SceneManagerGame* manager = SceneManagerGame::Instance();
    engine::Object* popup = manager ? manager->SkillInfoPopup() : nullptr;
    if (!popup || !skill || !skill->SkillDesc()) return;
    manager->PushModal(popup);
    popup->Get<SKillInfoPopup>()->Setup(skill);
}

void SKillInfoPopup::Setup(const std::shared_ptr<SkillItem>& skill) {
    Part<SkillRowUI>("Background/SkillRow").Setup(skill, false);
    Text("Background/ScrollView/SkillDescLabel", skill->SkillDesc()->GetSkillDesc());
    // The popup is reused and would otherwise keep the scroll position of the skill shown before.
    Part<ui::ScrollView>("Background/ScrollView").ResetPosition();
    const std::string turns = std::to_string(skill->SkillDesc()->_coolTime);
    Text("Background/CooltimeLabel/CooltimeCurrentLabel", turns);
    Text("Background/CooltimeLabel/Sprite/CooltimeFixLabel", turns);
    ShowAbilities(*skill);
}

// What the next levels bring; near the end of the list, its last lines.
void SKillInfoPopup::ShowAbilities(const SkillItem& skill) {
    const SkillInfoDescriptor* info = TableManager::Instance().SkillInfoDict().Find(skill.SkillDesc()->_setId);
    // With fewer than four rows the whole section is hidden, which also keeps the step back from
    // the end below within the list.
    const bool known = info && std::ssize(info->_infos) >= NUMBER_OF_SKILL_ABILITY;
    Part("Background/SkillAbility").SetActive(known);
    if (!known) return;
    const auto ahead =
        std::ranges::count_if(info->_infos, [&](const auto& gain) { return gain.level > skill.Level(); });
    // Counts back from the end, assuming rows ordered by level. With rows for levels 1 to 10 and a
    // skill at 3, seven lie ahead and 4 to 7 are shown; at 9 one lies ahead, so it takes the last
    // four, 7 to 10.
    auto gain = info->_infos.end() - std::max<std::ptrdiff_t>(ahead, NUMBER_OF_SKILL_ABILITY);
    for (int row = 0; row < NUMBER_OF_SKILL_ABILITY; ++row, ++gain) {
        const std::string line = "Background/SkillAbility/Ability" + std::to_string(row);
        Text(line + "/LvLabel", "Lv." + std::to_string(gain->level));
        Text(line + "/DescLabel", engine::Localized(gain->desc));
    }
}
