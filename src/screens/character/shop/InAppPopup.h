#pragma once

#include <string>
#include <string_view>

#include "data/economy/ResourceShopDescriptor.h"
#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

// The currency shop: packs of crystals for money, or packs of gold for crystals.
// Open it with SceneManagerBase::ShowInAppPopup(InAppPopup::GOLD).
class InAppPopup final : public PopupBase {
public:
    enum ProductType : int { UNKNOWN = 0, CRYSTAL, GOLD };

    static void Describe(engine::ClassInfo& as);

    void Setup(ProductType type) { _type = type; }

    // What a pack of crystals costs with a country's tax: "USD 0.99", "1,100 won". Empty in other currencies.
    static std::string PriceText(ResourceShopDescriptor::CurrencyType currency, float price, float taxRate);

    void OnFrame() override;
    void OnDisable() override;

private:
    using ResourceTier = ResourceShopDescriptor::ResourceTier;
    static constexpr int PACK_COUNT = 5;

    void Show();
    void ShowPack(int index, const ResourceTier& tier);
    engine::Object& PackButton(int index) const;
    void OnClickPack(engine::Object& button);
    void RequestPurchaseCrystal(const ResourceTier& tier);
    void RequestPurchaseGold(const ResourceTier& tier);

    engine::Deferred<ProductType> _type{this, &InAppPopup::Show};
    const ResourceShopDescriptor* _catalogue = nullptr;
    engine::Ref<engine::Object> _spineObj;  // who stands beside it on a wide screen
};
