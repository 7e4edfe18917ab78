#pragma once

#include <string>
#include <string_view>

#include "engine/ui/Layout.h"

class EquippableItemDescriptor;

// Writes about an item, line by line, into the grid of a scroll view. The cells are 600 wide and HEIGHT high; their
// templates lie in Prefab/UI/ItemPopup. The item sheet and the workshop's page of a recipe are written with it.
class ItemSheetCells {
public:
    static constexpr float HEIGHT = 32;

    explicit ItemSheetCells(ui::Grid& grid) : _grid(grid) {}

    void Clear();
    engine::Object* AddCell(std::string_view name);  // of the template of that name; none when it is missing
    void AddTitleCell(std::string_view text) { AddText("TitleCell", text); }
    void AddLabelCell(std::string_view text);  // and empty ones, for the room that a longer text takes
    void AddDescCell(std::string_view text) { AddText("DescCell", text); }
    void AddSeparateCell() { AddCell("SeparateCell"); }

    // That text as the title over the numbers of a piece that is yet to be rolled, with how many options there will be.
    static std::string StatTitle(const char* key, const EquippableItemDescriptor& desc);

private:
    float AddText(std::string_view name, std::string_view text);  // gives the height of the text

    ui::Grid& _grid;
};
