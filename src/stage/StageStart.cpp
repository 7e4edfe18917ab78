/*
 * Brings a stage up and takes it down again: the floor is resolved from the setup JSON and
 * generated, then the HUD, camera, lights and sound follow. OnCreate finds the scene objects and
 * defines the turn states, OnStart builds the floor, and OnEnable and OnDisable hook the stage up
 * and unhook it later on. FindFloor has to succeed first, because _desc, _levelDesc, _floorDesc
 * and _mode feed the steps after it. Title, weather and the hidden first frame run as routines
 * beside normal play. A pub takes its own path, with fixed props, chat and a server connection.
 */
#include <algorithm>
#include <cmath>

#include "account/EgoPlayer.h"
#include "core/EngineHelper.h"
#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/StringHelper.h"
#include "core/Well512.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/base/Log.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Environment.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Tween.h"
#include "screens/character/hud/UnitHpBar.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/items/GetItemOverlay.h"
#include "shell/Chatting.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"
#include "shell/net/GameServer.h"
#include "stage/Map.h"
#include "stage/Minimap.h"
#include "stage/Stage.h"
#include "stage/StageGenerator.h"
#include "stage/StageInstance.h"
#include "units/Prop.h"
#include "units/Unit.h"

using engine::Localized;
using engine::Object;

namespace {

using DungeonType = DungeonDescriptor::DungeonType;

constexpr int STORMY_DUNGEONS[] = {3001, 3011};  // where the weather changes
constexpr int PLAY_TIPS = 8, TIP_DRAWS = 10, TIP_SHOWS = 2;

// What stands in every pub.
constexpr struct {
    int id, x, y;
    Direction dir;
    bool useNearGrid;
} PUB_PROPS[] = {
    {100200021, 32, 22, Direction::BOTTOM, true}, {100200022, 32, 19, Direction::BOTTOM, true},
    {100200031, 19, 28, Direction::BOTTOM, true}, {100200031, 21, 28, Direction::BOTTOM, true},
    {100200031, 18, 8, Direction::BOTTOM, true},  {100200031, 20, 8, Direction::BOTTOM, true},
    {100200031, 18, 6, Direction::BOTTOM, true},  {100200031, 20, 6, Direction::BOTTOM, true},
    {100200041, 24, 11, Direction::LEFT, false},
};
constexpr GridCell PUB_DOOR{14, 31};

// Accepts a missing part as well as one without a label, so callers can pass on what HudPart
// returns without a check.
void Write(Object* part, std::string_view text) {
    if (auto* label = part ? part->Get<ui::Label>() : nullptr) label->SetText(text);
}
// Fading in activates the object first. Fading out leaves it active, so the caller has to hide it
// once the tween has had time to run, as ShowTitleLabel does.
void Fade(Object* part, bool in) {
    if (!part) return;
    if (in) part->SetActive(true);
    if (auto* tween = part->Get<ui::Tween>()) {
        tween->Play(in);
        tween->ResetToBeginning();
    }
}

bool IsPlainNumber(float zoom) { return !std::isnan(zoom); }

}  // namespace

// Coming and going

void StageInstance::OnCreate() {
    // Each pair holds a reference to the member itself, so assigning to object in the loop fills
    // the fields of the stage.
    const std::pair<engine::Ref<Object>&, const char*> places[] = {
        {_mainCamera, "Game Root/Main Camera"},
        {_pointLightObj, "Game Root/Point light"},
        {_dirLightObj, "Game Root/Directional light"},
        {_listenerObj, "Game Root/Audio Listener"},
        {_uiCamera, "UI Root/Camera"},
    };
    for (const auto& [object, path] : places) object = engine::Scene::Current().FindAnywhere(path);
    _actorsObj = Find("Actors");
    _map = Find<Map>("Map");

    // A turn goes round these two states: START_TURN leads from Control to Action, whose callback
    // is ExecuteTurn, and END_TURN leads back. The starting state is not chosen here but by Init
    // in OnStart.
    _phase.Setup<States>();
    _phase.SetState(States::Control, {}, engine::Bind(this, &StageInstance::UpdateControlState));
    _phase.SetState(States::Action, {}, [this] { ExecuteTurn(); });
    _phase.AddTransition(States::Control, States::Action, "START_TURN");
    _phase.AddTransition(States::Action, States::Control, "END_TURN");
}

