/*
 * Brings an account into line with the tables: what they no longer have is moved from the account
 * into a JSON tree of waiting things, and what they have again is moved back to where it was, as
 * far as that place is still free. Heroes are fitted first, because items and the boss run are
 * checked against them; gems leave before their gear and return after it. Levels that are too high
 * are lowered, and the one that was reached is remembered. The tree is a working copy that is
 * written back at the end.
 */
#include <algorithm>
#include <functional>
#include <set>

#include "data/battle/PcSkillLevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/AvatarItemDescriptor.h"
#include "data/economy/InitDescriptor.h"
#include "data/economy/QuestDescriptor.h"
#include "data/economy/ShopLevelDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "server/Account.h"

namespace server {

namespace {

constexpr const char *inBags = "inventory_info", *inStorage = "storage_info", *inSockets = "tessaron_info";

// What the tables lack waits in `own`, by its kind and in the form that it had, and knows where it was.
class Fitting {
public:
    // Copied out of the account, so that an exception on the way leaves the old tree in `own`,
    // though lists may have changed by then.
    Fitting(Account& account, const TableManager& tables)
        : _account(account), _tables(tables), _waiting(account.own.value("waiting", Json::object())) {}

    void Do() {
        FitHeroes();
        for (Json& hero : _account.heroes) FitSkills(hero);
        // Gems must leave while their gear is still in the bags, for only there are their sockets
        // found. They are filled again once FitItems has brought gear back.
        EmptySockets();
        FitItems(_account.bags, inBags);
        FitItems(_account.storage, inStorage);
        FillSockets();
        FitShops();
        FitList(_account.quests["ongoing_quests"], "quest", "id",
                [&](const Json& quest) { return _tables.Quests().Has(quest["id"]); });
        FitBossRun();

        // Merely asking for a kind with [] creates a null, and kinds run empty when their last
        // thing returns. Neither is worth keeping.
        for (auto kind = _waiting.begin(); kind != _waiting.end();)
            kind = kind->empty() ? _waiting.erase(kind) : std::next(kind);
        _account.own["waiting"] = std::move(_waiting);
        if (_account.own["waiting"].empty()) _account.own.erase("waiting");
        // Only what has left this time is in `_gone`, so the same loss isn't logged again at the
        // next login.
        if (_gone.empty()) return;
        std::string words = "account " + std::to_string(_account.id) + " has what is in no table. It is kept:";
        for (const std::string& one : _gone) words += " " + one + ";";
        words.back() = '.';
        engine::log::Warning(words);
    }

private:
    // The last to leave comes back first, since each was among those that left after it.
    template <class ComesBack>
    void Return(const std::string& kind, ComesBack comesBack) {
        Json& waiting = _waiting[kind];
        // When b and c leave the list a b c, b notes place 1, and then c notes place 1 too. Going
        // backwards, c is put at 1 and then b at 1, which gives a b c again; forwards it would be
        // a c b. Counting down also keeps the places valid that are still to come when one is
        // erased.
        for (std::size_t i = waiting.size(); i-- > 0;)
            if (comesBack(waiting[i])) waiting.erase(i);
    }

    // Lists, whose order counts. `moved` hears of each that comes back or leaves, and from which place.
    template <class IsThere>
    void FitList(
        Json& list, const std::string& kind, const char* id, IsThere isThere,
        const std::function<void(bool back, int at, Json& one)>& moved = [](auto&&...) {}) {
        Return(kind, [&](Json& one) {
            // False leaves it waiting for another login.
            if (!isThere(one["what"])) return false;
            const auto isIt = [&](const Json& other) { return IsSame(other, one["what"], id); };
            // The one that waited replaces the new one in its place. No place shifts by this, so
            // `moved` isn't called.
            if (const auto again = std::ranges::find_if(list, isIt); again != list.end()) {  // begun anew meanwhile
                *again = one["what"];
                return true;
            }
            // The list may have become shorter than it was when this one left.
            const int at = std::min(one["at"].get<int>(), static_cast<int>(list.size()));
            list.insert(list.begin() + at, one["what"]);
            moved(true, at, one);
            return true;
        });
        // After an erasure the next one has moved to `at`, so `at` goes up only past those that
        // stay.
        for (int at = 0; at < std::ssize(list);) {
            if (isThere(list[at])) {
                ++at;
                continue;
            }
            _gone.insert(kind + " " + list[at][id].dump());
            // `moved` gets the entry that waits, not a copy, and may write more into it for the
            // way back.
            Json& one = _waiting[kind].emplace_back(Json{{"at", at}, {"what", list[at]}});
            list.erase(at);
            moved(false, at, one);
        }
    }

