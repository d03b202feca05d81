#pragma once

namespace vexa {

// What one room of src/ may ask of a room above it, which it can't include. Each port is an interface of its own; the
// answers that it gives by itself are those of a game without that room. app/Boot.cpp binds the rooms. To ask one:
//
//     if (Ask<Ads>().IsVideoAvailable(AdPlacement::DailyDeal)) ...
template <class Room>
class Port {
public:
    Port() = default;
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;

    // From now on this room answers, until it is destroyed or another one takes its place.
    static void Bind(Room& room) { _bound = &room; }
    static Room& Bound() {
        static Room notThere;  // gives the port's own answers
        return _bound ? *_bound : notThere;
    }

protected:
    virtual ~Port() {
        if (static_cast<Port*>(_bound) == this) _bound = nullptr;
    }

private:
    static inline Room* _bound = nullptr;
};

template <class Room>
Room& Ask() {
    return Port<Room>::Bound();
}

}  // namespace vexa
