#pragma once

// The inside of the physics folder; only its own files include this.

#include <btBulletDynamicsCommon.h>

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/FixedMap.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Seams.h"

namespace engine {

inline btVector3 ToBullet(Vector3 v) { return {v.X, v.Y, v.Z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.X, q.Y, q.Z, q.W}; }
inline Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

// The user index of a collision object whose user pointer is a body, not a collider.
inline constexpr int OfBody = 1;

// What the physics keeps about a collider. Colliders without a body are the fixed world: the road, the land, the walls.
struct ColliderState {
    std::unique_ptr<btCollisionShape> Shape;          // null until Refresh makes it, and for an empty mesh
    std::unique_ptr<btCollisionObject> Object;        // only in the fixed world, and not for triggers
    btTransform InBody = btTransform::getIdentity();  // where it stands, seen from its body's object
    btVector3 Min{0, 0, 0}, Max{0, 0, 0};             // world bounds
    std::uint32_t PlaceVersion = 0;                   // the object's, when Refresh last looked; 0: not yet
    int Layer = 0;
    bool InWorld = false;
    std::vector<Collider*> Inside;  // of a trigger: what has entered and not left

    // What a mesh's shape refers to.
    std::vector<Vector3> Points;
    std::vector<int> Indices;
    std::unique_ptr<btTriangleIndexVertexArray> Triangles;
    std::optional<Seams> MeshSeams;
    // The faces of a solid shape, three corners each, about its centre; made on first use.
    std::vector<btVector3> Faces;
};

// What the physics keeps about a body.
struct BodyState {
    btCompoundShape Shape;
    std::optional<btRigidBody> Rigid;
    std::vector<Collider*> Colliders;  // in the order of the shape's children
    // Set by the game. What isn't set follows from the colliders.
    std::optional<Vector3> Center, Inertia;
    std::optional<float> Friction;
    Vector3 ShapeCenter;                   // the middle of the colliders
    float MaxSpin = 7;                     // radians a second
    btVector3 Min{0, 0, 0}, Max{0, 0, 0};  // world bounds
    // The meshes of the fixed world that the body may touch in a step.
    std::vector<const Collider*> Near;
    std::uint32_t NearStep = 0;  // the step for which they were found
    // Where the body's object stood after the last step, and after the step before that.
    Vector3 Position, LastPosition;
    Quaternion Rotation, LastRotation;
    // That of its object, until the game moves the object: then, and with 0, the next Refresh puts the body there.
    std::uint32_t PlaceVersion = 0;
    bool IsGliding = false;              // kinematic, but drawn on its way from LastPosition to Position
    Vector3 VelocityBefore, SpinBefore;  // before the last step
    Vector3 ContactNormal;               // summed over the touches with the fixed world
    float Rubbing = 0;                   // metres a second, along whatever it touches
    int Layers = 0;                      // those of all its colliders, as bits
    bool InWorld = false;
    bool ShapeChanged = true;  // the next Refresh makes the shape anew

    Vector3 CenterOfMass() const { return Center.value_or(ShapeCenter); }
};

// All colliders and bodies, and the physics library's world in which they move.
struct PhysicsWorld {
    static PhysicsWorld& Instance();

    PhysicsWorld();
    // Forgets all that earlier steps left behind; colliders and bodies stay, in their order.
    void StartAnew();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    void Add(Body& body);
    void Remove(Body& body);
    // Takes over what was moved, resized or put on another layer since the last step or question.
    void Refresh();
    bool Changed = true;  // a collider or body has come, gone or got other properties: the next Refresh looks at all

    // The parts of a frame: see Physics::PrepareStep.
    void BeforeStep();
    void Step(float deltaTime);
    // 0 puts the objects where the step before the last one left them, 1 where the last one did.
    void PlaceForDrawing(float fraction);

