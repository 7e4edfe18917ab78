#pragma once

#include <string>

#include "engine/scene/Deferred.h"
#include "engine/scene/Object.h"

class AIPhaseState;
class Unit;

// The large bar of the hero or of a boss, with its level, its name and its conditions. That of a boss also tells how
// far it is from what it does next.
class UnitHpBar final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    int BarWidth = 240, BarOffset = 0;  // of a full and of an empty bar

    void Setup(Unit* unit, std::string name);  // without a name: that of the record
    Unit* TargetUnit() const { return _whose ? _whose->unit.Get() : nullptr; }

    void OnFrame() override;

private:
    struct Whose {
        engine::Ref<Unit> unit;
        std::string name;
    };
    void Show();
    void ShowHeroLevel(const Unit& hero);
    void ShowPhase(const Unit& boss);
    void Fill();

    engine::Deferred<Whose> _whose{this, &UnitHpBar::Show};
    int _hp = 0, _maxHp = 0;  // as drawn
};
