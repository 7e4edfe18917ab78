/*
 * Runs one floor from its setup JSON to its cleanup. OnCreate adds the parts and the two turn
 * phases; OnStart looks the floor up in the tables, generates it and takes over the hero, and
 * PostStart finishes the hero one frame later. After that OnFrame drives input, camera and HUD,
 * while StartTurn and EndTurn carry the turns. The parts work on what the stage holds: the hero,
 * the lists of units, props and gimmicks, and the grid. OnDisable and OnEnable detach and attach
 * the listeners and the HUD when the floor is put aside and taken up again.
 */
#include "stage/StageInstance.h"

#include <algorithm>

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/heroes/SkillManager.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "actors/ActorController.h"
#include "actors/CellGroup.h"
#include "actors/actions/Walking.h"
#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "screens/character/skills/SkillPopup.h"
#include "screens/dungeon/event/EventPopup.h"
#include "shell/OptionType.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "stage/Stage.h"
#include "stage/StageSetup.h"
#include "stage/hud/DirectionPad.h"
#include "stage/hud/FloorBanner.h"
#include "stage/hud/HudMenu.h"
#include "stage/hud/OverheadWidgets.h"
#include "stage/hud/SkillBar.h"
#include "stage/hud/StageHud.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "stage/play/Costume.h"
#include "stage/play/PubSession.h"
#include "stage/play/Reach.h"
#include "stage/play/RoomPlay.h"
#include "stage/play/SpawnRules.h"
#include "stage/play/StageExits.h"
#include "stage/play/StageGenerator.h"
#include "stage/play/StageOutcome.h"
#include "stage/play/StageSpawner.h"
#include "stage/play/StageStory.h"
#include "stage/view/Gliding.h"
#include "stage/view/StageAtmosphere.h"
#include "stage/view/StageCamera.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(StageInstance);

// Removes the entry for this actor and tells whether there was one. Null is refused, since an
// empty reference in the list could otherwise match it.
template <class T>
bool Take(std::vector<engine::Ref<T>>& list, const T* actor) {
    const auto found = std::find_if(list.begin(), list.end(), [actor](const auto& one) { return one == actor; });
    if (!actor || found == list.end()) return false;
    list.erase(found);
    return true;
}

// Called on start, on enable and on disable, so that a changed speed neither enters the stage nor
// leaves with it.
void ResetTimeScale() { engine::Clock::Current().SetTimeScale(GlobalConfiguration::Current().BaseTimeScale); }

}  // namespace

StageInstance::StageInstance()
    : _setup(std::make_unique<StageSetup>()),
      _grid(std::make_unique<StageGrid>()),
      _gliding(std::make_unique<Gliding>()) {}

// Defined here because the unique_ptr members need the complete types of what they delete.
StageInstance::~StageInstance() = default;

void StageInstance::SetParent(Stage* stage) { _parent = stage; }

// Also false as long as FindFloor has not set _desc.
bool StageInstance::IsDungeon() const { return _desc && _desc->_type == DungeonDescriptor::DungeonType::DUNGEON; }

bool StageInstance::IsPub() const { return _desc && _desc->_type == DungeonDescriptor::DungeonType::PUB; }

// The start

void StageInstance::OnCreate() {
    _actorsObj = Find("Actors");
    _map = Find<Map>("Map");
    AddParts();

    _phase.Setup<States>();
    _phase.SetState(States::Control, {}, engine::Bind(this, &StageInstance::UpdateControlState));
    _phase.SetState(States::Action, {}, [this] { ExecuteTurn(); });
    // Control waits for the player and Action plays the turn; these two events lead back and forth
    // between them.
    _phase.AddTransition(States::Control, States::Action, "START_TURN");
    _phase.AddTransition(States::Action, States::Control, "END_TURN");
}

