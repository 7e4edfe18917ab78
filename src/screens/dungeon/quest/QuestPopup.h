#pragma once

#include <deque>

#include "shell/PopupBase.h"

class QuestObjectiveDescriptor;

// The banner that announces an objective of a quest: as done, with what it gave, or as new. There is one for the whole
// run (SceneManagerGame::QuestPopup): what it is given before it has closed, it tells one after the other.
class QuestPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    // On the last level, quests pay no experience.
    void Setup(const QuestObjectiveDescriptor* objDesc, bool isReward, bool paysExp = true) {
        _news.push_back({objDesc, isReward, paysExp});
    }

    bool Reusable() const override { return true; }
    void Close() override;  // not within its first second: the tap was meant for the game
    void OnClickBackground() override { Close(); }

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override { _news.clear(); }

private:
    struct News {
        const QuestObjectiveDescriptor* objDesc;  // may be none
        bool isReward, paysExp;
    };
    void Show(const News& news);

    std::deque<News> _news;  // the first is shown
    float _updateTime = 0;   // on the screen
};
