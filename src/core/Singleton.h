#pragma once

#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

// A service that is a component of an object placed in the scene, like SoundManager. The first one to be created is the
// instance, and its object outlives every change of scene. Any other would run, but nobody finds it. None is made on
// demand.
template <class T, class Base = engine::Component>
class MonoSingleton : public Base {
public:
    // Looks through the scene when none is known yet. None, with a line in the log, when there is none either.
    static T* Instance() {
        engine::Ref<T>& known = Known();
        if (!known) known = engine::Scene::Current().First<T>();
        if (!known) engine::log::Error("Fail to get Manager Instance");
        return known;
    }
    static bool HasInstance() { return Known() != nullptr; }

    // A service with an OnCreate or OnQuit of its own calls these first.
    void OnCreate() override {
        if (!HasInstance()) {
            Known() = static_cast<T*>(this);
            engine::Scene::Current().Keep(this->Host());
        }
        Base::OnCreate();
    }
    void OnQuit() override { Known() = nullptr; }

private:
    struct Holder {
        engine::Ref<T> instance;
    };
    static engine::Ref<T>& Known() { return engine::Runtime::Current().Single<Holder>().instance; }
};

// A service that is made when it is first asked for, like ResourceManager, and lasts for the whole run.
template <class T>
class Singleton {
public:
    static T& Instance() { return engine::Runtime::Current().Single<T>(); }
};
