/*
 * Carries a blow from the roll to its consequences. Give rolls the hit while it sets the action
 * up, then queues or starts it on the target; ExecuteAction applies the damage, informs the AI,
 * shows the spark and begins the push, or hands over to ActorActionDie. The fixed updates slide
 * the body in small steps, and FinishAction lets a struck mechanism react. The flag for skipping
 * the animation runs through all of this: with it set, neither the DAMAGE nor the FINISH state is
 * sent, so the target's current doings aren't disturbed.
 */
#include "actors/actions/ActorActionDamage.h"

#include "actors/ActorController.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/Walking.h"
#include "actors/control/AIInputController.h"
#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "data/battle/GimmickPatternDescriptor.h"
#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Parse.h"
#include "stage/StageInstance.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using ActorType = ActorDescriptor::ActorType;
using GimmickType = GimmickDescriptor::GimmickTypeEnum;

// Between two bright sparks there is a little time, in real seconds.
constexpr float LIGHTING_EFFECT_TIME = 0.4f;
// Kept once in the Runtime, so blows on different targets share one timer.
struct LastSpark {
    double LIGHTNING_TIME = 0;
};
constexpr float SPARK_HEIGHT = 1.5f;
constexpr int KNOCK_BACK_STEPS = 4;

// A null actor is fine here: the cast gives null for it, as it does for an actor that isn't a
// unit.
AIInputController* AIOf(Actor* actor) {
    const auto* unit = dynamic_cast<Unit*>(actor);
    return unit ? unit->AI() : nullptr;
}

// Whether the blow was the last one that it took. Some mechanisms count one kind of skill only.
bool CountHit(Gimmick& gimmick, const SkillDescriptor& skill, int category, std::string_view needed) {
    // Category 0 accepts every skill. A skill of the wrong category leaves the counter as it was.
    if (category != 0 && std::ranges::count(skill._category, category) == 0) return false;
    gimmick.SetHitSkillCount(gimmick.HitSkillCount() + 1);
    int count = 0;
    engine::ReadNumber(needed, count);
    // With "3" needed and a counter at 0, the first two blows return false and the third returns
    // true.
    return gimmick.HitSkillCount() >= count;
}

// What a blow does to a mechanism.
void Switch(Gimmick& gimmick, const SkillDescriptor& skill) {
    using enum GimmickPatternDescriptor::ActiveType;
    const bool isIdle = gimmick.IsIn(Gimmick::States::IDLE), isActive = gimmick.IsIn(Gimmick::States::ACTIVE);
    // A lever needs neither pattern nor count: each blow flips it, and any state but IDLE counts
    // as switched on.
    if (gimmick.IsA(GimmickType::SWITCH_LEVER)) {
        gimmick.State().SendEvent(isIdle ? "ACTIVATE" : "DEACTIVATE");
        return;
    }
    const GimmickPatternDescriptor* pattern = gimmick.PatternDesc();
    if (!pattern || (pattern->_actType != HITSKILL && pattern->_inActType != HITSKILL)) return;
    gimmick.ResetTurn();
    if (pattern->_actType == HITSKILL) {
        // The order of the tests matters, because CountHit changes the counter: a blow counts only
        // while the mechanism is idle and has repeats left.
        if (isIdle && gimmick.Repeat() > 0 && CountHit(gimmick, skill, pattern->_actCondition, pattern->_actValue))
            gimmick.State().SendEvent("ACTIVATE");
    } else if (isActive && CountHit(gimmick, skill, pattern->_inActCondition, pattern->_inActValue)) {
        gimmick.State().SendEvent("DEACTIVATE");
    }
}

bool IsPushBox(const Actor& actor) {
    const auto* gimmick = dynamic_cast<const GimmickDescriptor*>(actor.Desc());
    return gimmick && gimmick->_gimmickType == GimmickType::PUSH_BOX;
}

}  // namespace

const std::vector<AITransferType> ActorActionDamage::AI_CHECK_LIST = {
    AITransferType::BELOW_HP_PERCENT, AITransferType::ACCUMULATE_DAMAGE, AITransferType::DAMAGE,
    AITransferType::SKILL_DAMAGE, AITransferType::BELOW_PLAYER_HP_PERCENT};

bool ActorActionDamage::Give(Actor& target, Actor* attacker, std::shared_ptr<ActiveSkill> skill) {
    ActorController* controller = target.Controller();
    if (!controller) return false;
    const auto action = std::make_shared<ActorActionDamage>(&target);
    // Asked once, before the setup, because two things hang on the answer: a busy target gets the
    // action beside its current one, and then without clip or states.
    const bool isIdle = controller->CanAddActionQueue();
    const bool hit = action->Setup(attacker, std::move(skill), !isIdle);
    if (isIdle)
        controller->AddActionQueue(action);
    else
        controller->AddAction(action);
    return hit;
}

