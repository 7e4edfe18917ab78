#pragma once

#include "engine/base/Json.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class DungeonDescriptor;
class DungeonLevelDescriptor;
class StageInstance;

// The sheet through which the player enters a level of a dungeon: what waits there, and whether the hero may go.
class EnterLevelPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    struct Target {
        const DungeonDescriptor* desc = nullptr;
        const DungeonLevelDescriptor* levelDesc = nullptr;  // none for a dungeon without levels
        engine::Ref<StageInstance> floor = nullptr;         // from whose last stairs the hero comes, if from any
    };
    static void Open(Target target);
    void Setup(Target target) { _target = target; }

private:
    void Show();
    void ShowClassHint();
    void ShowButtons(bool canContinue);
    void ShowBoss();
    void OnClickBootyInfoButton();

    const char* Refusal() const;  // the key of the reason; none when the hero may enter
    void OnClickConfirmButton() { Confirm(false); }
    void OnClickContinueButton() { Confirm(true); }
    void Confirm(bool continuing);
    void EnterBossRun(bool continuing);
    void EnterMine();
    void EnterDungeonLevel(int floorId = 0, const Json* jsonObj = nullptr);

    engine::Deferred<Target> _target{this, &EnterLevelPopup::Show};
};