// Must run before any forward, listener or phase callback uses a part, as all of them go through
// these pointers. PubSession is the exception: OnStart adds it, and only for the pub.
void StageInstance::AddParts() {
    _spawner = &Host().Add<StageSpawner>();
    _rules = &Host().Add<SpawnRules>();
    _rooms = &Host().Add<RoomPlay>();
    _outcome = &Host().Add<StageOutcome>();
    _exits = &Host().Add<StageExits>();
    _story = &Host().Add<StageStory>();
    _camera = &Host().Add<StageCamera>();
    _atmosphere = &Host().Add<StageAtmosphere>();
    _hud = &Host().Add<StageHud>();
}

void StageInstance::OnStart() {
    // Has to come first: the lines below read _desc, _mode and the story's scene, which are filled
    // in there.
    if (!FindFloor()) return _parent->PopInstance();
    _hud->AttachUI();
    _hud->Begin();
    _camera->AttachListener();
    _camera->TakeZoom(_story->Scene());
    _atmosphere->SetupLighting();
    LayOut(_manager->CurrentDeviceOrientation());

    _turnCount = 1;
    _phase.Init(States::Control);
    // Sets _player, which the next lines dereference, so a failed build must leave at this point.
    if (!BuildFloor()) return _parent->PopInstance();
    _hud->ShowHero();
    _camera->TakeFirstLook(_story->Scene());
    _atmosphere->PutLampAbove(*_player);
    // Comes only after the build, because the handlers reach for the map, the HUD and the hero.
    Listen(true);

    if (IsEventMode()) {
        _story->StartEventScene();
    } else {
        // Only a normal visit is entered as the account's dungeon; an event scene leaves that
        // entry alone.
        EgoPlayer::Instance().SetDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id);
        // The weather is passed as the banner's callback, so it is not started here directly.
        _hud->Banner().ShowTitleLabel(engine::Bind(_atmosphere, &StageAtmosphere::StartWeather));
    }
    SceneManagerGame* game = SceneManagerGame::Instance();
    if (ResourceUI* resources = game->ResourceOverlay()) resources->Host().SetActive(false);
    EventManager::Instance().DispatchEvent({QuestManager::QUEST_OBJECTIVE_UPDATED});
    _hud->InvalidateUI();
    if (_mode == StagePlayMode::COLLAPSE) _atmosphere->StartCollapse();
    if (IsPub()) {
        _pub = &Host().Add<PubSession>();
        _pub->Enter();
    } else if (engine::Object* server = game->GameServerObj()) {
        // Only the pub uses the connection to the game server; on other floors one that is still
        // there is cut.
        server->Get<GameServer>()->Disconnect(true);
    }
    ResetTimeScale();
    Run(PostStart());
}

// False, with a line in the log, when the tables lack what the setup JSON names.
bool StageInstance::FindFloor() {
    const SetupTarget target = StageSetup::ParseSetupJson(_setupJson);
    TableManager& tables = TableManager::Instance();
    const auto missing = [](const char* what, int id) {
        engine::log::Error(std::string(what) + " NOT EXIST ! id=" + std::to_string(id));
        return false;
    };
    // Before the tables are searched, since OnStart asks the story for its scene and role later
    // on.
    _story->Load(target.eventId);

    const DungeonDescriptor* dungeon = tables.World()._dungeons.Find(target.spotId);
    if (!dungeon) return missing("dungeonDesc", target.spotId);
    const DungeonLevelDescriptor* level = dungeon->_levelDict.Find(target.levelId);
    if (!level) return missing("levelDesc", dungeon->_id);
    const DungeonFloorDescriptor* floor = level->FindFloor(target.floorId);
    if (!floor) return missing("floorDesc", target.floorId);

    tables.LoadBlockTemplateXml(dungeon->_id, false);
    ResourceManager::Load("BGM/" + dungeon->_bgm);  // made ready while the screen is still dark
    // Set together, after all three were found. _desc also tells OnEnable that the floor has been
    // started, so it must not be set on a failure.
    _desc = dungeon, _levelDesc = level, _floorDesc = floor;
    _mode = level->_mode;
    _fogEnabled = level->_fogEnabled;
    *_setup = StageSetup(_setupJson, _mode);
    return true;
}

