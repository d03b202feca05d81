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

// The user pointer of a collision object leads to a Body if its user index is OfBody, and else to a Collider.
inline constexpr int OfBody = 1;

// The PlaceVersion of a game object begins at 1 and grows whenever the object moves. The physics notes the version that
// it has seen last, and so finds out later whether the object has moved. By noting MustBePlaced, which is no object's
// version, it lets the next Refresh place the collider or body in any case.
inline constexpr std::uint32_t MustBePlaced = 0;

// What the physics keeps about a collider. Colliders without a body are the fixed world: the road, the land, the walls.
struct ColliderState {
    std::unique_ptr<btCollisionShape> Shape;          // null until Refresh makes it, and for an empty mesh
    std::unique_ptr<btCollisionObject> Object;        // only in the fixed world, and not for triggers
    btTransform InBody = btTransform::getIdentity();  // the collider's place, seen from the game object of its body
    btVector3 Min{0, 0, 0}, Max{0, 0, 0};             // world bounds
    // The PlaceVersion that the collider's game object had at the last Refresh, or MustBePlaced.
    std::uint32_t PlaceVersion = MustBePlaced;
    int Layer = 0;
    bool InWorld = false;
    std::vector<Collider*> Inside;  // of a trigger: what has entered and not left

    // What a mesh's shape refers to.
    std::vector<Vector3> Points;
    std::vector<int> Indices;
    std::unique_ptr<btTriangleIndexVertexArray> Triangles;
    std::optional<Seams> MeshSeams;
    // The triangles of a convex shape, such as a box: three corners for each, as seen from the collider's centre. Empty
    // until they are first needed.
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
    std::uint32_t NearStep = 0;  // the step for which `Near` was listed
    // Where the body's object stood after the last step.
    Vector3 Position;
    Quaternion Rotation;
    // Where the body's object stood one step earlier. Pictures show the object on its way from there to Position.
    Vector3 LastPosition;
    Quaternion LastRotation;
    // The PlaceVersion that the body's game object had when the physics last moved it or read its place. If the object
    // has another version now, the game has moved it, and the next Refresh puts the body where the object is. With
    // MustBePlaced, Refresh does so in any case.
    std::uint32_t PlaceVersion = MustBePlaced;
    // A kinematic body usually jumps to where the game puts it. While this is set, pictures show it on its way from
    // LastPosition to Position.
    bool IsGliding = false;
    Vector3 VelocityBefore, SpinBefore;  // before the last step
    Vector3 ContactNormal;               // the sum of the normals of all contacts with the fixed world
    float Rubbing = 0;                   // metres a second, along whatever it touches
    int Layers = 0;                      // the layers of all its colliders, as bits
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
    // Finds the colliders and bodies that the game has moved, changed or put on another layer since the last Refresh,
    // and brings the physics up to date. Called before each step, and before each question to the world, such as what a
    // ray hits.
    void Refresh();
    // Set when a collider or body was added, removed or given other properties. Then the next Refresh looks at all of
    // them, even if no object has moved.
    bool Changed = true;

    // A frame calls BeforeStep and Step for each fixed step that is due, and then PlaceForDrawing.
    void BeforeStep();
    void Step(float deltaTime);
    // Puts the object of each body on its way from LastPosition to Position. `fraction` is the part of the way that the
    // object has gone, from 0 to 1.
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
    // The points of a mesh, seen from the collider's centre, and three indices for each triangle.
    static std::pair<const std::vector<Vector3>&, const std::vector<int>&> TrianglesOf(const Collider& collider) {
        return {collider._state->Points, collider._state->Indices};
    }
    // Whether a body may touch the mesh in this step. The first question in a step fills the body's list `Near`.
    bool IsNear(BodyState& body, const Collider& mesh) const;
    static const BodyState& StateOf(const Body& body) { return *body._state; }
    static BodyState& StateOf(Body& body) { return *body._state; }
    // Whether the collider would overlap `shape` at `place`. Always false for a collider that isn't convex.
    static bool Overlaps(Collider& collider, const btConvexShape& shape, const btTransform& place);

    std::vector<Collider*> Fixed;     // the colliders of the fixed world, but no triggers
    std::vector<Collider*> Triggers;  // all triggers, also those that a body carries along
    std::vector<Body*> Bodies;
    std::uint32_t FixedVersion = 1;  // grows whenever the fixed world changes
    // The map of the fixed world; null after each change, until the fixed world has held still for a step.
    const FixedMap* Map() const { return _map && _mapVersion == FixedVersion && _map->IsUsable() ? &*_map : nullptr; }

    // Two shapes that touch. The library keeps one manifold for each pair of shapes that are near each other.
    struct Touch {
        const btPersistentManifold* Manifold;
        std::uint32_t Step;  // the last step in which the two shapes touched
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
    std::uint32_t _mapVersion = 0;       // the FixedVersion of which `_map` was made
    std::uint32_t _lastStepVersion = 0;  // the FixedVersion at the last step
    std::uint64_t _seenChanges = 0;      // ObjectChanges at the last Refresh
    bool _isInFixedStep = false;         // true from BeforeStep to Step, while the game's OnFixedStep calls run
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
    // Tells the library the body's mass, inertia and gravity, and whether it is kinematic.
    void SetMass(Body& body);
    void MakeMapWhenStill();
    // Puts each object where the step has left its body.
    void MoveObjects();
    // Lists the meshes that the body may touch in this step.
    static void FindNear(BodyState& body, const FixedMap& map);
    void ReportTriggers();
    // Fills `inside` with the colliders that overlap the trigger now. Only colliders of bodies are looked at.
    void FindInside(Collider& trigger, std::vector<Collider*>& inside) const;
    void ReportContacts();
    // Adds to the ContactNormal of a body that touches the fixed world.
    static void AddContactNormals(const btPersistentManifold& manifold, Vector3 normal);
    // Notes on both bodies how fast they slide along each other.
    static void AddRubbing(const btPersistentManifold& manifold, const btManifoldPoint& point);
    // Remembers that the manifold's two shapes touch in this step. Returns true if they didn't touch in the step
    // before.
    bool NoteTouch(const btPersistentManifold& manifold);
    // How fast the point `at` of the collider moved before the step.
    static Vector3 VelocityBefore(const Collider& collider, Vector3 at);
    friend class Body;
};

}  // namespace engine
