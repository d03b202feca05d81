/*
 * Builds a plain car from boxes and a cylinder, with proportions that follow the wheel positions
 * and wheel size in CarValues. MakeBody makes the shell, the exhaust outlets and the collision
 * hull under one object. MakeWheel builds a wheel around its own hub and leaves it to the caller
 * to put it in place.
 */
#include "vehicle/CarModels.h"

#include "engine/MeshRenderer.h"
#include "engine/Physics.h"
#include "engine/Shapes.h"
#include "vehicle/CarExhaustSpot.h"
#include "vehicle/TuningCalculator.h"

namespace vexa {

static void AddPart(Object& parent, const Mesh& mesh, Vector3 position, const char* material) {
    Object& part = Object::Create("Part", &parent);
    part.SetLocalPosition(position);
    auto shape = std::make_shared<Mesh>(mesh);
    MeshRenderer& renderer = part.Add<MeshRenderer>();
    renderer.SetMesh(std::move(shape));
    renderer.SetMaterial(Material::Create(material));
}

Vector3 CarModels::WheelPosition(const CarValues& values, WheelPlace place) {
    switch (place) {
        case WheelPlace::FL:
            return values.FrontLeftWheelPos;
        case WheelPlace::FR:
            return values.FrontRightWheelPos;
        case WheelPlace::RL:
            return values.RearLeftWheelPos;
        // Leaves the switch, so that a value outside the enum gets a wheel position as well.
        case WheelPlace::RR:
            break;
    }
    return values.RearRightWheelPos;
}

float CarModels::RideHeight(const CarValues& values) {
    const float weight = TuningCalculator::GetBodysMassValue(1, values.CarMass, 5, 1.5f) * 9.81f / 4;
    const float length = values.RearSpringTravel * (1 - weight / values.RearSpringMaxForce);
    return length + values.WheelRadius - values.RearLeftWheelPos.Y;
}

Object& CarModels::MakeBody(const CarValues& values, Object& parent, bool) {
    Object& body = Object::Create("Body", &parent);
    const float width = values.FrontRightWheelPos.X - values.FrontLeftWheelPos.X + values.WheelWidth * 0.7f;
    // Wheels at 1.4 and -1.2 with a radius of 0.35 give 2.6 + 0.84 + 0.3 = 3.74, centred at 0.1.
    const float length = values.FrontLeftWheelPos.Z - values.RearLeftWheelPos.Z + 2.4f * values.WheelRadius + 0.3f;
    const float middle = (values.FrontLeftWheelPos.Z + values.RearLeftWheelPos.Z) / 2;
    const float floor = values.WheelRadius * 0.75f;
    AddPart(body, MakeBox({width, 0.55f, length}, 0.12f, values.CarColorRed.WithAlpha(1)), {0, floor + 0.275f, middle},
            "paint");
    // The cabin's lower side is 0.5 above the floor and the shell's top 0.55, so they overlap and
    // leave no gap.
    AddPart(body, MakeBox({width * 0.8f, 0.5f, length * 0.45f}, 0.15f, Color::Hex("#20262C")),
            {0, floor + 0.75f, middle - 0.2f}, "glass");

    CarExhaustSpot& exhaust = body.Add<CarExhaustSpot>();
    for (const float side : {-1.0f, 1.0f}) {
        Object& outlet = Object::Create("Exhaust", &body);
        outlet.SetLocalPosition({side * width * 0.28f, floor + 0.05f, middle - length / 2});
        // Turned round, so that the outlet's forward axis points away from the tail.
        outlet.SetLocalRotation(Quaternion::Euler(0, 180, 0));
        exhaust.inspExhaustSpots.push_back(&outlet);
    }

    Object& hull = Object::Create("Hull", &body);
    hull.SetLocalPosition({0, floor + 0.16f, middle});
    BoxCollider& box = hull.Add<BoxCollider>();
    box.SetSurface(&Surface::Named("CarBody"));
    box.Size = {width, 0.36f, length};
    box.Rebuild();
    return body;
}

Object& CarModels::MakeWheel(const CarValues& values, WheelPlace, Object& parent) {
    Object& wheel = Object::Create("Wheel", &parent);
    Object& tyre = Object::Create("Tyre", &wheel);
    // Lays the cylinder's axis along x, like an axle. The tyre has this turn and not the wheel, so
    // that a caller can set the wheel's rotation without undoing it.
    tyre.SetLocalRotation(Quaternion::Euler(0, 0, 90));
    MeshRenderer& renderer = tyre.Add<MeshRenderer>();
    renderer.SetMesh(std::make_shared<Mesh>(
        MakeCylinder(values.WheelRadius, values.WheelRadius, values.WheelWidth * 0.7f, 16, Color::Hex("#1B1C1F"))));
    // Slightly wider than the tyre, 0.72 against 0.7, so that the bar shows on both sides.
    AddPart(wheel, MakeBox({values.WheelWidth * 0.72f, values.WheelRadius * 1.1f, 0.12f}, 0, Color::Hex("#C9CCD2")), {},
            "surface");
    return wheel;
}

}  // namespace vexa
