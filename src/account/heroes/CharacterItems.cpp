/*
 * Carries out the use of an item that starts a quest, teaches a recipe or teaches a skill. UseItem
 * picks the path by the descriptor's type. Quests and recipes are first checked against what the
 * player has, then the item is used up, and only then does the request go out, with the caller's
 * callback waiting in its handler. Skill books go to the skill manager instead.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/heroes/Character.h"
#include "account/heroes/SkillManager.h"
#include "account/items/ItemBase.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "data/economy/AvatarItemDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/QuestDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"

namespace {

using ItemType = ItemDescriptor::ItemType;
using Callback = engine::Handler<void()>;

void AnnounceQuest() { EventManager::Instance().DispatchEvent({Character::NEW_QUEST_ADDED}); }

// More than a question: AddQuest comes last in the chain, so true means that the quest has just
// been added. A completed quest passes only when its descriptor has _repeat set, and a current one
// never does.
bool CanStartQuest(int questId) {
    QuestManager& quests = EgoPlayer::Instance().Quest();
    const QuestDescriptor* quest = TableManager::Instance().FindQuest(questId);
    const bool isOpen = !quests.IsCompleteQuest(questId) || (quest && quest->_repeat);
    return isOpen && !quests.IsCurrentQuest(questId) && quests.AddQuest(questId);
}

std::string RecipeText(const UsableItemDescriptor& recipe, const CraftDescriptor& craft) {
    std::string text = engine::Localized(recipe.GetLocalNameKey());
    const ItemDescriptor* crafted = TableManager::Instance().FindItem(craft._craftItemType, craft._craftItemId);
    // Whatever isn't equippable gets its name alone, without the second line about what was
    // learned.
    if (craft._craftItemType != ItemType::EQUIPPABLE) return text;
    // A crafted item that the tables don't have casts to null and gets the general RECIPE_LEARN
    // text.
    const auto* equipment = dynamic_cast<const AvatarItemDescriptor*>(crafted);
    const bool isAccessory = equipment && equipment->IsAccessory();
    return text + "\n" + engine::Localized(isAccessory ? "RECIPE_LEARN_AC" : "RECIPE_LEARN");
}

}  // namespace

void Character::UseItem(const std::shared_ptr<ItemBase>& srcItem, Callback successCallback) {
    const auto* desc = srcItem ? dynamic_cast<const UsableItemDescriptor*>(srcItem->Desc()) : nullptr;
    // No item, or one of another kind, ends here silently and the callback never comes.
    if (!desc) return;
    if (desc->_type == ItemType::QUEST) StartQuest(*desc, *srcItem, successCallback);
    if (desc->_type == ItemType::RECIPE) LearnRecipe(*desc, *srcItem, successCallback);
    if (desc->_type == ItemType::SKILL) {
        const auto learned = [successCallback] {
            successCallback();
            AnnounceQuest();
        };
        // No UseUp on this path: the item itself is handed to AddSkill.
        EgoPlayer::Instance().Skill().AddSkill(*srcItem, desc->_skillSetId, engine::Bind(this, learned));
    }
}

void Character::StartQuest(const UsableItemDescriptor& desc, const ItemBase& item, Callback successCallback) {
    if (!CanStartQuest(desc._questId)) return Tell(engine::Localized("ALREADY_HAS_QUEST"));
    // It uses the descriptor and not the item, which is used up by the time this runs. The
    // descriptor is held by reference, so it must stay loaded until then.
    const auto started = [&desc, successCallback] {
        Tell(engine::Localized(desc.GetLocalNameKey()));
        successCallback();
        AnnounceQuest();
    };
    if (EgoPlayer::Instance().UseUp(item)) EgoPlayer::Instance().Quest().SendToSyncQuest(engine::Bind(this, started));
}

void Character::LearnRecipe(const UsableItemDescriptor& desc, const ItemBase& item, Callback successCallback) {
    // Checked before UseUp, so a recipe that is already known doesn't cost the item.
    if (std::ranges::count(EgoPlayer::Instance().Recipes(), desc._craftingId))
        return Tell(engine::Localized("ALREADY_HAS_RECIPE"));
    const auto learned = [&desc, successCallback] {
        // A recipe without craft data shows no text, but the callback still runs.
        if (const CraftDescriptor* craft = TableManager::Instance().FindCraftData(desc._craftingId))
            Tell(RecipeText(desc, *craft), 3);
        successCallback();
    };
    if (EgoPlayer::Instance().UseUp(item))
        EgoPlayer::Instance().SendToAddRecipe(desc._craftingId, engine::Bind(this, learned));
}
