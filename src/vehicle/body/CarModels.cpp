#include "vehicle/body/CarModels.h"

#include <algorithm>

#include "engine/base/Application.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Window.h"
#include "engine/physics/Physics.h"
#include "vehicle/body/BodySkin.h"
#include "vehicle/body/CarMeshes.h"
#include "vehicle/body/DriverLoader.h"
#include "vehicle/drive/TuningCalculator.h"
#include "vehicle/drive/parts/CarExhaustSpot.h"
#include "vehicle/effects/CarLights.h"

namespace vexa {

// Metres: the height of the box that touches other cars. It reaches from the sills nearly to the roof, so that no car
// slides under another one or is pushed up onto it.
static constexpr float HullHeight = 1;

// Metres from the camera at which the coarser meshes take over.
static constexpr float LevelDistances[CarDetails] = {0, 17, 46};

// Metres from the camera up to which the letters on a number plate are shown. Farther away they would be too small to
// read. In a window with few pixels the letters are smaller, so the distance is shorter there.
static float LettersShownUpTo() { return 26 * std::min(Window::Size().Y / 1080, 1.0f); }

// Without a screen nobody sees the cars, and they need no shape.
static const CarMeshes& MeshesOf(const CarValues& values, CarUse use = CarUse::Races) {
    static const CarMeshes none;
    return Application::IsHeadless() ? none : CarMeshes::Of(values, use);
}

static MeshRenderer& Show(Object& place, const CarMeshes::Levels& levels) {
    MeshRenderer& renderer = place.Add<MeshRenderer>();
    renderer.SetMesh(levels[0]);
    for (std::size_t i = 1; i < levels.size(); ++i) renderer.AddLevel(LevelDistances[i], levels[i]);
    return renderer;
}

// For parts that lie within the shadow of the body.
static MeshRenderer& ShowWithoutShadow(Object& body, const char* name, const CarMeshes::Levels& levels) {
    MeshRenderer& renderer = Show(Object::Create(name, &body), levels);
    renderer.CastsShadow = false;
    return renderer;
}

Vector3 CarModels::WheelPosition(const CarValues& values, WheelPlace place) {
    switch (place) {
        case WheelPlace::FL:
            return values.FrontLeftWheelPos;
        case WheelPlace::FR:
            return values.FrontRightWheelPos;
        case WheelPlace::RL:
            return values.RearLeftWheelPos;
        case WheelPlace::RR:
            break;
    }
    return values.RearRightWheelPos;
}

float CarModels::RideHeight(const CarValues& values) {
    const float weight = TuningCalculator::DrivenMass(values.CarMass) * 9.81f / 4;  // newtons on a wheel
    const float springLength = values.RearSpringTravel * (1 - weight / values.RearSpringMaxForce);
    // The upper end of the spring is fixed to the car at RearLeftWheelPos. At its lower end is the middle of the wheel.
    return springLength + values.WheelRadius - values.RearLeftWheelPos.Y;
}

// Null when the car names no template for the part. The caller then builds the part from the car's design.
static Object* MakeFromTemplate(const std::string& model, Object& parent) {
    return model.empty() ? nullptr : Instantiate(model, &parent);
}

static void AddNumber(Object& body, const CarValues& values) {
    MeshRenderer& number = Object::Create("Number", &body).Add<MeshRenderer>();
    number.CastsShadow = false;
    number.AddLevel(LettersShownUpTo(), nullptr);
    CarModels::SetNumber(body, values, CarModels::FirstCar);
}

static void AddLights(Object& body, const CarValues& values, const CarMeshes& meshes) {
    MeshRenderer& tail = ShowWithoutShadow(body, "TailLamps", meshes.TailLamps);
    CarLights& lights = body.Add<CarLights>();
    lights.TailLamps = &tail;
    lights.AddHalos();
    // The first pair of lamps on the nose lights the road.
    for (const BodyPlate& plate : CarBodyDesign::Of(values).Plates) {
        const bool isPair = plate.At.X != 0;  // a plate that isn't in the car's middle is repeated on the other side
        if (plate.Look != BodyLook::Lamp || plate.On != BodySide::Nose || !isPair) continue;
        lights.AddHeadlamps(BodySkin(values).On(BodySide::Nose, plate.At, 0));
        break;
    }
}

// In an open car the driver is a whole figure, and the car's design says where he sits. In a closed car he has two
// meshes: the helmet's stripe, and the helmet with the rest of him. Some closed cars show no driver.
static void AddDriver(Object& body, const CarValues& values, const CarMeshes& meshes, CarUse use) {
    DriverLoader& driver = body.Add<DriverLoader>();
    const Vector3 place = CarBodyDesign::Of(values).Driver;
    if (place != Vector3::Zero) {
        Object& seat = Object::Create("Seat", &body);
        seat.SetLocalPosition(place);
        driver.DriverPrefab = "vehicles/driver";
        driver.DriverSpot = &seat;
    } else if (meshes.Helmet[0]) {
        driver.Helmet = &ShowWithoutShadow(body, "Helmet", meshes.Helmet);
        driver.HelmetStripe = &ShowWithoutShadow(body, "Stripe", meshes.HelmetStripe);
        // In races the helmet rises as the camera comes from behind the car to its side. So it shows first in the rear
        // window, and then in the window of a door.
        if (use == CarUse::Races) driver.Rise = RiseOfDriver(BodySkin(values));
    }
}

static void AddExhausts(Object& body, const CarBodyDesign& design) {
    CarExhaustSpot& exhaust = body.Add<CarExhaustSpot>();
    const auto addOutlet = [&](Vector3 place) {
        Object& outlet = Object::Create("Exhaust", &body);
        outlet.SetLocalPosition(place);
        outlet.SetLocalRotation(Quaternion::Euler(0, 180, 0));
        exhaust.inspExhaustSpots.push_back(&outlet);
    };
    for (const Vector3& end : design.Exhausts) {
        const bool isRepeatedOnOtherSide = end.X != 0 && !design.SingleExhaust;
        if (isRepeatedOnOtherSide) addOutlet({-end.X, end.Y, end.Z});
        addOutlet(end);
    }
}

// The box that touches other cars.
static void AddHull(Object& body, const CarValues& values, const CarBodyDesign& design) {
    const float width = values.FrontRightWheelPos.X - values.FrontLeftWheelPos.X + values.WheelWidth * 0.7f;
    // The plan's points run from tail to nose. The X of each says where it lies along the car.
    const float back = design.Plan.front().X, front = design.Plan.back().X;
    const float low = values.WheelRadius * 0.75f - 0.02f;  // metres above the road, at the sills
    Object& hull = Object::Create("Hull", &body);
    hull.SetLocalPosition({0, low + HullHeight / 2, (back + front) / 2});
    BoxCollider& box = hull.Add<BoxCollider>();
    box.SetSurface(&Surface::Named("CarBody"));
    box.Size = {width, HullHeight, front - back};
    box.Rebuild();
}

Object& CarModels::MakeBody(const CarValues& values, Object& parent, bool isGhost, CarUse use) {
    const bool usesGhostTemplate = isGhost && !values.GhostCarChassis.empty();
    if (Object* made = MakeFromTemplate(usesGhostTemplate ? values.GhostCarChassis : values.CarChassis, parent))
        return *made;
    Object& body = Object::Create("Body", &parent);
    const CarBodyDesign& design = CarBodyDesign::Of(values);
    const CarMeshes& meshes = MeshesOf(values, use);
    Show(body, meshes.Body).SetMaterial("paint", Material::Named("car-body")->Clone());
    AddNumber(body, values);
    AddLights(body, values, meshes);
    AddDriver(body, values, meshes, use);
    AddExhausts(body, design);
    AddHull(body, values, design);
    return body;
}

std::string CarModels::NumberOf(const CarValues& values, int car) {
    constexpr int Step = 37, Numbers = 90;  // no common divisor: so no number comes twice within 90 cars
    const std::string& own = CarBodyDesign::Of(values).NumberPlate;
    if (own.empty() || car == FirstCar) return own;
    const std::string letters = own.substr(0, own.find(' '));  // "PIN" of "PIN 12"
    return letters + " " + std::to_string(10 + car * Step % Numbers);
}

void CarModels::SetNumber(Object& body, const CarValues& values, int car) {
    const Object* number = body.Find("Number");
    if (number && !Application::IsHeadless())
        number->Get<MeshRenderer>()->SetMesh(CarMeshes::Number(values, NumberOf(values, car)));
}

Object& CarModels::MakeWheel(const CarValues& values, WheelPlace place, Object& parent) {
    const std::string* models[] = {&values.FrontLeftWheel, &values.FrontRightWheel, &values.RearLeftWheel,
                                   &values.RearRightWheel};
    if (Object* made = MakeFromTemplate(*models[static_cast<std::size_t>(place)], parent)) return *made;
    Object& wheel = Object::Create("Wheel", &parent);
    Object& shown = Object::Create("Tyre", &wheel);
    const bool isLeft = place == WheelPlace::FL || place == WheelPlace::RL;
    if (isLeft) shown.SetLocalRotation(Quaternion::Euler(0, 180, 0));
    Show(shown, MeshesOf(values).Wheel);
    return wheel;
}

}  // namespace vexa
