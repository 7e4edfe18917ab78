/*
 * Turns XML into templates, makes objects of them and checks the tree, the values in it and the
 * messages about mistakes. Door is the probe: it has plain fields, a setter that can throw,
 * methods with and without an argument, and an OnCreate that notes what was set by then. The
 * fixture's tests parse from a string; those for styles and includes write a content folder first
 * and start their own runtime on it.
 */
#include "engine/scene/Template.h"

#include "engine/files/Resources.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"

namespace template_test {

using engine::Object;
using engine::Template;

class Door : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as) {
        // These names are what the XML attributes are matched with. Width and target are written
        // straight to the member, while title goes through its setter, so "Hello" arrives as
        // "Hello!".
        as.Field("width", &Door::width).Field("target", &Door::target).Field("title", &Door::SetTitle);
        as.Method("Open", &Door::Open).Method("OpenWith", &Door::OpenWith);
        as.Element("door");
    }
    void SetTitle(std::string text) {
        if (text.empty()) throw std::runtime_error("a door needs a title");
        title = text + "!";
    }
    void Open() { opened += 1; }
    // Ten for the right object and a hundred for a wrong one, so that the sum in opened tells
    // which calls came and with what.
    void OpenWith(Object& key) { opened += key.Name() == "key" ? 10 : 100; }
    void OnCreate() override { widthAtCreation = width; }

    // OnCreate copies the one to the other, so a widthAtCreation of 0 means that it hasn't run,
    // and 1 that it ran with the default width.
    float width = 1, widthAtCreation = 0;
    int opened = 0;
    std::string title;
    engine::Ref<Object> target;
};
REGISTER_COMPONENT(Door);

class Templates : public FreshWorld {
protected:
    Object* Instance(std::string_view xml) {
        // The whole path appears in messages, its last part in the name of the root, as in
        // "House(Clone)".
        kept = Template::Parse(xml, "Test/House");
        return engine::Scene::Current().Instantiate(kept.get());
    }
    std::shared_ptr<Template> kept;
};

TEST_F(Templates, MakeTheTreeThatIsWritten) {
    // The path in target starts at the door itself, so ".." is the house. Garden is written after
    // the door, hence references can be resolved only once the whole tree stands. Tree isn't
    // marked inactive itself; it is so through Garden.
    Object* house = Instance(R"(
        <object at="1 2 3">
            <door name="Front" width="2.5" title="Hello" target="../Garden/Tree" turn="0 90 0"/>
            <object name="Garden" active="false"><object name="Tree" layer="Tile" tag="oak"/></object>
        </object>)");
    EXPECT_EQ(house->Name(), "House(Clone)");
    EXPECT_EQ(house->LocalPosition(), vec3(1, 2, 3));
    const Door* door = house->Find("Front")->Get<Door>();
    EXPECT_EQ(door->widthAtCreation, 2.5f) << "fields are set before OnCreate";
    EXPECT_EQ(door->title, "Hello!");
    EXPECT_EQ(door->target, house->Find("Garden/Tree"));
    EXPECT_EQ(door->target->Layer(), engine::layers::Tile);
    EXPECT_FALSE(door->target->ActiveInScene());
}

TEST_F(Templates, AHiddenScreenIsCreatedAtOnceAnInactiveOneLater) {
    Object* house = Instance(R"(<object><door name="A" hidden="true"/><door name="B" active="false"/></object>)");
    EXPECT_EQ(house->Find("A")->Get<Door>()->widthAtCreation, 1);
    EXPECT_EQ(house->Find("B")->Get<Door>()->widthAtCreation, 0);
    EXPECT_FALSE(house->Find("A")->ActiveInScene());
}

TEST_F(Templates, MethodsAreReachedByName) {
    Object* house = Instance(R"(<door><object name="key"/></door>)");
    Door* door = house->Get<Door>();
    Object* key = house->Find("key");
    EXPECT_TRUE(key->SendUp("Open", key)) << "a method may leave the argument out";
    EXPECT_TRUE(key->SendUp("OpenWith", key));
    // Open added 1 and OpenWith 10. Both calls began at the key, which has no Door, and climbed to
    // its parent.
    EXPECT_EQ(door->opened, 11);
    EXPECT_FALSE(house->Send("Close"));
}

TEST_F(Templates, MistakesAreNamedWithTheirLine) {
    engine::log::Capture log;
    Instance("<object>\n<door width=\"wide\" height=\"2\"/>\n<window/></object>");
    using enum engine::log::Level;
    EXPECT_TRUE(log.Has(Warning, "Test/House:2: width: \"wide\" is not a number")) << log.Lines()[0].text;
    EXPECT_TRUE(log.Has(Warning, "Test/House:2: <door> has no \"height\""));
    EXPECT_TRUE(log.Has(Warning, "Test/House:3: unknown element <window>"));
}

