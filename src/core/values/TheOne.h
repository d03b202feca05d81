#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The one component of its kind in the loaded scenes; null while there is none.
template <class T>
T* FindTheOne() {
    static Ref<T> one;
    if (!one) one = World::Instance().FindFirst<T>();
    return one;
}

// The one manager of its kind, for managers that the game can't be without: made on first use, on an object that
// outlives scenes.
template <class T>
T& TheOne(const char* name) {
    static Ref<T> one;
    if (!one) one = World::Instance().FindFirst<T>(InactiveToo);  // an inactive one counts, too
    if (!one) {
        Object& object = Object::Create(name);
        object.Persist();
        one = &object.Add<T>();
    }
    return *one;
}

}  // namespace vexa
