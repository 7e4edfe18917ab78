/*
 * Shows a dungeon's picture with a marker for each level on offer. Setting _desc leads to Show,
 * which takes the levels from OfferedLevels, creates and places the markers, and lets each choose
 * its look from hero level and record. Quest icons follow a separate path: Show dispatches the
 * quest event itself, and the listener added in OnEnable refreshes all markers, just as it does
 * for later quest changes. A tap on a marker opens the sheet of its level.
 */
#include "screens/dungeon/run/EnterPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "core/ResourceManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/scene/Collider.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "screens/dungeon/run/EnterLevelPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"

using engine::Localized;
using engine::Object;

namespace {

REGISTER_COMPONENT(EnterPopup);
REGISTER_COMPONENT(DungeonFloorUI);

constexpr int STACK_TOP = 160, STACK_STEP = 80;  // for markers without a place of their own

struct MarkerLook {
    const char* sprite;
    Color title;
};
constexpr MarkerLook LOCKED{"btn_spot_name_closed", {104 / 255.f, 104 / 255.f, 104 / 255.f}};
constexpr MarkerLook OPEN{"btn_spot_name", {222 / 255.f, 222 / 255.f, 222 / 255.f}};
constexpr MarkerLook CLEARED{"btn_spot_name_cleared", {240 / 255.f, 236 / 255.f, 177 / 255.f}};

// The quest must be current, and at least one of the listed objectives with it. With an empty list
// of objectives the answer is false.
bool IsAtHand(const DungeonLevelConditionDescriptor& condition) {
    const QuestManager& quests = EgoPlayer::Instance().Quest();
    return quests.IsCurrentQuest(condition._questId) && std::ranges::any_of(condition._questObjectIds, [&](int id) {
               return quests.IsCurrentQuest(condition._questId, id);
           });
}

}  // namespace

// DungeonFloorUI

void DungeonFloorUI::Setup(const DungeonDescriptor& dungeon, const DungeonLevelDescriptor& level, bool isClear) {
    // Only pointers are kept, for ShowQuest and OnClick, so both descriptors must outlive the
    // marker.
    _dungeonDesc = &dungeon;
    _levelDesc = &level;
    const bool locked = EgoPlayer::Instance().Level() < level._openLevel;
    // Locked comes before cleared: a cleared level whose _openLevel is above the hero's level
    // still looks locked.
    const MarkerLook& look = locked ? LOCKED : isClear ? CLEARED : OPEN;
    Host().Get<ui::Sprite>()->SetName(look.sprite);
    ui::Label& title = Part<ui::Label>("TitleLabel");
    title.SetText(Localized("Section_name_" + std::to_string(level._descId)));
    title.SetColor(look.title);
    Part("LimitLabel").SetActive(locked);
    Part<ui::Label>("LimitLabel").SetText(Localized("CAPTION_LEVEL") + " " + std::to_string(level._openLevel));
}

// Needs Setup first, since it reads both descriptors. It can be called again at any time, as it
// also hides an icon that no longer applies.
void DungeonFloorUI::ShowQuest() {
    const QuestManager& quests = EgoPlayer::Instance().Quest();
    const bool hasQuest = quests.HasQuestOnDungeon(QuestType::NONE, _dungeonDesc->_id, _levelDesc->_id);
    Part("QuestIcon").SetActive(hasQuest);
    if (hasQuest) Part<ui::Sprite>("QuestIcon").SetName(quests.GetQuestIcon(_dungeonDesc->_id, _levelDesc->_id));
}

void DungeonFloorUI::OnClick() { EnterLevelPopup::Open({.desc = _dungeonDesc, .levelDesc = _levelDesc}); }

// EnterPopup

void EnterPopup::Open(const DungeonDescriptor& desc) { OpenPopupWith<EnterPopup>({}, "EnterPopup", desc); }