void ActorActionDamage::TellAttacker(Actor* attacker, const Actor& target, const ActiveSkill& skill) {
    AIInputController* ai = AIOf(attacker);
    // Blows on anything but a unit, such as a mechanism, don't count as a use of the skill here.
    if (!ai || !ai->CurrentSet() || target.Desc()->_type != ActorType::UNIT) return;
    for (const int category : skill.Desc()._category) ai->UpdateStateForUseSkill(category);
}

bool ActorActionDamage::Setup(Actor* attacker, std::shared_ptr<ActiveSkill> skill, bool skipAnimation) {
    _attacker = attacker;
    _skill = std::move(skill);
    // Mechanisms and props take the blow without a hit clip, even when they are idle.
    _skipAnimation =
        skipAnimation || _thisActor->Desc()->_type == ActorType::GIMMICK || dynamic_cast<Prop*>(_thisActor.Get());
    _requestFinish = false;
    return _skill->CalculateHit(*_thisActor);
}

bool ActorActionDamage::ExecuteAction() {
    if (_thisActor->IsFallen() || !_attacker || (IsHero() && !GlobalConfiguration::Current().IsMortal)) return false;
    const std::string& hitClip = _thisActor->FindAnimation("_hit");
    // Must come before the DAMAGE state is sent: the same flag decides on FINISH later, so the two
    // stay paired.
    if (hitClip.empty()) _skipAnimation = true;
    if (!_skipAnimation) SendState("DAMAGE");
    WakeTarget();

    std::optional<SkillDamageInfo> info;
    // A deadly blow doesn't end the method. The AI still hears of it and the spark is still shown,
    // as long as there is info. Without a deadly blow, missing info ends the action at once.
    if (_skill->OnDamage(*_thisActor, info))
        Fall();
    else if (!info)
        return Fail();
    TellAI();
    if (!info || !info->IsTarget) return Fail();
    ShowHit(*info);
    // The dead get no hit clip, since their death action brings its own. An actor that can't be
    // destroyed was put back to 1 HP by Fall, so it still flinches.
    if (_thisActor->Hp() > 0 && !_skipAnimation) _thisActor->PlayAnimation(hitClip, false, 0.1f, true);
    if (IsPushed(*info)) KnockBack(info->KnockBackValue);
    return true;
}

bool ActorActionDamage::Fail() {
    // DAMAGE has gone out by now, and FINISH takes the actor out of that state again.
    if (!_skipAnimation) SendState("FINISH");
    return false;
}

void ActorActionDamage::WakeTarget() {
    const auto* unit = dynamic_cast<Unit*>(_thisActor.Get());
    if (!unit || unit->IsLocalPlayer() || unit->Desc()->_type != ActorType::UNIT) return;
    // Nobody fights a trap. The hero would count as fighting, far away from it, and no door opens to who fights.
    AIInputController* ai = dynamic_cast<Unit*>(_attacker.Get()) ? unit->AI() : nullptr;
    if (ai) ai->Engage(_attacker->Id());
    // Noted whatever struck the boss, even when the attacker is no unit and the AI wasn't engaged.
    if (StageInstance* stage = CurrentStage(); stage && unit->IsBoss()) stage->SetLastHitBoss(_thisActor);
}

void ActorActionDamage::Fall() {
    if (!_thisActor->Desc()->_destroyable) return _thisActor->SetHp(1);
    // The direction points from the victim to its killer, so the body turns to face the killer as
    // it falls.
    ActorActionDie::Kill(*_thisActor, _attacker, _thisActor->GetDirectionTo(*_attacker));
}

void ActorActionDamage::TellAI() {
    AIInputController* ai = AIOf(_thisActor);
    if (!ai || !ai->CurrentSet()) return;
    // The categories are noted first, so that the check below already sees this blow.
    for (const int category : _skill->Desc()._category) ai->UpdateStateForReceiveSkill(category);
    ai->CheckAIStateChange(&AI_CHECK_LIST, false);
}

void ActorActionDamage::ShowHit(const SkillDamageInfo& info) {
    // A blow without damage is silent, and so is a box pushed against a mechanism.
    if (info.Damage <= 0 || (IsPushBox(*_attacker) && _thisActor->Desc()->_type == ActorType::GIMMICK)) return;
    _thisActor->PlaySound("hit");
    if (!info.HasHitEffect) ShowSpark(info);
}

