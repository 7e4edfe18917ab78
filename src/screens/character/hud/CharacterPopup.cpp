/*
 * Fills the hero sheet and keeps it in step with the current hero. Open calls Setup and then
 * pushes the screen; Setup stores the hero and calls Sync, which writes the level, the worn
 * equipment and a row for each entry of ROWS. OnEnable syncs again, as the stored hero outlasts a
 * closing of the reused screen. The model comes last, once the start tween is finished or if it
 * was skipped, and is taken away in OnDisable.
 */
#include "screens/character/hud/CharacterPopup.h"

#include "account/EgoPlayer.h"
#include "actors/MethodValue.h"
#include "core/EventManager.h"
#include "data/battle/ConstValueDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "screens/items/bag/EquipmentPopup.h"
#include "screens/items/bag/InventoryPopup.h"
#include "shell/SceneManagerGame.h"
#include "units/Unit.h"

using engine::Bind;
using engine::Localized;
using enum ActorParameterType;

namespace {

REGISTER_COMPONENT(CharacterPopup);

constexpr const char* WORN_PANEL = "Background/EquipmentPanel";
constexpr Color NORMAL_COLOR{0.87f, 0.87f, 0.87f, 1}, PLUS_COLOR{0.47f, 0.59f, 0.9f, 1};
constexpr Color MINUS_COLOR{0.63f, 0.18f, 0.18f, 1};

// The attack is told by its lowest number.
constexpr std::pair<ActorParameterType, const char*> ROWS[] = {
    {MaxHp, "MaxHp"},       {AttackMin, "Attack"},        {Defense, "Defense"},
    {Critical, "Critical"}, {CriDamageRate, "CriDamage"}, {Accuracy, "Accuracy"},
    {Dodge, "Dodge"},       {Restoration, "Restoration"}};

// Cuts the fraction off instead of rounding: 12.9 becomes "12".
std::string Whole(float value) { return std::to_string(static_cast<int>(value)); }

// A fight counts life in whole points.
bool IsRounded(ActorParameterType type) { return type == MaxHp || type == Restoration; }

// What modifiers add. The attack and the defense of the equipment count as the hero's own.
int Bonus(const Unit& unit, ActorParameterType type) {
    // Both are rounded before the subtraction, so that the shown total less the bonus is the
    // rounded base: values that round to 101 and 90 give 11, whatever their fractions were.
    if (IsRounded(type)) return Rounded(unit.GetValue(type)) - Rounded(unit.Parameter()->GetBaseValue(type));
    // A change of 8 of which 5 come from equipment leaves a bonus of 3. If all 8 do, the bonus is
    // 0 and the row keeps its normal color.
    const float worn = type == AttackMin || type == Defense ? unit.GetEquipmentInfluence(type) : 0;
    return static_cast<int>(unit.Parameter()->GetChange(type) - worn);
}

// "12~18", "40(+5)", "20 [10%]"
std::string ValueText(const Unit& unit, ActorParameterType type, int bonus) {
    const float value = unit.GetValue(type);
    std::string text = IsRounded(type) ? std::to_string(Rounded(value)) : Whole(value);
    // The upper end is compared as text, after the fraction is gone: 12.2 to 12.9 shows just "12",
    // and 12.2 to 18.5 shows "12~18".
    if (const std::string most = Whole(unit.GetValue(AttackMax)); type == AttackMin && most != text) text += "~" + most;
    // A negative number brings its own sign, so only the plus is written: 5 gives "(+5)" and -5
    // gives "(-5)".
    if (bonus != 0) text += (bonus > 0 ? "(+" : "(") + std::to_string(bonus) + ")";
    const ConstValueDescriptor& constants = TableManager::Instance().ConstValue();
    constexpr float slack = 0.001f;  // 5 × 0.01 × 100 comes out just below 5
    const auto percent = [](float ratio) { return " [" + Whole(ratio * 100 + slack) + "%]"; };
    // The ratio is taken from the full value and not from the number shown before it: 20.9 is told
    // as 20, but its percentage counts the 0.9.
    if (type == Critical) text += percent(constants.CriticalChance(value));
    if (type == CriDamageRate) text += percent(constants.CriticalDamage(value));
    return text;
}

}  // namespace

void CharacterPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickDetail", &CharacterPopup::OnClickDetail);
    as.Method("OnClickCloseDetail", &CharacterPopup::OnClickCloseDetail);
    as.Method("OnClickInventoryButton", &CharacterPopup::OnClickInventoryButton);
    as.Method("OnClickSkillButton", &CharacterPopup::OnClickSkillButton);
}

// Opening and leaving

CharacterPopup* CharacterPopup::Shared() {
    const engine::Object* screen = SceneManagerGame::Instance()->CharacterPopup();
    return screen ? screen->Get<CharacterPopup>() : nullptr;
}

