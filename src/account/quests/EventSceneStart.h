#pragma once

class EventSceneDescriptor;
class QuestObjectiveDescriptor;

// How an event scene comes to the player. Quests and triggers choose one, and then the way that fits it. The ways are
// events on the bus, each with the "scene": whoever has the screens follows them.
inline constexpr const char* ENTER_EVENT_STAGE = "ENTER_EVENT_STAGE";
inline constexpr const char* PLAY_EVENT_SCENE = "PLAY_EVENT_SCENE";  // also "fade", "objDesc", "paysExp"

// The scene as this player sees it: one teaches the controls, and there are two kinds of them. None when there is none.
const EventSceneDescriptor* ReadyEventScene(int sceneId);

void EnterEventStage(const EventSceneDescriptor& scene);  // for a scene with a stage of its own
// Over what is on the screen. The objective that was done for it, if any, is announced after it, with what it paid.
void PlayEventScene(const EventSceneDescriptor& scene, bool fade, const QuestObjectiveDescriptor* done = nullptr,
                    bool paysExp = true);
