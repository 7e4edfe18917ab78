/*
 * Sets up a fight by hand, without playing one, and takes four pictures of the head-up display:
 * calm, in the fight, with further parts shown and with the menu open. The account is filled
 * before the floor is entered, so that level, gold and skills are there when the stage UI comes
 * up. The Pass before each picture gives the display time to follow the changes.
 */
#include "actors/Abnormality.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/GetItemOverlay.h"
#include "screens/SkillSlotUI.h"
#include "stage/Minimap.h"
#include "support/PlayedStage.h"
#include "support/Touch.h"
#include "units/SkillDamageInfo.h"

namespace {

class StageHud : public PlayedStage {
protected:
    StageHud() {
        account.UpdateLevel();
        account.SetGold(1240);
        account.SetCrystal(35);
        account.Current()->ResetSkillWithSkillSet({12101011, 12102011, 12301011, 12103011}, 1);
        // Slot i takes skill i, in the order of the set above.
        for (int i = 0; i < 4; ++i) account.Current()->EquipSkill(i, i);
        manager->UpdateRotationSettings(0, true);
        floor = Enter(StageInstance::SetupTarget{.spotId = 1101, .levelId = 10});
    }
    // Works once the constructor has entered the floor, since paths start at that floor's stage
    // UI.
    engine::Object& Part(const char* path) { return floor->StageUI()->Part(path); }

    StageInstance* floor;
};

TEST_F(StageHud, ShowsAFight) {
    Unit& hero = *floor->Player();
    // Both units stand within two cells of the hero, so that they share the picture with him.
    Unit* slime = floor->AddUnit({.id = 2101, .x = hero.x() + 1, .y = hero.y() + 1});
    Unit* toad = floor->AddUnit({.id = 2106, .x = hero.x() - 1, .y = hero.y() + 2});
    ASSERT_TRUE(slime && toad);
    for (Unit* unit : {slime, toad}) unit->SetShowHpBar(true);
    Pass(2);
    Look("1-calm");
    slime->SetHp(slime->MaxHp() / 2);
    hero.SetHp(hero.MaxHp() * 2 / 3);
    floor->AddHUDText(slime, {.Damage = 12});
    floor->AddHUDText(toad, {.IsCritical = true, .Damage = 48});
    floor->AddHUDText(&hero, SkillDamageInfo{.Damage = 7});
    floor->AddHUDChat(&hero, "That one is mine.");
    auto& pickedUp = *Part("GetItemOverlay").Get<GetItemOverlay>();
    for (const int id : {1111, 1311}) pickedUp.Setup(*TableManager::Instance().FindEquippableItem(id), 1);
    floor->GetSkillButton(1)->UpdateCoolTime(3, false);
    floor->GetSkillButton(3)->UpdateCoolTime(0, true);
    Pass(0.3f);
    Look("2-fight");
    floor->SetBossHpBar(toad);
    Part("TurnCountLabel").SetActive(true);
    // The text is written straight into the label, so 3 / 10 is no count that the stage keeps.
    Part("TurnCountLabel").Get<ui::Label>()->SetText("TURN 3 / 10");
    Part("FailButton").SetActive(true);
    floor->CurrentMiniMap()->ShowAllMinimap();
    Part("UIPanel-Common/QuestInfo/QuestLabel").Get<ui::Label>()->SetText("Find the ferryman's left boot (0/1)\nBring three eels to Marlow before they find out (1/3)\n");
    Pass(0.1f);
    Look("3-all");
    Tap(Part("UIPanel-Common/Background/MenuButton"));
    Pass(0.5f);
    Look("4-menu");
}

}  // namespace
