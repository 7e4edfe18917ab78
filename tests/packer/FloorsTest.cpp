/*
 * Checks the authored content of the game, read from the project's tables, against itself. The
 * fixture parses the Block table and reduces a block to the set of its floor cells, with x to the
 * right and y upwards from 0; a piece is 12 by 12 cells. Some tests compare that floor with the
 * openings a shape promises, with what the block templates place on it, and with the solid parts
 * of the block's model. Others follow references, from challenges to the categories of a place and
 * from names in the tables to what can be loaded.
 */
#include <array>
#include <set>
#include <sstream>

#include "data/world/BlockDescriptor.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/draw/Model.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "packer/Sources.h"
#include "support/FreshWorld.h"

// The floors of the game as their authors drew them: a wrong opening or a chest in a wall shows here, not in a dungeon.
namespace floors_test {

using Shape = BlockPresetDescriptor;
using Cell = std::pair<int, int>;
using Cells = std::set<Cell>;

// The descriptors parse text while the sources hold elements, so an element is printed before it
// is parsed again.
std::string TextOf(const XmlElement& element) {
    std::ostringstream text;
    element.print(text);
    return text.str();
}

class Floors : public FreshWorld {
protected:
    // Members are initialised in the order they are declared, and this order is needed: sources
    // reports into mistakes, and blocks is parsed from sources.
    packer::Mistakes mistakes;
    packer::Sources sources{PROJECT_ROOT "/content/tables", mistakes};
    OrderedMap<int, BlockDescriptor> blocks = BlockDescriptor::Parse(TextOf(sources.Table("Block")));
    // For preset 1, the bits of a shape lead to the id of the block that has this shape.
    std::map<int, int> shapes = BlockDescriptor::PresetDict().Find(1)->_blockDict;

