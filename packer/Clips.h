#pragma once

#include "packer/Sources.h"

namespace packer {

// Clips of content/Anim that can't do what they say, and skills that wait for a word which no clip says.
void CheckClips(const Sources& sources, Mistakes& mistakes);

}  // namespace packer
