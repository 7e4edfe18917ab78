/*
 * Raises the hero's first skill on the enhancement screen and checks price, effect and refusals.
 * The fixture opens the screen at once, so what a test gives the player later reaches the display
 * through Sync.
 */
#include "account/heroes/SkillItem.h"
#include "core/EventManager.h"
#include "screens/character/skills/SkillEnhancePopup.h"
#include "screens/items/Workshop.h"

namespace workshop_skill_test {

class SkillEnhancement : public Workshop {
protected:
    static constexpr int RED_STONE = 60041;  // with 12 RP and 120 gold, from level 3 on

    SkillEnhancement() {
        screen = manager->SkillEnhancePopup();
        Show();
    }
    void Show() {
        // The skill is handed over before the screen is pushed. It is already set here, as members
        // are initialised before the constructor's body calls Show.
        screen->Get<SkillEnhancePopup>()->Setup(skill);
        manager->PushModal(screen, {.fade = true});
        Pass(0.3f);
    }
    void Qualify() {
        Earn({.exp = 2000});
        Give(Type::MATERIAL, RED_STONE, 1);
        screen->Get<PopupBase>()->Sync();
        Pass(0.02f);
    }

    std::shared_ptr<SkillItem> skill =
        std::dynamic_pointer_cast<SkillItem>(player.Current()->SkillBag().GetSlot(0)->Item());
};

TEST_F(SkillEnhancement, TakesThePriceOfThePresentLevelAndAnnouncesTheNext) {
    Qualify();
    int announced = 0;
    EventManager::Instance().AddEventListener(SkillEnhancePopup::SKILL_LEVEL_ENHANCED, [&] { ++announced; });
    const int gold = player.Gold(), rp = player.Rp();
    // What the screen promises for the next level must be word for word what it shows as the
    // present one afterwards.
    const std::string promised = TextAt("SkillInfo/NextSkillLabel");
    EXPECT_NE(TextAt("SkillInfo/CurrentSkillLabel"), promised);
    Look("skill");
    Tap(At("EnhanceButton"));
    AwaitAnswer();
    Pass(0.9f);
    Look("skill_effect");
    Pass(0.8f);
    EXPECT_EQ(manager->PopupCount(), 1);
    EXPECT_EQ(announced, 1);
    EXPECT_EQ(TextAt("SkillInfo/CurrentSkillLabel"), promised);
    EXPECT_EQ(skill->Level(), 2);
    EXPECT_EQ(player.Gold(), gold - 120);
    EXPECT_EQ(player.Rp(), rp - 12);
    ExpectServerAgrees();
}

TEST_F(SkillEnhancement, HoldsEvenIfTheScreenGoesDuringTheEffect) {
    Qualify();
    Tap(At("EnhanceButton"));
    AwaitAnswer();
    manager->CloseAllPopup();
    // The level counts from the answer on, not from the end of the effect that was cut short.
    EXPECT_EQ(skill->Level(), 2);
    Show();
    EXPECT_EQ(manager->PopupCount(), 1) << "no wait is left over";
    ExpectServerAgrees();
}

TEST_F(SkillEnhancement, TellsWhatIsMissing) {
    const auto expectRefusal = [&](const char* key) {
        Press("EnhanceButton");
        ExpectNote(key);
    };
    expectRefusal("NOT_ENOUGH_LEVEL");
    // Each lack stays while the next is added, so the message tells which is looked at first: RP
    // before gold, and gold before the stone, of which the player never has one here.
    player.SetLevel(15);
    expectRefusal("NOT_ENOUGH_ITEM");
    player.SetGold(119);
    expectRefusal("NOT_ENOUGH_GOLD");
    player.SetRp(11);
    expectRefusal("NOT_ENOUGH_RP");
    EXPECT_EQ(manager->PopupCount(), 1);

    // The last level outranks all the lacks above.
    skill->SetLevel(5);
    screen->Get<PopupBase>()->Sync();
    Pass(0.02f);
    Look("skill_last");
    expectRefusal("INVALID_SKILL_LEVEL");

    skill->SetLevel(1);
    // At 15 the same refusal left one popup open; at 14 a tutorial comes with it.
    player.SetLevel(14);
    expectRefusal("NOT_ENOUGH_RP");
    EXPECT_TRUE(manager->UIRoot()->Find("TutorialPopup(Clone)")) << "a beginner learns where to get some";
}

}  // namespace workshop_skill_test
