/*
 * Shows one page of help from the tables and calls back when it is closed. Open looks the page up
 * and passes it to the popup as a Page; Show, which _page is bound to, then fills in the texts,
 * the picture and the figures. OnFrame counts the time that Close checks, so an early tap does
 * nothing.
 */
#include "shell/TutorialPopup.h"

#include "core/ResourceManager.h"
#include "data/economy/TutorialDescriptor.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Sprite.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(TutorialPopup);

constexpr float USUAL_WIDTH = 512, USUAL_HEIGHT = 256;

}  // namespace

bool TutorialPopup::Open(int tutorialId, float waitTime, engine::Handler<void()> callback) {
    const TutorialDescriptor* desc = TableManager::Instance().FindTutorialData(tutorialId);
    // Without a descriptor the popup isn't opened at all. The page keeps the pointer, not a copy,
    // so the descriptor must outlive the popup.
    return desc &&
           OpenPopupWith<TutorialPopup>({}, "Prefab/UI/TutorialPopup", Page{desc, std::move(callback), waitTime});
}

engine::Object* TutorialPopup::CreateFigure(const EventSceneSpineDescriptor& spine, engine::Object& parent) {
    engine::Object* figure = ResourceManager::Create("Prefab/Spine/" + spine._prefab, &parent);
    if (!figure) return nullptr;
    figure->SetLocalPosition({spine._x, spine._y, 0});
    figure->SetLocalAngles({0, 0, spine._rot});
    // Mirrors by the sign of x and keeps the size that the template has: a scale of 60, 60, 60
    // becomes -60, 60, 60.
    if (spine._flip) figure->SetLocalScale(figure->LocalScale() * vec3(-1, 1, 1));
    return figure;
}

void TutorialPopup::Show() {
    const TutorialDescriptor& desc = *_page->desc;
    Text("Background/TitleLabel", engine::Localized(desc._title));
    Text("Background/DescLabel", engine::Localized(desc._message));
    ShowPicture();
    ShowFigures();
}

void TutorialPopup::ShowPicture() {
    const TutorialDescriptor& desc = *_page->desc;
    auto* image = Find("Background/Image")->Get<ui::Picture>();
    image->SetTexture(ResourceManager::Load<engine::Texture>(desc.Image()));
    // Each side falls back by itself: a width of 300 with a height of 0 gives 300 by 256.
    image->SetSize({desc._width > 0 ? desc._width : USUAL_WIDTH, desc._height > 0 ? desc._height : USUAL_HEIGHT});
}

void TutorialPopup::ShowFigures() {
    // One above the popup's own panel, so that its background doesn't cover the figures.
    const int order = Host().Get<ui::Panel>()->SortingOrder() + 1;
    for (const EventSceneSpineDescriptor& spine : _page->desc->_spines) {
        engine::Object* figure = CreateFigure(spine, Host());
        if (auto* panel = figure ? figure->Get<ui::Panel>() : nullptr) panel->SetSortingOrder(order);
    }
}

void TutorialPopup::OnFrame() {
    _updateTime += engine::Clock::Current().RealDelta();
    if (_updateTime > _page->waitTime) Find("Background/Cursor")->SetActive(true);
}

void TutorialPopup::Close() {
    if (_updateTime < _page->waitTime || _closing) return;
    PopupBase::Close();
    _closing = true;  // a second tap in the same frame doesn't call back again
    // Comes last, so that a callback which reaches Close again is stopped by _closing.
    _page->callback();
}
