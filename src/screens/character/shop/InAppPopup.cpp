/*
 * Sells packs of crystals through the device's store, and packs of gold for crystals. Setup stores
 * the kind, which leads to Show; that picks the catalogue and fills one button for each tier. A
 * tap finds its tier by the button's position and goes on to the store or to a question before the
 * gold is bought. Apart from this, OnFrame keeps a figure beside the popup on wide screens, which
 * OnDisable removes.
 */
#include "screens/character/shop/InAppPopup.h"

#include <spdlog/fmt/fmt.h>

#include <cmath>

#include "account/CrystalManager.h"
#include "account/EgoPlayer.h"
#include "core/GlobalConfiguration.h"
#include "core/ResourceManager.h"
#include "core/StringHelper.h"
#include "data/economy/InitDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "shell/SceneManagerGame.h"
#include "shell/SideLayout.h"
#include "shell/native/DeviceServices.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(InAppPopup);

using Catalogue = ResourceShopDescriptor;

// Gold has one catalogue for all platforms. Crystals are priced in KRW for the country code "kr"
// and in USD elsewhere. Any other kind is logged and gives null, which leaves the shop without
// packs.
const Catalogue* FindCatalogue(InAppPopup::ProductType type) {
    const InitDescriptor& settings = TableManager::Instance().InitData();
    if (type == InAppPopup::GOLD) return settings.FindGoldShop(Catalogue::PlatformType::ALL);
    if (type == InAppPopup::CRYSTAL) {
        const bool korea = GlobalConfiguration::GetCountryCode() == "kr";
        return settings.FindCrystalShop(Catalogue::PlatformType::ANDROID,
                                        korea ? Catalogue::CurrencyType::KRW : Catalogue::CurrencyType::USD);
    }
    engine::log::Error("Unkonwn productType!!");
    return nullptr;
}

void BuyGold(const Catalogue::ResourceTier& tier) {
    EgoPlayer::Instance().CrystalMgr().SendToBuyGold(tier, [] {
        SceneManagerGame::Instance()->ShowAlertPopup({.title = Localized("PURCHASE_GOLD"),
                                                      .message = Localized("PURCHASE_GOLD_COMPLETED"),
                                                      .confirmStr = Localized("CONFIRM")});
    });
}

}  // namespace

void InAppPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickPack", &InAppPopup::OnClickPack);
}

std::string InAppPopup::PriceText(Catalogue::CurrencyType currency, float price, float taxRate) {
    const double taxed = price * (1 + taxRate);
    // Won are rounded to whole numbers: 1000 with a rate of 0.1 becomes "1,100" and the localized
    // unit.
    if (currency == Catalogue::CurrencyType::KRW)
        return StringHelper::GroupDigits(std::llrint(taxed)) + " " + Localized("WON");
    // Rounding to cents also drops the float's error: 0.99 widened to double is about 0.99000001,
    // but 99 / 100 prints as 0.99. With a rate of 0.1 it is 1.089, shown as "USD 1.09".
    if (currency == Catalogue::CurrencyType::USD) return fmt::format("USD {}", std::nearbyint(taxed * 100) / 100);
    return {};
}

void InAppPopup::OnFrame() {
    const SceneManagerBase& manager = *Manager();
    const bool shown = manager.IsLandscape() && manager.IsTopModal(&Host());
    // Made only when first needed, then kept and merely hidden while another popup is on top or
    // the screen is upright.
    if (shown && !_spineObj) _spineObj = ResourceManager::Create("Prefab/Spine/inn_npc2", manager.UIRoot());
    if (!_spineObj) return;
    _spineObj->SetActive(shown);
    // Depth and place are set each frame, so the figure stays one step behind the popup and
    // follows changes of the layout.
    _spineObj->Get<ui::Panel>()->SetSortingOrder(Depth() - 1);
    _spineObj->SetLocalPosition(SideLayout::FigurePlace());
}

void InAppPopup::OnDisable() {
    // The figure hangs from the UI root, not from this popup, so it has to be removed separately.
    if (_spineObj) _spineObj->Destroy();
}

// The packs

