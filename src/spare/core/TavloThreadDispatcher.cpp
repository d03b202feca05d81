#include "spare/core/TavloThreadDispatcher.h"

namespace vexa {

static RegisterComponent<TavloThreadDispatcher> registered("TavloThreadDispatcher");

void TavloThreadDispatcher::AddAction(std::function<void()> action) {
    std::scoped_lock lock(_lock);
    _actions.push_back(std::move(action));
}

void TavloThreadDispatcher::RunOnMainThread(std::function<void()> action) { AddAction(std::move(action)); }

void TavloThreadDispatcher::Log(std::string message) {
    AddAction([message = std::move(message)] { engine::Log(message); });
}

void TavloThreadDispatcher::LogError(std::string message) {
    AddAction([message = std::move(message)] { engine::LogError(message); });
}

void TavloThreadDispatcher::LogException(std::exception_ptr exception) {
    AddAction([exception] {
        try {
            if (exception) std::rethrow_exception(exception);
        } catch (const std::exception& error) {
            engine::LogError(error.what());
        } catch (...) {
            engine::LogError("unknown failure");
        }
    });
}

// An action may add another one while this function holds the lock, so the lock is recursive. If an action throws, this
// function ends, and the actions that are left wait for the next frame.
void TavloThreadDispatcher::OnFrame() {
    std::scoped_lock lock(_lock);
    while (!_actions.empty()) {
        const auto action = std::move(_actions.front());
        _actions.pop_front();
        if (action) action();
    }
}

RoutineHandle CallMethodWithDelay(Component& owner, std::function<void()> callback, float waitTime) {
    return owner.After(waitTime, [callback = std::move(callback)] {
        if (callback) callback();
    });
}

}  // namespace vexa
