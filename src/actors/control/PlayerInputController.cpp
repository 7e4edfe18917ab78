/*
 * Holds both ways to steer and passes the calls of the stage and of the buttons to the one that
 * _currentType points at. Setup readies both and listens for the start of a fight, a revival and a
 * change of options; Cleanup takes this back. The index comes from the preferences at first and
 * from OnOptionChanged later on.
 */
#include "actors/control/PlayerInputController.h"

#include "actors/control/PlayerInputClassic.h"
#include "actors/control/PlayerInputSmart.h"
#include "core/EventManager.h"
#include "engine/files/Preferences.h"
#include "shell/OptionType.h"
#include "stage/StageInstance.h"

namespace {

// Whatever is stored or sent: an unknown number means the first way to steer.
int KnownType(int type) {
    // The result is an index into _controllers and has to stay below its size: 1 is kept, while -1
    // and 2 both give 0.
    return 0 <= type && type < static_cast<int>(PlayerInputController::ControlType::MAX) ? type : 0;
}

}  // namespace

PlayerInputController::PlayerInputController()
    : _controllers{std::make_unique<PlayerInputSmart>(), std::make_unique<PlayerInputClassic>()} {}
// Stands here because the header merely declares PlayerInputStrategy, and unique_ptr needs the
// whole type to delete it.
PlayerInputController::~PlayerInputController() = default;

PlayerInputStrategy& PlayerInputController::Current() const {
    return *_controllers[static_cast<std::size_t>(_currentType)];
}

void PlayerInputController::Setup(ActorBase* actor) {
    ActorInputController::Setup(actor);
    _currentType = KnownType(engine::Preferences::Current().GetInt("ControlType", 0));
    // Both, not just the chosen one: a change of options then needs no more than a new index.
    for (const auto& controller : _controllers) controller->Setup(actor);
    EventManager& events = EventManager::Instance();
    events.AddEventListener(StageInstance::PLAYER_ENGAGED, engine::Bind(this, &PlayerInputController::OnPlayerEngaged));
    events.AddEventListener(StageInstance::PLAYER_RESURRECTED,
                            engine::Bind(this, &PlayerInputController::OnPlayerResurrected));
    events.AddEventListener(OPTION_CHANGED, engine::Bind(this, &PlayerInputController::OnOptionChanged));
}

void PlayerInputController::Cleanup() {
    EventManager& events = EventManager::Instance();
    events.RemoveEventListener(StageInstance::PLAYER_ENGAGED,
                               engine::Bind(this, &PlayerInputController::OnPlayerEngaged));
    events.RemoveEventListener(StageInstance::PLAYER_RESURRECTED,
                               engine::Bind(this, &PlayerInputController::OnPlayerResurrected));
    events.RemoveEventListener(OPTION_CHANGED, engine::Bind(this, &PlayerInputController::OnOptionChanged));
    for (const auto& controller : _controllers) controller->Cleanup();
    ActorInputController::Cleanup();
}

std::shared_ptr<ActorActionBase> PlayerInputController::ProcessInput() {
    Current().ProcessInput();
    return nullptr;
}

void PlayerInputController::Skill(int index, engine::Object* skillButtonObj, const SkillButtons& skillButtons) {
    Current().Skill(index, skillButtonObj, skillButtons);
}

bool PlayerInputController::Action() { return Current().Action(); }

void PlayerInputController::CancelAiming() { Current().CancelAiming(); }

void PlayerInputController::DisableActionTiles() { Current().DisableActionTiles(); }

void PlayerInputController::OnOptionChanged(CustomEvent& event) {
    if (event.Get<OptionType>("type") != OptionType::CONTROL) return;
    CancelAiming();  // the other way to steer wouldn't know of these
    DisableActionTiles();
    Current().ForgetTarget();
    // Has to come last. The three calls above go through Current(), and after the change they
    // would reach the new way and leave the aim, the lit tiles and the marked target of the old
    // one behind.
    _currentType = KnownType(event.Get<int>("value"));
}

void PlayerInputController::OnPlayerEngaged(CustomEvent& event) {
    // The end of a fight comes with the same event and is ignored here.
    if (event.Get<bool>("engaged")) Current().OnPlayerEngaged();
}

void PlayerInputController::OnPlayerResurrected(CustomEvent&) {
    CancelAiming();
    DisableActionTiles();
}
