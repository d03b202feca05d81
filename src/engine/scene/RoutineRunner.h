#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {

// Keeps all running routines and resumes each when its wait is over.
class RoutineRunner {
public:
    static RoutineRunner& Instance();

    RoutineHandle Start(Component& owner, Routine routine);
    void Stop(RoutineHandle handle);
    void StopAll(const Component& owner);
    bool IsRunning(RoutineHandle handle) const;

    // Resumes the routines whose wait of that kind is over. `Frame` also resumes those that wait for a time or a
    // condition.
    void Resume(WaitKind kind);

private:
    struct Running : Recycled {  // a routine that ends leaves its memory to later ones
        std::uint64_t Id = 0;
        const Component* Owner = nullptr;
        Routine Root;
        Routine::Handle Current;
        std::uint64_t Since = 0;  // the frame in which the wait began
        double Until = 0;         // the time at which a wait for seconds is over
        bool Busy = false;        // its code runs now
        bool Stopped = false;
    };
    // Runs the routine until it waits or ends. A routine that it awaits runs as a part of it.
    void Step(Running& running);
    void BeginWait(Running& running);
    void Fail(Running& running, const std::exception& failure);
    // Whether the routine's wait is over. `moment` says which moment of the frame this is: FixedStep, Frame or
    // EndOfFrame.
    bool IsOver(const Running& running, WaitKind moment) const;
    // Drops the routines that have ended, unless a call of Start or Resume still goes through the list.
    void Sweep();

    std::vector<std::unique_ptr<Running>> _all;
    std::uint64_t _lastId = 0;
    int _depth = 0;  // calls of Start and Resume that are under way, one inside of the other
};

}  // namespace engine
