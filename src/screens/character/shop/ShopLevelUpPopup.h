#pragma once

#include <string>
#include <vector>

#include "data/economy/CraftMaterialDescriptor.h"
#include "engine/scene/Deferred.h"
#include "shell/SpinePopupBase.h"

class ShopLevelDescriptor;

// What the next level of a shop costs, and the button that has it built.
class ShopLevelUpPopup final : public SpinePopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(int shopId) { _shopId = shopId; }
    void OnFrame() override;

private:
    void Show();
    void ShowMaterials();
    void Upgrade();
    engine::Routine ShowBuilders();

    engine::Deferred<int> _shopId{this, &ShopLevelUpPopup::Show};
    const ShopLevelDescriptor* _step = nullptr;  // none: there is nothing to build
    std::vector<CraftMaterialDescriptor> _materialDescriptors;
    bool _hasMaterials = false;
};
