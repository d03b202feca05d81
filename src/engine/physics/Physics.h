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
    Vector3 RelativeVelocity;  // of the own body as the other one sees it, before they touched
};

// Questions to the world of bodies and colliders, and its laws.
class Physics {
public:
    static RayHit Ray(Vector3 origin, Vector3 direction, float length, LayerMask layers = RayLayers,
                      bool triggersToo = false);
    // The nearest hit on each collider, in the order of distance.
    static std::vector<RayHit> RayAll(Vector3 origin, Vector3 direction, float length, LayerMask layers = RayLayers,
                                      bool triggersToo = false);
    // Writes the nearest of them into a buffer, as many as it holds; returns how many.
    static int RayAll(Vector3 origin, Vector3 direction, float length, std::span<RayHit> hits,
                      LayerMask layers = RayLayers, bool triggersToo = false);
    // Against one collider only, whatever its layer.
    static RayHit Ray(Collider& collider, Vector3 origin, Vector3 direction, float length);

    // Layers. content/config/layers.json names them and lists the pairs that don't collide.
    static int Layer(std::string_view name);  // 0, with a warning, for an unknown name
    static bool Collides(int a, int b);
    static LayerMask CollidingLayers(int layer);

    static Vector3 Gravity();
    static void SetGravity(Vector3 gravity);

    // A fresh world without memory of earlier steps, so that equal scenes run equal. Colliders and bodies
    // that persist are put back in their order. Called when a scene loads.
    static void Reset();

    // The parts of a frame, in this order. The first puts the bodies' objects back from where they were drawn to where
    // the last step left them.
    static void PrepareStep();
    // Moves all bodies on, and tells of triggers and contacts.
    static void Step();
    // Puts the bodies' objects between their places after the last two steps.
    static void PlaceForDrawing();
};

}  // namespace engine
