/*
 * Takes an actor from its last breath to its removal. ExecuteAction does what must happen once: it
 * frees the grid, rolls the loot, gives experience and score, and starts the death clip or breaks
 * the actor into pieces. The fixed updates then move through the phases, from the clip to the loot
 * falling to completed. FinishAction drops whatever loot is left, reports the kill, and either
 * marks the actor as not alive or, for the player, offers resurrection.
 */
#include "actors/actions/ActorActionDie.h"

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/log/UserlogManager.h"
#include "account/quests/EventQuestTrigger.h"
#include "actors/ActorController.h"
#include "actors/MethodValue.h"
#include "actors/actions/ActorActionDropItem.h"
#include "core/ResourceManager.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "stage/StageInstance.h"
#include "stage/play/RoomPlay.h"
#include "units/Unit.h"

namespace {

using ActorType = ActorDescriptor::ActorType;

constexpr Color EXP_COLOR{160 / 255.f, 160 / 255.f, 1, 1};

}  // namespace

void ActorActionDie::Setup(Actor* attacker, Direction dir, bool playAnimation, bool remain) {
    _attacker = attacker;
    _dir = dir;
    _playAnimation = playAnimation;
    _remain = remain;
}

bool ActorActionDie::Kill(Actor& actor, Actor* attacker, Direction dir) {
    // Who has fallen can't be killed again, otherwise loot and experience would be given twice.
    if (!actor.Controller() || actor.IsFallen()) return false;
    const auto action = std::make_shared<ActorActionDie>(&actor);
    action->Setup(attacker, dir);
    return actor.Controller()->AddActionQueue(action, ActionAddType::FORCE);
}

bool ActorActionDie::ExecuteAction() {
    StageInstance* stage = CurrentStage();
    SendState("DEAD");
    _thisActor->SetHp(0);              // whatever it died of
    if (_remain) SendState("FINISH");  // nobody waits for its end
    if (stage) {
        // Released before the loot is rolled, so that the search for empty cells may offer the
        // very place where the actor stood.
        stage->ReleaseGrid(*_thisActor);
        RollLoot();
        GiveExp();
    }
    Fall();
    const ActorDescriptor& desc = *_thisActor->Desc();
    if (!desc._destroySound.empty()) _thisActor->PlaySound(desc._destroySound);
    // These effects loop, so they wouldn't end by themselves on the body.
    for (const auto& condition : _thisActor->Condition().AbnormalityList())
        _thisActor->RemoveEffect(condition->Desc()->_loopEffect, 0, true);
    if (auto* unit = dynamic_cast<Unit*>(_thisActor.Get())) {
        unit->StopEmitTrail();
        if (engine::Object* trail = unit->WeaponTrail()) trail->SetActive(false);
        unit->SetShowHpBar(false);
    }
    if (!stage) return true;
    Score();
    if (auto* unit = dynamic_cast<Unit*>(_thisActor.Get())) stage->Rooms().OnUnitFalls(*unit);
    return true;
}

void ActorActionDie::RollLoot() {
    const StageInstance& stage = *CurrentStage();
    // Nothing is rolled in this mode, and the later steps work on loot that was never set up.
    if (stage.SkipGetItemMode()) return;
    const bool isCrystalBox = _thisActor->Desc()->_type == ActorType::CRYSTAL_BOX;
    // The rewards and their cells are fixed here, but they fall later, through Step or DropRest.
    _loot.Setup(_thisActor->GenerateRewards(EgoPlayer::Instance().CurrentClass(),
                                            isCrystalBox ? ActorActionDropItem::SMART_DROP_LIMIT_LEVEL_MAX
                                                         : ActorActionDropItem::SMART_DROP_LIMIT_LEVEL),
                stage.GetNearEmptyGrids({.x = _thisActor->x(), .y = _thisActor->y(), .includeOrigin = true}), false);
}

void ActorActionDie::GiveExp() {
    StageInstance& stage = *CurrentStage();
    if (stage.IsEventMode() || stage.IsEventPlayMode()) return;
    int exp = _thisActor->RewardExp();
    // Each effect works on the rounded result of the one before. If two effects each added a
    // tenth, 100 would become 110 and then 121.
    for (const auto* effect : _thisActor->Condition().Effects(AbnormalityEffectType::EXP))
        exp = Rounded(effect->CalMethodValue(static_cast<float>(exp)));
    if (exp <= 0) return;
    stage.AddHUDText(_thisActor, "+" + std::to_string(exp) + "XP", EXP_COLOR);
    EgoPlayer::Instance().GainExp(exp);
    UserlogManager::Instance().SendIfEnough();
}

// With its clip, or into pieces.
void ActorActionDie::Fall() {
    // The default for a death without a clip: the loot starts falling at the next fixed update.
    // Only a clip that really plays puts the ANIMATION phase before it.
    _phase = Phase::ITEM_DROP;
    if (!_playAnimation) return;
    const std::string& clip = _thisActor->FindAnimation("_die");
    if (clip.empty()) return Break();
    _thisActor->PlayAnimation(clip, true, 0.05f, true);
    if (_dir != Direction::NONE) _thisActor->SetDir(_dir);
    _phase = Phase::ANIMATION;
}

