/*
 * Shows a list of entries of which one is marked, and hands the index of the marked one to a
 * callback on confirmation. Setup stores the options, whose Deferred holder runs Show; that builds
 * one row per entry, fits the dialog to their number and marks the choice. A tap only moves the
 * mark. The callback runs on the confirm button, or after a second question when the options carry
 * a text for it.
 */
#include "shell/MenuSelectPopup.h"

#include <algorithm>

#include "core/GlobalConfiguration.h"
#include "core/Languages.h"
#include "core/ResourceManager.h"
#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "shell/OpenPopup.h"

using engine::Localized;

namespace {

REGISTER_COMPONENT(MenuSelectPopup);

constexpr const char* LIST = "Background/List";
constexpr int ROW_HEIGHT = 72;
constexpr int MOST_ROWS = 5;  // in the dialog as it stands in the template; with each further one it grows
constexpr int TALLEST = 606;  // for more than the screen has room for, all is shown smaller

// Where the list stands in the dialog, and the line and the button below it: with up to three entries, four, and more.
struct Arrangement {
    float list, line, button;
};
// Indexed by the number of entries less three, held between 0 and 2: three or fewer take the
// first, four the second, five or more the third.
constexpr Arrangement ARRANGEMENTS[] = {{30, -110, -190}, {14, -155, -208}, {14, -185, -220}};

void MoveTo(engine::Object& object, float y) { object.SetLocalPosition({object.LocalPosition().x, y, 0}); }

}  // namespace

void MenuSelectPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickEntity", &MenuSelectPopup::OnClickEntity);
    as.Method("OnClickConfirmButton", &MenuSelectPopup::OnClickConfirmButton);
}

void MenuSelectPopup::Setup(Options options) {
    _useBackButton = options.useBackButton;
    // Taken over before the options are moved away, and before Show can run, because Show marks
    // the row through _selected.
    _selected = options.selected;
    _options = std::move(options);
}

void MenuSelectPopup::AskForLanguage(engine::Handler<void(const Language&)> callback) {
    std::vector<const Language*> languages;
    for (const Language& language : LANGUAGES) languages.push_back(&language);
    // Only this list of pointers is reordered, not LANGUAGES. The indices the popup works with are
    // positions in this order.
    std::swap(languages[0], languages[1]);  // Korean stands first

    Options menu{.title = "SELECT_LANGUAGE"};
    for (const Language* language : languages) {
        // The size before the entry is added is the index that it is about to get.
        if (language == &FindLanguage(GlobalConfiguration::GetLocalization()))
            menu.selected = static_cast<int>(menu.entities.size());
        menu.entities.emplace_back(language->key);
    }
    // The list is captured by value, since this function has returned long before the player
    // confirms; the index is looked up in the same order as the rows.
    menu.confirmCallback = [=](int selected) { callback(*languages[selected]); };
    OpenPopup<MenuSelectPopup>("MenuSelectPopup", std::move(menu));
}

void MenuSelectPopup::Show() {
    Text("Background/Headline/TypeLabel", Localized(_options->title));
    LayOut();
    Sync();
}

void MenuSelectPopup::LayOut() {
    auto& list = Part<ui::Grid>(LIST);
    for (const std::string& entity : _options->entities) {
        engine::Object& row = *ResourceManager::Create("Prefab/UI/Popup/MenuSelectSlot", &list.Host());
        // The new row is already among the children when they are counted, hence the one less.
        row.SetName("Entity" + std::to_string(list.Host().Children().size() - 1));
        row.Get<ui::Label>()->SetText(Localized(entity));
    }
    list.Reposition();

    const int count = static_cast<int>(_options->entities.size());
    const Arrangement& how = ARRANGEMENTS[std::clamp(count - 3, 0, 2)];
    // Growth is zero up to five entries. With seven it is 72 * 2 = 144 and half is 72: the frame
    // becomes 72 * 7 + 20 = 524 high, the line goes to -185 - 72 = -257 and the button to -220 -
    // 72 = -292.
    const int growth = ROW_HEIGHT * std::max(count - MOST_ROWS, 0);
    const float half = static_cast<float>(growth) / 2;
    auto& border = Part<ui::Widget>("Background/MenuBorder");
    if (count > 2) border.SetHeight(static_cast<float>(ROW_HEIGHT * count + 20));
    for (engine::Object* part : {&border.Host(), &list.Host()}) MoveTo(*part, how.list);
    MoveTo(Part("Background/Sprite"), how.line - half);
    MoveTo(Part("Background/ConfirmButton"), how.button - half);
    if (growth == 0) return;
    auto& background = Part<ui::Widget>("Background");
    // The headline goes up by the half that the line and the button went down, so the dialog grows
    // evenly both ways.
    MoveTo(Part("Background/Headline"), Part("Background/Headline").LocalPosition().y + half);
    background.SetHeight(background.Height() + growth - 6);
    // Uses the height just set; a dialog of 606 or less keeps its full size.
    background.Host().SetLocalScale(std::min(1.f, TALLEST / background.Height()));
}

void MenuSelectPopup::Sync() {
    int index = 0;
    for (const auto& row : Part(LIST).Children()) {
        const bool chosen = index++ == _selected;
        row->Find("Selected")->SetActive(chosen);
        row->Find("Normal")->SetActive(!chosen);
    }
}

void MenuSelectPopup::OnClickEntity(engine::Object& button) {
    const auto& rows = Part(LIST).Children();
    const auto chosen = std::ranges::find(rows, button.Parent(), [](const auto& row) { return row.get(); });
    // The position among the rows is the entry's index, so the list may hold nothing but rows.
    _selected = static_cast<int>(chosen - rows.begin());
    Sync();
}

void MenuSelectPopup::OnClickConfirmButton() {
    // With a confirm text the callback and the closing are left to the second question.
    if (!_options->confirmText.empty()) return AskOnceMore();
    _options->confirmCallback(_selected);
    Close();
}

void MenuSelectPopup::AskOnceMore() {
    // The index is read as a ServerLocation, so entries that come with a confirm text must stand
    // in the order of that enum.
    const std::string region = EnumName(static_cast<GlobalConfiguration::ServerLocation>(_selected));
    Manager()->ShowAlertPopup({.title = Localized("CAUTION"),
                               .message = Localized(region) + "\n" + Localized(_options->confirmText),
                               .confirmStr = Localized("CONFIRM"),
                               .cancelStr = Localized("CANCEL"),
                               .confirmCallback = engine::Bind(this, [this] {
                                   // Runs only on a yes; after a no this popup is still open with
                                   // its mark unchanged.
                                   _options->confirmCallback(_selected);
                                   Close();
                               })});
}
