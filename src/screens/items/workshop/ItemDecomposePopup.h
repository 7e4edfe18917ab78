#pragma once

#include <cstdint>

#include "data/world/NpcDescriptor.h"
#include "engine/scene/Deferred.h"
#include "screens/items/workshop/WorkbenchPopup.h"

// Takes items of one bag apart, for gold: materials, research points and the gems that were set in them come out. The
// smith does only so many before a rest; other workshops never tire.
class ItemDecomposePopup final : public WorkbenchPopup {
public:
    static constexpr int MAX_NUMBER_OF_TARGET_ITEM = 8, NUMBER_OF_RESULT_ITEM_PER_PAGE = 4;

    static void Describe(engine::ClassInfo& as);

    using WorkbenchPopup::Setup;
    void Setup(NpcDescriptor::NpcType npcType, ItemBag& targetBag, int maxDecomposeCount);
    void Sync() override;
    void Close() override;
    bool CanSelectSlot(ItemSlotUI& target, int count) override;
    void SelectSlot(ItemSlotUI& target, int count) override;

    void OnCreate() override;
    void OnFrame() override;

private:
    struct Workshop {
        NpcDescriptor::NpcType npcType;
        engine::Ref<ItemBag> bag;
        int maxDecomposeCount;  // what a rested smith does
    };
    struct Job;

    void Show();
    bool IsSuitable(const ItemSlot& slot) const override;
    bool IsBlacksmith() const { return _workshop->npcType == NpcDescriptor::NpcType::BLACKSMITH; }
    int GetTotalItemCount() const;
    void ShowSources();
    void ShowResults(const Job& job);
    void UpdateTimeData();

    void OnClickResultForwardButton();
    void OnClickResultBackwardButton();
    void OnClickDecomposeButton();
    void DecomposeItems();
    void Send();
    engine::Routine PlayEffect();

    engine::Deferred<Workshop> _workshop{this, &ItemDecomposePopup::Show};
    ItemBag _sources{MAX_NUMBER_OF_TARGET_ITEM}, _results{NUMBER_OF_RESULT_ITEM_PER_PAGE};  // what the cells show
    std::vector<engine::Ref<ItemSlotUI>> _sourceItemSlotUIs, _resultItemSlotUIs;
    Pages _resultPages{NUMBER_OF_RESULT_ITEM_PER_PAGE};
};
