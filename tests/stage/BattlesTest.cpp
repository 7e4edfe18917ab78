/*
 * Fights long series of battles and checks after each turn that the stage is still consistent. The
 * test gives an Arena a Field; FightAll takes the monsters of the table one by one to Fight, which
 * places the units, lets Decide choose the hero's action for each turn, and calls CheckFloor,
 * CheckRest and Clear. Each turn adds a line to a diary, and a second Arena with the same seeds
 * must write the same one. Whatever is random therefore has to come from the seeded generators,
 * Well512 and luck.
 */
#include <nlohmann/json.hpp>
#include <random>
#include <set>
#include <span>

#include "account/log/UserlogManager.h"
#include "actors/Battle.h"
#include "actors/actions/ActorActionMove.h"
#include "actors/control/PlayerInputController.h"
#include "core/SoundManager.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/Prices.h"
#include "shell/net/NetworkManager.h"

namespace battles_test {

// Whole battles without a spectator: both heroes with all their skills against everything that lives in the tables.

using Rows = std::initializer_list<std::string_view>;
// Copying an initializer_list doesn't copy its elements. Rows can be passed around here because
// PLAIN, CELLAR and PILLARS are globals whose arrays live as long as the program; a list written
// directly into a Field below would be gone when the test runs.
struct Field {
    const char* name;
    // For the first fight; FightAll counts up from it, so 101 gives the monsters 101, 102, 103 and
    // so on.
    unsigned seed;
    int hero;
    Rows rows;
    friend void PrintTo(const Field& field, std::ostream* out) { *out << field.name; }
};

constexpr int COMPANION = 1331;  // who can do nothing but be there
constexpr int CRATE = 100200111, SPIKES = 511, GARGOYLE = 512, BOX = 541, KIND_LANTERN = 571;
const Rows PLAIN = {"............", "............", "............", "............",
                    "............", "............", "............", "............"};
const Rows CELLAR = {"############", "#...##.....#", "#...##.....#", "#..........#",
                     "#..........#", "#...##...#.#", "#...##.....#", "############"};
const Rows PILLARS = {"............", ".#..#..#..#.", "............", "............",
                      "............", "....#......#", "..#......#..", "............"};

class Arena final : public Battle {
public:
    explicit Arena(const Field& field) : heroId(field.hero), seed(field.seed) {
        Draw(field.rows);
        Make("Sounds").Add<SoundManager>();
        Make("Network").Add<NetworkManager>().Host().SetActive(false);  // it takes the letters, and sends none
        EgoPlayer::Instance().SetLevel(economy::MAX_LEVEL);  // which no server needs to hear of
    }

    // All against one hero; afterwards the floor is empty again. What happened, in numbers.
    std::string Fight(int monster, unsigned seed) {
        // Both generators start afresh, so the dice of a fight don't depend on the fights before
        // it. The trace puts monster and seed on each failure.
        Well512::Seed(seed);
        luck.seed(seed);
        SCOPED_TRACE("monster " + std::to_string(monster) + ", seed " + std::to_string(seed));
        hero = &AddHero(1, 3, heroId);
        hero->SetLevel(5);
        TakeSkills(seed);
        AddUnit(COMPANION, 1, 4, ActorTeam::PLAYER);
        // There is no room for two large ones, and nobody outlives three announced blows at once.
        const MonsterDescriptor& desc = *TableManager::Instance().MonsterData().Find(monster);
        // A wide monster comes alone at {6, 3}, a boss twice, at {6, 3} and {8, 4}, and the others
        // three times.
        const std::size_t count = desc._width > 1 ? 1 : desc._monsterType == MonsterDescriptor::MonsterType::BOSS ? 2 : 3;
        constexpr GridCell CELLS[] = {{6, 3}, {8, 4}, {8, 2}};
        for (const GridCell cell : std::span(CELLS).first(count))
            AddUnit(monster, cell.x, cell.y, ActorTeam::ENEMY, Direction::LEFT, 4);
        // Seeds go up by one per monster, so in FightAll every other fight has furniture.
        if (seed % 2 == 1) Furnish();
        // Taken after the level and the skills are set and before the first turn, as CheckRest
        // expects exactly these values again.
        const std::vector<float> numbers = NumbersOf(*hero);

        std::string diary;
        // A fight that nobody wins ends after 30 turns, and CheckRest then looks at the survivors
        // too.
        for (int turn = 0; turn < 30 && IsSomebodyLeft(); ++turn) {
            const std::set<Unit*> before = Living();
            hero->Restore(0);  // it is to last for the whole battle
            EXPECT_TRUE(Turn(Decide())) << "turn " << turn << " has no end";
            const bool isCalm = turn % 3 == 0;  // else the next turn begins while the last steps still end
            if (isCalm) Pass(0.4f);
            CheckFloor(before, isCalm);
            diary += Describe();
            UserlogManager::Instance().MergeUserlogsAndMakeJson();  // for nobody
            // A failure ends the fight without Clear; FightAll asks HasFailure as well and begins
            // no further one.
            if (HasFailure()) return diary;
        }
        CheckRest(numbers);
        Clear();
        return diary;
    }

