#pragma once

// The inside of the physics folder; only its own files include this.

#include <btBulletDynamicsCommon.h>

namespace engine {

// Tells the physics library which pairs of shapes meet, and how they push each other.
void SetMeetingRules(btCollisionDispatcher& dispatcher, btBroadphaseInterface& broadphase);

}  // namespace engine
