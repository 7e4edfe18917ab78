/*
 * Fills the editor's lists from the tables and turns the designer's choices into what stands on
 * the block. Choices run down a chain: a dungeon fills the block list, a block builds its tiles
 * and fills the four template lists, and a template brings in its actors. Each of these handlers
 * calls Sync() first, while templateId and _currentTemplate still name what was chosen before. A
 * templateId of 0 shields a template from its layer, since Sync() skips it. The palettes stand
 * apart from the chain and hold the record that the next click places.
 */
#include "core/ResourceManager.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/Screen.h"
#include "engine/base/Log.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "stage/map/Block.h"
#include "tools/mapeditor/MapEditor.h"

// The first item of every list is its header, and stands for no choice. Setting a list runs its handler at once: that
// is how one choice takes back those that depend on it.

namespace {

using ui::PopupList;

// The header's "0" agrees with ChosenId(), which gives 0 for it.
void Begin(PopupList& list, std::string header) {
    list.ClearItems();
    list.AddItem(std::move(header), "0");
}
void Offer(PopupList& list, std::string text, int id) { list.AddItem(std::move(text), std::to_string(id)); }
// Reads back the decimal id that Offer() stored. A list without a choice gives 0 and isn't parsed.
int ChosenId(const PopupList& list) { return list.Index() > 0 ? std::stoi(list.Data()) : 0; }
void TakeBack(PopupList& list) {
    // A list already at its header is left alone, so its handler doesn't run for nothing. That
    // also ends the mutual calls between lists that take each other back.
    if (list.Index() > 0) list.SetIndex(0);
}

void LogCall(const std::string& handler) { engine::log::Info(handler + "() called."); }

struct PropPalette {
    const char *combo, *header;
    // firstId belongs to the range, endId doesn't: 100299999 is offered in PropCombo1, 100300000
    // is not.
    int firstId, endId;
};
constexpr PropPalette PROP_PALETTES[] = {{"PropCombo1", "MINE", 100200001, 100300000},
                                         {"PropCombo2", "FOREST", 100400001, 100500000},
                                         {"PropCombo3", "NEWFOREST", 100500001, 100700000}};

}  // namespace

// The panel isn't below the editor, so it can't reach the handlers by their names.
void MapEditor::OnStart() {
    const auto onClick = [this](const std::string& button, auto handler) {
        _mapEditorUI->Part<ui::Button>(button + "Button").clicked.Add(engine::Bind(this, handler));
    };
    onClick("Save", &MapEditor::OnClickSaveButton);
    onClick("Delete", &MapEditor::OnClickDeleteButton);
    onClick("Rotation", &MapEditor::OnClickRotationButton);
    onClick("Hide", &MapEditor::OnClickHideButton);
    onClick("Grid", &MapEditor::OnClickGridButton);
    _categoryInput->submitted.Add(engine::Bind(this, [this](ui::InputField&) { OnSubmitCategoryInput(); }));

    // Must come before the loop, which hooks up the palettes that this call puts into the layers.
    FillPalettes();
    for (Layer& layer : _layers) {
        // The reference to the layer lasts as long as the editor, because _layers is an array
        // inside it and never moves its elements.
        onClick("New" + layer.name, [this, &layer] { OnClickNewButton(layer); });
        TemplateCombo(layer).changed.Add(engine::Bind(this, [this, &layer] { OnTemplateComboChanged(layer); }));
        for (PopupList* palette : layer.palettes)
            palette->changed.Add(engine::Bind(this, [this, &layer, palette] { OnPaletteChanged(layer, *palette); }));
    }
    Combo("Block").changed.Add(engine::Bind(this, &MapEditor::OnBlockComboChanged));

    PopupList& dungeons = Combo("Dungeon");
    Begin(dungeons, "DUNGEON");
    for (const auto& [id, dungeon] : TableManager::Instance().World()._dungeons) Offer(dungeons, dungeon._name, id);
    dungeons.changed.Add(engine::Bind(this, &MapEditor::OnDungeonComboChanged));
    // Runs the handler, which resets the block list, which in turn resets the template lists. So
    // the editor starts with nothing chosen, and the handlers further down the chain have to be
    // hooked up before this line.
    dungeons.SetIndex(0);
}

// As high as ever, and as wide as the window.
void MapEditor::FitPanels() {
    const engine::Screen& screen = engine::Screen::Current();
    auto& root = *_manager->UIRoot()->Get<ui::Root>();
    // A window of 1920 by 1080 gives 720 * 1920 / 1080 = 1280.
    const int width = PANEL_HEIGHT * screen.Width() / screen.Height();
    if (root.Width() != width || root.Height() != PANEL_HEIGHT) root.SetSize(width, PANEL_HEIGHT);
}

