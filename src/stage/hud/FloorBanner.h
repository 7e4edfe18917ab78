#pragma once

#include "engine/base/Handler.h"
#include "engine/scene/Object.h"
#include "stage/StagePart.h"

namespace ui {
class Label;
}

// Tells who arrives where this is: in a banner that comes and goes, perhaps with a tip, and in a line that stays.
class FloorBanner final : public StagePart {
public:
    void Attach(engine::Object& stageUI);
    void Write();       // the texts; the banner stays hidden
    void WriteTitle();  // again, in another language
    void ShowTitleLabel(engine::Handler<void()> afterwards) { Run(FadeInAndOut(std::move(afterwards))); }

private:
    void WritePlayTip();
    engine::Routine FadeInAndOut(engine::Handler<void()> afterwards);

    engine::Ref<engine::Object> _entrance;
    engine::Ref<ui::Label> _dungeonLabel, _titleLabel, _placeLabel, _tipLabel;
};
