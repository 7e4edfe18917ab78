#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "actors/SimultaneousTurnSystem.h"
#include "core/EventManager.h"
#include "data/economy/ItemDescriptor.h"
#include "data/world/PlatformingDescriptor.h"
#include "engine/Screen.h"
#include "engine/base/Json.h"
#include "stage/Places.h"
#include "stage/StageClearState.h"

class BlockTemplateDescriptor;
class DungeonFloorDescriptor;
class DungeonLevelDescriptor;
class Gliding;
class GridRoad;
class ItemSlot;
class Map;
class PubSession;
class RoomPlay;
class SkillDescriptor;
class SkillSlotUI;
class SpawnRules;
class Stage;
class StageAtmosphere;
class StageCamera;
class StageExits;
class StageGrid;
class StageHud;
class StageOutcome;
class StageSetup;
class StageSpawner;
class StageStory;
struct SkillDamageInfo;
namespace AStarAlgorithm {
class CellGroup;
}

// A dungeon floor while it is played, from the first look at it to the exit. It keeps the floor's records and actors,
// its life cycle, the frame and the turn. Every other job is that of a part, which it calls at the right moment.
//
// Nearly all of the game includes this header, so it knows the parts by name alone.
class StageInstance : public SimultaneousTurnSystem {
public:
    static constexpr float TILE_SIZE = ::TILE_SIZE;
    static constexpr const char* LEVEL_CLEAR = "LEVEL_CLEAR";  // "ClearType", "blockId", "ClearState", "ClearScore"
    static constexpr const char* ROOM_PHASE_CHANGED = "ROOM_PHASE_CHANGED";  // "on", "blockId", "closeDoor"
    static constexpr const char* PLAYER_ENGAGED = "PLAYER_ENGAGED";          // "engaged"
    static constexpr const char* PLAYER_RESURRECTED = "PLAYER_RESURRECTED";

    StageInstance();
    ~StageInstance() override;

    StageInstance* AsStage() override { return this; }
    Stage* Parent() const { return _parent; }
    void SetParent(Stage* stage);
    int InstanceId() const { return _instanceId; }
    void SetInstanceId(int id) { _instanceId = id; }

    // ---- What is played.
    const DungeonLevelDescriptor* LevelDesc() const { return _levelDesc; }
    const DungeonFloorDescriptor* FloorDesc() const { return _floorDesc; }
    StagePlayMode Mode() const { return _mode; }
    bool IsDungeon() const;  // of rooms and roads; not an arena, a fixed floor or the pub
    bool IsPub() const;
    Map* CurrentMap() const { return _map; }
    AStarAlgorithm::CellGroup* CurrentCellGroup() const { return _cellGroup.get(); }
    int BossRoomId() const { return _bossRoomId; }
    const std::optional<GridCell>& BossRoomPos() const { return _bossRoomPos; }  // before its door
    void SetBossRoomPos(GridCell cell) { _bossRoomPos = cell; }
    bool AIDebug() const { return _AIDebug; }
    void SetAIDebug(bool on) { _AIDebug = on; }

    // ---- Its parts.
    const StageSetup& EnteredWith() const { return *_setup; }
    StageGrid& Grid() const { return *_grid; }
    StageSpawner& Spawner() const { return *_spawner; }
    SpawnRules& Rules() const { return *_rules; }
    RoomPlay& Rooms() const { return *_rooms; }
    StageOutcome& Outcome() const { return *_outcome; }
    StageExits& Exits() const { return *_exits; }
    StageStory& Story() const { return *_story; }
    PubSession* Pub() const { return _pub; }  // none outside of the pub
    StageCamera& Camera() const { return *_camera; }
    StageAtmosphere& Atmosphere() const { return *_atmosphere; }
    StageHud& Hud() const { return *_hud; }