    // Against everything in the tables, one after another.
    std::string FightAll() {
        std::string diary;
        for (const auto& [id, monster] : TableManager::Instance().MonsterData())
            if (!HasFailure()) diary += Fight(id, seed++);
        return diary;
    }

private:
    // The base class needs a body before an Arena can be made by hand, as the test does twice.
    void TestBody() override {}

    // None of these takes a cell at which Fight places a unit.
    void Furnish() {
        AddProp(CRATE, 7, 2);
        AddGimmick(SPIKES, 4, 4);
        AddGimmick(GARGOYLE, 9, 5);
        AddGimmick(BOX, 5, 3);
        AddGimmick(KIND_LANTERN, 3, 2);
    }

    // Four of those that its class can learn; all of them come up in the course of some battles.
    void TakeSkills(unsigned seed) {
        // Takes one level from each skill set of the class: seed 101 and a set of five levels give
        // index 1. The class must have at least one set, and each set a level, or the remainders
        // below divide by zero.
        std::vector<int> known;
        const auto heroClass = static_cast<const PlayerDescriptor*>(hero->Desc())->_classType;
        for (const auto& [id, set] : TableManager::Instance().PcSkillLvSetDict())
            if (set._useClass == heroClass) known.push_back(set._levels[seed % set._levels.size()]._skillId);
        // Neighbouring skills fill the slots, and each seed moves the start by three. With ten
        // known skills, seed 101 starts at 303 % 10 = 3 and seed 102 at 6. With fewer skills than
        // slots, some come twice.
        for (std::size_t slot = 0; slot < Unit::SLOTS; ++slot)
            hero->EquipSkill(static_cast<int>(slot),
                             TableManager::Instance().FindSkill(known[(seed * 3 + slot) % known.size()]));
    }

    // A skill that reaches an enemy, else a step towards it; and now and then whatever comes to mind.
    Action Decide() {
        // Without an action the hero lets the turn pass. That happens when he can't be controlled,
        // in about one turn of twelve, and below when there is no enemy or no way to go.
        if (!hero->Condition().Controllable() || luck() % 12 == 0) return nullptr;
        int distance = 0;
        const Actor* enemy = stage.FindNearestEnemy(*hero, distance);
        if (!enemy) return nullptr;
        const auto& skills = hero->Skills();
        // Goes once round the slots from a random one: with four slots and first = 6 the order is
        // 2, 3, 0, 1. The first skill that is usable and finds an aim is taken.
        for (std::size_t i = 0, first = luck(); i < skills.size(); ++i) {
            const SkillDescriptor* desc = skills[(first + i) % skills.size()];
            if (!desc || hero->CanUseSkill(*desc) != Actor::SkillUse::USABLE) continue;
            if (const auto cell = Aim(*SkillFactory::GetSkill(*hero, *desc), enemy->Cell()))
                return Skill(*hero, *desc, *cell);
        }
        // About one step in eight goes in a random direction instead of towards the enemy.
        const int way = luck() % 8 == 0 ? static_cast<int>(luck() % 8) : static_cast<int>(hero->GetDirectionTo(*enemy));
        // Straight on, then one direction to either side, then two, but never backwards. Adding 7
        // is one step back in the ring of eight: way 6 tries 6, 7, 5, 0, 4.
        for (const int turn : {0, 1, 7, 2, 6}) {
            const auto dir = static_cast<Direction>((way + turn) % 8);
            if (!stage.CanAcquireGrid(*hero, dir, 1)) continue;
            auto step = std::make_shared<ActorActionMove>(hero);
            step->Setup(dir);
            return step;
        }
        return nullptr;
    }
    // An untargeted skill that isn't basic is used on the hero's own cell. Otherwise the skill's
    // area decides: the enemy's cell has to lie in it, or, for a skill that needs an empty cell,
    // the first one the hero could stand on is taken. No cell means that Decide tries the next
    // skill.
    std::optional<GridCell> Aim(const ActiveSkill& skill, GridCell enemy) const {
        if (skill.Desc()._targetingType == SkillDescriptor::TargetingType::NONE && !skill.Desc()._basicSkill)
            return hero->Cell();
        const auto cells = skill.GetTargetArea(Direction::NONE);
        if (skill.Desc()._area._targetCondition != SkillAreaData::TargetConditionType::EMPTY)
            return GridCell::Contains(cells, enemy) ? std::optional(enemy) : std::nullopt;
        for (const GridCell& cell : cells)
            if (stage.CanAcquireGrid(*hero, cell)) return cell;
        return std::nullopt;
    }

