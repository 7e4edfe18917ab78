/*
 * Shows the player's adventure level with what it gives, raises it by one step, and turns research
 * points into experience for it. Sync rewrites the labels from EgoPlayer and ends in SetRP, which
 * turns the slider's position into _rp, the amount that the exchange then uses. Both requests go
 * out through EgoPlayer, and the popup reads the new level or experience back from there in
 * another Sync once they have succeeded. The ranking opens only when its reply has come.
 */
#include "screens/character/shop/AdvLevelPopup.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "core/StringHelper.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Controls.h"
#include "screens/dungeon/social/RankingPopup.h"
#include "shell/OpenPopup.h"
#include "shell/Tell.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(AdvLevelPopup);

struct Parameter {
    const char* name;  // of its labels
    int LevelDescriptor::*stat;
};
// Each name becomes part of two label paths: "MaxHp" gives "Background/Parameters/MaxHpValue" and
// "Background/Parameters/MaxHpDiff". A new entry needs both labels in the popup.
constexpr Parameter PARAMETERS[] = {
    {"MaxHp", &LevelDescriptor::_hp},
    {"Attack", &LevelDescriptor::_physicalAtk},
    {"Defense", &LevelDescriptor::_physicalDef},
    {"Critical", &LevelDescriptor::_criRate},
    {"CriDamage", &LevelDescriptor::_criDamageRate},
    {"Accuracy", &LevelDescriptor::_accuracy},
    {"Restoration", &LevelDescriptor::_regenHp},
};

}  // namespace

void AdvLevelPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickLevelUpButton", &AdvLevelPopup::OnClickLevelUpButton)
        .Method("SetRP", &AdvLevelPopup::SetRP)
        .Method("OnClickRpButton", &AdvLevelPopup::OnClickRpButton)
        .Method("OnClickRankingButton", &AdvLevelPopup::OnClickRankingButton);
}

void AdvLevelPopup::Sync() {
    const EgoPlayer& player = EgoPlayer::Instance();
    Text("Background/LevelLabel", std::to_string(player.AdvLevel()));
    // At the highest level there is no step to show: the arrow and the next level go, and "1,200 /
    // 5,000" is cut to "1,200".
    const bool rises = player.AdvLevel() < economy::MAX_ADV_LEVEL;
    Part("Background/Arrow").SetActive(rises);
    Text("Background/NextLevelLabel", rises ? std::to_string(player.AdvLevel() + 1) : "");
    const std::string needed = rises ? " / " + StringHelper::GroupDigits(player.NextAdvExp()) : "";
    Text("Background/ExpLabel", StringHelper::GroupDigits(player.AdvExp()) + needed);
    ShowParameters();
    // The points owned may have changed since the last look, so the same slider position has to be
    // turned into _rp again.
    SetRP(Part<ui::Slider>("Background/Rp/Slider").Value());
}

void AdvLevelPopup::ShowParameters() {
    const EgoPlayer& player = EgoPlayer::Instance();
    // The set belongs to whoever is current, so the same adventure level can give different values
    // after a change.
    const int set = player.Current()->Desc()->_advLevelSetId;
    const LevelDescriptor* now = TableManager::Instance().FindLevel(set, player.AdvLevel());
    const LevelDescriptor* next = TableManager::Instance().FindLevel(set, player.AdvLevel() + 1);
    if (!now) return;
    for (const auto& [name, stat] : PARAMETERS) {
        const std::string row = std::string("Background/Parameters/") + name;
        // With 120 now and 135 at the next level the row reads "+120" and "+15". Without a next
        // level, or where the value doesn't rise, the second label is emptied.
        const int gain = next ? next->*stat - now->*stat : 0;
        Text(row + "Value", "+" + std::to_string(now->*stat));
        Text(row + "Diff", gain > 0 ? "+" + std::to_string(gain) : "");
    }
}

// The next level

void AdvLevelPopup::OnClickLevelUpButton() {
    EgoPlayer& player = EgoPlayer::Instance();
    if (player.AdvLevel() >= economy::MAX_ADV_LEVEL) return Tell(Localized("MAX_ADVLEVEL"));
    if (player.AdvExp() < player.NextAdvExp()) return Tell(Localized("NOT_ENOUGH_ADVEXP"));
    // The reply may come after the popup has gone, so the callback holds a Ref and tests it. The
    // message appears either way, with the level that the player has by then.
    const auto raised = [&player, sheet = engine::Ref<AdvLevelPopup>(this)] {
        if (sheet) sheet->Sync();
        Tell(StringHelper::Replace(Localized("ADV_LEVELUP_COMPLETED"), "@1", std::to_string(player.AdvLevel())));
    };
    player.SendToAdvLevelUp(raised, [] { Tell(Localized("ADV_LEVELUP_FAILED")); });
}

// Research points for experience

void AdvLevelPopup::SetRP(float value) {
    const int owned = std::max(EgoPlayer::Instance().Rp(), 0);
    // A part of 0.5 of 251 points gives 125, as the fraction is cut off. The full slider takes the
    // exact number, because a float can't hold every large int; the clamp keeps rounding and odd
    // slider values within what is owned.
    _rp = value >= 1 ? owned : std::clamp(static_cast<int>(static_cast<float>(owned) * value), 0, owned);
    Text("Background/Rp/Slider/RpLabel", StringHelper::GroupDigits(_rp));
    Text("Background/Rp/Slider/ExpLabel", "+" + StringHelper::GroupDigits(_rp * economy::EXP_PER_RP) + " XP");
    Part<ui::Button>("Background/Rp/Button").SetEnabled(_rp > 0);
}

void AdvLevelPopup::OnClickRpButton() {
    if (EgoPlayer::Instance().AdvLevel() >= economy::MAX_ADV_LEVEL) return Tell(Localized("MAX_ADVLEVEL"));
    const std::int64_t exp = _rp * economy::EXP_PER_RP;
    // Experience that would pass the limit is refused as a whole, not cut down; landing exactly on
    // the limit is allowed.
    if (EgoPlayer::Instance().AdvExp() + exp > economy::MAX_ADV_EXP) return Tell(Localized("ADV_EXP_OVERFLOW"));
    std::string question = StringHelper::Replace(Localized("ADV_EXPUP_DESC"), "@1", StringHelper::GroupDigits(_rp));
    question = StringHelper::Replace(question, "@2", StringHelper::GroupDigits(exp));
    Manager()->ShowAlertPopup({.title = Localized("ADV_EXPUP"),
                               .message = question,
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, &AdvLevelPopup::OnClickConfirmAdvExpUp)});
}

void AdvLevelPopup::OnClickConfirmAdvExpUp() {
    const auto exchanged = [sheet = engine::Ref<AdvLevelPopup>(this)] {
        Tell(Localized("ADV_EXPUP_COMPLETED"));
        if (!sheet) return;
        // The slider goes back first, since Sync reads it: in the other order _rp would be worked
        // out from the old position.
        sheet->Part<ui::Slider>("Background/Rp/Slider").Set(0);
        sheet->Sync();
    };
    EgoPlayer::Instance().SendToAdvExpUp(_rp, static_cast<int>(_rp * economy::EXP_PER_RP), exchanged, {});
}

void AdvLevelPopup::OnClickRankingButton() {
    constexpr auto board = EgoPlayer::RankingType::NEWADVLEVEL_RANKING;
    const auto show = [](const Json& reply) {
        OpenPopup<RankingPopup>("RankingPopup", RankingPopup::Board{.type = board, .reply = reply});
    };
    EgoPlayer::Instance().SendToGetRanking(board, engine::Bind(this, show), {});
}
