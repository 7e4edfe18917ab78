#pragma once

#include <array>
#include <map>
#include <vector>

#include "actors/ActorManager.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/ui/Controls.h"

class Actor;
class BlockDescriptor;
class BlockTile;

// The designer's tool for what stands in the blocks of a dungeon: it shows one block with the actors of the chosen
// templates, lets the mouse place, turn and remove them, and writes the dungeon's templates as XML.
//
// MapEditor.cpp has the actors and their way into the templates, MapEditorPanel.cpp the lists and buttons,
// MapEditorViewport.cpp the camera and the mouse.
class MapEditor final : public ActorManager {
public:
    // The four kinds of templates.
    MEMBER_ENUM(CategoryMode, int, NONE = 0, PROP, UNIT, TREASURE, GIMMICK)

    void Sync();  // what stands on the block goes into the chosen templates,
    void Save();  // and the dungeon's templates into their file, if they have changed; other work in that file is kept

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    using enum CategoryMode;
    static constexpr float CAMERA_ZOOM_DEFAULT = 28;
    static constexpr int PANEL_HEIGHT = 720;
    static constexpr float FAILURE_SHOWN = 6;  // seconds

    // An entry whose record the tables lack has no actor, but keeps its place in the template.
    struct Placed {
        ActorLocation entry;
        engine::Ref<Actor> actor;
    };
    // All that the editor has of one kind.
    struct Layer {
        CategoryMode kind;
        std::string name;    // as in the names of its controls
        int templateId = 0;  // the chosen one; with none, its actors are never written
        std::vector<Placed> placed;
        std::vector<engine::Ref<ui::PopupList>> palettes;

        std::string LowerName() const { return static_cast<char>(std::tolower(name[0])) + name.substr(1); }
    };
    Layer& LayerOf(CategoryMode kind) { return _layers[static_cast<int>(kind) - 1]; }

    // Calls `use` with the current block's templates of a kind, and the member in which they have their entries.
    void WithTemplates(CategoryMode kind, const auto& use) const {
        if (kind == CategoryMode::PROP) use(_currentTemplate->_props, &BlockPropTemplateDescriptor::Props);
        if (kind == CategoryMode::UNIT) use(_currentTemplate->_units, &BlockUnitTemplateDescriptor::Units);
        if (kind == CategoryMode::TREASURE)
            use(_currentTemplate->_treasures, &BlockTreasureTemplateDescriptor::Treasures);
        if (kind == CategoryMode::GIMMICK) use(_currentTemplate->_gimmicks, &BlockGimmickTemplateDescriptor::Gimmicks);
    }
    struct Group {
        std::vector<int>* category = nullptr;  // none: there is no such template
        std::vector<ActorLocation>* entries = nullptr;
    };
    Group FindTemplate(CategoryMode kind, int id) const;

    // Of a dungeon that has been chosen: its templates as they were loaded or last saved, and the file that was
    // written.
    struct Known {
        std::string work, file;
    };
    std::string Work() const;

    // The actors
    Actor* Add(CategoryMode kind, ActorLocation entry);
    Actor* AddProp(const ActorLocation& entry);
    Actor* AddUnit(const ActorLocation& entry);
    Actor* AddGimmick(const ActorLocation& entry);
    template <class T>
    T& Create(const char* path);
    Actor* Stand(Actor& actor, const ActorLocation& entry);
    void Discard(const Placed& placed);
    void ClearActors(CategoryMode kind);
    void Clear();  // the block as well
    void UpdateSelectedActor(const Actor* target);

    // The panel
    void FitPanels();
    ui::PopupList& Combo(const std::string& name) const;
    ui::PopupList& TemplateCombo(const Layer& layer) const { return Combo(layer.name + "Template"); }
    void FillPalettes();
    void OnDungeonComboChanged();
    void OnBlockComboChanged();
    void BuildBlock(const BlockDescriptor& block, int x, int y);
    void ListTemplates(Layer& layer);
    void OnTemplateComboChanged(Layer& layer);
    void OnClickNewButton(Layer& layer);
    void OnClickSaveButton();
    void OnClickDeleteButton();
    void OnSubmitCategoryInput();
    bool ReadCategory();
    void ShowCategory(const Layer& layer);
    void EnablePalettes(const Layer& layer, bool enable);
    void EnableTeams(bool enable);
    void OnPaletteChanged(const Layer& layer, const ui::PopupList& palette);
    struct Choice {
        CategoryMode kind = NONE;
        int id = 0;  // of the record that a click places; 0: none
        ActorTeam team = ActorTeam::NONE;
    };
    Choice ChosenActor() const;

    // The viewport
    void PlaceCamera();
    BlockTile* Hover();  // the tile under the pointer, if any
    void PlaceOrTurn(GridCell cell);
    void RemoveAt(GridCell cell);
    void Pan();
    void ColorTiles(const BlockTile* hovered);
    void OnClickRotationButton();
    void OnClickHideButton();
    void OnClickGridButton();

    std::array<Layer, 4> _layers{{{PROP, "Prop"}, {UNIT, "Unit"}, {TREASURE, "Treasure"}, {GIMMICK, "Gimmick"}}};
    BlockTemplateDescriptor* _currentTemplate = nullptr;  // in the table store
    std::string _templateFile;
    std::map<int, Known> _known;
    CategoryMode _categoryMode = NONE;  // whose template's categories the input field has; that one can be deleted

    engine::Ref<engine::Object> _mapEditorUI, _mainCamera, _pointLightObj, _dirLightObj;
    engine::Ref<ui::InputField> _categoryInput;
    engine::Ref<BlockTile> _lastBlockTile;
    int _mainCameraRotation = 0;  // in quarters
    vec3 _targetPosition{0};
};
