#pragma once

#include <vector>

#include "core/OrderedMap.h"
#include "data/GridCell.h"
#include "data/store/RecordXml.h"

// A shape of cells around an actor, of which a set forms the area that a skill may aim at, hits or moves along.
class SkillAreaDescriptor {
public:
    MEMBER_ENUM(AreaType, int, NONE = 0, SELF, LINE, SQUARE, TRIANGLE, MULTILINE, HALF_SQUARE)

    SkillAreaDescriptor() = default;
    explicit SkillAreaDescriptor(const XmlElement& element);
    static OrderedMap<int, std::vector<SkillAreaDescriptor>> Parse(std::string_view text);  // by the set's id

    // The cells of the shapes, in the order in which a skill meets them. The caster covers width times height cells, of
    // which the basis is the lowest on the left. The map isn't asked: cells may lie outside of it.
    using Cells = std::vector<GridCell>;
    static Cells GetSelf(GridCell basis, int width, int height);
    // The side that faces the direction, moved away by the distance; for a diagonal a corner with two arms. The flags
    // leave the ends on the left and right hand alone.
    static Cells GetLinear(GridCell basis, Direction dir, int distance, int width, int height, bool leftOnly,
                           bool rightOnly);
    // A cone from the basis.
    static Cells GetTriangle(GridCell basis, Direction dir, int distance);
    // The half that faces the direction of the outline at the distance.
    static Cells GetHalfSquare(GridCell basis, Direction dir, int distance, int width, int height);
    // As GetLinear, but a cell longer at each end.
    static Cells GetMultiline(GridCell basis, Direction dir, int distance, int width, int height);

    int _id = 0;
    AreaType _areaType = AreaType::NONE;
    Direction _dir = Direction::NONE;
    int _dis = 0;
    bool _leftOnly = false, _rightOnly = false;
};
