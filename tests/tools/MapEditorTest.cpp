/*
 * Drives the map editor through its lists, buttons, text field and mouse clicks in a running
 * engine, and checks what becomes of the block templates. The results are looked for in two
 * places: the record that TableManager holds in memory, and the XML file that a save writes below
 * the test's own folder. Input has to be seen by frames, so Click and Type let some pass
 * themselves. Index 0 of a template or palette list stands for nothing chosen.
 */
#include "tools/mapeditor/MapEditor.h"

#include "actors/Actor.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/store/TableManager.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Lines.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "stage/StageInstance.h"
#include "stage/map/BlockTile.h"
#include "support/Folder.h"
#include "support/Pictures.h"
#include "support/Sight.h"
#include "support/Touch.h"

namespace map_editor_test {

constexpr int PRIORY = 1101, CELLAR = 1301, CROSSING = 130, LONG_ROOM = 802;
constexpr int CRATE = 100200111, PEW = 100200119, CHEST = 100200121, SLIME = 2101;

class Editing : public testing::Test {
protected:
    // The members below are initialised before this body, so the runtime is already up. Sixty
    // frames of 0.02 give the prefab 1.2 seconds before its lists are used.
    Editing() {
        ResourceManager::Create("Prefab/Tools/MapEditor", nullptr);
        Pass(60);
        Choose("DungeonCombo", PRIORY);
        Choose("BlockCombo", block);
        Pass(4);
    }
    void Pass(int frames) {
        while (frames--) runtime->Frame(0.02f);
    }
    static ui::PopupList& List(const std::string& name) {
        return engine::Scene::Current().Find("MapEditorUI")->Part<ui::PopupList>(name);
    }
    // Matches the entry's data, not the text that is shown. An id that isn't on offer is a failure
    // which doesn't stop the test, and the list keeps its former choice.
    static void Choose(const std::string& name, int id) {
        ui::PopupList& list = List(name);
        for (int i = 0; i < list.ItemCount(); ++i)
            if (list.ItemData(i) == std::to_string(id)) return list.SetIndex(i);
        ADD_FAILURE() << name << " doesn't offer " << id;
    }
    // The cell goes through the drawing camera to a point on the screen, so the editor's own
    // picking is tested too. Two frames pass with the button held and two after its release, so
    // that both changes are seen.
    void Click(int x, int y, int button = 0) {
        engine::Input& input = engine::Input::Current();
        input.Point(engine::Camera::Drawing(0)->WorldToScreen(StageInstance::GetActorPosition(x, y)));
        for (const bool held : {true, false}) {
            input.Press(button, held);
            Pass(2);
        }
    }
    BlockTemplateDescriptor& Stored() const { return *TableManager::Instance().GetBlockTemplate(PRIORY, block); }
    std::filesystem::path File(int dungeon) const {
        return folder.path / "AssetBundle/Root/Table" / ("blockTemplate_" + std::to_string(dungeon) + ".xml");
    }
    BlockTemplateDescriptor Saved() const {
        return BlockTemplateDescriptor::Parse(engine::ReadFile(File(PRIORY))).Get(block);
    }
    static std::string Shown(const std::string& label) {
        return ReadLabel(engine::Scene::Current().Find("UI Root")->Part(label));
    }
    // The tap gives the field the focus. The text is added to what the field holds already: 15
    // typed after 3,14 makes 3,1415.
    void Type(const char* text) {
        Tap("MapEditorUI/CategoryInputField");
        engine::Input::Current().Type(text);
        Pass(1);
    }
    // Returns the new template's id, read from its list, and so relies on the editor choosing a
    // template as it makes it.
    int New(const std::string& kind) {
        Tap("MapEditorUI/New" + kind + "Button");
        return std::stoi(List(kind + "TemplateCombo").Value());
    }

