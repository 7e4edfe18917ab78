#pragma once

class Unit;
struct EventSceneCharacterDescriptor;

// Dresses somebody for a part in an event scene: in the items that it names, or like the player's hero whom it plays.
// Without a part it is the hero that the player has chosen.
void PutOnCostume(Unit& unit, const EventSceneCharacterDescriptor* role);
