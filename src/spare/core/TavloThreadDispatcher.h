#pragma once

#include <deque>
#include <exception>
#include <functional>
#include <mutex>
#include <string>

#include "core/values/MonoSingleton.h"

namespace vexa {

// Takes actions from other threads, and runs them on the main thread in the next frame. One dispatcher must stand in
// the first scene.
class TavloThreadDispatcher : public MonoSingleton<TavloThreadDispatcher> {
public:
    // All of these may be called on any thread.
    static void RunOnMainThread(std::function<void()> action);
    static void AddAction(std::function<void()> action);  // does the same as RunOnMainThread
    static void Log(std::string message);
    static void LogError(std::string message);
    static void LogException(std::exception_ptr exception);

    void OnFrame() override;

private:
    // Static, so that other threads never touch a component, and nothing is lost while scenes change.
    // OnFrame holds the lock while it runs the actions. The lock is recursive, so that an action can add another one.
    // The new one still runs in the same frame.
    static inline std::recursive_mutex _lock;
    static inline std::deque<std::function<void()>> _actions;
};

// Calls back after `waitTime` seconds of game time; not at all when the owner is gone by then.
RoutineHandle CallMethodWithDelay(Component& owner, std::function<void()> callback, float waitTime);

}  // namespace vexa
