/*
 * Fills a grid with the rows of an item sheet, each made from a prefab under the grid's host,
 * where the height that AddText measures tells AddLabelCell how many blank rows must follow a long
 * text.
 */
#include "screens/items/sheet/ItemSheetCells.h"

#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"

void ItemSheetCells::Clear() { _grid.Host().DestroyChildren(); }

engine::Object* ItemSheetCells::AddCell(std::string_view name) {
    engine::Object* cell = ResourceManager::Create("Prefab/UI/ItemPopup/" + std::string(name), &_grid.Host());
    if (cell) _grid.AddChild(*cell);
    return cell;
}

void ItemSheetCells::AddLabelCell(std::string_view text) {
    // A text 80 high gets two empty cells, at 80 and at 48, and the loop stops at 16; a missing
    // template gives 0 and no empty cells.
    for (float height = AddText("LabelCell", text); height > HEIGHT; height -= HEIGHT) AddCell("LabelCell");
}

std::string ItemSheetCells::StatTitle(const char* key, const EquippableItemDescriptor& desc) {
    int min = 0, max = 0;
    desc.GetPassiveOptionInfo(min, max);
    const std::string title = engine::Localized(key);
    if (max == 0) return title;
    // Equal bounds give one number, as in 3; 1 and 3 give 1~3.
    const std::string count = (min == max ? "" : std::to_string(min) + "~") + std::to_string(max);
    return title + " (" + StringHelper::Replace(engine::Localized("RANDOM_OPTION"), "@1", count) + ")";
}

float ItemSheetCells::AddText(std::string_view name, std::string_view text) {
    engine::Object* cell = AddCell(name);
    if (!cell) return 0;
    auto& label = cell->Part<ui::Label>("Label");
    label.SetText(text);
    return label.Height();
}
