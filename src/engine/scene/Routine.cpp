#include "engine/scene/Routine.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/RoutineRunner.h"

namespace engine {

void Routine::Nested::await_suspend(Handle parent) noexcept {
    parent.promise().Child = Child._handle;
    Child._handle.promise().Parent = parent;
}

void Routine::Nested::await_resume() {
    if (Child._handle && Child._handle.promise().Failure) std::rethrow_exception(Child._handle.promise().Failure);
}

void Routine::RunAtOnce() {
    for (Handle current = _handle; current;) {
        current.resume();
        if (const Handle child = std::exchange(current.promise().Child, {}))
            current = child;
        else if (current.done())
            current = current.promise().Parent;  // null when the outermost routine has ended
        // Otherwise `current` has asked to wait: it is resumed at once, as if the wait were over.
    }
    if (_handle && _handle.promise().Failure) std::rethrow_exception(_handle.promise().Failure);
}

bool RoutineHandle::IsRunning() const { return RoutineRunner::Instance().IsRunning(*this); }

RoutineRunner& RoutineRunner::Instance() {
    static auto& runner = *new RoutineRunner;
    return runner;
}

RoutineHandle RoutineRunner::Start(Component& owner, Routine routine) {
    if (!routine._handle) return {};
    auto made = std::make_unique<Running>();
    Running& running = *made;
    running.Id = ++_lastId;
    running.Owner = &owner;
    running.Current = routine._handle;
    running.Root = std::move(routine);
    _all.push_back(std::move(made));
    const RoutineHandle handle{running.Id};
    ++_depth;
    Step(running);
    --_depth;
    Sweep();
    return handle;
}

void RoutineRunner::Step(Running& running) {
    running.Busy = true;
    while (!running.Stopped) {
        Routine::Handle current = running.Current;
        current.resume();
        if (Routine::Handle child = std::exchange(current.promise().Child, {})) {
            running.Current = child;
        } else if (!current.done()) {
            BeginWait(running);
            break;
        } else if (current.promise().Parent) {
            running.Current = current.promise().Parent;
        } else {  // the outermost routine has ended
            running.Stopped = true;
            try {
                if (current.promise().Failure) std::rethrow_exception(current.promise().Failure);
            } catch (const std::exception& failure) {
                Fail(running, failure);
            }
        }
    }
    running.Busy = false;
}

void RoutineRunner::Fail(Running& running, const std::exception& failure) {
    running.Stopped = true;
    LogFailure(running.Owner, failure);
}

void RoutineRunner::BeginWait(Running& running) {
    const Wait& wait = running.Current.promise().Waiting;
    running.Since = Time::FrameCount();
    running.Until = (wait.Kind == WaitKind::RealTime ? Time::UnscaledNow() : Time::Now()) + wait.Length;
}

bool RoutineRunner::IsOver(const Running& running, WaitKind moment) const {
    const Wait& wait = running.Current.promise().Waiting;
    // After a physics step and at the end of the frame, a routine goes on only if it waits for just this moment.
    if (moment != WaitKind::Frame) return wait.Kind == moment;
    switch (wait.Kind) {
        case WaitKind::Frame:
            return Time::FrameCount() > running.Since;
        case WaitKind::GameTime:
            return Time::Now() >= running.Until;
        case WaitKind::RealTime:
            return Time::UnscaledNow() >= running.Until;
        case WaitKind::Condition:
            return wait.Condition();
        default:
            return false;
    }
}

void RoutineRunner::Resume(WaitKind kind) {
    ++_depth;
    const std::size_t count = _all.size();  // routines that start in this loop have just run, and aren't resumed in it
    for (std::size_t i = 0; i < count; ++i) {
        Running& running = *_all[i];
        if (running.Stopped || running.Busy) continue;
        try {
            if (IsOver(running, kind)) Step(running);
        } catch (const std::exception& failure) {
            Fail(running, failure);  // thrown by the condition that the routine waits for
        }
    }
    --_depth;
    Sweep();
}

void RoutineRunner::Sweep() {
    if (_depth > 0) return;  // a call of Start or Resume still uses the list, and sweeps when it is through
    // The routines that have ended leave the list before they are deleted. Deleting them can stop other routines, and
    // Stop goes through the list.
    std::vector<std::unique_ptr<Running>> ended;
    for (auto& running : _all)
        if (running->Stopped && !running->Busy) ended.push_back(std::move(running));
    if (!ended.empty()) std::erase(_all, nullptr);
}

void RoutineRunner::Stop(RoutineHandle handle) {
    for (auto& running : _all)
        if (running->Id == handle.Id) running->Stopped = true;
    Sweep();
}

void RoutineRunner::StopAll(const Component& owner) {
    for (auto& running : _all)
        if (running->Owner == &owner) running->Stopped = true;
    Sweep();
}

bool RoutineRunner::IsRunning(RoutineHandle handle) const {
    return std::any_of(_all.begin(), _all.end(),
                       [&](const auto& running) { return running->Id == handle.Id && !running->Stopped; });
}

}  // namespace engine
