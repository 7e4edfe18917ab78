/*
 * Looks up the floor on the part's own object once, in OnCreate; the accessors dereference it, so
 * they work only after that.
 */
#include "stage/StagePart.h"

#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

void StagePart::OnCreate() { _floor = Host().Get<StageInstance>(); }

engine::Ref<Unit> StagePart::Hero() const { return _floor->Player(); }

engine::Ref<Map> StagePart::FloorMap() const { return _floor->CurrentMap(); }

engine::Ref<SceneManagerBase> StagePart::Manager() const { return _floor->Manager(); }
