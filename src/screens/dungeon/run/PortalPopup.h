#pragma once

#include "data/world/DungeonLevelDescriptor.h"
#include "shell/SpinePopupBase.h"

class StageInstance;

// Where a portal can take the player: the hard or the nightmarish places.
class PortalPopup final : public SpinePopupBase {
public:
    struct Request {
        engine::Ref<StageInstance> currentStage;  // where the portal stands
        DungeonBossInfoDescriptor::BossType type{};
        int kind = 0;
        std::string title;
    };
    void Setup(Request request) { _request = std::move(request); }

private:
    Request _request;
};
