#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "actors/CellGroup.h"
#include "actors/SimultaneousTurnSystem.h"
#include "core/EventManager.h"
#include "core/Grid.h"
#include "data/GridCell.h"
#include "data/economy/ItemDescriptor.h"
#include "data/world/PlatformingDescriptor.h"
#include "engine/base/Json.h"
#include "shell/net/NetworkHandler.h"
#include "stage/StageClearState.h"

class AlertPopup;
class BlockClearState;
class BlockTemplateDescriptor;
class BlockTile;
class Chatting;
class DungeonFloorDescriptor;
class DungeonLevelDescriptor;
class EventPopup;
class EventSceneDescriptor;
class GameServer;
class GridRoad;
class GridRoom;
class ItemSlot;
class Map;
class Minimap;
class SkillDescriptor;
class SkillSlotUI;
class Stage;
class StageGenerator;
struct ActorLocation;
struct EventSceneCharacterDescriptor;
struct EnterPubRequest;
struct PopupOptions;
struct SkillDamageInfo;
namespace ui {
class Label;
}

// A dungeon floor while it is played, from the first look at it to the exit. Everything that acts there asks it who
// stands where, puts things on the floor through it, and has it show what happens.
//
// One header for all; the bodies are parted by topic: StageInstance.cpp (itself, and the text that names a stage),
// StageStart.cpp, StageSpawn.cpp, StageRun.cpp (frames, camera, turns), StageLayout.cpp (the HUD's parts),
// StageRooms.cpp (turn ends, room phases), StageClear.cpp (wins, bosses, resurrection), StageExits.cpp, StageGrid.cpp,
// StageRequests.cpp (what others have shown), StageControls.cpp (the HUD's buttons) and StagePub.cpp (other players).
class StageInstance : public SimultaneousTurnSystem {
public:
    static constexpr float TILE_SIZE = 1.8f, TILE_SIZE_HALF = 0.9f;  // world units of a cell
    static constexpr float CAMERA_ZOOM_DEFAULT = 28, CAMERA_ZOOM_MIN = 8, CAMERA_ZOOM_THRESHOLD = 14,
                           CAMERA_ZOOM_MAX = 38;
    static constexpr int NUMBER_OF_SKILL_SLOT = 4;
    static constexpr const char* LEVEL_CLEAR = "LEVEL_CLEAR";  // "ClearType", "blockId", "ClearState", "ClearScore"
    static constexpr const char* ROOM_PHASE_CHANGED = "ROOM_PHASE_CHANGED";  // "on", "blockId", "closeDoor"
    static constexpr const char* PLAYER_ENGAGED = "PLAYER_ENGAGED";          // "engaged"
    static constexpr const char* PLAYER_RESURRECTED = "PLAYER_RESURRECTED";

    static void Describe(engine::ClassInfo& as);
    StageInstance();
    ~StageInstance() override;

    StageInstance* AsStage() override { return this; }
    Stage* Parent() const { return _parent; }
    void SetParent(Stage* stage);
    int InstanceId() const { return _instanceId; }
    void SetInstanceId(int id) { _instanceId = id; }

    // What is played.
    const DungeonLevelDescriptor* LevelDesc() const { return _levelDesc; }
    const DungeonFloorDescriptor* FloorDesc() const { return _floorDesc; }
    StagePlayMode Mode() const { return _mode; }
    bool IsPub() const;
    StageClearState ClearState() const { return _clearState; }
    bool IsCalm() const {  // nothing is being won or lost: the hero may be steered, a hit may stop the time
        return _clearState == StageClearState::NOT_CLEAR || _clearState == StageClearState::POST_CLEAR;
    }
    Map* CurrentMap() const { return _map; }
    Minimap* CurrentMiniMap() const { return _minimap; }
    AStarAlgorithm::CellGroup* CurrentCellGroup() const { return _cellGroup.get(); }
    engine::Object* ActorsObj() const { return _actorsObj; }  // the parent of actors and of loose effects
    engine::Object* StageUI() const { return _stageUI; }
    void SetStageUI(engine::Object* stageUI) { _stageUI = stageUI; }

    // An event scene plays here; in play mode the player steers the hero all the same.
    bool IsEventMode() const;
    bool IsEventPlayMode() const;
    bool SkipGetItemMode() const;  // nobody leaves anything behind