// "Block" finds "BlockCombo", and the template list of the Prop layer is "PropTemplateCombo". The
// prop palettes have a number at the end, so they are looked up by their full names.
PopupList& MapEditor::Combo(const std::string& name) const { return _mapEditorUI->Part<PopupList>(name + "Combo"); }

// Meant to run once, as it appends to each layer's palettes.
void MapEditor::FillPalettes() {
    using Type = ActorDescriptor::ActorType;
    const TableManager& tables = TableManager::Instance();
    const auto fill = [this](CategoryMode kind, PopupList& list, std::string header, const auto& records, auto fits) {
        LayerOf(kind).palettes.emplace_back(&list);
        Begin(list, std::move(header));
        for (const auto& [id, record] : records)
            if (fits(record)) Offer(list, record._name, id);
    };
    for (const PropPalette& palette : PROP_PALETTES) {
        const auto fits = [&](const ActorDescriptor& prop) {
            return prop._id >= palette.firstId && prop._id < palette.endId &&
                   (prop._type == Type::PROP || prop._type == Type::TRAP || prop._type == Type::PORTAL);
        };
        fill(PROP, _mapEditorUI->Part<PopupList>(palette.combo), palette.header, tables.Props(), fits);
    }
    const auto any = [](const ActorDescriptor&) { return true; };
    // Treasures come from the same table as props and are told apart by type alone, without a
    // range of ids.
    const auto isTreasure = [](const ActorDescriptor& prop) {
        return prop._type == Type::TREASURE_BOX || prop._type == Type::CRYSTAL_BOX;
    };
    fill(UNIT, Combo("Unit"), "UNIT", tables.MonsterData(), any);
    fill(TREASURE, Combo("Treasure"), "TREASURE", tables.Props(), isTreasure);
    fill(GIMMICK, Combo("Gimmick"), "GIMMICK", tables.GimmickData(), any);

    // The team list isn't among the palettes: it adds to the choice of a unit and must not take
    // that back.
    Begin(Combo("UnitTeam"), "UNIT TEAM");
    for (const ActorTeam team : {ActorTeam::NONE, ActorTeam::PLAYER, ActorTeam::ENEMY, ActorTeam::NEUTRAL})
        Offer(Combo("UnitTeam"), EnumName(team), static_cast<int>(team));
}

// The dungeon and the block

void MapEditor::OnDungeonComboChanged() {
    LogCall("OnDungeonComboChanged");
    // Both work on the old dungeon, so they come before _desc changes.
    Sync();
    Save();

    TableManager& tables = TableManager::Instance();
    _desc = tables.World()._dungeons.Find(ChosenId(Combo("Dungeon")));
    _templateFile = _desc ? "blockTemplate_" + std::to_string(_desc->_id) + ".xml" : "";
    _mapEditorUI->Part<ui::Label>("TemplateFileLabel").SetText(_templateFile);

    PopupList& blocks = Combo("Block");
    Begin(blocks, "BLOCK");
    if (_desc) {
        tables.LoadBlockTemplateXml(_desc->_id, false);
        // Taken right after loading, as the baseline for Save(). try_emplace leaves the record of
        // an earlier visit as it is; a fresh one would forget the text last written, and the next
        // save would keep a copy of the editor's own file.
        _known.try_emplace(_desc->_id, Known{.work = Work()});
        for (const auto& [id, block] : tables.Blocks())
            if (block._preset == _desc->_preset && block._type != BlockDescriptor::BlockType::NONE)
                Offer(blocks, block._name, id);
    }
    // The header counts as an item, so one item means there is no block to choose.
    blocks.SetEnabled(blocks.ItemCount() > 1);
    blocks.SetIndex(0);
}

void MapEditor::OnBlockComboChanged() {
    LogCall("OnBlockComboChanged");
    Sync();
    Clear();
    // Has to happen before _currentTemplate changes. ListTemplates() below leads to another
    // Sync(), which would otherwise write the emptied layers into templates of the new block that
    // have the same ids.
    for (Layer& layer : _layers) layer.templateId = 0;

    TableManager& tables = TableManager::Instance();
    const BlockDescriptor* block = tables.FindBlock(ChosenId(Combo("Block")));
    if (block && block->_type == BlockDescriptor::BlockType::ROOMSET) {
        for (int i = 0; i < std::ssize(block->_idSet); ++i) {
            // The ids run row by row from the highest row down. In a set 3 wide and 2 high, index
            // 0 is column 0, row 1, and index 4 is column 1, row 0; with members of 10 by 8 cells,
            // the latter starts at (10, 0).
            const int column = i % block->_width, row = block->_height - 1 - i / block->_width;
            // An id without a record leaves a gap; the others keep their places.
            if (const BlockDescriptor* member = tables.FindBlock(block->_idSet[i]))
                BuildBlock(*member, column * member->_width, row * member->_height);
        }
    } else if (block) {
        BuildBlock(*block, 0, 0);
    }

    _currentTemplate = block ? tables.GetBlockTemplate(_desc->_id, block->_id) : nullptr;
    for (Layer& layer : _layers) {
        ListTemplates(layer);
        _mapEditorUI->Part<ui::Button>("New" + layer.name + "Button").SetEnabled(_currentTemplate);
    }
    _mapEditorUI->Part<ui::Button>("DeleteButton").SetEnabled(_currentTemplate);
}

