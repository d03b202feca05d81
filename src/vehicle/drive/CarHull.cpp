#include "vehicle/drive/CarHull.h"

#include <cmath>
#include <utility>

#include "engine/physics/Collider.h"

namespace vexa {

static constexpr float LongestCar = 8;  // metres
static constexpr float Pressed = 0.6f;  // metres by which a hit may push one car into another
// Metres of air over a car in which another one still counts as put into it. A car on a bridge above has more.
static constexpr float Storey = 1.5f;

// Whether there is at most `gap` between two boxes, and at most `gapAbove` if one is over the other. With a `gap` below
// 0 they must reach that far into each other. Boxes are apart if there is more in the direction of any of their sides.
static bool Overlap(const BoxCollider& a, const BoxCollider& b, float gap, float gapAbove) {
    const Vector3 between = b.Owner().Position() - a.Owner().Position();
    if (Length(between) > LongestCar + gap) return false;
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
    // Most cars are farther apart, and finding their hulls takes longer.
    if (Distance(car.Position(), other.Position()) > LongestCar + gap) return false;
    return AreTouching(HullOf(car), HullOf(other), gap);
}

BoxCollider* HullOf(const Object& car) { return car.GetInChildren<BoxCollider>(); }

bool AreTouching(const BoxCollider* hull, const BoxCollider* other, float gap) {
    return hull && other && Overlap(*hull, *other, gap, gap);
}

bool IsPutInto(const Object& car, const Object& other) {
    if (Distance(car.Position(), other.Position()) > LongestCar) return false;
    const BoxCollider *hull = HullOf(car), *otherHull = HullOf(other);
    return hull && otherHull && Overlap(*hull, *otherHull, -Pressed, Storey);
}

}  // namespace vexa