// The generator lives only in this function, so all that the stage needs later is taken out of it
// here. If it fails, nothing is taken over and _player stays unset.
bool StageInstance::BuildFloor() {
    StageGenerator generator;
    generator.Setup(*this);
    if (!generator.Generate(_story->HeroRole())) return false;
    _player = generator.Player();
    _bossRoomId = generator.BossRoomId();
    _cellGroup = generator.TakeCellGroup();
    _atmosphere->SetEnvEffect(generator.EnvEffectObj());
    return true;
}

// The first frame shows nothing of the floor: meanwhile the hero gets ready.
engine::Routine StageInstance::PostStart() {
    _camera->SetBlind(true);
    co_await engine::NextFrame();
    _camera->SetBlind(false);
    _setup->HandOver(*_player);
    // After the hand-over, so that the hit points of a saved run have the last word.
    TakeOverBossRun();
    UpdateVisibility();
    UpdateSkillButtonCoolTime();
    // Until now OnFrame has stopped right after PreUpdate; from here on it does its full work.
    _postStartCompleted = true;
}

// A run that was saved goes on.
void StageInstance::TakeOverBossRun() {
    BossRun& run = BossRun::Instance();
    // A start floor of 0 or less means that no run was saved. This is asked before TakeSaved, so a
    // floor of another mode leaves the saved run untouched.
    if (_mode != StagePlayMode::BOSSRUN || run.SavedRun().startFloorId <= 0) return;
    const BossRun::Saved saved = run.TakeSaved();
    // Saved hit points of 250 are set as they are; 0 leaves the hero with what he has.
    if (saved.hp > 0) _player->SetHp(saved.hp);
    for (const int id : saved.buffIds) _player->AddAbnormality(std::make_shared<Abnormality>(id));
}

// Put aside for a scene, taken up again, and ended

void StageInstance::OnDisable() {
    ResetTimeScale();
    _camera->DetachListener();
    _hud->DetachUI();
    Listen(false);
}

// The first time there is nothing to take up yet: OnStart does it all.
void StageInstance::OnEnable() {
    ResetTimeScale();
    if (!_desc) return;
    _hud->AttachUI();
    _camera->AttachListener();
    Listen(true);
    _atmosphere->PlayMusic();
    _atmosphere->SetupLighting();
    // Turns of the device went unheard while the listeners were off, so the orientation is
    // compared here.
    if (const auto device = _manager->CurrentDeviceOrientation(); device != _currentOrientation) LayOut(device);
    _outcome->ResumeClearState();
}

void StageInstance::Cleanup() {
    ActorManager::Cleanup();  // while the actors are still there
    // The hero's data must forget this unit before the actors are destroyed below.
    if (_player && _player->Hero()) _player->Hero()->RemoveInstance(_player);
    _hud->Cleanup();
    if (_actorsObj) _actorsObj->DestroyChildren();
    if (_map) _map->Cleanup();
    _units.clear();
    _props.clear();
    _gimmicks.clear();
    _bossList.clear();
    *_grid = {};
    _cellGroup = nullptr;
}

// What the floor hears while it is on top, and which part answers

void StageInstance::Listen(bool listen) {
    using engine::Bind;
    // One table serves both adding and removing, so the two can't drift apart. The handlers are
    // bound anew on each call, so removal relies on equal object and method giving an equal
    // handler. Call it in pairs: true when the floor comes up, false when it goes.
    const std::pair<const char*, EventManager::EventHandler> listeners[] = {
        {SceneManagerBase::DEVICE_ORIENTATION_CHANGED, Bind(this, &StageInstance::OnDeviceOrientationChanged)},
        {SceneManagerBase::PRESS_BACK_BUTTON, Bind(_exits, &StageExits::OnPressBackButton)},
        {OPTION_CHANGED, Bind(this, &StageInstance::OnOptionChanged)},
        {LEVEL_CLEAR, Bind(_outcome, &StageOutcome::OnLevelClear)},
        {ROOM_PHASE_CHANGED, Bind(_rooms, &RoomPlay::OnRoomPhaseChanged)},
        {QuestManager::QUEST_OBJECTIVE_UPDATED, Bind(_hud, &StageHud::OnQuestObjectiveUpdated)},
        {EventPopup::EVENT_SCENE_FINISHED, Bind(_story, &StageStory::OnEventSceneFinished)},
        {QuestManager::EXECUTE_EVENT_SCENE, Bind(_story, &StageStory::OnExecuteEventScene)},
        {SkillPopup::SKILL_POPUP_CLOSED, Bind(&_hud->Skills(), &SkillBar::OnSkillsChanged)},
        {SkillManager::SKILL_LEARNED, Bind(&_hud->Skills(), &SkillBar::OnSkillsChanged)},
    };
    const auto pinch = Bind(_camera, &StageCamera::OnPinch);
    if (listen) {
        for (const auto& [type, handler] : listeners) EventManager::Instance().AddEventListener(type, handler);
        engine::Input::Current().AddPinch(pinch);
    } else {
        for (const auto& [type, handler] : listeners) EventManager::Instance().RemoveEventListener(type, handler);
        engine::Input::Current().RemovePinch(pinch);
    }
}