    // Declared before the runtime, which takes its path, and so destroyed after it: the editor may
    // still write here as the runtime ends. The runtime is optional so that a test can end it
    // early.
    Folder folder;
    std::optional<engine::Runtime> runtime{
        engine::Runtime::Options{.mode = PictureMode(), .content = PROJECT_ROOT "/content", .data = folder.path}};
    // Tells Stored and Saved which block to look at. A test that works in another block has to
    // assign it as well as choose it, as in `block = LONG_ROOM`.
    int block = CROSSING;
};

TEST_F(Editing, TheMousePlacesTurnsAndRemoves) {
    const int props = New("Prop"), units = New("Unit");
    Choose("PropCombo1", CRATE);
    // The first click on cell 5 places a crate that looks to the BOTTOM, and the next two turn it
    // to the LEFT.
    for (const int x : {4, 5, 5, 5}) Click(x, 6);
    Choose("UnitCombo", SLIME);
    EXPECT_EQ(List("PropCombo1").Index(), 0) << "one palette at a time";
    Click(4, 6);
    Click(7, 7);
    Choose("UnitTeamCombo", static_cast<int>(ActorTeam::PLAYER));
    Click(8, 4);
    Look("editor");
    Click(4, 6, 1);  // the slime, not the crate below it
    Tap("MapEditorUI/SaveButton");

    const BlockTemplateDescriptor saved = Saved();
    const auto& crates = saved._props.Find(props)->Props;
    ASSERT_EQ(crates.size(), 2);
    EXPECT_EQ(std::tuple(crates[0].Id, crates[0].x, crates[0].y, crates[0].Dir),
              std::tuple(CRATE, 4, 6, Direction::BOTTOM));
    EXPECT_EQ(crates[1].Dir, Direction::LEFT);
    const auto& slimes = saved._units.Find(units)->Units;
    ASSERT_EQ(slimes.size(), 2);
    EXPECT_EQ(std::tuple(slimes[1].x, slimes[1].y, slimes[1].Team), std::tuple(8, 4, ActorTeam::PLAYER));
}

TEST_F(Editing, TheChosenTeamStaysWithTheNextTemplate) {
    const int first = New("Unit");
    Choose("UnitCombo", SLIME);
    Choose("UnitTeamCombo", static_cast<int>(ActorTeam::PLAYER));
    // No team is chosen again from here on: the units of both templates must take it from the
    // choice made above.
    const int second = New("Unit");
    Click(4, 6);
    Choose("UnitTemplateCombo", first);
    Click(4, 6);
    Tap("MapEditorUI/SaveButton");
    for (const int id : {first, second}) EXPECT_EQ(Saved()._units.Get(id).Units.at(0).Team, ActorTeam::PLAYER) << id;
    List("UnitTemplateCombo").SetIndex(0);
    EXPECT_EQ(List("UnitTeamCombo").Index(), 0);
}

TEST_F(Editing, UnitsArePlacedInSilence) {
    const auto isHeard = [] {
        const auto sounds = SoundManager::Instance()->Host().GetAllInChildren<engine::AudioSource>();
        return std::ranges::any_of(sounds, &engine::AudioSource::IsPlaying);
    };
    New("Unit");
    Choose("UnitCombo", SLIME);
    Click(4, 6);
    EXPECT_FALSE(isHeard());
    SoundManager::Instance()->PlaySound("Sound/Monster/jelly_wobble");
    // Shows that the probe can hear at all; otherwise the check above would also pass with no
    // source to be found.
    EXPECT_TRUE(isHeard()) << "as in a dungeon";
}

TEST_F(Editing, ThePanelsFollowTheWindow) {
    for (const int width : {1600, 1000}) {
        engine::Screen::Current().Resize(width, 800);
        Pass(2);
        Look("window-" + std::to_string(width));
        const vec2 button = Finger::MiddleOf(*engine::Scene::Current().Find("MapEditorUI/GridButton"));
        EXPECT_NEAR(static_cast<float>(width) - button.x, 64, 10) << "from the right edge";
    }
}

TEST_F(Editing, NoWayOutOfATemplateLosesItsLastChange) {
    // The treasure template is left for none, for one of another kind, for no block, or, with the
    // empty way, just by the change of dungeon that follows each of them.
    const std::function<void()> ways[] = {
        [] { List("TreasureTemplateCombo").SetIndex(0); },
        [] { List("UnitTemplateCombo").SetIndex(1); },
        [] { List("BlockCombo").SetIndex(0); },
        [] {},
    };
    for (const auto& leave : ways) {
        const int id = New("Treasure");
        Choose("TreasureCombo", CHEST);
        Click(6, 6);
        leave();
        Choose("DungeonCombo", CELLAR);
        EXPECT_EQ(Saved()._treasures.Get(id).Treasures.size(), 1) << &leave - ways;
        Choose("DungeonCombo", PRIORY);
        Choose("BlockCombo", block);
        Pass(4);
    }
    const int id = New("Treasure");
    // The chest is still the chosen treasure from the loop above.
    Click(6, 6);
    runtime.reset();
    EXPECT_EQ(Saved()._treasures.Get(id).Treasures.size(), 1) << "at the end of the program";
}

TEST_F(Editing, LookingAtTemplatesChangesNone) {
    Choose("BlockCombo", block = LONG_ROOM);
    Stored()._props.begin()->second.Props.push_back({.Id = 77});  // of a record that is still to be written
    Stored()._props.begin()->second.Props.push_back({.Id = CHEST});
    // The first save brings the file into the form that the editor writes, so the comparison below
    // shows nothing but changes made by looking.
    Tap("MapEditorUI/SaveButton");
    const std::string before = engine::ReadFile(File(PRIORY));
    for (const char* kind : {"Prop", "Unit", "Treasure", "Gimmick", "Unit"}) {
        ui::PopupList& list = List(std::string(kind) + "TemplateCombo");
        for (int i = 1; i < list.ItemCount(); ++i) {
            list.SetIndex(i);
            Pass(2);
        }
    }
    Look("templates");
    Tap("MapEditorUI/SaveButton");
    EXPECT_EQ(engine::ReadFile(File(PRIORY)), before);
}

TEST_F(Editing, EarlierWorkIsNeitherReplacedByALookNorLostToAChange) {
    const std::string earlier = "<root><!-- an evening's work --></root>";
    ASSERT_TRUE(engine::WriteFile(File(PRIORY), earlier));
    Choose("BlockCombo", LONG_ROOM);
    Choose("DungeonCombo", CELLAR);
    Choose("DungeonCombo", PRIORY);
    EXPECT_EQ(engine::ReadFile(File(PRIORY)), earlier);
    EXPECT_FALSE(std::filesystem::exists(File(CELLAR)));

    Choose("BlockCombo", block);
    for (int saves = 0; saves < 2; ++saves) {
        const int id = New("Unit");
        Tap("MapEditorUI/SaveButton");
        EXPECT_TRUE(Saved()._units.Has(id));
    }
    // The first save puts the file it found aside under .1; the second finds the editor's own file
    // and makes no further copy.
    EXPECT_EQ(engine::ReadFile(File(PRIORY) += ".1"), earlier);
    EXPECT_FALSE(std::filesystem::exists(File(PRIORY) += ".2")) << "its own saves are not kept";
}

TEST_F(Editing, CategoriesAreWholeNumbers) {
    const int units = New("Unit");
    // The second text makes the field 3,14,x, which isn't a list of whole numbers: the stored
    // category stays, and the field goes back to 3,14.
    for (const char* text : {"3,14", ",x"}) {
        Type(text);
        for (const bool held : {true, false}) engine::Input::Current().Press(engine::Key::Return, held);
        Pass(3);
        EXPECT_EQ(Stored()._units.Get(units).Category, (std::vector{3, 14})) << text;
    }
    EXPECT_EQ(Shown("MapEditorUI/CategoryInputField/Label"), "3,14");
    Type("15");
    const int props = New("Prop");
    Type("8");
    Tap("MapEditorUI/SaveButton");
    EXPECT_EQ(Saved()._units.Get(units).Category, (std::vector{3, 1415})) << "without Return";
    EXPECT_EQ(Saved()._props.Get(props).Category, std::vector{8});
}

TEST_F(Editing, TheTemplateWhoseCategoryIsShownIsDeleted) {
    const int props = New("Prop"), units = New("Unit");
    Choose("UnitCombo", SLIME);
    Click(4, 6);
    Choose("PropTemplateCombo", props);
    // The second tap finds the prop template gone and must not go on to the units.
    for (int taps = 0; taps < 2; ++taps) Tap("MapEditorUI/DeleteButton");
    EXPECT_FALSE(Stored()._props.Has(props));
    Choose("UnitTemplateCombo", units);
    EXPECT_EQ(Stored()._units.Get(units).Units.size(), 1);
    Tap("MapEditorUI/DeleteButton");
    Pass(2);
    EXPECT_FALSE(Stored()._units.Has(units));
    EXPECT_TRUE(engine::Scene::Current().Find("Actors")->Children().empty());
    EXPECT_EQ(New("Unit"), units) << "its id is free again";
}

TEST_F(Editing, WhatBelongsToNoChosenTemplateStaysAsItIs) {
    const int units = New("Unit");
    Choose("UnitCombo", SLIME);
    Click(4, 6);
    New("Treasure");
    // Neither button may touch the slime's template now: no second slime comes to 5,6, and the one
    // on 4,6 stays.
    Click(5, 6);
    Click(4, 6, 1);
    EXPECT_EQ(engine::Scene::Current().Find("Actors")->Children().size(), 1);
    Choose("UnitTemplateCombo", units);
    EXPECT_EQ(Stored()._units.Get(units).Units.size(), 1);
}

TEST_F(Editing, ACellHasOnePlaceAndShowsWhatCoversIt) {
    Choose("BlockCombo", block = LONG_ROOM);
    Pass(4);
    New("Prop");
    Choose("PropCombo1", PEW);
    Click(14, 6);
    EXPECT_EQ(Shown("MapEditorUI/TileCoordLabel"), "[x,y] = [14,6]");
    EXPECT_EQ(Shown("MapEditorUI/SelectedActorCoordLabel"), "=[14,6,0]");
    // The pew takes two cells along x, so the click on 14 must turn 14 and 15 red. A tile counts
    // as red when the green of its line is 0.
    std::vector<int> red;
    for (const BlockTile* tile : engine::Scene::Current().Find("Map")->GetAllInChildren<BlockTile>())
        if (tile->Host().Get<engine::LineRenderer>()->startColor.g == 0) red.push_back(tile->GlobalX());
    EXPECT_EQ(red, (std::vector{14, 15}));
}

TEST_F(Editing, ASaveThatFailsIsTold) {
    New("Prop");
    // A folder under the file's name makes the write fail.
    std::filesystem::create_directories(File(PRIORY));
    Tap("MapEditorUI/SaveButton");
    Look("not-saved");
    EXPECT_TRUE(Shown("MessagePopup/Label").starts_with("blockTemplate_1101.xml isn't saved"));
    std::filesystem::remove(File(PRIORY));
    // Nothing is changed between the two saves, so the template must still count as unsaved after
    // the failure.
    Tap("MapEditorUI/SaveButton");
    EXPECT_TRUE(std::filesystem::is_regular_file(File(PRIORY))) << "the next one tries again";
}

}  // namespace map_editor_test
