/*
 * Keeps the tree of objects and calls their components' hooks in a fixed order: create, enable,
 * start, then step and frame, and at the end disable and destroy. Waking and sleeping first mark
 * which objects are live, then gather the components and then call the hooks, because a hook may
 * change the tree. EnableComponent puts a component on the start and walk lists. These hold bare
 * pointers, so SweepWalks must drop what has stopped running before Bury frees it. An exception
 * from a hook is logged and goes no further.
 */
#include "engine/scene/Scene.h"

#include <algorithm>

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/scene/Deferred.h"
#include "engine/scene/Template.h"

namespace engine {

namespace {

// What fails ends alone; the game goes on.
template <class Work>
void Guard(const Component& component, const char* name, Work&& work) {
    try {
        work();
    } catch (...) {
        log::Failure(component.Host().Path() + ": " + name);
    }
}

void Call(Component& component, void (Component::*hook)(), const char* name) {
    Guard(component, name, [&] { (component.*hook)(); });
}

}  // namespace

// Component

Object* Component::Find(std::string_view path) const { return _host->Find(path); }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled || _destroyed) return;
    _enabled = enabled;
    if (!_host->_live) return;
    if (enabled)
        _host->_scene->WakeComponent(*this);
    else
        _host->_scene->SleepComponent(*this);
}

void Component::Destroy() {
    if (_destroyed) return;
    _destroyed = true;
    Vanish();
    auto& siblings = _host->_components;
    const auto at = std::find_if(siblings.begin(), siblings.end(), [&](const auto& c) { return c.get() == this; });
    // Moved rather than freed, since a hook of this very component may be running; its address
    // stays good until Bury.
    _host->_scene->_deadComponents.push_back(std::move(*at));
    siblings.erase(at);
}

RoutineId Component::Run(Routine routine) {
    if (_destroyed) return 0;
    if (!_enabled || !_host->_live) {
        log::Warning(_host->Path() + ": a routine can't run while it is switched off");
        return 0;
    }
    // Set before the start: Start runs the routine up to its first wait at once, and if that
    // switches the component off, SleepComponent needs the flag to stop it.
    _hasRoutines = true;
    return Runtime::Current().Single<Routines>().Start(*this, std::move(routine));
}

void Component::Stop(RoutineId routine) { Runtime::Current().Single<Routines>().Stop(routine); }

void DeferredBase::Changed() {
    // Before the start it just leaves a mark, so ten changes end in one call of _show when
    // StartPending comes by.
    _waiting = true;
    if (_owner.Started()) Show();
}

void DeferredBase::Show() {
    if (!std::exchange(_waiting, false)) return;
    _show();
}

// Scene

Scene& Scene::Current() { return Runtime::Current().Single<Scene>(); }

Scene::Scene() : _root(new Object(*this, "")) { _root->_live = true; }
Scene::~Scene() = default;

Object& Scene::Create(std::string name, Object* parent) {
    std::unique_ptr<Object> made(new Object(*this, std::move(name)));
    Object& object = *made;
    Object& under = parent ? *parent : *_root;
    object._layer = under._layer;
    under.Attach(std::move(made), under._children.size());
    return object;
}

Object* Scene::Instantiate(const Template* source, Object* parent) {
    if (!source) return nullptr;
    Object& under = parent ? *parent : *_root;
    std::unique_ptr<Object> made = source->Build(*this, under._layer);
    Object& object = *made;
    under.Attach(std::move(made), under._children.size());
    return &object;
}

// Depth first, a parent before its children. For "a/b" it looks for an "a" in which Find knows a
// "b"; an "a" without one doesn't end the search, which goes on below it and then beside it.
Object* Scene::FindFirst(std::string_view path, bool inactiveToo) const {
    const std::string_view name = path.substr(0, path.find('/'));
    const std::string_view rest = name.size() < path.size() ? path.substr(name.size() + 1) : std::string_view{};
    const auto search = [&](const auto& self, const Object& node) -> Object* {
        for (const auto& child : node._children) {
            if (!inactiveToo && !child->_active) continue;
            if (child->_name == name) {
                Object* found = rest.empty() ? child.get() : child->Find(rest);
                if (found && (inactiveToo || found->_live)) return found;
            }
            if (Object* found = self(self, *child)) return found;
        }
        return nullptr;
    };
    return search(search, *_root);
}

void Scene::Keep(Object& object) { _kept.push_back(&object); }

void Scene::Clear() {
    std::vector<Object*> ending;
    for (const auto& root : _root->_children) {
        const auto holds = [&](const Object* kept) { return kept && kept->IsInside(*root); };
        if (std::none_of(_kept.begin(), _kept.end(), holds)) ending.push_back(root.get());
    }
    for (Object* root : ending) root->Destroy();
}

// Waking and sleeping

void Scene::Gathering::Add(const Object& object) {
    for (const auto& component : object._components) _all.push_back(component.get());
}

void Scene::Gathering::AddTree(const Object& object) {
    Add(object);
    for (const auto& child : object._children) AddTree(*child);
}

// A hidden child is gathered although it isn't active. Wake doesn't mark it live, so its
// components get their OnCreate now, but no OnEnable until it is live.
void Scene::Gathering::AddForWaking(const Object& object) {
    for (const auto& child : object._children)
        if (child->_active || child->_hidden) AddForWaking(*child);
    Add(object);
}

// Works in three rounds over the tree: live marks, OnCreate, OnEnable. With a child C under P the
// calls are C create, P create, C enable, P enable, so an OnEnable finds its neighbours created.
// The parent isn't checked, so call it only under a live one.
void Scene::Wake(Object& object) {
    ++_treeVersion;
    const auto mark = [](const auto& self, Object& node) -> void {
        node._live = true;
        for (const auto& child : node._children)
            if (child->_active) self(self, *child);
    };
    if (object._active) mark(mark, object);

    Gathering waking(*this);
    waking.AddForWaking(object);
    waking.Each([&](Component& component) { CreateComponent(component); });
    waking.Each([&](Component& component) { EnableComponent(component); });
}

