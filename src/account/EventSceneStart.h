#pragma once

#include "shell/PopupBase.h"

class EventSceneDescriptor;

// How an event scene comes to the player. Quests and triggers choose one, and then the way that fits it.

// The scene as this player sees it: one teaches the controls, and there are two kinds of them. None when there is none.
const EventSceneDescriptor* ReadyEventScene(int sceneId);

void EnterEventStage(const EventSceneDescriptor& scene);  // for a scene with a stage of its own
// Over what is on the screen. The other popup, if any, opens after it.
void PlayEventScene(const EventSceneDescriptor& scene, bool fade, engine::Object* nextPopup = nullptr);