    // Gives the cells of one block in its own coordinates. Whatever is not BLOCK counts as floor;
    // the id must be one of blocks.
    Cells Floor(int block) const {
        Cells floor;
        const Grid<int>& cells = blocks.Find(block)->_collision;
        for (int x = 0; x < cells.Width(); ++x)
            for (int y = 0; y < cells.Height(); ++y)
                if (cells(x, y) != GridCell::BLOCK) floor.emplace(x, y);
        return floor;
    }
    // Of a room: what is floor whichever of its doors there are.
    Cells FloorOfSet(const BlockDescriptor& set) const {
        Cells floor;
        for (std::size_t i = 0; i < set._idSet.size(); ++i) {
            // The ids of a set run row by row from the top, while y grows upwards. In a set 2 wide
            // and 2 high, index 0 is column 0, row 1, and index 3 is column 1, row 0; each column
            // or row moves the cells by 12.
            const int column = static_cast<int>(i) % set._width,
                      row = set._height - 1 - static_cast<int>(i) / set._width;
            const int doors = Shape::DOOR_L | Shape::DOOR_R | Shape::DOOR_T | Shape::DOOR_B;
            const auto open =
                std::find_if(shapes.begin(), shapes.end(), [&](auto& s) { return s.second == set._idSet[i]; });
            // The same shape without its doors. Cells that are floor only because of a door are
            // missing here, so the loop below drops them. at() throws if there is no such shape.
            const Cells closed = Floor(shapes.at(open->first & ~doors));
            for (const auto& [x, y] : Floor(set._idSet[i]))
                if (closed.contains({x, y})) floor.emplace(x + 12 * column, y + 12 * row);
        }
        return floor;
    }
};

TEST_F(Floors, PiecesAreOpenExactlyWhereTheirShapesSay) {
    struct Side {
        int link, door;
        std::function<Cell(int)> cell;
    };
    const std::array<Side, 4> sides{{{Shape::TOP, Shape::DOOR_T,
                                      [](int i) {
                                          return Cell{i, 11};
                                      }},
                                     {Shape::RIGHT, Shape::DOOR_R,
                                      [](int i) {
                                          return Cell{11, i};
                                      }},
                                     {Shape::BOTTOM, Shape::DOOR_B,
                                      [](int i) {
                                          return Cell{i, 0};
                                      }},
                                     {Shape::LEFT, Shape::DOOR_L, [](int i) {
                                          return Cell{0, i};
                                      }}}};
    for (const auto& [shape, block] : shapes) {
        const Cells floor = Floor(block);
        for (const Side& side : sides) {
            // The halves of a room meet along their whole width; everything else through the four cells in the middle.
            const bool inner = (shape & Shape::ROOM) && (shape & side.link);
            const bool open = shape & (side.link | side.door);
            for (int i = 0; i < 12; ++i) {
                // With ROOM and TOP set, cells 1 to 10 of the top row must be floor; with DOOR_T
                // alone, 4 to 7; with neither TOP nor DOOR_T, none. The other cells have to be
                // closed, so an opening that is too wide fails as well.
                const bool expected = inner ? i >= 1 && i <= 10 : open && i >= 4 && i <= 7;
                EXPECT_EQ(floor.contains(side.cell(i)), expected)
                    << "block " << block << ", side " << side.link << ", cell " << i;
            }
        }
    }
}

TEST_F(Floors, PiecesCanBeWalkedAllOver) {
    for (const auto& [id, block] : blocks) {
        Cells left = Floor(id);
        // A flood fill: left holds the floor not reached yet, and open is the stack of cells to
        // try, beginning with the first floor cell. A block without floor begins with a cell that
        // isn't in left, so the loop ends at once and the block passes.
        for (std::vector<Cell> open{left.empty() ? Cell{} : *left.begin()}; !open.empty();) {
            const auto [x, y] = open.back();
            open.pop_back();
            // erase gives 0 for a cell that is no floor or was reached before, which is what ends
            // the spreading. Neighbours share an edge; a corner does not connect.
            if (left.erase({x, y})) open.insert(open.end(), {{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}});
        }
        EXPECT_TRUE(left.empty()) << "block " << id;
    }
}

TEST_F(Floors, EverythingStandsOnTheFloorWithRoomForItself) {
    struct Size {
        int width = 1, height = 1;
        bool blocks = true;
    };
    std::map<int, Size> props, gimmicks, units;
    for (const XmlElement& prop : sources.Table("prop").children())
        props[prop.attribute("ID").as_int()] = {prop.attribute("Width").as_int(1), prop.attribute("Height").as_int(1),
                                                prop.attribute("Blockable").as_bool(true)};
    for (const XmlElement& gimmick : sources.Table("gimmickData").children())
        gimmicks[gimmick.attribute("id").as_int()] = {gimmick.attribute("width").as_int(),
                                                      gimmick.attribute("height").as_int(),
                                                      gimmick.attribute("blockable").as_bool()};
    for (const XmlElement& unit : sources.Table("monsterData").children())
        units[unit.attribute("id").as_int()] = {unit.attribute("width").as_int(), unit.attribute("height").as_int()};

    int count = 0;
    for (const auto& [name, table] : sources.Tables()) {
        if (!name.starts_with("blockTemplate_")) continue;
        for (const auto& [id, block] : BlockTemplateDescriptor::Parse(TextOf(table))) {
            const BlockDescriptor& record = *blocks.Find(id);
            // In a room set the things are placed in the coordinates of the whole set, so the
            // floors of its pieces are joined first.
            const Cells floor = record._type == BlockDescriptor::BlockType::ROOMSET ? FloorOfSet(record) : Floor(id);
            // Checks one group at a time with a fresh set of taken cells, so things of different
            // groups may share a cell. An id without a size makes at() throw.
            const auto check = [&](const char* kind, int group, const std::vector<ActorLocation>& things,
                                   const auto& sizes) {
                Cells taken;
                for (const ActorLocation& thing : things) {
                    const Size size = sizes.at(thing.Id);
                    // A thing's place is its corner with the lowest x and y: one of 2 by 1 at 3, 4
                    // covers 3, 4 and 4, 4.
                    for (int x = thing.x; x < thing.x + size.width; ++x)
                        for (int y = thing.y; y < thing.y + size.height; ++y) {
                            EXPECT_TRUE(floor.contains({x, y}) && !taken.contains({x, y}))
                                << name << ", block " << id << ", " << kind << " group " << group << ": " << thing.Id
                                << " at " << x << ", " << y;
                            // What doesn't block still needs cells that are free, but leaves them
                            // to those that come after it in the list.
                            if (size.blocks) taken.emplace(x, y);
                        }
                    ++count;
                }
            };
            for (const auto& [group, things] : block._props) check("prop", group, things.Props, props);
            for (const auto& [group, things] : block._units) check("unit", group, things.Units, units);
            for (const auto& [group, things] : block._treasures) check("treasure", group, things.Treasures, props);
            for (const auto& [group, things] : block._gimmicks) check("gimmick", group, things.Gimmicks, gimmicks);
        }
    }
    // Without this the test would also pass if no template table had been found or none had placed
    // anything.
    EXPECT_GT(count, 0);
}

// The scenery of a piece, as somebody would walk into it. What is thin, flat or pointed gives way.
class Scenery {
public:
    static constexpr engine::Shape SOLIDS[] = {engine::Shape::Box, engine::Shape::Cylinder, engine::Shape::Ball};

