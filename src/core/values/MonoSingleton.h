#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Base of components of which only one may exist: the first keeps its place, later copies remove themselves.
// Where no scene brings copies, core/values/TheOne.h is enough.
//
//     class EnvironmentSettings : public MonoSingleton<EnvironmentSettings> { ... };
template <class T>
class MonoSingleton : public Component {
public:
    // Null when none has been loaded.
    static T* Instance() {
        // The search is for callers that ask before OnCreated has set `_instance`, while the scene is being built.
        if (!_instance.Get() && !_wasSearched) {
            _instance = World::Instance().FindFirst<T>();
            _wasSearched = true;
        }
        return _instance.Get();
    }

    // True: the object survives the loading of other scenes.
    virtual bool DontDestroy() const { return true; }
    // Called once, when this component has become the one instance.
    virtual void OnAwake() {}

    void OnCreated() final {
        T* self = static_cast<T*>(this);
        if (_instance.Get() && _instance.Get() != self) {
            if (!Owner().IsActive()) return;  // another MonoSingleton on this object has already removed the object
            Owner().SetActive(false);
            Log("Another instance found for singletons. Destroying new one...");
            Owner().Destroy();
            return;
        }
        _instance = self;
        if (DontDestroy()) Owner().Persist();
        OnAwake();
    }

private:
    static inline Ref<T> _instance;
    static inline bool _wasSearched = false;  // the scene is searched only once, as that is slow
};

// The one instance of a class that is no component, made on first use.
template <class T>
class Singleton {
public:
    static T& Instance() {
        static T instance;
        return instance;
    }
};

}  // namespace vexa
