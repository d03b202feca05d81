#pragma once

namespace vexa {

// A room of src/ can't include the rooms above it. Through a port it can still ask them something. Each port is a class
// that derives from this one, such as Ads, and its virtual functions are the questions. The room above overrides them,
// and app/Boot.cpp binds it to the port. In a game without that room, the port's own functions answer. To ask:
//
//     if (Ask<Ads>().IsVideoAvailable(AdPlacement::DailyDeal)) ...
template <class Derived>
class Port {
public:
    Port() = default;
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;

    // From now on this room answers, until it is destroyed or another one takes its place.
    static void Bind(Derived& room) { _bound = &room; }
    static Derived& Bound() {
        static Derived notThere;  // gives the port's own answers
        return _bound ? *_bound : notThere;
    }

protected:
    virtual ~Port() {
        if (static_cast<Port*>(_bound) == this) _bound = nullptr;
    }

private:
    static inline Derived* _bound = nullptr;
};

template <class Derived>
Derived& Ask() {
    return Port<Derived>::Bound();
}

}  // namespace vexa
