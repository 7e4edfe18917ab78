#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Handler.h"
#include "engine/ui/Button.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Widget.h"

namespace engine {
class Input;
}

namespace ui {

class Grid;
class Label;

// Setting a toggle or a slider from code tells its handlers only when the caller asks for it.
enum class Tell { Nobody, Handlers };

// A button that is on or off; of those with one group number on a panel, one is on. Its child "Checked" shows while it
// is on. A tap tells `changed` of the tapped toggle alone, not of the one that goes off.
class Toggle final : public Button {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<bool> changed;
    bool Value() const { return _value; }
    void Set(bool value, Tell tell = Tell::Nobody);
    void OnCreate() override;
    void OnClick() override;

private:
    void SetStart(bool value) { _value = value; }
    std::string _change;
    int _group = 0;
    bool _value = false;
};

// A bar that fills: its child "Fill" is as wide as the value, from 0 to 1.
class ProgressBar : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);
    float Value() const { return _value; }
    virtual void SetValue(float value);
    void OnCreate() override;

protected:
    virtual void Show();
    Rect _track;  // of the full bar, in the units of the host; known from the creation on

private:
    float _value = 0;
};

// A progress bar that a finger sets; its child "Thumb" marks the value.
class Slider final : public ProgressBar, public Touchable, public Draggable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<float> changed;
    void SetValue(float value) override { Set(value); }
    void Set(float value, Tell tell = Tell::Nobody);
    void OnPress(bool pressed) override;
    bool WantsDrag(vec2) const override { return true; }
    void OnDrag(vec2 move) override;

private:
    void Show() override;
    void FollowPointer();
    std::string _change;
    int _steps = 0;  // how many values it can take; 0: all
};

// A line of text that a person types; its child "Label" shows it, from one end of the field to the other.
class InputField final : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<InputField&> submitted;  // by the Return key, which nobody else sees then
    const std::string& Text() const { return _text; }
    void SetText(std::string text);
    bool HasFocus() const { return Pointer::Current().Focus() == this; }
    void SetFocus(bool focus);
    void OnCreate() override;
    void OnClick() override;
    void OnDisable() override { SetFocus(false); }

private:
    friend class Pointer;
    void Write(engine::Input& input);  // every frame while it has the focus
    void Insert(std::string_view text);
    void KeepComposed();
    void Show();
    void ShowMarks(Label& label);
    float WidthOf(std::size_t from, std::size_t to) const;

    std::string _text, _hint, _submit;   // _hint: the key of what stands in the empty field
    std::u32string _letters;             // the same text
    std::size_t _caret = 0, _first = 0;  // _first: the first letter that is in sight
    std::size_t _composed = 0;           // so many letters before the caret are still being composed
    engine::Ref<Widget> _mark, _line;    // show where the caret is, and what is being composed
    float _letterSize = 0;
    int _most = 0;  // 16-bit units; 0: any number
    bool _secret = false;
};

// One of many, chosen from a list that opens below it. Its child "Label" shows the choice.
class PopupList final : public Button {
public:
    static void Describe(engine::ClassInfo& as);
    static PopupList* Current();  // the one whose handlers are running

    engine::Handlers<> changed;
    void ClearItems();
    void AddItem(std::string text, std::string data = "");
    int ItemCount() const { return static_cast<int>(_items.size()); }
    const std::string& ItemText(int index) const { return _items.at(static_cast<std::size_t>(index)).text; }
    const std::string& ItemData(int index) const { return _items.at(static_cast<std::size_t>(index)).data; }
    int Index() const { return _index; }  // of the shown item: the first until another is chosen; -1 without items
    const std::string& Value() const;     // its text
    const std::string& Data() const;
    // The first item of that text. The handlers run before this returns, even when nothing changes. A text that is not
    // in the list changes nothing and tells nobody.
    void SetValue(std::string_view text);
    void SetIndex(int index);
    void OnCreate() override;
    void OnClick() override;
    void OnDisable() override;

private:
    struct Item {
        std::string text, data;
    };
    void Open();
    void AddRow(Grid& grid, int index, float wider);
    void Close();
    void Show();
    std::string _change;
    std::vector<Item> _items;
    int _index = -1;
    engine::Ref<engine::Object> _list;
};

// Shows a localized text on the label beside it.
class LocalizedText final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);
    void SetKey(std::string key);
};

}  // namespace ui
