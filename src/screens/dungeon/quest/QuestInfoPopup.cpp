/*
 * Shows what a quest asks and the sum of what its objectives pay, and lets the player take it.
 * Show fills the labels from the descriptor; CanStart decides whether the confirm button is
 * enabled and is asked again on the tap, before QuestManager gets the quest and a sync is
 * requested.
 */
#include "screens/dungeon/quest/QuestInfoPopup.h"

#include <span>

#include "account/EgoPlayer.h"
#include "account/quests/QuestManager.h"
#include "data/economy/Prices.h"
#include "data/economy/QuestDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/ui/Button.h"

REGISTER_COMPONENT(QuestInfoPopup);

void QuestInfoPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirm", &QuestInfoPopup::OnClickConfirm);
}

void QuestInfoPopup::OnEnable() {
    PopupBase::OnEnable();
    // The popup is reused, and the quest may have been taken or completed since it was last shown.
    UpdateConfirmButton();
}

// On the last level, quests pay no experience: the reward that leads there is the last one with any.
void QuestInfoPopup::Show() {
    using Objectives = std::span<const QuestObjectiveDescriptor>;
    const QuestDescriptor* quest = *_questDesc;
    const EgoPlayer& player = EgoPlayer::Instance();
    const int lastLevelExp = TableManager::Instance().ExpSets().Get(economy::MAX_LEVEL);
    int exp = 0, gold = 0, crystal = 0;
    std::string lines;
    // Without a quest the span is empty, so the loop is skipped and the labels show blanks and
    // zeros.
    for (const QuestObjectiveDescriptor& objective : quest ? Objectives(quest->_objectives) : Objectives()) {
        lines += objective.LocalizedName() + "\n";
        if (!objective._reward) continue;
        // With 1000 as the limit and a player at 900, rewards of 80, 50 and 30 show 130: 980 is
        // still below the limit, so the 50 counts in full, but 1030 is not.
        if (player.CanGetExp() && player.Exp() + exp < lastLevelExp) exp += objective._reward->_exp;
        gold += objective._reward->_gold;
        crystal += objective._reward->_crystal;
    }
    Text("Background/QuestBackImg/Title/Label", quest ? quest->LocalizedName() : "");
    Text("Background/QuestBackImg/Exp/Label", std::to_string(exp));
    Text("Background/QuestBackImg/Gold/Label", std::to_string(gold));
    Text("Background/QuestBackImg/Crystal/Label", std::to_string(crystal));
    Text("Background/Label", lines);
    UpdateConfirmButton();
}

bool QuestInfoPopup::CanStart() const {
    // OnEnable may come before Setup, so the value may be unset as well as null.
    const QuestDescriptor* quest = _questDesc ? *_questDesc : nullptr;
    const QuestManager& quests = EgoPlayer::Instance().Quest();
    return quest && !quests.IsCompleteQuest(quest->_id) && !quests.IsCurrentQuest(quest->_id);
}

void QuestInfoPopup::UpdateConfirmButton() { Part<ui::Button>("Background/ConfirmButton").SetEnabled(CanStart()); }

void QuestInfoPopup::OnClickConfirm() {
    if (CanStart()) {
        QuestManager& quests = EgoPlayer::Instance().Quest();
        quests.AddQuest((*_questDesc)->_id);
        quests.SendToSyncQuest();
    }
    Close();
}
