#pragma once

#include <string_view>

#include "engine/base/Ref.h"
#include "engine/scene/Routine.h"

namespace engine {

class ClassInfo;
class DeferredBase;
class Object;

// A piece of behaviour on an object of the scene. Override the hooks that matter; each is called by the runtime alone.
//
// OnCreate and OnEnable run inside the call that creates or activates the object, the object's children first.
// OnStart runs once, later, before the component's first frame. Only classes that override OnFrame or OnStep are
// visited every frame or step. When an object has been destroyed, OnDisable and OnDestroy come at the end of the frame:
// every Ref to it and to what is below it is empty by then, even its own.
class Component : public Target {
public:
    Object& Host() const { return *_host; }  // the object that this component is on

    // What stands below the host, as Object has them: Part<ui::Label>("Background/Title").SetText(…).
    Object* Find(std::string_view path) const;
    template <class T>
    T* Find(std::string_view path) const;
    template <class T = Object>
    T& Part(std::string_view path) const;

    bool Enabled() const { return _enabled; }  // its own switch, apart from the object's
    void SetEnabled(bool enabled);
    bool Running() const { return _running; }  // enabled, and its object is active
    bool Started() const { return _started; }
    bool Destroyed() const { return _destroyed; }
    void Destroy();  // the component alone; Host().Destroy() takes the whole object

    // Runs a routine of this component: at once up to its first wait, then on until it ends, is stopped, or the
    // component is switched off or destroyed.
    RoutineId Run(Routine routine);
    void Stop(RoutineId routine);

    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnFrame() {}  // once per frame
    virtual void OnStep() {}   // once per fixed step of game time
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnQuit() {}  // the application is about to end; everything still stands

protected:
    Component() = default;

private:
    friend class DeferredBase;
    friend class Object;
    friend class Scene;
    friend class Template;

    Object* _host = nullptr;
    const ClassInfo* _class = nullptr;
    DeferredBase* _deferred = nullptr;  // set-up calls that wait for the start
    bool _enabled = true;
    bool _created = false, _running = false, _started = false, _destroyed = false;
    bool _inFrameWalk = false, _inStepWalk = false, _hasRoutines = false;
};

}  // namespace engine
