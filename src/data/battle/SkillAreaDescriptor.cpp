/*
 * Reads sets of area shapes from XML and computes the grid cells that each kind of shape covers.
 * The cell functions are static and keep no state: they turn the direction into a step through
 * STEPS, and those that respect the footprint grow it by the distance into a Box whose edges they
 * walk. x grows to the right and y towards the top. Except for GetSelf, they return no cells when
 * the direction is not one of the eight.
 */
#include "data/battle/SkillAreaDescriptor.h"

#include "data/store/XmlTable.h"

SkillAreaDescriptor::SkillAreaDescriptor(const XmlElement& element) {
    RecordXml xml(element);
    xml("id", _id)("areaType", _areaType)("dir", _dir)("dis", _dis)("leftOnly", _leftOnly)("rightOnly", _rightOnly);
}

OrderedMap<int, std::vector<SkillAreaDescriptor>> SkillAreaDescriptor::Parse(std::string_view text) {
    OrderedMap<int, std::vector<SkillAreaDescriptor>> sets;
    const XmlDocument document = ParseTable(text);
    for (const XmlElement& element : RecordXml(document->document_element()).Children()) {
        RecordXml xml(element);
        int id = 0;
        xml("id", id);
        const auto shapes = xml.Children();
        // The range builds one shape from each child element and keeps document order, which
        // matters because SkillDescriptor::GetTargetAreaDistance reads the first shape only.
        sets.Add(id, {shapes.begin(), shapes.end()});
    }
    return sets;
}

namespace {

using Cells = SkillAreaDescriptor::Cells;

// One cell in each direction.
constexpr GridCell STEPS[] = {{0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}, {-1, 1}};

// Guards the lookup in STEPS: the directions must run clockwise from TOP as 0, with NONE right
// behind the eight.
bool IsWay(Direction dir) { return Direction::TOP <= dir && dir < Direction::NONE; }

// The cells from one corner to the other.
struct Box {
    // Both corners are inclusive, hence the -1 below: a footprint of 2 by 2 at (5, 5) with
    // distance 1 gives left 4, bottom 4, right 7 and top 7.
    int left, bottom, right, top;
    Box(GridCell basis, int width, int height, int distance)
        : left(basis.x - distance),
          bottom(basis.y - distance),
          right(basis.x + width - 1 + distance),
          top(basis.y + height - 1 + distance) {}

    int Side(int stepX) const { return stepX > 0 ? right : left; }
    int Row(int stepY) const { return stepY > 0 ? top : bottom; }
};

}  // namespace

Cells SkillAreaDescriptor::GetSelf(GridCell basis, int width, int height) {
    Cells cells;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) cells.push_back({basis.x + x, basis.y + y});
    return cells;
}

Cells SkillAreaDescriptor::GetLinear(GridCell basis, Direction dir, int distance, int width, int height, bool leftOnly,
                                     bool rightOnly) {
    if (!IsWay(dir)) return {};
    const auto [dx, dy] = STEPS[static_cast<int>(dir)];
    const Box box(basis, width, height, distance);
    // On an axis without a step the line starts at the basis. For 2 by 2 at (5, 5), distance 1,
    // TOP starts at (5, 7) and covers (5, 7) and (6, 7).
    const GridCell start{dx ? box.Side(dx) : basis.x, dy ? box.Row(dy) : basis.y};
    // A caster of one cell has no separate ends, so the flags make no difference.
    if (width == 1 && height == 1) return {start};

    const bool all = !leftOnly && !rightOnly;
    Cells cells;
    if (dx && dy) {
        // Towards the top right or the bottom left, the arm to the side is the one on the left hand.
        const bool sideways = all || (dx == dy ? leftOnly : rightOnly),
                   upright = all || (dx == dy ? rightOnly : leftOnly);
        // The corner belongs to neither hand and is left out when a flag is set. Towards the top
        // right, 2 by 2 at (5, 5) with distance 1 gives (7, 7), (6, 7) and (7, 6); with leftOnly
        // just (6, 7).
        if (all) cells.push_back(start);
        for (int k = 1; k < width; ++k) {
            if (sideways) cells.push_back({start.x - dx * k, start.y});
            if (upright) cells.push_back({start.x, start.y - dy * k});
        }
        return cells;
    }
    // Towards the top or the left, the line begins on the left hand.
    const bool first = dy > 0 || dx < 0 ? leftOnly : rightOnly, last = dy > 0 || dx < 0 ? rightOnly : leftOnly;
    // Cells run to the right or upwards from the start, so which hand comes first depends on the
    // direction. Facing right, the last cell is the top one, on the left hand.
    const int count = dy ? width : height;
    for (int i = 0; i < count; ++i) {
        if (all || (first && i == 0) || (last && i == count - 1)) {
            cells.push_back(dy ? GridCell{start.x + i, start.y} : GridCell{start.x, start.y + i});
        }
    }
    return cells;
}

