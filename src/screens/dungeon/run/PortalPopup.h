#pragma once

#include <vector>

#include "data/world/DungeonLevelDescriptor.h"
#include "engine/scene/Deferred.h"
#include "screens/Pages.h"
#include "shell/SpinePopupBase.h"

class PortalDescriptor;
class StageInstance;

// Where a portal can take the player: the hard or the nightmarish places. The way back leads to the pub.
class PortalPopup final : public SpinePopupBase {
public:
    static constexpr int SLOT_PER_PAGE = 5;

    static void Describe(engine::ClassInfo& as);

    struct Request {
        engine::Ref<StageInstance> currentStage;  // where the portal stands
        DungeonBossInfoDescriptor::BossType type{};
        int kind = 0;
        std::string title;
    };
    void Setup(Request request) { _request = std::move(request); }

    void Sync() override;

private:
    void Show();
    void AddRow(const PortalDescriptor& portal);
    void OnClickBackward();
    void OnClickForward();
    void Move(const PortalDescriptor& desc);

    engine::Deferred<Request> _request{this, &PortalPopup::Show};
    std::vector<const PortalDescriptor*> _portals;
    Pages _pages{SLOT_PER_PAGE};
};
