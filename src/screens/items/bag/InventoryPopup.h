#pragma once

#include <array>

#include "engine/base/Handler.h"
#include "screens/character/hud/UIModelController.h"
#include "screens/items/cells/SlotManagerPopup.h"

class Character;
class CustomEvent;
class ShopInventoryPopup;

// The player's four bags, beside what the hero wears or the goods of a shop. Here many things are sorted, sold or
// thrown away at once, and the workshops have the player pick one. There is one for the whole run, which keeps its tab
// and its pages.
class InventoryPopup final : public SlotManagerPopup {
public:
    MEMBER_ENUM(TabType, int, EQUIP = 0, NORMAL, USE, AVATAR, MAX)
    static constexpr int MAX_PAGE = 10, MAX_ITEM_SLOT = 15;

    // On the bus. With the argument "InventorySlot" it has the open inventory read the bags again.
    static constexpr const char* REFRESH_ITEM_SLOT = "REFRESH_ITEM_SLOT";
    static void DispatchRefresh();

    static void Describe(engine::ClassInfo& as);
    InventoryPopup() : SlotManagerPopup(MAX_ITEM_SLOT) {}

    static InventoryPopup* Shared();  // the game's; none if it has no inventory
    // Sets that one up for the current hero, and pushes it. For TRADE_SELL the shop then fills its ShopPanel.
    static InventoryPopup* Open(OpenMode mode = OpenMode::INVENTORY, bool stageMode = false, bool skipTweening = false);

    using SlotManagerPopup::Setup;
    void Setup(Character* hero, bool stageMode);  // after the mode, which may choose the tab
    void SetupMode(OpenMode mode) override;
    ShopInventoryPopup& ShopPanel() const;

    bool Reusable() const override { return true; }
    void Sync() override;
    void Close() override;
    void SelectSlot(ItemSlotUI& target, int count) override;

    void OnEnable() override;
    void OnFrame() override { _modelController.Update(!IsTrading()); }
    void OnDisable() override;

private:
    static constexpr int TAB_COUNT = static_cast<int>(TabType::MAX);

    bool IsTrading() const { return _mode == OpenMode::TRADE_SELL || _mode == OpenMode::TRADE_BUY; }
    void OnStartTweenFinished() override;
    void ShowModel();
    void ShowPanels();
    void ShowTabs();
    void ShowSelection();
    void RefreshInventory();
    void RefreshItemSlot(CustomEvent& event);
    void OnEgoCharacterChanged(CustomEvent& event);

    engine::Object& Tab(int index) const;
    void OnClickInventoryTabButton(engine::Object& selectedButton);
    void TurnToTab(int index);

    void SortItemSlots();
    void ExecuteSort();

    void OnClickSellButton();
    void OnClickDropButton();
    void AskAboutSelection(engine::Handler<void()> agreed);
    void SetMultiSelectMode(bool enable);
    void OnClickTotalSellButton();
    void SellUnderRarity(ItemDescriptor::ItemRarity highestRarity);
    void SellSelectedItems();
    void DropSelectedSlots();

    void OnClickExpandInventoryButton();
    void ExpandInvenSlot();

    bool _stageMode = false;  // it was opened in a dungeon
    UIModelController _modelController;
    int _curTab = 0;
    std::array<int, TAB_COUNT> _pageIndexSave{};
};
