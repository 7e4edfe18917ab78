/*
 * Keeps the actors on the shown block in step with the templates in the table store, and the
 * templates in step with the dungeon's file. Add() makes an actor and records it with its entry in
 * the layer of its kind; Sync() copies those entries into the chosen templates; Save() writes the
 * templates if their text has changed. Sync() therefore has to run before Save(), and before
 * anything that changes the chosen template or clears a layer.
 */
#include "tools/mapeditor/MapEditor.h"

#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Label.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

using engine::Object;

namespace {

REGISTER_COMPONENT(MapEditor);

// As "file.1", "file.2" …
void KeepCopy(const std::string& file) {
    // Counts up to the first free name: with "file.1" and "file.2" there, the copy is "file.3". If
    // copying fails it throws, which keeps Save() from overwriting the file.
    std::string copy;
    int number = 0;
    do copy = file + "." + std::to_string(++number);
    while (std::filesystem::exists(copy));
    std::filesystem::copy_file(file, copy);
    engine::log::Warning("what stood in that file is kept as " + copy);
}

}  // namespace

void MapEditor::Sync() {
    if (!_currentTemplate) return;
    // Takes in categories that were typed but not submitted.
    ReadCategory();
    for (const Layer& layer : _layers) {
        // A layer without a chosen template finds no entries here, so its actors are left out.
        std::vector<ActorLocation>* entries = FindTemplate(layer.kind, layer.templateId).entries;
        if (!entries) continue;
        // The list is replaced as a whole, which is how removals get through. Only the recorded
        // entries count; the actors aren't asked, so whoever moves or turns one must change its
        // entry as well.
        entries->clear();
        for (const Placed& placed : layer.placed) entries->push_back(placed.entry);
        engine::log::Info(layer.LowerName() + "TemplateId=" + std::to_string(layer.templateId) + " is synched.");
    }
    engine::log::Info("templateId=" + std::to_string(_currentTemplate->_id) + " is synched.");
}

// What was only looked at has an empty template, which is no change.
std::string MapEditor::Work() const {
    // Needs a chosen dungeon; both callers see to that.
    OrderedMap<int, BlockTemplateDescriptor> filled;
    TableManager& tables = TableManager::Instance();
    for (const auto& [id, block] : tables.Blocks()) {
        const BlockTemplateDescriptor* one = tables.FindBlockTemplate(_desc->_id, id);
        if (one && one->_props.size() + one->_units.size() + one->_treasures.size() + one->_gimmicks.size() > 0)
            filled.Add(id, *one);
    }
    return BlockTemplateDescriptor::Write(filled);
}

void MapEditor::Save() {
    const std::filesystem::path& data = engine::Runtime::Current().Settings().data;
    if (!_desc || data.empty()) return;
    // The record is made when the dungeon is chosen; at() would throw without it.
    Known& known = _known.at(_desc->_id);
    std::string work = Work();
    if (work == known.work) return;

    const std::string path = data / "AssetBundle/Root/Table" / _templateFile;
    engine::log::Info(path);
    const bool written = engine::log::Guarded(path, [&] {
        // A file whose text isn't what the editor last wrote holds someone else's work. After
        // loading, no written text is known yet, so the first save of a dungeon keeps a copy of a
        // file that already has content.
        if (std::filesystem::exists(path) && engine::ReadFile(path) != known.file) KeepCopy(path);
        if (!TableManager::Instance().SaveBlockTemplateXml(_desc->_id, path)) throw std::runtime_error("not written");
        // Read back from the disk, so that the next save compares with what really stands there.
        known.file = engine::ReadFile(path);
    });
    // Only a successful save moves the baseline. After a failure the work still differs from it,
    // and the next Save() tries again.
    if (written)
        known.work = std::move(work);
    else if (_manager)
        _manager->ShowMessage(_templateFile + " isn't saved: the terminal says why.", FAILURE_SHOWN);
}

void MapEditor::OnCreate() {
    using enum engine::Orientation;
    engine::log::Info("<*> MapEditor <*>");
    _manager->SetUseUniversalUI(false);
    engine::Screen& screen = engine::Screen::Current();
    for (const auto held : {Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight})
        screen.Allow(held, held == LandscapeLeft || held == LandscapeRight);
    screen.Show(LandscapeLeft);

    const engine::Scene& scene = engine::Scene::Current();
    // OnStart() and the handlers use these references, so they are looked up here.
    _mainCamera = scene.Find("Main Camera");
    _pointLightObj = scene.Find("Point light");
    _dirLightObj = scene.Find("Directional light");
    _mapEditorUI = scene.Find("MapEditorUI");
    _categoryInput = &_mapEditorUI->Part<ui::InputField>("CategoryInputField");
}

void MapEditor::OnQuit() {
    Sync();
    Save();
}

void MapEditor::OnDestroy() {
    // Runs before the base class takes its part down, as Sync() and Save() still need the layers
    // and the templates.
    if (!engine::Runtime::Current().Quitting()) OnQuit();
    ActorManager::OnDestroy();
}

