#pragma once

#include <functional>
#include <optional>
#include <utility>

#include "engine/scene/Component.h"

namespace engine {

class DeferredBase {
public:
    // Shows it now. Only a screen whose start must do more after its set-up calls this, from its OnStart.
    void Show();

protected:
    DeferredBase(Component& owner, std::function<void()> show)
        : _owner(owner), _show(std::move(show)), _next(std::exchange(owner._deferred, this)) {}
    void Changed();  // shows it, or lets it wait for the start of the component

private:
    friend class Scene;
    Component& _owner;
    std::function<void()> _show;
    DeferredBase* _next;
    bool _waiting = false;
};

// What a screen was set up with. Screens are often set up before they have started: then it waits, and is shown right
// after the screen's OnStart; later it is shown at once.
//
//     void Setup(Options options) { _options = std::move(options); }
//     engine::Deferred<Options> _options{this, &AlertPopup::Show};
template <class T>
class Deferred final : public DeferredBase {
public:
    template <class C>
    Deferred(C* owner, void (C::*show)()) : DeferredBase(*owner, [owner, show] { (owner->*show)(); }) {}

    Deferred& operator=(T value) {
        _value = std::move(value);
        Changed();
        return *this;
    }
    explicit operator bool() const { return _value.has_value(); }
    const T& operator*() const { return *_value; }
    const T* operator->() const { return &*_value; }

private:
    std::optional<T> _value;
};

}  // namespace engine
