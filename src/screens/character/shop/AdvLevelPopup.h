#pragma once

#include "shell/SpinePopupBase.h"

// The adventure level, which goes on where the ordinary level ends: what it gives, the step to the next one, and the
// exchange of research points for its experience.
class AdvLevelPopup final : public SpinePopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup() { Sync(); }
    void Sync() override;

private:
    void ShowParameters();
    void OnClickLevelUpButton();
    void SetRP(float value);  // the part of the player's points to exchange
    void OnClickRpButton();
    void OnClickConfirmAdvExpUp();
    void OnClickRankingButton();

    int _rp = 0;
};
