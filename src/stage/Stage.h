#pragma once

#include <string>
#include <vector>

#include "shell/SceneBase.h"

class StageInstance;

// The scene in which dungeons are played. It has a stack of floors: event scenes play on one of their own, above the
// one that waits.
class Stage final : public SceneBase {
public:
    void PushInstance(const std::string& setupJson);
    void PopInstance();  // back to the floor below; out of the stage when there is none
    StageInstance* CurrentStageInstance() const;
    int ReservedEventId() const { return _reservedEventId; }  // an event scene that follows when this one is popped
    void SetReservedEventId(int id) { _reservedEventId = id; }

    // When the game ends: it plays on, unseen, until the last blow has been counted. Not from within a frame.
    void PlayOut();

    bool FogEnabled() const override;
    bool IsCalm() const override;
    void Cleanup() override;
    void OnEnable() override;

private:
    void CloseAllPopups();
    void End(StageInstance& instance);

    int _idCount = 0;
    std::vector<engine::Ref<StageInstance>> _instances;
    int _reservedEventId = 0;
};
