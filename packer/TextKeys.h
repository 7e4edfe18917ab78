#pragma once

#include "packer/Sources.h"

namespace packer {

// Finds the texts that a player would miss: those of every record that is shown somewhere.
void CheckTextKeys(const Sources& sources, Mistakes& mistakes);

}  // namespace packer
