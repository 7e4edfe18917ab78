#pragma once

#include "actors/Actor.h"

namespace engine {
class Template;
}

// What stands about on a floor: a prop or a gimmick. Its model is shown while the camera is near, and may only be made
// then.
class Thing : public Actor {
public:
    void LazyInit() override;
    void UpdateVisibility() override;
    bool AddAbnormality(std::shared_ptr<Abnormality>) override { return false; }
    void CustomFixedUpdate() override;

protected:
    // What its record and its level say. False, with a line in the log, when there is no record.
    bool TakeRecord(ActorManager* manager, int id, const ActorDescriptor* desc, Direction dir, ActorTeam team,
                    int level);
    void TakeModel(const std::string& name, bool lazyInit);
    virtual bool RemoveFrom(StageInstance& stage) = 0;  // its death is over

private:
    std::shared_ptr<engine::Template> _modelTemplate;
};
