#include "shell/MenuSelectPopup.h"

#include <optional>

#include "core/GlobalConfiguration.h"
#include "core/Languages.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "shell/OpenPopup.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(MenuSelectPopup);

constexpr float ROW_HEIGHT = 72;

// How the dialog grows with its entries. What is left out stays as in the template.
struct Arrangement {
    std::size_t entities;
    float firstY;
    std::optional<float> borderHeight, borderY, spriteY, buttonY, headlineY, backgroundHeight;
};
const Arrangement ARRANGEMENTS[] = {
    {3, 102, 236},
    {4, 122, 308, 14, -155, -208},
    {5, 158, 380, 14, -185, -220, 238},
    {6, 194, 452, 14, -221, -256, 274, 606},
};
const Arrangement OTHERWISE{0, 66};

void MoveTo(engine::Object* object, std::optional<float> y) {
    if (object && y) object->SetLocalPosition({object->LocalPosition().x, *y, 0});
}
void Stretch(engine::Object* object, std::optional<float> height) {
    if (object && height) object->Get<ui::Widget>()->SetHeight(*height);
}

}  // namespace

void MenuSelectPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickEntity", &MenuSelectPopup::OnClickEntity);
    as.Method("OnClickConfirmButton", &MenuSelectPopup::OnClickConfirmButton);
}

void MenuSelectPopup::Setup(Options options) {
    _useBackButton = options.useBackButton;
    _selected = options.selected;
    _options = std::move(options);
}

void MenuSelectPopup::AskForLanguage(engine::Handler<void(const Language&)> callback) {
    std::vector<const Language*> languages;
    for (const Language& language : LANGUAGES) languages.push_back(&language);
    std::swap(languages[0], languages[1]);  // Korean stands first

    Options menu{.title = "SELECT_LANGUAGE"};
    for (const Language* language : languages) {
        if (language == &FindLanguage(GlobalConfiguration::GetLocalization()))
            menu.selected = static_cast<int>(menu.entities.size());
        menu.entities.emplace_back(language->key);
    }
    menu.confirmCallback = [=](int selected) { callback(*languages[selected]); };
    OpenPopup<MenuSelectPopup>("MenuSelectPopup", std::move(menu));
}

void MenuSelectPopup::Show() {
    Text("Background/Headline/TypeLabel", Localized(_options->title));
    LayOut();
    Sync();
}

void MenuSelectPopup::LayOut() {
    const std::size_t count = _options->entities.size();
    const Arrangement* how = &OTHERWISE;
    for (const Arrangement& known : ARRANGEMENTS)
        if (known.entities == count) how = &known;
    engine::Object* background = Find("Background");
    Stretch(background, how->backgroundHeight);
    Stretch(background->Find("MenuBorder"), how->borderHeight);
    MoveTo(background->Find("MenuBorder"), how->borderY);
    MoveTo(background->Find("Sprite"), how->spriteY);
    MoveTo(background->Find("ConfirmButton"), how->buttonY);
    MoveTo(background->Find("Headline"), how->headlineY);

    _entitiyObjs.clear();
    for (std::size_t i = 0; i < count; ++i) {
        engine::Object* entity = background->Find("LocalLabel_" + std::to_string(i));
        if (!entity) break;
        entity->SetActive(true);
        entity->SetLocalPosition({0, how->firstY - ROW_HEIGHT * static_cast<float>(i), 0});
        entity->Get<ui::Label>()->SetText(Localized(_options->entities[i]));
        _entitiyObjs.push_back(entity);
    }
}

void MenuSelectPopup::Sync() {
    for (std::size_t i = 0; i < _entitiyObjs.size(); ++i) {
        const bool chosen = static_cast<int>(i) == _selected;
        _entitiyObjs[i]->Find("Selected")->SetActive(chosen);
        _entitiyObjs[i]->Find("Normal")->SetActive(!chosen);
    }
}

void MenuSelectPopup::OnClickEntity(engine::Object& row) {
    const auto entity = std::find(_entitiyObjs.begin(), _entitiyObjs.end(), row.Parent());
    _selected = static_cast<int>(entity - _entitiyObjs.begin());
    Sync();
}

void MenuSelectPopup::OnClickConfirmButton() {
    if (!_options->confirmText.empty()) return AskOnceMore();
    _options->confirmCallback(_selected);
    Close();
}

void MenuSelectPopup::AskOnceMore() {
    const std::string region = EnumName(static_cast<GlobalConfiguration::ServerLocation>(_selected));
    Manager()->ShowAlertPopup({.title = Localized("CAUTION"),
                               .message = Localized(region) + "\n" + Localized(_options->confirmText),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, [this] {
                                   _options->confirmCallback(_selected);
                                   Close();
                               })});
}
