#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Value.h"
#include "engine/scene/ClassInfo.h"
#include "engine/scene/Component.h"

namespace engine {

class Scene;

// Render layers that the code knows by number; others may be used freely up to 31.
namespace layers {
constexpr int Default = 0, UI = 5, UI3D = 8, Tile = 30;
int ByName(std::string_view name);  // "Default", "UI", "UI-3D", "Tile"; -1 for any other
}  // namespace layers

// A node of the scene: a name, a place relative to its parent, children in order, and components.
class Object final : public Target {
public:
    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    int Layer() const { return _layer; }
    void SetLayer(int layer) { _layer = layer; }
    const std::string& Tag() const { return _tag; }
    std::string Path() const;  // "UI Root/AlertPopup(Clone)/Background", for logs and recorded touches

    // The tree. Inactive children are found like any others; destroyed ones are gone at once.
    Object* Parent() const;
    const std::vector<std::unique_ptr<Object>>& Children() const { return _children; }
    int ChildCount() const { return static_cast<int>(_children.size()); }
    Object* Child(int index) const;
    Object* Find(std::string_view path) const;       // by a chain of child names: "Background/Label"
    Object* FindBelow(std::string_view name) const;  // at any depth, branch after branch
    template <class T>
    T* Find(std::string_view path) const;  // the component on the object there; none when either is missing
    // The same for what must be there. Raises std::runtime_error with the path when it isn't, which ends the hook or
    // handler that asked, not the game.
    template <class T = Object>
    T& Part(std::string_view path) const;
    bool IsInside(const Object& ancestor) const;  // the ancestor itself counts
    Object& AddChild(std::string name);
    void SetParent(Object* parent);         // keeps the local place; none: a root of the scene
    void SetParentInPlace(Object* parent);  // keeps the place in the world

    // An object works while it and all its ancestors are active.
    bool Active() const { return _active; }  // its own switch
    bool ActiveInScene() const { return _live; }
    void SetActive(bool active);
    // Gone at once for everybody who looks; its last hooks run, and its memory ends, with the frame.
    void Destroy();
    bool Destroyed() const { return _destroyed; }
    void DestroyChildren();

    // Components. T may be a base class or an interface.
    template <class T>
    T& Add();
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInParents() const;  // this object first
    template <class T>
    T* GetInChildren(bool inactiveToo = true) const;  // this object first, depth first
    template <class T>
    std::vector<T*> GetAllInChildren(bool inactiveToo = true) const;
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    // Calls the method of that name on the components that have one. False when none has.
    bool Send(std::string_view method, const Value& argument = {});
    // The same for the nearest object from here upwards that has one: how widgets reach the screen that they are on.
    bool SendUp(std::string_view method, const Value& argument = {});

    // Place and size, relative to the parent and in the world.
    const vec3& LocalPosition() const { return _position; }
    const quat& LocalRotation() const { return _rotation; }
    vec3 LocalAngles() const { return ToAngles(_rotation); }
    const vec3& LocalScale() const { return _scale; }
    void SetLocalPosition(vec3 position);
    void SetLocalRotation(quat rotation);
    void SetLocalAngles(vec3 degrees) { SetLocalRotation(FromAngles(degrees)); }
    void SetLocalScale(vec3 scale);
    void SetLocalScale(float scale) { SetLocalScale(vec3(scale)); }
    vec3 Position() const { return vec3(ToWorld()[3]); }
    quat Rotation() const;
    void SetPosition(vec3 position);
    void SetRotation(quat rotation);
    const mat4& ToWorld() const;
    vec3 Forward() const { return Rotation() * vec3(0, 0, 1); }
    vec3 Right() const { return Rotation() * vec3(1, 0, 0); }
    vec3 Up() const { return Rotation() * vec3(0, 1, 0); }
    void LookAt(vec3 point, vec3 up = {0, 1, 0});

    ~Object() override;

private:
    friend class Component;
    friend class Scene;
    friend class Template;

    Object(Scene& scene, std::string name);
    Component& Adopt(std::unique_ptr<Component> component, const ClassInfo& info);
    void Attach(std::unique_ptr<Object> child, std::size_t index);
    std::unique_ptr<Object> Detach(Object& child);
    void MoveTo(Object& parent);
    void UpdateLive();
    void MarkDestroyed();
    [[noreturn]] void MissesPart(std::string_view path) const;
    vec3 WorldScale() const;
    void Moved();  // this object's place in the world, and that of everything below it, must be worked out anew

    Scene* _scene;
    Object* _parent = nullptr;
    std::string _name, _tag;
    std::vector<std::unique_ptr<Object>> _children;
    std::vector<std::unique_ptr<Component>> _components;
    vec3 _position{0}, _scale{1};
    quat _rotation{1, 0, 0, 0};
    mutable mat4 _toWorld{1};
    mutable bool _placed = false;  // _toWorld holds
    int _layer = 0;
    bool _active = true, _live = false, _destroyed = false;
    bool _hidden = false;  // created with its parent although inactive
};

template <class T>
T& Object::Add() {
    return static_cast<T&>(Adopt(std::make_unique<T>(), ClassInfo::Of<T>()));
}

template <class T>
T* Object::Get() const {
    for (const auto& component : _components)
        if (auto* found = dynamic_cast<T*>(component.get())) return found;
    return nullptr;
}

template <class T>
T* Object::Find(std::string_view path) const {
    const Object* node = Find(path);
    return node ? node->Get<T>() : nullptr;
}

template <class T>
T& Object::Part(std::string_view path) const {
    T* part;
    if constexpr (std::is_same_v<T, Object>)
        part = Find(path);
    else
        part = Find<T>(path);
    if (!part) MissesPart(path);
    return *part;
}

template <class T>
T* Component::Find(std::string_view path) const {
    return _host->Find<T>(path);
}

template <class T>
T& Component::Part(std::string_view path) const {
    return _host->Part<T>(path);
}

template <class T>
T* Object::GetInParents() const {
    for (const Object* node = this; node; node = node->Parent())
        if (auto* found = node->Get<T>()) return found;
    return nullptr;
}

template <class T>
T* Object::GetInChildren(bool inactiveToo) const {
    if (auto* found = Get<T>()) return found;
    for (const auto& child : _children)
        if (inactiveToo || child->Active())
            if (auto* found = child->template GetInChildren<T>(inactiveToo)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> Object::GetAllInChildren(bool inactiveToo) const {
    std::vector<T*> all;
    const auto collect = [&](const auto& self, const Object& node) -> void {
        for (const auto& component : node._components)
            if (auto* found = dynamic_cast<T*>(component.get())) all.push_back(found);
        for (const auto& child : node._children)
            if (inactiveToo || child->Active()) self(self, *child);
    };
    collect(collect, *this);
    return all;
}

// Switches what may be missing.
inline void Show(Object* object, bool show) {
    if (object) object->SetActive(show);
}

template <class T>
T* detail::ComponentOf(Object* object) {
    return object ? object->Get<T>() : nullptr;
}

}  // namespace engine
