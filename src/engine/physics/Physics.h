#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

namespace engine {

// One bit for each layer.
using LayerMask = std::uint32_t;
inline constexpr LayerMask AllLayers = 0xffffffffu;
inline constexpr int LayerIgnoreRays = 2;  // "IgnoreRays" in content/config/layers.json
// The layers that rays meet when nothing else is said.
inline constexpr LayerMask RayLayers = AllLayers & ~(1u << LayerIgnoreRays);

struct RayHit {
    Vector3 Point;
    Vector3 Normal;
    float Distance = 0;
    Collider* Hit = nullptr;  // null: nothing was met

    explicit operator bool() const { return Hit != nullptr; }
};

// Two bodies, or a body and the fixed world, that began to touch in this step. Each side is told by OnCollisionStarted:
// `Own` is its own collider.
struct Contact {
    Collider* Own = nullptr;
    Collider* Other = nullptr;
    Body* OtherBody = nullptr;  // null for the fixed world
    Vector3 Point;
    Vector3 Normal;            // out of the other collider
    Vector3 RelativeVelocity;  // the velocity of the own body minus that of the other body, before they touched
};

// The world of bodies and colliders: what a ray meets in it, which layers collide, its gravity and its steps.
class Physics {
public:
    // The nearest hit of a ray that begins at `origin` and is `length` metres long. `direction` may have any length.
    static RayHit Ray(Vector3 origin, Vector3 direction, float length, LayerMask layers = RayLayers,
                      bool triggersToo = false);
    // The nearest hit on each collider, in the order of distance.
    static std::vector<RayHit> RayAll(Vector3 origin, Vector3 direction, float length, LayerMask layers = RayLayers,
                                      bool triggersToo = false);
    // Writes the nearest hit on each collider into `hits`, in the order of distance, until `hits` is full. Returns how
    // many hits it has written.
    static int RayAll(Vector3 origin, Vector3 direction, float length, std::span<RayHit> hits,
                      LayerMask layers = RayLayers, bool triggersToo = false);
    // Looks for a hit on this one collider, whatever its layer.
    static RayHit Ray(Collider& collider, Vector3 origin, Vector3 direction, float length);

    // Layers. content/config/layers.json names them and lists the pairs that don't collide.
    static int Layer(std::string_view name);  // 0, with a warning, for an unknown name
    static bool Collides(int a, int b);
    static LayerMask CollidingLayers(int layer);

    static Vector3 Gravity();
    static void SetGravity(Vector3 gravity);

    // Called when a scene loads. Makes a new world that knows nothing of earlier steps, so that equal scenes run equal.
    // Colliders and bodies that outlive the old scene go into the new world in the same order as before.
    static void Reset();

    // A frame calls PrepareStep and Step for each fixed step that is due, and then PlaceForDrawing.

    // Puts the bodies' objects back to where the last step left them. PlaceForDrawing has moved them away from there.
    static void PrepareStep();
    // Moves all bodies on, and tells of triggers and contacts.
    static void Step();
    // Most pictures are drawn at a moment between two steps. So this puts each body's object between its place before
    // the last step and its place after it.
    static void PlaceForDrawing();
};

}  // namespace engine
