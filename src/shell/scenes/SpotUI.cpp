/*
 * Fills a map spot from its record and keeps its quest mark, while SpotName passes each touch on
 * the name to the button among its parents. The mark's sprite name is also its state: ShowQuest
 * sets it, and HasMainQuestOutOfSight reads it back.
 */
#include "shell/scenes/SpotUI.h"

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"

REGISTER_COMPONENT(SpotUI);
REGISTER_COMPONENT(SpotName);

void SpotUI::Show(int id, const std::string& nameKey, const std::string& sprite, vec2 place, vec2 size) {
    _id = id;
    Host().SetName(std::to_string(id));  // recorded touches find it so
    Host().SetLocalPosition(vec3(place, 0));
    ui::Sprite& picture = *Host().Get<ui::Sprite>();
    picture.SetName(sprite);
    picture.SetSize(size);
    Part<ui::Label>("NameLabel").SetKey(nameKey);
}

void SpotUI::ShowQuest(const std::string& icon) {
    Part<ui::Sprite>("QuestIcon").SetName(icon);
    Part("QuestIcon").SetActive(!icon.empty());
}

bool SpotUI::HasMainQuestOutOfSight() const {
    const ui::Sprite& icon = Part<ui::Sprite>("QuestIcon");
    // All three must hold: a mark that is switched off, or that bears another icon, doesn't count.
    return icon.Running() && icon.Name() == MAIN_QUEST_ICON && !icon.IsVisible();
}

void SpotName::OnPress(bool pressed) { Host().GetInParents<ui::Button>()->OnPress(pressed); }
void SpotName::OnClick() { Host().GetInParents<ui::Button>()->OnClick(); }
void SpotName::OnHover(bool over) { Host().GetInParents<ui::Button>()->OnHover(over); }