void StageInstance::OnOptionChanged(CustomEvent& event) {
    const int value = event.Get<int>("value");
    switch (event.Get<OptionType>("type")) {
        case OptionType::CONTROL:
            return _hud->Pad().SetupControlLayout(_hud->IsLandscapeLayout());
        case OptionType::CONTROL_SCALE:
            // The option is a percentage: 80 becomes a scale of 0.8.
            return _hud->Pad().Scale(static_cast<float>(value) / 100);
        case OptionType::GRAPHIC:
            // Any value but 0 shows the sky, whereas the grid and HDR options below turn on only
            // with 1.
            _atmosphere->ShowSky(value != 0);
            return UpdateVisibility();
        case OptionType::GRID:
            return value == 1 ? _map->ShowBlockGrid() : _map->HideBlockGrid();
        case OptionType::HDR:
            return _atmosphere->ShowHDR(value == 1);
        default:
            return;
    }
}

void StageInstance::OnDeviceOrientationChanged(CustomEvent& event) {
    if (const auto device = event.Get<engine::Orientation>("orientation"); device != _currentOrientation)
        LayOut(device);
}

// Left and right landscape share one layout, yet count as different orientations, so turning from
// one to the other lays out again with the same result.
void StageInstance::LayOut(engine::Orientation device) {
    _currentOrientation = device;
    const bool landscape =
        device == engine::Orientation::LandscapeLeft || device == engine::Orientation::LandscapeRight;
    _camera->SetLandscape(landscape);
    _atmosphere->FitFog(landscape);
    landscape ? _hud->SetupLandscapeLayout() : _hud->SetupPortraitLayout();
}

// The frame

void StageInstance::OnStep() {
    // The two calls enclose the step of the actors. OnFrame then shows them on their way, by the
    // part of the step that the clock reports.
    _gliding->BeforeStep(*this);
    ActorManager::OnStep();
    _gliding->AfterStep();
}

void StageInstance::OnFrame() {
    _gliding->Show(engine::Clock::Current().StepPart());
    // Runs once, in the first frame, without waiting for PostStart: the hero has to be dressed
    // before anything is shown.
    if (!std::exchange(_preUpdateCompleted, true)) PreUpdate();
    if (!_postStartCompleted) return;
    ActorManager::OnFrame();
    _hud->UpdateMinimap();
    _hud->ClearUpButtons();
    _hud->ArrangeNews();
    UpdatePlayer();

    // A copy on purpose: CameraGridPos returns a reference, which would change along with the
    // camera and make the comparison below useless.
    const auto seen = CameraGridPos();
    _camera->UpdateCameraTransform();
    const bool hasMoved = CameraGridPos() != seen;
    // Reported once, in the first frame that gets this far.
    if (!std::exchange(_updateEnterDungeon, true))
        EgoPlayer::Instance().Trigger().UpdateEnterDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id, 0);
    // A story event that starts now ends the frame early, so the room check, the score and the
    // exit check wait for a later one.
    if (ClearState() == StageClearState::NOT_CLEAR && _story->ExecuteReservedEvent()) return;
    _rooms->CheckClearGridBlock();
    // StartTurn does nothing in event mode, so no EndTurn refreshes what is visible; the camera's
    // move to another cell does it instead.
    if (IsEventMode() && hasMoved) UpdateVisibility();
    if (_mode == StagePlayMode::SURVIVAL || _mode == StagePlayMode::BOSSRUN) _hud->UpdateScore();
    _exits->CheckExit();  // the last frame of a floor, perhaps
}

