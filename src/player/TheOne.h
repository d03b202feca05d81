#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The one component of its kind: found in the scene, or made on an object that outlives scenes.
template <class T>
T& TheOne(const char* name) {
    static Ref<T> instance;
    if (!instance.Get()) {
        instance = World::Instance().FindFirst<T>(true);
        if (!instance.Get()) {
            Object& object = Object::Create(name);
            object.Persist();
            instance = &object.Add<T>();
        }
    }
    return *instance.Get();
}

}  // namespace vexa
