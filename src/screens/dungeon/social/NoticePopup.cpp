#include "screens/dungeon/social/NoticePopup.h"

void NoticePopup::Open() {}
