#include "vehicle/drive/CarHull.h"

#include <gtest/gtest.h>

#include "engine/physics/Collider.h"

using namespace vexa;

// No car drives into another one, right under it or onto its roof: a car in such a place was put there. But a hit may
// press two cars a little into each other, and one may pass far above the other on a bridge.
TEST(CarHull, TellsACarThatWasPutIntoAnotherFromOneThatDroveThere) {
    const auto park = [](Vector3 place) -> Object& {
        Object& car = Object::Create("Car");
        car.Add<BoxCollider>().Size = {2, 1.2f, 4.5f};
        car.SetPosition(place);
        return car;
    };
    const Object& car = park({});
    struct Case {
        const char* Where;
        Vector3 Place;
        bool IsPut;
    };
    const Case cases[] = {
        {"beside it", {1.8f, 0, 0}, false},   {"at its bumper", {0, 0, 4.2f}, false},
        {"on a bridge", {0, 4.5f, 0}, false}, {"in it", {0.5f, 0, 1}, true},
        {"under it", {0.3f, -1.5f, 0}, true}, {"under its nose", {0, -1.1f, 3}, true},
        {"on its roof", {0, 1.3f, -1}, true},
    };
    for (const Case& each : cases) EXPECT_EQ(IsPutInto(park(each.Place), car), each.IsPut) << each.Where;
    World::Instance().Clear();
}
