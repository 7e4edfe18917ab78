/*
 * Holds the state of one player: amounts, quests, heroes, items and gems. Start fills in a new
 * account, and Load does the same before it lays the stored state over it; State writes what Load
 * reads. Most amounts, bounded by Add, live in the JSON object info, while own keeps bookkeeping
 * that Everything leaves out: the next item id, the names of made items and the day's entries.
 */
#include "server/Account.h"

#include <algorithm>
#include <limits>
#include <set>

#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/InitDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "data/world/ShopDescriptor.h"
#include "engine/base/Parse.h"
#include "server/Fields.h"
#include "server/Time.h"

namespace server {

namespace {

constexpr int storageSlots = 25;

// The plainest weapon that a hero of this class can hold from the start: nobody sets out with bare hands.
const EquippableItemDescriptor* FirstWeapon(const TableManager& tables, ActorClass hero) {
    // Stays null when no weapon fits, which AddHero has to expect. Of equally cheap ones the first
    // met is kept.
    const EquippableItemDescriptor* first = nullptr;
    for (const auto& [id, item] : tables.EquippableItemDict())
        if (item.IsWeapon() && item._limitClass == hero && item._limitLevel <= 1 &&
            (!first || item._value < first->_value))
            first = &item;
    return first;
}

// The slot is the position among the equipped skills, or -1. With skills 10, 11, 12 and 12, 10
// equipped, skill 10 gets slot 1, 11 gets -1 and 12 gets 0.
Json Skills(const InitCharacterDescriptor& hero) {
    Json skills = Json::array();
    for (const int skill : hero._skills) {
        const auto slot = std::find(hero._equipSkills.begin(), hero._equipSkills.end(), skill);
        skills.push_back({{"level", 1},
                          {"skill_id", skill},
                          {"slot_id", slot == hero._equipSkills.end() ? -1 : slot - hero._equipSkills.begin()}});
    }
    return skills;
}

}  // namespace

// Replaces everything but own, so item ids go on counting from where they were.
void Account::Start(const TableManager& tables) {
    const InitDescriptor& start = tables.InitData();
    info = {{"crystal", start._crystal},
            {"rp", 0},
            {"level", 1},
            {"exp", 0},
            {"adv_level", 1},
            {"adv_exp", 0},
            {"decompose_count", economy::RestedDecompositions(tables, 0)},
            {"last_decompose_tick", Ticks()},
            {"chain_slot", 1},
            {"gold", start._gold},
            {"recipe_ids", Json::array()},
            {"portal_ids", Json::array()},
            {"shop_levels", Json::object()}};
    for (const auto& [shop, levels] : tables.ShopLevelData()) info["shop_levels"][std::to_string(shop)] = 1;
    // Has to follow the assignment to info, which would drop these fields again.
    ForgetBossRun();
    info["lb_gold"] = start._gold;
    for (const char* counter : {"rp", "craft", "revival", "boss", "puzzle"}) info[std::string("lb_") + counter] = 0;

    quests = {{"complete_quest_ids", Json::array()}, {"ongoing_quests", Json::array()}};
    if (start._quest)
        quests["ongoing_quests"].push_back(
            {{"id", start._quest}, {"objectives", {{"complete_ids", Json::array()}, {"progresses", Json::array()}}}});
    records = Json::array();
    bags = {start._invenSlotCount, {}};
    storage = {storageSlots, {}};
    gems.clear();

    heroes = Json::array();
    // LastHero is asked anew for each hero, so the ids run 1, 2, 3.
    for (const InitCharacterDescriptor& hero : start._heroes) AddHero(hero, LastHero() + 1, tables);
}

void Account::AddHero(const InitCharacterDescriptor& hero, int id, const TableManager& tables) {
    heroes.push_back({{"character_id", id}, {"class_type", EnumName(hero._class)}, {"skills", Skills(hero)}});
    const EquippableItemDescriptor* weapon = FirstWeapon(tables, hero._class);
    // The hero is already in the list and simply stays without a weapon.
    if (!weapon) return;
    bags.all.emplace(Place{Bag::ES, id, AvatarItemDescriptor::WornSlot(weapon->_part)},
                     Item{.id = NewItemId(),
                          .type = Item::Type::EQUIPPABLE,
                          .kind = weapon->_id,
                          .more = {{"at", {{"AN", weapon->_atkMinMin}, {"AX", weapon->_atkMaxMin}}}}});
}

void Account::Load(const std::string& state, const TableManager& tables) {
    // Provides the defaults, and is all that an account without stored state needs.
    Start(tables);
    if (state.empty()) return;
    // What is stored lies over that: it lacks what later versions have added. Lists are stored whole, but for heroes.
    Json all = Everything();
    // Everything leaves it out, but it needs defaults beneath the stored values like the rest.
    all["own"] = own;
    // Merges objects at every depth: a stored player_info with nothing but gold keeps the other
    // amounts from Start. Arrays are replaced.
    all.update(Json::parse(state), true);
    info = std::move(all["player_info"]);
    Json& rested = info["last_decompose_tick"];
    rested = std::min(rested.get<std::int64_t>(), Ticks());  // the clock may have been ahead
    quests = std::move(all["quest_info"]);
    Json& stored = all["characters_info"];
    // Heroes are paired by position. A stored one takes fields it lacks from the starting hero;
    // those beyond the starting heroes stay as stored, and starting heroes without a stored
    // partner are dropped.
    for (std::size_t i = 0; i < std::min(stored.size(), heroes.size()); ++i) {
        heroes[i].update(stored[i]);
        stored[i].swap(heroes[i]);
    }
    heroes = std::move(stored);
    records = std::move(all["record_info"]);
    own = std::move(all["own"]);
    // The slot counts come from player_info, where Everything put them. Later the ones in bags and
    // storage count: Everything writes them over those left in info.
    bags = {info["inven_slot_count"], all["inventory_info"]};
    storage = {info["storage_slot_count"], all["storage_info"]};
    for (const Json& gem : all["tessaron_info"]) gems.push_back(Item::From(gem));
}

// Builds a fresh copy, adding the id, the name and the slot counts, which are kept outside info.
Json Account::Everything() const {
    Json all = {{"player_info", info},
                {"quest_info", quests},
                {"characters_info", heroes},
                {"inventory_info", bags.Records()},
                {"storage_info", storage.Records()},
                {"tessaron_info", Json::array()},
                {"record_info", records}};
    Json& player = all["player_info"];
    player["player_id"] = id;
    player["name"] = name;
    player["inven_slot_count"] = bags.slots;
    player["storage_slot_count"] = storage.slots;
    for (const Item& gem : gems) all["tessaron_info"].push_back(gem.Record({}));
    return all;
}

std::string Account::State() const {
    Json all = Everything();
    all["own"] = own;
    return all.dump();
}

// Throws for a name that info doesn't have, so Add and Pay can't create an amount by a misspelled
// name.
int Account::Amount(std::string_view name) const { return info.at(std::string(name)); }

void Account::Add(std::string_view name, std::int64_t amount) {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    // The inner clamp keeps the 64-bit sum from overflowing, the outer one keeps the result within
    // an int: 2000000000 plus 500000000 ends at 2147483647. Below zero is possible here; Pay is
    // what refuses it.
    info[std::string(name)] = std::clamp(Amount(name) + std::clamp(amount, -most, most), -most, most);
}

// Pay leaves lb_gold alone, so that one counts what was earned and doesn't fall with spending.
void Account::Earn(std::int64_t gold) {
    Add("gold", gold);
    Add("lb_gold", gold);
}

void Account::Pay(std::string_view name, std::int64_t price) {
    // A negative price would add to the amount. The check throws before anything has changed.
    if (price < 0 || Amount(name) < price) throw Refused("not enough " + std::string(name));
    Add(name, -price);
}

// Worked out from exp alone, without the "level" in info. Taking the maximum makes the order of
// the sets irrelevant, and 1 is the least.
int Account::Level(const TableManager& tables) const {
    int level = 1;
    for (const auto& [next, exp] : tables.ExpSets())
        if (exp <= Amount("exp")) level = std::max(level, next);
    return level;
}

int Account::MostDecompositions(const TableManager& tables) const {
    const std::string smith = std::to_string(ShopDescriptor::BLACKSMITH_ID);
    return economy::RestedDecompositions(tables, info.at("shop_levels").value(smith, 1));
}

// The reference points into the array of heroes, so it must not be kept across AddHero, which may
// move them.
Json& Account::Hero(int id) {
    const auto hero = std::ranges::find_if(heroes, [id](const Json& one) { return one["character_id"] == id; });
    if (hero == heroes.end()) throw Refused("no such hero");
    return *hero;
}

// Gives 0 without heroes, so the first one gets id 1.
int Account::LastHero() const {
    int last = 0;
    for (const Json& hero : heroes) last = std::max(last, hero["character_id"].get<int>());
    return last;
}

// The first call on a new day throws away all entries of the day before, not just the one asked
// for. An entry not yet set comes back as null.
Json& Account::Daily(const char* name) {
    Json& today = own["today"];
    // Older accounts have a "day", too, which began elsewhere: in the evening it may have been tomorrow's already.
    if (!today.is_object() || today["local_day"] != Today()) today = {{"local_day", Today()}};
    return today[name];
}

// Doesn't look at the day, so it still finds yesterday's entry, but only until Daily is called on
// the new day.
Json& Account::LastOffer(const char* name) { return own["today"][name]; }

void Account::ForgetBossRun() {
    for (const char* field :
         {"bossrun_start_floor_id", "bossrun_saved_char_id", "bossrun_saved_score", "bossrun_saved_hp"})
        info[field] = 0;
    info["bossrun_saved_buff_ids"] = Json::array();
}

// Keyed by the class in lower case, so of two heroes of one class the later one counts. Only bags
// are searched, not the storage.
Json Account::Outfits() const {
    Json outfits = Json::object();
    for (const Json& hero : heroes) {
        Json& outfit = outfits[engine::Lowered(hero["class_type"].get<std::string>())];
        outfit = {{"equipment", Json::array()}, {"avatar", Json::array()}};
        for (const auto& [place, item] : bags.all)
            if (place.hero == hero["character_id"])
                outfit[place.bag == Bag::ES ? "equipment" : "avatar"].push_back(item.kind);
    }
    return outfits;
}

// The counter is part of own and so of the stored state, which keeps ids from being given out
// twice after a Load.
std::int64_t Account::NewItemId() {
    const std::int64_t next = own.value("next_item", Items::firstId);
    own["next_item"] = next + 1;
    return next;
}

void Account::Rename(std::int64_t made, std::int64_t id) { own["made"][std::to_string(made)] = id; }

// Ids from Items::firstId on are real and pass unchanged. A lower one is a name noted by Rename:
// after Rename(3, x), 3 gives x. An unknown name gives 0.
std::int64_t Account::Resolve(std::int64_t id) const {
    if (id >= Items::firstId) return id;
    const auto made = own.find("made");
    return made == own.end() ? 0 : made->value(std::to_string(id), std::int64_t{0});
}

void Account::ForgetNames() { own.erase("made"); }

// Keeps the names whose items are still in the bags or the storage; gems aren't looked at.
void Account::ForgetNamesOfTheGone() {
    std::set<std::int64_t> there;
    for (const Items* items : {&bags, &storage})
        for (const auto& [place, item] : items->all) there.insert(item.id);
    // The old names are moved out first, since the loop fills own["made"] anew while it reads
    // them.
    const Json names = std::exchange(own["made"], Json::object());
    for (const auto& [name, id] : names.items())
        if (there.contains(id)) own["made"][name] = id;
}

}  // namespace server
