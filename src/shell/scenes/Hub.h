#pragma once

#include <string>
#include <utility>
#include <vector>

#include "core/EventManager.h"
#include "shell/SceneBase.h"
#include "shell/scenes/SpotUI.h"

// What the world map and a town have in common: a map that a finger moves, with spots on it; the marks of quests, and
// arrows to those out of sight; the buttons of the account's screens. Their screens include Prefab/UI/Hub.
class Hub : public SceneBase {
public:
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

protected:
    Hub(const char* screenName, const char* music) : _screenName(screenName), _music(music) {}

    virtual void Enter() = 0;               // fills the screen, which is new at each visit
    virtual void ShowQuestMarks() = 0;      // on the spots
    virtual float HighestSpot() const = 0;  // from the top of an upright screen: above it, the quests have room
    virtual void LayOut(bool landscape);
    virtual void ShowTexts();  // those that are put together, and so don't follow the language alone

    // Both hold until the scene is left.
    void Listen(const char* event, EventManager::EventHandler handler);
    void OnClick(std::string_view control, engine::Handler<void()> handler);

    engine::Object& Control(std::string_view path) const { return _screen->Part("ControlPanel").Part(path); }
    engine::Object& ScrollView() const { return _screen->Part("Scroll View"); }
    engine::Object& Map() const { return ScrollView().Part("Map"); }
    vec3 FromCorner(float x, float y) const;  // the lower left one of the screen

    SpotUI& AddSpot(std::string_view spotRes, engine::Handler<void(int id)> tapped);
    void ShowQuests();
    void ShowNewMarks();  // of mails and notices

    engine::Ref<engine::Object> _screen;

private:
    void BindButtons();
    void ShowQuestArrows();

    const char *_screenName, *_music;
    std::vector<std::pair<const char*, EventManager::EventHandler>> _listeners;
};