    // A skill's id changes with its level.
    bool IsSame(const Json& a, const Json& b, const char* id) const {
        // Two skills are the same if they share a set of levels, even at different levels. Without
        // levels only the ids count: two nulls must not pass for a match.
        const PcSkillLevelInfo* levels = a.contains("skill_id") ? LevelsOf(a) : nullptr;
        return a[id] == b[id] || (levels && levels == LevelsOf(b));
    }

    // The highest level that is left; the one that was reached waits.
    template <class Highest>
    int FitLevel(int level, const std::string& of, Highest highest) {
        // At level 7 with a table that ends at 5, 5 is returned and 7 waits. When the table later
        // goes up to 10, the larger of 5 and 7 is looked up, 7 is returned and nothing waits any
        // more. A level that was raised beyond the waiting one in the meantime wins.
        Json& waiting = _waiting["levels"];
        // A null has no value() to ask; it would throw.
        if (waiting.is_null()) waiting = Json::object();
        const int reached = std::max(level, waiting.value(of, 0)), left = highest(reached);
        if (left < level) _gone.insert("level " + std::to_string(level) + " of " + of);
        if (left < reached)
            waiting[of] = reached;
        else
            waiting.erase(of);
        return left;
    }

    bool IsHero(const Json& className) const {
        return std::ranges::any_of(_tables.PcData(),
                                   [&](const auto& hero) { return className == EnumName(hero.second._classType); });
    }

    void FitHeroes() {
        Json& heroes = _account.heroes;
        FitList(heroes, "hero", "class_type", [&](const Json& hero) { return IsHero(hero["class_type"]); });
        // Those that came back were put where they had been, which need not fit the order of the
        // ids any more.
        std::sort(heroes.begin(), heroes.end(),
                  [](const Json& a, const Json& b) { return a["character_id"] < b["character_id"]; });
        // Others have come into the tables.
        Json known = heroes;
        // Those that wait count as well, or a newcomer could get the id of one of them, or be a
        // second hero of its class. With heroes 1 and 2 here and 3 waiting, the next one is 4.
        for (const Json& one : _waiting["hero"]) known.push_back(one["what"]);
        int last = 0;
        for (const Json& hero : known) last = std::max(last, hero["character_id"].get<int>());
        for (const InitCharacterDescriptor& hero : _tables.InitData()._heroes) {
            const std::string name = EnumName(hero._class);
            const auto isIt = [&](const Json& one) { return one["class_type"] == name; };
            if (IsHero(name) && std::ranges::none_of(known, isIt)) _account.AddHero(hero, ++last, _tables);
        }
    }

    // The levels of a skill are numbered on from its set.
    const PcSkillLevelInfo* LevelsOf(const Json& skill) const {
        // If the tables lack the skill itself, its set follows from the numbering: skill 1203 at
        // level 3 belongs to set 1203 + 1 - 3 = 1201.
        const int id = skill["skill_id"];
        const SkillDescriptor* known = _tables.FindSkill(id);
        const auto* info = _tables.PcSkillLvSetDict().Find(known ? known->_setId : id + 1 - skill["level"].get<int>());
        // Callers may count on at least one level when this isn't null.
        return info && !info->_levels.empty() ? info : nullptr;
    }

    void FitSkills(Json& hero) {
        const std::string ofHero = "hero " + hero["character_id"].dump() + "'s skill";
        // A skill whose id is gone stays as long as its set has levels: the loop below then gives
        // it the id of a level that exists.
        const auto isThere = [&](const Json& skill) { return _tables.FindSkill(skill["skill_id"]) || LevelsOf(skill); };
        // The sets hold places in the list.
        const auto moved = [&](bool back, int at, Json& one) {
            // If skill 1 leaves, buttons with 1 become -1 and are noted in its entry, and 2 and 3
            // become 1 and 2. On its return the later places go up again, and the noted buttons
            // get it back, but only those that are still at -1: what the player has put there
            // since stays.
            if (!hero.contains("skill_sets")) return;
            // Counts on through all sets, so one number names both the set and the place in it.
            int button = 0;
            for (Json& set : hero["skill_sets"]) {
                for (Json& place : set) {
                    const int skill = place;
                    Json& own = one["buttons"];
                    if (back ? skill == -1 && std::count(own.begin(), own.end(), button) : skill == at) {
                        place = back ? at : -1;
                        if (!back) own.push_back(button);
                    } else if (skill >= at) {
                        place = skill + (back ? 1 : -1);
                    }
                    ++button;
                }
            }
        };
        FitList(hero["skills"], ofHero, "skill_id", isThere, moved);
        for (Json& skill : hero["skills"]) {
            const PcSkillLevelInfo* info = LevelsOf(skill);
            if (!info) continue;
            const int highest = static_cast<int>(info->_levels.size());
            // Remembered under the id of the set, since that of the skill changes with the level.
            const int level = FitLevel(skill["level"], ofHero + " " + std::to_string(info->_id),
                                       [&](int reached) { return std::min(reached, highest); });
            // Even at the right level the id may be unknown, and is then written anew.
            if (level == skill["level"] && _tables.FindSkill(skill["skill_id"])) continue;
            skill["level"] = level;
            // Levels count from 1, places from 0.
            skill["skill_id"] = info->_levels[level - 1]._skillId;
        }
    }

