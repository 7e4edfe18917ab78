/*
 * Puts a hero on chosen floors of a running stage and checks what he meets there: ways on,
 * scenery, finds, guards, boards and the offer after a fall. A test usually visits a floor, which
 * clears it of enemies, sets the hero on a cell found by its code, and then walks him with the
 * thumb or waits for a popup. The fixture keeps the floor in a reference that turns empty when the
 * stage is left, and tests use that to tell a new floor from the old one. Seeding before a floor
 * is entered keeps the cells the same from run to run.
 */
#include <gmock/gmock.h>

#include <set>

#include "account/RecordManager.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/Walking.h"
#include "core/Well512.h"
#include "engine/base/Log.h"
#include "engine/draw/Model.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "support/GameServerFixture.h"
#include "support/PlayedStage.h"
#include "support/Touch.h"
#include "support/Walker.h"
#include "units/Prop.h"

namespace sights_test {

// What a hero comes across on the floors of the sample game. PICTURES=DIR shows it.
class Sights : public PlayedStage {
protected:
    // The login stands in the body because the server is a member of this class and isn't there
    // yet while the base is constructed.
    Sights() { LogIn(server.Url()); }

    // With no monster about.
    void Visit(const SetupTarget& place) {
        // Has to come before Enter, which builds the floor with these dice.
        Well512::Seed(1);
        floor = Enter(place);
        ASSERT_TRUE(floor);
        Pass(3);  // the name of the place fades
        // The cell is given back while the unit still exists. Otherwise it could stay taken, and
        // the hero couldn't be placed there or walk across it.
        for (const auto& unit : StageInstance::Actors<Unit>(floor->Units()))
            if (unit->Team() == ActorTeam::ENEMY) floor->ReleaseGrid(*unit), floor->RemoveUnit(unit);
    }
    Unit& Hero() const { return *floor->Player(); }
    // Searches row by row from y = 0 and from left to right, so for a way two cells wide in a row
    // it gives the left one. Tests count on that when they use x + 1 for the other. A floor
    // without such a cell ends the test by an exception.
    GridCell FirstCellOf(GridCell::Code code) const {
        const Map& map = *floor->CurrentMap();
        for (int y = 0; y < map.Height(); ++y)
            for (int x = 0; x < map.Width(); ++x)
                if (map.GetCollision(x, y) == code) return {x, y};
        throw std::runtime_error("the floor has no such cell");
    }
    // Moves the hero without a walk: first the grid, which may refuse a cell that is taken, then
    // the figure. Since no step was made, visibility is brought up to date by hand.
    void StandAt(int x, int y) {
        ASSERT_TRUE(floor->TryAcquireGrid(Hero(), x, y));
        StandOnCell(Hero());
        Pass(0.1f);
        floor->UpdateVisibility();
    }
    // Half a second lets the step end before the caller looks at the result.
    void Step(Direction dir) {
        thumb.Step(*floor, dir);
        Pass(0.5f);
    }
    // If the popup doesn't come, the failure is noted and the result is null, so callers assert on
    // it before they go on. The 0.4 seconds let it appear fully for the picture.
    engine::Object* Await(const std::string& popup) {
        const std::string name = popup + "(Clone)";
        EXPECT_TRUE(Until([&] { return manager->UIRoot()->Find(name); })) << popup;
        Pass(0.4f);
        Look(popup);
        return manager->UIRoot()->Find(name);
    }
    // Judged by the first material alone, whose shader has another name while the figure is drawn
    // through scenery.
    static bool ShinesThrough(const engine::Object& object) {
        return object.GetInChildren<engine::Model>()->Materials().front()->shader.ends_with("DisableZAdd");
    }

