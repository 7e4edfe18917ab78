/*
 * Runs the stage's HUD: it creates the parts that do the special work, hands them the widgets, and
 * itself keeps the counters, the quests, the score and the boss's bar. OnCreate must come before
 * AttachUI, which gives each part the stage UI; Begin and ShowHero then fill in what depends on
 * the mode and on the hero. LayOut picks the panel for the screen's shape and ends in
 * InvalidateUI, which shows as much as the story allows. ArrangeNews places the quests and the
 * picked-up items by measuring the other widgets. Most methods look up their widget by its path
 * and do nothing if it isn't there.
 */
#include "stage/hud/StageHud.h"

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/quests/QuestManager.h"
#include "core/PlayerSettings.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "screens/character/hud/UnitHpBar.h"
#include "screens/items/cells/GetItemOverlay.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"
#include "stage/StageSetup.h"
#include "stage/hud/ClearingButtons.h"
#include "stage/hud/DirectionPad.h"
#include "stage/hud/FloorBanner.h"
#include "stage/hud/HudMenu.h"
#include "stage/hud/Minimap.h"
#include "stage/hud/ObjectiveOverlay.h"
#include "stage/hud/OverheadWidgets.h"
#include "stage/hud/SkillBar.h"
#include "stage/map/Map.h"
#include "stage/play/RoomPlay.h"
#include "stage/play/StageStory.h"
#include "units/Unit.h"

namespace {

constexpr const char *GOLD_LABEL = "UIPanel-Common/Background/GoldLabel",
                     *CRYSTAL_LABEL = "UIPanel-Common/Background/CrystalLabel";
constexpr const char* SHOW_QUEST_INFO = "SHOW_QUEST_INFO";
constexpr int GAUGE_WIDTH = 260;                       // of the turns left
constexpr float QUESTS_TOP = 42, PICKED_UP_TOP = -24;  // in the template, where nothing is in their way
constexpr vec2 QUESTS{480, 320};                       // the room that they have there
constexpr float QUEST_LINE = 22, GAP = 2;
constexpr float HERO_TOP = 70;  // above the middle of the screen

const char* PanelFor(bool landscape) { return landscape ? "UIPanel-Landscape" : "UIPanel-Portrait"; }

bool WantsQuests() { return engine::Preferences::Current().GetBool(SHOW_QUEST_INFO, true); }

// The text is compared first, so an unchanged number doesn't make the label set its text again.
void ShowNumber(ui::Label* label, int number) {
    const std::string text = std::to_string(number);
    if (label && label->Text() != text) label->SetText(text);
}

}  // namespace

template <class T>
T* StageHud::Widget(std::string_view path) const {
    if (!_stageUI) return nullptr;
    if constexpr (std::is_same_v<T, engine::Object>)
        return _stageUI->Find(path);
    else
        return _stageUI->Find<T>(path);
}

// All three or nothing: whoever gets a value can use the references without further checks.
std::optional<StageHud::ChatWidgets> StageHud::Chat() const {
    engine::Object *hud = Widget("ControlPanel/ChatHud"), *full = Widget("ControlPanel/ChatHudFull"),
                   *button = Widget("ControlPanel/ChatButton");
    if (!hud || !full || !button) return std::nullopt;
    return ChatWidgets{*hud, *full, *button};
}

// Its life

void StageHud::OnCreate() {
    StagePart::OnCreate();
    _pad = &Host().Add<DirectionPad>();
    _skills = &Host().Add<SkillBar>();
    _menu = &Host().Add<HudMenu>();
    _banner = &Host().Add<FloorBanner>();
    _overheads = &Host().Add<OverheadWidgets>();
    _clearingButtons = &Host().Add<ClearingButtons>();
}

