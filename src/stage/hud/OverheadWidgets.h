#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/economy/ItemDescriptor.h"
#include "engine/scene/Object.h"
#include "stage/StagePart.h"

class Actor;
struct SkillDamageInfo;

// What floats above the heads of actors and follows them: numbers and bubbles on the upper panel, names and HP bars on
// the lower one. An actor has at most one of each kind.
class OverheadWidgets final : public StagePart {
public:
    void Attach(engine::Object& stageUI);
    void ShowBarsAndNames(bool show);
    void Cleanup();

    void AddHUDText(Actor* target, const std::string& text, Color color);
    void AddHUDText(Actor* target, const SkillDamageInfo& info);
    void AddHUDName(Actor* target, ItemDescriptor::ItemRarity rarity);
    void AddHUDName(Actor& target, const ItemDescriptor& item);  // for the prop that a dropped item is
    void Arrange();                                              // every frame: so that they can be read
    engine::Object* AddHUDChat(Actor* target, const std::string& text, float duration = 3);
    engine::Object* RequestHpBar(Unit* target);  // none for the hero, who has a large one, except in the pub
    void StoreHpBar(engine::Object* hpBarObj);   // for the next who asks

private:
    template <class T>
    T* FollowWidget(Actor& target, std::string_view prefab, engine::Object* panel, const std::string& name,
                    float height);
    void ShowText(Actor* target, const std::string& text, Color color, float size);
    void StackNames();
    void LowerTexts();

    engine::Ref<engine::Object> _hudPanelLower, _hudPanelUpper, _bossBar, _uiCamera;
    std::vector<engine::Ref<engine::Object>> _hpBarObjPool;
};