// The first time there is nothing to take up yet: OnStart does it all.
void StageInstance::OnEnable() {
    engine::Clock::Current().SetTimeScale(EgoPlayer::Instance().BaseTimeScale());
    // FindFloor sets _desc once dungeon, level and floor are all found, so a null here means that
    // the stage has not started.
    if (!_desc) return;
    AttachUI();
    Show(_stageUI, true);
    Listen(true);
    if (IsPub()) JoinPub();
    PlayMusic();
    SetupLighting();
    if (static_cast<int>(_manager->CurrentDeviceOrientation()) != _currentOrientation) LayOut();  // turned meanwhile
    ResumeClearState();
}

void StageInstance::OnDisable() {
    // A widget in this panel counts as speech if there is a 'c' anywhere in its name, so choose
    // the names of new widgets with that in mind.
    if (_hudPanelUpper)
        for (const auto& widget : _hudPanelUpper->Children())
            if (widget->Name().find('c') != std::string::npos) widget->SetActive(false);  // what somebody said
    // The routines that show these have ended.
    Show(_entrance, false);
    if (_tipLabel) _tipLabel->Host().SetActive(false);

    engine::Clock::Current().SetTimeScale(EgoPlayer::Instance().BaseTimeScale());
    _playCollapseEffect = false;
    DetachUI();
    Listen(false);
    LeavePub();
}

void StageInstance::OnDestroy() {
    // The base class goes first, so that its teardown still finds the HUD in place.
    ActorManager::OnDestroy();
    if (_stageUI) _stageUI->Destroy();
}

// Takes the floor out of the stage. The order counts: whatever needs live actors comes first, then
// their objects are destroyed, and the containers and flags are reset last.
void StageInstance::Cleanup() {
    ActorManager::Cleanup();  // while the actors are still there
    // The hero keeps a list of its instances, so this one is taken off before the actor objects
    // are destroyed below.
    if (_player && _player->Hero()) _player->Hero()->RemoveInstance(_player);
    if (auto* overlay = _itemOverlay ? _itemOverlay->Get<GetItemOverlay>() : nullptr) overlay->Cleanup();
    if (_minimap) _minimap->Cleanup();
    for (Object* parent : {_hudPanelLower.Get(), _hudPanelUpper.Get(), _actorsObj.Get()})
        if (parent) parent->DestroyChildren();
    if (_map) _map->Cleanup();
    // These must not keep entries for objects that were destroyed above.
    _hpBarObjPool.clear();
    _units.clear();
    _props.clear();
    _gimmicks.clear();
    _bossList.clear();
    _grid = {};
    _cellGroup = nullptr;
    // Without this the next floor would begin with the clear state of the last one.
    _clearState = StageClearState::NOT_CLEAR;
    _isRoomClearPhase = false;
}

