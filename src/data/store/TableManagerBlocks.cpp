/*
 * Keeps block templates in memory under dungeon id and then block id: reads them once for a
 * dungeon, hands them out for lookup and editing, and writes them back. A load with expand also
 * fills the blocks that show another block turned, by copying its props, units and treasures and
 * turning them where their size allows it. Load a dungeon before editing it, because
 * GetBlockTemplate makes the very entry that LoadBlockTemplateXml takes as a sign that nothing is
 * left to read.
 */
#include <cmath>

#include "core/ResourceManager.h"
#include "core/Vector2Extension.h"
#include "data/battle/ActorDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Resources.h"

// What stands in the blocks of each dungeon.

namespace {

constexpr int LAST_AUTHORED_ID = 999;  // groups above are turned copies of others

std::string TemplateName(int dungeonId) { return "blockTemplate_" + std::to_string(dungeonId); }
std::string TemplatePath(int dungeonId) { return std::string(TableManager::TABLE_PATH) + TemplateName(dungeonId); }

using Templates = OrderedMap<int, BlockTemplateDescriptor>;

// The asset is decoded under its bare name, without the path. Parse errors go up to the caller, so
// both callers run this inside Guarded.
Templates ReadTemplates(int dungeonId, const engine::TextAsset& asset) {
    return BlockTemplateDescriptor::Parse(TableManager::LoadTextAsset(TemplateName(dungeonId), asset));
}

// Gives the lowest id from 1 to 999 that no group has: with 1, 2 and 4 taken it's 3. The result is
// 0 when there is no block or all 999 are taken.
template <class Group>
int FirstFreeId(const BlockTemplateDescriptor* block, OrderedMap<int, Group> BlockTemplateDescriptor::*groups) {
    for (int id = 1; block && id <= LAST_AUTHORED_ID; ++id)
        if (!(block->*groups).Has(id)) return id;
    return 0;
}

// Copies what stands in a block into the template of the block that shows it turned by some quarters.
class TurnedCopy {
public:
    TurnedCopy(const BlockDescriptor& block, int quarters) : _block(block), _quarters(quarters) {}

    template <class Group>
    void Add(const OrderedMap<int, Group>& from, OrderedMap<int, Group>& into,
             std::vector<ActorLocation> Group::*entries) const {
        for (const auto& [id, group] : from) {
            // The number of the source block goes in front, so that copies from several blocks can
            // meet in one template: group 7 of block 12 becomes 12007.
            const int copyId = id + _block._id * 1000;
            // Skips groups that are copies themselves, and keeps a group that already has this id.
            if (id > LAST_AUTHORED_ID || into.Has(copyId)) continue;
            Group& copy = into[copyId];
            copy.Id = copyId;
            copy.Category = group.Category;
            for (const ActorLocation& entry : group.*entries) {
                ActorLocation turned{.Id = entry.Id, .x = entry.x, .y = entry.y, .Dir = entry.Dir};
                // A unit without a descriptor is turned as a single cell; a prop or treasure
                // without one is copied as it stands.
                if (std::is_same_v<Group, BlockUnitTemplateDescriptor>)
                    TurnUnit(turned);
                else if (const ActorDescriptor* prop = TableManager::Instance().FindProp(entry.Id))
                    Turn(turned, prop->_width, prop->_height,
                         std::is_same_v<Group, BlockPropTemplateDescriptor> ? "prop" : "treasure");
                (copy.*entries).push_back(turned);
            }
        }
    }

private:
    void TurnUnit(ActorLocation& entry) const {
        const ActorDescriptor* unit = TableManager::Instance().FindUnit(entry.Id);
        if (!unit) engine::log::Warning("unit does NOT EXIST id=" + std::to_string(entry.Id));
        Turn(entry, unit ? unit->_width : 1, unit ? unit->_height : 1, "unit");
    }

    // Only what is as wide as it is high can be turned: nothing else knows which way it lies.
    void Turn(ActorLocation& entry, int width, int height, const std::string& kind) const {
        // A size of 0 counts as 1. An entry refused here is still copied, with its old place and
        // direction.
        if (std::max(width, 1) != std::max(height, 1)) {
            engine::log::Warning("unsupported " + kind + " [width, height] = [" + std::to_string(width) + ", " +
                                 std::to_string(height) + "] id=" + std::to_string(entry.Id));
            return;
        }
        // An entry stands at its lowest corner, and after a turn another corner is the lowest, so
        // two opposite ones are turned and the smaller coordinates taken. In a 10 by 10 block, a
        // half turn of a 2 by 2 prop at (3, 0) gives (6, 9) and (5, 8), so it now stands at (5,
        // 8).
        const int reach = std::max(width, 1) - 1;
        const GridCell corner = Turned(entry.x, entry.y), opposite = Turned(entry.x + reach, entry.y + reach);
        entry.x = std::min(corner.x, opposite.x);
        entry.y = std::min(corner.y, opposite.y);
        entry.Dir = RotateDirectionCW(entry.Dir, 2 * _quarters);
    }

    GridCell Turned(int x, int y) const {
        const vec2 cell =
            TableManager::RotateBlockTemplateEntity(_quarters, x, y, _block._width * 0.5f, _block._height * 0.5f);
        // The turn may leave fractions such as 8.9999, which a plain cast would drop to 8.
        return {static_cast<int>(std::lrint(cell.x)), static_cast<int>(std::lrint(cell.y))};
    }

