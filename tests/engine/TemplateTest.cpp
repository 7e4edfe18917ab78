#include "engine/scene/Template.h"

#include "support/World.h"

namespace {

using engine::Object;
using engine::Template;

class Door : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as) {
        as.Field("width", &Door::width).Field("target", &Door::target).Field("title", &Door::SetTitle);
        as.Method("Open", &Door::Open).Method("OpenWith", &Door::OpenWith);
        as.Element("door");
    }
    void SetTitle(std::string text) { title = text + "!"; }
    void Open() { opened += 1; }
    void OpenWith(Object& key) { opened += key.Name() == "key" ? 10 : 100; }
    void OnCreate() override { widthAtCreation = width; }

    float width = 1, widthAtCreation = 0;
    int opened = 0;
    std::string title;
    engine::Ref<Object> target;
};
const engine::Registered<Door> registered{"Door"};

class Templates : public World {
protected:
    Object* Instance(std::string_view xml) {
        kept = Template::Parse(xml, "Test/House");
        return engine::Scene::Current().Instantiate(kept.get());
    }
    std::shared_ptr<Template> kept;
};

TEST_F(Templates, MakeTheTreeThatIsWritten) {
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

}  // namespace
