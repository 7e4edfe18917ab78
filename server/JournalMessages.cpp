#include <set>

#include "data/store/TableManager.h"
#include "server/Account.h"
#include "server/Messages.h"

namespace server {

namespace {

// What the game has done by itself since it last told: won, lost, used up, put on and taken off. It goes on with
// nothing else before this is accepted, so whatever is odd is left out.
class Journal {
public:
    explicit Journal(const Call& call) : _call(call) {}

    void Book() {
        Amounts();
        Each("dropped_items", &Journal::Drop);
        Each("added_items", &Journal::Add);
        Each("equip_items", &Journal::Move);
        Each("avatar_items", &Journal::Move);
        PutDown();
        _account.ForgetNamesOfTheGone();
    }

private:
    // Items on their way: all are lifted before the first is put down, since they may change places.
    struct InHand {
        Item item;
        std::optional<Place> to;
    };

    template <class Work>
    void Tolerate(Work work) {
        try {
            work();
        } catch (const Refused& odd) {
            _call.leftOut.push_back(odd.what());
        }
    }

    void Each(const char* list, void (Journal::*book)(const Fields&)) {
        if (!_call.asked.Has(list)) return;
        Tolerate([&] {
            for (const Fields& entry : _call.asked.Objects(list)) Tolerate([&] { (this->*book)(entry); });
        });
    }

    void Amounts() {
        Tolerate([&] { _account.Earn(_call.asked.IntOr(0, "added_gold")); });
        constexpr std::pair<const char*, const char*> amounts[] = {
            {"added_crystal", "crystal"}, {"added_exp", "exp"}, {"added_advexp", "adv_exp"}};
        for (const auto& [field, amount] : amounts)
            Tolerate([&, field = field, amount = amount] { _account.Add(amount, _call.asked.IntOr(0, field)); });
        _account.info["level"] = _account.Level(_call.tables);
        // They only grow. The game may not have known yet what the server had counted by itself.
        for (const char* counter : {"lb_gold", "lb_revival", "lb_boss", "lb_puzzle"})
            Tolerate([&] {
                _account.info[counter] = std::max(_account.Amount(counter), _call.asked.IntOr(0, counter));
            });
        for (const char* place : {"dungeon_id", "dungeon_level_id", "dungeon_floor_id"})
            Tolerate([&] { _account.own[place] = _call.asked.IntOr(0, place); });
    }

    void Drop(const Fields& entry) {
        const auto item = _account.Own(entry.Long("ud"));
        const bool all = entry.Has("p") && entry.Bool("p");
        const int count = all ? item->second.count : std::min(entry.Int("c", 1), item->second.count);
        _account.Reduce(item, count);
    }

    void Add(const Fields& entry) {
        const std::int64_t id = entry.Long("ud");
        Item item = Item::Asked(entry, _call.tables);
        const int stack = item.Stack(_call.tables);
        if (!entry.Has("n") || !entry.Bool("n")) {
            Item& known = _account.Own(id)->second;
            // Never less than there was: other tables may have allowed larger stacks.
            if (known.count < stack)
                known.count = std::min<std::int64_t>(std::int64_t{known.count} + item.count, stack);
            return;
        }
        item.id = _account.NewItemId();
        item.count = std::min(item.count, stack);
        _account.Rename(id, item.id);
        _call.reply["new_items"][std::to_string(id)] = item.id;
        const auto to = Wanted(entry, item);
        _hand.push_back({std::move(item), to});
    }

    void Move(const Fields& entry) {
        const std::int64_t id = _account.Resolve(entry.Long("ud"));
        auto held = std::find_if(_hand.begin(), _hand.end(), [id](const InHand& one) { return one.item.id == id; });
        if (held == _hand.end()) {
            const auto item = _account.Own(id);
            _hand.push_back({std::move(item->second), item->first});
            _account.bags.all.erase(item);
            held = std::prev(_hand.end());
        }
        held->to = Wanted(entry, held->item);
    }

    // None when nothing of this kind can lie there.
    std::optional<Place> Wanted(const Fields& entry, const Item& item) {
        std::optional<Place> place;
        Tolerate([&] { place = _account.bags.Wanted(entry, item, _account.LastHero()); });
        return place;
    }

    // An item that the game didn't name may lie where another one must: it makes room, and the game sees it at its next
    // start.
    void PutDown() {
        std::set<Place> taken;
        Items& bags = _account.bags;
        for (auto& [item, to] : _hand) {
            if (to && !taken.insert(*to).second) to.reset();
            if (!to) {
                Shelve(std::move(item));
                continue;
            }
            auto other = bags.all.extract(*to);
            bags.all.emplace(*to, std::move(item));
            if (other) Shelve(std::move(other.mapped()));
        }
    }
    void Shelve(Item item) {
        if (const auto free = _account.bags.FreeBehind(ItemDescriptor::BagOf(item.type)))
            _account.bags.all.emplace(*free, std::move(item));
        else
            _call.leftOut.push_back("no room for item " + std::to_string(item.id));
    }

    const Call& _call;
    Account& _account = _call.account;
    std::vector<InHand> _hand;
};

void Sync(const Call& call) { Journal(call).Book(); }

constexpr AccountMessage journalTable[] = {{"userlog_sync", Sync}};

}  // namespace

const std::span<const AccountMessage> journalMessages = journalTable;

}  // namespace server
