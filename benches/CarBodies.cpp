#include <algorithm>

#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/base/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/ui/Drawing.h"
#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/body/CarMeshes.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/body/CarPaint.h"

namespace vexa {

// How many milliseconds it takes to make the meshes of a car, in all its levels of detail: for the car that takes
// longest.
static double MeasureMeshing() {
    double longest = 0;
    for (const CarValues* values : MasterCatalog::AllCars())
        longest = std::max(longest, MedianOf(5, [&] { return SecondsOf([&] { CarMeshes::Make(*values); }); }));
    return longest * 1000;
}

// The triangles of a car with its four wheels, for the car that has most.
static double CountTriangles() {
    std::size_t most = 0;
    for (const CarValues* values : MasterCatalog::AllCars()) {
        const CarMeshes& meshes = CarMeshes::Of(*values);
        most = std::max(most, meshes.Body[0]->Indices.size() / 3 + 4 * meshes.Wheel[0]->Indices.size() / 3);
    }
    return static_cast<double>(most);
}

// How many milliseconds six cars on the grid add to a frame. The camera stands right behind them.
static double MeasureSixCars() {
    OpenUnseenWindow();
    Application::SetHeadless(false);
    Time::DriveByHand(/*unixStart=*/0);
    World::Instance().Clear();
    Object& sun = Object::Create("Sun");
    sun.SetLocalRotation(Quaternion::Euler(24, 55, 0));
    sun.Add<Light>();
    Object& eye = Object::Create("Camera");
    eye.SetPosition({0, 2.6f, -8});
    eye.SetRotation(Quaternion::Euler(9, 0, 0));
    eye.Add<Camera>();
    const double empty = MedianOf(31, DrawFrame);  // milliseconds
    for (int i = 0; i < 6; ++i) {
        const CarValues& values = *MasterCatalog::AllCars()[static_cast<std::size_t>(i)];
        Object& car = Object::Create("Car");
        car.SetPosition({i % 2 ? 1.9f : -1.9f, 0, static_cast<float>(i) * 4});
        CarPaint::ApplyDefaultCosmetics(values, /*look=*/{}, CarModels::MakeBody(values, car));
        for (const WheelPlace place : {WheelPlace::FL, WheelPlace::FR, WheelPlace::RL, WheelPlace::RR})
            CarModels::MakeWheel(values, place, car).SetLocalPosition(CarModels::WheelPosition(values, place));
    }
    MedianOf(31, DrawFrame);  // the first frames send the cars to the graphics card
    const double full = MedianOf(31, DrawFrame);
    World::Instance().Clear();
    return full - empty;
}

// How many milliseconds it takes to draw the picture of a car, as large as on a card of the garage.
static double MeasurePicture() {
    const engine::Sprite& picture = *engine::Sprite::Find("car-marlowe");
    return 1000 * MedianOf(9, [&] {
               return SecondsOf([&] { DrawSprite(picture, {200, 112}, /*scale=*/1, /*greyscale=*/false); });
           });
}

static Bench picture("car-picture-ms", "ms", "<5", MeasurePicture);
static Bench sixCars("six-cars-draw-ms", "ms", "<8", MeasureSixCars);
static Bench meshing("car-body-ms", "ms", "<5", MeasureMeshing);
static Bench triangles("car-body-triangles", "", "<9500", CountTriangles);

}  // namespace vexa
