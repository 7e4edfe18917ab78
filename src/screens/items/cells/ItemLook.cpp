/*
 * Puts items, names, counts and prices on widgets, so that different screens show them alike. The
 * functions look up the children of an object by path, and many of them tolerate a missing one,
 * which lets cells of different build share them. ShowItem combines the smaller functions, and the
 * texts with colour go through Colored. Price picks one currency for an item, and its number also
 * selects the purse and the coin.
 */
#include "screens/items/cells/ItemLook.h"

#include <cstdio>

#include "account/EgoPlayer.h"
#include "account/items/EquippableItem.h"
#include "core/StringHelper.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/Prices.h"
#include "engine/files/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"

void ShowItemPicture(engine::Object& cell, const ItemDescriptor& item) {
    const auto show = [](ui::Sprite* sprite, ui::Sprite* otherwise, const std::string& name) {
        // The second sprite is a fallback for the first. With neither there, the name is dropped.
        if (ui::Sprite* found = sprite ? sprite : otherwise) found->SetName(name);
    };
    show(cell.Find<ui::Sprite>("Icon"), nullptr, item._iconName);
    show(cell.Find<ui::Sprite>("Icon/Rarity"), cell.Get<ui::Sprite>(), item.GetRaritySpriteName());
    show(cell.Find<ui::Sprite>("Icon/Cover"), cell.Find<ui::Sprite>("Cover"), item.GetRarityCoverName());
    if (engine::Object* mark = cell.Find("IconType")) {
        const auto* equipment = dynamic_cast<const EquippableItemDescriptor*>(&item);
        // Set both ways, because a cell may be filled again with another item. What is no
        // equipment fails the cast and hides the mark.
        mark->SetActive(equipment && equipment->_iconType != EquippableItemDescriptor::ItemIconType::NORMAL);
    }
}

void ShowStackCount(ui::Label* label, int count) {
    if (!label) return;
    // A count of 0 hides the label just as 1 does.
    label->Host().SetActive(count > 1);
    label->SetText(count > 1 ? std::to_string(count) : "");
}

void ShowItemName(ui::Label& label, const ItemDescriptor& item) {
    label.SetText(engine::Localized(item.GetLocalNameKey()));
    label.SetColor(ItemDescriptor::GetRarityColor(item._rarity));
}

void ShowItem(engine::Object& cell, const ItemDescriptor& item, int count, std::string_view nameLabel) {
    ShowItemPicture(cell, item);
    ShowStackCount(cell.Find<ui::Label>("Icon/CountLabel"), count);
    if (auto* label = cell.Find<ui::Label>(nameLabel)) ShowItemName(*label, item);
}

void ShowTabLook(engine::Object& tab, bool open) {
    constexpr Color32 lit{222, 222, 222, 255}, dim{115, 115, 115, 255};
    tab.Get<ui::Button>()->SetNormalSprite(open ? "tab_inv_item_enable" : "tab_inv_item_disable");
    tab.Part<ui::Label>("Label").SetColor(open ? lit : dim);
}

int EnhanceLevelOf(const ItemBase& item) {
    const auto* equipment = dynamic_cast<const EquippableItem*>(&item);
    return equipment ? equipment->EnhanceLevel() : 0;
}

std::string NameWithLevel(const ItemBase& item) {
    const std::string& name = engine::Localized(item.Desc()->GetLocalNameKey());
    const int level = EnhanceLevelOf(item);
    // The suffix appears from level 1 on, so equipment at 0 and things without levels both keep
    // the bare name.
    return level > 0 ? name + " +" + std::to_string(level) : name;
}

std::string KindOfRarity(std::string_view kindKey, ItemDescriptor::ItemRarity rarity) {
    using engine::Localized;
    // The translated pattern decides the order of the words: "@rarity @kind" first becomes
    // "@rarity Sword", then "Rare Sword".
    const std::string text = StringHelper::Replace(Localized("KIND_OF_RARITY"), "@kind", Localized(kindKey));
    return StringHelper::Replace(text, "@rarity", Localized(EnumName(rarity)));
}

std::string Colored(Color32 color, std::string_view text) {
    // Nine characters hold two brackets, six hex digits and the closing zero: 222, 222, 222 gives
    // "[DEDEDE]". Alpha is left out.
    char tag[9];
    std::snprintf(tag, sizeof tag, "[%02X%02X%02X]", color.r, color.g, color.b);
    return tag + std::string(text) + "[-]";
}

std::string InRarityColor(const ItemDescriptor& item, std::string_view text) {
    return Colored(ItemDescriptor::GetRarityColor(item._rarity), text);
}

std::string NeedText(int has, int needs) {
    constexpr Color32 enough{0xFF, 0xFF, 0xFF, 0xFF};
    // Having just as many as needed is enough: 3 of 3 is white, 2 of 3 isn't.
    return Colored(has < needs ? ItemDescriptor::NEGATIVE_COLOR : enough,
                   std::to_string(has) + " / " + std::to_string(needs));
}

Price Price::Of(const ItemDescriptor& item) {
    const auto [gold, crystal] = economy::ShopPrice(item);
    // A crystal price wins even if there is a gold one as well. With neither, the result is 0
    // gold, which Text shows as free.
    return crystal > 0 ? Price{Currency::CRYSTAL, static_cast<int>(crystal)}
                       : Price{Currency::GOLD, static_cast<int>(gold)};
}

bool Price::Affordable() const {
    const EgoPlayer& player = EgoPlayer::Instance();
    // Indexed by Currency, so the order must stay gold, crystal, RP. A new currency needs an entry
    // here and in SpriteName.
    const int purse[] = {player.Gold(), player.Crystal(), player.Rp()};
    return amount <= purse[static_cast<int>(currency)];
}

std::string Price::Text() const { return amount == 0 ? engine::Localized("FREE") : std::to_string(amount); }

const char* Price::SpriteName() const {
    constexpr const char* coins[] = {"money_gold", "money_crystal", "money_rp"};
    return coins[static_cast<int>(currency)];
}

void ShowPrice(ui::Label& label, Price price) {
    label.SetText(price.Text());
    if (auto* coin = label.Host().GetInChildren<ui::Sprite>()) coin->SetName(price.SpriteName());
}