// The place of an element is told whatever its style has made of it; and what is wrong with the styles, with theirs.
TEST(Styles, KeepTheLinesOfMistakes) {
    const Folder content;
    engine::WriteFile(content.path / "Styles.xml", R"(<styles>
        <color name="dusk" value="purpel"/> <color name="dawn" value="ff8000"/>
        <object name="loop"> <object name="Inner" style="loop"/> </object>
        <object name="base" wide="1" style="ground"/>
        <object name="house" style="base"> <object name="Door"/> </object>
    </styles>)");
    const engine::Runtime runtime({.content = content.path});
    const engine::log::Capture log;
    Template::Parse(
        "<object>\n<object style=\"house\">\n<object name=\"Door\" high=\"1\"/>\n<object>\n<object deep=\"1\"/>"
        "</object>\n</object>\n<object style=\"loop\"/></object>",
        "Test");
    std::string told;
    for (const auto& line : log.Lines()) told += line.text + "\n";
    // Comparing the whole text also proves the order and that nothing else is told. The loop gives
    // two lines: one for the style itself and one for the element that then finds no such style.
    EXPECT_EQ(told,
              "Styles.xml:2: \"purpel\" is not a colour (rrggbb, rrggbbaa, or a name of the palette)\n"
              "Styles.xml:3: the style leads back to itself\n"
              "Test:2: no style \"ground\" for <object>\n"
              "Test:2: <object> has no \"wide\"\n"
              "Test:3: <object> has no \"high\"\n"
              "Test:5: <object> has no \"deep\"\n"
              "Test:7: no style \"loop\" for <object>\n");
    // The bad colour beside it in the same line of the styles doesn't cost this one.
    Color color;
    EXPECT_TRUE(engine::ReadColor("dawn", color));
}

TEST_F(Templates, AFieldThatRefusesItsValueSpoilsNothingElse) {
    engine::log::Capture log;
    Object* house = Instance(R"(<object><door name="A" title="" width="3"/></object>)");
    // The title comes first and its setter throws, yet the width written after it still arrives.
    EXPECT_EQ(house->Find("A")->Get<Door>()->width, 3);
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "House/A: Door: a door needs a title")) << log.Lines()[0].text;
}

TEST_F(Templates, AnInstanceIsOnTheLayerOfItsParent) {
    Object& ui = Make("ui");
    ui.SetLayer(engine::layers::UI);
    const auto house = Template::Parse(R"(<object><door name="A"/><door name="B" layer="Tile"/></object>)", "House");
    const Object* made = engine::Scene::Current().Instantiate(house.get(), &ui);
    EXPECT_EQ(made->Layer(), engine::layers::UI);
    EXPECT_EQ(made->Find("A")->Layer(), engine::layers::UI);
    EXPECT_EQ(made->Find("B")->Layer(), engine::layers::Tile);
}

TEST(Includes, BringATemplateWhosePartsCanBeChanged) {
    const Folder content;
    engine::WriteFile(content.path / "Gate.xml", R"(
        <object at="1 0 0"><door name="Wing" width="2"/><door name="Wing" width="3"/><object name="Post"/></object>)");
    engine::Runtime runtime{{.content = content.path}};
    // Parts are matched by name. The first Wing gets width 5 and the second keeps its 3; Post
    // gains a place, a Door and a child. New has no match in Gate, so both are added at the end,
    // and the second isn't merged into the first.
    const auto yard = Template::Parse(R"(
        <object>
            <include path="Gate" name="Front">
                <door name="Wing" width="5"/>
                <object name="Post" at="0 4 0"><component type="Door" width="7"/><object name="Ball"/></object>
                <object name="New"/><object name="New"/>
            </include>
        </object>)",
                                      "Yard");
    engine::log::Capture log;
    const Object* front = engine::Scene::Current().Instantiate(yard.get())->Find("Front");

    std::string names;
    for (const auto& child : front->Children()) names += child->Name() + " ";
    EXPECT_EQ(names, "Wing Wing Post New New ");
    // The include gives no place of its own, so the one written in Gate.xml stays.
    EXPECT_EQ(front->LocalPosition(), vec3(1, 0, 0));
    EXPECT_EQ(front->Child(0)->Get<Door>()->width, 5);
    EXPECT_EQ(front->Child(1)->Get<Door>()->width, 3);
    EXPECT_EQ(front->Find("Post")->LocalPosition().y, 4);
    ASSERT_TRUE(front->Find("Post")->Get<Door>());
    EXPECT_EQ(front->Find("Post")->Get<Door>()->width, 7);
    EXPECT_TRUE(front->Find("Post/Ball"));
}

}  // namespace template_test