// Adds and removes the same table of events, so one that is added to the table is unhooked again
// without further work. Calls should come in pairs: OnStart or OnEnable switches listening on,
// OnDisable switches it off.
void StageInstance::Listen(bool listen) {
    static constexpr std::pair<const char*, void (StageInstance::*)(CustomEvent&)> events[] = {
        {SceneManagerBase::DEVICE_ORIENTATION_CHANGED, &StageInstance::OnDeviceOrientationChanged},
        {SceneManagerBase::PRESS_BACK_BUTTON, &StageInstance::OnPressBackButton},
        {"OPTION_CHANGED", &StageInstance::OnOptionChanged},
        {LEVEL_CLEAR, &StageInstance::OnLevelClear},
        {ROOM_PHASE_CHANGED, &StageInstance::OnRoomPhaseChanged},
        {"QUEST_OBJECTIVE_UPDATED", &StageInstance::OnQuestObjectiveUpdated},
        {EventPopup::EVENT_SCENE_FINISHED, &StageInstance::OnEventSceneFinished},
        {"EXECUTE_EVENT_SCENE", &StageInstance::OnExecuteEventScene},
        {"SKILL_POPUP_CLOSED", &StageInstance::OnSkillPopupClosed},
    };
    // Removal passes a freshly made Bind and no stored handle, so it depends on two binds of the
    // same object and method being equal. A lambda in the table would break that.
    for (const auto& [type, method] : events) {
        if (listen)
            EventManager::Instance().AddEventListener(type, engine::Bind(this, method));
        else
            EventManager::Instance().RemoveEventListener(type, engine::Bind(this, method));
    }
    const auto pinch = engine::Bind(this, &StageInstance::OnPinch);
    if (listen)
        engine::Input::Current().AddPinch(pinch);
    else
        engine::Input::Current().RemovePinch(pinch);
}

// The start

void StageInstance::OnStart() {
    // Nothing of the HUD has been attached at this point, so a floor that can't be found ends here
    // with the parent popping the stage.
    if (!FindFloor()) return _parent->PopInstance();
    AttachUI();
    Show(_hudPanelLower, true);
    Show(HudPart("LevelUp"), false);
    if (_turnCountLabel) _turnCountLabel->Host().SetActive(false);
    TakeZoom();
    ShowBanner();
    ShowPlayTip();
    SetupLighting();
    ShowScore();
    LayOut();
    Show(_entrance, false);

    _turnCount = 1;
    _phase.Init(States::Control);
    // Generation can fail as well. Events are not listened to until the floor stands, so this
    // return comes before Listen(true).
    if (!BuildFloor()) return _parent->PopInstance();
    ShowHero();
    Listen(true);

    // An event scene is not recorded as the player's current dungeon. It also goes without the
    // title, and so without the change of weather that ShowTitleLabel starts at its end.
    if (IsEventMode()) {
        StartEventScene();
    } else {
        EgoPlayer::Instance().SetDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id);
        Run(ShowTitleLabel());
    }
    SceneManagerGame* game = SceneManagerGame::Instance();
    if (ResourceUI* resources = game->ResourceOverlay()) resources->Host().SetActive(false);
    // Sent after Listen(true) and after ShowHero has looked up the quest label, so that this stage
    // hears the first update too.
    EventManager::Instance().DispatchEvent({"QUEST_OBJECTIVE_UPDATED"});
    InvalidateUI();
    Show(_questInfoUI, engine::Preferences::Current().GetBool("SHOW_QUEST_INFO", true));
    if (_minimap && EgoPlayer::Instance().ClearMinimapAlways()) _minimap->ShowAllMinimap();
    if (_mode == StagePlayMode::COLLAPSE) Run(Collapse());
    // A pub needs the server, whereas any other floor drops a connection that may be left from
    // before.
    if (IsPub())
        EnterPub();
    else if (Object* server = game->GameServerObj())
        server->Get<GameServer>()->Disconnect(true);
    engine::Clock::Current().SetTimeScale(EgoPlayer::Instance().BaseTimeScale());
    // Comes last because the routine relies on the player, the mode and the floor that were set up
    // above.
    Run(PostStart());
}

// Returns null while there is no HUD, so callers need just one check for a missing HUD and a
// missing part.
Object* StageInstance::HudPart(std::string_view path) const { return _stageUI ? _stageUI->Find(path) : nullptr; }

// Null for event id 0, which means no scene, and also for an id that the table lacks. Test the
// result rather than _eventId.
const EventSceneDescriptor* StageInstance::EventScene() const {
    return _eventId ? TableManager::Instance().EventScenes().Find(_eventId) : nullptr;
}

