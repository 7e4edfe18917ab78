#pragma once

#include "engine/base/Enum.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

class QuestBoardPopup;
class QuestDescriptor;

// One offer on the quest board: what to do, what it pays, and the button that takes it, gives it up or hands it in.
class QuestBoardSlot final : public engine::Component {
public:
    MEMBER_ENUM(State, int, IDLE = 0, PLAYING, COMPLETE)

    static void Describe(engine::ClassInfo& as);

    void Setup(const QuestDescriptor* desc, QuestBoardPopup& slotManager);  // none: a blank sheet
    const QuestDescriptor* Desc() const { return _desc; }

private:
    State CurrentState() const;
    void ShowRarity();
    void ShowReward();
    void UpdateSelectButton();

    bool IsSecondTap() const;
    void OnClickSelectButton();
    void OnClickCancelButton();
    void Drop();
    void Accept();
    void Complete();

    engine::Ref<QuestBoardPopup> _slotManager;
    const QuestDescriptor* _desc = nullptr;
    State _state = State::IDLE;  // as the button shows it
    double _stateSince = 0;      // when it changed under the player's eyes
};
