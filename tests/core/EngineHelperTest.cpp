/*
 * Checks helpers that search and change trees of nodes, and others that format ordinals, compare
 * versions and rotate points. The tree tests share one small family, hero with arm and body below
 * it and hand below arm. The remaining tests need no world and call the static functions directly.
 */
#include "core/EngineHelper.h"

#include "core/DataError.h"
#include "core/Vector2Extension.h"
#include "engine/ui/Widget.h"
#include "support/FreshWorld.h"

namespace engine_helper_test {

using engine::Object;

class Plain final : public ui::Widget {
    void Paint(ui::Canvas&) override {}
};

class Nodes : public FreshWorld {
protected:
    Nodes() {
        // An inactive node must still be found and changed by the helpers.
        hand.SetActive(false);
        // Hero and arm stay on layer 0, so hand is on layer 5 below a parent that is not.
        for (Object* node : {&body, &hand}) node->SetLayer(5);
    }
    // Members are built in this order and before the constructor's body, so each parent exists
    // before its children and the body can use them all.
    Object& hero = Make("Hero_Body");
    Object& arm = Make("Arm", &hero);
    Object& hand = Make("Hand", &arm);
    Object& body = Make("body", &hero);
};

TEST_F(Nodes, NodesAreFoundByNameFromTheTopDown) {
    // The search includes the node it starts from and minds upper and lower case, so "hand" finds
    // nothing.
    EXPECT_EQ(EngineHelper::FindNodeRecursive(&hero, "Hero_Body"), &hero);
    EXPECT_EQ(EngineHelper::FindNodeRecursive(&hero, "Hand"), &hand);
    EXPECT_EQ(EngineHelper::FindNodeRecursive(&hero, "hand"), nullptr);
    // Matching by part of a name ignores case: "BOD" finds body.
    EXPECT_EQ(EngineHelper::FindNodeContains(&hero, "BOD"), &body) << "direct children only";
    EXPECT_EQ(EngineHelper::FindNodeContains(&hero, "hand"), nullptr);
    std::vector<Object*> found;
    EngineHelper::SearchNodeContainsRecursive(hero, "Body", found);
    EXPECT_EQ(found, (std::vector{&hero, &body}));
    EXPECT_EQ(EngineHelper::FindNodeRecursive(nullptr, "Hand"), nullptr);
}

TEST_F(Nodes, ChangesReachTheWholeSubtree) {
    hand.Add<Plain>().SetDepth(3);
    // The change is relative and reaches a widget on an inactive grandchild: 3 + 10 = 13.
    EngineHelper::AdjustDepth(hero, 10);
    EXPECT_EQ(hand.Get<Plain>()->Depth(), 13);

    // The last argument limits the change to nodes now on layer 5. Arm is on 0 and keeps it, yet
    // the walk has to go on below it. Without that argument every node changes.
    EngineHelper::ChangeLayerRecursive(hero, 8, 5);
    EXPECT_EQ(hand.Layer(), 8) << "below one that stays";
    EXPECT_EQ(arm.Layer(), 0);
    EngineHelper::ChangeLayerRecursive(hero, 2);
    EXPECT_EQ(arm.Layer(), 2);
}

TEST(EngineHelper, OrdinalsEndAsTheyAreSpoken) {
    // The last digit decides, except that 11 to 13 take "th", also after hundreds: 111 is "111th"
    // but 1003 is "1003rd". Zero and -1 take "th" as well.
    const std::pair<int, const char*> cases[] = {
        {1, "1st"},   {2, "2nd"},     {3, "3rd"},     {4, "4th"}, {11, "11th"}, {12, "12th"},    {13, "13th"},
        {21, "21st"}, {111, "111th"}, {112, "112th"}, {0, "0th"}, {-1, "-1th"}, {1003, "1003rd"}};
    for (const auto& [number, text] : cases) EXPECT_EQ(EngineHelper::AddOrdinal(number), text);
}

TEST(EngineHelper, VersionsAreComparedNumberByNumber) {
    struct Case {
        const char *a, *b;
        int order;
    };
    // Commas separate like dots. Parts compare as numbers, so 10 is above 9, and when all shared
    // parts are equal the shorter version is the lower one.
    const Case cases[] = {{"1,2,3", "1.2.3", 0}, {"1.10.0", "1.9.9", 1}, {"1.0", "1.0.0", -1}, {"1.6.13", "1.7", -1}};
    for (const Case& c : cases) {
        EXPECT_EQ(EngineHelper::CompareVersions(c.a, c.b), c.order) << c.a;
        EXPECT_EQ(EngineHelper::CompareVersions(c.b, c.a), -c.order) << c.b;
    }
    // A lone number, five parts, letters and a negative part are all refused with an error instead
    // of being ranked.
    for (const char* none : {"", "1", "abc", "1.x", "1.-2", "1.2.3.4.5"})
        EXPECT_THROW(EngineHelper::CompareVersions("1.0", none), DataError) << none;
}

TEST(EngineHelper, PointsTurnCounterClockwise) {
    // A quarter turn takes (x, y) to (-y, x).
    EXPECT_LT(glm::distance(Vector2Extension::Rotate({2, 1}, 90), vec2(-1, 2)), 1e-5f);
    // The offset from the pivot is (2, 0, 0). Turned by 90 degrees about y it becomes (0, 0, -2),
    // and adding the pivot gives (1, 0, -2).
    const vec3 turned = EngineHelper::RotateAroundPoint({3, 0, 0}, {1, 0, 0}, engine::FromAngles({0, 90, 0}));
    EXPECT_LT(glm::distance(turned, vec3(1, 0, -2)), 1e-5f);
    // A difference of exactly the tolerance no longer counts as equal.
    EXPECT_FALSE(EngineHelper::IsEqual(1, 1.5f, 0.5f));
}

}  // namespace engine_helper_test