void StageInstance::PreUpdate() {
    if (!_player) return;
    PutOnCostume(*_player, _story->HeroRole());
    _player->Restore(0, false);
    UpdateSkillButtonCoolTime();
}

void StageInstance::UpdatePlayer() {
    if (!_player) return;
    if (IsCalm()) {
        _atmosphere->Follow(*_player);
        _hud->UpdateMoney();
    }
    _player->Controller()->ProcessInput();  // which lets go when a boss appears
}

// The turn

bool StageInstance::MayPlayerAct() const {
    // Adds to the turn system's own answer: the floor must be calm, no exit under way and no
    // resurrection on offer.
    return SimultaneousTurnSystem::MayPlayerAct() && IsCalm() && !_exits->IsLeaving() &&
           !_outcome->IsOfferingResurrection();
}

void StageInstance::UpdateControlState() {
    // A hero who can't be controlled gives no input, so the game would stand still; an empty
    // action lets the turn go by. A dead hero or an exit under way starts none.
    if (_player && _player->IsAlive() && !_player->Condition().Controllable() && !_exits->IsLeaving())
        StartTurn(nullptr);
}

void StageInstance::StartTurn(ActionPtr playerAction) {
    if (IsEventMode()) return;
    // In the pub an action goes straight into the hero's queue. It is dropped when there is no
    // hero, no action or no room in the queue.
    if (IsPub()) {  // without turns
        if (_player && playerAction && _player->Controller()->CanAddActionQueue())
            _player->Controller()->AddActionQueue(std::move(playerAction));
        return;
    }
    // CheckPlayerEngaged opens the skill screen again at the end of the turn, if no cooldown is
    // left.
    _hud->Menu().AllowSkillScreen(false);
    SimultaneousTurnSystem::StartTurn(std::move(playerAction));
}

// Goes to the turn system directly, so the event and pub checks of StartTurn and its lock on the
// skill screen don't apply.
void StageInstance::SkipTurn() { SimultaneousTurnSystem::StartTurn(nullptr); }

void StageInstance::EndTurn() {
    // The hero picks up what lies on his own cell before anything else of the turn is settled.
    if (_player && _player->IsAlive()) reach::InteractProp(*this, *_player, _player->x(), _player->y(), true);
    UpdateVisibility();
    // They come and go meanwhile. One that fails takes nothing from the others.
    const auto each = [](const auto& actors, auto call) {
        // The copy keeps the loop valid when a call adds or removes actors. Whoever is added
        // meanwhile is not visited by this pass.
        const auto now = actors;
        for (const auto& actor : now)
            if (actor) engine::log::Guarded(actor->Host().Name(), [&] { call(*actor); });
    };
    each(_units, [](Unit& unit) { unit.SkillCoolTimeDown(); });
    _rooms->EndTurnPlatforming();
    // Stands between the passes, and each pass copies its list afresh: a unit spawned here misses
    // the cooldown above but is included in the EndTurn calls below.
    _rules->CheckSpawnUnitAndTreasure(false);
    CheckPlayerEngaged();
    const auto end = [](Actor& actor) { actor.EndTurn(); };
    each(_units, end);
    each(_props, end);
    each(_gimmicks, end);
    // After all actors have ended their turn, since the stairs may take the hero off the floor.
    _exits->UseStairs();
    UpdateSkillButtonCoolTime();
    SimultaneousTurnSystem::EndTurn();
}

// The hero

