#pragma once

#include "shell/SceneManagerBase.h"

// The scene managers of the developers' own programs: loading, then the one tool.

// The map editor's screens stand in its scene.
class SceneManagerMapTool final : public SceneManagerBase {
public:
    MEMBER_ENUM(States, int, Loading = 0, MapEditor)

private:
    void SetupFSM() override;
    void StartFSM() override { _state.Init(States::Loading); }
};

class SceneManagerModelViewer final : public SceneManagerGeneric<SceneManagerModelViewer> {
public:
    MEMBER_ENUM(States, int, Loading = 0, ModelViewer)
    engine::Object* ItemPopup() const { return UIRoot()->Find("ItemPopup"); }

private:
    void SetupFSM() override;
    void StartFSM() override { _state.Init(States::Loading); }
};

class SceneManagerViewer final : public SceneManagerGeneric<SceneManagerViewer> {
public:
    MEMBER_ENUM(States, int, Loading = 0, Viewer)
    engine::Object* ItemPopup() const { return UIRoot()->Find("ItemPopup"); }

private:
    void SetupFSM() override;
    void StartFSM() override { _state.Init(States::Loading); }
};
