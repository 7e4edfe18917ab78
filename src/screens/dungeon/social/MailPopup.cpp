#include "screens/dungeon/social/MailPopup.h"

void MailPopup::Open() {}
