#pragma once

#include <functional>
#include <memory>
#include <tuple>
#include <typeinfo>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

namespace detail {

template <std::size_t N, class F, class Tuple>
decltype(auto) CallWithFirst(F&& f, Tuple&& args) {
    return [&]<std::size_t... I>(std::index_sequence<I...>) -> decltype(auto) {
        return std::invoke(std::forward<F>(f), std::get<I>(std::forward<Tuple>(args))...);
    }(std::make_index_sequence<N>{});
}

template <class F, std::size_t N, class... Args>
constexpr bool TakesFirst() {
    return []<std::size_t... I>(std::index_sequence<I...>) {
        return std::is_invocable_v<F, std::tuple_element_t<I, std::tuple<Args...>>...>;
    }(std::make_index_sequence<N>{});
}

// How many of the arguments F wants: all of them, or as many of the first ones as it can take.
template <class F, class... Args>
constexpr int WantedArguments() {
    int wanted = -1;
    [&]<std::size_t... N>(std::index_sequence<N...>) {
        ((TakesFirst<F, N, Args...>() ? void(wanted = N) : void()), ...);
    }(std::make_index_sequence<sizeof...(Args) + 1>{});
    return wanted;
}

// A yes-or-no question without an answer counts as yes.
template <class R>
R NoAnswer() {
    if constexpr (std::is_same_v<R, bool>) return true;
    else if constexpr (!std::is_void_v<R>) return R{};
}

template <class R, class F, class... Args>
R CallLeniently(F&& f, Args&&... args) {
    constexpr int wanted = WantedArguments<F, Args...>();
    auto all = std::forward_as_tuple(std::forward<Args>(args)...);
    using Result = decltype(CallWithFirst<wanted>(std::forward<F>(f), std::move(all)));
    if constexpr (std::is_void_v<Result>) {
        CallWithFirst<wanted>(std::forward<F>(f), std::move(all));
        return NoAnswer<R>();
    } else {
        return static_cast<R>(CallWithFirst<wanted>(std::forward<F>(f), std::move(all)));
    }
}

template <class Member>
struct ClassOf;
template <class M, class C>
struct ClassOf<M C::*> {
    using type = C;
};

}  // namespace detail

// A method of one object, or a function that is only called while its owner lives. Made by Bind.
template <class T, class F>
struct Bound {
    // The plain call, for callbacks that the target itself keeps and so needs no watch over.
    template <class... Args>
    std::invoke_result_t<F&, T*, Args...> operator()(Args&&... args) {
        return std::invoke(function, target, std::forward<Args>(args)...);
    }

    T* target;
    F function;
};

template <class T, class F>
Bound<T, F> Bind(T* target, F function) {
    return {target, std::move(function)};
}

// A callback that may outlive whoever passed it: once its target is destroyed, calling it does nothing.
// Two handlers are equal when they call the same method of the same target; a lambda equals only its own copies.
// The bound function may take fewer arguments than the signature offers.
template <class Signature>
class Handler;

template <class R, class... Args>
class Handler<R(Args...)> {
public:
    Handler() = default;
    Handler(std::nullptr_t) {}

    template <class F>
        requires(!std::is_same_v<std::remove_cvref_t<F>, Handler> &&
                 detail::WantedArguments<std::remove_cvref_t<F>&, Args...>() >= 0)
    Handler(F function) : _call(std::make_shared<FreeCall<F>>(std::move(function))) {}

    template <class T, class F>
    Handler(Bound<T, F> bound) : _life(bound.target), _bound(true) {
        if constexpr (std::is_member_function_pointer_v<F>) {
            // The class that has the method: a base and a class derived from it may bind the same one.
            using C = typename detail::ClassOf<F>::type;
            _call = std::make_shared<MethodCall<std::conditional_t<std::is_const_v<T>, const C, C>, F>>(bound.target,
                                                                                                       bound.function);
        } else {
            _call = std::make_shared<FreeCall<F>>(std::move(bound.function));
        }
    }

