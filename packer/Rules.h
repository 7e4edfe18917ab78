#pragma once

#include "packer/Sources.h"

namespace packer {

// What can be read, and would still leave the game with something that can't be hit, won, done or found.
void CheckRules(const Sources& sources, Mistakes& mistakes);

}  // namespace packer
