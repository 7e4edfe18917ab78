/*
 * A test built on this fixture starts on the map: the constructor moves the scene state on, waits
 * out the fade and skips the opening scenes by touch. Go and SkipScene both end in Arrive, so that
 * the next step meets a settled screen. The small helpers below look up parts of the UI by path.
 */
#pragma once

#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "support/Sight.h"
#include "support/SignedIn.h"

// A new guest has come to the world map, and has skipped the scenes of the arrival.
class OnTheMap : public SignedIn {
protected:
    OnTheMap() {
        Go("COMPLETED");
        Arrive();
        EXPECT_TRUE(manager->IsPlayingEventScene()) << "the ferrywoman greets whoever is new";
        // The limit of five keeps a scene that won't end from holding the constructor for ever.
        for (int scenes = 0; scenes < 5 && manager->IsPlayingEventScene(); ++scenes) SkipScene();
        EXPECT_EQ(Place(), "World");
    }

    void Go(const char* way) {
        manager->State().SendEvent(way);
        Arrive();
    }
    void Arrive() {  // behind the fade
        Pass(2.2f);
        Settle();
    }
    void SkipScene() {
        Tap("EventPopup(Clone)/SkipButton");
        Settle();
        Tap("AlertPopup(Clone)/Background/ConfirmButton");
        Settle();
        Arrive();
    }
    void Complete(int questId) {  // with all before it, and without its banners
        player.Quest().ClearQuest(questId);
        Settle();
        while (manager->PopModal()) Pass(0.1f);
    }

    const std::string& Place() const { return manager->State().ActiveStateName(); }
    engine::Object& Spot(int id) const { return *manager->UIRoot()->FindBelow("Spots")->Find(std::to_string(id)); }
    engine::Object& Ui(std::string_view path) const { return manager->UIRoot()->Part(path); }
    // False both for a part that isn't there and for one that is switched off, so a test may ask
    // for a popup that was never opened.
    bool Shows(std::string_view path) const {
        const engine::Object* object = manager->UIRoot()->Find(path);
        return object && object->ActiveInScene();
    }
    const std::string& TextOf(std::string_view path) const { return ReadLabel(Ui(path)); }
};
