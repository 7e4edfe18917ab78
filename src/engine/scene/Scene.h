#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

namespace engine {

class Template;

// All objects of the running game, and the order in which their hooks are called.
class Scene {
public:
    static Scene& Current();

    Object& Create(std::string name, Object* parent = nullptr);
    // A copy of the template, named after it plus "(Clone)". None for no template.
    Object* Instantiate(const Template* source, Object* parent = nullptr);

    const std::vector<std::unique_ptr<Object>>& Roots() const { return _root->Children(); }
    // The first object of that name, or at that path, anywhere in the scene.
    Object* Find(std::string_view path) const { return FindFirst(path, false); }         // active ones only
    Object* FindAnywhere(std::string_view path) const { return FindFirst(path, true); }  // inactive ones too
    template <class T>
    T* First() const;  // the first component of that type on an active object

    // Changes whenever an object comes, goes, moves in the tree or is switched on or off: what was worked out from the
    // tree holds as long as it stays the same.
    unsigned TreeVersion() const { return _treeVersion; }

    // Objects that outlive Clear, with all that stands around them.
    void Keep(Object& object);
    void Clear();

    // The phases of a frame, called by the runtime.
    void Steps();
    void Frame();         // first starts, then the per-frame hooks
    void StartPending();  // what has come since, too: nothing is seen before its start
    void Bury();          // the last hooks of what was destroyed, and its end
    void Quit();

    Scene();
    ~Scene();

private:
    friend class Component;
    friend class Object;

    // Components that are listed before their hooks run, since those may change the tree. What is destroyed meanwhile
    // stays in memory until the end of the frame.
    class Gathering {
    public:
        explicit Gathering(Scene& scene) : _all(scene._gathered), _from(_all.size()) {}
        ~Gathering() { _all.resize(_from); }
        void Add(const Object& object);
        void AddTree(const Object& object);       // parents first
        void AddForWaking(const Object& object);  // what wakes with it, children first
        template <class F>
        void Each(F&& visit) const {
            for (std::size_t i = _from, to = _all.size(); i < to; ++i) visit(*_all[i]);
        }

    private:
        std::vector<Component*>& _all;  // shared by all, which come and go like the calls that make them
        std::size_t _from;
    };

    Object* FindFirst(std::string_view path, bool inactiveToo) const;
    void Wake(Object& object);
    void Sleep(Object& object);
    void WakeComponent(Component& component);
    void SleepComponent(Component& component);
    void CreateComponent(Component& component);
    void EnableComponent(Component& component);
    void SweepWalks();
    void End(Object& object);
    void End(Component& component);

    std::unique_ptr<Object> _root;
    std::vector<Component*> _toStart, _frameWalk, _stepWalk, _gathered;
    std::vector<std::unique_ptr<Object>> _deadObjects;
    std::vector<std::unique_ptr<Component>> _deadComponents;
    std::vector<Ref<Object>> _kept;
    unsigned _treeVersion = 0;
    bool _walksChanged = false;
};

template <class T>
T* Scene::First() const {
    for (const auto& root : Roots())
        if (root->Active())
            if (T* found = root->GetInChildren<T>(false)) return found;
    return nullptr;
}

}  // namespace engine
