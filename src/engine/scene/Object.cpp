/*
 * Keeps the tree of the scene: who owns whom, who is live, who is destroyed, and where things
 * stand in the world. Parents own their children, so a move takes an object out with Detach and
 * puts it in with Attach, which then brings its place and its live state up to date. Setters only
 * mark world matrices as stale, and ToWorld rebuilds them when asked. Waking, sleeping and the
 * keeping of dead objects are left to the Scene.
 */
#include "engine/scene/Object.h"

#include <algorithm>
#include <stdexcept>

#include "engine/scene/Scene.h"

namespace engine {

int layers::ByName(std::string_view name) {
    if (name == "Default") return Default;
    if (name == "UI") return UI;
    if (name == "UI-3D") return UI3D;
    if (name == "Tile") return Tile;
    return -1;
}

Object::Object(Scene& scene, std::string name) : _scene(&scene), _name(std::move(name)) {}
Object::~Object() = default;

std::string Object::Path() const {
    const Object* parent = Parent();
    return parent ? parent->Path() + "/" + _name : _name;
}

// The tree

Object* Object::Parent() const {
    return _parent != _scene->_root.get() ? _parent : nullptr;  // above the roots stands one that nobody sees
}

Object* Object::Child(int index) const { return index >= 0 && index < ChildCount() ? _children[index].get() : nullptr; }

Object* Object::Find(std::string_view path) const {
    const std::string_view name = path.substr(0, path.find('/'));
    for (const auto& child : _children) {
        if (child->_name != name) continue;
        if (name.size() == path.size()) return child.get();
        // Siblings may share a name: if the first "Background" has no "Title" below it, the search
        // for "Background/Title" goes on with the next one.
        if (Object* found = child->Find(path.substr(name.size() + 1))) return found;
    }
    return nullptr;
}

Object* Object::FindBelow(std::string_view name) const {
    for (const auto& child : _children) {
        if (child->_name == name) return child.get();
        // A whole branch is searched before the next sibling, so a deep match in the first branch
        // wins over a direct child further on.
        if (Object* found = child->FindBelow(name)) return found;
    }
    return nullptr;
}

void Object::MissesPart(std::string_view path) const {
    throw std::runtime_error(Path() + " has no such part at \"" + std::string(path) + "\"");
}

bool Object::IsInside(const Object& ancestor) const {
    const Object* node = this;
    while (node && node != &ancestor) node = node->_parent;
    return node != nullptr;
}

Object& Object::AddChild(std::string name) { return _scene->Create(std::move(name), this); }

void Object::SetParent(Object* parent) { MoveTo(parent ? *parent : *_scene->_root); }

void Object::SetParentInPlace(Object* parent) {
    // The place in the world must be read before the move, since afterwards it would be worked out
    // from the new parent.
    const vec3 position = Position(), scale = WorldScale();
    const quat rotation = Rotation();
    SetParent(parent);
    SetPosition(position);
    SetRotation(rotation);
    // A world scale of 2 below a parent of 4 becomes 0.5. Where the parent's scale is 0 nothing
    // can make up for it, and the local scale stays.
    const vec3 above = _parent->WorldScale();
    for (int axis = 0; axis < 3; ++axis)
        if (above[axis] != 0) _scale[axis] = scale[axis] / above[axis];
    Moved();
}

void Object::MoveTo(Object& parent) {
    // A parent inside this object would close a loop cut off from the tree. As the new parent also
    // differs from the old, Detach can't change the child count passed to Attach, whichever
    // argument is evaluated first.
    if (_destroyed || &parent == _parent || parent.IsInside(*this)) return;
    if (parent._destroyed)
        Destroy();
    else
        parent.Attach(_parent->Detach(*this), parent._children.size());
}

void Object::Attach(std::unique_ptr<Object> child, std::size_t index) {
    Object& object = *child;
    // The link comes first, because Moved and UpdateLive below work from the parent, and waking
    // may run hooks that look at the tree.
    object._parent = this;
    ++_scene->_treeVersion;
    _children.insert(_children.begin() + index, std::move(child));
    object.Moved();
    if (_destroyed)
        object.MarkDestroyed();
    else
        object.UpdateLive();
}

// The child must be a direct one, as the search result is used unchecked. The caller becomes the
// owner, and dropping the result would delete the whole branch.
std::unique_ptr<Object> Object::Detach(Object& child) {
    const auto at = std::find_if(_children.begin(), _children.end(), [&](const auto& c) { return c.get() == &child; });
    std::unique_ptr<Object> owned = std::move(*at);
    _children.erase(at);
    ++_scene->_treeVersion;
    return owned;
}

void Object::SetActive(bool active) {
    if (_active == active || _destroyed) return;
    _active = active;
    UpdateLive();
}

void Object::UpdateLive() {
    // Under a parent that isn't live, switching an object on changes only its own flag; it stays
    // asleep until the parent wakes.
    const bool live = _active && _parent && _parent->_live;
    if (live && !_live)
        _scene->Wake(*this);
    else if (!live && _live)
        _scene->Sleep(*this);
    else if (_hidden && _parent && _parent->_live)
        _scene->Wake(*this);
}

void Object::Destroy() {
    if (_destroyed || !_parent) return;
    MarkDestroyed();
    // The scene takes over the memory, so a method of this very object can call Destroy and still
    // return.
    _scene->_deadObjects.push_back(_parent->Detach(*this));
}

void Object::MarkDestroyed() {
    _destroyed = true;
    Vanish();
    for (const auto& component : _components) {
        component->_destroyed = true;
        component->Vanish();
    }
    for (const auto& child : _children) child->MarkDestroyed();
}

void Object::DestroyChildren() {
    // Without this the loop would never end: children of a destroyed object are marked but still
    // listed, and their Destroy returns without detaching them.
    if (_destroyed) return;  // they have gone with it
    while (!_children.empty()) _children.front()->Destroy();
}

// Components

Component& Object::Adopt(std::unique_ptr<Component> owned, const ClassInfo& info) {
    Component& component = *owned;
    // Host and class must be set before waking, which may run hooks that use them.
    component._host = this;
    component._class = &info;
    _components.push_back(std::move(owned));
    if (_destroyed) {
        component._destroyed = true;
        component.Vanish();
    } else if (_live) {
        _scene->WakeComponent(component);
    }
    return component;
}

bool Object::Send(std::string_view method, const Value& argument) {
    bool sent = false;
    Scene::Gathering receivers(*_scene);
    receivers.Add(*this);
    receivers.Each([&](Component& component) {
        const auto found = component._class->methods.find(method);
        // Asked right before each call, since an earlier receiver may have destroyed a later one.
        if (component._destroyed || found == component._class->methods.end()) return;
        found->second(component, argument);
        sent = true;
    });
    return sent;
}

bool Object::SendUp(std::string_view method, const Value& argument) {
    for (Object* node = this; node; node = node->Parent())
        if (node->Send(method, argument)) return true;
    return false;
}

// Place and size

void Object::SetLocalPosition(vec3 position) {
    if (position == _position) return;
    _position = position;
    Moved();
}

void Object::SetLocalRotation(quat rotation) {
    if (rotation == _rotation) return;
    _rotation = rotation;
    Moved();
}

void Object::SetLocalScale(vec3 scale) {
    if (scale == _scale) return;
    _scale = scale;
    Moved();
}

void Object::Moved() {
    if (!_placed) return;  // then nothing below it is placed either
    _placed = false;
    for (const auto& child : _children) child->Moved();
}

const mat4& Object::ToWorld() const {
    // The parent's matrix is brought up to date first, so a placed object never has a stale one
    // above it. Moved can therefore stop at the first stale object.
    if (!_placed) {
        mat4 local = glm::mat4_cast(_rotation);
        local[0] *= _scale.x;
        local[1] *= _scale.y;
        local[2] *= _scale.z;
        local[3] = vec4(_position, 1);
        _toWorld = _parent ? _parent->ToWorld() * local : local;
        _placed = true;
    }
    return _toWorld;
}

quat Object::Rotation() const { return _parent ? _parent->Rotation() * _rotation : _rotation; }

vec3 Object::WorldScale() const { return _parent ? _parent->WorldScale() * _scale : _scale; }

void Object::SetPosition(vec3 position) {
    const mat4 space = _parent ? _parent->ToWorld() : mat4(1);
    if (glm::determinant(space) == 0) return;  // below a parent shrunk to nothing every place is the same
    // Undoes the parent's transform: below a parent at x 5 with scale 2, a world x of 9 becomes a
    // local x of 2.
    SetLocalPosition(vec3(glm::inverse(space) * vec4(position, 1)));
}

void Object::SetRotation(quat rotation) {
    SetLocalRotation(_parent ? glm::inverse(_parent->Rotation()) * rotation : rotation);
}

void Object::LookAt(vec3 point, vec3 up) {
    // From the point itself there is no direction to look in, so the rotation stays.
    if (point != Position()) SetRotation(LookRotation(point - Position(), up));
}

}  // namespace engine
