/*
 * Finds in the tables what a recipe makes and which recipe an item teaches, and counts what the
 * player owns of a material.
 */
#include "screens/items/workshop/Recipes.h"

#include "account/EgoPlayer.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "data/store/TableManager.h"

const ItemDescriptor* ProductOf(const CraftDescriptor& recipe) {
    return TableManager::Instance().FindItem(recipe._craftItemType, recipe._craftItemId);
}

const CraftDescriptor* TaughtRecipe(const ItemDescriptor& item) {
    const auto* scroll = dynamic_cast<const UsableItemDescriptor*>(&item);
    // An id of 0 marks a usable item that teaches nothing.
    return scroll && scroll->_craftingId != 0 ? TableManager::Instance().FindCraftData(scroll->_craftingId) : nullptr;
}

const ItemDescriptor* TaughtProduct(const ItemDescriptor& item) {
    const CraftDescriptor* recipe = TaughtRecipe(item);
    return recipe ? ProductOf(*recipe) : nullptr;
}

int OwnedCount(const CraftMaterialDescriptor& material) {
    int owned = 0;
    // The count comes back through owned; the call's own answer is not needed.
    EgoPlayer::Instance().HasItemLikeServer(material._itemId, material._itemType, material._itemCount, owned, false);
    return owned;
}