// False, with a line in the log, when the tables lack what the setup JSON names.
bool StageInstance::FindFloor() {
    const SetupTarget target = ParseSetupJson(_setupJson);
    TableManager& tables = TableManager::Instance();
    const auto missing = [](const char* what, int id) {
        engine::log::Error(std::string(what) + " NOT EXIST ! id=" + std::to_string(id));
        return false;
    };
    _returnToPub = target.returnPub;
    _eventId = target.eventId;
    // The XML is loaded before EventScene looks the scene up. Its character 1 becomes _charDesc,
    // which BuildFloor later hands to the generator.
    if (_eventId && tables.LoadEventSceneXml(_eventId)) _charDesc = EventScene()->_characters.Find(1);

    // Each lookup depends on the one before: dungeon, then level, then floor. The descriptor
    // fields are not written until all three have succeeded, so a failure never leaves them half
    // changed.
    const DungeonDescriptor* dungeon = tables.World()._dungeons.Find(target.spotId);
    if (!dungeon) return missing("dungeonDesc", target.spotId);
    const DungeonLevelDescriptor* level = dungeon->_levelDict.Find(target.levelId);
    if (!level) return missing("levelDesc", dungeon->_id);
    const DungeonFloorDescriptor* floor = level->FindFloor(target.floorId);
    if (!floor) return missing("floorDesc", target.floorId);

    tables.LoadBlockTemplateXml(dungeon->_id, false);
    ResourceManager::Load("BGM/" + dungeon->_bgm);  // made ready while the screen is still dark
    _desc = dungeon, _levelDesc = level, _floorDesc = floor;
    _mode = level->_mode;
    ParseSetupJson_Mode();
    return true;
}

// The player's, or that of the scene.
void StageInstance::TakeZoom() {
    engine::Preferences& stored = engine::Preferences::Current();
    const EventSceneDescriptor* scene = EventScene();
    _mainCameraZoom = scene ? scene->_cameraZoom : stored.GetFloat("mainCameraZoom", CAMERA_ZOOM_DEFAULT);
    // NaN spoils every sum that it enters, so the default takes its place and is written back to
    // the preferences as well.
    if (IsPlainNumber(_mainCameraZoom)) return;
    _mainCameraZoom = CAMERA_ZOOM_DEFAULT;
    stored.SetFloat("mainCameraZoom", _mainCameraZoom);
}

void StageInstance::LayOut() {
    using enum engine::Orientation;
    // Whatever is neither a landscape value nor PortraitUpsideDown is laid out as Portrait, so an
    // unknown orientation still gets a valid layout.
    const engine::Orientation device = _manager->CurrentDeviceOrientation();
    if (device == LandscapeLeft || device == LandscapeRight)
        SetupLandscapeLayout(static_cast<int>(device));
    else
        SetupPortraitLayout(static_cast<int>(device == PortraitUpsideDown ? PortraitUpsideDown : Portrait));
}

