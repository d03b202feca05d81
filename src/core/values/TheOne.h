#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Returns the only component of type T, for types that a scene brings, such as MenuController. Null until there is an
// active one.
template <class T>
T* FindTheOne() {
    static Ref<T> one;
    if (!one) one = World::Instance().FindFirst<T>();
    return one;
}

// The one manager of its kind, for managers that the game can't be without. The first call makes it, on an object that
// outlives scenes, unless a scene has brought one.
template <class T>
T& TheOne(const char* name) {
    static Ref<T> one;
    // Also finds a manager that is switched off. Otherwise there would be two of them once it is on again.
    if (!one) one = World::Instance().FindFirst<T>(InactiveToo);
    if (!one) {
        Object& object = Object::Create(name);
        object.Persist();
        one = &object.Add<T>();
    }
    return *one;
}

}  // namespace vexa
