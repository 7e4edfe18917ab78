#pragma once

#include "engine/scene/Animation.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"

// A small scene with a bit of everything that the game is made of: one look tells whether the house stands.
// The hero walks to a tapped tile; the buttons of the dialog make it strike, cheer and fall.
class Showroom final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    void OnStart() override;
    void OnFrame() override;

private:
    void FitScreen();
    void WalkTo(vec3 place);
    void Walk();
    void Act(const char* clip);

    void OnClickAttack() { Act("hero_attack_01"); }
    void OnClickCheer() { Act("hero_cheer_01"); }
    void OnClickFall() { Act("hero_die_01"); }
    void OnClickDialog();  // closes it, or opens it again
    void OnClickTab(engine::Object& tab);
    void OnChangeMusic(bool on);
    void OnChangeVolume(float volume);
    void OnChangeLanguage();

    engine::Ref<engine::Object> _hero, _camera, _tallView, _dialog, _tabs;
    engine::Ref<ui::Root> _screen;
    engine::Ref<ui::PopupList> _languages;
    engine::Ref<engine::Animation> _animation;
    vec3 _widePlace{0}, _goal{0};
    quat _wideTurn{1, 0, 0, 0};
    int _width = 0, _height = 0;
    bool _walking = false, _fallen = false;
};