void StageInstance::ShowBanner() {
    // A level with no neighbor on either side is the whole dungeon. Its banner then shows the
    // dungeon's name, where others show the section, in brackets for the title and plain for the
    // place.
    const bool isAlone = !_levelDesc->_prevLevel && !_levelDesc->_nextLevel;
    const std::string dungeon = Localized(_desc->_name);
    const std::string section = Localized("Section_name_" + std::to_string(_levelDesc->_descId));
    std::string title = isAlone ? dungeon : "[" + section + "]", place = isAlone ? dungeon : section;

    // Levels with a single floor get no suffix. On floor 3 of 5 the suffix is "3/5", but in a boss
    // run it is the localized FLOOR text with its number filled in, as an ordinal in English.
    if (const int count = _levelDesc->FloorCount(); count > 1) {
        static constexpr const char* passages[] = {"HARD_DIFFICULTY", "NIGHTMARE_DIFFICULTY", "HELL_DIFFICULTY"};
        const int passage = _floorDesc->_passageLevel, number = _levelDesc->GetFloorNumber(_floorDesc);
        std::string floor = std::to_string(number) + "/" + std::to_string(count);
        if (_mode == StagePlayMode::BOSSRUN) {
            const bool isEnglish = GlobalConfiguration::GetLocalization() == "English";
            floor = StringHelper::Replace(Localized("FLOOR"), "@number",
                                          isEnglish ? EngineHelper::AddOrdinal(number) : std::to_string(number));
        }
        // The comma keeps both additions inside the if. Passage 0 adds the floor to title and
        // place, passages 1 to 3 add a difficulty name to the title alone, so 2 gives
        // NIGHTMARE_DIFFICULTY, and higher ones add nothing.
        if (passage == 0)
            title += " " + floor, place += " " + floor;
        else if (passage <= static_cast<int>(std::size(passages)))
            title += " " + Localized(passages[passage - 1]);
    }
    // A lone dungeon has its name in the title already, so this label stays empty to avoid showing
    // it twice.
    Write(HudPart("Entrance/DungeonLabel"), isAlone ? "" : dungeon);
    Write(HudPart("Entrance/StageLabel"), title);
    Object* label = HudPart("UIPanel-Common/Background/StageLabel");
    Write(label, place);
    Show(label, isAlone || _desc->_type == DungeonType::DUNGEON);
}

// On the first floor of a dungeon, one that this player hasn't seen too often. Elsewhere their advice is of no use.
void StageInstance::ShowPlayTip() {
    // Emptied first, because ShowTitleLabel takes a text that isn't empty as the sign that there
    // is a tip to fade in.
    if (_tipLabel) _tipLabel->SetText("");
    if (_desc->_type != DungeonType::DUNGEON || _levelDesc->GetFloorNumber(_floorDesc) != 1) return;
    engine::Preferences& stored = engine::Preferences::Current();
    // The draws are independent, so a used-up tip may come up again. The limit ends the search
    // once every tip has been shown twice; the label then stays empty. With some tips left, ten
    // unlucky draws can also end without one.
    for (int draw = 0; draw < TIP_DRAWS; ++draw) {
        const std::string key = "PLAY_TIP_" + std::to_string(Well512::Next(PLAY_TIPS) + 1);
        const int shown = stored.GetInt(key);
        if (shown >= TIP_SHOWS) continue;
        if (_tipLabel) _tipLabel->SetText(Localized(key));
        // The count lives in the preferences, so it carries over from one stage to the next.
        stored.SetInt(key, shown + 1);
        return;
    }
}

void StageInstance::ShowScore() {
    // In these two modes the score takes the place of gold and crystal in the HUD. In other modes
    // this method leaves _scoreLabel untouched.
    if (_mode != StagePlayMode::SURVIVAL && _mode != StagePlayMode::BOSSRUN) return;
    Show(HudPart("UIPanel-Common/Background/GoldLabel"), false);
    Show(HudPart("UIPanel-Common/Background/CrystalLabel"), false);
    Object* score = HudPart("UIPanel-Common/Background/ScoreLabel");
    if (!score) return;
    score->SetActive(true);
    _scoreLabel = score->Find<ui::Label>("StageScoreLabel");
    if (_scoreLabel) _scoreLabel->SetText(std::to_string(EgoPlayer::Instance().BossrunCurrentScore));
}

bool StageInstance::BuildFloor() {
    StageGenerator generator;
    generator.Setup(*this);
    if (!generator.Generate(_charDesc)) return false;
    // The generator is a local object, so its results have to be collected before it goes out of
    // scope. When Generate fails, these fields keep their earlier values.
    _player = generator.Player();
    _bossRoomId = generator.BossRoomId();
    _envEffectObj = generator.EnvEffectObj();
    _cellGroup = generator.TakeCellGroup();
    return true;
}

