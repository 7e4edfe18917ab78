#pragma once

#include "engine/base/Handler.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class GuideDescriptor;
class StageInstance;

// Offers a fallen hero to get up again. The first time costs nothing, then gold, then crystals.
class ResurrectionPopup final : public PopupBase {
public:
    using Callback = engine::Handler<void()>;

    static void Describe(engine::ClassInfo& as);

    struct Offer {
        engine::Ref<StageInstance> currentStage;
        Callback cancel, confirm;
        int resurrectionCount = 0;  // how often the hero got up on this floor already
        int tipDesc = 0;            // the number of a tip for the room; 0: none
        bool enable = true;         // off: there is only the way back
        bool anew = false;          // the room is to be played from its door again
    };
    void Setup(Offer offer) { _offer = std::move(offer); }

    struct Cost {
        int gold = 0, crystal = 0;
    };
    static Cost GetResurrectionCost(int count);

    void OnCreate() override;
    void OnFrame() override { ShowPrice(); }  // a boss that fell with the hero may still bring the next level

private:
    void Show();
    void ShowPrice();
    std::string Question() const;          // what getting up means here
    const GuideDescriptor* Guide() const;  // a page on the web about this place
    void Resurrect();
    void OnClickConfirm();
    void OnClickConfirmResurrect();
    void OnClickCancel();
    void OnClickConfirmRetreat();
    void OnClickCrystalButton();
    void OnClickYouTubeButton();
    void OnClickYouTubeConfirmButton();

    engine::Deferred<Offer> _offer{this, &ResurrectionPopup::Show};
};
