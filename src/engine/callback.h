// A function to call later: any function object, or a member function of an object, which can be compared
// and so be removed again. An engine object is held while its member function runs.
#pragma once

#include <array>
#include <concepts>
#include <cstring>
#include <memory>
#include <type_traits>

#include "engine/object.h"

namespace engine {

template <class Signature>
class Callback;

template <class Result, class... Arguments>
class Callback<Result(Arguments...)> {
public:
    Callback() = default;
    Callback(std::nullptr_t) {}

    // Equal only to its own copies.
    template <class Function>
    requires(!std::same_as<std::decay_t<Function>, Callback> &&
             std::is_invocable_r_v<Result, std::decay_t<Function>&, Arguments...>)
        Callback(Function&& function)
        : m_body(std::make_shared<FunctionBody<std::decay_t<Function>>>(std::forward<Function>(function))) {}

    // Equal to every other one of the same object and member function.
    template <class Target, class Class>
    Callback(Target* target, Result (Class::*method)(Arguments...))
        : m_body(std::make_shared<MethodBody<Target, Class>>(target, method)) {}

    explicit operator bool() const { return m_body != nullptr; }
    bool operator==(const Callback& other) const {
        return m_body == other.m_body || (m_body && other.m_body && m_body->identity.target &&
                                          m_body->identity == other.m_body->identity);
    }

    // The engine object whose member function this is, for those who hold it until they call; null for
    // others.
    Object* getObject() const { return m_body ? m_body->object : nullptr; }

    // The callback may be replaced or dropped while it runs. An empty one does nothing.
    Result operator()(Arguments... arguments) const {
        if (!m_body) return Result();
        std::shared_ptr<Body> body = m_body;
        return body->call(std::forward<Arguments>(arguments)...);
    }

private:
    // An object and one of its member functions; an overridden function is the same one in every class.
    struct Identity {
        const void* target = nullptr;
        std::array<char, 2 * sizeof(void*)> method{};
        bool operator==(const Identity&) const = default;
    };

    struct Body {
        virtual ~Body() = default;
        virtual Result call(Arguments... arguments) = 0;
        Identity identity;
        Object* object = nullptr;
    };

    template <class Function>
    struct FunctionBody final : Body {
        explicit FunctionBody(Function function) : function(std::move(function)) {}
        Result call(Arguments... arguments) override {
            return static_cast<Result>(function(std::forward<Arguments>(arguments)...));
        }
        Function function;
    };

    template <class Target, class Class>
    struct MethodBody final : Body {
        using Method = Result (Class::*)(Arguments...);

        MethodBody(Target* target, Method method) : target(target), method(method) {
            static_assert(sizeof(method) <= sizeof(this->identity.method));
            this->identity.target = static_cast<Class*>(target);
            std::memcpy(this->identity.method.data(), &method, sizeof(method));
            if constexpr (std::is_base_of_v<Object, Target>) this->object = target;
        }
        Result call(Arguments... arguments) override {
            if constexpr (std::is_base_of_v<Object, Target>) {
                Ref<Object> held(target);
                return (target->*method)(std::forward<Arguments>(arguments)...);
            } else {
                return (target->*method)(std::forward<Arguments>(arguments)...);
            }
        }
        Target* target;
        Method method;
    };

    std::shared_ptr<Body> m_body;
};

}  // namespace engine