    explicit Scenery(const engine::Object& piece) {
        for (const engine::Model* model : piece.GetAllInChildren<engine::Model>())
            for (const engine::Piece& part : model->SharedPieces()->list) {
                const mat4 place = model->Host().ToWorld() * part.place;
                vec3 reach(0);
                // Half the size of an upright box around the turned part. A cube of size 2 turned
                // by 45 degrees about y has two columns with 1.41 in x, so it reaches 0.71 + 0.71
                // = 1.41 to each side.
                for (int axis = 0; axis < 3; ++axis) reach += glm::abs(vec3(place[axis])) * 0.5f;
                // Measures the part's own x and z but not its height, so a low, broad slab stays
                // solid and can be ground.
                const bool thin = std::min(glm::length(place[0]), glm::length(place[2])) < 0.12f;
                if (thin || std::ranges::count(SOLIDS, part.shape) == 0) continue;
                _solids.push_back({glm::inverse(place), vec3(place[3]) - reach, vec3(place[3]) + reach, part.shape});
            }
    }
    bool Has(vec3 point) const {
        return std::ranges::any_of(_solids, [&](const Solid& solid) {
            if (glm::any(glm::lessThan(point, solid.low)) || glm::any(glm::greaterThan(point, solid.high)))
                return false;
            const vec3 at = glm::abs(vec3(solid.inside * vec4(point, 1)));
            const bool isRound = solid.shape == engine::Shape::Cylinder || solid.shape == engine::Shape::Ball;
            // In the part's own space the surface lies 0.5 from the middle. A point at 0.35, 0.35
            // is inside a box, but 0.495 from the axis and so outside a cylinder. A ball is
            // treated like a cylinder.
            return at.x < 0.5f && at.y < 0.5f && at.z < 0.5f && (!isRound || glm::length(vec2(at.x, at.z)) < 0.49f);
        });
    }

private:
    struct Solid {
        mat4 inside;
        vec3 low, high;
        engine::Shape shape;
    };
    std::vector<Solid> _solids;
};

TEST_F(Floors, WhoeverWalksHasGroundBeneathAndNothingInTheWayAndIsSeen) {
    constexpr float cell = 1.8f;
    // Has a length of 1, so the way in isHidden is a distance in the world; it rises at 45
    // degrees.
    const vec3 toCamera(0.5f, 0.7071f, 0.5f);  // pieces stand turned round
    for (const auto& [id, block] : blocks) {
        const auto source = engine::Resources::Current().Load<engine::Template>("Prefab/Block/" + block._prefab);
        if (!source) continue;  // a set of others
        const Scenery scenery(*engine::Scene::Current().Instantiate(source.get(), &Make("Piece")));
        for (const auto& [x, y] : Floor(id)) {
            // Measures from the middle of a cell. The piece stands around the origin with both
            // axes mirrored: with a width of 12, cell 0 lies at (6 - 0 - 0.5) * 1.8 = 9.9 and cell
            // 11 at -9.9.
            const auto has = [&, x = x, y = y](float right, float height, float up) {
                return scenery.Has(
                    {(static_cast<float>(block._width) / 2 - static_cast<float>(x) - 0.5f) * cell + right, height,
                     (static_cast<float>(block._height) / 2 - static_cast<float>(y) - 0.5f) * cell + up});
            };
            const auto isHidden = [&](float height) {
                // Follows the line to the camera in steps of 0.1, from 0.3 up to 7; a solid part
                // at one of these points hides the place.
                for (float way = 0.3f; way < 7; way += 0.1f)
                    if (has(toCamera.x * way, height + toCamera.y * way, toCamera.z * way)) return true;
                return false;
            };
            const std::string place =
                "block " + std::to_string(id) + ", cell " + std::to_string(x) + ", " + std::to_string(y);
            // These four points lie within the cell, whose edges are 0.9 from its middle. Either
            // depth will do, so ground may begin a little below 0 or be a thin layer.
            for (const auto& [right, up] : {std::pair{0.6f, 0.6f}, {0.6f, -0.6f}, {-0.6f, 0.6f}, {-0.6f, -0.6f}})
                EXPECT_TRUE(has(right, -0.05f, up) || has(right, -0.13f, up)) << place << " has no ground";
            for (const float height : {0.25f, 0.7f}) EXPECT_FALSE(has(0, height, 0)) << place << " is in something";
            // Cells with an _occlusion other than 0 may be hidden. For the others it is enough
            // that one of the two heights can be seen.
            EXPECT_FALSE(block._occlusion(x, y) == 0 && isHidden(0.7f) && isHidden(1.4f))
                << place << " is out of sight";
        }
    }
}

// A challenge that asks for a category which its place doesn't have would leave it empty, and perhaps never to be won.
TEST_F(Floors, PlacesHaveWhatTheirChallengesAskFor) {
    std::map<int, XmlElement> challenges;
    for (const XmlElement& set : sources.Table("platformingData").children())
        challenges[set.attribute("setId").as_int()] = set;
    for (const XmlElement& dungeon : sources.Table("World").children("Dungeon")) {
        const std::string id = dungeon.attribute("id").value();
        const auto templates = BlockTemplateDescriptor::Parse(TextOf(sources.Table("blockTemplate_" + id)));
        for (const auto& found : dungeon.select_nodes(".//platformingSettings/set")) {
            // From the set that was found the way leads up: its parent holds the bases of the
            // categories, and the parent of that is the place with its block_id.
            const XmlElement settings = found.node().parent(), place = settings.parent();
            const XmlElement challenge = challenges.at(found.node().attribute("setId").as_int());
            for (const auto& [blockId, block] : templates) {
                // A room is one block; a road or an islet may be of any of the fifteen shapes.
                const bool isRoad = blockId > 100 && blockId <= 130;
                // A place with a block_id is checked against that block alone; one without it
                // against the templates with ids from 101 to 130.
                if (place.attribute("block_id") ? place.attribute("block_id").as_int() != blockId : !isRoad) continue;
                // The lookup comes as a pointer to a member, so one check serves all four kinds.
                // The category is the challenge's number plus the base of the place: category_id 3
                // with a propInitId of 200 asks for 203. A missing base counts as 0.
                const auto ask = [&](const char* list, const char* base, const auto& groups) {
                    for (const auto& choice : challenge.child(list).select_nodes(".//*[@category_id]")) {
                        const int category =
                            choice.node().attribute("category_id").as_int() + settings.attribute(base).as_int();
                        EXPECT_FALSE((block.*groups)(category).empty())
                            << "dungeon " << id << ", place " << place.attribute("id").value() << ", block " << blockId
                            << ", " << list << " " << category;
                    }
                };
                ask("propTemplate", "propInitId", &BlockTemplateDescriptor::GetProps);
                ask("unitTemplate", "unitInitId", &BlockTemplateDescriptor::GetUnits);
                ask("spawnUnit", "unitInitId", &BlockTemplateDescriptor::GetUnits);
                ask("treasureTemplate", "treasureInitId", &BlockTemplateDescriptor::GetTreasures);
                ask("spawnTreasure", "treasureInitId", &BlockTemplateDescriptor::GetTreasures);
                ask("gimmickTemplate", "gimmickInitId", &BlockTemplateDescriptor::GetGimmicks);
            }
        }
    }
}

TEST_F(Floors, NothingStandsInAMechanism) {
    for (const auto& [name, table] : sources.Tables()) {
        if (!name.starts_with("blockTemplate_")) continue;
        for (const auto& [id, block] : BlockTemplateDescriptor::Parse(TextOf(table)))
            for (const XmlElement& challenge : sources.Table("platformingData").children()) {
                // Starts anew for each pair of block and challenge, so only things that the same
                // challenge asks for can collide. Compared are the cells where they are placed,
                // not their whole sizes.
                std::set<Cell> taken;
                for (const auto& prop : challenge.select_nodes("propTemplate//*[@category_id]"))
                    for (const auto* group : block.GetProps(prop.node().attribute("category_id").as_int()))
                        for (const ActorLocation& thing : group->Props) taken.emplace(thing.x, thing.y);
                for (const auto& gimmick : challenge.select_nodes("gimmickTemplate//*[@category_id]"))
                    for (const auto* group : block.GetGimmicks(gimmick.node().attribute("category_id").as_int()))
                        for (const ActorLocation& thing : group->Gimmicks)
                            EXPECT_FALSE(taken.contains({thing.x, thing.y}))
                                << name << ", block " << id << ": " << thing.Id << " at " << thing.x << ", " << thing.y;
            }
    }
}

// Pictures, models, sounds and music that the tables name.
TEST_F(Floors, WhatTheTablesNameIsThere) {
    // Each row gives a table, an XPath to its elements, the attribute with the name, and what goes
    // before and after it to make a path. The condition on part also passes over items without
    // that attribute, as XPath then has nothing to compare.
    const struct {
        const char *table, *path, *attribute, *folder, *ending;
    } names[] = {
        {"Block", "blocks/*", "prefab", "Prefab/Block/", ""},
        {"prop", "*", "Prefab", "Prefab/Prop/", ""},
        {"prop", "*", "DestroyPrefab", "Prefab/Destroy/", ""},
        {"prop", "*", "CreateSound", "Sound/", ""},
        {"prop", "*", "DestroySound", "Sound/", ""},
        {"prop", "*", "InteractSound", "Sound/", ""},
        {"gimmickData", "*", "prefab", "Prefab/Prop/", ""},
        {"gimmickData", "*", "destroyPrefab", "Prefab/Destroy/", ""},
        {"gimmickData", "*", "createSound", "Sound/", ""},
        {"gimmickData", "*", "destroySound", "Sound/", ""},
        {"gimmickData", "*", "interactSound", "Sound/", ""},
        {"npcData", "*", "spine", "Prefab/Spine/", ""},
        {"tutorialData", "*", "image", "", ""},
        {"World", "Town/*", "bg", "", ""},
        {"World", "Town/*", "ambient_sound", "Sound/", ""},
        {"World", "Town/*", "sprite", "UI/townmap_atlas/", ""},
        {"World", "Town/*", "sprite", "UI/townmap_night_atlas/", ""},
        {"World", "Town/*", "sprite", "UI/townmap_night_atlas/", "_effect"},
        {"World", "*", "sprite", "Sprites/", ""},
        {"World", "Dungeon", "bgm", "BGM/", ""},
        {"World", "Dungeon", "maps", "UI/Dungeon/", ""},
        {"World", "Dungeon/*/*", "effect", "Prefab/Effect/", ""},
        {"World", "Dungeon/*/*/BossInfo/*", "icon", "Sprites/", ""},
        {"pcData", "*", "prefab", "Prefab/Unit/", ""},
        {"pcData", "*", "destroySound", "Sound/", ""},
        {"monsterData", "*", "prefab", "Prefab/Unit/", ""},
        {"monsterData", "*", "createSound", "Sound/", ""},
        {"monsterData", "*", "destroySound", "Sound/", ""},
        {"monsterBook", "*", "portrait", "Sprites/", ""},
        {"skillData", "*", "icon", "Sprites/", ""},
        {"skillData", "*/projectile", "prefab", "", ""},
        {"skillSetData", "*/*/projectile", "prefab", "", ""},
        {"abnormalityData", "*", "icon", "Sprites/", ""},
        {"effect", "*", "name", "Prefab/Effect/", ""},
        {"sound", "*", "name", "Sound/", ""},
        {"equippableItem", "*[@part!='UTILITY']", "prefab", "Prefab/Item/", ""},
        {"equippableItem", "*", "iconName", "Sprites/", ""},
        {"avatarItem", "*[@part!='UTILITY']", "prefab", "Prefab/Item/", ""},
        {"avatarItem", "*", "iconName", "Sprites/", ""},
        {"consumableItem", "*", "IconName", "Sprites/", ""},
        {"usableItem", "*", "IconName", "Sprites/", ""},
        {"spinelItem", "*", "IconName", "Sprites/", ""},
        {"eventScene_", "sequence", "cutscene", "UI/CutScene/", ""},
        {"eventScene_", "sequence/sound", "name", "Sound/", ""},
        {"eventScene_", "sequence/bgm", "name", "BGM/", ""},
        {"eventScene_", "sequence/effect", "prefab", "Prefab/Effect/", ""},
        {"eventScene_", "sequence/spine", "prefab", "Prefab/Spine/", ""},
    };
    for (const auto& name : names)
        for (const auto& [table, records] : sources.Tables()) {
            // A name that ends in an underscore stands for a family of tables: eventScene_7 is cut
            // to eventScene_ and matches. A table without an underscore is cut to nothing, as npos
            // + 1 is 0, and has to match as a whole.
            if (table.substr(0, table.find('_') + 1) != name.table && table != name.table) continue;
            for (const auto& found : records.select_nodes(name.path)) {
                const std::string value = found.node().attribute(name.attribute).value();
                const std::string path = name.folder + value + name.ending;
                const packer::Place place = sources.PlaceOf(found.node(), name.attribute);
                // An empty or absent attribute names nothing, so nothing has to be there.
                EXPECT_TRUE(value.empty() || engine::Resources::Current().Load(path))
                    << place.file << ":" << place.line << ": there is no " << path;
            }
        }
}

}  // namespace floors_test
