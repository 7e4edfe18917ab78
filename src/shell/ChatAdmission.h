#pragma once

#include "engine/base/Handler.h"

class SceneManagerBase;

// What a player is asked before meeting others, at the door of the pub or in it.

void AskForChatPolicy(SceneManagerBase& manager, engine::Handler<void()> agreed);  // the device remembers a yes
// The dialog stays until the name is worth sending to the server.
void AskForNickName(SceneManagerBase& manager, engine::Handler<void()> named = {});
