#include "vehicle/drive/CarHull.h"

#include <cmath>
#include <utility>

#include "engine/physics/Collider.h"

namespace vexa {

static constexpr float LongestCar = 8;  // metres
static constexpr float Pressed = 0.6f;  // metres by which a hit may push one car into another
// In an online race, the cars of others are put where their own games have them. One that is put above another car has
// at most this many metres of air below it. A car on a bridge has more.
static constexpr float Storey = 1.5f;

// True when there is little space between two boxes: at most `gap` sideways and lengthways, and at most `gapAbove` in
// height. A negative `gap` means that the boxes must reach at least that far into each other. The space is measured
// along the sides of both boxes. If it is too large in one of these directions, the answer is false.
static bool AreClose(const BoxCollider& a, const BoxCollider& b, float gap, float gapAbove) {
    const Vector3 between = b.Owner().Position() - a.Owner().Position();
    if (Length(between) > LongestCar + gap) return false;
    // How far a box reaches from its middle in the direction `way`.
    const auto reach = [](const BoxCollider& box, Vector3 way) {
        const Object& body = box.Owner();
        return (std::abs(Dot(body.Right(), way)) * box.Size.X + std::abs(Dot(body.Up(), way)) * box.Size.Y +
                std::abs(Dot(body.Forward(), way)) * box.Size.Z) /
               2;
    };
    for (const Object* body : {&a.Owner(), &b.Owner()})
        for (const auto& [way, most] :
             {std::pair(body->Right(), gap), std::pair(body->Up(), gapAbove), std::pair(body->Forward(), gap)})
            if (std::abs(Dot(between, way)) > reach(a, way) + reach(b, way) + most) return false;
    return true;
}

bool AreTouching(const Object& car, const Object& other, float gap) {
    // Most cars are far apart. Their positions tell so more quickly than their hulls, which must be searched for.
    if (Distance(car.Position(), other.Position()) > LongestCar + gap) return false;
    return AreTouching(HullOf(car), HullOf(other), gap);
}

BoxCollider* HullOf(const Object& car) { return car.GetInChildren<BoxCollider>(); }

bool AreTouching(const BoxCollider* hull, const BoxCollider* other, float gap) {
    return hull && other && AreClose(*hull, *other, gap, gap);
}

bool IsPutInto(const Object& car, const Object& other) {
    if (Distance(car.Position(), other.Position()) > LongestCar) return false;
    const BoxCollider *hull = HullOf(car), *otherHull = HullOf(other);
    return hull && otherHull && AreClose(*hull, *otherHull, -Pressed, Storey);
}

}  // namespace vexa
