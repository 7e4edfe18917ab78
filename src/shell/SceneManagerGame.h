#pragma once

#include "shell/SceneManagerBase.h"

class ResourceUI;

// The scene manager of the game itself: loading → login → world ⇄ town, stage.
class SceneManagerGame final : public SceneManagerGeneric<SceneManagerGame> {
public:
    MEMBER_ENUM(States, int, Loading = 0, Login, Town, World, Stage)

    bool IsIn(States scene) const { return _state.IsCurrentState(scene); }  // or on the way there

    // Categories of dialogs of which one at a time is open.
    static constexpr int CRYSTAL_TREASURE_BOX_CATEGORY = 10001, PORTAL_CATEGORY = 20001;
    static constexpr int RESURRECTION_CATEGORY = 30001, STAGE_EXIT_CATEGORY = 40001;

    // The screens that stand under the UI root for the whole run. Any may be missing.
    engine::Object* ItemPopup() const { return _itemPopup; }
    engine::Object* InventoryPopup() const { return _inventoryPopup; }
    engine::Object* CharacterPopup() const { return _characterPopup; }
    engine::Object* SkillPopup() const { return _skillPopup; }
    engine::Object* SkillEnhancePopup() const { return _skillEnhancePopup; }
    engine::Object* SkillInfoPopup() const { return _skillInfoPopup; }
    engine::Object* QuestPopup() const { return _questPopup; }
    ResourceUI* ResourceOverlay() const;

    void OnStart() override;

private:
    void SetupFSM() override;
    void StartFSM() override;
    bool PushEventStage();

    engine::Ref<engine::Object> _itemPopup, _inventoryPopup, _characterPopup, _skillPopup, _skillEnhancePopup;
    engine::Ref<engine::Object> _skillInfoPopup, _questPopup, _resourceOverlay;
};