void InAppPopup::Show() {
    _catalogue = FindCatalogue(*_type);
    Text("Background/TitleLabel", Localized(*_type == GOLD ? "GOLD_SHOP" : "CRYSTAL_SHOP"));
    for (int i = 0; i < PACK_COUNT; ++i) {
        // Buttons without a tier are hidden, and tiers beyond PACK_COUNT aren't shown. Without a
        // catalogue all the buttons go.
        const bool offered = _catalogue && i < std::ssize(_catalogue->_tiers);
        PackButton(i).SetActive(offered);
        if (offered) ShowPack(i, _catalogue->_tiers[i]);
    }
}

void InAppPopup::ShowPack(int index, const ResourceTier& tier) {
    const bool gold = *_type == GOLD;
    // The catalogue's label is a text with "@value" in it, used for both the amount and the bonus.
    // Only gold gets its digits grouped.
    const auto amount = [&](int value) {
        return StringHelper::Replace(Localized(_catalogue->_label), "@value",
                                     gold ? StringHelper::GroupDigits(value) : std::to_string(value));
    };
    const float tax = TableManager::Instance().InitData()._taxes.Get(GlobalConfiguration::GetCountryCode());
    const engine::Object& pack = PackButton(index);
    // The icons count from 1: the first pack of gold uses "goldshop_icon_lv1".
    pack.Part<ui::Sprite>("item").SetName((gold ? "goldshop_icon_lv" : "cashshop_icon_lv") + std::to_string(index + 1));
    pack.Part<ui::Label>("Label_name").SetText(amount(gold ? tier._gold : tier._crystal));
    // Gold is priced in crystals, without tax; the tax applies only to packs bought for money.
    pack.Part<ui::Label>("Label_price")
        .SetText(gold ? std::to_string(tier._crystal) : PriceText(_catalogue->_currency, tier._price, tax));
    pack.Part("Label_price/Currency").SetActive(_catalogue->_currency == Catalogue::CurrencyType::CRYSTAL);
    pack.Part("event").SetActive(gold && tier._event);
    pack.Part("Bonus").SetActive(tier._bonus > 0);
    pack.Part<ui::Label>("Bonus/Label_Bonus").SetText("+" + amount(tier._bonus));
}

engine::Object& InAppPopup::PackButton(int index) const { return Part("Background/btn_0" + std::to_string(index + 1)); }

// Buying

void InAppPopup::OnClickPack(engine::Object& button) {
    for (int i = 0; i < PACK_COUNT; ++i) {
        if (&PackButton(i) != &button) continue;
        // Relies on Show having hidden the buttons that have no tier, as the index isn't checked
        // again here.
        const ResourceTier& tier = _catalogue->_tiers[i];
        return *_type == GOLD ? RequestPurchaseGold(tier) : RequestPurchaseCrystal(tier);
    }
}

void InAppPopup::RequestPurchaseCrystal(const ResourceTier& tier) {
    const auto& store = NativeGroup::DeviceServices::Current().store;
    // A device without a store gets a message instead of a purchase.
    if (!store) return Manager()->ShowMessage(Localized("NO_STORE_ON_DEVICE"));
    store->Purchase(tier._id);
}

void InAppPopup::RequestPurchaseGold(const ResourceTier& tier) {
    // Fetched before Close, so the call after it doesn't have to ask a closed popup for its
    // manager.
    SceneManagerBase& manager = *Manager();
    // Too few crystals lead straight to the crystal shop in place of this one.
    if (EgoPlayer::Instance().Crystal() < tier._crystal) {
        Close();
        return manager.ShowInAppPopup(CRYSTAL, true);
    }
    // The question names the total: 10000 gold with a bonus of 500 reads "10,500".
    const std::string gold = StringHelper::GroupDigits(tier._gold + tier._bonus);
    // The callback keeps a reference to the tier, which lies in the catalogue and not in this
    // popup, so the catalogue has to stay in place until the player has answered.
    manager.ShowAlertPopup({.title = Localized("PURCHASE_GOLD"),
                            .message = StringHelper::Replace(Localized("PURCHASE_GOLD_DESC"), "@value", gold),
                            .confirmStr = Localized("CONFIRM"),
                            .cancelStr = Localized("CANCEL"),
                            .confirmCallback = [&tier] { BuyGold(tier); },
                            .needCrystal = tier._crystal});
}