    R operator()(Args... args) const {
        const auto held = _call;  // the callee may replace this very handler
        return Call(std::forward<Args>(args)...);
    }

    explicit operator bool() const { return _call != nullptr; }
    bool operator==(const Handler& other) const {
        if (_call == other._call) return true;
        return _call && other._call && _life == other._life && _call->Same(*other._call);
    }

private:
    template <class...>
    friend class Handlers;

    bool Gone() const { return _bound && !_life.Alive(); }
    R Call(Args... args) const {  // for those who keep the handler as it is meanwhile
        if (!_call || Gone()) return detail::NoAnswer<R>();
        return _call->Run(std::forward<Args>(args)...);
    }

    struct Callee {
        virtual ~Callee() = default;
        virtual R Run(Args... args) const = 0;
        virtual bool Same(const Callee&) const { return false; }
    };
    template <class F>
    struct FreeCall final : Callee {
        explicit FreeCall(F f) : function(std::move(f)) {}
        R Run(Args... args) const override {
            return detail::CallLeniently<R>(function, std::forward<Args>(args)...);
        }
        bool Same(const Callee& other) const override {
            if constexpr (std::is_pointer_v<F>) {
                return typeid(other) == typeid(*this) && static_cast<const FreeCall&>(other).function == function;
            } else {
                return false;
            }
        }
        mutable F function;
    };
    template <class T, class M>
    struct MethodCall final : Callee {
        MethodCall(T* t, M m) : target(t), method(m) {}
        R Run(Args... args) const override {
            const auto call = [this]<class... A>(A&&... a) -> decltype(std::invoke(method, *target, std::forward<A>(a)...)) {
                return std::invoke(method, *target, std::forward<A>(a)...);
            };
            return detail::CallLeniently<R>(call, std::forward<Args>(args)...);
        }
        bool Same(const Callee& other) const override {
            if (typeid(other) != typeid(*this)) return false;
            const auto& call = static_cast<const MethodCall&>(other);
            return call.target == target && call.method == method;
        }
        T* target;
        M method;
    };

    std::shared_ptr<const Callee> _call;
    LifeLink _life;
    bool _bound = false;
};

// Everybody who wants to hear of one happening, in the order in which they asked; each once, however often it asks.
// Those who join or leave while it is told are counted from the next time on.
template <class... Args>
class Handlers {
public:
    using Handler = engine::Handler<void(Args...)>;

    bool Add(Handler handler) {
        if (!handler || Has(handler)) return false;
        auto chain = _chain ? std::make_shared<std::vector<Handler>>(*_chain) : std::make_shared<std::vector<Handler>>();
        std::erase_if(*chain, [](const Handler& known) { return known.Gone(); });
        chain->push_back(std::move(handler));
        _chain = std::move(chain);
        return true;
    }
    bool Remove(const Handler& handler) {
        if (!handler || !Has(handler)) return false;
        auto chain = std::make_shared<std::vector<Handler>>(*_chain);
        std::erase(*chain, handler);
        _chain = std::move(chain);
        return true;
    }
    void Set(Handler handler) {
        Clear();
        Add(std::move(handler));
    }
    void Clear() { _chain = nullptr; }
    bool Empty() const { return !_chain || _chain->empty(); }

    void operator()(Args... args) const {
        const auto chain = _chain;
        if (!chain) return;
        for (const Handler& handler : *chain) handler.Call(args...);
    }
    // For callers that go on where one of them fails.
    template <class Visit>
    void Each(Visit visit) const {
        const auto chain = _chain;
        if (!chain) return;
        for (const Handler& handler : *chain) visit(handler);
    }

private:
    bool Has(const Handler& handler) const {
        if (!_chain) return false;
        for (const Handler& known : *_chain)
            if (known == handler) return true;
        return false;
    }
    std::shared_ptr<const std::vector<Handler>> _chain;
};

}  // namespace engine