void ActorActionDamage::ShowSpark(const SkillDamageInfo& info) {
    StageInstance* stage = CurrentStage();
    if (!stage) return;
    std::string spark = "blunt_00";
    // Only the player's own blows choose a spark by target, flare brightly and shake the camera.
    // Others keep the blunt one.
    if (stage->Player() == _attacker) {
        spark = _thisActor->Desc()->_type == ActorType::UNIT ? "slash_00" : "hit_object_00";
        const double now = engine::Clock::Current().RealNow();
        double& last = engine::Runtime::Current().Single<LastSpark>().LIGHTNING_TIME;
        // The time moves on only with a bright spark. After one at 10.0 s, a blow at 10.3 stays
        // plain, and one at 10.5 is bright again, being 0.5 s after the last bright one.
        if (now - last > LIGHTING_EFFECT_TIME) {
            last = now;
            spark += "_lighting";
            if (info.IsCritical)
                stage->ShakeCamera(2, 1.0f, 2.0f);
            else
                stage->ShakeCamera(1, 0.4f, 2.0f);
        }
    }
    engine::Object* effect = ResourceManager::Create("Prefab/Effect/Fx_Character/" + spark, stage->ActorsObj());
    if (!effect) return;
    effect->SetPosition(_thisActor->Host().Position() + vec3(0, SPARK_HEIGHT, 0));
    effect->SetLocalScale(1);
}

bool ActorActionDamage::IsPushed(const SkillDamageInfo& info) const {
    int balanceLv = 0, resistLv = 0;
    // The strongest entry that aims at this target counts. If levels 1 and 3 both apply, it is 3;
    // if none applies, it stays 0.
    for (const TargetData& data : _skill->Desc()._targeting)
        if (data.IsSkillTarget(*_attacker, *_thisActor)) balanceLv = std::max(balanceLv, data._efMoveBalanceLv);
    return info.IsKnockBack && _thisActor->IsMovable(resistLv, balanceLv, _attacker);
}

// Away from the attacker, or to a free place beside it.
void ActorActionDamage::KnockBack(int distance) {
    StageInstance* stage = CurrentStage();
    if (!stage) return;
    GridCell cell = _thisActor->GetMoveDirectionGrid(_attacker->GetDirectionTo(*_thisActor), distance);
    // When the cell behind is taken, the first acquirable one nearby serves instead; with none,
    // the target stays where it is.
    if (!stage->CanAcquireGrid(*_thisActor, cell)) {
        const auto near = stage->GetNearEmptyGrids(
            {.x = _thisActor->x(), .y = _thisActor->y(), .width = _thisActor->Width(), .height = _thisActor->Height()});
        const auto free = std::ranges::find_if(near, [&](GridCell c) { return stage->CanAcquireGrid(*_thisActor, c); });
        if (free == near.end()) return;
        cell = *free;
    }
    // The new cell is taken before the body moves, so nobody else can claim it during the slide.
    if (cell == _thisActor->Cell() || !stage->TryAcquireGrid(*_thisActor, cell)) return;
    _moveCount = KNOCK_BACK_STEPS;
    // A push over 2 units becomes 4 steps of 0.5, one per fixed update.
    _separation = (PlaceOn(*_thisActor, cell) - _thisActor->Host().Position()) / static_cast<float>(KNOCK_BACK_STEPS);
    if (dynamic_cast<Unit*>(_thisActor.Get())) EndConditionsOfRest(*_thisActor);
}

void ActorActionDamage::FixedUpdateAction() {
    // A queued action cuts the clip short, but not the slide: CheckCompleted still waits for the
    // last step.
    if (!_skipAnimation && NextAction()) _requestFinish = true;
    if (_moveCount == 0) return;
    --_moveCount;
    _thisActor->Host().SetPosition(_thisActor->Host().Position() + _separation);
}

bool ActorActionDamage::CheckCompleted() {
    // Death comes before the slide: a target that is no longer alive ends this action even with
    // steps left.
    if (!_thisActor->IsAlive()) return true;
    if (_moveCount > 0) return false;
    const bool waits = !_skipAnimation && !_requestFinish && _thisActor->Animator();
    return !waits || !_thisActor->Animator()->IsPlaying();
}

void ActorActionDamage::FinishAction() {
    if (!_skipAnimation) SendState("FINISH");  // else it is in the middle of something
    // A mechanism switches when the action ends, not at the moment of the blow.
    if (auto* gimmick = dynamic_cast<Gimmick*>(_thisActor.Get())) Switch(*gimmick, _skill->Desc());
}
