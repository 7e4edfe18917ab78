#pragma once

#include <string>

#include "data/Kinds.h"
#include "engine/base/Json.h"
#include "engine/base/Ref.h"

class Player;
class PlayerDescriptor;

// One hero of the account.
class Character : public engine::Target {
public:
    // From one record of the login reply's "characters_info". False when that doesn't tell who the hero is.
    bool Setup(Player& owner, const Json& charObj);

    Player* Owner() const { return _owner; }
    int CharId() const { return _charId; }
    const std::string& Name() const { return _name; }  // "fighter" or "archer"; the device keeps settings under it
    const std::string& Keyword() const { return _keyword; }  // "F" or "A"
    const PlayerDescriptor* Desc() const { return _desc; }
    ActorClass ClassType() const;

private:
    engine::Ref<Player> _owner;
    int _charId = 0;
    std::string _name, _keyword;
    const PlayerDescriptor* _desc = nullptr;
};