    bool IsPlayerEngaged() const { return _isPlayerEngaged; }
    void SetPlayerEngaged(bool engaged);
    bool IsNeedEightWayControl() const;
    int BossRoomId() const { return _bossRoomId; }
    const std::optional<GridCell>& BossRoomPos() const { return _bossRoomPos; }
    void SetBossRoomPos(GridCell cell) { _bossRoomPos = cell; }
    Actors<Unit>& BossList() { return _bossList; }
    bool AIDebug() const { return _AIDebug; }
    void SetAIDebug(bool on) { _AIDebug = on; }

    // The text that names a stage to enter: "spotId", "levelId", "floorId", "eventId", "returnPub", and perhaps
    // "jsonObj" for the mode and "player", the state that the hero brings along.
    struct SetupTarget {
        int spotId = 0, levelId = 0, floorId = 0, eventId = 0;
        bool returnPub = false;
    };
    static std::string MakeSetupJson(const SetupTarget& target, const Unit* player = nullptr,
                                     const Json* jsonObj = nullptr);
    static SetupTarget ParseSetupJson(const std::string& jsonStr);
    static bool ParseSetupJson_Player(const std::string& jsonStr, int& hp, std::vector<int>& abnList);

    // The players of a ranking, whose heroes a RULER_OF_MINE level shows.
    struct PlayerCharacterInfo {
        ActorClass Class{};
        std::vector<int> Equipments, Avatars;
    };
    struct PlayerRankingInfo {
        std::string Name;
        std::vector<PlayerCharacterInfo> Heroes;
    };

    // ---- Putting things on the floor. None when it can't be.
    struct UnitPlace {
        int id = 0;
        ActorTeam team = ActorTeam::ENEMY;
        int x = 0, y = 0;
        Direction dir = Direction::BOTTOM;
        int level = 0;  // 0: that of the account
        bool lazyInit = false;
        int customUId = 0;
        bool useLocalController = false, addSpawnEffect = false;
        std::string nickName;
    };
    Unit* AddUnit(const UnitPlace& place);
    struct PropPlace {
        int id = 0;
        int capacity = 1;
        int x = 0, y = 0, z = 0;
        Direction dir = Direction::BOTTOM;
        int level = 1;
        bool lazyInit = false;
        bool useNearGrid = false, forceUseNearGrid = false;  // a neighbouring cell will do; even for what blocks nobody
        int customUId = 0;
    };
    Prop* AddProp(const PropPlace& place);
    Prop* AddItemProp(ItemDescriptor::ItemType itemType, int itemId, int cap, int x, int y, Direction dir,
                      int level = 1);
    Gimmick* AddGimmick(int id, int x, int y, Direction dir, int level, bool lazyInit, bool useNearGrid);

