#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Parse.h"
#include "engine/base/Ref.h"
#include "engine/base/Value.h"
#include "engine/scene/Component.h"

namespace pugi {
class xml_node;
}

namespace engine {

class Object;

namespace detail {

template <class V>
struct RefTarget : std::false_type {};
template <class T>
struct RefTarget<Ref<T>> : std::true_type {
    using type = T;
};

template <class T>
T* ComponentOf(Object* object);  // in Object.h

template <class A>
A ArgumentFrom(const Value& value) {
    using V = std::remove_cvref_t<A>;
    if constexpr (std::is_same_v<V, Object>) {
        return *std::get<Object*>(value);
    } else if constexpr (std::is_arithmetic_v<V>) {
        return std::visit(
            [](const auto& held) -> V {
                using H = std::remove_cvref_t<decltype(held)>;
                if constexpr (std::is_arithmetic_v<H>)
                    return static_cast<V>(held);
                else
                    throw std::bad_variant_access();
            },
            value);
    } else {
        return std::get<V>(value);
    }
}

}  // namespace detail

// What templates and messages can reach of a component class by name. A class that offers something has
//
//     static void Describe(engine::ClassInfo& as);
//
// which names its fields and methods (after calling its base's), and is registered once, beside its code:
//
//     REGISTER_COMPONENT(RepeatButton);
class ClassInfo {
public:
    template <class T>
    static const ClassInfo& Of();
    static const ClassInfo* ByName(std::string_view name);
    // The class whose objects, or whose component, an element of this name makes.
    static const ClassInfo* ByElement(std::string_view element);

    // A value that a template sets: a member, or a setter with one argument. A Ref is given as a path from the
    // component's object: "Background/Icon", "..", "../Other"; "/" starts at the root of the template.
    template <class C, class V>
    ClassInfo& Field(std::string name, V C::*member);
    template <class C, class A>
    ClassInfo& Field(std::string name, void (C::*setter)(A));
    // Something that can be called by name with no or one argument.
    template <class C, class R, class... A>
    ClassInfo& Method(std::string name, R (C::*method)(A...));
    // What stands inside the component's element; read once, shared by all instances. What is wrong with it is left
    // out, and told with its place.
    using Complain = std::function<void(const pugi::xml_node& element, const std::string& what)>;
    template <class C, class D>
    ClassInfo& Content(std::shared_ptr<const D> (*read)(const pugi::xml_node&, const Complain&),
                       void (C::*set)(std::shared_ptr<const D>));

    // <name .../> in a template is a child object with this component and those that go with it.
    ClassInfo& Element(std::string name, std::vector<std::string> companions = {});
    // <name .../> in a template is this component, on the object around it.
    ClassInfo& Inline(std::string name);

    using Setter = std::function<void(Component&)>;
    struct FieldInfo {
        std::function<Setter(std::string_view text)> parse;
        bool reference = false;  // set once the whole template stands
    };
    using Invoke = std::function<void(Component&, const Value&)>;

    std::string name;
    std::map<std::string, FieldInfo, std::less<>> fields;
    std::map<std::string, Invoke, std::less<>> methods;
    std::function<Setter(const pugi::xml_node&, const Complain&)> content;
    std::vector<std::string> elements, companions;
    bool isInline = false;
    std::unique_ptr<Component> (*make)() = nullptr;
    bool hasFrame = false, hasStep = false;

private:
    template <class T>
    friend class Registered;
    static void Register(ClassInfo& info, std::string name);
    static Object* Resolve(Component& from, std::string_view path);
    template <class T>
    static ClassInfo& Mutable();
};

template <class T>
class Registered {
public:
    explicit Registered(std::string name) { ClassInfo::Register(ClassInfo::Mutable<T>(), std::move(name)); }
};
#define REGISTER_COMPONENT(Class) const engine::Registered<Class> registered##Class(#Class)

template <class T>
ClassInfo& ClassInfo::Mutable() {
    static ClassInfo info = [] {
        ClassInfo made;
        if constexpr (std::is_default_constructible_v<T>) {
            made.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
        }
        // A hook that T or a base overrides is either of another type than Component's or, being private, out of reach.
        constexpr bool plainFrame = requires { requires std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>; };
        constexpr bool plainStep = requires { requires std::is_same_v<decltype(&T::OnStep), void (Component::*)()>; };
        made.hasFrame = !plainFrame;
        made.hasStep = !plainStep;
        if constexpr (requires { T::Describe(made); }) T::Describe(made);
        return made;
    }();
    return info;
}

template <class T>
const ClassInfo& ClassInfo::Of() {
    return Mutable<T>();
}

template <class C, class V>
ClassInfo& ClassInfo::Field(std::string field, V C::*member) {
    if constexpr (detail::RefTarget<V>::value) {
        using T = typename detail::RefTarget<V>::type;
        fields[field] = {[member](std::string_view text) -> Setter {
                             return [member, path = std::string(text)](Component& component) {
                                 Object* target = Resolve(component, path);
                                 if constexpr (std::is_same_v<T, Object>) {
                                     static_cast<C&>(component).*member = target;
                                 } else {
                                     static_cast<C&>(component).*member = detail::ComponentOf<T>(target);
                                 }
                             };
                         },
                         true};
    } else {
        fields[field] = {[member](std::string_view text) -> Setter {
            return [member, value = ParseValue<V>(text)](Component& component) {
                static_cast<C&>(component).*member = value;
            };
        }};
    }
    return *this;
}

template <class C, class A>
ClassInfo& ClassInfo::Field(std::string field, void (C::*setter)(A)) {
    using V = std::conditional_t<std::is_same_v<std::remove_cvref_t<A>, std::string_view>, std::string,
                                 std::remove_cvref_t<A>>;
    fields[field] = {[setter](std::string_view text) -> Setter {
        return [setter, value = ParseValue<V>(text)](Component& component) {
            (static_cast<C&>(component).*setter)(value);
        };
    }};
    return *this;
}

template <class C, class R, class... A>
ClassInfo& ClassInfo::Method(std::string method, R (C::*function)(A...)) {
    static_assert(sizeof...(A) <= 1, "a method that is called by name takes at most one argument");
    methods[method] = [function](Component& component, const Value& argument) {
        (static_cast<C&>(component).*function)(detail::ArgumentFrom<A>(argument)...);
    };
    return *this;
}

template <class C, class D>
ClassInfo& ClassInfo::Content(std::shared_ptr<const D> (*read)(const pugi::xml_node&, const Complain&),
                              void (C::*set)(std::shared_ptr<const D>)) {
    content = [read, set](const pugi::xml_node& element, const Complain& complain) -> Setter {
        return [set, data = read(element, complain)](Component& component) { (static_cast<C&>(component).*set)(data); };
    };
    return *this;
}

}  // namespace engine
