/*
 * Hands Setup on to Character unchanged and does nothing per frame.
 */
#include "account/EgoCharacter.h"

bool EgoCharacter::Setup(Player& owner, const Json& charObj) { return Character::Setup(owner, charObj); }

void EgoCharacter::Update() {}
