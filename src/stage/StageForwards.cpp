// StageInstance's forwards to its parts, and nothing else: what takes a second line belongs into a part.

#include "stage/StageInstance.h"
#include "stage/StageSetup.h"
#include "stage/hud/DirectionPad.h"
#include "stage/hud/OverheadWidgets.h"
#include "stage/hud/SkillBar.h"
#include "stage/hud/StageHud.h"
#include "stage/map/StageGrid.h"
#include "stage/play/Reach.h"
#include "stage/play/SpawnRules.h"
#include "stage/play/StageExits.h"
#include "stage/play/StageOutcome.h"
#include "stage/play/StageSpawner.h"
#include "stage/play/StageStory.h"
#include "stage/view/StageCamera.h"

// StageSetup

std::string StageInstance::MakeSetupJson(const SetupTarget& target, const Unit* player, const Json* jsonObj) {
    // Needs no part of the stage: target, hero and extra JSON all come in as arguments. The result
    // is what ParseSetupJson reads back into a SetupTarget.
    return StageSetup::MakeSetupJson(target, player, jsonObj);
}
// FindFloor calls the same parser directly on _setupJson to learn which dungeon, level, floor and
// event to load.
SetupTarget StageInstance::ParseSetupJson(const std::string& jsonStr) { return StageSetup::ParseSetupJson(jsonStr); }

// StageGrid

Actor* StageInstance::GetActorOnGrid(int x, int y, Direction dir, int distance) const {
    // The grid is made in the constructor, unlike the parts that AddParts adds in OnCreate, so the
    // grid forwards work earlier than the rest.
    return _grid->GetActorOnGrid(x, y, dir, distance);
}
Actor* StageInstance::GetActorOnGrid(GridCell cell) const { return _grid->GetActorOnGrid(cell); }
bool StageInstance::SetActorOnGrid(int x, int y, Actor* actor) { return _grid->SetActorOnGrid(x, y, actor); }
// The CanAcquireGrid forwards are const questions. To take a place use TryAcquireGrid, which gets
// the actor as a changeable reference, and look at its result.
bool StageInstance::CanAcquireGrid(const Actor& actor, int x, int y) const {
    return _grid->CanAcquireGrid(actor, x, y);
}
bool StageInstance::CanAcquireGrid(const Actor& actor, GridCell cell) const {
    return _grid->CanAcquireGrid(actor, cell);
}
bool StageInstance::CanAcquireGrid(const Actor& actor, Direction dir, int distance) const {
    return _grid->CanAcquireGrid(actor, dir, distance);
}
// Asks about a bare area by its size, with no actor named.
bool StageInstance::CanAcquireGrid(int x, int y, int width, int height) const {
    return _grid->CanAcquireGrid(x, y, width, height);
}
bool StageInstance::TryAcquireGrid(Actor& actor, int x, int y, bool force) {
    return _grid->TryAcquireGrid(actor, x, y, force);
}
bool StageInstance::TryAcquireGrid(Actor& actor, GridCell cell) { return _grid->TryAcquireGrid(actor, cell); }
void StageInstance::ReleaseGrid(Actor& actor) { _grid->ReleaseGrid(actor); }
std::vector<GridCell> StageInstance::GetNearEmptyGrids(const NearArea& area) const {
    return _grid->GetNearEmptyGrids(area);
}
// Called on the class, not on _grid: the position is worked out from the arguments, not from who
// occupies the cells.
vec3 StageInstance::GetActorPosition(const Actor& actor) { return StageGrid::GetActorPosition(actor); }
vec3 StageInstance::GetActorPosition(int x, int y, int width, int height) {
    return StageGrid::GetActorPosition(x, y, width, height);
}
std::optional<GridCell> StageInstance::FindNearestTargetCell(const Actor& caster, int range) const {
    return _grid->FindNearestTargetCell(caster, range);
}
// The stage hands over its own _units, as the search runs over that list and not over a grid
// instance. The distance comes back through the reference, beside the returned actor.
Actor* StageInstance::FindNearestEnemy(const Actor& caster, int& nearestDistance) const {
    return StageGrid::FindNearestEnemy(_units, caster, nearestDistance);
}
Actor* StageInstance::FindNearestAlly(const Actor& caster, int& nearestDistance, int findType) const {
    return StageGrid::FindNearestAlly(_units, caster, nearestDistance, findType);
}
bool StageInstance::CheckIndoor(const Actor& actor, int blockId) const { return _grid->CheckIndoor(actor, blockId); }
bool StageInstance::CheckIndoor(int x, int y, int blockId) const { return _grid->CheckIndoor(x, y, blockId); }