CharacterPopup* CharacterPopup::Open(bool stageMode, bool skipTweening) {
    CharacterPopup* screen = Shared();
    if (!screen) return nullptr;
    // Comes before the push, so that OnEnable syncs with this hero and not with the one of the
    // last opening.
    screen->Setup(EgoPlayer::Instance().Current(), stageMode);
    SceneManagerGame::Instance()->PushModal(&screen->Host(), {.fade = true, .skipTweening = skipTweening});
    return screen;
}

void CharacterPopup::Setup(Character* hero, bool stageMode) {
    // Stored even if null. Sync and ShowModel then return early, and the labels keep their text.
    _hero = hero;
    _stageMode = stageMode;
    if (!hero) return;
    auto& panel = Part<EquipmentPopup>(WORN_PANEL);
    panel.SetupMode(SlotManagerPopup::OpenMode::INFORMATION);
    panel.Setup(&hero->EquipBag());
    Sync();
}

void CharacterPopup::OnEnable() {
    PopupBase::OnEnable();
    // The worn panel is a popup inside this one and isn't pushed here, so it is given the manager
    // by hand.
    Part<PopupBase>(WORN_PANEL).SetManager(Manager());
    EventManager::Instance().AddEventListener(Player::EGO_CHARACTER_CHANGED,
                                              Bind(this, &CharacterPopup::OnEgoCharacterChanged));
    OnClickCloseDetail();
    Sync();
    // With a tween, OnStartTweenFinished shows the model instead.
    if (_skipTweening) ShowModel();
}

void CharacterPopup::OnStartTweenFinished() {
    PopupBase::OnStartTweenFinished();
    ShowModel();
}

// However it is left: nobody else would take the model away.
void CharacterPopup::OnDisable() {
    _modelController.Close();
    EventManager::Instance().RemoveEventListener(Player::EGO_CHARACTER_CHANGED,
                                                 Bind(this, &CharacterPopup::OnEgoCharacterChanged));
}

void CharacterPopup::OnClickInventoryButton() {
    // The sheet leaves before the inventory opens, so the two don't pile up. _stageMode still
    // holds what the last Setup was given, and is handed on.
    Manager()->PopModal(&Host());
    InventoryPopup::Open(SlotManagerPopup::OpenMode::INVENTORY, _stageMode, true);
}

void CharacterPopup::OnClickSkillButton() {
    Manager()->PopModal(&Host());
    Manager()->PushModal(SceneManagerGame::Instance()->SkillPopup(), {.fade = true, .skipTweening = true});
}

// What it shows

void CharacterPopup::Sync() {
    if (!_hero) return;
    ShowLevel();
    Part<EquipmentPopup>(WORN_PANEL).Sync();
    const Unit* unit = _hero->Instance();
    // Without a unit or its parameters the rows stay as they were; the level and the equipment are
    // up to date by now.
    if (!unit || !unit->Parameter()) return;
    for (const auto& [type, row] : ROWS) {
        // Worked out once for both the text and the color, so the sign in the brackets and the
        // color agree.
        const int bonus = Bonus(*unit, type);
        ShowRow(row, ValueText(*unit, type, bonus), bonus > 0 ? PLUS_COLOR : bonus < 0 ? MINUS_COLOR : NORMAL_COLOR);
    }
}

void CharacterPopup::ShowModel() {
    if (!_hero) return;
    // The model is that of BaseInstance, while the numbers in Sync are read from Instance. The
    // controller closes the model it held before.
    _modelController.Setup(&Host(), _hero->BaseInstance(), Find("Background/ModelPoint"));
    _modelController.UpdateModelPosition();
}

// From the last level on, the adventure level takes its place.
void CharacterPopup::ShowLevel() {
    const Player& player = *_hero->Owner();
    const bool adventure = player.NextLevelExp() <= 0;
    const std::string exp = std::to_string(player.Exp()) + " / " + std::to_string(player.NextLevelExp());
    Text("Background/Parameters/LevelLabel", Localized(adventure ? "ADV_LEVEL" : "LEVEL"));
    Text("Background/Parameters/LevelValue", std::to_string(adventure ? player.AdvLevel() : player.Level()));
    Text("Background/Parameters/ExpLabel", Localized(adventure ? "ADV_EXP" : "EXP"));
    Text("Background/Parameters/ExpValue", adventure ? std::to_string(player.AdvExp()) : exp);
}

void CharacterPopup::ShowRow(const std::string& row, std::string_view value, Color color) {
    // The row is a prefix for two labels: "Attack" leads to "AttackLabel" and "AttackValue", and
    // both are colored.
    const std::string path = "Background/Parameters/" + row;
    Text(path + "Value", value);
    for (const char* label : {"Label", "Value"}) Part<ui::Label>(path + label).SetColor(color);
}

void CharacterPopup::OnEgoCharacterChanged(CustomEvent& event) {
    // The stage mode is kept, as only the hero changes. Setup renews the numbers but not the
    // model, hence the second call.
    Setup(event.Get<Character*>("character"), _stageMode);
    ShowModel();
}