void MapEditor::BuildBlock(const BlockDescriptor& block, int x, int y) {
    engine::Object& object = *ResourceManager::Create("Prefab/Block", &Part("Map"));
    // Each call overwrites the target, so after a room set it is that of the member built last.
    _targetPosition = StageInstance::GetActorPosition(x, y, block._width, block._height);
    object.SetLocalPosition(_targetPosition);
    object.SetLocalAngles({0, 180, 0});
    object.Get<Block>()->Setup({.desc = &block, .x = x, .y = y, .makeTiles = true});
}

// The templates

void MapEditor::ListTemplates(Layer& layer) {
    std::vector<int> ids;
    if (_currentTemplate) {
        WithTemplates(layer.kind, [&](const auto& groups, auto) {
            for (const auto& [id, group] : groups) ids.push_back(id);
        });
    }
    // Props keep the order of the table store; the other kinds are sorted by id.
    if (layer.kind != PROP) std::ranges::sort(ids);
    PopupList& list = TemplateCombo(layer);
    Begin(list, EnumName(layer.kind) + "_TEMPLATE");
    for (const int id : ids) Offer(list, std::to_string(id), id);
    list.SetEnabled(!ids.empty());
    // Runs OnTemplateComboChanged(), so listing the templates also takes back the layer's choice.
    list.SetIndex(0);
}

void MapEditor::OnTemplateComboChanged(Layer& layer) {
    LogCall("On" + layer.name + "TemplateComboChanged");
    UpdateSelectedActor(nullptr);
    // The list already shows the new choice, and only templateId still names the old template. So
    // the actors and the typed categories are brought in before it is set to 0 and the input field
    // is hidden.
    Sync();
    layer.templateId = 0;
    if (_categoryMode == layer.kind) {
        _categoryMode = NONE;
        _categoryInput->Host().SetActive(false);
    }
    const int id = ChosenId(TemplateCombo(layer));
    EnablePalettes(layer, id != 0);
    // The actors stay on the block to be looked at, but with templateId at 0 they are no longer
    // written.
    if (id == 0) return;

    // Props go with anything; of the others, one kind at a time is edited.
    if (layer.kind != PROP) {
        // Runs the other layers' handlers inside this one. They call Sync(), set their own
        // templateId to 0 and return at the check above; this layer is skipped meanwhile, its
        // templateId being 0 already.
        for (const Layer& other : _layers)
            if (other.kind != PROP && &other != &layer) TakeBack(TemplateCombo(other));
    }
    ClearActors(layer.kind);
    // Choosing units also removes the treasures left standing; otherwise a kind clears only its
    // own actors.
    if (layer.kind == UNIT) ClearActors(TREASURE);

    const Group group = FindTemplate(layer.kind, id);
    if (!group.entries) return;
    // Set only now that the old actors are gone. Until the loop ends nothing may call Sync(),
    // which would clear the very entries that are being read.
    layer.templateId = id;
    ShowCategory(layer);
    for (const ActorLocation& entry : *group.entries) Add(layer.kind, entry);
}

void MapEditor::OnClickNewButton(Layer& layer) {
    LogCall("OnClickNew" + layer.name + "Button");
    if (!_currentTemplate) return;
    // In the order of _layers, because the layer's position in that array picks the function. The
    // layer must be an element of it.
    constexpr std::array finders{&TableManager::FindUsablePropTemplateId, &TableManager::FindUsableUnitTemplateId,
                                 &TableManager::FindUsableTreasureTemplateId,
                                 &TableManager::FindUsableGimmickTemplateId};
    const int id = (TableManager::Instance().*finders[&layer - _layers.data()])(_desc->_id, _currentTemplate->_id);
    // No id is free.
    if (id == 0) return;
    // The index operator makes the new, empty group, which still needs its own id filled in.
    WithTemplates(layer.kind, [id](auto& groups, auto) { groups[id].Id = id; });
    PopupList& list = TemplateCombo(layer);
    Offer(list, std::to_string(id), id);
    list.SetEnabled(true);
    // The new item is the last one: a header and two templates make four items with it, so index
    // 3. Choosing it runs the handler, which saves the old template's actors into the store and
    // opens the empty one.
    list.SetIndex(list.ItemCount() - 1);
}

