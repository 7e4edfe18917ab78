#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "engine/scene/Object.h"
#include "stage/StagePart.h"

class Actor;
class BlockClearState;
class ClearingButtons;
class DirectionPad;
class FloorBanner;
class HudMenu;
class ItemDescriptor;
class ItemSlot;
class Minimap;
class OverheadWidgets;
class SkillBar;
namespace ui {
class Label;
}

// All that lies over the picture of a floor: the template Prefab/UI/StageUI, whose paths the play on the floor needn't
// know. It lays the whole out, and keeps the counters, the minimap, the quests and the boss's bar. What has a life of
// its own is a part of it. Asked to show something without a template, it does nothing.
class StageHud final : public StagePart {
public:
    struct ChatWidgets {
        engine::Object &hud, &full, &button;
    };

    DirectionPad& Pad() const { return *_pad; }
    SkillBar& Skills() const { return *_skills; }
    HudMenu& Menu() const { return *_menu; }
    FloorBanner& Banner() const { return *_banner; }
    OverheadWidgets& Overheads() const { return *_overheads; }
    Minimap* CurrentMiniMap() const { return _minimap; }
    std::optional<ChatWidgets> Chat() const;

    // Its life, as the floor leads it.
    engine::Object* StageUI() const { return _stageUI; }
    void SetStageUI(engine::Object* stageUI) { _stageUI = stageUI; }  // it ends with the floor
    void AttachUI();                                                  // whenever the floor comes on top
    void Begin();                                                     // once, when the records are known
    void ShowHero();                                                  // once, when the floor is built
    void DetachUI();
    void Cleanup();
    void OnCreate() override;
    void OnDestroy() override;

    // Layouts.
    bool IsLandscapeLayout() const { return _isLandscape; }
    void SetupPortraitLayout() { LayOut(false); }
    void SetupLandscapeLayout() { LayOut(true); }
    void InvalidateUI();  // hides what an event scene doesn't want seen

    // Counters and news.
    void UpdateMinimap();
    void ClearUpButtons();  // those that hide somebody
    void ArrangeNews();     // what is written over the floor, so that all of it can be read
    void UpdateMoney();
    void ShowLife(bool show);  // hidden where the resource bar lies
    void UpdateScore();
    void OnQuestObjectiveUpdated();
    void PlayerLevelUp() { Run(ShowLevelUp()); }
    void ShowNewItem(ItemSlot& slot);  // a piece of equipment, as it lies in the bag
    void ShowNewItem(const ItemDescriptor& item, int count);

    // Challenges and bosses.
    void SetObjective(std::shared_ptr<BlockClearState> state);
    void ShowObjective();  // what that challenge asks for, or how it went
    void SetTurnsLeft(int left, int limit);
    void ShowChallenge(bool withTurnCount, bool withFailButton);
    void ShowMinimapAndQuests(bool show);  // the quests only if the player wants to see them
    void MeetBoss(Unit& boss);
    void SetLastHitBoss(Actor* bossActor);
    void SetBossHpBar(Unit* bossUnit);  // none hides it

private:
    template <class T = engine::Object>
    T* Widget(std::string_view path) const;  // none when there is no such
    void ShowTexts();
    void LayOut(bool landscape);
    void OnClickQuestButton();
    void PlaceQuests(const ui::Label& quests);
    void PlacePickedUp(engine::Object& pickedUp, ui::Label& quests);
    engine::Routine ShowLevelUp();

    DirectionPad* _pad = nullptr;
    SkillBar* _skills = nullptr;
    HudMenu* _menu = nullptr;
    FloorBanner* _banner = nullptr;
    OverheadWidgets* _overheads = nullptr;
    ClearingButtons* _clearingButtons = nullptr;
    engine::Ref<engine::Object> _stageUI, _failButton, _questInfoUI;
    engine::Ref<ui::Label> _turnCountLabel, _scoreLabel;
    engine::Ref<Minimap> _minimap;
    engine::Ref<Unit> _lastHitBoss;
    bool _isLandscape = false;
    int _gold = -1, _crystal = -1;  // as they are shown
    int _turnsLeft = 0, _turnLimit = 0;
};
