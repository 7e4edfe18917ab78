#pragma once

#include <memory>
#include <vector>

#include "engine/base/Json.h"

class PassiveSkill;

// Equipment and gems: no two are alike. What is rolled for a new one, its passives among it, stays with it for good.
class IPassiveItem {
public:
    using PassiveList = std::vector<std::shared_ptr<const PassiveSkill>>;
    virtual ~IPassiveItem() = default;

    // Rolls a new item. One that the server knows takes its numbers from its record instead.
    virtual void ConvertUnique() = 0;

    const PassiveList& Passives() const { return _passives; }
    virtual PassiveList GetPassives() const { return _passives; }  // all that its wearer gets from it

    // How the server keeps the passives: {"id": value, …}; null when there are none.
    Json MakePassiveJson() const;
    void SetupPassives(const Json& passives);

protected:
    PassiveList _passives;
};