    // The collider behind a collision object. A body's shape has a child for each of its colliders: `child` says which.
    static Collider* ColliderOf(const btCollisionObject* object, int child);
    // The layers that collide with any of `layers`. Both are sets of bits.
    static int CollidingWith(int layers);
    // Where the collider stands in the world, moved with its body if it has one.
    static btTransform PlaceOf(const Collider& collider);
    static btCollisionShape* ShapeOf(Collider& collider) { return collider._state->Shape.get(); }
    static std::vector<btVector3>& FacesOf(Collider& collider) { return collider._state->Faces; }
    // The bounds of a collider in the fixed world.
    static Bounds BoxOf(const Collider& collider) {
        return {FromBullet(collider._state->Min), FromBullet(collider._state->Max)};
    }
    // The points of a mesh about its centre, and three indices for each triangle.
    static std::pair<const std::vector<Vector3>&, const std::vector<int>&> TrianglesOf(const Collider& collider) {
        return {collider._state->Points, collider._state->Indices};
    }
    // Whether a body may touch the mesh in this step.
    bool IsNear(BodyState& body, const Collider& mesh) const;
    static const BodyState& StateOf(const Body& body) { return *body._state; }
    static BodyState& StateOf(Body& body) { return *body._state; }
    // Whether the collider meets the shape at that place; never for a collider that isn't convex.
    static bool Overlaps(Collider& collider, const btConvexShape& shape, const btTransform& place);

    std::vector<Collider*> Fixed, Triggers;  // Fixed: without triggers; Triggers: those of bodies too
    std::vector<Body*> Bodies;
    std::uint32_t FixedVersion = 1;  // grows whenever the fixed world changes
    // The map of the fixed world; null after each change, until the fixed world has held still for a step.
    const FixedMap* Map() const { return _map && _mapVersion == FixedVersion && _map->IsUsable() ? &*_map : nullptr; }

    // Two shapes, and the last step in which they touched.
    struct Touch {
        const btPersistentManifold* Manifold;
        std::uint32_t Step;
    };
    std::vector<Touch> Touches;
    std::uint32_t StepCount = 0;
    Vector3 Gravity;

    std::unique_ptr<btDefaultCollisionConfiguration> Configuration;
    std::unique_ptr<btCollisionDispatcher> Dispatcher;
    std::unique_ptr<btDbvtBroadphase> Broadphase;
    std::unique_ptr<btSequentialImpulseConstraintSolver> Solver;
    std::unique_ptr<btDiscreteDynamicsWorld> World;

private:
    std::optional<FixedMap> _map;
    std::uint32_t _mapVersion = 0, _lastStepVersion = 0;  // of the fixed world
    std::uint64_t _seenChanges = 0;                       // ObjectChanges at the last Refresh
    bool _isInFixedStep = false;                          // between BeforeStep and Step: OnFixedStep is called
    void MakeWorld();
    void DropWorld();
    // Gives the collider to the body that it has now, or to the fixed world.
    void AddAgain(Collider& collider);
    void AddToWorld(Body& body);
    void RefreshFixed(Collider& collider);
    void AddFixedObject(Collider& collider, const btTransform& place);
    // Moves the trigger to where its body has taken it.
    void CarryTrigger(Collider& trigger);
    void RefreshBody(Body& body);
    // Sets the body's place to that of its object.
    void TakeOverPlace(Body& body);
    // Tells the library where the body is.
    void PlaceRigid(Body& body);
    // Makes the body's shape anew from its colliders, and puts the body back into the world with it.
    void BuildShape(Body& body);
    static void PrepareColliders(Body& body);
    // Hands on the body's mass, inertia and gravity, and whether it is kinematic.
    void SetMass(Body& body);
    void MakeMapWhenStill();
    // Puts each object where the step has left its body.
    void MoveObjects();
    // Lists the meshes that the body may touch in this step.
    static void FindNear(BodyState& body, const FixedMap& map);
    void ReportTriggers();
    // Lists the colliders of all bodies that the trigger holds now.
    void FindInside(Collider& trigger, std::vector<Collider*>& inside) const;
    void ReportContacts();
    // Adds to the ContactNormal of a body that touches the fixed world.
    static void AddContactNormals(const btPersistentManifold& manifold, Vector3 normal);
    // Notes on both bodies how fast they slide along each other.
    static void AddRubbing(const btPersistentManifold& manifold, const btManifoldPoint& point);
    // Remembers that the two touch in this step. Returns true if they didn't in the step before.
    bool NoteTouch(const btPersistentManifold& manifold);
    // How fast the collider moved at that point before the step.
    static Vector3 VelocityBefore(const Collider& collider, Vector3 at);
    friend class Body;
};

}  // namespace engine