// Both pointers stay null if no block is shown, if the id is 0 or if the block has no such
// template. Otherwise they point into the table store, so don't hold them past the removal of that
// template.
MapEditor::Group MapEditor::FindTemplate(CategoryMode kind, int id) const {
    Group found;
    if (!_currentTemplate || id == 0) return found;
    WithTemplates(kind, [&](auto& groups, auto entries) {
        if (auto* group = groups.Find(id)) found = {&group->Category, &(group->*entries)};
    });
    return found;
}

// The actors

Actor* MapEditor::Add(CategoryMode kind, ActorLocation entry) {
    // The entry is a copy, and the changed copy is what gets recorded: a unit without a team is
    // written as ENEMY at the next Sync().
    if (kind == UNIT && entry.Team == ActorTeam::NONE) entry.Team = ActorTeam::ENEMY;
    // Treasures are props in the tables, so they take the last branch.
    Actor* actor = kind == UNIT ? AddUnit(entry) : kind == GIMMICK ? AddGimmick(entry) : AddProp(entry);
    // Recorded even if actor is null, so that an entry with an unknown id isn't lost when the
    // template is written.
    LayerOf(kind).placed.push_back({entry, actor});
    return actor;
}

Actor* MapEditor::AddProp(const ActorLocation& entry) {
    // Checked before Create(), so an unknown id leaves no object behind. AddUnit() and
    // AddGimmick() do likewise.
    if (!TableManager::Instance().FindProp(entry.Id)) return nullptr;
    Prop& prop = Create<Prop>("Prefab/Prop");
    prop.Setup(this, entry.Id, entry.Dir, ActorTeam::NEUTRAL, 1, false);
    return Stand(prop, entry);
}

Actor* MapEditor::AddUnit(const ActorLocation& entry) {
    if (!TableManager::Instance().MonsterData().Has(entry.Id)) return nullptr;
    Unit& unit = Create<Unit>("Prefab/Unit");
    unit.Setup({.manager = this, .id = entry.Id, .dir = entry.Dir, .team = entry.Team});
    // The random look isn't put into the entry, so it isn't saved.
    unit.ModelController().EquipRandomModels();
    return Stand(unit, entry);
}

Actor* MapEditor::AddGimmick(const ActorLocation& entry) {
    if (!TableManager::Instance().FindGimmickData(entry.Id)) return nullptr;
    Gimmick& gimmick = Create<Gimmick>("Prefab/Gimmick");
    gimmick.Setup(this, entry.Id, entry.Dir, ActorTeam::NEUTRAL, 1, false);
    return Stand(gimmick, entry);
}

// Defined in this source file, so only the code here can instantiate it. The prefab must carry a
// T, and the id is set before the actor is added, being its key.
template <class T>
T& MapEditor::Create(const char* path) {
    T& actor = *ResourceManager::Create(path, &Part("Actors"))->template Get<T>();
    actor.SetId(GenerateInstanceActorId());
    _actorDict.Add(actor.Id(), &actor);
    return actor;
}

// Setup() must have run, as the descriptor is read here.
Actor* MapEditor::Stand(Actor& actor, const ActorLocation& entry) {
    actor.SetCell(entry.x, entry.y);
    actor.SetZ(entry.z);
    Object& object = actor.Host();
    // Adds the height the object already has to the position worked out for the actor.
    object.SetLocalPosition(StageInstance::GetActorPosition(actor) + vec3(0, object.LocalPosition().y, 0));
    const ActorDescriptor& desc = *actor.Desc();
    if (const std::string& sound = desc._createSound; !sound.empty() && desc._type != ActorDescriptor::ActorType::UNIT)
        SoundManager::Instance()->PlaySound("Sound/" + sound, object.Position());
    return &actor;
}

// Leaves the layer's list alone; taking the record out is up to the caller.
void MapEditor::Discard(const Placed& placed) {
    if (!placed.actor) return;
    RemoveActor(placed.actor);
    placed.actor->Cleanup();
    placed.actor->Host().Destroy();
}

void MapEditor::ClearActors(CategoryMode kind) {
    // The layer is emptied first, so it holds no discarded actor meanwhile. Its templateId stays:
    // unless the caller sets that to 0 or fills the layer again, the next Sync() empties the
    // template.
    for (const Placed& placed : std::exchange(LayerOf(kind).placed, {})) Discard(placed);
}

void MapEditor::Clear() {
    Part("Map").DestroyChildren();
    for (const Layer& layer : _layers) ClearActors(layer.kind);
}

void MapEditor::UpdateSelectedActor(const Actor* target) {
    std::string name, place;
    if (target) {
        name = target->Desc()->_name;
        place = "=[" + StringHelper::MakeListString(std::vector{target->x(), target->y(), target->z()}, ',') + "]";
    }
    _mapEditorUI->Part<ui::Label>("SelectedActorLabel").SetText(name);
    _mapEditorUI->Part<ui::Label>("SelectedActorCoordLabel").SetText(place);
}