    const BlockDescriptor& _block;
    int _quarters;
};

// What is added while the walk goes on has ids above lastAuthoredId, so it isn't copied again.
void AddTurnedCopies(int dungeonId, const Templates& templates) {
    TableManager& tables = TableManager::Instance();
    // GetBlockTemplate may add blocks to the very map that is walked here, so the walk relies on
    // OrderedMap keeping iterators and references valid as it grows.
    for (const auto& [blockId, from] : templates) {
        const BlockDescriptor* block = tables.FindBlock(blockId);
        if (!block) continue;
        int quarters = 0;
        // The place in the list is the number of quarters, counted before the check for null so
        // that a 0 keeps its place: in {0, 14}, block 14 is turned by two.
        for (const int turnedId : block->_rotBlockIds) {
            const TurnedCopy copy(*block, ++quarters);
            BlockTemplateDescriptor* into = tables.GetBlockTemplate(dungeonId, turnedId);
            if (!into) continue;
            copy.Add(from._props, into->_props, &BlockPropTemplateDescriptor::Props);
            copy.Add(from._units, into->_units, &BlockUnitTemplateDescriptor::Units);
            copy.Add(from._treasures, into->_treasures, &BlockTreasureTemplateDescriptor::Treasures);
        }
    }
}

}  // namespace

// Adds an empty template when there is none, and the dungeon's entry with it; null only for block
// 0. FindBlockTemplate looks without adding.
BlockTemplateDescriptor* TableManager::GetBlockTemplate(int dungeonId, int blockId) {
    if (blockId == 0) return nullptr;
    BlockTemplateDescriptor& block = BlockTemplates()[dungeonId][blockId];
    block._id = blockId;
    return &block;
}

const BlockTemplateDescriptor* TableManager::FindBlockTemplate(int dungeonId, int blockId) {
    const Templates* templates = BlockTemplates().Find(dungeonId);
    return templates ? templates->Find(blockId) : nullptr;
}

int TableManager::FindUsablePropTemplateId(int dungeonId, int blockId) {
    return FirstFreeId(GetBlockTemplate(dungeonId, blockId), &BlockTemplateDescriptor::_props);
}
int TableManager::FindUsableUnitTemplateId(int dungeonId, int blockId) {
    return FirstFreeId(GetBlockTemplate(dungeonId, blockId), &BlockTemplateDescriptor::_units);
}
int TableManager::FindUsableTreasureTemplateId(int dungeonId, int blockId) {
    return FirstFreeId(GetBlockTemplate(dungeonId, blockId), &BlockTemplateDescriptor::_treasures);
}
int TableManager::FindUsableGimmickTemplateId(int dungeonId, int blockId) {
    return FirstFreeId(GetBlockTemplate(dungeonId, blockId), &BlockTemplateDescriptor::_gimmicks);
}

bool TableManager::LoadBlockTemplateXml(int dungeonId, bool expand) {
    // Returns before expand is looked at: the first load decides whether the dungeon gets turned
    // copies.
    if (BlockTemplates().Has(dungeonId)) return true;
    const std::string path = TemplatePath(dungeonId);
    const auto asset = ResourceManager::Load<engine::TextAsset>(path);
    if (!asset) {
        engine::log::Warning(path + " is NOT EXIST !!");
        return false;
    }
    // ReadTemplates ends before Add begins, so a damaged file leaves no entry and a later call
    // reads it again.
    const auto load = [&] { BlockTemplates().Add(dungeonId, ReadTemplates(dungeonId, *asset)); };
    if (!engine::log::Guarded(path, load)) return false;
    if (expand) AddTurnedCopies(dungeonId, BlockTemplates()[dungeonId]);
    return true;
}

// The cells of a block are numbered from its middle, one way and the other without a zero, so that a turn takes cells
// to cells.
vec2 TableManager::RotateBlockTemplateEntity(int rot, float x, float y, float w, float h) {
    // Here w and h are half the block's size. In a block 10 wide, cells 0 to 9 become -5 to -1 and
    // 1 to 5; a half turn takes cell 3 from -2 to 2, which toCell makes 1 and adding w makes 6.
    const auto fromMiddle = [](float offset) { return offset >= 0 ? offset + 1 : offset; };
    const auto toCell = [](float offset) { return offset >= 0 ? offset - 1 : offset; };
    const vec2 turned = Vector2Extension::Rotate({fromMiddle(x - w), fromMiddle(y - h)}, rot * -90.f);
    return {toCell(turned.x) + w, toCell(turned.y) + h};
}

bool TableManager::SaveBlockTemplateXml(int dungeonId, const std::string& path) {
    const auto* templates = BlockTemplates().Find(dungeonId);
    if (!templates) return false;
    // Templates that couldn't be loaded aren't replaced by the little that was made without them.
    if (const auto asset = ResourceManager::Load<engine::TextAsset>(TemplatePath(dungeonId)))
        if (!engine::log::Guarded(path, [&] { ReadTemplates(dungeonId, *asset); })) return false;
    return engine::WriteFile(path, BlockTemplateDescriptor::Write(*templates));
}