// Needs the player from BuildFloor and dereferences it without a check, so it must not run before
// generation has succeeded.
void StageInstance::ShowHero() {
    if (Object* bar = HudPart("UIPanel-Common/ExpBackground/CharacterHp")) {
        bar->SetActive(true);
        if (auto* gauge = bar->Get<UnitHpBar>()) gauge->Setup(_player, "");
        _player->SetAbnormalIconGrid(bar->Find<ui::Grid>("AbnormalIcons"));
    }
    UpdateSkillButton();
    // A scene can aim the camera at a place of its own. OwnCamera in _cameraX stands for none, and
    // then the camera is placed as on an ordinary floor.
    const EventSceneDescriptor* scene = EventScene();
    if (scene && scene->_cameraX != EventSceneDescriptor::OwnCamera)
        SetCameraTarget(scene->_cameraX, scene->_cameraY, 0.001f);
    else
        UpdateCameraTransform();
    if (_pointLightObj) _pointLightObj->SetPosition(_player->Host().Position() + LAMP);

    _minimap = _stageUI ? _stageUI->Find<Minimap>("Minimap") : nullptr;
    if (_minimap) _minimap->Setup(_map, IsEventMode());
    _questInfoUI = HudPart("UIPanel-Common/QuestInfo");
    _questLabel = _questInfoUI ? _questInfoUI->Find<ui::Label>("QuestLabel") : nullptr;
}

void StageInstance::StartEventScene() {
    if (SoundManager::HasInstance()) SoundManager::Instance()->StopBGM();
    const EventSceneDescriptor* scene = EventScene();
    Object* popup = scene ? ResourceManager::Create("Prefab/UI/EventPopup", _manager->UIRoot()) : nullptr;
    if (!popup) return;
    _eventPopup = popup->Get<EventPopup>();
    // The popup gets its scene before it is pushed, so it is ready by the time the manager shows
    // it.
    _eventPopup->Setup(this, *scene);
    _manager->PushModal(popup, {.fade = false, .noCollider = true, .smartClose = false});
}

// The pub

void StageInstance::EnterPub() {
    for (const auto& [id, x, y, dir, useNearGrid] : PUB_PROPS)
        AddProp({.id = id, .x = x, .y = y, .dir = dir, .useNearGrid = useNearGrid});
    // Has to come before the request below, since this is where _gameServer is found and
    // connecting begins.
    JoinPub();
    // While there is no connection yet, the server asks for this again as soon as it has one.
    SendEnterPub(PUB_DOOR.x, PUB_DOOR.y, Direction::BOTTOM);
    // Announces the orientation again, so that parts set up only a moment ago hear it too.
    _manager->DispatchCurrentOrientation();
}

// Called by EnterPub on the first visit and by OnEnable when the stage comes back. LeavePub undoes
// the handlers and the chat, but it doesn't close the connection.
void StageInstance::JoinPub() {
    if (Object* server = _manager->GameServerObj()) _gameServer = server->Get<GameServer>();
    if (_gameServer) {
        // Added before Connect, so that no event of the new connection is missed.
        _gameServer->Handlers().Add(engine::Bind(this, &StageInstance::NetworkEventHandler));
        _gameServer->Connect();
    }
    EventManager::Instance().AddEventListener(Chatting::RECEIVE_CHAT_MESSAGE,
                                              engine::Bind(this, &StageInstance::OnRecvChatMessage));
    Object* const parts[] = {HudPart("ControlPanel/ChatHud"), HudPart("ControlPanel/ChatHudFull"),
                             HudPart("ControlPanel/ChatButton")};
    // Chat needs all three parts. If one is missing, the pub goes on without a Chatting object,
    // which LeavePub allows for.
    if (!parts[0] || !parts[1] || !parts[2]) return;
    _chatting = std::make_unique<Chatting>();
    _chatting->Setup(*_manager, *parts[0], *parts[1], *parts[2]);
    // Switching chat off merely hides its parts; the Chatting object is set up all the same.
    if (!EgoPlayer::Instance().ShowChatting())
        for (Object* part : parts) part->SetActive(false);
}

