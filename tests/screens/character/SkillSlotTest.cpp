/*
 * Sets up a single battle skill button outside any stage and feeds it turns, silence and events by
 * hand. Each test first calls Setup with a bag slot, then reports a state through UpdateCoolTime
 * or an event and looks at which parts of the button are on. Setup may come again at any time,
 * also with no slot, and must leave nothing behind from before. The aiming test goes through the
 * shared EventManager, by which the button both hears and speaks.
 */
#include "account/heroes/SkillItem.h"
#include "core/EventManager.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "support/Tables.h"
#include "support/UiWorld.h"

namespace skill_slot_test {

class SkillSlots : public UiWorld {
protected:
    static constexpr int ATTACK = 12101011, UTILITY = 12105011;

    SkillSlots() {
        SampleGame();
        slot.SetItem(std::make_shared<SkillItem>(ATTACK, 1), 1);
    }
    bool Shows(const char* path) const { return ui->Part(path).Active(); }
    std::string Face() const { return button.Get<ui::Sprite>()->Name(); }

    // The members below build on each other in this order: button is looked up in shown, and ui in
    // button. All of them exist before the constructor's body puts a skill into the slot.
    engine::Object& shown = Show(R"(<panel> <include path="Prefab/UI/SkillButton" name="SkillButton1"/> </panel>)");
    engine::Object& button = shown.Part("SkillButton1/Background");
    SkillSlotUI* ui = button.Get<SkillSlotUI>();
    ItemSlot slot{0};
};

TEST_F(SkillSlots, ShowTheTurnsUntilASkillIsReady) {
    ui->Setup(&slot, true, nullptr);
    constexpr struct {
        int turns;
        bool silence;
        const char* face;
        // Turns and silence are shown apart. Only turns left change the face and make the button
        // inactive; silence adds its mark and nothing else, so at 0 turns a silenced button still
        // counts as active. The last row repeats the first to show that both marks go away again.
        bool showsTurns, showsSilence;
    } cases[] = {
        {0, false, "battle_skill_icon_active_attack", false, false},
        {3, false, "battle_skill_icon_deactive", true, false},
        {2, true, "battle_skill_icon_deactive", true, true},
        {0, true, "battle_skill_icon_active_attack", false, true},
        {0, false, "battle_skill_icon_active_attack", false, false},
    };
    for (const auto& wanted : cases) {
        ui->UpdateCoolTime(wanted.turns, wanted.silence);
        EXPECT_EQ(Face(), wanted.face) << wanted.turns;
        EXPECT_EQ(Shows("Icon/Cooltime"), wanted.showsTurns) << wanted.turns;
        EXPECT_EQ(Shows("Icon/Silence"), wanted.showsSilence) << wanted.turns;
        EXPECT_EQ(ui->IsActive(), wanted.turns == 0);
    }
    ui->UpdateCoolTime(12, false);
    EXPECT_EQ(ui->Part<ui::Label>("Icon/Cooltime/Label").Text(), "12");
    ui->Setup(nullptr, true, nullptr);
    EXPECT_FALSE(Shows("Icon/Cooltime")) << "an empty button has nothing to wait for";
    EXPECT_EQ(ui->Part<ui::Sprite>("Icon").Name(), "");
}

// The skill screen closes while the hero is silenced: the button is set up anew.
TEST_F(SkillSlots, AForbiddenSkillKeepsItsMarkWhenTheButtonIsSetUpAgain) {
    ui->Setup(&slot, true, nullptr);
    ui->UpdateCoolTime(0, true);
    ui->Setup(&slot, true, nullptr);
    // Reports the same state as before the second Setup. A button that skipped it as no change
    // would stay without its mark.
    ui->UpdateCoolTime(0, true);
    EXPECT_TRUE(Shows("Icon/Silence"));
}

TEST_F(SkillSlots, OfferToCallOffTheSkillThatIsAimed) {
    bool calledOff = false;
    engine::Object* clicked = nullptr;
    const EventManager::EventHandler hear = [&](CustomEvent&) { calledOff = true; };
    EventManager::Instance().AddEventListener(SkillSlotUI::SKILL_CANCEL_BUTTON_CLICKED, hear);
    ui->Setup(&slot, true, SkillSlotUI::OnClickCallback([&](engine::Object* which) { clicked = which; }));
    Tap(button);
    EXPECT_EQ(clicked, &button);

    const auto aim = [](engine::Object* which) {
        EventManager::Instance().DispatchEvent(
            {SkillSlotUI::SHOW_SKILL_CANCEL_BUTTON, {{"enable", true}, {"gameObj", which}}});
    };
    aim(&button);
    EXPECT_TRUE(Shows("Icon/CancelButton"));
    aim(&shown);  // another button's skill
    EXPECT_FALSE(Shows("Icon/CancelButton"));
    aim(&button);
    Tap(ui->Part("Icon/CancelButton"));
    EXPECT_TRUE(calledOff);
    EXPECT_FALSE(Shows("Icon/CancelButton"));
}

}  // namespace skill_slot_test