    // What a hero wears waits with the hero.
    bool IsThere(const Place& place, const Item& item) const {
        const auto wears = [&](const Json& hero) { return hero["character_id"] == place.hero; };
        // Hero 0 stands for a place that no hero wears, which needs no hero to exist.
        return item.IsIn(_tables) && (!place.hero || std::ranges::any_of(_account.heroes, wears));
    }

    // A weapon for both hands leaves none for a shield.
    bool IsFree(const Items& items, const Place& place, const Item& item) const {
        using enum AvatarItemDescriptor::EquipPart;
        constexpr int right = AvatarItemDescriptor::WornSlot(R_HAND), left = AvatarItemDescriptor::WornSlot(L_HAND);
        if (items.all.contains(place)) return false;
        if (place.bag != Bag::ES || (place.slot != right && place.slot != left)) return true;
        // The sum less one hand is the other: if the slots were 5 and 6, 11 - 5 gives 6.
        const auto other = items.all.find({place.bag, place.hero, right + left - place.slot});
        const auto needsBoth = [&](const Item& one) {
            const auto* desc = dynamic_cast<const AvatarItemDescriptor*>(&one.Desc(_tables));
            return desc && desc->_part == B_HAND;
        };
        // Either of the two may be what takes both hands, the one that comes or the one that is
        // worn.
        return other == items.all.end() || (!needsBoth(item) && !needsBoth(other->second));
    }

    void FitItems(Items& items, const char* kind) {
        // Here leaving comes first, unlike in FitList, so that the slots of those that leave are
        // free for those that return. What has just left fails the same test below and stays away.
        for (auto next = items.all.begin(); next != items.all.end();) {
            const auto& [place, item] = *next;
            if (IsThere(place, item)) {
                ++next;
                continue;
            }
            NoteItem(item);
            // The record has to be made before the erasure, as `place` and `item` refer into the
            // map.
            _waiting[kind].push_back(item.Record(place));
            next = items.all.erase(next);
        }
        Return(kind, [&](const Json& record) {
            Item item = Item::From(record);
            std::optional<Place> place = Place::From(record);
            if (!IsThere(*place, item)) return false;
            // Its old place is taken, or its hands are. If there is no free one either, it goes on
            // waiting.
            if (!IsFree(items, *place, item)) place = items.FreeBehind(ItemDescriptor::BagOf(item.type));
            if (place) items.all.emplace(*place, std::move(item));
            return place.has_value();
        });
    }

    void NoteItem(const Item& item) {
        // What leaves only because its hero is gone isn't named: the tables do have it.
        if (!item.IsIn(_tables))
            _gone.insert(ItemDescriptor::ClientToServerType(item.type) + " " + std::to_string(item.kind));
    }

    // A gem that is gone leaves its socket free. One whose gear is gone waits as well.
    void EmptySockets() {
        std::vector<Item>& gems = _account.gems;
        const auto leave = [&](auto gem, std::int64_t gear, const Json& sockets) {
            NoteItem(*gem);
            // `sockets` is the list as it was before any gem of this gear left in this run, so
            // each of them knows its neighbours and their order.
            _waiting[inSockets].push_back(
                {{"what", gem->Record({})}, {"at", gem - gems.begin()}, {"gear", gear}, {"sockets", sockets}});
            gems.erase(gem);
        };
        for (Items* items : {&_account.bags, &_account.storage}) {
            for (auto& [place, gear] : items->all) {
                // A copy, as the loop erases from the list in the gear.
                const Json sockets = gear.more.value("sp", Json::array());
                for (const Json& id : sockets) {
                    const auto gem = std::ranges::find(gems, id.get<std::int64_t>(), &Item::id);
                    if (gem == gems.end() || (gem->IsIn(_tables) && IsThere(place, gear))) continue;
                    leave(gem, gear.id, sockets);
                    Json& left = gear.more["sp"];
                    left.erase(std::find(left.begin(), left.end(), id));
                }
            }
        }
        const auto isGone = [&](const Item& gem) { return !gem.IsIn(_tables); };
        // What is left over was in no socket of the bags or the storage, so it is kept without
        // gear. Each erasure invalidates the iterators, hence the new search from the beginning.
        for (auto gem = gems.end(); (gem = std::ranges::find_if(gems, isGone)) != gems.end();) leave(gem, 0, {});
    }

