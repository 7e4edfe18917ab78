#pragma once

#include <string>
#include <vector>

#include "data/economy/CraftMaterialDescriptor.h"
#include "engine/scene/Deferred.h"
#include "shell/SpinePopupBase.h"

// What the next level of a shop costs, and the button that has it built.
class ShopLevelUpPopup final : public SpinePopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(int shopId) { _shopId = shopId; }

private:
    void Show();
    bool ShowMaterials();  // whether the player has them all
    void Upgrade();
    engine::Routine ShowBuilders();

    engine::Deferred<int> _shopId{this, &ShopLevelUpPopup::Show};
    int _useGold = 0;
    std::vector<CraftMaterialDescriptor> _materialDescriptors;
};
