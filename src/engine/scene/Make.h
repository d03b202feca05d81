#pragma once

#include <stdexcept>

#include "engine/scene/Template.h"

namespace engine {

// Makes an object from a template and returns it, or its component T. For code that can't go on without it: when there
// is none, an exception names the template.
template <class T = Object>
T& Make(std::string_view templateName, Object* parent = nullptr) {
    Object* made = Instantiate(templateName, parent);
    T* wanted = nullptr;
    if constexpr (std::is_same_v<T, Object>)
        wanted = made;
    else if (made)
        wanted = made->Get<T>();
    if (!wanted) throw std::logic_error(std::string(templateName) + " is missing, or isn't what is needed here");
    return *wanted;
}

}  // namespace engine