// StageSpawner

Unit* StageInstance::AddUnit(const UnitPlace& place) { return _spawner->AddUnit(place); }
Prop* StageInstance::AddProp(const PropPlace& place) { return _spawner->AddProp(place); }
Prop* StageInstance::AddItemProp(ItemDescriptor::ItemType itemType, int itemId, int cap, int x, int y, Direction dir,
                                 int level) {
    return _spawner->AddItemProp(itemType, itemId, cap, x, y, dir, level);
}
Gimmick* StageInstance::AddGimmick(int id, int x, int y, Direction dir, int level, bool lazyInit, bool useNearGrid) {
    return _spawner->AddGimmick(id, x, y, dir, level, lazyInit, useNearGrid);
}
engine::Object* StageInstance::AddEffect(int x, int y, int effectId, float adjustY) {
    return _spawner->AddEffect(x, y, effectId, adjustY);
}
engine::Object* StageInstance::AddEffect(int x, int y, std::string_view effectName, float adjustY) {
    return _spawner->AddEffect(x, y, effectName, adjustY);
}
// The target is a reference and must exist; the caster is a pointer, so an effect can do without
// one.
engine::Object* StageInstance::AddEffect(int effectId, Actor& target, const Actor* caster) {
    return _spawner->AddEffect(effectId, target, caster);
}
void StageInstance::SpawnUnits(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int unitCategoryId,
                               bool addSpawnEffect, bool isEngage, int limit) {
    _spawner->SpawnUnits(blockTemplate, bx, by, unitCategoryId, addSpawnEffect, isEngage, limit);
}
void StageInstance::SpawnPropCategory(const Actor& actor, int categoryId) {
    _spawner->SpawnPropCategory(actor, categoryId);
}
void StageInstance::SpawnUnitCategory(const Actor& actor, int categoryId) {
    _spawner->SpawnUnitCategory(actor, categoryId);
}

// SpawnRules

const SpawnDescriptor* StageInstance::GetSpawnDesc(GridRoad& road, SpawnDescriptor::Type type, bool random) const {
    // Needs no _rules: the choice is made from the road, the type and the random flag passed in.
    return SpawnRules::GetSpawnDesc(road, type, random);
}
void StageInstance::CheckSpawnUnitAndTreasure(bool forceSpawnTreasure) {
    // EndTurn calls the rules directly with false each time a turn ends; through here a caller can
    // force the treasure.
    _rules->CheckSpawnUnitAndTreasure(forceSpawnTreasure);
}

// Reach.h

void StageInstance::InteractProp(Actor& actor, int x, int y, bool pickupItems) {
    // The reach functions are free functions and get the whole stage as first argument. EndTurn
    // uses the same one for the hero's own cell, with pickupItems true.
    reach::InteractProp(*this, actor, x, y, pickupItems);
}
std::optional<std::vector<std::pair<engine::Ref<ItemSlot>, int>>> StageInstance::AddItemOverlay(
    ItemDescriptor::ItemType type, int id, int count) {
    // No value and an empty list are different answers, and both pass through, so test the
    // optional before reading the pairs.
    return reach::AddItemOverlay(*this, type, id, count);
}

// StageOutcome

StageClearState StageInstance::ClearState() const { return _outcome->ClearState(); }
// While this is false MayPlayerAct refuses the hero's actions, and UpdatePlayer neither moves the
// atmosphere along nor refreshes the money.
bool StageInstance::IsCalm() const { return _outcome->IsCalm(); }
// The actor is dropped: the outcome gets the block id alone, so it makes no difference who calls.
void StageInstance::PowerWordKill(Actor&, int blockId) { _outcome->PowerWordKill(blockId); }
// As long as the outcome reports an open offer, MayPlayerAct keeps the hero from acting.
void StageInstance::ShowResurrection() { _outcome->ShowResurrection(); }