// Who fights can't tidy up: while an enemy is after the hero, the pad stops, and the whole stage hears of it.
void StageInstance::CheckPlayerEngaged() {
    if (!_player) return;
    _hud->Menu().AllowSkillScreen(_player->SkillCoolDict().size() == 0);
    // One enemy is enough, but it must be engaged and still standing; a fallen one no longer holds
    // the hero in the fight.
    const bool engaged = std::ranges::any_of(_units, [this](const auto& unit) {
        return unit && _player->IsEnemy(unit) && unit->Controller()->IsEngaged() && !unit->IsFallen();
    });
    if (engaged) _hud->Pad().LetGo();
    SetPlayerEngaged(engaged);
}

void StageInstance::SetPlayerEngaged(bool engaged) {
    // Listeners hear only of changes: three turns in a fight give one event at its start, not
    // three.
    if (_isPlayerEngaged == engaged) return;
    _isPlayerEngaged = engaged;
    EventManager::Instance().DispatchEvent({PLAYER_ENGAGED, {{"engaged", engaged}}});
}

// Needed in a fight and on room blocks; without a hero the answer is false.
bool StageInstance::IsNeedEightWayControl() const {
    return _player && (_isPlayerEngaged || _player->IsPlayingRoomBlock());
}

bool StageInstance::PlaceUnit(Unit& unit, GridCell cell) {
    // On failure the unit has not been moved. On success the cell taken may lie near the wanted
    // one, so StandOnCell works from the unit and not from the argument.
    if (!_grid->TryAcquireNear(unit, cell)) return false;
    StandOnCell(unit);
    return true;
}

void StageInstance::TeleportHero(GridCell cell) {
    if (!_player || !PlaceHero(cell)) return;
    // The camera follows at once instead of in the next frame, and visibility is worked out after
    // it has arrived.
    _camera->UpdateCameraTransform();
    UpdateVisibility();
}

void StageInstance::ToTheBoss() {
    // Does nothing while no position of a boss room is known.
    if (_bossRoomPos) TeleportHero(*_bossRoomPos);
}

// Who is on the floor

void StageInstance::Enlist(Unit& unit) {
    // Each actor goes into two places: the dictionary by id, which UpdateVisibility walks, and the
    // list of its kind, which EndTurn walks. One that is missing from either would be passed over
    // there.
    _actorDict.Add(unit.Id(), &unit);
    _units.emplace_back(&unit);
}

void StageInstance::Enlist(Prop& prop) {
    _actorDict.Add(prop.Id(), &prop);
    _props.emplace_back(&prop);
}

void StageInstance::Enlist(Gimmick& gimmick) {
    _actorDict.Add(gimmick.Id(), &gimmick);
    _gimmicks.emplace_back(&gimmick);
}

bool StageInstance::RemoveUnit(Unit* unit) {
    Take(_units, unit);
    // The bar is taken off the unit and given back to the HUD before the unit is removed, so it
    // doesn't go with it.
    _hud->Overheads().StoreHpBar(unit->TakeHpBar());
    RemoveActor(unit);
    return true;
}

bool StageInstance::RemoveProp(Prop* prop) {
    if (!Take(_props, prop)) return false;
    RemoveActor(prop);
    return true;
}

bool StageInstance::RemoveGimmick(Gimmick* gimmick) {
    if (!Take(_gimmicks, gimmick)) return false;
    // The gimmick takes its leave while it is still registered, and only once it was found in the
    // list.
    gimmick->LeaveStage();
    RemoveActor(gimmick);
    return true;
}

void StageInstance::UpdateVisibility() {
    // Walks a copy, so that an actor may change the dictionary during its update.
    const auto actors = _actorDict;
    for (const auto& [id, each] : actors)
        if (auto* actor = dynamic_cast<Actor*>(each.Get())) actor->UpdateVisibility();
    // A single boss has the large bar of the HUD.
    for (const auto& boss : _bossList) {
        if (!boss || boss->IsFallen() || !boss->Controller()->IsEngaged()) continue;
        // The length of the whole list counts. With two bosses each engaged one shows its own bar;
        // with one, the small bar is hidden and the HUD is told of the boss instead.
        boss->SetShowHpBar(_bossList.size() > 1);
        if (_bossList.size() == 1) _hud->SetLastHitBoss(boss);
    }
}