    std::set<Unit*> Living() const {
        std::set<Unit*> living;
        for (const auto& unit : stage.Units())
            if (unit->IsAlive()) living.insert(unit);
        return living;
    }
    // Counts units still on the stage, even dead ones that haven't been removed yet.
    bool IsSomebodyLeft() const {
        return std::ranges::any_of(stage.Units(), [](const auto& unit) { return unit->Team() == ActorTeam::ENEMY; });
    }

    // Nobody is lost or there twice, and everybody stands where the others see him.
    void CheckFloor(const std::set<Unit*>& before, bool isCalm) {
        const std::set<Unit*> now = Living();
        // A set drops duplicates, so equal sizes mean that no unit is listed twice.
        EXPECT_EQ(std::set<Unit*>(stage.Units().begin(), stage.Units().end()).size(), stage.Units().size());
        // Who lived before the turn may be missing from the stage now, but only if dead.
        for (Unit* unit : before) EXPECT_TRUE(now.contains(unit) || !unit->IsAlive()) << unit->Desc()->_name;
        std::map<const Actor*, int> cells;
        for (int x = 0; x < map().Width(); ++x)
            for (int y = 0; y < map().Height(); ++y)
                if (const Actor* holder = stage.GetActorOnGrid(x, y)) ++cells[holder];
        for (Unit* unit : now) {
            EXPECT_EQ(stage.FindActor(unit->Id()), unit);
            // A unit of two by two cells must hold exactly four. One that holds none gets a 0 from
            // the map and fails here.
            EXPECT_EQ(cells[unit], unit->Width() * unit->Height()) << unit->Desc()->_name;
            EXPECT_TRUE(!isCalm || StandsOnItsCell(*unit)) << unit->Desc()->_name << unit->Cell().ToString();
        }
        // Holders may also be props or gimmicks; an actor that has left the stage must not keep a
        // cell.
        for (const auto& [holder, count] : cells)
            EXPECT_EQ(stage.FindActor(holder->Id()), holder) << holder->Desc()->_name;
    }

