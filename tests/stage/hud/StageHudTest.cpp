/*
 * Plays a real floor and checks what its HUD shows. Each test puts units, items or quests on the
 * stage, lets frames pass, and then reads the widgets back by their path: whether they are active,
 * where they lie on the screen, and what covers them. The fixture enters the floor once, and
 * `floor` is the state that the helpers share. Layout tests resize the screen first and let time
 * pass before they measure, because the places are compared as they stand after those frames. Look
 * takes a named picture at chosen moments on the way.
 */
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "account/quests/QuestManager.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/control/AIInputController.h"
#include "core/EventManager.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "engine/draw/Environment.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "screens/character/hud/UnitHpBar.h"
#include "screens/character/skills/SkillSlotUI.h"
#include "screens/items/bag/InventoryPopup.h"
#include "screens/items/cells/GetItemOverlay.h"
#include "stage/hud/ActorHpBar.h"
#include "stage/hud/OverheadWidgets.h"
#include "stage/hud/StageHud.h"
#include "support/PlayedStage.h"
#include "support/Sight.h"
#include "support/Touch.h"
#include "support/Walker.h"
#include "units/Prop.h"
#include "units/SkillDamageInfo.h"

namespace stage_hud_test {

// A floor with its HUD, and a fighter with four skills.
class FloorHud : public PlayedStage {
protected:
    // SKILL is second in the list learned below and gets button 1. CHAIN_SKILL is fifth, at index
    // 4, and waits behind it.
    static constexpr int SKILL = 12102011, CHAIN_SKILL = 12201011;

    // The hero is made ready first and the floor is entered last, so each test begins with four
    // filled buttons and a valid `floor`.
    FloorHud() {
        account.UpdateLevel();
        Character& hero = *account.Current();
        hero.ResetSkillWithSkillSet({12101011, SKILL, 12301011, 12103011, CHAIN_SKILL}, 1);
        // The first number is the slot, the second the index in the list above. Slots 0 to 3 are
        // the buttons; slot 5 in the next line is 4 + 1, so it belongs to button 1.
        for (int i = 0; i < 4; ++i) hero.EquipSkill(i, i);
        hero.EquipSkill(5, 4);  // behind the second one
        manager->UpdateRotationSettings(0, true);
        floor = Enter(SetupTarget{.spotId = 1101, .levelId = 10});
    }
    // Asks `floor` at each call, so after a test has entered another floor the same path leads to
    // the widgets of the new one. A reference taken earlier does not follow.
    engine::Object& Part(std::string_view path) { return floor->StageUI()->Part(path); }
    Unit& Hero() { return *floor->Player(); }