    // ---- Who is on it. Cells are taken and released apart from this.
    engine::Object* ActorsObj() const { return _actorsObj; }  // the parent of actors and of loose effects
    Actors<Unit>& BossList() { return _bossList; }
    void Enlist(Unit& unit);
    void Enlist(Prop& prop);
    void Enlist(Gimmick& gimmick);
    bool RemoveUnit(Unit* unit);
    bool RemoveProp(Prop* prop);
    bool RemoveGimmick(Gimmick* gimmick);
    void UpdateVisibility();

    // ---- The hero.
    bool IsPlayerEngaged() const { return _isPlayerEngaged; }
    void SetPlayerEngaged(bool engaged);
    void CheckPlayerEngaged();
    bool IsNeedEightWayControl() const;
    bool PlaceHero(GridCell cell) { return PlaceUnit(*_player, cell); }
    bool PlaceUnit(Unit& unit, GridCell cell);  // there, or beside it if it is taken
    void TeleportHero(GridCell cell);           // the same, and the view comes along
    void ToTheBoss();

    // ---- Life cycle, frame and turn.
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnStep() override;
    void OnDisable() override;
    void Cleanup() override;
    bool IsReady() const { return _postStartCompleted; }  // the first frame, which shows nothing, is over
    bool MayPlayerAct() const override;                   // nor while the floor is being won, lost or left
    void StartTurn(ActionPtr playerAction) override;
    void EndTurn() override;
    void SkipTurn();

    // ---- What the rest of the game asks of a floor, whichever part answers. Each is explained there.
    // StageSetup
    static std::string MakeSetupJson(const SetupTarget& target, const Unit* player = nullptr,
                                     const Json* jsonObj = nullptr);
    static SetupTarget ParseSetupJson(const std::string& jsonStr);
    // StageGrid
    Actor* GetActorOnGrid(int x, int y, Direction dir = Direction::NONE, int distance = 1) const;
    Actor* GetActorOnGrid(GridCell cell) const;
    bool SetActorOnGrid(int x, int y, Actor* actor);
    bool CanAcquireGrid(const Actor& actor, int x, int y) const;
    bool CanAcquireGrid(const Actor& actor, GridCell cell) const;
    bool CanAcquireGrid(const Actor& actor, Direction dir, int distance) const;
    bool CanAcquireGrid(int x, int y, int width, int height) const;
    bool TryAcquireGrid(Actor& actor, int x, int y, bool force = false);
    bool TryAcquireGrid(Actor& actor, GridCell cell);
    void ReleaseGrid(Actor& actor);
    std::vector<GridCell> GetNearEmptyGrids(const NearArea& area) const;
    static vec3 GetActorPosition(const Actor& actor);
    static vec3 GetActorPosition(int x, int y, int width = 1, int height = 1);
    std::optional<GridCell> FindNearestTargetCell(const Actor& caster, int range) const;
    Actor* FindNearestEnemy(const Actor& caster, int& nearestDistance) const;
    Actor* FindNearestAlly(const Actor& caster, int& nearestDistance, int findType = -1) const;
    bool CheckIndoor(const Actor& actor, int blockId = -1) const;
    bool CheckIndoor(int x, int y, int blockId) const;
    // StageSpawner
    Unit* AddUnit(const UnitPlace& place);
    Prop* AddProp(const PropPlace& place);
    Prop* AddItemProp(ItemDescriptor::ItemType itemType, int itemId, int cap, int x, int y, Direction dir,
                      int level = 1);
    Gimmick* AddGimmick(int id, int x, int y, Direction dir, int level, bool lazyInit, bool useNearGrid);
    engine::Object* AddEffect(int x, int y, int effectId, float adjustY);
    engine::Object* AddEffect(int x, int y, std::string_view effectName, float adjustY);
    engine::Object* AddEffect(int effectId, Actor& target, const Actor* caster);
    void SpawnUnits(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int unitCategoryId,
                    bool addSpawnEffect, bool isEngage, int limit = 0);
    void SpawnPropCategory(const Actor& actor, int categoryId);
    void SpawnUnitCategory(const Actor& actor, int categoryId);
    // SpawnRules
    const SpawnDescriptor* GetSpawnDesc(GridRoad& road, SpawnDescriptor::Type type, bool random) const;
    void CheckSpawnUnitAndTreasure(bool forceSpawnTreasure);
    // Reach.h
    void InteractProp(Actor& actor, int x, int y, bool pickupItems);
    std::optional<std::vector<std::pair<engine::Ref<ItemSlot>, int>>> AddItemOverlay(ItemDescriptor::ItemType type,
                                                                                     int id, int count);
    // StageOutcome
    StageClearState ClearState() const;
    bool IsCalm() const override;
    void PowerWordKill(Actor& boss, int blockId);
    void ShowResurrection();
    // StageExits
    void OnPressBackButton(CustomEvent& event);
    void ExitDown();
    void GotoFloor(int floorId);
    void EnterHardPassage();
    void EnterNightmarePassage();
    // StageStory
    bool IsEventMode() const;
    bool IsEventPlayMode() const;
    bool SkipGetItemMode() const;
    // StageCamera
    const std::optional<GridCell>& CameraGridPos() const;
    void SetCameraTarget(Actor* actor, float time);
    void SetCameraTarget(int x, int y, float time);
    void ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier);
    // StageHud and its own parts
    engine::Object* StageUI() const;
    void InvalidateUI();
    void SetBossHpBar(Unit* bossUnit);
    void SetLastHitBoss(Actor* bossActor);
    void PlayerLevelUp();
    void AddHUDText(Actor* target, const std::string& text, Color color);
    void AddHUDText(Actor* target, const SkillDamageInfo& info);
    engine::Object* AddHUDChat(Actor* target, const std::string& text, float duration = 3);
    SkillSlotUI* GetSkillButton(int index) const;
    void UpdateSkillButtonCoolTime();
    void PlaySkillCoolEffect(const SkillDescriptor& skillDesc, bool isPositive);
    void PlaySkillCoolEffect(const SkillSlotUI* button, bool isPositive);
    bool Action();

