/*
 * Tells queued quest news one at a time. Setup appends to the queue, OnEnable shows its front, and
 * Close either moves on to the next entry or, on the last one, closes the popup.
 */
#include "screens/dungeon/quest/QuestPopup.h"

#include "core/SoundManager.h"
#include "data/economy/QuestDescriptor.h"
#include "engine/Clock.h"

namespace {

REGISTER_COMPONENT(QuestPopup);

constexpr float SHOWN_AT_LEAST = 1;  // seconds

}  // namespace

void QuestPopup::Show(const News& news) {
    const QuestObjectiveDescriptor* objective = news.objDesc;
    Part(news.isReward ? "QuestReward" : "QuestTitle").SetActive(true);
    if (objective) {
        const std::string title = news.isReward ? "QuestReward/TitleComplete/" : "QuestTitle/";
        Text(title + "TitleLabel", objective->QuestDesc()->LocalizedName());
        Text(title + "ObjectLabel", objective->LocalizedName());
    }
    if (!news.isReward) return;
    // An objective that is missing or pays nothing falls back on an empty reward, so the labels
    // are still rewritten.
    const QuestRewardDescriptor none, &reward = objective && objective->_reward ? *objective->_reward : none;
    Text("QuestReward/Exp/Label", std::to_string(news.paysExp ? reward._exp : 0));
    Text("QuestReward/Gold/Label", std::to_string(reward._gold));
    Text("QuestReward/Crystal/Label", std::to_string(reward._crystal));
    if (SoundManager* sounds = SoundManager::Instance()) sounds->PlaySound("Sound/UI/quest_complete");
}

void QuestPopup::OnEnable() {
    PopupBase::OnEnable();
    // Close also comes through here for the next entry, so each gets its own minimum time, and the
    // form of the former one is hidden.
    _updateTime = 0;
    for (const char* form : {"QuestReward", "QuestTitle"}) Part(form).SetActive(false);
    if (!_news.empty()) Show(_news.front());
}

void QuestPopup::OnFrame() {
    _updateTime += engine::Clock::Current().RealDelta();
    if (_news.empty()) Leave();  // what it was opened for has been told along with something else
}

void QuestPopup::Close() {
    if (_updateTime < SHOWN_AT_LEAST) return;
    // The last entry stays in the queue while closing; OnDisable clears it.
    if (_news.size() <= 1) return PopupBase::Close();
    _news.pop_front();
    OnEnable();
}