// Gathers the levels and the ids they replace in one pass, then drops the replaced ones. If levels
// 1, 2 and 3 exist and the quest of 3 is at hand and replaces 1, the result is 2 and 3.
std::vector<const DungeonLevelDescriptor*> EnterPopup::OfferedLevels(const DungeonDescriptor& dungeon) {
    std::vector<const DungeonLevelDescriptor*> offered;
    std::vector<int> replaced;
    for (const auto& [id, level] : dungeon._levelDict) {
        const DungeonLevelConditionDescriptor& condition = level._condition;
        // A _questId of 0 means no condition. A level skipped here does not replace another, so
        // the ordinary one stays on offer until the quest is at hand.
        if (condition._questId != 0 && !IsAtHand(condition)) continue;
        offered.push_back(&level);
        if (condition._questId == 0 || condition._replaceLevelId == 0) continue;
        replaced.push_back(condition._replaceLevelId);
        engine::log::Info("DUNGEON LEVEL REPLACED. " + std::to_string(replaced.back()) + "->" + std::to_string(id));
    }
    // Done after the loop because a replaced level may come before or after the one that replaces
    // it.
    std::erase_if(offered, [&](const auto* level) { return std::ranges::count(replaced, level->_id) > 0; });
    return offered;
}

void EnterPopup::OnEnable() {
    PopupBase::OnEnable();
    EventManager::Instance().AddEventListener(QuestManager::QUEST_OBJECTIVE_UPDATED,
                                              engine::Bind(this, &EnterPopup::OnQuestObjectiveUpdated));
}

void EnterPopup::OnDisable() {
    // The binding is made anew, so it must name the same object and method as the one added in
    // OnEnable.
    EventManager::Instance().RemoveEventListener(QuestManager::QUEST_OBJECTIVE_UPDATED,
                                                 engine::Bind(this, &EnterPopup::OnQuestObjectiveUpdated));
}

// The picture is wider than an upright screen.
void EnterPopup::OnFrame() {
    // Worked out each frame, so it follows a change of the screen's width. A width of 800 for a
    // picture of 1000 gives 0.8; anything above 1 is capped, so the picture is never enlarged. The
    // cast keeps the division from dropping the fraction.
    const float fitting = static_cast<float>(Manager()->AdjustWidth()) / Part<ui::Widget>("Background").Width();
    Part("Background").SetLocalScale(std::min(fitting, 1.f));
}

void EnterPopup::Show() {
    const DungeonDescriptor& dungeon = **_desc;
    Text("Background/TitleLabel", Localized(dungeon._name));
    Text("Background/DescLabel", Localized("dungeon_dec_" + std::to_string(dungeon._id)));
    Object& picture = Part("Background/DungeonImage");
    picture.Get<ui::Picture>()->SetTexture(ResourceManager::Load<engine::Texture>("UI/Dungeon/" + dungeon._maps));
    // Old markers go before new ones are made; they would otherwise stay on the picture and count
    // in the stacking below.
    picture.DestroyChildren();
    for (const DungeonLevelDescriptor* level : OfferedLevels(dungeon)) {
        // An offset of (0, 0) means no place of its own. ChildCount is read before the marker is
        // created, so the first stands at 160, the second at 80 and the third at 0. Markers with
        // their own place count too and leave a gap in the stack.
        const vec3 own(level->_offsetX, level->_offsetY, 0),
            stacked(0, STACK_TOP - STACK_STEP * picture.ChildCount(), 0);
        Object& marker = *ResourceManager::Create("Prefab/UI/DungeonFloor", &picture);
        marker.SetLocalPosition(own != vec3(0) ? own : stacked);
        if (own != vec3(0)) {  // then it stands below a building, which looks as if it could be tapped
            engine::BoxCollider& touch = *marker.Get<engine::BoxCollider>();
            // The touch area is moved up by 70 and made 202 high, so that it reaches from -31 to
            // 171 and covers the building above the marker.
            touch.center = {0, 70, 0};
            touch.size = {236, 202, 0};
        }
        const bool cleared = EgoPlayer::Instance().Record().IsLevelCleared(dungeon._id, level->_id);
        marker.Get<DungeonFloorUI>()->Setup(dungeon, *level, cleared);
    }
    // Must follow the loop: the markers get their quest icons through this event, by way of
    // OnQuestObjectiveUpdated.
    EventManager::Instance().DispatchEvent({QuestManager::QUEST_OBJECTIVE_UPDATED});
}

void EnterPopup::OnQuestObjectiveUpdated() {
    for (DungeonFloorUI* marker : Host().GetAllInChildren<DungeonFloorUI>()) marker->ShowQuest();
}
