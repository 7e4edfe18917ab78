#pragma once

#include <variant>

#include "account/items/ItemBase.h"
#include "account/items/ItemKey.h"

// One line in the log of what the device has decided by itself. Whoever makes such a change tells of it right after:
//
//   UserlogManager::Instance().AddUserlog(Userlog::ItemAdd(*slot->Item(), 3), true);
class Userlog {
public:
    // So much was gained.
    struct SubAttrLog {
        explicit SubAttrLog(int count) : _count(count) {}
        int _count;
    };
    struct GoldAdd : SubAttrLog {
        using SubAttrLog::SubAttrLog;
    };
    struct CrystalAdd : SubAttrLog {
        using SubAttrLog::SubAttrLog;
    };
    struct ExpAdd : SubAttrLog {
        using SubAttrLog::SubAttrLog;
    };
    struct AdvExpAdd : SubAttrLog {
        using SubAttrLog::SubAttrLog;
    };
    struct LevelAdd : SubAttrLog {
        using SubAttrLog::SubAttrLog;
    };

    // Something happened to an item: that of the slot where it lies now, or lay until now.
    struct SubItemLog {
        explicit SubItemLog(const ItemBase& item) : _key(item.Desc()->_id, item.Desc()->_type, item.Id()) {}
        ItemKey _key;
    };
    struct ItemAdd : SubItemLog {
        ItemAdd(const ItemBase& item, int count) : SubItemLog(item), _count(count) {}
        int _count;
    };
    struct ItemDrop : SubItemLog {  // dropped, thrown away or used up
        ItemDrop(const ItemBase& item, int count) : SubItemLog(item), _count(count) {}
        int _count;
    };
    struct ItemEquip : SubItemLog {  // a hero put it on or took it off
        using SubItemLog::SubItemLog;
    };
    struct ItemAvatar : SubItemLog {
        using SubItemLog::SubItemLog;
    };

    using SubLog =
        std::variant<GoldAdd, CrystalAdd, ExpAdd, AdvExpAdd, LevelAdd, ItemAdd, ItemDrop, ItemEquip, ItemAvatar>;

    template <class Kind>
    requires std::is_constructible_v<SubLog, Kind> Userlog(Kind data) : _data(std::move(data)) {}

    const SubLog& Data() const { return _data; }

    // Once the server has given an item its id, that is the one to report.
    void MapInstanceKey(std::int64_t oldId, std::int64_t newId) {
        const auto map = [&](auto& line) {
            if constexpr (requires { line._key; })
                if (line._key.InstanceId() == oldId) line._key.SetNewInstanceId(newId);
        };
        std::visit(map, _data);
    }

private:
    SubLog _data;
};
