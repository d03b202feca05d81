#include "vehicle/drive/CarHull.h"

#include <cmath>

#include "engine/physics/Collider.h"

namespace vexa {

static constexpr float LongestCar = 8;  // metres

// Two boxes are apart when they are so along a side of one of them.
static bool Overlap(const BoxCollider& a, const BoxCollider& b, float gap) {
    const Vector3 between = b.Owner().Position() - a.Owner().Position();
    if (Length(between) > LongestCar + gap) return false;
    const auto reach = [](const BoxCollider& box, Vector3 way) {
        const Object& body = box.Owner();
        return (std::abs(Dot(body.Right(), way)) * box.Size.X + std::abs(Dot(body.Up(), way)) * box.Size.Y +
                std::abs(Dot(body.Forward(), way)) * box.Size.Z) /
               2;
    };
    for (const Object* body : {&a.Owner(), &b.Owner()})
        for (const Vector3 way : {body->Right(), body->Up(), body->Forward()})
            if (std::abs(Dot(between, way)) > reach(a, way) + reach(b, way) + gap) return false;
    return true;
}

bool AreTouching(const Object& car, const Object& other, float gap) {
    // Most are farther apart, and finding their hulls takes longer.
    if (Distance(car.Position(), other.Position()) > LongestCar + gap) return false;
    return AreTouching(HullOf(car), HullOf(other), gap);
}

BoxCollider* HullOf(const Object& car) { return car.GetInChildren<BoxCollider>(); }

bool AreTouching(const BoxCollider* hull, const BoxCollider* other, float gap) {
    return hull && other && Overlap(*hull, *other, gap);
}

}  // namespace vexa
