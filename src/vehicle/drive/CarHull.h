#pragma once

#include "core/UseEngine.h"

namespace engine {
class BoxCollider;
}

namespace vexa {

// Whether the bodies of two cars are less than `gap` metres apart.
bool AreTouching(const Object& car, const Object& other, float gap);

// Whether one car stands in the other, or right over or under it. Nobody gets there by driving, but in an online race
// the cars of others are put where their own games have them.
bool IsPutInto(const Object& car, const Object& other);

// The hull of a car, for code that asks AreTouching often: the hull exists as long as the car.
engine::BoxCollider* HullOf(const Object& car);
bool AreTouching(const engine::BoxCollider* hull, const engine::BoxCollider* other, float gap);

}  // namespace vexa
