/*
 * Plays one hero through a furnished room six rows high, where he opens a chest, moves a lever and
 * pushes a box onto a plate before three more gimmicks are switched on and off by events. The
 * steps build on each other, because the box has to be pushed from the cell the hero stands in.
 */
#include "actors/actions/ActorActionInteract.h"
#include "play/PlayedBattle.h"

namespace things_test {

using PlayedThings = PlayedBattle;

TEST_F(PlayedThings, MoveWhenTheyAreUsed) {
    Draw({"..........", "..........", "..........", "..........", "..........", ".........."});
    Furnish();
    Unit& hero = AddHero(2, 1);
    hero.EquipModel({1111, 1811}, {});
    Prop& chest = AddProp(100200121, 1, 1);
    Gimmick &lever = AddGimmick(531, 2, 2), &box = AddGimmick(541, 3, 1), &plate = AddGimmick(521, 5, 1);
    Gimmick* const others[] = {&AddGimmick(511, 7, 1), &AddGimmick(512, 8, 1), &AddGimmick(501, 3, 4)};
    // The target cell is read at each call, so the second push aims at the box where the first one
    // left it.
    const auto use = [&](Direction dir, Actor& thing) {
        Queue<ActorActionInteract>(hero, dir, thing.x(), thing.y(), &thing);
    };
    Pass(1);
    use(Direction::LEFT, chest);
    Watch("1-chest", {0.5f, 0.1f, 0.2f, 0.5f});
    EXPECT_GE(stage.Props().size(), 3u);
    use(Direction::TOP, lever);
    Watch("2-lever", {0.45f, 0.35f});
    EXPECT_TRUE(lever.IsIn(Gimmick::States::ACTIVE));
    use(Direction::RIGHT, box);
    Watch("3-push", {0.5f});
    use(Direction::RIGHT, box);
    Watch("4-push", {0.5f, 0.5f});
    // Two pushes of one cell each bring the hero from x 2 to 4.
    EXPECT_EQ(hero.Cell(), (GridCell{4, 1}));
    EXPECT_TRUE(plate.IsIn(Gimmick::States::ACTIVE));
    for (Gimmick* thing : others) thing->State().SendEvent("ACTIVATE");
    Watch("5-open", {0.14f, 0.3f});
    EXPECT_FALSE(stage.GetActorOnGrid(4, 4));
    for (Gimmick* thing : others) thing->State().SendEvent("DEACTIVATE");
    Watch("6-shut", {0.3f});
}

}  // namespace things_test
