#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"

// The hero's way to the next level, and from the last level on to the next adventure level. The child "ExpBar" is as
// wide as the way that is done; "ExpLabel", if there is one, tells it in numbers.
class ExpBar final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    int BarWidth = 712;  // of the full bar
    int BarOffset = 0;   // of the empty one

    void OnCreate() override;
    void OnFrame() override;

private:
    struct Way {
        bool adventure;
        int exp, start, end;
        bool operator==(const Way&) const = default;
        float Done() const;  // 1 at the end; less than 0 before the start
    };
    static Way Current();
    void Show(const Way& way);

    engine::Ref<ui::Sprite> _expBar;
    engine::Ref<ui::Label> _expLabel;
    std::optional<Way> _shown;
};