void Scene::Sleep(Object& object) {
    ++_treeVersion;
    const auto mark = [](const auto& self, Object& node) -> void {
        node._live = false;
        for (const auto& child : node._children)
            if (child->_live) self(self, *child);
    };
    mark(mark, object);

    Gathering falling(*this);
    falling.AddTree(object);
    falling.Each([&](Component& component) {
        if (!component._host->_live) SleepComponent(component);  // a hook before it may have switched it on again
    });
}

void Scene::WakeComponent(Component& component) {
    ++_treeVersion;
    CreateComponent(component);
    EnableComponent(component);
}

void Scene::CreateComponent(Component& component) {
    // _enabled isn't asked, so a component that is switched off still gets its OnCreate when its
    // object wakes, and just once.
    if (component._created || component._destroyed) return;
    component._created = true;
    Call(component, &Component::OnCreate, "OnCreate");
}

void Scene::EnableComponent(Component& component) {
    if (component._running || component._destroyed || !component._enabled || !component._host->_live) return;
    component._running = true;
    // May list it twice, if it is switched off and on before its start; StartPending then skips
    // the second entry by _started. The walks below need flags of their own, since a double entry
    // there would run a hook twice.
    if (!component._started) _toStart.push_back(&component);
    if (component._class->hasFrame && !component._inFrameWalk) {
        component._inFrameWalk = true;
        _frameWalk.push_back(&component);
    }
    if (component._class->hasStep && !component._inStepWalk) {
        component._inStepWalk = true;
        _stepWalk.push_back(&component);
    }
    Call(component, &Component::OnEnable, "OnEnable");
}

void Scene::SleepComponent(Component& component) {
    // Comes before the test of _running, because a routine begun in OnCreate belongs to a
    // component that doesn't run yet.
    if (component._hasRoutines) Runtime::Current().Single<Routines>().StopAll(component);
    if (!component._running) return;
    ++_treeVersion;
    component._running = false;
    _walksChanged = true;
    Call(component, &Component::OnDisable, "OnDisable");
}

// The frame

void Scene::StartPending() {
    for (std::size_t i = 0; i < _toStart.size(); ++i) {  // starts may make more objects: they start here too
        Component& component = *_toStart[i];
        if (!component._running || component._started || component._destroyed) continue;
        component._started = true;
        Call(component, &Component::OnStart, "OnStart");
        const auto show = [&](const auto& self, DeferredBase* setup) -> void {
            if (!setup) return;
            self(self, setup->_next);  // in the order in which the class declares them
            Guard(component, "set-up", [&] { setup->Show(); });
        };
        show(show, component._deferred);
    }
    _toStart.clear();
}

void Scene::Steps() {
    // The count is taken once: what joins during the walk has its first turn in the next one. An
    // index, unlike an iterator, survives the growth of the list.
    for (std::size_t i = 0, count = _stepWalk.size(); i < count; ++i) {
        Component& component = *_stepWalk[i];
        if (component._running && component._started && !component._destroyed)
            Call(component, &Component::OnStep, "OnStep");
    }
}

void Scene::Frame() {
    StartPending();
    for (std::size_t i = 0, count = _frameWalk.size(); i < count; ++i) {
        Component& component = *_frameWalk[i];
        if (component._running && component._started && !component._destroyed)
            Call(component, &Component::OnFrame, "OnFrame");
    }
}

void Scene::SweepWalks() {
    if (!std::exchange(_walksChanged, false)) return;
    // The assignment yields false, so the second half is true for whatever has stopped: it lowers
    // the flag and lets the entry go, and EnableComponent can list it again.
    std::erase_if(_frameWalk, [](Component* c) { return !c->_running && !(c->_inFrameWalk = false); });
    std::erase_if(_stepWalk, [](Component* c) { return !c->_running && !(c->_inStepWalk = false); });
    std::erase_if(_toStart, [](Component* c) { return !c->_running; });
}

void Scene::End(Component& component) {
    if (component._created) Call(component, &Component::OnDestroy, "OnDestroy");
}

void Scene::End(Object& object) {
    Gathering ending(*this);
    ending.AddTree(object);
    // Two rounds, so that the whole tree has had its OnDisable before the first OnDestroy.
    ending.Each([&](Component& component) { SleepComponent(component); });
    ending.Each([&](Component& component) { End(component); });
}

void Scene::Bury() {
    do {
        const auto objects = std::exchange(_deadObjects, {});
        const auto components = std::exchange(_deadComponents, {});
        for (const auto& component : components) {
            SleepComponent(*component);
            End(*component);
        }
        for (const auto& object : objects) End(*object);
        // Must come before the end of the round, where the two local lists free the components
        // that the walks point to.
        SweepWalks();
        Runtime::Current().Single<Routines>().Sweep();  // while what they hold on to still stands
    } while (!_deadObjects.empty() || !_deadComponents.empty());
}

void Scene::Quit() {
    Bury();
    {
        Gathering all(*this);
        all.AddTree(*_root);
        all.Each([&](Component& component) {
            if (component._created) Call(component, &Component::OnQuit, "OnQuit");
        });
    }
    End(*_root);
    // Once more, for what the last hooks destroyed; it also sweeps the routines that End has
    // stopped, before the objects go.
    Bury();
    _frameWalk.clear();
    _stepWalk.clear();
    _toStart.clear();
    _root->_children.clear();
}

}  // namespace engine
