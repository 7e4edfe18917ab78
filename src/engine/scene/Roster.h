#pragma once

#include <vector>

#include "engine/Runtime.h"
#include "engine/scene/Component.h"

namespace engine {

// A component that is on the roster of its class while it runs, for services that visit them all: cameras, models,
// clips.
template <class T>
class Enlisted : public Component {
public:
    static const std::vector<T*>& All() { return Roster(); }

    void OnEnable() override {
        _place = Roster().size();
        Roster().push_back(static_cast<T*>(this));
    }
    void OnDisable() override {
        if (_place >= Roster().size() || Roster()[_place] != this) return;  // it failed to join
        T* last = Roster().back();
        static_cast<Enlisted*>(last)->_place = _place;
        Roster()[_place] = last;
        Roster().pop_back();
    }

private:
    struct List {
        std::vector<T*> members;
    };
    static std::vector<T*>& Roster() { return Runtime::Current().Single<List>().members; }
    std::size_t _place = 0;
};

}  // namespace engine
