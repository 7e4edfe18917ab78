/*
 * Handles what a player does with items: buying, selling, enhancing, taking apart, crafting,
 * sorting and enlarging the bags. A request mostly names the price or the yield that the game has
 * worked out; the handler works it out again from the tables and throws Refused when the two don't
 * agree. Items that the player has are looked up by id with Own, whose iterator into the bags then
 * serves to read, change and reduce them.
 */
#include <algorithm>
#include <random>

#include "data/battle/PassiveDescriptor.h"
#include "data/economy/CashShopTabDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/CraftDescriptor.h"
#include "data/economy/Decomposition.h"
#include "data/economy/EnhancedGear.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/Prices.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"
#include "server/Time.h"

namespace server {

namespace {

// Whether a town shop has it on its shelf.
bool IsOnAShelf(const Call& call, const Item& item) {
    for (const auto& [shop, levels] : call.tables.ShopLevelData()) {
        // A shop without an entry counts as level 1, and one whose level has no row in the table
        // sells nothing.
        const auto* level = levels.Find(call.account.info["shop_levels"].value(std::to_string(shop), 1));
        if (level && std::any_of(level->_itemList.begin(), level->_itemList.end(), [&](const ShopGoodsData& good) {
                return good.Type == item.type && good.Id == item.kind;
            }))
            return true;
    }
    return false;
}

// In the town's shops and in the shop for crystals, which has offers of one kind of item and may sell the same things.
std::vector<economy::Price> PricesOf(const Call& call, const Item& item) {
    const ItemDescriptor& desc = item.Desc(call.tables);
    const economy::Price usual = economy::ShopPrice(desc, item.count);
    std::vector<economy::Price> prices;
    if (IsOnAShelf(call, item)) prices.push_back(usual);
    for (const auto& [type, tab] : call.tables.CashShopTabs()) {
        for (const CashShopSlotDescriptor& offer : tab._slotDescriptors) {
            if (offer._itemDescriptors.size() != 1) continue;
            const CashShopItemDescriptor& good = offer._itemDescriptors.front();
            // The count must be the one on sale: when an offer holds 10, asking for 5 finds no
            // price there. An offer without a crystal price sells at the usual one.
            if (good._itemType == item.type && good.ItemId == item.kind && good.CountOnSale(desc) == item.count)
                prices.push_back(offer.SellPrice > 0 ? economy::Price{.crystal = offer.SellPrice} : usual);
        }
    }
    return prices;
}

void Buy(const Call& call) {
    const Item item = Item::Asked(call.asked.Object("item"), call.tables);
    const economy::Price price{call.asked.Int("need_gold"), call.asked.Int("need_crystal")};
    // An item may have several prices, and the game must name one of them exactly, in gold and
    // crystals together. For a thing that nobody sells the list is empty, and whatever price is
    // named is refused.
    const auto prices = PricesOf(call, item);
    if (std::find(prices.begin(), prices.end(), price) == prices.end()) throw Refused("nobody sells it for that");
    call.account.Pay("gold", price.gold);
    call.account.Pay("crystal", price.crystal);
    call.account.Give(item, call.tables, call.reply);
}

void Sell(const Call& call) {
    std::int64_t gold = 0;
    for (const Fields& sold : call.asked.Objects("sold_items")) {
        const int count = sold.Int("c", 1);
        // Looked up anew for each entry, after Reduce has dealt with the one before, so an item
        // named twice is measured against what is left of it.
        const auto item = call.account.Own(sold.Long("ud"), count);
        // Multiplied in 64 bits: 50000 pieces at 100000 each come to 5000000000, more than an int
        // holds.
        gold += std::int64_t{item->second.Desc(call.tables)._sellValue} * count;
        call.account.Reduce(item, count);
    }
    if (gold != call.asked.Int("reward_gold")) throw Refused("a wrong reward_gold");
    call.account.Earn(gold);
}

EnhancedGear GearOf(const Call& call, const Item& item) {
    const auto* desc = item.type == Item::Type::EQUIPPABLE ? call.tables.FindEquippableItem(item.kind) : nullptr;
    if (!desc) throw Refused("this can't be enhanced so");
    return {call.tables, *desc, item.Enhancement()};
}

// From 0 to 1. The game's own dice may lie on the table of a game that runs in the same program.
double Dice() {
    static std::random_device device;
    return std::uniform_real_distribution(0., 1.)(device);
}

void Enhance(const Call& call) {
    Account& account = call.account;
    const auto target = account.Own(call.asked.Object("target_item").Long("ud"));
    const auto materials = call.asked.Objects("material_items");
    if (materials.size() != 1) throw Refused("a wrong material_items");
    const auto material = account.Own(materials.front().Long("ud"));
    if (material == target || material->first.hero) throw Refused("this is no material");

    const EnhancedGear gear = GearOf(call, target->second), burnt = GearOf(call, material->second);
    auto [chance, levels] = gear.With(burnt);
    // The tables must have a row for the level it would reach: an item at 3 that would gain 2
    // needs row 5.
    if (!gear.Row(target->second.Enhancement() + levels)) throw Refused("it can't get better");
    if (levels != call.asked.Int("enhance_level", 1)) throw Refused("a wrong enhance_level");
    chance += burnt.BonusAsMaterial();
    if (call.asked.Has("cash_mtrl_item")) {
        const Item dust = Item::Asked(call.asked.Object("cash_mtrl_item"), call.tables);
        const auto* desc = dynamic_cast<const ConsumableItemDescriptor*>(&dust.Desc(call.tables));
        if (!desc || desc->_enhanceUpProb <= 0) throw Refused("this doesn't help");
        // Each piece adds its share, so three pieces of 0.05 add 0.15 to the chance.
        chance += desc->_enhanceUpProb * static_cast<float>(dust.count);
        account.Take(dust.type, dust.kind, dust.count);
    }
    // The gold, the material and what came as cash_mtrl_item are gone whether or not it succeeds,
    // as the dice are thrown only afterwards.
    call.Pay("need_gold", "gold", gear.Next(levels, &EquipEnhanceDescriptor::_needGold));
    account.Reduce(material, 1);

    // The dice don't exceed 1, so a chance of 1 or more is certain. additional_prob is read only
    // in a test call whose dice have failed; otherwise it may be missing.
    const bool success = Dice() <= chance || (call.test && call.asked.Real("additional_prob") >= 1);
    if (success) target->second.more["at"]["en"] = target->second.Enhancement() + levels;
    call.reply["enhance_success"] = success;
}

// What a hero wears, and the gems in it, may get more research points out of things. Who takes them apart isn't told,
// so this is as much as all heroes could get together.
double HighestRpFactor(const Call& call) {
    double factor = 1;
    const auto add = [&](const Item& item) {
        const Json passives = item.more.value("pa", Json::object());
        for (const auto& [id, value] : passives.items()) {
            const PassiveDescriptor* passive = call.tables.FindPassiveData(std::stoi(id));
            // A passive's value is itself a factor, and only what goes beyond 1 counts: 1.5 and
            // 1.25 together give 1 + 0.5 + 0.25 = 1.75. A value below 1 takes nothing away.
            if (passive && passive->_type == PassiveType::RP_GAINED) factor += std::max(value.get<double>() - 1, 0.);
        }
    };
    for (const auto& [place, item] : call.account.bags.all)
        if (place.hero) add(item);
    // These are the gems in all sockets, even of items that nobody wears, which can only raise the
    // limit.
    for (const Item& gem : call.account.gems) add(gem);
    return factor;
}

// The gems in the sockets come back first: the game does it in this order, and slots must be the same on both sides.
void Decompose(const Call& call) {
    Account& account = call.account;
    // These iterators are kept until the items are reduced, while FreeGems puts gems back into the
    // same map. That works because inserting into an ordered map leaves its iterators valid.
    std::vector<std::pair<Items::All::iterator, int>> sources;
    for (const Fields& source : call.asked.Objects("src_items")) {
        const auto item = account.Own(source.Long("ud"), source.Int("c", 1));
        if (item->first.hero) throw Refused("it is worn");
        // Nothing is reduced yet, so Own sees the whole stack each time: without this, 3 out of a
        // stack of 4 could be named twice.
        for (const auto& [known, count] : sources)
            if (known == item) throw Refused("an item twice");
        sources.emplace_back(item, source.Int("c", 1));
    }

    Decomposition outcome;
    std::int64_t items = 0;
    for (const auto& [item, count] : sources) {
        const auto* desc = Decomposition::Of(call.tables, item->second.Desc(call.tables));
        if (!desc) throw Refused("it can't be taken apart");
        outcome.Add(*desc, count);
        items += count;
        account.FreeGems(item->second);
    }
    if (call.asked.Bool("blacksmith")) {
        Json& info = account.info;
        const int left = account.Amount("decompose_count");
        if (left < items) throw Refused("the blacksmith is tired");
        // The tick is set only when the count is still full, so later work doesn't move it. The
        // count goes by pieces, not entries: a stack of 5 uses up 5.
        if (left >= account.MostDecompositions(call.tables)) info["last_decompose_tick"] = Ticks();
        info["decompose_count"] = left - items;
        for (const char* field : {"decompose_count", "last_decompose_tick"}) call.reply[field] = info[field];
    }

    call.Pay("need_gold", "gold", outcome.gold);
    const int asked = call.asked.Int("reward_rp");
    // With 100 points and a factor of 1.5 the limit is 151, so 151 passes and 152 is refused. The
    // account gets what was asked for, which may be less.
    const double most = static_cast<double>(outcome.rp) * HighestRpFactor(call) + 1;  // the game rounds
    if (asked > most) throw Refused("a wrong reward_rp");
    account.Add("rp", asked);
    account.Add("lb_rp", asked);
    for (const auto& [item, count] : sources) account.Reduce(item, count);
    for (const Fields& result : call.asked.Objects("result_items")) {
        const Item product = Item::Asked(result, call.tables);
        // What is given is struck off what may still be claimed: of 3 pieces, 2 and then 1 pass,
        // and another 1 is refused. Products that the game doesn't name aren't given.
        const auto left = std::ranges::find_if(outcome.products, [&](const auto& one) {
            return one.type == product.type && one.id == product.kind && one.count >= product.count;
        });
        if (left == outcome.products.end()) throw Refused("a wrong result_items");
        left->count -= product.count;
        account.Give(product, call.tables, call.reply);
    }
}

// Whether the game takes as much for that as we do. Two recipes may differ in their price alone.
bool Takes(const Call& call, const CraftDescriptor& recipe, std::int64_t times) {
    // For three times a recipe of 10 gold the game must name 30; a price that it leaves out counts
    // as 0.
    const auto costs = [&](const char* field, int price) { return call.asked.IntOr(0, field) == price * times; };
    const auto named = call.asked.Objects("material_items");
    const auto isIt = [&](const Fields& one, const CraftMaterialDescriptor& need) {
        return ItemDescriptor::ServerToClientType(one.Text("t", 2, 2)) == need._itemType &&
               one.Int("id") == need._itemId && one.Int("c") == need._itemCount * times;
    };
    // The materials must be named in the recipe's own order, with none missing and none added.
    return costs("need_gold", recipe._needGold) && costs("need_rp", recipe._needRp) &&
           std::ranges::equal(named, recipe._needItems, isIt);
}

// The recipe that makes this out of the materials, and for the price, that the game names.
const CraftDescriptor& RecipeOf(const Call& call, const Item& item) {
    for (const auto& [id, recipe] : call.tables.CraftData()) {
        const auto& random = recipe._randomItemId;
        const bool makes = random.empty() ? recipe._craftItemId == item.kind
                                          : std::find(random.begin(), random.end(), item.kind) != random.end();
        // The recipe's count is tested for 0 first, or the remainder would divide by it. With 2
        // pieces to a recipe, 6 mean three times, and 5 don't match.
        if (makes && recipe._craftItemType == item.type && recipe._itemCount > 0 &&
            item.count % recipe._itemCount == 0 && Takes(call, recipe, item.count / recipe._itemCount))
            return recipe;
    }
    throw Refused("there is no such recipe");
}

void Craft(const Call& call) {
    const Item item = Item::Asked(call.asked.Object("craft_item"), call.tables);
    const CraftDescriptor& recipe = RecipeOf(call, item);
    const std::int64_t times = item.count / recipe._itemCount;
    for (const CraftMaterialDescriptor& material : recipe._needItems)
        call.account.Take(material._itemType, material._itemId, material._itemCount * times);
    // Takes has compared both prices with the request, but only one of them is paid.
    if (recipe.IsPaidInRp())
        call.account.Pay("rp", recipe._needRp * times);
    else
        call.account.Pay("gold", recipe._needGold * times);
    // Counts crafting messages, not pieces: three times a recipe still adds 1.
    call.account.Add("lb_craft", 1);
    call.account.Give(item, call.tables, call.reply);
}

void Sort(const Call& call) {
    call.account.bags.Rearrange(call.asked.Objects("all_items"), call.account, call.tables, call.account.LastHero());
}

void Expand(const Call& call) {
    if (call.account.bags.slots >= economy::LARGEST_BAG) throw Refused("there are no larger bags");
    call.Pay("need_crystal", "crystal", economy::BagsPrice(call.tables));
    call.account.bags.Expand(economy::EXPAND_INVENTORY_SLOT_COUNT);
}

constexpr AccountMessage itemTable[] = {
    {"item_buy", Buy},     {"items_sell", Sell}, {"item_enhance", Enhance},     {"items_decompose", Decompose},
    {"item_craft", Craft}, {"inven_sync", Sort}, {"expand_inven_slot", Expand},
};

}  // namespace

const std::span<const AccountMessage> itemMessages = itemTable;

}  // namespace server