    // Set by Enter. A test that enters again has to assign it anew, or Part and Hero would still
    // go to the floor before.
    StageInstance* floor;
};

TEST_F(FloorHud, ShowsAFight) {
    Unit* slime = floor->AddUnit({.id = 2101, .x = Hero().x() + 1, .y = Hero().y() + 1});
    Unit* toad = floor->AddUnit({.id = 2106, .x = Hero().x() - 1, .y = Hero().y() + 2});
    ASSERT_TRUE(slime && toad);
    for (Unit* unit : {slime, toad}) unit->SetShowHpBar(true);
    slime->SetHp(slime->MaxHp() / 2);
    EXPECT_FALSE(floor->Hud().Overheads().RequestHpBar(&Hero())) << "the hero has a large one";

    floor->AddHUDText(slime, {.Damage = 12});
    floor->AddHUDText(toad, {.IsCritical = true, .Damage = 48});
    floor->AddHUDText(toad, {.Damage = 0});
    floor->AddHUDText(&Hero(), SkillDamageInfo{.Damage = 7});
    // The numbers of a unit gather under an object that is named by its id. Both calls for the
    // toad count here, so a blow with damage 0 has a text of its own too.
    EXPECT_EQ(Part("HUDPanel-Upper/" + std::to_string(toad->Id())).ChildCount(), 2) << "one above the other";

    // Held as a Ref because the end of the test asks whether the object is gone: the Ref then
    // turns false, where a plain pointer would dangle.
    const engine::Ref<engine::Object> words = floor->AddHUDChat(&Hero(), "That one is mine.");
    EXPECT_EQ(floor->AddHUDChat(&Hero(), "That one is mine."), words);
    EXPECT_EQ(floor->AddHUDChat(slime, "3")->Name(), "c" + std::to_string(slime->Id()));
    for (const int id : {1111, 1212, 1311, 1811})
        Part("GetItemOverlay").Get<GetItemOverlay>()->Setup(*TableManager::Instance().FindEquippableItem(id), 1);
    // Four items were set up, but the grid holds three rows at most.
    EXPECT_EQ(Part("GetItemOverlay/Grid").ChildCount(), 3);
    floor->SetBossHpBar(toad);
    for (int frames = 0; frames < 4; ++frames) runtime.Frame(0.1f);
    Look("Fight");

    // Repeated words gave back the same bubble above. Different words for the same unit make a new
    // one and destroy the old, which is why the Ref is empty in the next line.
    EXPECT_NE(floor->AddHUDChat(&Hero(), "Or yours."), words);
    EXPECT_FALSE(words);
    floor->SetBossHpBar(nullptr);
    EXPECT_FALSE(Part("BossHp").Active());
}

TEST_F(FloorHud, ShowsWhatEveryBlowDoes) {
    Unit* boss = floor->AddUnit({.id = 2104, .x = Hero().x() + 4, .y = Hero().y() + 3});
    ASSERT_TRUE(boss);
    floor->SetBossHpBar(boss);
    // Finds the first number of the unit anew at each call. The child has to exist in all eight
    // frames below, so a number that went away too early would break the test here.
    const auto number = [&](const Unit& unit) -> const engine::Object& {
        return *Part("HUDPanel-Upper/" + std::to_string(unit.Id())).Child(0);
    };
    for (const auto& [width, height] : {std::pair(1280, 720), {720, 1280}}) {
        engine::Screen::Current().Resize(width, height);
        Pass(6);  // until the name of the floor has faded
        for (Unit* unit : {&Hero(), boss}) floor->AddHUDText(unit, {.Damage = 12});
        floor->AddHUDChat(&Hero(), "That one was mine, and so was the one before it.");
        for (int frames = 0; frames < 8; ++frames) {
            // The first step is short, to catch the numbers just after they appear. Together the
            // eight steps make 0.01 + 7 * 0.1 = 0.71 seconds, and the picture is taken after 0.21.
            Pass(frames == 0 ? 0.01f : 0.1f);
            if (frames == 2) Look("Numbers" + std::to_string(width));
            EXPECT_EQ(WhatHides(number(Hero())), "");
            EXPECT_TRUE(number(*boss).ActiveInScene()) << "though his head is out of the picture";
            for (const char* part : {"BossHp/Ground", "BossHp/Skull"})
                EXPECT_EQ(ui::Overlap(OnScreen(number(*boss)), OnScreen(Part(part))), 0) << width << " " << frames;
        }
    }
}

TEST_F(FloorHud, HasTheLargeBarForTheBossWhoFightsAlone) {
    // Brings in a boss who is already fighting the hero. No test code hands him to SetBossHpBar
    // here: UpdateVisibility has to choose him for the large bar by itself.
    const auto meet = [&](int id) {
        Unit* boss = floor->AddUnit({.id = id, .x = Hero().x() + 3, .y = Hero().y() + 3});
        boss->AI()->Engage(Hero().Id(), true);
        floor->UpdateVisibility();
        return engine::Ref(boss);
    };
    const engine::Object& bar = Part("BossHp");
    const auto first = meet(2104);
    EXPECT_EQ(bar.Get<UnitHpBar>()->TargetUnit(), first) << "though nobody has struck him";
    const auto second = meet(2112);
    ActorActionDie::Kill(*first);
    // The dead boss may stay listed for some frames. The choice is asked for again only when one
    // is left, since with two in the list the bar of the survivor would prove nothing.
    ASSERT_TRUE(Until([&] { return floor->BossList().size() == 1; }));
    floor->UpdateVisibility();
    EXPECT_TRUE(bar.Active());
    EXPECT_EQ(bar.Get<UnitHpBar>()->TargetUnit(), second);
}

TEST_F(FloorHud, NothingIsWrittenOverTheQuests) {
    for (const int quest : {1101, 1102, 1103}) account.Quest().AddQuest(quest);
    Unit* toad = floor->AddUnit({.id = 2106, .x = Hero().x() + 1, .y = Hero().y() + 1});
    const engine::Object& quests = Part("UIPanel-Common/QuestInfo/QuestLabel");
    // Measures each visible widget below the path by itself against the whole quest label. Hidden
    // ones are skipped, since they cover nothing.
    const auto expectFree = [&](std::string_view path) {
        for (const ui::Widget* part : Part(path).GetAllInChildren<ui::Widget>())
            if (part->IsVisible())
                EXPECT_EQ(ui::Overlap(OnScreen(part->Host()), OnScreen(quests)), 0) << part->Host().Path();
    };
    for (const auto& [width, height] : {std::pair(1280, 720), {720, 1280}}) {
        engine::Screen::Current().Resize(width, height);
        // The cast gives both elements one type; a bare nullptr beside a Unit* would leave the
        // list without a type to deduce. Null stands for the round without a boss bar.
        for (Unit* boss : {static_cast<Unit*>(nullptr), toad}) {
            floor->SetBossHpBar(boss);
            for (const int id : {1111, 1212, 1311})
                Part("GetItemOverlay")
                    .Get<GetItemOverlay>()
                    ->Setup(*TableManager::Instance().FindEquippableItem(id), 1);
            Pass(0.3f);
            Look("Quests" + std::to_string(width) + (boss ? "Boss" : ""));
            // The turn count and the challenge appear after the last frame has passed, so
            // ArrangeNews is called by hand. Without it the checks below would measure places that
            // were worked out before these two were shown.
            floor->Hud().SetTurnsLeft(3, 12);
            floor->Hud().ShowChallenge(true, false);
            floor->Hud().ArrangeNews();
            EXPECT_EQ(WhatHides(quests), "");
            for (const char* path : {"BossHp", "TurnCountLabel", "GetItemOverlay", "Minimap"}) expectFree(path);
        }
    }
}

TEST_F(FloorHud, ListsSixQuests) {
    for (const int quest : {1060, 1101, 1102, 1103, 1104, 1105}) account.Quest().AddQuest(quest);
    const engine::Object &list = Part("UIPanel-Common/QuestInfo/QuestLabel"),
                         &ring = Part("ControlPanel/ClassicBackground/Ring");
    // Portrait comes first on purpose: the loop leaves the screen in landscape, and the pad is
    // measured in that size below.
    for (const auto& [width, height] : {std::pair(720, 1280), {1280, 720}}) {
        engine::Screen::Current().Resize(width, height);
        Pass(0.1f);
        EXPECT_FALSE(list.Get<ui::Label>()->IsCut()) << width;
    }
    const Walker pad(Walker::Control::CLASSIC);
    Pass(0.1f);
    constexpr float EMPTY = 5;  // below the last letters
    // y grows upwards and a Rect starts at its lower edge. With a ring at y 20 and a height of
    // 200, the list would have to begin above 215, as 5 of its lower margin may reach into the
    // ring.
    EXPECT_GT(OnScreen(list).y + EMPTY, OnScreen(ring).y + OnScreen(ring).height) << "the list ends above the pad";
}

TEST_F(FloorHud, WhatIsPickedUpLiesNeitherOnTheQuestsNorOnThePad) {
    const Walker pad(Walker::Control::CLASSIC);
    for (const int quest : {1001, 1101, 1102, 1103}) account.Quest().AddQuest(quest);
    engine::Screen::Current().Resize(1280, 720);
    const engine::Object &quests = Part("UIPanel-Common/QuestInfo/QuestLabel"),
                         &ring = Part("ControlPanel/ClassicBackground/Ring"), &rows = Part("GetItemOverlay/Grid");
    // The items come one at a time, so the places are checked with one, two and three rows.
    for (const int id : {1111, 1212, 1311}) {
        Part("GetItemOverlay").Get<GetItemOverlay>()->Setup(*TableManager::Instance().FindEquippableItem(id), 1);
        Pass(0.1f);
        Look("Rows" + std::to_string(rows.ChildCount()));
        for (const auto& row : rows.Children()) {
            const Rect place = OnScreen(row->Part("Ground"));
            EXPECT_EQ(ui::Overlap(place, OnScreen(ring)), 0);
            // The list may step aside while the rows take its place, and a hidden label can't be
            // covered. The last line of the test makes sure that it comes back in full.
            if (quests.Get<ui::Label>()->IsVisible()) EXPECT_EQ(ui::Overlap(place, OnScreen(quests)), 0);
        }
    }
    // A copy from before the tap, to compare with the place of the same row while the skill is
    // aimed.
    const Rect first = OnScreen(rows.Child(0)->Part("Ground"));
    Finger::Down(Finger::MiddleOf(Part("UIPanel-Landscape/Background/SkillButton3")));
    Finger::Up();
    Pass(0.1f);
    EXPECT_FALSE(ring.ActiveInScene()) << "a skill is aimed";
    EXPECT_FALSE(Part("ControlPanel/ActionButton").Active()) << "it would cover cells, and do nothing";
    EXPECT_EQ(OnScreen(rows.Child(0)->Part("Ground")).y, first.y) << "nothing jumps for that";
    // Waits until the rows have run out, with 0.2 seconds to spare, so that nothing keeps the
    // quest list short any more.
    Pass(GetItemOverlay::OVERLAY_DURATION + 0.2f);
    EXPECT_EQ(quests.Get<ui::Label>()->LineCount(), 8) << "all of them can be read again";
}

TEST_F(FloorHud, TellsOnceThatTheBagIsFull) {
    using enum ItemDescriptor::ItemType;
    constexpr int KNIFE = 1111;
    // Fills the bag with the same item that will lie on the floor. The loop ends as soon as one
    // more knife is refused, so the one below can't be taken either.
    while (account.CanAddItem(EQUIPPABLE, KNIFE, 1))
        account.AddItem(InventoryManager::MakeNewItem(EQUIPPABLE, KNIFE), 1, false);
    ASSERT_TRUE(floor->AddItemProp(EQUIPPABLE, KNIFE, 1, Hero().x(), Hero().y() + 1, Direction::TOP));
    engine::Object& toast = manager->UIRoot()->Part("MessagePopup");
    // Spends a turn and reports whether the message came up. The answer is read before the toast
    // is hidden, and hiding it makes sure that the next call sees a new message and not the old
    // one.
    const auto isTold = [&] {
        floor->SkipTurn();
        Pass(1);
        const bool told =
            toast.Active() && toast.Part<ui::Label>("Label").Text() == engine::Localized("INVENTORY_IS_FULL");
        toast.SetActive(false);
        return told;
    };
    EXPECT_TRUE(isTold());
    EXPECT_FALSE(isTold()) << "he is still there";
    const GridCell here = Hero().Cell();
    // The knife lies at y + 1, so at y - 3 it is four rows away and nothing is said. Coming back
    // counts as a new arrival, and the message is due once more.
    for (const GridCell cell : {GridCell{here.x, here.y - 3}, here}) {
        floor->TryAcquireGrid(Hero(), cell);
        EXPECT_EQ(isTold(), cell == here);
    }
}

TEST_F(FloorHud, TheBagHasNewsUntilItIsOpened) {
    // Lets a frame pass before it looks, so that the icon can follow what has just changed.
    const auto isNew = [&] {
        Pass(0.1f);
        return Part("UIPanel-Common/inv_bg/InventoryButton/NewIcon").Active();
    };
    EXPECT_FALSE(isNew());
    // Makes room first: with a full bag the item would not get in and there would be no news.
    account.ExpandInvenSlot();
    ASSERT_TRUE(floor->AddItemOverlay(ItemDescriptor::ItemType::EQUIPPABLE, 1111, 1));
    EXPECT_TRUE(isNew());
    // The new floor has widgets of its own, so the icon can be lit there only if the news is
    // remembered outside the HUD.
    floor = Enter({.spotId = 1101, .levelId = 10, .floorId = 2});
    EXPECT_TRUE(isNew()) << "nobody has looked";
    InventoryPopup::Open();  // whichever way
    EXPECT_FALSE(isNew());
}

TEST_F(FloorHud, WordsKeepOffThePadAndTheSword) {
    const Walker pad(Walker::Control::CLASSIC);
    for (const auto& [width, height] : {std::pair(1280, 720), {720, 1280}}) {
        engine::Screen::Current().Resize(width, height);
        Pass(7);  // until the name of the floor has faded
        int heard = 0;
        for (int i = 0; i < 36; ++i) {
            // Walks a square of 6 by 6 cells from -4 to 1 around the hero. For i = 15 the toad
            // stands at x + 3 - 4 = x - 1 and y + 2 - 4 = y - 2; i = 28 gives the hero's own cell.
            // Where no unit can be added the round is skipped.
            Unit* toad = floor->AddUnit({.id = 2106, .x = Hero().x() + i % 6 - 4, .y = Hero().y() + i / 6 - 4});
            if (!toad) continue;
            const engine::Ref<engine::Object> words = floor->AddHUDChat(toad, "Nobody reads what lies under a thumb.");
            Pass(0.3f);
            if (i % 7 == 0) Look("Words" + std::to_string(width) + "-" + std::to_string(i));
            // Words may be hidden instead of moved, and hidden ones are not measured below. The
            // count guards against a test that passes because nothing was shown at all.
            heard += words->Active();
            for (const char* path : {"ClassicBackground/Ring", "ActionButton"})
                if (const auto& button = Part("ControlPanel").Part(path); words->Active() && button.ActiveInScene())
                    EXPECT_LT(ui::Overlap(OnScreen(*words), OnScreen(button)), 500) << path << " " << i;
            words->Destroy();
            // The cell is given back while the toad still exists. Left taken, cells and old toads
            // would pile up and get in the way of the next rounds.
            floor->ReleaseGrid(*toad);
            floor->RemoveUnit(toad);
        }
        EXPECT_GT(heard, 10);
    }
}

TEST_F(FloorHud, TheNextOneTakesTheBarOfTheFallen) {
    const engine::Object& bars = Part("HUDPanel-Lower");
    // Lets one monster appear with its bar and die, waits until the bar is free, and returns how
    // many bars there are. If the second monster got a bar of its own, the second count would be
    // one higher.
    const auto fight = [&](int monster) {
        Unit* foe = floor->AddUnit({.id = monster, .x = Hero().x() + 1, .y = Hero().y() + 1});
        foe->SetShowHpBar(true);
        Pass(0.1f);
        Look("bar-" + std::to_string(monster));
        ActorActionDie::Kill(*foe, &Hero());
        Pass(4);
        return bars.GetAllInChildren<ActorHpBar>().size();
    };
    const std::size_t first = fight(2106);
    EXPECT_EQ(fight(2101), first);
}

TEST_F(FloorHud, NamesAllThatLiesOnOneCellOrBesideIt) {
    std::vector<Rect> names;
    constexpr int PORTAL = 100200011;
    ASSERT_TRUE(floor->AddProp({.id = PORTAL, .x = Hero().x(), .y = Hero().y() - 1}));
    for (const int id : {1111, 1212, 1311}) {
        Prop* thing =
            floor->AddItemProp(ItemDescriptor::ItemType::EQUIPPABLE, id, 1, Hero().x() + 1, Hero().y(), Direction::TOP);
        ASSERT_TRUE(thing && thing->NameObj());
    }
    Pass(0.2f);
    Look("Loot");
    for (const auto& thing : floor->Props()) {
        const engine::Object* name = thing->NameObj();
        if (!name) continue;
        // Measures the letters and not the box of the label, moved into the coordinates of the
        // parent so that the names can be compared. Each name is held against those before it,
        // which for four names makes six pairs.
        const Rect text = ui::Placed(name->Get<ui::Label>()->TextRect(), *name, *name->Parent());
        for (const Rect& other : names) EXPECT_EQ(ui::Overlap(text, other), 0);
        names.push_back(text);
    }
    EXPECT_EQ(names.size(), 4u);

    // Thirty cells away the prop is out of sight. Its name object still exists, so the test reads
    // the alpha and not a null pointer.
    Prop* far =
        floor->AddItemProp(ItemDescriptor::ItemType::EQUIPPABLE, 1111, 1, Hero().x() + 30, Hero().y(), Direction::TOP);
    Pass(0.2f);
    EXPECT_EQ(far->NameObj()->Get<ui::Label>()->Alpha(), 0) << "nobody sees it";
}

TEST_F(FloorHud, TheMenuUnfoldsInItsPlaceAndTakesNoTapMeanwhile) {
    engine::Object &menu = Part("UIPanel-Common/Background/MenuButton"),
                   &entries = Part("UIPanel-Common/Background/Buttons");
    for (const auto& [width, height] : {std::pair(1280, 720), {720, 1280}}) {
        engine::Screen::Current().Resize(width, height);
        Pass(0.1f);
        // The first tap unfolds the menu and the second folds it, so the next screen size starts
        // with a closed menu again.
        for (const bool open : {true, false}) {
            Tap(menu);
            // Taken while the menu is still moving. After 0.3 seconds the entries have to be in
            // the same place, and the button, disabled meanwhile, takes taps again.
            const vec3 place = entries.LocalPosition();
            EXPECT_EQ(menu.Get<ui::Button>()->State(), ui::ButtonState::Disabled);
            Pass(0.3f);
            EXPECT_NE(menu.Get<ui::Button>()->State(), ui::ButtonState::Disabled);
            EXPECT_EQ(entries.Active(), open);
            EXPECT_EQ(entries.LocalPosition(), place) << width;
        }
    }
}

TEST_F(FloorHud, FollowsTheDevice) {
    // Sends the event that a turned device would send, without resizing the screen, so the panels
    // have only the orientation to go by.
    const auto turn = [](int orientation) {
        EventManager::Instance().DispatchEvent(
            {SceneManagerBase::DEVICE_ORIENTATION_CHANGED, {{"orientation", orientation}}});
    };
    // Read from the level and not from the environment, so both factors apply to the same base: a
    // density of 0.01 stays 0.01 in portrait and becomes 0.018 in landscape.
    const float density = floor->LevelDesc()->_fogDensity;
    constexpr struct {
        int orientation;
        const char *panel, *other;
        float fog;
    } cases[] = {{1, "UIPanel-Portrait", "UIPanel-Landscape", 1}, {3, "UIPanel-Landscape", "UIPanel-Portrait", 1.8f}};
    for (const auto& wanted : cases) {
        turn(wanted.orientation);
        EXPECT_TRUE(Part(wanted.panel).Active());
        EXPECT_FALSE(Part(wanted.other).Active());
        EXPECT_TRUE(floor->GetSkillButton(0)->Host().IsInside(Part(wanted.panel)));
        EXPECT_FLOAT_EQ(engine::Environment::Current().fogDensity, density * wanted.fog);
    }
}

TEST_F(FloorHud, AButtonClearsUpWhileAnEnemyStandsBeneath) {
    const Walker pad(Walker::Control::CLASSIC);
    engine::Screen::Current().Resize(720, 1280);
    // The alpha of the widget's tint: 1 is fully visible, less lets the floor shine through.
    const auto shown = [&](const char* path) { return Part(path).Get<ui::Widget>()->tint.a; };
    constexpr const char *RING = "ControlPanel/ClassicBackground/Ring",
                         *SKILL_BUTTON = "UIPanel-Portrait/Background/SkillButton1/Background";
    Pass(1);
    EXPECT_EQ(shown(RING), 1);
    Unit* slime = floor->AddUnit({.id = 2101, .x = Hero().x() - 3, .y = Hero().y() - 3});
    Pass(0.5f);
    Look("Beneath");
    EXPECT_LT(shown(RING), 0.5f);
    // Only the control above the slime fades; a skill button elsewhere keeps its full colour.
    EXPECT_EQ(shown(SKILL_BUTTON), 1);
    floor->RemoveUnit(slime);
    Pass(0.5f);
    EXPECT_EQ(shown(RING), 1);
}

TEST_F(FloorHud, HasNoOldNewsAfterAScene) {
    Unit* slime = floor->AddUnit({.id = 2101, .x = Hero().x() + 1, .y = Hero().y() + 1});
    // Four kinds of news that fade by themselves: two bubbles, the level-up sign and the name
    // shown on entering. All must still be visible after one second, or their absence later would
    // mean nothing.
    const engine::Ref<engine::Object> news[] = {floor->AddHUDChat(&Hero(), "Wait, I'm not finished."),
                                                floor->AddHUDChat(slime, "3"), &Part("LevelUp"), &Part("Entrance")};
    floor->PlayerLevelUp();
    Pass(1);
    for (const auto& one : news) EXPECT_TRUE(one->Active()) << one->Path();
    // Switching the host off and on is what a scene does to the floor. No frame passes after the
    // return, so the news has to be hidden at once; the objects themselves still exist, as they
    // are asked for their state.
    floor->Host().SetActive(false);
    Pass(0.1f);
    floor->Host().SetActive(true);
    for (const auto& one : news) EXPECT_FALSE(one->Active()) << one->Path();
}

TEST_F(FloorHud, AUsedSkillOffersTheOneBehindIt) {
    const auto shown = [&](int button) { return floor->GetSkillButton(button)->Slot()->Item()->Desc()->_id; };
    EXPECT_EQ(shown(1), SKILL);
    // Starts the cooldown as if the skill had been used. One turn later button 1 offers
    // CHAIN_SKILL while button 2 keeps its own.
    Hero().AddSkillCool(*TableManager::Instance().FindSkill(SKILL));
    floor->SkipTurn();
    Pass(1);
    EXPECT_EQ(shown(1), CHAIN_SKILL);
    EXPECT_EQ(shown(2), 12301011);
    // The offer holds for one turn. After the next one SKILL is back on the button, though its
    // cooldown still runs and it can't be used.
    floor->SkipTurn();
    Pass(1);
    EXPECT_EQ(shown(1), SKILL);
    EXPECT_FALSE(floor->GetSkillButton(1)->IsActive()) << "it rests";
}

}  // namespace stage_hud_test
