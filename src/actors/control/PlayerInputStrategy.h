#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "actors/control/PlayerInputController.h"
#include "data/GridCell.h"
#include "stage/map/BlockTile.h"

class ActiveSkill;
class Actor;
class CrystalBoxOpenPopup;
class Prop;
class SkillDescriptor;
class StageInstance;
class Unit;

// A way to steer the hero. Each reads the finger in its own ProcessInput; what they share is here: steps, which become
// blows and uses when something is in the way, the action button, the lit tiles, the aiming of skills.
//
// PlayerInputStrategy.cpp has the steps and the tiles, PlayerInputSkill.cpp the skills, PlayerInputTreasure.cpp the
// crystal boxes, which ask for their price.
class PlayerInputStrategy : public ActorInputController {
public:
    using SkillButtons = PlayerInputController::SkillButtons;

    void Setup(ActorBase* actor) override;  // the HUD must be there
    void Cleanup() override;

    virtual bool Move(Direction dir);  // whether the hero does anything
    bool Action();                     // hits the nearest one; when there is none to hit in a fight, waits
    // A skill button, 0 to 3. What needs a target is aimed first; a second tap on the same button casts it ahead.
    void Skill(int index, engine::Object* skillButtonObj, const SkillButtons& skillButtons);
    void CancelAiming();  // if a skill is aimed

    void DisableActionTiles();
    virtual void ForgetTarget() {}  // where the player has chosen one
    void OnPlayerEngaged() { _stopControl = true; }

protected:
    MEMBER_ENUM(ActionMode, int, NONE = 0, MOVE, SKILL)

    Unit* ThisActor() const;
    StageInstance* CurrentStage() const;
    bool IsSteerable() const;  // by the player, now
    static void Say(std::string_view key);

    // The cell that the action button hits, or none.
    virtual std::optional<GridCell> FindTarget(int range) const;
    bool SelectMoveAction(GridCell cell, Direction dir);  // whether who stands there has stopped the step
    bool IsToBeHit(const Actor& neighbour) const;

    BlockTile* GetTouchedTile() const;
    void HighlightTile(GridCell cell, BlockTile::HighlightMode mode);
    void AddTileSelectEffect(const BlockTile& tile) const;
    void ProcessTouchEightWayControl();  // in a fight: a tap on a lit tile

    void ProcessSkillControl();  // while a skill is aimed
    void StopAiming();

    // While a skill is aimed, the screen is free for it.
    virtual void HideController();
    virtual void ShowController();
    void CatchDrags(bool on);  // no button takes the finger away from a drag that has begun

    ActionMode _actionMode = ActionMode::NONE;
    bool _stopControl = false;          // a held finger does nothing more until it comes down again
    std::optional<GridCell> _usedCell;  // what stands there has been used by this finger: it does so once
    engine::Ref<engine::Object> _uiCamera, _controlPanel, _characterHpUI;

private:
    void EnableActionTiles();

    const SkillDescriptor* SkillOf(int index) const;
    bool TakeSkill(int index);  // as the one to aim or to use, if it can be used now
    void UseSkill(std::optional<GridCell> targetCell);
    bool CanUse(const SkillDescriptor& skill) const;
    bool CanHit(GridCell cell) const;
    bool IsOpen(GridCell cell) const;
    bool IsWayBlocked(GridCell cell) const;
    void CastAhead();
    std::optional<GridCell> FindCellAhead(const SkillDescriptor& skill) const;
    void ShowTargetArea(int index, std::optional<GridCell> aimedAt);
    void ShowAhead(int index);
    void OnClickSkillCancelButton() { StopAiming(); }

    void AskForTreasureBox(Prop& box);
    void ShowTreasureBox(bool isFree);
    bool OpenCrystalTreasureBox(CrystalBoxOpenPopup& popup);

    std::vector<engine::Ref<BlockTile>> _highlightTiles;
    bool _enableActionTiles = false;  // they are lit

    std::shared_ptr<ActiveSkill> _skill;
    int _skillIndex = -1;
    engine::Ref<engine::Object> _skillButtonObj;
    SkillButtons _skillButtons;
    engine::Ref<BlockTile> _lastTouchedTile;

    engine::Ref<Prop> _treasureBox;
};
