#pragma once

#include "packer/Sources.h"

namespace packer {

// Finds what is repeated and what points nowhere: the ids of all tables, and the fields that name them.
void CheckReferences(const Sources& sources, Mistakes& mistakes);

}  // namespace packer