void StageInstance::LeavePub() {
    // OnDisable calls this on every kind of floor, so those that aren't a pub have to be turned
    // away here.
    if (!IsPub()) return;
    if (_gameServer) _gameServer->Handlers().Remove(engine::Bind(this, &StageInstance::NetworkEventHandler));
    EventManager::Instance().RemoveEventListener(Chatting::RECEIVE_CHAT_MESSAGE,
                                                 engine::Bind(this, &StageInstance::OnRecvChatMessage));
    if (_chatting) _chatting->Cleanup(false);
    _chatting = nullptr;
}

// Light and weather

void StageInstance::SetupLighting() {
    if (!_levelDesc) return;
    const DungeonLevelDescriptor& level = *_levelDesc;
    const bool isWide = _manager->IsLandscape();  // then the camera is nearer
    engine::Environment& world = engine::Environment::Current();
    world.ambient = level._ambientLightColor;
    world.fog = _fogEnabled = level._fogEnabled;
    world.fogMode = level._fogType;
    world.fogColor = level._fogColor;
    // Fog is pulled in to suit the nearer camera: a start of 16 and an end of 48 become 10 and 30
    // in landscape, and a density of 0.01 becomes 0.018.
    world.fogDensity = level._fogDensity * (isWide ? 1.8f : 1);
    world.fogStart = level._fogStart / (isWide ? 1.6f : 1);
    world.fogEnd = level._fogEnd / (isWide ? 1.6f : 1);

    const bool hasSky = !level._skybox.empty();
    world.sky = hasSky ? ResourceManager::Load<engine::Material>("Prefab/Effect/" + level._skybox) : nullptr;
    if (auto* camera = _mainCamera ? _mainCamera->Get<engine::Camera>() : nullptr) {
        // The first match wins: the fog color if the level asks for it, then the ambient color
        // under a sky, otherwise opaque black.
        camera->background = level._fogBackground ? level._fogColor
                             : hasSky             ? level._ambientLightColor
                                                  : Color32{0, 0, 0, 255};
        camera->clear = hasSky ? engine::Clear::Sky : engine::Clear::Color;
        camera->fieldOfView = 30;
        camera->hdr = EgoPlayer::Instance().ShowHDR();
    }
    // A missing object or light is skipped. The lights get twice the intensity given in the level,
    // so 0.6 there becomes 1.2.
    const auto shine = [](Object* object, Color color, float intensity) {
        auto* light = object ? object->Get<engine::Light>() : nullptr;
        if (light) light->color = color, light->intensity = intensity * 2;
    };
    shine(_dirLightObj, level._dirLightColor, level._dirLightIntensity);
    shine(_pointLightObj, level._pointLightColor, level._pointLightIntensity);
}

// Counted from its start, the banner fades in at 0.5 seconds, the tip at 2.5, the banner fades out
// at 4.5 and is hidden at 6.5, the tip fades out at 11.5 and is hidden at 12.5. In a stormy
// dungeon ChangeWeather then waits another 10 seconds.
engine::Routine StageInstance::ShowTitleLabel() {
    const bool hasTip = _tipLabel && !_tipLabel->Text().empty();
    // Without a tip this is null and Fade does nothing with it. The waits remain, so the weather
    // starts at the same moment either way.
    const engine::Ref<Object> tip = hasTip ? &_tipLabel->Host() : nullptr;
    Show(_tipLabel ? &_tipLabel->Host() : nullptr, false);
    co_await engine::Seconds(0.5f);
    Fade(_entrance, true);
    co_await engine::Seconds(2);
    Fade(tip, true);
    co_await engine::Seconds(2);
    Fade(_entrance, false);
    co_await engine::Seconds(2);
    Show(_entrance, false);
    co_await engine::Seconds(5);
    Fade(tip, false);
    co_await engine::Seconds(1);
    Show(tip, false);
    if (std::ranges::count(STORMY_DUNGEONS, _desc->_id)) Run(ChangeWeather());
}

