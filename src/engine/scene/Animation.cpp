#include "engine/scene/Animation.h"

namespace engine {

void Animation::AdvanceAll(float) {}

}  // namespace engine