// StageExits

void StageInstance::OnPressBackButton(CustomEvent&) { _exits->OnPressBackButton(); }
// Once the part reports that the hero is leaving, MayPlayerAct and UpdateControlState hold back
// further turns.
void StageInstance::ExitDown() { _exits->ExitDown(); }
void StageInstance::GotoFloor(int floorId) { _exits->GotoFloor(floorId); }
void StageInstance::EnterHardPassage() { _exits->EnterHardPassage(); }
void StageInstance::EnterNightmarePassage() { _exits->EnterNightmarePassage(); }

// StageStory

bool StageInstance::IsEventMode() const { return _story->IsEventMode(); }
// Not the same as IsEventMode, which is the one that StartTurn, OnStart and OnFrame ask.
bool StageInstance::IsEventPlayMode() const { return _story->IsEventPlayMode(); }
bool StageInstance::SkipGetItemMode() const { return _story->SkipGetItemMode(); }

// StageCamera

const std::optional<GridCell>& StageInstance::CameraGridPos() const { return _camera->CameraGridPos(); }
void StageInstance::SetCameraTarget(Actor* actor, float time) { _camera->SetCameraTarget(actor, time); }
void StageInstance::SetCameraTarget(int x, int y, float time) { _camera->SetCameraTarget(x, y, time); }
void StageInstance::ShakeCamera(int numberOfShake, float shakeMultiplier, float speedMultiplier) {
    _camera->ShakeCamera(numberOfShake, shakeMultiplier, speedMultiplier);
}

// StageHud and its own parts

engine::Object* StageInstance::StageUI() const { return _hud->StageUI(); }
void StageInstance::InvalidateUI() { _hud->InvalidateUI(); }
// Null is a valid argument: ExitDown passes it before the hero leaves the floor.
void StageInstance::SetBossHpBar(Unit* bossUnit) { _hud->SetBossHpBar(bossUnit); }
// UpdateVisibility calls the HUD's version itself when the boss list holds a single, engaged boss.
void StageInstance::SetLastHitBoss(Actor* bossActor) { _hud->SetLastHitBoss(bossActor); }
void StageInstance::PlayerLevelUp() { _hud->PlayerLevelUp(); }
void StageInstance::AddHUDText(Actor* target, const std::string& text, Color color) {
    // Overheads, Skills and Pad belong to the HUD, so all forwards from here on need _hud, which
    // AddParts sets.
    _hud->Overheads().AddHUDText(target, text, color);
}
void StageInstance::AddHUDText(Actor* target, const SkillDamageInfo& info) {
    _hud->Overheads().AddHUDText(target, info);
}
engine::Object* StageInstance::AddHUDChat(Actor* target, const std::string& text, float duration) {
    return _hud->Overheads().AddHUDChat(target, text, duration);
}
// Neither the index nor the returned pointer is checked here.
SkillSlotUI* StageInstance::GetSkillButton(int index) const { return _hud->Skills().GetSkillButton(index); }
// PreUpdate, PostStart and EndTurn call this; in EndTurn it follows the countdown of the
// cooldowns, so that the buttons show the new values.
void StageInstance::UpdateSkillButtonCoolTime() { _hud->Skills().UpdateSkillButtonCoolTime(); }
void StageInstance::PlaySkillCoolEffect(const SkillDescriptor& skillDesc, bool isPositive) {
    _hud->Skills().PlaySkillCoolEffect(skillDesc, isPositive);
}
// For callers that already hold the button; the overload above starts from the skill instead.
void StageInstance::PlaySkillCoolEffect(const SkillSlotUI* button, bool isPositive) {
    _hud->Skills().PlaySkillCoolEffect(button, isPositive);
}
bool StageInstance::Action() { return _hud->Pad().Action(); }
