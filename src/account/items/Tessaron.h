#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Json.h"

class ItemBase;

// Where the account keeps the gems that are set in its equipment. A gem lies either here or in a bag.
class Tessaron {
public:
    // From the login reply's "tessaron_info". Ends, with false, at the first gem that the tables lack.
    bool Setup(const Json& itemObjList);

    void AddSpinel(std::shared_ptr<ItemBase> spinelItem);
    std::shared_ptr<ItemBase> PopSpinel(std::int64_t instanceId);  // takes it out
    std::shared_ptr<ItemBase> FindSpinel(std::int64_t spinelItemId) const;

private:
    std::vector<std::shared_ptr<ItemBase>> _items;
};
