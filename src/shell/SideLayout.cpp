#include "shell/SideLayout.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "core/ResourceManager.h"
#include "engine/Runtime.h"
#include "engine/ui/Panel.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"

using engine::Object;

namespace {

REGISTER_COMPONENT(SideLayout);

constexpr int HALF_POPUP = 360, ROUNDED_EDGE_MARGIN = 32;
constexpr float FIGURE_LEFT = 350 / 1280.f;  // from the middle, in widths of the screen
// The figures end at the hips, which must stay below the edge, even when they rise as they breathe.
constexpr int FIGURE_ABOVE_EDGE = 224;

void MoveResourceBar(const SceneManagerGame& manager, bool left) {
    if (ResourceUI* bar = manager.ResourceOverlay()) left ? bar->MoveLeft() : bar->MoveCenter();
}

// Shows the present hero just below the popup, and nobody without one.
void StandFigureBeside(const SceneManagerGame& manager, const Object* popup) {
    for (const bool archer : {false, true}) {
        const std::string name = archer ? "archer_pc" : "fighter_pc";
        const bool wanted = popup && archer == (EgoPlayer::Instance().CurrentClass() == ActorClass::ARCHER);
        Object* figure = manager.UIRoot()->Find(name + "(Clone)");
        if (!figure && wanted) figure = ResourceManager::Create("Prefab/Spine/" + name, manager.UIRoot());
        if (!figure) continue;
        figure->SetActive(wanted);
        if (!wanted) continue;
        figure->Get<ui::Panel>()->SetSortingOrder(popup->Get<ui::Panel>()->SortingOrder() - 1);
        figure->SetLocalPosition(SideLayout::FigurePlace());
        figure->SetLocalScale(60);
    }
}

}  // namespace

void SideLayout::Describe(engine::ClassInfo& as) { as.Field("figure", &SideLayout::_figure); }

vec3 SideLayout::FigurePlace() {
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    return {-FIGURE_LEFT * static_cast<float>(manager.AdjustWidth()), FIGURE_ABOVE_EDGE - manager.AdjustHeight() / 2,
            0};
}

void SideLayout::OnEnable() { LayOut(); }

void SideLayout::LayOut() {
    if (!SceneManagerGame::HasInstance()) return;  // in a developer's tool it stays where it was put
    const SceneManagerGame* manager = SceneManagerGame::Instance();
    const bool wide = manager->IsLandscape();
    const int right = manager->AdjustWidth() / 2 - HALF_POPUP - (manager->IsRoundedEdge() ? ROUNDED_EDGE_MARGIN : 0);
    Host().SetLocalPosition({wide ? right : 0, 0, 0});
    MoveResourceBar(*manager, wide);

    const auto& screens = manager->UIRoot()->Children();
    const auto top = std::ranges::find_if(screens, [&](const auto& screen) {
        const auto* layout = screen->Active() ? screen->template Get<SideLayout>() : nullptr;
        return layout && layout->_figure && manager->IsTopModal(screen.get());
    });
    StandFigureBeside(*manager, wide && top != screens.end() ? top->get() : nullptr);
}

// Another of its kind that is open takes over; the last one tidies up.
void SideLayout::OnDisable() {
    const SceneManagerGame* manager = SceneManagerGame::HasInstance() ? SceneManagerGame::Instance() : nullptr;
    if (!manager || engine::Runtime::Current().Quitting()) return;
    for (const auto& screen : manager->UIRoot()->Children())
        if (auto* other = screen->Get<SideLayout>(); other && other != this && other->Running()) return other->LayOut();
    MoveResourceBar(*manager, false);
    StandFigureBeside(*manager, nullptr);
}
