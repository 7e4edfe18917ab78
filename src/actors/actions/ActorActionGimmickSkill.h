#pragma once

#include "actors/actions/ActorActionActiveSkill.h"

// The skill of a trap, a gimmick or a prop: it hits at once, without a clip.
class ActorActionGimmickSkill final : public ActorActionActiveSkill {
public:
    using ActorActionActiveSkill::ActorActionActiveSkill;

    bool ExecuteAction() override;
    void FixedUpdateAction() override;
    void FinishAction() override;
    bool CheckCompleted() override;
};