void ActorActionDie::Break() {
    const ActorDescriptor& desc = *_thisActor->Desc();
    const StageInstance* stage = CurrentStage();
    if (desc._destroyPrefab.empty() || !stage) return;
    // Tells CheckCompleted that no death clip is running. It stays set when there is no prefab to
    // break into.
    _playAnimation = false;
    _thisActor->SetHide(true);
    const std::string name = desc.GetPresetDestroyPrefab(stage->Desc()->_preset);
    engine::Object* pieces = ResourceManager::Create("Prefab/Destroy/" + name, stage->ActorsObj());
    if (!pieces) return engine::log::Warning("DestroyPrefab NOT EXIST. name=" + name);
    const engine::Object& actor = _thisActor->Host();
    pieces->SetLocalPosition(actor.LocalPosition());
    pieces->SetLocalRotation(actor.LocalRotation());
    pieces->SetLocalScale(actor.LocalScale());
}

void ActorActionDie::Score() {
    StageInstance& stage = *CurrentStage();
    // Only foes of the player bring points, and a boss is counted only if it has a score above 0.
    if (!IsHero() && !_thisActor->IsSameTeam(stage.Player()) && _thisActor->Desc()->_score > 0) {
        BossRun::Instance().AddScore(_thisActor->Desc()->_score);
        if (_thisActor->IsBoss()) BossRun::Instance().AddDefeatBoss();
    }
    // The killer is looked up only when the hero dies, for the line that a monster may say over
    // him.
    const auto* killer = IsHero() && _attacker ? dynamic_cast<const MonsterDescriptor*>(_attacker->Desc()) : nullptr;
    if (killer && !killer->_finishDialogue.empty())
        stage.AddHUDChat(_attacker, engine::Localized(killer->_finishDialogue));
}

void ActorActionDie::FixedUpdateAction() {
    if (_phase == Phase::ANIMATION && _thisActor->Animator()) {
        engine::Animation& animator = *_thisActor->Animator();
        const engine::Animation::State* clip = animator.FindContaining("_die");
        // The loot needn't wait for the whole clip: with one of 2 seconds it comes after 1.6. A
        // clip that is gone or was replaced also moves the phase on, so the loot can't get stuck.
        if (!clip || clip->NormalizedTime() > 0.8f || !animator.IsPlaying(clip->Name())) {
            _phase = Phase::ITEM_DROP;
            Puff();
        }
    }
    // Not an else: the first piece can fall in the same update in which the clip gives way. Step
    // is called until it returns false.
    if (_phase == Phase::ITEM_DROP && !_loot.Step(*_thisActor)) _phase = Phase::COMPLETED;
}

void ActorActionDie::Puff() {
    const engine::Object* model = _thisActor->ModelInstance();
    const engine::Object* body = model ? model->Find("Bip01") : nullptr;
    const StageInstance* stage = CurrentStage();
    if (!body || !stage) return;
    engine::Object* puff =
        ResourceManager::Create("Prefab/Effect/Fx_Character/common_99_dead_enemy", stage->ActorsObj());
    // The prefab's own position serves as an offset from the body.
    if (puff) puff->SetPosition(body->Position() + puff->LocalPosition());
}

bool ActorActionDie::CheckCompleted() {
    // Comes before the time limit, so a body that remains is never ended from here, however long
    // it lies.
    if (_remain) return false;
    if (_elapsedTime > SAFE_FINISH_TIME) {
        WarnOfTime("ActorActionDie");
        // Loot that hasn't fallen by then isn't lost, since FinishAction drops the rest.
        return true;
    }
    if (_phase != Phase::COMPLETED) return false;
    engine::Animation* animator = _thisActor->Animator();
    if (!animator || !animator->IsPlaying()) return true;
    // With the animator still playing, the action ends only for an actor that has no death clip
    // running and no "_react" clip.
    return !_playAnimation && _thisActor->FindAnimation("_react").empty();
}

void ActorActionDie::FinishAction() {
    SendState("FINISH");
    StageInstance* stage = CurrentStage();
    if (!stage) return _thisActor->SetAlive(false);
    _loot.DropRest(*_thisActor);
    const EgoPlayer& player = EgoPlayer::Instance();
    if (_thisActor->Desc()->_type == ActorType::UNIT)
        player.Trigger().UpdateKillMonster(_thisActor->Desc()->_id, player.DungeonId(), player.DungeonLevelId(),
                                           player.DungeonFloorId());
    // The room hears of a unit twice: when it falls, in ExecuteAction, and here, before it is
    // marked as not alive.
    if (const auto* unit = dynamic_cast<Unit*>(_thisActor.Get())) stage->Rooms().OnUnitGone(*unit);
    // The player isn't marked as not alive, because resurrection is still open.
    if (_thisActor->Controller()->IsPlayer())
        stage->ShowResurrection();
    else
        _thisActor->SetAlive(false);
}
