#include "engine/scene/ClassInfo.h"

namespace {

// Marks a label of a screen as one that tells of a mission. Templates carry it; nothing asks for it.
class MissionLabel final : public engine::Component {};
REGISTER_COMPONENT(MissionLabel);

}  // namespace
