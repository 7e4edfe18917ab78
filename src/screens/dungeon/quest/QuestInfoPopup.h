#pragma once

#include "engine/scene/Deferred.h"
#include "shell/PopupBase.h"

class QuestDescriptor;

// A quest before the player takes it: all that it asks, and all that it pays. Whoever shows it keeps it.
class QuestInfoPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    void Setup(const QuestDescriptor* questDesc) { _questDesc = questDesc; }  // may be none
    bool Reusable() const override { return true; }

    void OnEnable() override;

private:
    void Show();
    bool CanStart() const;
    void UpdateConfirmButton();
    void OnClickConfirm();

    engine::Deferred<const QuestDescriptor*> _questDesc{this, &QuestInfoPopup::Show};
};
