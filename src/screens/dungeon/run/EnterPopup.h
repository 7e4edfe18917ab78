#pragma once

#include <vector>

#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class DungeonDescriptor;
class DungeonLevelDescriptor;

// The marker of a level on the picture of its dungeon. A tap offers the level, even a locked one: its sheet says no.
class DungeonFloorUI final : public engine::Component, public ui::Touchable {
public:
    void Setup(const DungeonDescriptor& dungeon, const DungeonLevelDescriptor& level, bool isClear);
    const DungeonLevelDescriptor& Desc() const { return *_levelDesc; }
    void ShowQuest();

    void OnClick() override;

private:
    const DungeonDescriptor* _dungeonDesc = nullptr;
    const DungeonLevelDescriptor* _levelDesc = nullptr;
};

// A dungeon of several levels: its picture, with a marker for each level that is on offer.
class EnterPopup final : public PopupBase {
public:
    static void Open(const DungeonDescriptor& desc);
    void Setup(const DungeonDescriptor& desc) { _desc = &desc; }

    // Those without a quest, and those whose quest is at hand, which may take the place of another.
    static std::vector<const DungeonLevelDescriptor*> OfferedLevels(const DungeonDescriptor& dungeon);

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Show();
    void OnQuestObjectiveUpdated();

    engine::Deferred<const DungeonDescriptor*> _desc{this, &EnterPopup::Show};
};