void StageHud::AttachUI() {
    _pad->Attach(*_stageUI);
    _menu->Attach(*_stageUI);
    _banner->Attach(*_stageUI);
    _overheads->Attach(*_stageUI);
    _clearingButtons->Attach(*_stageUI);
    _turnCountLabel = Widget<ui::Label>("TurnCountLabel");
    _failButton = Widget("FailButton");
    _questInfoUI = Widget("UIPanel-Common/QuestInfo");
    if (auto* button = Widget<ui::Button>("FailButton"))
        button->clicked.Add(engine::Bind(&Floor().Rooms(), &RoomPlay::OnClickFailButton));
    if (auto* button = Widget<ui::Button>("UIPanel-Common/inv_bg/QuestButton"))
        button->clicked.Add(engine::Bind(this, &StageHud::OnClickQuestButton));
    _stageUI->SetActive(true);
}

void StageHud::Begin() {
    _overheads->ShowBarsAndNames(true);
    Show(Widget("LevelUp"), false);
    if (_turnCountLabel) _turnCountLabel->Host().SetActive(false);
    _banner->Write();
    // OnDestroy removes this with an equal binding, so the two must name the same object and
    // method.
    engine::Localization::Current().languageChanged.Add(engine::Bind(this, &StageHud::ShowTexts));

    // A run for points shows them in the place of the money.
    if (Floor().Mode() != StagePlayMode::SURVIVAL && Floor().Mode() != StagePlayMode::BOSSRUN) return;
    Show(Widget(GOLD_LABEL), false);
    Show(Widget(CRYSTAL_LABEL), false);
    Show(Widget("UIPanel-Common/Background/ScoreLabel"), true);
    // In the other modes this label stays empty, and UpdateScore then does nothing, since
    // ShowNumber skips a null label.
    _scoreLabel = Widget<ui::Label>("UIPanel-Common/Background/ScoreLabel/StageScoreLabel");
    UpdateScore();
}

// The hero must exist by now, as he is used here without a check. The skill buttons are filled
// again too, because an earlier Attach may have found no hero.
void StageHud::ShowHero() {
    if (engine::Object* bar = Widget("UIPanel-Common/ExpBackground/CharacterHp")) {
        bar->SetActive(true);
        if (auto* gauge = bar->Get<UnitHpBar>()) gauge->Setup(Hero(), "");
        Hero()->SetAbnormalIconGrid(bar->Find<ui::Grid>("AbnormalIcons"));
    }
    _skills->UpdateSkillButton();
    Show(_questInfoUI, WantsQuests());
    _minimap = Widget<Minimap>("Minimap");
    if (!_minimap) return;
    _minimap->Setup(FloorMap(), Floor().IsEventMode());
    if (PlayerSettings::Instance().ClearMinimapAlways()) _minimap->ShowAllMinimap();
}

void StageHud::DetachUI() { Show(_stageUI, false); }

void StageHud::Cleanup() {
    if (auto* overlay = Widget<GetItemOverlay>("GetItemOverlay")) overlay->Cleanup();
    if (_minimap) _minimap->Cleanup();
    _overheads->Cleanup();
}

void StageHud::OnDestroy() {
    engine::Localization::Current().languageChanged.Remove(engine::Bind(this, &StageHud::ShowTexts));
    if (_stageUI) _stageUI->Destroy();
}

// What is put together doesn't follow the language alone.
void StageHud::ShowTexts() {
    OnQuestObjectiveUpdated();
    _banner->WriteTitle();
    // A limit above 0 tells that a count of turns has been set, and it keeps the division in
    // SetTurnsLeft sound. The stored numbers are written again around the new word.
    if (_turnLimit > 0) SetTurnsLeft(_turnsLeft, _turnLimit);
    // The same unit is set once more, so that its name is fetched again.
    if (const auto* bar = Widget<UnitHpBar>("BossHp"); bar && bar->Host().Active()) SetBossHpBar(bar->TargetUnit());
}

// Layouts

