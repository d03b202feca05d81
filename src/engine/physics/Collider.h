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

// A shape in the world of physics: either solid, or a trigger. The layer of its object decides what it collides with
// (Physics::Collides). The collider belongs to the Body on its object or, if there is none, to the nearest one above,
// and moves with that body. A collider without a body is a part of the fixed world: physics never moves it, but it goes
// along when the game moves its object. Disabling the component takes the collider out of the world.
class Collider : public Component {
public:
    // A trigger stops nothing. It only notices when a collider that has a body enters it. Then OnTriggerEntered is
    // called for each of the two colliders: on its own object and, if it has a body, also on the body's object.
    bool IsTrigger = false;
    Vector3 Center;           // in the object's coordinates
    std::string SurfaceName;  // of the surface that the collider has at first; SetSurface can replace that surface

    const Surface* GetSurface() const { return _surface; }
    void SetSurface(const Surface* surface);
    void SetTrigger(bool trigger);  // changes IsTrigger while the collider is in use
    // The body that moves this collider; null for the fixed world.
    Body* AttachedBody() const { return _body; }
    // Makes the shape anew. Call this after you have changed the collider's size.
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
    // Returns the shape about the collider's centre, already scaled, or null when there is nothing to collide with.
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
