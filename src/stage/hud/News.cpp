#include "engine/scene/Object.h"

namespace {

// For what the HUD shows only for a while: when the HUD is put away meanwhile, it is over, and doesn't come back with
// it.
class News final : public engine::Component {
public:
    void OnDisable() override { Host().SetActive(false); }
};

REGISTER_COMPONENT(News);

}  // namespace