void StageHud::LayOut(bool landscape) {
    _isLandscape = landscape;
    // Both panels are hidden first, so that the one of the former layout doesn't stay beside the
    // new one.
    for (const bool wide : {false, true}) Show(Widget(PanelFor(wide)), false);
    engine::Object& panel = _stageUI->Part(PanelFor(landscape));
    if (Floor().IsPub()) {
        Show(panel.Find("Background"), false);
        Show(Widget("UIPanel-Common/ExpBackground"), false);
    }
    if (engine::Object* boss = Widget("BossHp")) boss->SetLocalPosition({0, landscape ? 280 : 436, 0});
    // The skill buttons belong to the panel, so with each layout the bar must let go of the old
    // ones and take these.
    _skills->Attach(panel);
    panel.SetActive(true);
    // This comes last, since it may hide the panel again that was just switched on, when the story
    // doesn't allow skills.
    InvalidateUI();
}

void StageHud::InvalidateUI() {
    if (!_stageUI) return;
    const StageStory& story = Floor().Story();
    _overheads->ShowBarsAndNames(!story.IsEventMode());
    Show(Widget(PanelFor(_isLandscape)), story.AllowsSkills());
    Show(Widget("UIPanel-Common"), story.AllowsPlayUI());
    _pad->SetupControlLayout(_isLandscape);
}

// Counters and news

void StageHud::UpdateMinimap() {
    if (_minimap) _minimap->UpdateTarget(Hero());
}

void StageHud::ClearUpButtons() { _clearingButtons->Update(); }

void StageHud::ArrangeNews() {
    _menu->ShowNews();
    _overheads->Arrange();
    auto* quests = Widget<ui::Label>("UIPanel-Common/QuestInfo/QuestLabel");
    auto* pickedUp = Widget<GetItemOverlay>("GetItemOverlay");
    if (!quests || !pickedUp) return;
    // The quests go first: the picked-up items are placed from where the quests' list has ended
    // up.
    PlaceQuests(*quests);
    PlacePickedUp(pickedUp->Host(), *quests);
}

// Below the boss's bar and the turns that are left, where these are in their way.
void StageHud::PlaceQuests(const ui::Label& quests) {
    engine::Object& list = quests.Host();
    // The list goes back to its place in the template before it is measured. Otherwise the shift
    // of the last frame would hide the overlap, and the list would jump back and forth.
    list.SetLocalPosition({0, QUESTS_TOP, 0});
    const Rect room = ui::Placed({-QUESTS.x / 2, -QUESTS.y, quests.TextSize().x, QUESTS.y}, list, *_stageUI);
    float lowered = 0;
    for (const char* path : {"BossHp", "TurnCountLabel"}) {
        const engine::Object* bar = Widget(path);
        if (!bar || !bar->ActiveInScene()) continue;
        for (const ui::Widget* part : bar->GetAllInChildren<ui::Widget>(false)) {
            const Rect place = ui::Placed(part->LocalRect(), part->Host(), *_stageUI);
            // If the room's upper edge is at 42 and a part of the bar reaches down to 30, the list
            // is lowered by 42 - 30 + 2 = 14. The largest such value counts, so that the list
            // clears every part that was in the way.
            if (ui::Overlap(place, room) > 0) lowered = std::max(lowered, room.y + room.height - place.y + GAP);
        }
    }
    list.SetLocalPosition({0, QUESTS_TOP - lowered, 0});
}