    // It comes back to its gear, unless that is gone or has got another one: then it lies in the bags.
    void FillSockets() {
        Return(inSockets, [&](const Json& one) {
            Item gem = Item::From(one["what"]);
            // While the gear itself waits, so does the gem, even if the tables have it.
            const auto isGear = [&](const Json& record) { return record["ud"] == one["gear"]; };
            if (!gem.IsIn(_tables) || std::ranges::any_of(_waiting[inBags], isGear) ||
                std::ranges::any_of(_waiting[inStorage], isGear))
                return false;
            for (Items* items : {&_account.bags, &_account.storage}) {
                const auto gear = items->Find(one["gear"]);
                if (gear == items->all.end()) continue;
                // The new list is the remembered one without those that are absent, which keeps
                // the order of the sockets.
                Json sockets = Json::array(), &now = gear->second.more["sp"];
                for (const Json& id : one["sockets"])
                    if (id == gem.id || gear->second.HasGem(id)) sockets.push_back(id);
                // It must hold what is there now and this gem. If 7 8 9 is remembered and 7 9 is
                // there, 7 8 9 has one more and fits. If 7 12 9 is there, 12 has taken the socket:
                // the list has 3, not 4, and the gem goes to the bags.
                if (sockets.size() != now.size() + 1) continue;
                now = std::move(sockets);
                // Those that left while it was away learn of it, or they would take it for another one.
                const Json& known = one["sockets"];
                // Of the gems 1 2 3, 1 leaves first, and later 2, which remembers only 2 3. If 1
                // returns before it, the gear has 1 3, and 2 would find one too few in its list.
                // So it gets 1 2 3.
                for (Json& other : _waiting[inSockets])
                    if (other["gear"] == one["gear"] && std::count(known.begin(), known.end(), other["what"]["ud"]))
                        other["sockets"] = known;
                const auto at = std::min(one["at"].get<std::ptrdiff_t>(), std::ssize(_account.gems));
                _account.gems.insert(_account.gems.begin() + at, std::move(gem));
                return true;
            }
            const auto place = _account.bags.FreeBehind(Bag::NB);
            if (place) _account.bags.all.emplace(*place, std::move(gem));
            return place.has_value();
        });
    }

    void FitShops() {
        for (auto& [shop, level] : _account.info["shop_levels"].items()) {
            int id = 0;
            // The shops are keys in JSON, thus text. One that isn't a number or isn't in the
            // tables keeps its level.
            const auto* levels = engine::ReadNumber(shop, id) ? _tables.ShopLevelData().Find(id) : nullptr;
            if (!levels) continue;
            level = FitLevel(level, "shop " + shop, [&](int reached) {
                // The numbers may have gaps: with levels 1, 2 and 5, one who reached 4 gets 2. The
                // result is never below 1.
                int highest = 1;
                for (const auto& [number, row] : *levels)
                    if (number <= reached) highest = std::max(highest, number);
                return highest;
            });
        }
    }

    // The floor must still belong to a boss run, and the hero who was playing must be among the
    // heroes.
    bool CanGoOn(const Json& run) const {
        const int floor = run["bossrun_start_floor_id"], player = run.value("bossrun_saved_char_id", 0);
        const auto plays = [&](const Json& hero) { return hero["character_id"] == player; };
        for (const auto& [id, dungeon] : _tables.World()._dungeons)
            for (const auto& [number, level] : dungeon._levelDict)
                if (level._mode == StagePlayMode::BOSSRUN && level.FindFloor(floor))
                    return std::ranges::any_of(_account.heroes, plays);
        return false;
    }

    void FitBossRun() {
        Json &info = _account.info, &waiting = _waiting["boss run"];
        const bool isSaved = info["bossrun_start_floor_id"] != 0;
        if (isSaved && !CanGoOn(info)) {
            // Comparing with a copy finds the fields that ForgetBossRun resets, so they needn't be
            // listed here. Only these wait.
            const Json before = info;
            _account.ForgetBossRun();
            for (const auto& [field, value] : before.items())
                if (info[field] != value) waiting[field] = value;
            _gone.insert("floor " + before["bossrun_start_floor_id"].dump() + " of the boss run");
        } else if (!isSaved && !waiting.empty() && CanGoOn(waiting)) {
            // Only without another saved run, which would be overwritten. The exchange leaves the
            // entry empty, and Do drops it.
            info.update(std::exchange(waiting, {}));
        }
    }

    Account& _account;
    const TableManager& _tables;
    Json _waiting;
    std::set<std::string> _gone;  // for the log
};

}  // namespace

void Account::FitTo(const TableManager& tables) { Fitting(*this, tables).Do(); }

}  // namespace server
