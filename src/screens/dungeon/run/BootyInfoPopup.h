#pragma once

#include <array>
#include <vector>

#include "account/items/ItemSlot.h"
#include "engine/scene/Deferred.h"
#include "screens/items/cells/ItemSlotUI.h"
#include "shell/SpinePopupBase.h"

class DungeonLevelDescriptor;
class DungeonTreasureInfoDescriptor;

// The cell of an item that may be found, with the level and the class that it asks for.
class BootySlot final : public ItemSlotUI {
public:
    void ShowSample(const ItemDescriptor& item);
    bool OnLongPress() override;

private:
    ItemSlot _sample{0};
};

// All that the chests of a level may hold, for one difficulty at a time: equipment, other things, things to use.
class BootyInfoPopup final : public SpinePopupBase {
public:
    static constexpr int PAGE_SIZE = 3, TAB_SIZE = 3;

    static void Describe(engine::ClassInfo& as);

    void Setup(const DungeonLevelDescriptor& level) { _level = &level; }

    // By tab, each item once, in the order of the tables.
    using Booty = std::array<std::vector<const ItemDescriptor*>, TAB_SIZE>;
    static Booty Collect(const DungeonTreasureInfoDescriptor& treasure);

    void Sync() override;

private:
    void Show();
    void SetupDataForDifficulty();
    void OnClickTab(engine::Object* tab);
    void OnClickDifficultyChange();

    engine::Deferred<const DungeonLevelDescriptor*> _level{this, &BootyInfoPopup::Show};
    Booty _booty;
    int _currPage = 0, _currTab = 0;
};