    // A block's template, at that block of the map: one of the groups of a category is drawn.
    void SpawnProps(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propCategoryId);
    void SpawnPropsFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propId);
    void SpawnTreasures(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureCategoryId,
                        bool addSpawnEffect);
    void SpawnTreasuresFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureId);
    void SpawnUnits(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int unitCategoryId,
                    bool addSpawnEffect, bool isEngage, int limit = 0);
    void SpawnGimmicks(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int gimmickCategoryId);
    void SpawnPropCategory(const Actor& actor, int categoryId);  // into the room where the actor is
    void SpawnUnitCategory(const Actor& actor, int categoryId);
    const SpawnDescriptor* GetSpawnDesc(GridRoad& road, SpawnDescriptor::Type type, bool random) const;
    void CheckSpawnUnitAndTreasure(bool forceSpawnTreasure);

    // ---- Who stands where. Nobody but the stage writes the grid; an actor moves by taking cells.
    void ClearGrid();  // as large as the map, with nobody on it
    Actor* GetActorOnGrid(int x, int y, Direction dir = Direction::NONE, int distance = 1) const;
    Actor* GetActorOnGrid(GridCell cell) const { return GetActorOnGrid(cell.x, cell.y); }
    bool SetActorOnGrid(int x, int y, Actor* actor);
    bool IsEmptyGrid(int x, int y) const;
    bool CanAcquireGrid(const Actor& actor, int x, int y) const;
    bool CanAcquireGrid(const Actor& actor, GridCell cell) const { return CanAcquireGrid(actor, cell.x, cell.y); }
    bool CanAcquireGrid(const Actor& actor, Direction dir, int distance) const;
    bool CanAcquireGrid(int x, int y, int width, int height) const;
    bool TryAcquireGrid(Actor& actor, int x, int y, bool force = false);
    bool TryAcquireGrid(Actor& actor, GridCell cell) { return TryAcquireGrid(actor, cell.x, cell.y); }
    void ReleaseGrid(Actor& actor);
    struct NearArea {
        int x = 0, y = 0;
        bool includeOrigin = false;
        int width = 1, height = 1;
        int distance = 1;
        bool ignoreUnitGrid = false;  // a unit's cell counts as free
        int needWidth = 1, needHeight = 1;
    };
    std::vector<GridCell> GetNearEmptyGrids(const NearArea& area) const;  // nearer ones first
    GridCell GetNearestGrid(vec3 pos) const;
    static vec3 GetActorPosition(const Actor& actor);
    static vec3 GetActorPosition(int x, int y, int width = 1, int height = 1);
    std::optional<GridCell> FindNearestTargetCell(const Actor& caster, int range) const;
    Actor* FindNearestEnemy(const Actor& caster, int& nearestDistance) const;
    Actor* FindNearestAlly(const Actor& caster, int& nearestDistance, int findType = -1) const;  // a monster type
    bool CheckIndoor(const Actor& actor, int blockId = -1) const;  // inside the walls of the room where it is
    bool CheckIndoor(int x, int y, int blockId) const;
    bool RemoveUnit(Unit* unit);
    bool RemoveProp(Prop* prop);
    bool RemoveGimmick(Gimmick* gimmick);

    // ---- Showing things.
    void AddHUDText(Actor* target, const std::string& text, Color color);
    void AddHUDText(Actor* target, const SkillDamageInfo& info);
    void AddHUDName(Actor* target, ItemDescriptor::ItemRarity rarity);
    engine::Object* AddHUDChat(Actor* target, const std::string& text, float duration = 3);
    engine::Object* RequestHpBar(Unit* target);
    void StoreHpBar(engine::Object* hpBarObj);
    void SetBossHpBar(Unit* bossUnit);
    void SetLastHitBoss(Actor* bossActor);
    std::string GetUnitNickName(const Unit& unit, bool useDefault) const;
    engine::Object* AddEffect(int x, int y, int effectId, float adjustY);
    engine::Object* AddEffect(int x, int y, std::string_view effectName, float adjustY);
    engine::Object* AddEffect(int effectId, Actor& target, const Actor* caster);
    void ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier);
    void PlaySkillCoolEffect(const SkillDescriptor& skillDesc, bool isPositive);
    void PlaySkillCoolEffect(const SkillSlotUI* button, bool isPositive);
    void PlayerLevelUp();
    // Into the bags, and onto the screen. The slots that took it, or none when it has no room.
    std::optional<std::vector<std::pair<engine::Ref<ItemSlot>, int>>> AddItemOverlay(ItemDescriptor::ItemType type,
                                                                                     int id, int count);

    // ---- Frames, camera, turns.
    void OnFrame() override;
    void OnStep() override;
    bool MayPlayerAct() const override;  // nor while the floor is being won, lost or left
    void StartTurn(ActionPtr playerAction) override;
    void EndTurn() override;
    void SkipTurn();
    void UpdateVisibility();
    void SetCameraTarget(Actor* actor, float time);  // none: the hero
    void SetCameraTarget(int x, int y, float time);
    void UpdateCameraTransform();
    const std::optional<GridCell>& CameraGridPos() const { return _cameraGridPos; }  // in the middle of the view
    void InteractProp(Actor& actor, int x, int y, bool pickupItems);
    void PickAllNearbyItems(Actor& target);

    // ---- Won and lost.
    void PowerWordKill(Actor& boss, int blockId);  // the last boss has fallen
    void OnBossRoomPopupClosed();
    void ShowResurrection();

    // ---- Exits. None happens before the server has confirmed what was done here.
    void SendDataToServer(bool background, std::string eventMessage);
    bool ExitStage(AlertPopup& popup);
    void ExitStage();
    // Asks the pub server to let the hero go. Its answer leads to the stage of the scene manager's setup JSON, or
    // without one to the town. False when there is nobody to ask.
    bool RequestExitPub();
    void OnPressBackButton(CustomEvent& event);
    void ExitDown();  // takes the stairs
    void GotoFloor(int floorId);
    void EnterHardPassage();
    void EnterNightmarePassage();
    bool OnEnterTownPortal(AlertPopup& popup);
    bool SaveBossrunAndExit(AlertPopup& popup);

    // ---- The HUD.
    SkillSlotUI* GetSkillButton(int index) const;
    SkillSlotUI* FindSkillButton(const SkillDescriptor& skill) const;
    void UpdateSkillButton();
    void UpdateSkillButtonCoolTime();
    void InvalidateUI();
    Direction ControlDirection() const { return _controlDirection; }  // held on the pad
    int ControlCount() const { return _controlCount; }                // how often it has repeated
    bool Action();
    void ToTheBoss();
    void TeleportHero(GridCell cell);  // or beside it, if it is taken

    void Cleanup() override;
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    const DungeonLevelDescriptor* _levelDesc = nullptr;
    const DungeonFloorDescriptor* _floorDesc = nullptr;
    engine::Ref<engine::Object> _actorsObj;
    engine::Ref<Map> _map;
    std::unique_ptr<AStarAlgorithm::CellGroup> _cellGroup;

