#pragma once

#include <exception>
#include <functional>
#include <utility>

#include "core/UseEngine.h"

namespace vexa {

// A value that is good for a while. T can be empty, as a pointer or an optional: then there is no value yet.
template <class T>
class CachedItem {
public:
    int CacheTimeSeconds = 30;
    std::function<T()> UpdateFunc;  // makes a fresh value
    std::function<void(const T& old, const T& fresh)> AfterUpdateFunc;

    explicit CachedItem(T item = {}, std::function<T()> updateFunc = {}) : UpdateFunc(std::move(updateFunc)) {
        Set(std::move(item));
    }

    double TotalSeconds() const { return Time::UnixNow() - _lastUpdate; }
    bool ShouldUpdate() const { return TotalSeconds() > CacheTimeSeconds; }
    bool HasValue() const { return static_cast<bool>(_item); }
    void Set(T item) {
        _lastUpdate = Time::UnixNow();
        _item = std::move(item);
    }
    // The value as it is, however old.
    const T& Held() const { return _item; }
    // Returns the value. When it is missing or too old, a fresh one is made first.
    const T& Item() {
        const bool isDue = !HasValue() || ShouldUpdate();
        Log(isDue ? "Try to update cached item..." : "No need to update cached item!");
        if (isDue) Update();
        return _item;
    }

private:
    void Update() {
        if (!UpdateFunc) return LogError("Update function not found...");
        try {
            const T old = _item;
            Set(UpdateFunc());
            if (AfterUpdateFunc) AfterUpdateFunc(old, _item);
        } catch (const std::exception& failure) {
            LogError(std::string("Cached item: ") + failure.what());
        }
    }

    T _item;
    double _lastUpdate = 0;
};

}  // namespace vexa