    GameServerFixture server;
    Walker thumb{Walker::Control::CLASSIC};
    engine::Ref<StageInstance> floor;
};

TEST_F(Sights, APassageAsksBeforeItLeadsToTheHarderFloor) {
    Visit({1101, 10, 2});
    const GridCell arch = FirstCellOf(GridCell::PASSAGE);
    // y grows towards the top, so one cell less is just in front of the arch, and a step up leads
    // into it.
    StandAt(arch.x, arch.y - 1);
    Step(Direction::TOP);
    ASSERT_TRUE(Await("AlertPopup"));
    Tap("AlertPopup(Clone)/Background/CancelButton");
    Pass(2);
    // Two seconds after the refusal the reference still holds, so no other floor has been loaded.
    ASSERT_TRUE(floor);

    // The hero stands on the left cell of the passage since the first step. This one takes him to
    // the right cell, which has to ask again.
    Step(Direction::RIGHT);
    ASSERT_TRUE(Await("AlertPopup"));
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    // The old floor must be gone, and the new one must have its description, before its id can be
    // read.
    ASSERT_TRUE(Until([&] { return !floor && Floor() && Floor()->FloorDesc(); }));
    EXPECT_EQ(Floor()->FloorDesc()->_id, 11);
}

// They are two cells wide, and the thumb still holds the arrow.
TEST_F(Sights, TheWaysOnAskOnceWhoWalksAlongThem) {
    account.SetLevel(10);
    account.Record().OnLevelCleared(1101, 10, 1, "BRONZE");
    const std::pair<GridCell::Code, SetupTarget> ways[] = {{GridCell::END, {1101, 20, 2}},
                                                           {GridCell::PASSAGE, {1101, 10, 2}}};
    for (const auto& [way, place] : ways) {
        Visit(place);
        const GridCell first = FirstCellOf(way);
        // One cell to the left of the way, so the held arrow carries him over both of its cells:
        // from first.x - 1 to first.x and on to first.x + 1.
        StandAt(first.x - 1, first.y);
        thumb.Press(*floor, Direction::RIGHT);
        ASSERT_TRUE(Until([this] { return manager->OrdinaryPopupCount() > 0; })) << way;
        // Time enough for a second question to turn up while the arrow is still held.
        Pass(2);
        Finger::Up();
        EXPECT_EQ(manager->OrdinaryPopupCount(), 1) << way;
        EXPECT_EQ(Hero().x(), first.x + 1) << "he has been on both";
    }
}

TEST_F(Sights, WhoIsBehindSceneryShinesThroughIt) {
    Visit({1101, 10, 2});
    const GridCell arch = FirstCellOf(GridCell::PASSAGE);
    // Added after the visit, which would have removed an enemy. A row above the arch is behind it
    // as the camera sees it; the hero starts in the same row, but one cell to the side.
    const Unit& guard = *floor->AddUnit({.id = 2105, .x = arch.x + 2, .y = arch.y + 1});
    StandAt(arch.x - 1, arch.y + 1);
    EXPECT_FALSE(ShinesThrough(*Hero().ModelObj()));
    Look("beside-the-arch");
    EXPECT_TRUE(ShinesThrough(*guard.ModelObj()));
    EXPECT_TRUE(guard.Part("Ring").Active());

    Step(Direction::RIGHT);
    Look("behind-the-arch");
    EXPECT_TRUE(ShinesThrough(*Hero().ModelObj()));
    EXPECT_TRUE(Hero().Part("Ring").Active() && ShinesThrough(Hero().Part("Ring")));
    Step(Direction::LEFT);
    EXPECT_FALSE(ShinesThrough(*Hero().ModelObj()) || ShinesThrough(Hero().Part("Ring")));
}

TEST_F(Sights, WhatLiesOnTheFloorTellsItsNameUntilItIsPickedUp) {
    using enum ItemDescriptor::ItemType;
    account.ExpandInvenSlot();
    Visit({1101, 10, 1});
    const GridCell at = Hero().Cell();
    std::vector<engine::Ref<engine::Object>> names;
    // The first entry names the tuple and the braces after it take its type. The last number is
    // the distance in x from the hero's column.
    for (const auto& [type, id, x] : {std::tuple{EQUIPPABLE, 1934, 0}, {MATERIAL, 41001, 1}, {SKILL, 21003, 3}}) {
        const Prop& pouch = *floor->AddItemProp(type, id, 1, at.x + x, at.y - 2, Direction::BOTTOM);
        ASSERT_TRUE(names.emplace_back(pouch.NameObj()));
        const ItemDescriptor& item = *TableManager::Instance().FindItem(type, id);
        EXPECT_EQ(names.back()->Get<ui::Label>()->Text(), engine::Localized(item.GetLocalNameKey()));
    }
    Pass(0.2f);
    Look("dropped");
    // One step down brings him to y - 1, next to the pouches at x + 0 and x + 1 in row y - 2. The
    // third, at x + 3, is out of reach and keeps its name.
    Step(Direction::BOTTOM);
    Pass(2);
    EXPECT_FALSE(names[0] || names[1]);
    EXPECT_TRUE(names[2] && names[2]->ActiveInScene());
}

TEST_F(Sights, DrownedGuardsCarryWhatTheyHaveFound) {
    Visit({1101, 10, 1});
    Hero().EquipModel({1934, 1111}, {});
    std::set<std::string> carried;
    for (int i = 0; i < 8; ++i) {
        // Two rows of four: i = 5 gives x + 0 and y - 4. Even numbers are added with lazyInit and
        // odd ones without, so both ways of coming into being are covered.
        Unit& guard = *floor->AddUnit(
            {.id = 2105, .x = Hero().x() - 1 + i % 4, .y = Hero().y() - 2 - i / 4 * 2, .lazyInit = i % 2 == 0});
        guard.LazyInit();
        for (const char* point : {"weaponpoint_01", "shieldpoint_01", "helmetpoint_01"}) {
            const engine::Object& node = *guard.ModelObj()->FindBelow(point);
            ASSERT_EQ(node.ChildCount(), 1) << point;
            carried.insert(node.Child(0)->Name());
        }
        EXPECT_TRUE(guard.WeaponTrail());
    }
    Pass(1);
    Look("guards");
    // The set drops repeated names. Three points with two different things each make six, so the
    // eight guards have to show both kinds at each point.
    EXPECT_EQ(carried.size(), 6u) << "two of each";
}

TEST_F(Sights, TheSaintsOfTheHallAreGilded) {
    // Gives back what the figure's model shares with others of its kind. Equal results mean the
    // same look, so the two floors of 1101 have to agree and the one of 2001 has to differ.
    const auto saint = [&](const SetupTarget& place) {
        Visit(place);
        const Prop& prop = *floor->AddProp({.id = 100200120, .x = Hero().x() + 1, .y = Hero().y() + 1});
        Pass(0.1f);
        return prop.ModelObj()->Get<engine::Model>()->SharedPieces();
    };
    const auto plain = saint({1101, 10, 1});
    EXPECT_EQ(saint({1101, 20, 1}), plain);
    EXPECT_NE(saint({2001, 1, 1}), plain);
    Look("gilded");
}

TEST_F(Sights, ThePubsBoardShowsItsQuestsToWhoWalksIntoIt) {
    engine::Preferences::Current().SetBool("QUEST_BOARD_TUTORIAL", true);
    Visit({8001, 10, 1});
    // The last argument maps a prop to its type, so the search compares types.
    const auto board = std::ranges::find(floor->Props(), ActorDescriptor::ActorType::BOARD,
                                         [](const auto& prop) { return prop->Desc()->_type; });
    ASSERT_NE(board, floor->Props().end());
    StandAt((*board)->x() - 1, (*board)->y());
    Look("board");
    // The board doesn't let him onto its cell, so the same step to the right leads into it a
    // second time. Closing the popup must not keep it from opening again.
    for (int visit = 0; visit < 2; ++visit) {
        Step(Direction::RIGHT);
        ASSERT_TRUE(Await("QuestBoardPopup")) << visit;
        manager->CloseAllPopup();
        Pass(1);
    }
}

TEST_F(Sights, WhoFallsOnAFloorWithAGuideIsOfferedIt) {
    // The table holds one guide, for floor 2 of level 20. Floor 1 of the same level is the
    // counterpart without one.
    TableManager::Instance().LoadTable(
        "guideData",
        TableAsset(R"(<guides><guide dungeonId="1101" levelId="20" floorId="2" url="https://a.test/"/></guides>)"));
    const engine::log::Capture log;
    for (const auto& [floorId, hasGuide] : {std::pair{1, false}, {2, true}}) {
        // The offer of the first round is still open when the second begins.
        manager->CloseAllPopup();
        ASSERT_TRUE(floor = Enter({1101, 20, floorId}));
        const auto& rooms = floor->CurrentMap()->Rooms();
        // Looks for the first room whose _isBoss is false. The result is used unchecked, so the
        // floor needs such a room.
        thumb.GoInto(*floor,
                     *std::ranges::find(rooms, false, [](const GridRoom& room) { return room.Desc()->_isBoss; }));
        ActorActionDie::Kill(Hero());
        engine::Object* offer = Await("ResurrectionPopup");
        ASSERT_TRUE(offer && offer->Part("Tip").Active());
        EXPECT_EQ(offer->Part("Tip/YouButton").Active(), hasGuide);
    }
    // The loop ended on floor 2, and its offer, the one with the button, is still open.
    Tap("ResurrectionPopup(Clone)/Tip/YouButton");
    ASSERT_TRUE(Await("AlertPopup"));
    Tap("AlertPopup(Clone)/Background/ConfirmButton");
    Pass(0.5f);
    // The question has closed and the offer below it remains, so the count is 1 and not 0.
    EXPECT_EQ(manager->PopupCount(), 1) << "the offer stands";
    for (const auto& line : log.Lines()) EXPECT_THAT(line.text, testing::Not(testing::StartsWith("not opened")));
}

}  // namespace sights_test