    // Without conditions everybody is as at the beginning, and the time has its pace again.
    void CheckRest(const std::vector<float>& numbers) {
        // Gives the dying time to go, so that whoever is still listed must be alive.
        Pass(4);
        for (const auto& unit : stage.Units())
            EXPECT_TRUE(unit->IsAlive()) << unit->Desc()->_name << " stays, though it is "
                                         << unit->State().ActiveStateName();
        for (Unit* unit : Living()) {
            unit->ResetAbnormality();
            EXPECT_TRUE(unit->Condition().AbnormalityList().empty());
            EXPECT_TRUE(unit->Condition().Controllable() && unit->Condition().Movable());
            // A new unit of the same id and level, never put on the stage, shows what the numbers
            // should be without conditions.
            Unit& fresh = Make("Fresh").Add<Unit>();
            fresh.Setup({.id = unit->Desc()->_id, .level = unit->Level()});
            EXPECT_EQ(NumbersOf(*unit), NumbersOf(fresh)) << unit->Desc()->_name;
            EXPECT_EQ(unit->Passives().size(), fresh.Passives().size()) << unit->Desc()->_name;
            fresh.Host().Destroy();
        }
        EXPECT_EQ(NumbersOf(*hero), numbers);
        EXPECT_EQ(engine::Clock::Current().TimeScale(), 1);
        hero->PlayerControl()->DisableActionTiles();  // those for the player, who isn't there
        EXPECT_TRUE(map().HighlightTiles().empty());
    }
    // The values are compared exactly, so even a rounding error left by a bonus added and taken
    // away again would show.
    static std::vector<float> NumbersOf(const Unit& unit) {
        std::vector<float> numbers;
        for (const auto& type : EnumMembers<ActorParameterType>()) numbers.push_back(unit.GetValue(type.value));
        return numbers;
    }

    std::string Describe() const {
        // Drawing a number shows when two courses have used the dice differently, even if all
        // units look the same. It also moves the generator on, so this call is itself part of the
        // course.
        std::string text = std::to_string(Well512::Next());
        for (const auto& unit : stage.Units())
            text += " " + std::to_string(unit->Id()) + unit->Cell().ToString() + std::to_string(unit->Hp()) +
                    EnumName(unit->Dir()) + std::to_string(unit->Condition().AbnormalityList().size());
        return text + "\n";
    }

    // Loops over local lists, as removing changes those of the stage. Cells are released too, or
    // the next fight would find them taken.
    void Clear() {
        const auto units = stage.Units();
        for (const auto& unit : units) {
            stage.ReleaseGrid(*unit);
            stage.RemoveUnit(unit);
        }
        const auto props = stage.Props();
        for (const auto& prop : props) {
            stage.ReleaseGrid(*prop);
            stage.RemoveProp(prop);
        }
        const auto gimmicks = stage.Gimmicks();
        for (const auto& gimmick : gimmicks) {
            stage.ReleaseGrid(*gimmick);
            stage.RemoveGimmick(gimmick);
        }
        // After the removals, an object without an Actor is something that a fight made and didn't
        // clean up.
        for (const auto& object : stage.ActorsObj()->Children())
            EXPECT_TRUE(object->Get<Actor>()) << object->Name() << " is left over";
        stage.ActorsObj()->DestroyChildren();
        Pass(0.1f);
    }

    int heroId;
    unsigned seed;
    // For Decide alone, so the hero's choices take no numbers from the game's own generator.
    std::minstd_rand luck;
    // Belongs to the current fight; Clear removes the unit, and the next Fight sets a new one.
    Unit* hero = nullptr;
};

class Battles : public testing::TestWithParam<Field> {};
INSTANTIATE_TEST_SUITE_P(Of, Battles,
                         testing::Values(Field{"TheFighterOnAPlain", 1, 10010, PLAIN},
                                         Field{"TheFighterInACellar", 101, 10010, CELLAR},
                                         Field{"TheFighterAmongPillars", 201, 10010, PILLARS},
                                         Field{"TheArcherOnAPlain", 301, 20010, PLAIN},
                                         Field{"TheArcherInACellar", 401, 20010, CELLAR},
                                         Field{"TheArcherAmongPillars", 501, 20010, PILLARS}),
                         [](const auto& field) { return std::string(field.param.name); });

TEST_P(Battles, EndTurnByTurnAndLeaveNothingBehind) {
    // Made before the arenas, so it hears both courses.
    const engine::log::Capture log;
    const std::string course = Arena(GetParam()).FightAll();
    // Needs a new Arena, since the first has counted its seed up. Comparing inside EXPECT_TRUE
    // keeps two long diaries out of the output.
    EXPECT_TRUE(course == Arena(GetParam()).FightAll()) << "the same dice, and another course";
    std::map<std::string, int> trouble;
    // Equal lines are counted together, so each text fails once, however often it came.
    for (const auto& line : log.Lines())
        if (line.level != engine::log::Level::Info) ++trouble[line.text];
    for (const auto& [line, count] : trouble) ADD_FAILURE() << count << " times: " << line;
}

}  // namespace battles_test
