#include <algorithm>

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/Object.h"

// What the physics world tells components after each step: which triggers were entered, and what began to touch.
namespace engine {

// Makes the call to each component of the object.
template <class Call>
static void Tell(Object& object, Call call) {
    // A call may destroy components of this object, so they are listed first. It may also lead to a further Tell, which
    // adds its own components behind these.
    static std::vector<Ref<Component>> told;
    const std::size_t first = told.size(), end = first + object.Components().size();
    told.insert(told.end(), object.Components().begin(), object.Components().end());
    for (std::size_t i = first; i < end; ++i) {
        if (Component* component = told[i]) Guarded(*component, call);
    }
    told.resize(first);
}

// The body to which a collision object belongs; null for a collider of the fixed world.
static Body* BodyOf(const btCollisionObject& object) {
    return object.getUserIndex() == OfBody ? static_cast<Body*>(object.getUserPointer()) : nullptr;
}

void PhysicsWorld::FindInside(Collider& trigger, std::vector<Collider*>& inside) const {
    const ColliderState& state = *trigger._state;
    inside.clear();
    for (const Body* body : Bodies) {
        const BodyState& other = *body->_state;
        if (body == trigger._body || !TestAabbAgainstAabb2(other.Min, other.Max, state.Min, state.Max)) continue;
        for (Collider* visitor : other.Colliders) {
            if (!Physics::Collides(trigger.Owner().Layer(), visitor->Owner().Layer())) continue;
            // A body lists only colliders that have a shape, and those are always convex.
            const auto& shape = static_cast<const btConvexShape&>(*visitor->_state->Shape);
            if (Overlaps(trigger, shape, PlaceOf(*visitor))) inside.push_back(visitor);
        }
    }
}

void PhysicsWorld::ReportTriggers() {
    struct Entry {
        Ref<Collider> Trigger, Visitor;
    };
    static std::vector<Entry> entries;
    static std::vector<Collider*> inside;
    entries.clear();
    btVector3 least(1e30f, 1e30f, 1e30f), most = -least;  // bounds of all bodies
    for (const Body* body : Bodies) {
        least.setMin(body->_state->Min);
        most.setMax(body->_state->Max);
    }
    for (Collider* trigger : Triggers) {
        ColliderState& state = *trigger->_state;
        if (!state.Shape || (state.Inside.empty() && !TestAabbAgainstAabb2(least, most, state.Min, state.Max)))
            continue;
        FindInside(*trigger, inside);
        if (inside.empty() && state.Inside.empty()) continue;
        for (Collider* visitor : inside)
            if (std::find(state.Inside.begin(), state.Inside.end(), visitor) == state.Inside.end())
                entries.push_back({trigger, visitor});
        state.Inside = inside;
    }
    // Tells the collider's own object that `other` has met the collider. If the collider belongs to a body on another
    // object, such as a car, tells that object, too.
    const auto reportEntry = [](const Ref<Collider>& collider, const Ref<Collider>& other) {
        if (!collider || !other) return;
        const auto callComponent = [&](Component& component) {
            if (other) component.OnTriggerEntered(*other);
        };
        Body* body = collider->AttachedBody();
        Tell(collider->Owner(), callComponent);
        if (!collider || !body) return;  // the call may have destroyed the collider
        const bool isBodyElsewhere = &body->Owner() != &collider->Owner();
        if (isBodyElsewhere) Tell(body->Owner(), callComponent);
    };
    for (const Entry& entry : entries) {
        reportEntry(entry.Trigger, entry.Visitor);
        reportEntry(entry.Visitor, entry.Trigger);
    }
}

// Where a pair of shapes touches; null when they are only near each other.
static const btManifoldPoint* TouchOf(const btPersistentManifold& manifold) {
    for (int i = 0; i < manifold.getNumContacts(); ++i)
        if (manifold.getContactPoint(i).getDistance() <= 0) return &manifold.getContactPoint(i);
    return nullptr;
}

// The library's contact normal points from object 1 to object 0. The returned normal points to object `side`.
static Vector3 NormalTowards(int side, Vector3 normal) { return normal * (side == 0 ? 1.0f : -1.0f); }

void PhysicsWorld::AddContactNormals(const btPersistentManifold& manifold, Vector3 normal) {
    const btCollisionObject* objects[] = {manifold.getBody0(), manifold.getBody1()};
    for (int side = 0; side < 2; ++side) {
        Body* body = BodyOf(*objects[side]);
        const bool touchesFixedWorld = objects[1 - side]->isStaticObject();
        if (body && touchesFixedWorld) body->_state->ContactNormal += NormalTowards(side, normal);
    }
}

void PhysicsWorld::AddRubbing(const btPersistentManifold& manifold, const btManifoldPoint& point) {
    const btCollisionObject* objects[] = {manifold.getBody0(), manifold.getBody1()};
    const auto velocityAtPoint = [&](const btCollisionObject* object) {
        const btRigidBody* rigid = btRigidBody::upcast(object);
        if (!rigid) return btVector3(0, 0, 0);
        return rigid->getVelocityInLocalPoint(point.getPositionWorldOnB() - rigid->getCenterOfMassPosition());
    };
    const btVector3 difference = velocityAtPoint(objects[1]) - velocityAtPoint(objects[0]);
    // The difference without the part that leads towards the surface or away from it.
    const btVector3 alongSurface = difference - point.m_normalWorldOnB * difference.dot(point.m_normalWorldOnB);
    for (const btCollisionObject* object : objects) {
        Body* body = BodyOf(*object);
        if (body) body->_state->Rubbing = std::max(body->_state->Rubbing, alongSurface.length());
    }
}

bool PhysicsWorld::NoteTouch(const btPersistentManifold& manifold) {
    const auto touch =
        std::find_if(Touches.begin(), Touches.end(), [&](const Touch& known) { return known.Manifold == &manifold; });
    if (touch == Touches.end()) {
        Touches.push_back({&manifold, StepCount});
        return true;
    }
    touch->Step = StepCount;
    return false;
}

Vector3 PhysicsWorld::VelocityBefore(const Collider& collider, Vector3 at) {
    if (!collider._body) return Vector3::Zero;
    // The game moves a kinematic body, and no hit slows it down: it is as fast now as before the step.
    if (collider._body->Kinematic) return collider._body->PointVelocity(at);
    const BodyState& state = *collider._body->_state;
    return state.VelocityBefore +
           Cross(state.SpinBefore, at - FromBullet(state.Rigid->getWorldTransform().getOrigin()));
}

void PhysicsWorld::ReportContacts() {
    struct Report {
        Ref<Object> To;
        Ref<Collider> Own, Other;
        Contact What;
    };
    static std::vector<Report> reports;
    reports.clear();
    for (Body* body : Bodies) {
        body->_state->ContactNormal = {};
        body->_state->Rubbing = 0;
    }
    const int count = Dispatcher->getNumManifolds();
    for (int i = 0; i < count; ++i) {
        const btPersistentManifold& manifold = *Dispatcher->getManifoldByIndexInternal(i);
        const btManifoldPoint* touch = TouchOf(manifold);
        if (!touch) continue;
        const Vector3 normal = FromBullet(touch->m_normalWorldOnB);
        AddContactNormals(manifold, normal);
        AddRubbing(manifold, *touch);
        const bool isNew = NoteTouch(manifold);
        if (!isNew) continue;
        Collider* colliders[] = {ColliderOf(manifold.getBody0(), touch->m_index0),
                                 ColliderOf(manifold.getBody1(), touch->m_index1)};
        if (!colliders[0] || !colliders[1]) continue;
        const Vector3 at = FromBullet(touch->getPositionWorldOnB());
        for (int side = 0; side < 2; ++side) {
            Collider& own = *colliders[side];
            Collider& other = *colliders[1 - side];
            Object& to = own._body ? own._body->Owner() : own.Owner();
            // The velocity with which the two colliders met. It is taken from before the step, because after the step
            // they have already bounced off each other.
            const Vector3 velocity = VelocityBefore(own, at) - VelocityBefore(other, at);
            reports.push_back(
                {&to, &own, &other, {&own, &other, other._body, at, NormalTowards(side, normal), velocity}});
        }
    }
    std::erase_if(Touches, [&](const Touch& touch) { return touch.Step != StepCount; });
    for (const Report& report : reports) {
        if (!report.To) continue;
        Tell(*report.To, [&](Component& component) {
            if (report.Own && report.Other) component.OnCollisionStarted(report.What);
        });
    }
}

}  // namespace engine
