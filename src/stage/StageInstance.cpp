#include "stage/StageInstance.h"

#include "data/world/DungeonDescriptor.h"
#include "shell/Chatting.h"

namespace {

const engine::Registered<StageInstance> registered{"StageInstance"};

}  // namespace

StageInstance::StageInstance() = default;
StageInstance::~StageInstance() = default;

void StageInstance::Describe(engine::ClassInfo&) {}

bool StageInstance::IsPub() const { return _desc && _desc->_type == DungeonDescriptor::DungeonType::PUB; }

bool StageInstance::IsEventMode() const { return _eventId != 0 && !IsEventPlayMode(); }
