#pragma once

#include "engine/base/Handler.h"

class SceneManagerBase;

// What a player is asked before meeting others, at the door of the pub or in it.

void AskForChatPolicy(SceneManagerBase& manager, engine::Handler<void()> agreed);  // the device remembers a yes
void AskForNickName(SceneManagerBase& manager);  // the dialog stays until the name is worth sending to the server
