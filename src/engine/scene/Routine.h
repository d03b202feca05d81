#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "engine/base/Recycled.h"

// Resumable work bound to a component:
//
//     Routine Countdown::Run() {
//         co_await Seconds(0.5f);
//         co_await Until([this] { return _ready; });
//         co_await FadeOut();  // another Routine
//     }
//
// A routine goes on after the call that started it, so what it uses must live on, too. Write it as a member function,
// or as a function that takes its values by copy. Don't write it as a lambda with captures: the captures are gone when
// the routine goes on. The condition for Until is no routine, and may have captures: it is kept while the routine
// waits.
namespace engine {

enum class WaitKind : std::uint8_t { Frame, EndOfFrame, FixedStep, GameTime, RealTime, Condition };

struct Wait {
    WaitKind Kind = WaitKind::Frame;
    double Length = 0;                // seconds
    std::function<bool()> Condition;  // asked once in each frame
};

inline Wait NextFrame() { return {WaitKind::Frame, 0, {}}; }
// After the frame has been drawn.
inline Wait EndOfFrame() { return {WaitKind::EndOfFrame, 0, {}}; }
// After the next physics step.
inline Wait FixedStep() { return {WaitKind::FixedStep, 0, {}}; }
inline Wait Seconds(float seconds) { return {WaitKind::GameTime, seconds, {}}; }
// Not slowed or stopped by the time scale.
inline Wait RealSeconds(float seconds) { return {WaitKind::RealTime, seconds, {}}; }
inline Wait Until(std::function<bool()> condition) { return {WaitKind::Condition, 0, std::move(condition)}; }

class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    // Suspends the routine. RoutineRunner lets it go on when the wait is over.
    struct Suspend {
        Wait Waiting;
        bool await_ready() const noexcept { return false; }
        void await_suspend(Handle handle) noexcept;
        void await_resume() const noexcept {}
    };
    struct Nested;  // suspends the routine until another routine has ended

    struct promise_type : Recycled {  // a routine that ends leaves its memory to later ones
        Wait Waiting;
        Handle Child{};              // the routine that this one waits for
        Handle Parent{};             // the routine that waits for this one
        std::exception_ptr Failure;  // thrown by this routine, and thrown on in `Parent`

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { Failure = std::current_exception(); }
        Suspend await_transform(Wait wait) { return {std::move(wait)}; }
        Nested await_transform(Routine routine);
    };

    Routine() = default;
    explicit Routine(Handle handle) : _handle(handle) {}
    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }
    // Goes through all steps now, without the waits between them: for work that is spread over frames only to keep
    // the picture moving.
    void RunAtOnce();
    ~Routine() {
        if (_handle) _handle.destroy();
    }

private:
    friend class RoutineRunner;
    Handle _handle;
};

struct Routine::Nested {
    Routine Child;
    bool await_ready() const noexcept { return !Child._handle; }
    void await_suspend(Handle parent) noexcept;
    void await_resume();
};

inline void Routine::Suspend::await_suspend(Handle handle) noexcept { handle.promise().Waiting = std::move(Waiting); }
inline Routine::Nested Routine::promise_type::await_transform(Routine routine) { return {std::move(routine)}; }

// Names a routine that was started. A handle may be kept longer than its routine runs: then IsRunning is false.
struct RoutineHandle {
    std::uint64_t Id = 0;
    bool IsRunning() const;
};

}  // namespace engine
