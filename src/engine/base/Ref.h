#pragma once

#include <cstddef>
#include <stdexcept>
#include <type_traits>
#include <utility>

namespace engine {

namespace detail {
struct Life {
    bool alive = true;
    int links = 1;
};
inline Life ended{false};  // of all that has vanished
[[noreturn]] inline void AskedOfNothing() { throw std::runtime_error("used something that has been destroyed"); }
}  // namespace detail

// Something that others may point at without keeping it alive: scene objects, components, long-lived services.
// From the moment it is destroyed, every Ref to it reads as empty.
class Target {
public:
    Target() = default;
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;
    virtual ~Target() {
        Vanish();
        Release(_life);
    }

protected:
    // Empties every Ref at once and for good, though the memory may live on for a while.
    void Vanish() {
        if (_life) _life->alive = false;
        Release(std::exchange(_life, &detail::ended));
        ++_life->links;
    }

private:
    friend class LifeLink;
    static void Release(detail::Life* life) {
        if (life && --life->links == 0 && life != &detail::ended) delete life;
    }
    mutable detail::Life* _life = nullptr;  // made when the first Ref asks for it
};

// Knows whether a Target still lives; the part of a Ref that needs no type.
class LifeLink {
public:
    LifeLink() = default;
    explicit LifeLink(const Target* target) {
        if (!target) return;
        if (!target->_life) target->_life = new detail::Life;
        _life = target->_life;
        ++_life->links;
    }
    LifeLink(const LifeLink& other) : _life(other._life) {
        if (_life) ++_life->links;
    }
    LifeLink(LifeLink&& other) noexcept : _life(std::exchange(other._life, nullptr)) {}
    LifeLink& operator=(LifeLink other) noexcept {
        std::swap(_life, other._life);
        return *this;
    }
    ~LifeLink() { Target::Release(_life); }

    bool Alive() const { return _life && _life->alive; }
    bool operator==(const LifeLink&) const = default;  // whether both know the same target, or none

private:
    detail::Life* _life = nullptr;
};

// Points at a Target that somebody else owns. Use it wherever a pointer would outlive the current call. Test it before
// use: asking something of an empty one raises std::runtime_error, which ends the hook or handler that asked.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : _target(target), _life(target) {}
    template <class U>
        requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>)
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return _life.Alive() ? _target : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const {
        if (!_life.Alive()) detail::AskedOfNothing();
        return _target;
    }

private:
    T* _target = nullptr;
    LifeLink _life;
};

}  // namespace engine
