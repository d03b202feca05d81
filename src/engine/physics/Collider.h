#pragma once

#include <memory>
#include <string>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/physics/Surface.h"
#include "engine/scene/Component.h"
#include "engine/shapes/Mesh.h"

class btCollisionShape;

namespace engine {

class Body;
struct ColliderState;  // in PhysicsWorld.h

// A solid or a trigger volume. It collides as the layer of its object says (Physics::Collides). The first
// Body on its object or above moves it; without one it is part of the fixed world, which may still be
// moved by hand. Disabling the component takes it out of the world.
class Collider : public Component {
public:
    // A volume that stops nothing. When a collider of a body enters it, OnTriggerEntered is called once on both
    // colliders' objects, and on those of their bodies.
    bool IsTrigger = false;
    Vector3 Center;           // in the object's coordinates
    std::string SurfaceName;  // of the surface that the collider has at first; SetSurface can replace that surface

    const Surface* GetSurface() const { return _surface; }
    void SetSurface(const Surface* surface);
    void SetTrigger(bool trigger);  // changes IsTrigger while the collider is in use
    // The body that moves this collider; null for the fixed world.
    Body* AttachedBody() const { return _body; }
    // Call after changing sizes by hand: the shape is made anew.
    void Rebuild();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    Collider();
    ~Collider() override;

    static void Describe(auto& type) {
        type.Field("IsTrigger", &Collider::IsTrigger);
        type.Field("Center", &Collider::Center);
        type.Field("Surface", &Collider::SurfaceName);
    }

protected:
    // The shape about the collider's centre, already scaled. Null for an empty one.
    virtual std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale) = 0;
    ColliderState& GetState() const { return *_state; }

private:
    friend class Physics;
    friend class Body;
    friend struct PhysicsWorld;
    const Surface* _surface = nullptr;
    Body* _body = nullptr;
    std::unique_ptr<ColliderState> _state;
};

class BoxCollider : public Collider {
public:
    Vector3 Size{1, 1, 1};

    static void Describe(auto& type) {
        Collider::Describe(type);
        type.Field("Size", &BoxCollider::Size);
    }

protected:
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale) override;
};

class SphereCollider : public Collider {
public:
    float Radius = 0.5f;

    static void Describe(auto& type) {
        Collider::Describe(type);
        type.Field("Radius", &SphereCollider::Radius);
    }

protected:
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale) override;
};

// The triangles of a mesh, or its convex hull. On a body, or as a trigger, it is always the hull.
class MeshCollider : public Collider {
public:
    std::shared_ptr<const Mesh> Source;
    bool Convex = false;
    // For a long wall without corners: it pushes bodies only away from its faces, however deep they scrape along it.
    // Set this before the mesh.
    bool IsSmooth = false;

    // Sets the mesh, and makes the shape anew.
    void SetMesh(std::shared_ptr<const Mesh> mesh, bool convex = false);

    static void Describe(auto& type) {
        Collider::Describe(type);
        type.Field("Convex", &MeshCollider::Convex);
    }

protected:
    std::unique_ptr<btCollisionShape> MakeShape(Vector3 scale) override;
};

}  // namespace engine