protected:
    void AddParts();

    const DungeonLevelDescriptor* _levelDesc = nullptr;
    const DungeonFloorDescriptor* _floorDesc = nullptr;
    engine::Ref<engine::Object> _actorsObj;
    engine::Ref<Map> _map;
    std::unique_ptr<AStarAlgorithm::CellGroup> _cellGroup;

private:
    bool FindFloor();
    bool BuildFloor();
    engine::Routine PostStart();
    void TakeOverBossRun();
    void Listen(bool listen);
    void OnOptionChanged(CustomEvent& event);
    void OnDeviceOrientationChanged(CustomEvent& event);
    void LayOut(engine::Orientation device);
    void PreUpdate();
    void UpdatePlayer();
    void UpdateControlState();

    engine::Ref<Stage> _parent;
    int _instanceId = 0;
    StagePlayMode _mode = StagePlayMode::NORMAL;
    int _bossRoomId = 0;
    std::optional<GridCell> _bossRoomPos;
    Actors<Unit> _bossList;
    bool _postStartCompleted = false, _preUpdateCompleted = false, _updateEnterDungeon = false;
    bool _isPlayerEngaged = false;
    bool _AIDebug = false;
    engine::Orientation _currentOrientation = engine::Orientation::Portrait;  // that the floor is laid out for

    std::unique_ptr<StageSetup> _setup;
    std::unique_ptr<StageGrid> _grid;
    std::unique_ptr<Gliding> _gliding;
    // Components of the same object. Unlike a Ref, these still hold in the last hooks.
    StageSpawner* _spawner = nullptr;
    SpawnRules* _rules = nullptr;
    RoomPlay* _rooms = nullptr;
    StageOutcome* _outcome = nullptr;
    StageExits* _exits = nullptr;
    StageStory* _story = nullptr;
    PubSession* _pub = nullptr;
    StageCamera* _camera = nullptr;
    StageAtmosphere* _atmosphere = nullptr;
    StageHud* _hud = nullptr;
};
