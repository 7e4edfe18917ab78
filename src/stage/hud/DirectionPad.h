#pragma once

#include "data/GridCell.h"
#include "engine/scene/Object.h"
#include "stage/StagePart.h"

// The classic control: eight arrows and the action button. It tells what is held; the hero's controller does the rest.
class DirectionPad final : public StagePart {
public:
    static void Describe(engine::ClassInfo& as);

    void Attach(engine::Object& stageUI);
    void SetupControlLayout(bool landscape);
    void Show(bool show);       // only to a player who steers with it
    void Scale(float setting);  // 0 to 1
    bool IsChosen() const;      // it may be hidden all the same, as while a skill is aimed

    Direction ControlDirection() const { return _controlDirection; }
    int ControlCount() const { return _controlCount; }  // how often it has repeated
    void LetGo() { _controlDirection = Direction::NONE; }
    bool Action();

private:
    template <Direction direction>
    void Hold(int count);

    engine::Ref<engine::Object> _pad, _actionButton;  // the one beside the pad, on a wide screen
    Direction _controlDirection = Direction::NONE;
    int _controlCount = 0;
    bool _isWide = false;
};