Cells SkillAreaDescriptor::GetTriangle(GridCell basis, Direction dir, int distance) {
    if (!IsWay(dir)) return {};
    const auto [dx, dy] = STEPS[static_cast<int>(dir)];
    Cells cells;
    if (dx && dy) {
        // Rows shrink by one as k grows: distance 2 gives 3, 2 and 1 cells. Distance 0 still gives
        // the one diagonal neighbour, whereas the straight cone below gives none.
        for (int k = 1; k <= distance + 1; ++k)
            for (int m = distance + 2 - k; m >= 1; --m) cells.push_back({basis.x + dx * k, basis.y + dy * m});
        return cells;
    }
    // Each step away widens the row by one cell on both sides: distance 2 gives 1 and then 3
    // cells.
    for (int k = 1; k <= distance; ++k) {
        for (int j = 1 - k; j < k; ++j) {
            cells.push_back(dy ? GridCell{basis.x + j, basis.y + dy * k} : GridCell{basis.x + dx * k, basis.y + j});
        }
    }
    return cells;
}

Cells SkillAreaDescriptor::GetHalfSquare(GridCell basis, Direction dir, int distance, int width, int height) {
    if (!IsWay(dir) || distance < 1) return {};
    const auto [dx, dy] = STEPS[static_cast<int>(dir)];
    const Box box(basis, width, height, distance);
    // Facing straight, the two sides reach back along the footprint.
    Box half = box;
    // Only the side behind the caster is cut off; a diagonal keeps the whole box, and the test
    // below picks its two edges.
    if (dir == Direction::TOP) half.bottom = basis.y;
    if (dir == Direction::RIGHT) half.left = basis.x;
    if (dir == Direction::BOTTOM) half.top = basis.y + height - 1;
    if (dir == Direction::LEFT) half.right = basis.x + width - 1;

    Cells cells;
    for (int y = half.bottom; y <= half.top; ++y) {
        for (int x = half.left; x <= half.right; ++x) {
            // Comparing with box instead of half keeps the cut from counting as outline. A step of
            // 0 admits both sides: for one cell at (0, 0), TOP and distance 1, the result is (-1,
            // 0), (1, 0) and the three cells of row 1.
            if ((x == box.left && dx <= 0) || (x == box.right && dx >= 0) || (y == box.bottom && dy <= 0) ||
                (y == box.top && dy >= 0)) {
                cells.push_back({x, y});
            }
        }
    }
    return cells;
}

Cells SkillAreaDescriptor::GetMultiline(GridCell basis, Direction dir, int distance, int width, int height) {
    if (!IsWay(dir)) return {};
    const auto [dx, dy] = STEPS[static_cast<int>(dir)];
    const Box box(basis, width, height, distance);
    const int side = box.Side(dx), row = box.Row(dy);
    Cells cells;
    // The arms run to width and height inclusive, one cell further than those of GetLinear. One
    // cell at (0, 0) facing the top right with distance 1 gives (1, 1), (0, 1) and (1, 0).
    if (dx && dy) {
        cells.push_back({side, row});
        for (int k = 1; k <= width; ++k) cells.push_back({side - dx * k, row});
        for (int k = 1; k <= height; ++k) cells.push_back({side, row - dy * k});
    } else if (dy) {
        for (int x = basis.x - 1; x <= basis.x + width; ++x) cells.push_back({x, row});
    } else {
        for (int y = basis.y - 1; y <= basis.y + height; ++y) cells.push_back({side, y});
    }
    return cells;
}
