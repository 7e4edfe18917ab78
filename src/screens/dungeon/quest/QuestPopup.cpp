#include "screens/dungeon/quest/QuestPopup.h"

#include "core/SoundManager.h"
#include "data/economy/QuestDescriptor.h"
#include "engine/Clock.h"

namespace {

REGISTER_COMPONENT(QuestPopup);

constexpr float SHOWN_AT_LEAST = 1;  // seconds

}  // namespace

void QuestPopup::Show() {
    const QuestObjectiveDescriptor* objective = _news->objDesc;
    Part("QuestReward").SetActive(_news->isReward);
    Part("QuestTitle").SetActive(!_news->isReward);
    if (objective) {
        const std::string title = _news->isReward ? "QuestReward/TitleComplete/" : "QuestTitle/";
        Text(title + "TitleLabel", objective->QuestDesc()->LocalizedName());
        Text(title + "ObjectLabel", objective->LocalizedName());
    }
    if (!_news->isReward) return;
    const QuestRewardDescriptor none, &reward = objective && objective->_reward ? *objective->_reward : none;
    Text("QuestReward/Exp/Label", std::to_string(reward._exp));
    Text("QuestReward/Gold/Label", std::to_string(reward._gold));
    Text("QuestReward/Crystal/Label", std::to_string(reward._crystal));
}

void QuestPopup::OnEnable() {
    PopupBase::OnEnable();
    _updateTime = 0;
    if (!_news || !_news->isReward) return;
    if (SoundManager* sounds = SoundManager::Instance()) sounds->PlaySound("Sound/UI/quest_complete");
}

void QuestPopup::OnFrame() { _updateTime += engine::Clock::Current().RealDelta(); }

void QuestPopup::Close() {
    if (_updateTime >= SHOWN_AT_LEAST) PopupBase::Close();
}
