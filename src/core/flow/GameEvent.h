#pragma once

namespace vexa {

// What travels over an event bus. Listeners get the exact type that they asked for, never a derived one.
struct GameEvent {
    virtual ~GameEvent() = default;
};

}  // namespace vexa
