#pragma once

#include <string>
#include <vector>

#include "engine/base/Handler.h"
#include "engine/ui/Label.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Sprite.h"

namespace ui {

// Setting a toggle or a slider from code tells its handlers only when the caller asks for it.
enum class Tell { Nobody, Handlers };

// On or off; of those with one group number on a screen, one is on. Its child "Checked" shows while it is on.
class Toggle final : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<bool> changed;
    bool Value() const { return _value; }
    void Set(bool value, Tell tell = Tell::Nobody);
    void OnStart() override;
    void OnClick() override;

private:
    void SetStart(bool value) { _value = value; }
    void Show();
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
    void OnStart() override;

protected:
    virtual void Show();
    float _value = 0;
};

// A progress bar that a finger sets; its child "Thumb" marks the value.
class Slider final : public ProgressBar, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<float> changed;
    void SetValue(float value) override { Set(value); }
    void Set(float value, Tell tell = Tell::Nobody);
    void OnPress(bool pressed) override;
    void OnDrag(vec2 move) override;

private:
    void Show() override;
    void FollowPointer();
    std::string _change;
    int _steps = 0;  // how many values it can take; 0: all
};

// A line of text that a person types; its child "Label" shows it.
class InputField final : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    engine::Handlers<InputField&> submitted;
    const std::string& Text() const { return _text; }
    void SetText(std::string text);
    bool HasFocus() const;
    void SetFocus(bool focus);
    void OnClick() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void Show();
    std::string _text, _hint, _submit;
    int _most = 0;  // characters, in 16-bit units; 0: any number
    bool _secret = false;
    double _focusedAt = 0;
};

// One of many, chosen from a list that opens below it.
class PopupList final : public engine::Component, public Touchable {
public:
    static void Describe(engine::ClassInfo& as);
    static PopupList* Current();  // the one whose handlers are running

    engine::Handlers<> changed;
    void ClearItems();
    void AddItem(std::string text, std::string data = "");
    int ItemCount() const { return static_cast<int>(_items.size()); }
    const std::string& ItemText(int index) const { return _items.at(index).text; }
    int Index() const { return _index; }  // of the shown item: the first until another is chosen; -1 without items
    const std::string& Value() const;     // its text
    const std::string& Data() const;
    // The first item of that text. The handlers run before this returns, even when nothing changes.
    void SetValue(std::string_view text);
    void SetIndex(int index);
    void OnStart() override;
    void OnClick() override;
    void OnDisable() override;

private:
    struct Item {
        std::string text, data;
    };
    void Open();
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
    void OnStart() override;

private:
    std::string _key;
};

}  // namespace ui