// Below the quests. Where there isn't room for both above the pad, and on an upright screen above the hero, these are
// cut.
void StageHud::PlacePickedUp(engine::Object& pickedUp, ui::Label& quests) {
    const auto& rows = pickedUp.Part<ui::Grid>("Grid");
    const float height = rows.cell.y * static_cast<float>(rows.GetChildList().size());
    const float top = ui::Placed({}, quests.Host(), *_stageUI).y;
    // The lowest line that the rows may reach: the lower edge of the screen in landscape, HERO_TOP
    // on an upright one. A chosen pad raises it to the top of its ring, if that is higher.
    float lowest = _isLandscape ? -static_cast<float>(Manager()->AdjustHeight()) / 2 : HERO_TOP;
    const auto* pad = Widget<ui::Widget>("ControlPanel/ClassicBackground/Ring");
    if (pad && _pad->IsChosen()) {
        const Rect ring = ui::Placed(pad->LocalRect(), pad->Host(), *_stageUI);
        lowest = std::max(lowest, ring.y + ring.height);
    }
    // What is left for the quests once the rows have their height. With the top at 40, rows of 90
    // and a lowest line of -100, it is 40 - 90 + 100 = 50.
    const float room = std::min(QUESTS.y, top - height - lowest);
    // The label keeps the height of at least one line. If there is less room than that, it is made
    // invisible instead: a room of 10 gives a height of 22 and an alpha of 0.
    quests.SetHeight(std::max(room, QUEST_LINE));
    quests.SetAlpha(room < QUEST_LINE ? 0 : 1);

    const bool areRead = quests.IsVisible() && !quests.Text().empty();
    // Where the quests' text ends, not their label, so that the rows follow closely on a short
    // text. Without anything to read, the rows may begin at the top.
    const float end = areRead ? ui::Placed(quests.TextRect(), quests.Host(), *_stageUI).y : top;
    // The upper edge of the first row while the overlay is at its place in the template: half a
    // cell above the grid's position.
    const float rest = PICKED_UP_TOP + rows.Host().LocalPosition().y + rows.cell.y / 2;
    // The rows stay at rest if they can, move up if they would go below the lowest line, and in
    // any case begin no higher than the text's end. With top 40, room 50, rest -30 and end 0, they
    // begin at -10, and rows of 90 reach down to -100.
    const float begin = std::min(end, std::max(rest, top - room));
    // The overlay is moved by the difference between begin and rest: from -24 by -10 + 30 = 20, to
    // -4.
    pickedUp.SetLocalPosition({0, PICKED_UP_TOP + begin - rest, 0});
}

void StageHud::UpdateMoney() {
    const EgoPlayer& account = EgoPlayer::Instance();
    // The last amount is kept, so the label is looked up only when the account's amount differs
    // from it.
    if (account.Gold() != _gold) ShowNumber(Widget<ui::Label>(GOLD_LABEL), _gold = account.Gold());
    if (account.Crystal() != _crystal) ShowNumber(Widget<ui::Label>(CRYSTAL_LABEL), _crystal = account.Crystal());
}

void StageHud::ShowLife(bool show) { Show(Widget("UIPanel-Common/ExpBackground"), show && !Floor().IsPub()); }

void StageHud::UpdateScore() { ShowNumber(_scoreLabel, BossRun::Instance().CurrentScore()); }

void StageHud::OnQuestObjectiveUpdated() {
    auto* label = _questInfoUI ? _questInfoUI->Find<ui::Label>("QuestLabel") : nullptr;
    if (!label) return;
    std::string text = EgoPlayer::Instance().Quest().GetQuestText();
    if (text.ends_with('\n')) text.pop_back();  // an empty line would take room
    label->SetText(text);
}

void StageHud::OnClickQuestButton() {
    if (!_questInfoUI) return;
    // The choice is stored, and WantsQuests reads it when the hero is shown and when the quests
    // return after having been hidden.
    _questInfoUI->SetActive(!_questInfoUI->Active());
    engine::Preferences::Current().SetBool(SHOW_QUEST_INFO, _questInfoUI->Active());
}

engine::Routine StageHud::ShowLevelUp() {
    constexpr float shown = 2, leaving = 0.4f;
    // The routine waits several times, and the banner or its tween may be destroyed meanwhile. So
    // they are held as references and checked again after each wait.
    const engine::Ref<engine::Object> banner = Widget("LevelUp");
    while (Manager() && Manager()->PopupCount() > 0) co_await engine::NextFrame();  // it may come from a quest's reward
    if (!banner) co_return;
    const engine::Ref<ui::Tween> tween = banner->Get<ui::Tween>();
    banner->SetActive(true);
    if (tween) {
        tween->PlayForward();
        tween->ResetToBeginning();
    }
    co_await engine::Seconds(shown);
    if (tween) tween->PlayBackward();
    // Time for the tween to run backward before the banner is switched off.
    co_await engine::Seconds(leaving);
    if (banner) banner->SetActive(false);
}

