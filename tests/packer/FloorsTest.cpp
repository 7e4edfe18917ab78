#include <array>
#include <set>
#include <sstream>

#include "data/world/BlockDescriptor.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/files/Resources.h"
#include "packer/Sources.h"
#include "support/FreshWorld.h"

// The floors of the game as their authors drew them: a wrong opening or a chest in a wall shows here, not in a dungeon.
namespace floors_test {

using Shape = BlockPresetDescriptor;
using Cell = std::pair<int, int>;
using Cells = std::set<Cell>;

std::string TextOf(const XmlElement& element) {
    std::ostringstream text;
    element.print(text);
    return text.str();
}

class Floors : public FreshWorld {
protected:
    packer::Mistakes mistakes;
    packer::Sources sources{PROJECT_ROOT "/content/tables", mistakes};
    OrderedMap<int, BlockDescriptor> blocks = BlockDescriptor::Parse(TextOf(sources.Table("Block")));
    std::map<int, int> shapes = BlockDescriptor::PresetDict().Find(1)->_blockDict;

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
            const int column = static_cast<int>(i) % set._width,
                      row = set._height - 1 - static_cast<int>(i) / set._width;
            const int doors = Shape::DOOR_L | Shape::DOOR_R | Shape::DOOR_T | Shape::DOOR_B;
            const auto open =
                std::find_if(shapes.begin(), shapes.end(), [&](auto& s) { return s.second == set._idSet[i]; });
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
        for (std::vector<Cell> open{left.empty() ? Cell{} : *left.begin()}; !open.empty();) {
            const auto [x, y] = open.back();
            open.pop_back();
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
            const Cells floor = record._type == BlockDescriptor::BlockType::ROOMSET ? FloorOfSet(record) : Floor(id);
            const auto check = [&](const char* kind, int group, const std::vector<ActorLocation>& things,
                                   const auto& sizes) {
                Cells taken;
                for (const ActorLocation& thing : things) {
                    const Size size = sizes.at(thing.Id);
                    for (int x = thing.x; x < thing.x + size.width; ++x)
                        for (int y = thing.y; y < thing.y + size.height; ++y) {
                            EXPECT_TRUE(floor.contains({x, y}) && !taken.contains({x, y}))
                                << name << ", block " << id << ", " << kind << " group " << group << ": " << thing.Id
                                << " at " << x << ", " << y;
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
    EXPECT_GT(count, 0);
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
            const XmlElement settings = found.node().parent(), place = settings.parent();
            const XmlElement challenge = challenges.at(found.node().attribute("setId").as_int());
            for (const auto& [blockId, block] : templates) {
                // A room is one block; a road or an islet may be of any of the fifteen shapes.
                const bool isRoad = blockId > 100 && blockId <= 130;
                if (place.attribute("block_id") ? place.attribute("block_id").as_int() != blockId : !isRoad) continue;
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

// Pictures, models, sounds and music that the tables name.
TEST_F(Floors, WhatTheTablesNameIsThere) {
    const struct {
        const char *table, *path, *attribute, *folder, *ending;
    } names[] = {
        {"Block", "blocks/*", "prefab", "Prefab/Block/", ""},
        {"prop", "*", "Prefab", "Prefab/Prop/", ""},
        {"prop", "*", "DestroyPrefab", "Prefab/Destroy/", ""},
        {"gimmickData", "*", "prefab", "Prefab/Prop/", ""},
        {"gimmickData", "*", "destroyPrefab", "Prefab/Destroy/", ""},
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
    };
    for (const auto& name : names)
        for (const auto& found : sources.Table(name.table).select_nodes(name.path)) {
            const std::string value = found.node().attribute(name.attribute).value();
            if (value.empty()) continue;
            const std::string path = name.folder + value + name.ending;
            EXPECT_TRUE(engine::Resources::Current().Load(path)) << path;
        }
}

}  // namespace floors_test
