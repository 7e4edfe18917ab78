/*
 * Gives a thing its record, values and model, shows or hides it, and has it removed once it is
 * dead. TakeModel must come before LazyInit, which builds the model from the loaded template,
 * either at once or when UpdateVisibility first shows the thing.
 */
#include "units/Thing.h"

#include "core/ResourceManager.h"
#include "data/battle/LevelDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "stage/StageInstance.h"

bool Thing::TakeRecord(ActorManager* manager, int id, const ActorDescriptor* desc, Direction dir, ActorTeam team,
                       int level) {
    _manager = manager;
    if (!desc) {
        engine::log::Warning("id " + std::to_string(id) + " prop does NOT EXIST !!");
        return false;
    }
    _desc = desc;
    SetDir(dir);
    SetTeam(team);
    _level = level;
    const LevelDescriptor* row = TableManager::Instance().FindLevel(desc->_levelSetId, level);
    _parameter = std::make_unique<ActorParameter>(row);
    // A level without a row is no failure: the hit points then come from MaxHp() and no rewards
    // are taken.
    _hp = row ? row->_hp : MaxHp();
    if (row) TakeRewards(*row);
    return true;
}

void Thing::TakeModel(const std::string& name, bool lazyInit) {
    _modelTemplate = ResourceManager::Load<engine::Template>("Prefab/Prop/" + name);
    if (!_modelTemplate) engine::log::Warning("prop prefab is NOT EXIST. name=" + name);
    if (!lazyInit) LazyInit();
}

void Thing::LazyInit() {
    // UpdateVisibility calls this whenever the thing is shown, so a model that exists must not be
    // built again.
    if (_modelObj) return;
    _modelObj = engine::Scene::Current().Instantiate(_modelTemplate.get(), &Host());
    if (_modelObj) _animator = _modelObj->GetInChildren<engine::Animation>();
}

void Thing::UpdateVisibility() {
    const StageInstance* stage = CurrentStage();
    if (!stage || !stage->CameraGridPos()) return;
    const bool show = IsShow();
    // Before the loop, so that a model just built is switched along with the rest.
    if (show) LazyInit();
    for (engine::Object* part : {_modelObj.Get(), _nameObj.Get(), Host().Find("Effect")})
        if (part && part->Active() != show) part->SetActive(show);
}

void Thing::CustomFixedUpdate() {
    Actor::CustomFixedUpdate();
    StageInstance* stage = CurrentStage();
    // If the removal fails, the thing stays dead and the next step tries again.
    if (!_alive && stage && !RemoveFrom(*stage)) engine::log::Warning(_desc->_name + " couldn't dead.!");
}