void MapEditor::OnClickSaveButton() {
    LogCall("OnClickSaveButton");
    Sync();
    Save();
}

void MapEditor::OnClickDeleteButton() {
    LogCall("OnClickDeleteButton");
    // The template whose categories are shown is the one deleted. With a prop template chosen
    // first and a unit template after it, that is the unit template; afterwards the mode is NONE,
    // and the prop template must be chosen again before it can be deleted.
    if (_categoryMode == NONE) return;
    Layer& layer = LayerOf(_categoryMode);
    ClearActors(layer.kind);
    // templateId becomes 0 in the same step, so the Sync() that ListTemplates() leads to finds
    // nothing to write. The handler it runs also hides the input field.
    WithTemplates(layer.kind, [&](auto& groups, auto) { groups.Remove(std::exchange(layer.templateId, 0)); });
    ListTemplates(layer);
}

void MapEditor::OnSubmitCategoryInput() {
    engine::log::Info("OnSubmitCategoryInput() called. value=" + _categoryInput->Text());
    if (ReadCategory()) engine::log::Info("SUCCESS. (" + LayerOf(_categoryMode).LowerName() + ")");
}

// What can't be read leaves the field, which shows what will be saved.
bool MapEditor::ReadCategory() {
    // False means either that no template's categories are shown or that the text was refused.
    if (_categoryMode == NONE || !_categoryInput) return false;
    const Layer& layer = LayerOf(_categoryMode);
    std::vector<int>* category = FindTemplate(layer.kind, layer.templateId).category;
    if (!category) return false;
    const std::string& text = _categoryInput->Text();
    // The assignment happens only after parsing has succeeded, so a refused text leaves the old
    // categories in place.
    if (engine::log::Guarded("category", [&] { *category = StringHelper::ParseIntList(text, ','); })) return true;
    // Shown before ShowCategory() puts the old categories back into the field, so the message can
    // quote what was typed.
    if (_manager) _manager->ShowMessage("Categories are whole numbers, not \"" + text + "\".");
    ShowCategory(layer);
    return false;
}

// The layer's templateId must name an existing template, as the result of FindTemplate() isn't
// checked. Both callers have made sure of it.
void MapEditor::ShowCategory(const Layer& layer) {
    _categoryMode = layer.kind;
    _categoryInput->Host().SetActive(true);
    _categoryInput->SetText(StringHelper::MakeListString(*FindTemplate(layer.kind, layer.templateId).category, ','));
    _categoryInput->Part<ui::Label>("CategoryLabel").SetText("Category (" + layer.name + ")");
}

// The palettes

void MapEditor::EnablePalettes(const Layer& layer, bool enable) {
    for (PopupList* palette : layer.palettes) palette->SetEnabled(enable);
    // A team needs a chosen unit as well as an open unit template.
    if (layer.kind == UNIT) EnableTeams(enable && Combo("Unit").Index() > 0);
}

void MapEditor::EnableTeams(bool enable) {
    Combo("UnitTeam").SetEnabled(enable);
    // A disabled list must not keep a choice, because ChosenActor() reads it for any kind of
    // record.
    if (!enable) TakeBack(Combo("UnitTeam"));
}

// One palette at a time has a choice.
void MapEditor::OnPaletteChanged(const Layer& layer, const PopupList& palette) {
    UpdateSelectedActor(nullptr);
    if (layer.kind == UNIT) EnableTeams(palette.Index() > 0);
    if (palette.Index() > 0) {
        // Taking back a palette runs this handler for it with index 0, so that call doesn't reach
        // this loop. If it was the unit palette, the call also disables the teams: choosing a prop
        // drops both unit and team.
        for (const Layer& any : _layers)
            for (PopupList* other : any.palettes)
                if (other != &palette) TakeBack(*other);
    }
}

// Takes the first palette with a choice, which is the only one as OnPaletteChanged() takes back
// the rest. With none, the kind is NONE and the id 0.
MapEditor::Choice MapEditor::ChosenActor() const {
    for (const Layer& layer : _layers)
        for (const PopupList* palette : layer.palettes)
            if (const int id = ChosenId(*palette))
                return {layer.kind, id, static_cast<ActorTeam>(ChosenId(Combo("UnitTeam")))};
    return {};
}
