#pragma once

#include <memory>

#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class BlockClearState;
class DungeonBossInfoDescriptor;
class StageInstance;

// Presents the boss of a room or what else the room wants, or the victory. The stage goes on when it closes.
class BossRoomPopup final : public PopupBase {
public:
    struct Room {
        engine::Ref<StageInstance> owner;
        std::shared_ptr<BlockClearState> clearState;
        const DungeonBossInfoDescriptor* bossInfo = nullptr;
    };
    void Setup(Room room) { _room = std::move(room); }
    void ShowBossRoom(float delayTime);
    void Close() override;

private:
    void Show();

    engine::Deferred<Room> _room{this, &BossRoomPopup::Show};
};
