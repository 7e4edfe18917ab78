#include "screens/character/skills/SKillInfoPopup.h"

void SKillInfoPopup::Open(const std::shared_ptr<ItemBase>&) {}