private:
    static constexpr int TOWN = 1001;
    static constexpr vec3 LAMP{0, 2, -0.5f};  // above the hero

    // StageStart.cpp
    void Listen(bool listen);
    engine::Object* HudPart(std::string_view path) const;  // none when the HUD has no such part
    const EventSceneDescriptor* EventScene() const;        // that plays on this floor
    bool FindFloor();
    void TakeZoom();
    void LayOut();
    void ShowBanner();
    void ShowPlayTip();
    void ShowScore();
    bool BuildFloor();
    void ShowHero();
    void StartEventScene();
    void EnterPub();
    void JoinPub();
    void LeavePub();
    void SetupLighting();
    engine::Routine PostStart();
    void TakeOver();  // what the hero brings along from the last floor
    void TakeOverBossRun();
    engine::Routine ShowTitleLabel();
    engine::Routine ChangeWeather();
    void ParseSetupJson_Mode();

    // StageSpawn.cpp
    template <class T>
    T* Create(const char* path, int customUId = 0);
    bool IsTaken(GridCell cell) const;
    std::optional<GridCell> DrawFreeNeighbour(GridCell cell) const;
    std::optional<GridCell> CellFor(const ActorDescriptor& desc, GridCell cell, bool useNearGrid,
                                    const char* caller) const;
    void Announce(Actor& thing);
    void AddRing(Unit& unit) const;
    void Dress(Unit& unit);
    void EquipModel_RULER_OF_MINE(Unit& unit);
    int BlockAt(int bx, int by) const;
    void AddProps(const std::vector<ActorLocation>& props, int bx, int by, PropPlace place);
    const BlockTemplateDescriptor* TemplateOf(const GridRoad& road) const;
    bool IsSpawnable(GridRoad& road, const SpawnDescriptor& desc);
    void SpawnUnitsOf(GridRoad& road);
    void SpawnTreasuresOf(GridRoad& road, bool force);

    // StageRun.cpp
    void Glide();
    void PreUpdate();
    void DressHero();
    void UpdatePlayer();
    bool ExecuteReservedEvent();
    void UpdateControlState();
    void UseStairs();
    void Refuse(const std::string& words);
    vec3 CameraPlaceFor(vec3 target) const;
    void StartTransition(vec3 target, float time);
    void MoveOn();
    void Follow(vec3 target);
    void OnPinch(float change);
    engine::Routine Collapse();
    void DropFragment(std::string_view prefab, GridCell cell);

    // StageGrid.cpp
    bool IsFree(int x, int y, int width, int height, const Actor* forWhom) const;
    bool IsGhost(const Actor& actor) const;
    bool IsShutIn(const Actor& actor) const;  // by the doors of a room that is played

    // StageLayout.cpp
    void AttachUI();
    void DetachUI();
    void SetupPortraitLayout(int deviceOrientation);
    void SetupLandscapeLayout(int deviceOrientation);
    void LayOutFor(int deviceOrientation, bool landscape);
    void SetupControlLayout();
    void ScalePad(float setting);  // 0 to 1
    ItemSlot* SkillSlotOf(int button) const;
    void ShowSkill(SkillSlotUI& button, ItemSlot* slot);
    bool IsLandscapeLayout() const { return _currentOrientation == 3 || _currentOrientation == 4; }

    // StageRooms.cpp
    GridRoad* ChallengeHere() const;  // the block where the hero is, if it has one
    void EndTurnPlatforming();
    void CheckClearGridBlock();
    void StartChallenge(GridRoad& road);
    void StartNextChallenge(GridRoad& road);
    void RemoveGimmicksOf(int blockId);
    void ShowTurnCount(const BlockClearState& state);
    void CheckPlayerEngaged();
    void OnRoomPhaseChanged(CustomEvent& event);
    void MeetBoss(GridRoom& room);
    void PlayMusic() const;
    void ShowRoomClearPhase();
    void ShowMinimapAndQuests(bool show);  // the quests only if the player wants to see them

    // StageClear.cpp
    void OnLevelClear(CustomEvent& event);
    void WinRoom(GridRoom& room, int score);
    void WinBossRoom(const GridRoom& room);
    void LoseRoom(const GridRoom& room);
    void ShowBossRoomPopup(GridRoom& room);
    void AddExitPortal();
    void EnterBossRoom();
    void KillAllEnemyUnit(int blockId);
    bool Zoom(float degreesPerSecond);
    engine::Routine PlayBossCinema_Coroutine(GridRoom* room);
    engine::Routine PlayClearPhase_Coroutine();
    engine::Routine DungeonCollapseDeadEffect_Coroutine();
    bool IsOfferingResurrection() const;  // or about to
    engine::Routine ShowResurrectionPopup(bool enable);
    void OnClickFailButton();
    bool FailRoom(AlertPopup& popup);
    void OnClickCancelResurrection();
    void OnClickConfirmResurrection();
    void ResetRoom(GridRoom& room);
    bool PlaceHero(GridCell cell);
    void OnEventSceneFinished(CustomEvent& event);
    void ResumeClearState();

    // StageExits.cpp
    void CheckExit();
    void GoBack();
    void AskToExit(std::string_view question);
    void GoToFloor(const DungeonFloorDescriptor& floor, const Unit* hero = nullptr);
    const DungeonFloorDescriptor* FloorBehindPassage() const;
    void GiveFloorBonus();
    void ExitPassage();
    bool OnClickEnterPassage(AlertPopup& popup);
    void EnterPassage(int passageLevel);
    void TownPortal();
    void GoToTown();
    void ShowBossRunScore();
    void ShowSurvivalScore();
    void ExitStage_BossRun();
    void ExitStage_Survival();
    void OnCloseRankingPopup();

    // StageRequests.cpp
    template <class T>
    T* FollowWidget(Actor& target, std::string_view prefab, engine::Object* panel, const std::string& name,
                    float height);
    void ShowText(Actor* target, const std::string& text, Color color, float size);
    const PlayerRankingInfo* RankedPlayer(const Unit& unit, int* hero = nullptr) const;
    engine::Routine ShowLevelUp();

    // StageControls.cpp
    void Hold(Direction direction, int count);
    void MoveTop(int count);
    void MoveTopRight(int count);
    void MoveRight(int count);
    void MoveBottomRight(int count);
    void MoveBottom(int count);
    void MoveBottomLeft(int count);
    void MoveLeft(int count);
    void MoveTopLeft(int count);
    void Stop(int count);
    void ChangeCameraView();
    void OnClickSkillButton(engine::Object* skillButtonObj);
    void OnClickMenuButton();
    void MenuButtonsAnimationFinish();
    void OpenScreen(engine::Object* screen, PopupOptions options);  // and folds the menu
    void OnClickMainSkillButton();
    void OnClickOptionButton();
    void OnClickInventoryButton();
    void OnClickQuestButton();
    void OnClickCharacterButton();
    void OnClickExitButton();
    void OnOptionChanged(CustomEvent& event);
    void OnDeviceOrientationChanged(CustomEvent& event);
    void OnQuestObjectiveUpdated(CustomEvent& event);
    void OnSkillPopupClosed(CustomEvent& event);
    void OnExecuteEventScene(CustomEvent& event);

    // StagePub.cpp
    void OnPlayerEntered(const EnterPubRequest& entered, bool isLocal);
    void OnPlayerLeft(int playerId);
    engine::Routine LeavePubUnanswered();
    void OnRecvChatMessage(CustomEvent& event);
    NetworkResult NetworkEventHandler(std::uint16_t packetType, std::string_view frame);
    Unit* FindPlayer(int playerId) const;
    void SendEnterPub(int x, int y, Direction dir);

    engine::Ref<Stage> _parent;
    int _instanceId = 0;
    StagePlayMode _mode = StagePlayMode::NORMAL;
    StageClearState _clearState = StageClearState::NOT_CLEAR;
    int _eventId = 0;
    engine::Ref<EventPopup> _eventPopup;
    const EventSceneCharacterDescriptor* _charDesc = nullptr;  // the hero of an event scene
    std::optional<CustomEvent> _reservedEvent;                 // a change of stage that the next frame carries out
    bool _isLeaving = false;                                   // an exit is under way
    bool _returnToPub = false, _requestExitPub = false;
    std::vector<PlayerRankingInfo> _playerRankingList;
    bool _postStartCompleted = false, _preUpdateCompleted = false, _updateEnterDungeon = false;

    struct Gliding {
        engine::Ref<engine::Object> object;
        vec3 from, to, shown;
    };
    std::vector<Gliding> _gliding;  // who has moved in the last step

    Grid<engine::Ref<Actor>> _grid;  // who holds each cell
    Actors<Unit> _bossList;
    int _bossRoomId = 0;
    std::optional<GridCell> _bossRoomPos;
    engine::Ref<engine::Object> _envEffectObj;

    bool _isPlayerEngaged = false, _isRoomClearPhase = false;
    int _spawnTurnCount = 0, _waveCount = 0;
    int _reservedEnterBossRoomId = 0;
    engine::Ref<Unit> _lastHitBoss;
    int _resurrectionCount = 0;
    bool _playingResurrection = false, _playCollapseEffect = true;
    bool _floorCounted = false, _floorBonusGiven = false;  // once, however often the player tries to leave
    bool _AIDebug = false;

    engine::Ref<engine::Object> _mainCamera, _uiCamera, _listenerObj, _pointLightObj, _dirLightObj;
    float _mainCameraZoom = CAMERA_ZOOM_DEFAULT;
    int _mainCameraRotation = 0;  // quarter turns
    bool _cameraFixed = false;    // on a cell, instead of following somebody
    GridCell _cameraFixedCell{-1, -1};
    engine::Ref<Actor> _cameraTarget;  // none: the hero
    bool _cameraTransition = false;
    float _cameraTransitionCount = 0, _cameraTransitionTime = 1;
    vec3 _cameraPosFrom{0}, _cameraPosTo{0};
    std::optional<GridCell> _cameraGridPos;
    int _currentOrientation = 1;  // of the device, when the HUD was laid out

    engine::Ref<engine::Object> _stageUI, _hudPanelLower, _hudPanelUpper, _classicBG, _smartBG, _entrance;
    engine::Ref<engine::Object> _itemOverlay, _objectiveOverlay, _newItemIcon, _failButton, _questInfoUI;
    engine::Ref<ui::Label> _turnCountLabel, _tipLabel, _scoreLabel, _questLabel;
    engine::Ref<Minimap> _minimap;
    std::array<engine::Ref<SkillSlotUI>, NUMBER_OF_SKILL_SLOT> _skillButtons;
    std::vector<engine::Ref<engine::Object>> _hpBarObjPool;
    Direction _controlDirection = Direction::NONE;
    int _controlCount = 0;
    bool _isMenuOpen = false;
    int _gold = -1, _crystal = -1;  // as the HUD shows them
    engine::Ref<GameServer> _gameServer;
    std::unique_ptr<Chatting> _chatting;
};
