#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Object.h"

// In the templates of content/, buttons and animation events call methods of components by name. The component's .cpp
// file gives a method its name: `static RegisterCall<&Popup::Close> closes("Popup.Close");`
namespace engine {

using CallFunction = std::function<bool(Object& from)>;  // false when no such component is in reach
void AddCall(std::string name, CallFunction call);
// Runs the function on the object's own component or the nearest one above; false, with a message, when there is none.
bool Call(Object& from, std::string_view name);

namespace detail {
template <class T>
struct MethodOf;
template <class T>
struct MethodOf<void (T::*)()> {
    using Owner = T;
};
}  // namespace detail

template <auto Method>
struct RegisterCall {
    explicit RegisterCall(const char* name) {
        AddCall(name, [](Object& from) {
            auto* target = from.GetInParents<typename detail::MethodOf<decltype(Method)>::Owner>();
            if (target) (target->*Method)();
            return target != nullptr;
        });
    }
};

}  // namespace engine
