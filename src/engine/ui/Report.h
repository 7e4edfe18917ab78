#pragma once

#include <string>

#include "engine/base/Handler.h"
#include "engine/base/Log.h"
#include "engine/scene/Object.h"

namespace ui {

// Tells what happened to a widget: first the handlers that code has added, then the method that its template names, on
// the nearest object from the widget upwards that has it. What fails is logged and ends alone.
template <class... Args>
void Report(engine::Component& widget, const engine::Handlers<Args...>& handlers, const std::string& method,
            const engine::Value& argument, std::type_identity_t<Args>... args) {
    engine::Object& host = widget.Host();
    handlers.Each(
        [&](const auto& handler) { engine::log::Guarded(host.Path() + ": handler", [&] { handler(args...); }); });
    if (method.empty() || host.Destroyed()) return;
    engine::log::Guarded(host.Path() + ": " + method, [&] {
        if (!host.SendUp(method, argument))
            engine::log::Warning(host.Path() + ": nobody above has the method " + method);
    });
}

}  // namespace ui
