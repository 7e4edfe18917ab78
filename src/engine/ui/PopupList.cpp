/*
 * A button that shows the chosen one of its items and opens a list of them all. Open builds that
 * list from templates right under the UI root, fits it to this widget and the number of items, and
 * fills it through AddRow. A click on a row closes the list and goes through SetIndex, which
 * updates the label and reports the change. The index is -1 exactly as long as there are no items.
 */
#include "engine/Runtime.h"
#include "engine/files/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Report.h"

namespace ui {

using engine::Object;

REGISTER_COMPONENT(PopupList);

namespace {

// The list whose change is being reported; SetIndex sets it and puts the former one back.
engine::Ref<PopupList> current;

Object* Instance(const char* path, Object* parent) {
    return engine::Scene::Current().Instantiate(engine::Resources::Current().Load<engine::Template>(path).get(),
                                                parent);
}

}  // namespace

void PopupList::Describe(engine::ClassInfo& as) {
    Button::Describe(as);
    as.Field("change", &PopupList::_change);
    as.Element("list", {"Sprite", "BoxCollider"});
}

PopupList* PopupList::Current() { return current; }

void PopupList::ClearItems() {
    // The rows of an open list hold indices into the items, so it has to go before they do.
    Close();
    _items.clear();
    _index = -1;
    Show();
}

void PopupList::AddItem(std::string text, std::string data) {
    _items.push_back({std::move(text), std::move(data)});
    // The first item becomes the chosen one without a report; later ones leave the choice alone.
    if (_index >= 0) return;
    _index = 0;
    Show();
}

const std::string& PopupList::Value() const {
    // Gives the reference something to point to while nothing is chosen.
    static const std::string none;
    return _index < 0 ? none : _items[static_cast<std::size_t>(_index)].text;
}

const std::string& PopupList::Data() const {
    static const std::string none;
    return _index < 0 ? none : _items[static_cast<std::size_t>(_index)].data;
}

void PopupList::SetValue(std::string_view text) {
    // Of items with equal texts the first is taken.
    const auto at = std::find_if(_items.begin(), _items.end(), [&](const Item& item) { return item.text == text; });
    if (at != _items.end())
        SetIndex(static_cast<int>(at - _items.begin()));
    else
        engine::log::Warning(Host().Path() + ": no item \"" + std::string(text) + "\"");
}

void PopupList::SetIndex(int index) {
    if (index < 0 || index >= ItemCount()) return;
    // Index and label come first, so that a handler already reads the new value. Choosing the same
    // item again is reported as well.
    _index = index;
    Show();
    // A handler may set another list, whose report then runs inside this one; the exchange keeps
    // the outer list for afterwards.
    const engine::Ref<PopupList> outer = std::exchange(current, this);
    Report(*this, changed, _change, &Host());
    current = outer;
}

void PopupList::Show() {
    if (auto* label = Find<Label>("Label")) label->SetText(Value());
}

void PopupList::OnCreate() {
    Button::OnCreate();
    Show();
}

void PopupList::OnClick() {
    Button::OnClick();
    if (_list)
        Close();
    else
        Open();
}

void PopupList::OnDisable() {
    Button::OnDisable();
    // The open list hangs under the root and not under this object, so it wouldn't vanish along
    // with it.
    Close();
}

void PopupList::Close() {
    if (_list) _list->Destroy();
}

void PopupList::Open() {
    const auto* own = Host().Get<Widget>();
    Root* root = Host().GetInParents<Root>();
    if (!own || !root || _items.empty()) return;
    // Outside its own panel, which may clip what it shows, and above all others.
    _list = Instance("Prefab/UI/List", &root->Host());
    auto& frame = _list->Part<Widget>("Frame");
    auto& view = _list->Part<Panel>("Frame/ScrollView");
    auto& bar = _list->Part<Widget>("Frame/ScrollBar");
    auto& grid = _list->Part<Grid>("Frame/ScrollView/Grid");
    auto& shade = _list->Part<Button>("Shade");
    int order = 0;
    // One more than the highest order in use, so that no other panel covers the list.
    for (const Panel* panel : Panel::All()) order = std::max(order, panel->SortingOrder() + 1);
    for (Panel* panel : _list->GetAllInChildren<Panel>()) {
        panel->SetSortingOrder(order);
        panel->Host().SetLayer(Host().Layer());
    }
    shade.Host().Get<Widget>()->SetSize({root->Width(), root->Height()});
    shade.clicked.Add(engine::Bind(this, &PopupList::Close));

    // All is as wide as this list asks for, and as low as its rows allow.
    const float wider = own->Width() - frame.Width();
    // With a view of 300 and rows of 40, five items leave 100 to take away; ten would need 400, so
    // nothing is taken and the list scrolls.
    const float lower = std::max(view.clipSize.y - grid.cell.y * static_cast<float>(ItemCount()), 0.f);
    frame.SetSize({own->Width(), frame.Height() - lower});
    bar.SetHeight(bar.Height() - lower);
    // The frame grows by half the difference on each side, and the bar goes along with its right
    // edge. In the same way the top of the lowered view sinks by half, and the grid with it.
    bar.Host().SetLocalPosition(bar.Host().LocalPosition() + vec3(wider / 2, 0, 0));
    grid.Host().SetLocalPosition(grid.Host().LocalPosition() - vec3(0, lower / 2, 0));
    auto& scroll = *view.Host().Get<ScrollView>();
    scroll.SetSize(view.clipSize + vec2(wider, -lower));
    for (int i = 0; i < ItemCount(); ++i) AddRow(grid, i, wider);
    grid.Reposition();
    const float unseen = grid.cell.y * static_cast<float>(ItemCount()) - view.clipSize.y;
    // Brings the chosen row to the middle of the view. With ten rows of 40 in a view of 300, 100
    // are unseen; row 5 has its middle at 220, less 150 makes 70, so progress is 0.7. Rows near
    // the ends are clamped to 0 or 1.
    const float above = grid.cell.y * (static_cast<float>(_index) + 0.5f) - view.clipSize.y / 2;
    if (unseen > 0) scroll.SetProgress(vec2(std::clamp(above / unseen, 0.f, 1.f)));

    // Below the list, or above it where there is no room.
    const Rect field = Placed(own->LocalRect(), glm::inverse(root->Host().ToWorld()) * Host().ToWorld());
    // The root is centred, so its lower edge is at minus half its height. With 720, a field at
    // -200 and a frame of 200 would reach -400, below -360, and the list goes above.
    const bool below = field.y - frame.Height() > -0.5f * static_cast<float>(root->Height());
    const float y = below ? field.y - frame.Height() / 2 : field.y + field.height + frame.Height() / 2;
    frame.Host().SetLocalPosition({field.x + field.width / 2, y, 0});
}

void PopupList::AddRow(Grid& grid, int index, float wider) {
    Object* row = Instance("Prefab/UI/ListRow", &grid.Host());
    if (!row) return;
    // Each part grows by the same amount, which keeps the margins of the template.
    for (Widget* part : row->GetAllInChildren<Widget>()) part->SetWidth(part->Width() + wider);
    if (auto* label = row->Find<Label>("Label")) label->SetText(ItemText(index));
    if (Object* mark = row->Find("Checked")) mark->SetActive(index == _index);
    const auto choose = [this, index] {
        // Closes first, so that handlers of the change don't meet a list that is still meant to be
        // open.
        Close();
        SetIndex(index);
    };
    if (auto* button = row->Get<Button>()) button->clicked.Add(engine::Bind(this, choose));
}

}  // namespace ui
