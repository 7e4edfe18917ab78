#include "screens/dungeon/social/OptionPopup.h"

void OptionPopup::Open() {}
