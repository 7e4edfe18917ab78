#pragma once

class CraftDescriptor;
class CraftMaterialDescriptor;
class ItemDescriptor;

// What the list of a workshop and the page of a recipe both ask.

const ItemDescriptor* ProductOf(const CraftDescriptor& recipe);  // none when the tables lack it
// The recipe that a scroll teaches, and what that makes. None for all other items.
const CraftDescriptor* TaughtRecipe(const ItemDescriptor& item);
const ItemDescriptor* TaughtProduct(const ItemDescriptor& item);
int OwnedCount(const CraftMaterialDescriptor& material);  // in the player's bags
