#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Vectors and rotations as the stored records write them: {"x": 1, "y": 2, "z": 3}.
struct StoredVector3 : Vector3 {
    StoredVector3() = default;
    StoredVector3(Vector3 v) : Vector3(v) {}
    StoredVector3(float x, float y, float z) : Vector3{x, y, z} {}
    static void Describe(auto& type) {
        type.Field("x", &StoredVector3::X);
        type.Field("y", &StoredVector3::Y);
        type.Field("z", &StoredVector3::Z);
    }
};

struct StoredQuaternion : Quaternion {
    StoredQuaternion() = default;
    StoredQuaternion(Quaternion q) : Quaternion(q) {}
    static void Describe(auto& type) {
        type.Field("x", &StoredQuaternion::X);
        type.Field("y", &StoredQuaternion::Y);
        type.Field("z", &StoredQuaternion::Z);
        type.Field("w", &StoredQuaternion::W);
    }
};

// Names an object. The name is known only while the program runs: it isn't stored. Stored records have a number
// instead, which is kept but means nothing to the game.
struct StoredReference {
    std::string Name;
    int InstanceId = 0;
    static void Describe(auto& type) { type.Field("instanceID", &StoredReference::InstanceId); }
};

}  // namespace vexa