void StageHud::ShowNewItem(ItemSlot& slot) {
    // The mark in the inventory is set first and doesn't depend on whether there is an overlay to
    // show the item.
    EgoPlayer::Instance().Inven().SetHasNews(true);
    if (auto* overlay = Widget<GetItemOverlay>("GetItemOverlay")) overlay->Setup(slot);
}

void StageHud::ShowNewItem(const ItemDescriptor& item, int count) {
    EgoPlayer::Instance().Inven().SetHasNews(true);
    if (auto* overlay = Widget<GetItemOverlay>("GetItemOverlay")) overlay->Setup(item, count);
}

// Challenges

void StageHud::SetObjective(std::shared_ptr<BlockClearState> state) {
    if (auto* overlay = Widget<ObjectiveOverlay>("ObjectiveOverlay")) overlay->Setup(std::move(state));
}

void StageHud::ShowObjective() {
    if (auto* overlay = Widget<ObjectiveOverlay>("ObjectiveOverlay")) overlay->ShowObjectiveOverlay();
}

void StageHud::SetTurnsLeft(int left, int limit) {
    // Both are kept even without a label, since ShowTexts needs them to write the line again in
    // another language.
    _turnsLeft = left;
    _turnLimit = limit;
    if (!_turnCountLabel) return;
    _turnCountLabel->SetText(engine::Localized("CAPTION_TURN") + " " + std::to_string(left) + " / " +
                             std::to_string(limit));
    auto* gauge = _turnCountLabel->Find<ui::Sprite>("Gauge");
    if (!gauge) return;
    // The limit must not be 0 here. The division is done in float, as whole numbers would give 0
    // for anything below the limit: 5 of 20 turns make 0.25 * 260 = 65.
    const int width = static_cast<int>(static_cast<float>(left) / static_cast<float>(limit) * GAUGE_WIDTH);
    gauge->SetWidth(width);
    if (engine::Object* edge = gauge->Find("Edge")) {
        edge->SetLocalPosition({width, 0, 0});
        // The edge marks where the filled part ends; a full gauge has none.
        edge->SetActive(left < limit);
    }
}

void StageHud::ShowChallenge(bool withTurnCount, bool withFailButton) {
    if (_turnCountLabel) _turnCountLabel->Host().SetActive(withTurnCount);
    Show(_failButton, withFailButton);
}

void StageHud::ShowMinimapAndQuests(bool show) {
    if (_minimap) _minimap->Host().SetActive(show);
    // Hiding applies in any case, but on the way back the quests appear only if the player wants
    // them.
    if (!show || WantsQuests()) Show(_questInfoUI, show);
}

// The boss's bar

void StageHud::MeetBoss(Unit& boss) {
    _lastHitBoss = &boss;
    SetBossHpBar(&boss);
}

void StageHud::SetLastHitBoss(Actor* bossActor) {
    auto* boss = dynamic_cast<Unit*>(bossActor);
    // Further hits on the same boss change nothing, so the bar isn't set up with every blow. An
    // actor that isn't a Unit gives null in the cast and is passed over.
    if (boss && boss != _lastHitBoss) MeetBoss(*boss);
}

void StageHud::SetBossHpBar(Unit* bossUnit) {
    auto* bar = Widget<UnitHpBar>("BossHp");
    if (!bar) return;
    if (bossUnit) {
        // The unit that had the bar gives up the icon grid before the bar goes to the next one, or
        // it would still hold a grid that now belongs to another's bar. With null for the boss,
        // the bar is just hidden and keeps its unit.
        if (Unit* last = bar->TargetUnit()) last->SetAbnormalIconGrid(nullptr);
        bar->Setup(bossUnit, Floor().EnteredWith().GetUnitNickName(*bossUnit, false));
    }
    bar->Host().SetActive(bossUnit != nullptr);
}
