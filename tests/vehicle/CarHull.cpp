#include "vehicle/drive/CarHull.h"

#include <gtest/gtest.h>

#include "engine/physics/Collider.h"

using namespace vexa;

// A car deep in another one, or close above or below it, was put there: no car drives to such a place. But a hit may
// push one car a little way into another.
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
