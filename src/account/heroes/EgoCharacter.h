#pragma once

#include "account/heroes/Character.h"

// A hero of the player's own. It has a hidden unit from the login on, dressed like the hero, for the screens to show.
class EgoCharacter final : public Character {
public:
    bool Setup(Player& owner, const Json& charObj) override;
    void Update() override;

private:
    void MakeBaseInstance();

    bool _needEquipItem = false;  // what the hero wears comes after the hero
};
