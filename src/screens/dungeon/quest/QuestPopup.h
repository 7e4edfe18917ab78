#pragma once

#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class QuestObjectiveDescriptor;

// The banner that announces an objective of a quest: as done, with what it gave, or as new. There is one for the whole
// run (SceneManagerGame::QuestPopup).
class QuestPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as) { PopupBase::Describe(as); }

    void Setup(const QuestObjectiveDescriptor* objDesc, bool isReward) { _news = News{objDesc, isReward}; }

    bool Reusable() const override { return true; }
    void Close() override;  // not within its first second: the tap was meant for the game

    void OnEnable() override;
    void OnFrame() override;

private:
    struct News {
        const QuestObjectiveDescriptor* objDesc;  // may be none
        bool isReward;
    };
    void Show();

    engine::Deferred<News> _news{this, &QuestPopup::Show};
    float _updateTime = 0;  // on the screen
};