engine::Routine StageInstance::ChangeWeather() {
    static constexpr float DURATION = 3;
    static constexpr Color32 STORM[] = {{31, 36, 9, 255}, {84, 26, 26, 255}, {112, 87, 52, 255}, {111, 73, 31, 255}};
    // The order has to match STORM: directional light, point light, fog, ambient. The pointers are
    // fetched anew on each call, so none is kept across a co_await.
    const auto colors = [this] {
        engine::Environment& world = engine::Environment::Current();
        return std::array{&_dirLightObj->Get<engine::Light>()->color, &_pointLightObj->Get<engine::Light>()->color,
                          &world.fogColor, &world.ambient};
    };
    co_await engine::Seconds(10);
    std::array<Color, std::size(STORM)> before;
    // Copied after the wait, so changes to the lighting until then are included. Mixing from these
    // copies and not from the current colors keeps the pace even: 1.5 seconds in, each color is
    // halfway.
    std::ranges::transform(colors(), before.begin(), [](const Color* color) { return *color; });
    for (float time = 0; time < DURATION;) {
        co_await engine::NextFrame();
        // Capped at DURATION, so the last pass mixes at exactly 1 and lands on the storm colors
        // however long the frame was.
        time = std::min(time + engine::Clock::Current().Delta(), DURATION);
        for (std::size_t i = 0; i < before.size(); ++i)
            *colors()[i] = Mix(before[i], STORM[i], time / DURATION).WithAlpha(1);
    }
    co_await engine::Seconds(0.5f);
    // An effect that the generator has already supplied stays, and no rain is added to it.
    if (!_envEffectObj) _envEffectObj = ResourceManager::Create("Prefab/Effect/heavy_rain", &_map->Host());
}

// The first frame

// It shows nothing of the floor: meanwhile the hero gets ready.
engine::Routine StageInstance::PostStart() {
    const engine::Ref<engine::Camera> camera = _mainCamera ? _mainCamera->Get<engine::Camera>() : nullptr;
    // The clipping range starts far beyond the 200 at which it ends in normal play, so the floor
    // falls outside it for this frame.
    if (camera) camera->nearPlane = 1000, camera->farPlane = 2000;
    co_await engine::NextFrame();
    if (camera) camera->nearPlane = 1, camera->farPlane = 200;
    // The setup JSON is applied first and the saved boss run second, so the HP of the run wins if
    // both give one.
    TakeOver();
    TakeOverBossRun();
    UpdateVisibility();
    UpdateSkillButtonCoolTime();
    // Set last, so that whoever sees it true can count on the hero's HP and conditions being taken
    // over.
    _postStartCompleted = true;
}

void StageInstance::TakeOver() {
    // Starts from the current HP, so a JSON that leaves the value alone doesn't change the hero.
    int hp = _player->Hp();
    std::vector<int> conditions;
    if (!ParseSetupJson_Player(_setupJson, hp, conditions)) return;
    _player->SetHp(hp);
    for (const int id : conditions) _player->AddAbnormality(std::make_shared<Abnormality>(id));
}

// A run that was saved goes on.
void StageInstance::TakeOverBossRun() {
    EgoPlayer& account = EgoPlayer::Instance();
    // A start floor of 0 or less means that there is no saved run to go on with.
    if (_mode != StagePlayMode::BOSSRUN || account.BossrunStartFloorId <= 0) return;
    // Reading and clearing happen in one step, so the saved HP can't be applied again on the next
    // floor. A saved value of 0 is not applied, which keeps the hero's own HP.
    if (const int hp = std::exchange(account.BossrunSavedHp, 0); hp > 0) _player->SetHp(hp);
    for (const int id : std::exchange(account.BossrunSavedBuffIds, {}))
        _player->AddAbnormality(std::make_shared<Abnormality>(id));
    // Clearing the start floor makes the check at the top return early on later floors.
    account.BossrunStartFloorId = account.BossrunSavedCharId = account.BossrunSavedScore = 0;
}
