/*
 * Reads the "Block" table into block records with their grids, and keeps the presets that come
 * with it. Parse reads the presets first if none are known yet, then builds each block from its
 * element. The constructor sizes the grids before anything is read into them, since ReadCells
 * compares the count of numbers with the cells of the grid it gets. A wrong count or an unknown
 * collision code is logged and the block lives on, while a text that is no number ends the parse
 * with a DataError.
 */
#include "data/world/BlockDescriptor.h"

#include "data/GridCell.h"
#include "data/store/XmlTable.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"

namespace {

// Kept by the current Runtime rather than in a static variable, so Parse and PresetDict reach the
// same map.
struct Presets {
    static Presets& Current() { return engine::Runtime::Current().Single<Presets>(); }
    OrderedMap<int, BlockPresetDescriptor> byId;
};

// Fills the grid from the numbers in an element, the top row first. False when there aren't as many as cells: that is
// logged, and the grid stays as it was.
template <class V>
bool ReadCells(const XmlElement& element, Grid<V>& grid, const std::string& complaint) {
    auto parts = StringHelper::Split(RecordXml(element).Element().child_value(), " \t\r\n");
    // Line breaks and indentation put several separators in a row. The empty parts between them
    // would spoil the count below.
    std::erase(parts, std::string_view{});
    if (parts.size() != grid.Cells().size()) {
        engine::log::Error(complaint + std::to_string(parts.size()));
        return false;
    }
    // The text starts with the top row but y counts from the bottom. In a grid 2 wide and 3 high,
    // the first number goes to (0, 2) and the last to (1, 0).
    auto part = parts.begin();
    for (int y = grid.Height() - 1; y >= 0; --y)
        for (int x = 0; x < grid.Width(); ++x, ++part)
            if (!engine::ReadNumber(*part, grid(x, y))) throw DataError("\"" + std::string(*part) + "\" is no number");
    return true;
}

}  // namespace

// The three places for turned blocks must exist before the fields are read, as they are filled by
// index.
BlockDescriptor::BlockDescriptor(const XmlElement& element) : _rotBlockIds(3) {
    RecordXml xml(element);
    xml("id", _id)("name", _name)("type", _type)("width", _width)("height", _height)("preset", _preset);
    xml("showGrid", _showGrid);
    xml("rot90", _rotBlockIds[0])("rot180", _rotBlockIds[1])("rot270", _rotBlockIds[2]);
    // A room set has its size in blocks, so grids of cells made from it would be meaningless;
    // hence the early return.
    if (_type == BlockType::ROOMSET) {
        xml.List("id_set", _idSet, ',');
        return;
    }
    xml("prefab", _prefab);
    _collision = _occlusion = Grid<int>(_width, _height);
    if (const XmlElement collision = xml.Child("collision")) ReadCollision(collision);
    if (const XmlElement heights = xml.Child("heights")) {
        // Sized only when the element stands, so that an empty grid tells that the block gives no
        // heights.
        _heights = Grid<float>(_width, _height);
        ReadCells(heights, _heights, _name + " block parsing is FAILED. heightsArray. Length=");
    }
    if (const XmlElement occlusion = xml.Child("occlusion")) {
        ReadCells(occlusion, _occlusion, _name + " block parsing is FAILED. occlusionArray.Length=");
    }
}

void BlockDescriptor::ReadCollision(const XmlElement& element) {
    std::string type = "simple";
    RecordXml{element}("type", type);
    const int scale = type == "simple" ? 4 : 1;  // in the simple form, a number stands for a square of 4 by 4 cells
    // A simple block of 16 by 12 cells has 4 by 3 codes, so 12 numbers, and cell (5, 9) takes its
    // value from code (1, 2). The division rounds down and the loops run over codes times scale,
    // so they stay within _collision.
    Grid<int> codes(_width / scale, _height / scale);
    if (!ReadCells(element, codes, _name + " block parsing is FAILED. collisionArray.Length=")) return;
    for (int y = 0; y < codes.Height() * scale; ++y) {
        for (int x = 0; x < codes.Width() * scale; ++x) {
            // A reference, so that a bad code is mended in place: the other 15 cells of a simple
            // square then find EMPTY, and the warning comes once.
            int& code = codes(x / scale, y / scale);
            if (code < GridCell::EMPTY || code > GridCell::PASSAGE) {
                // The row in the message counts from the top, as in the text: of 3 rows of codes,
                // row 2 is reported as 0.
                engine::log::Warning(_name + " block parsing is FAILED. occlusion attribute is not valid. (" +
                                     std::to_string(x / scale) + ", " + std::to_string(codes.Height() - 1 - y / scale) +
                                     ").");
                code = GridCell::EMPTY;
            }
            _collision(x, y) = code;
        }
    }
}

OrderedMap<int, BlockDescriptor> BlockDescriptor::Parse(std::string_view text) {
    const XmlDocument document = ParseTable(text);
    const RecordXml root(document->document_element());
    const RecordXml presets(root.Child("presets", Must::Stand)), blocks(root.Child("blocks", Must::Stand));
    auto& known = Presets::Current().byId;
    // Later tables leave the known presets alone, even if they bring others. If the first one had
    // none, the map is still empty and the next table may fill it.
    if (known.empty()) known = ReadRecords<BlockPresetDescriptor>(presets.Children());
    return ReadRecords<BlockDescriptor>(blocks.Children());
}

const OrderedMap<int, BlockPresetDescriptor>& BlockDescriptor::PresetDict() { return Presets::Current().byId; }
