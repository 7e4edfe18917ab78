#pragma once

#include <array>
#include <memory>
#include <vector>

#include "data/world/NpcDescriptor.h"
#include "engine/scene/Deferred.h"
#include "screens/items/cells/SlotManagerPopup.h"

class CraftDescriptor;
class ShopDescriptor;

// The recipes of a workshop, sorted by what they make into two tabs of five categories. A tap on one opens its page,
// ItemCraftPopup; when something has been made there, this list shows the work.
class ItemCraftListPopup final : public SlotManagerPopup {
public:
    static constexpr int TAB_NUMBER = 2, CATEGORY_NUMBER = 5;

    static void Describe(engine::ClassInfo& as);

    using SlotManagerPopup::Setup;
    void Setup(std::vector<const CraftDescriptor*> craftList, const ShopDescriptor& shopDesc);
    void Sync() override;  // which recipes the player has the materials for
    void SelectSlot(ItemSlotUI& target, int count) override;
    void PlayCraftingEffect(std::shared_ptr<ItemBase> made, int count) { Run(CraftingEffect(std::move(made), count)); }

private:
    struct Workshop {
        std::vector<const CraftDescriptor*> craftList;
        const ShopDescriptor* shopDesc;
    };

    void Show();
    void AddCraftData(const CraftDescriptor& recipe);
    void OnClickMainTab(engine::Object* tab);
    void OnClickSubTab(engine::Object* tab);
    void UpdateTabButtons();  // and shows their category
    engine::Routine CraftingEffect(std::shared_ptr<ItemBase> made, int count);

    engine::Deferred<Workshop> _workshop{this, &ItemCraftListPopup::Show};
    NpcDescriptor::NpcType _npcType = NpcDescriptor::NpcType::NORMAL;
    std::vector<std::unique_ptr<ItemBag>> _categoryList;  // of products that are only shown
    OrderedMap<const ItemSlot*, const CraftDescriptor*> _craftDict;
    int _selectedTab = 0;
    std::array<int, TAB_NUMBER> _selectedSubTab{};
};

// Shows what was made, with the numbers that it has got.
class ItemCraftResultPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }
    void Setup(std::shared_ptr<ItemBase> made, int count);

private:
    ItemSlot _made{0};
};
